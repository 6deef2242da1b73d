// Files, handlers and messages against the host's own calls.
#include "platform/kernel/files.h"
#include "bench/race.h"
#include "platform/kernel/exceptions.h"
#include <csetjmp>
#include <fcntl.h>
#include <unistd.h>

// Times Dos calls for files and exception handlers against the host's calls for the same job. One
// temporary file serves the first three races, and its handle is passed to lseek, read and write
// as well, so it has to be a host descriptor too. The write race comes first because it puts in
// the 16 bytes that the read race then reads.
int main()
{
    uint32_t file, taken;
    // An array, since mkstemp writes the name it chose over the X's.
    char path[] = "/tmp/benchXXXXXX";
    close(mkstemp(path));
    if (DosOpen(path, &file, &taken, 0, OPEN_EXISTING, ACCESS_READ_WRITE | DENY_NONE))
        return 1;

    char text[16] = "fifteen letters";
    size_t count;
    int64_t position;
    ssize_t written;
    raceOften(
        "write 16 bytes in place",
        [&] {
            // Going back to the start each time keeps the file at 16 bytes however many rounds
            // run.
            DosSetFilePtr(file, 0, SEEK_FROM_START, &position);
            DosWrite(file, text, sizeof text, &count);
        },
        [&] {
            lseek(file, 0, SEEK_SET);
            written = write(file, text, sizeof text);
        });
    raceOften(
        "read 16 bytes in place",
        [&] {
            DosSetFilePtr(file, 0, SEEK_FROM_START, &position);
            DosRead(file, text, sizeof text, &count);
        },
        [&] {
            lseek(file, 0, SEEK_SET);
            written = read(file, text, sizeof text);
        });
    keep(written);
    raceOften(
        "open and close",
        [&] {
            uint32_t again;
            DosOpen(path, &again, &taken, 0, OPEN_EXISTING, ACCESS_READ | DENY_NONE);
            DosClose(again);
        },
        [&] { close(open(path, O_RDONLY)); });
    raceOften(
        "guard a call against faults",
        [] {
            // Lives on the stack, so it must be unset before the function returns.
            ExceptionRegistration registration = {
                nullptr, [](auto*, auto*, auto*, void*) { return int32_t{XCPT_CONTINUE_SEARCH}; }};
            DosSetExceptionHandler(&registration);
            keep(registration);
            DosUnsetExceptionHandler(&registration);
        },
        [] {
            static thread_local jmp_buf wayOut;
            keep(_setjmp(wayOut));
        });
    DosClose(file);
    unlink(path);
}
