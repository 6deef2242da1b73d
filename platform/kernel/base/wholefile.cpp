/*
 * Reads an ordinary file in one go into anonymous pages, which the caller gives back with
 * freeWholeFile().
 */
#include "platform/kernel/base/wholefile.h"
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

WholeFile readWholeFile(int file, size_t largest)
{
    struct stat status;
    if (fstat(file, &status) != 0 || !S_ISREG(status.st_mode) || size_t(status.st_size) > largest)
        return {};
    size_t size = status.st_size;
    // The extra byte stays zero as the closing NUL, and lets an empty file be mapped, since mmap
    // refuses a length of 0.
    void* pages = mmap(nullptr, size + 1, PROT_READ | PROT_WRITE,
                       MAP_PRIVATE | MAP_ANONYMOUS | MAP_POPULATE, -1, 0);
    if (pages == MAP_FAILED)
        return {};
    WholeFile whole = {static_cast<char*>(pages), size};
    // Reads from the file's current position, so anything but the start gives a short read, which
    // counts as failure.
    if (read(file, pages, size) == ssize_t(size))
        return whole;
    freeWholeFile(whole);
    return {};
}

void freeWholeFile(const WholeFile& file)
{
    if (file.bytes)
        munmap(file.bytes, file.size + 1);
}
