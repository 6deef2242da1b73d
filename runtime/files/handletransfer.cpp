// Reading and writing file handles, with the line ends of text.
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include "runtime/files/handleflags.hpp"
#include <io.h>
#include <string.h>

static constexpr ErrorMeaning meanings[] = {
    {ERROR_ACCESS_DENIED, EBADF},
    {ERROR_INVALID_HANDLE, EBADF},
    {ERROR_LOCK_VIOLATION, EBADF},
    {ERROR_DISK_FULL, ENOSPC},
};

// Answers the count, which is 0 at the end of the file, or a negative number with errno set.
static int readPlain(int handle, char* buffer, size_t size)
{
    size_t count;
    ReturnCode code = DosRead(handle, buffer, size, &count);
    return code == NO_ERROR ? static_cast<int>(count) : failWith(code, meanings);
}

static void stepBack(int handle)
{
    int64_t position;
    DosSetFilePtr(handle, -1, SEEK_FROM_CURRENT, &position);
}

// A Ctrl-Z that ends a disk file is no part of the text. Answers the count without it, or -1.
static int dropCtrlZ(int handle, const char* buffer, int count, size_t size)
{
    // The count must be above 0, which readText sees to, because the last byte is looked at.
    if (buffer[count - 1] != CTRL_Z || handleFlags(handle) & (HANDLE_DEVICE | HANDLE_END_CUT))
        return count;
    // A full buffer does not show whether the file ends here, so one more byte is read. If there
    // is one, the Ctrl-Z stands inside the text: the position goes back by that byte and the
    // Ctrl-Z stays. A shorter read has already met the end.
    if (static_cast<size_t>(count) == size) {
        char next;
        int more = readPlain(handle, &next, 1);
        if (more < 0)
            return -1;
        if (more > 0) {
            stepBack(handle);
            return count;
        }
    }
    addHandleFlags(handle, HANDLE_END_DROPPED);
    return count - 1;
}

// Text from a device ends at its first Ctrl-Z for good.
static int endAtCtrlZ(int handle, const char* buffer, int count)
{
    auto* end = static_cast<const char*>(memchr(buffer, CTRL_Z, count));
    if (!end)
        return count;
    // What the buffer holds behind the Ctrl-Z is lost, and because of the flag readText answers 0
    // from now on without asking the device.
    addHandleFlags(handle, HANDLE_ENDED);
    return end - buffer;
}

// Closes the gaps in place and takes out each carriage return, whatever follows it. From
// "a\rb\r\n" it makes "ab\n" and answers 3; the first return stands before a b, so
// isBeforeLineFeeds becomes false. A return that is the buffer's last byte does not make it false,
// as what follows is not known yet.
static int dropReturns(char* buffer, int count, LeftOut* leftOut)
{
    char* to = static_cast<char*>(memchr(buffer, '\r', count));
    if (!to)
        return count;
    const char *from = to, *end = buffer + count;
    while (from < end) {
        ++from;
        leftOut->isBeforeLineFeeds &= from == end || *from == '\n';
        const void* next = memchr(from, '\r', end - from);
        const size_t piece = (next ? static_cast<const char*>(next) : end) - from;
        // The pieces move down within one buffer and may overlap, which memcpy does not allow.
        memmove(to, from, piece);
        to += piece;
        from += piece;
    }
    return to - buffer;
}

static int readText(int handle, char* buffer, size_t size, LeftOut* leftOut)
{
    leftOut->isBeforeLineFeeds = true;
    for (;;) {
        uint16_t flags = handleFlags(handle);
        if (flags & HANDLE_ENDED)
            return 0;
        const int whole = readPlain(handle, buffer, size);
        int count = whole;
        if (count > 0)
            count = flags & HANDLE_DEVICE ? endAtCtrlZ(handle, buffer, count)
                                          : dropCtrlZ(handle, buffer, count, size);
        if (count <= 0)
            return count;
        // This has to be seen before dropReturns takes the returns out.
        bool endsInReturn = buffer[count - 1] == '\r';
        // A Ctrl-Z that was cut off also counts as left out but is no carriage return.
        leftOut->isBeforeLineFeeds &= count == whole;
        count = dropReturns(buffer, count, leftOut);
        leftOut->count += whole - count;
        // The buffer held nothing but returns. An answer of 0 would mean the end of the file, so
        // it reads on; what follows those returns was not checked, hence the false.
        if (count == 0) {
            leftOut->isBeforeLineFeeds = false;
            continue;
        }
        // On disk a return at the buffer's end is left for the next read, where it meets the byte
        // behind it. Reading "ab\r\n" with a size of 3 gives "ab" and goes back to offset 2; the
        // next read gets "\r\n" and answers "\n". A device cannot go back, so there the return is
        // gone.
        if (endsInReturn && !(flags & HANDLE_DEVICE)) {
            stepBack(handle);
            --leftOut->count;
        }
        return count;
    }
}

int readFromHandle(int handle, char* buffer, size_t size, LeftOut* leftOut)
{
    *leftOut = {};
    return handleFlags(handle) & HANDLE_TEXT ? readText(handle, buffer, size, leftOut)
                                             : readPlain(handle, buffer, size);
}

int _read(int handle, void* buffer, unsigned size)
{
    LeftOut leftOut;
    return readFromHandle(handle, static_cast<char*>(buffer), size, &leftOut);
}

char* addReturns(char* to, const char* text, size_t size)
{
    // Each line feed gets a return, even if one stands before it already: "a\nb" grows from 3
    // bytes to 4.
    while (auto* end = static_cast<const char*>(memchr(text, '\n', size))) {
        size_t length = end - text;
        memcpy(to, text, length);
        to += length;
        *to++ = '\r';
        *to++ = '\n';
        text += length + 1;
        size -= length + 1;
    }
    memcpy(to, text, size);
    return to + size;
}

size_t withoutReturns(const char* text, size_t safe)
{
    const char* end = text;
    // A line feed costs two bytes and counts only if both were written. For "a\nb" with 2 bytes
    // safe, the a leaves 1, too little for the line feed, and the answer is 1. Testing safe first
    // keeps the loop from reading behind the text.
    for (size_t size; safe > 0 && (size = 1 + (*end == '\n')) <= safe; ++end)
        safe -= size;
    return end - text;
}

static bool writePlain(int handle, const char* bytes, size_t size, size_t* written)
{
    ReturnCode code = DosWrite(handle, bytes, size, written);
    // The platform may report success though not everything was written; that is treated as a full
    // disk. The count in written still tells what arrived.
    if (code == NO_ERROR && *written < size)
        code = ERROR_DISK_FULL;
    return code == NO_ERROR || failWith(code, meanings) == 0;
}

static bool writeText(int handle, const char* text, size_t size, size_t* safe)
{
    // A piece of line feeds alone doubles to 8192 bytes, which just fits. The loop counts bytes of
    // the text, not those with returns.
    constexpr size_t PIECE = 4096;
    char lines[2 * PIECE];
    for (size_t done = 0, piece; done < size; done += piece) {
        piece = size - done < PIECE ? size - done : PIECE;
        const char* const start = text + done;
        size_t written;
        if (!writePlain(handle, lines, addReturns(lines, start, piece) - lines, &written)) {
            *safe = done + withoutReturns(start, written);
            return false;
        }
    }
    *safe = size;
    return true;
}

static bool goToEnd(int handle)
{
    int64_t position;
    // The position is set before each append, since the file may have grown or the handle may have
    // been moved since the last one.
    ReturnCode code = DosSetFilePtr(handle, 0, SEEK_FROM_END, &position);
    if (code == ERROR_SEEK_ON_DEVICE)
        return addHandleFlags(handle, HANDLE_DEVICE);
    return code == NO_ERROR || failWith(code, meanings) == 0;
}

bool writeToHandle(int handle, const char* text, size_t size, size_t* safe)
{
    *safe = 0;
    const uint16_t flags = handleFlags(handle);
    const bool isDevice = flags & HANDLE_DEVICE;
    if (flags & HANDLE_APPEND && !isDevice && !goToEnd(handle))
        return false;
    auto* const write =
        writesReturns(handle, flags & HANDLE_TEXT, isDevice) ? writeText : writePlain;
    return write(handle, text, size, safe);
}

int _write(int handle, const void* buffer, unsigned size)
{
    // The answer for this size would be -1 as an int and look like a failure, so one byte less is
    // written.
    if (size == 0xFFFFFFFF)
        --size;
    size_t safe;
    bool succeeds = writeToHandle(handle, static_cast<const char*>(buffer), size, &safe);
    return succeeds ? static_cast<int>(size) : -1;
}
