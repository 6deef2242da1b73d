// What comes out of a stream's file. A line end of text is a line feed, alone or behind a carriage
// return.
#include "runtime/files/handleflags.hpp"
#include "runtime/stdio/stream.hpp"
#include <string.h>

// A failed stream stays failed until its flag is cleared, so every later read ends here with
// ESTREAM. The answer is taken from hasFailed, which means the two middle branches rely on
// failStream setting it.
static bool prepareToRead(FILE* stream)
{
    if (stream->hasFailed)
        errno = ESTREAM;
    else if (stream->operation == HAS_WRITTEN)
        failStream(stream, EREADAFTER);
    else if (!stream->mayRead())
        failStream(stream, ENOTREAD);
    else
        stream->operation = HAS_READ;
    return !stream->hasFailed;
}

// What a byte of text means can depend on the next: a line feed, or the end of the file.
static bool needsNext(const FILE* stream, char byte)
{
    return byte == '\r' || (byte == CTRL_Z && !stream->isDevice && !stream->isEndCut);
}

// Offers what the buffer holds. False when the file must be read first.
static bool openWindow(FILE* stream)
{
    // A last byte that cannot be judged yet stays outside the window. With "ab\r" in the buffer
    // the window covers two bytes; once they are taken the window is empty, and refill reads on
    // behind the carriage return.
    stream->readLimit = stream->dataEnd;
    if (stream->next < stream->dataEnd && stream->translates() &&
        needsNext(stream, stream->dataEnd[-1]))
        --stream->readLimit;
    return stream->next < stream->readLimit;
}

static bool isOver(FILE* stream)
{
    if (!stream->isLogicallyOver)
        return false;
    stream->hasEnded = true;
    errno = EENDOFFILE;
    return true;
}

// Text from a device ends at its first Ctrl-Z.
static size_t endAtCtrlZ(FILE* stream, const char* text, size_t size)
{
    auto* end = static_cast<const char*>(memchr(text, CTRL_Z, size));
    if (!end)
        return size;
    stream->isLogicallyOver = true;
    // With "ab", Ctrl-Z and more, the two bytes are delivered first and the next refill reports
    // the end. When Ctrl-Z comes first there is nothing to deliver, so the end is reported at
    // once. What stood behind it is dropped.
    return end == text && isOver(stream) ? 0 : end - text;
}

// Reads on behind the one byte that may be left.
static bool refill(FILE* stream)
{
    if (isOver(stream))
        return false;
    // At most 1, because readByte gets here only after openWindow found nothing below a limit that
    // lies no more than one byte before dataEnd.
    size_t left = stream->dataEnd - stream->next;
    if (left)
        *stream->buffer = *stream->next;
    char* end = stream->buffer + left;
    stream->next = stream->buffer;
    stream->dataEnd = end;
    stream->readLimit = nullptr;
    // At least one byte is asked for, even when the kept byte fills the buffer. With a bufferSize
    // of 1 that byte lands at buffer[1], so the storage must reach one byte further than
    // bufferSize.
    size_t room = stream->bufferSize > left ? stream->bufferSize - left : 1;
    size_t count = readFile(stream, end, room);
    if (stream->isDevice && stream->translates())
        count = endAtCtrlZ(stream, end, count);
    stream->dataEnd = end + count;
    // The search starts at the kept byte, not at the new ones, since a line end may be split
    // between two reads.
    stream->mayHoldReturns =
        stream->translates() && memchr(stream->buffer, '\r', stream->dataEnd - stream->buffer);
    // Only new bytes count: 0 can still leave the kept byte in the buffer, and readByte has to
    // deal with it.
    return count;
}

static int takeByte(FILE* stream)
{
    // Needs next below dataEnd, not below readLimit. In a binary stream mayHoldReturns is false,
    // so "\r\n" comes out as two bytes.
    unsigned char byte = *stream->next++;
    bool isLineEnd = byte == '\r' && stream->next < stream->dataEnd && *stream->next == '\n' &&
                     stream->mayHoldReturns;
    return isLineEnd ? *stream->next++ : byte;
}

int readByte(FILE* stream)
{
    for (;;) {
        // An open window also means that reading is allowed and nothing is pushed back: whoever
        // changes that sets readLimit to null and so sends the next read through the checks below.
        if (stream->next < stream->readLimit)
            return takeByte(stream);
        if (!prepareToRead(stream))
            return EOF;
        if (stream->pushedCount)
            return static_cast<unsigned char>(stream->pushedBack[--stream->pushedCount]);
        int before = errno;
        // After a refill the loop comes round to openWindow, which opens the window over the new
        // bytes. If a lone carriage return is all that came, it refills once more.
        if (openWindow(stream) || refill(stream))
            continue;
        // Nothing follows the kept byte. A carriage return is then an ordinary character, so the
        // marks of the end are taken back and it is delivered; the next call finds the end. A kept
        // Ctrl-Z is itself the end and is never handed out.
        bool endsInReturn =
            !stream->hasFailed && stream->next < stream->dataEnd && *stream->next == '\r';
        if (!endsInReturn)
            return EOF;
        stream->hasEnded = false;
        errno = before;
        return takeByte(stream);
    }
}

void unreadByte(FILE* stream, int byte)
{
    // Stepping back is right only with nothing pushed back, since pushed bytes are read before the
    // buffer and the byte would come too late. After "\r\n" one step is enough: the line feed
    // alone is read as a line end again.
    if (!stream->pushedCount && stream->next > stream->buffer &&
        static_cast<unsigned char>(stream->next[-1]) == byte) {
        --stream->next;
        return;
    }
    char pushed = static_cast<char>(byte);
    pushBytesBack(stream, &pushed, 1);
}

bool pushBytesBack(FILE* stream, const char* bytes, int count)
{
    if (stream->pushedCount + count > int{__file::LONGEST_PUSHBACK})
        return false;
    // Stored from the last to the first, because readByte takes from the top: of "ab" the b goes
    // in first, and a is read first. Either all bytes fit or none is stored.
    while (count > 0)
        stream->pushedBack[stream->pushedCount++] = bytes[--count];
    stream->readLimit = nullptr;
    stream->hasEnded = false;
    stream->operation = HAS_READ;
    return true;
}

// Copies text, in place too, without the carriage returns before line feeds.
static size_t dropReturns(char* to, const char* from, size_t size)
{
    char* start = to;
    const char* end = from + size;
    while (from < end) {
        auto* found = static_cast<const char*>(memchr(from, '\r', end - from));
        size_t length = (found ? found : end) - from;
        // The target never gets ahead of the source, so working in place is possible, but the two
        // may overlap and memcpy would not do. "a\r\nb\rc" becomes "a\nb\rc", 5 bytes of 6.
        if (to != from)
            memmove(to, from, length);
        to += length;
        from += length;
        if (found && found + 1 < end && found[1] == '\n')
            ++from;
        else if (found)
            *to++ = *from++;
    }
    return to - start;
}

// A carriage return at the end of a piece is left to readByte, which looks at what follows.
static size_t takeText(FILE* stream, char* to, size_t size)
{
    // Size must be at least 1. For "ab\r" this gives 2 bytes; the next round starts at the
    // carriage return, and if only that is asked for, takeByte joins it with a line feed behind
    // it.
    if (stream->next[size - 1] == '\r' && --size == 0) {
        *to = static_cast<char>(takeByte(stream));
        return 1;
    }
    const char* from = stream->next;
    stream->next += size;
    return dropReturns(to, from, size);
}

static size_t takeBytes(FILE* stream, char* to, size_t size)
{
    size_t there = stream->readLimit - stream->next;
    if (size > there)
        size = there;
    if (stream->mayHoldReturns)
        return takeText(stream, to, size);
    memcpy(to, stream->next, size);
    stream->next += size;
    return size;
}

static bool mayPassBuffer(const FILE* stream, size_t size)
{
    // Bytes pushed back or still in the buffer, a held one included, must come first. Text from a
    // device needs refill, which looks for Ctrl-Z.
    return size >= stream->bufferSize && !stream->pushedCount && stream->next == stream->dataEnd &&
           !(stream->isDevice && stream->translates());
}

// Large blocks go straight to the program. False when nothing more comes.
static bool readPastBuffer(FILE* stream, char* to, size_t size, size_t* count)
{
    *count = readFile(stream, to, size);
    if (*count == 0)
        return false;
    emptyBuffer(stream, HAS_READ);
    if (!stream->translates())
        return true;
    // The undecided byte moves to the buffer as if it had been read there. The count may drop to 0
    // with the answer still true; readBytes then goes round again and settles the byte through
    // readByte.
    if (needsNext(stream, to[*count - 1])) {
        *stream->buffer = to[--*count];
        stream->dataEnd = stream->buffer + 1;
        stream->mayHoldReturns = true;
    }
    *count = dropReturns(to, to, *count);
    return true;
}

size_t readBytes(FILE* stream, char* to, size_t size)
{
    size_t done = 0;
    while (done < size) {
        if (stream->next < stream->readLimit) {
            done += takeBytes(stream, to + done, size - done);
        } else if (mayPassBuffer(stream, size - done)) {
            size_t count;
            // This way does not pass through readByte, so the checks on the stream have to be made
            // here.
            if (!prepareToRead(stream) || !readPastBuffer(stream, to + done, size - done, &count))
                break;
            done += count;
        } else {
            int byte = readByte(stream);
            if (byte == EOF)
                break;
            to[done++] = static_cast<char>(byte);
        }
    }
    return done;
}
