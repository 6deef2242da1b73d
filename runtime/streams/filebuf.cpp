/*
 * Reads and writes a file through its handle, with one buffer that serves input or output in turn.
 * underflow sends waiting output before it fills the buffer, and overflow first calls sync, which
 * moves the handle back over what was read ahead. In text files the buffer can hold fewer
 * characters than the file has bytes, so positions are worked out from knownPlace, knownPosition
 * and leftOut. open and attach finish with take, while close and detach flush output and finish
 * with markClosed.
 */
#include "platform/kernel/files.h"
#include "runtime/files/handleflags.hpp"
#include <errno.h>
#include <fcntl.h>
#include <fstream.h>
#include <io.h>
#include <stdio.h>
#include <string.h>
#include <sys/stat.h>
#include <typeinfo>

constinit const int filebuf::openprot = S_IREAD | S_IWRITE;

static bool isHandleOpen(int handle)
{
    uint32_t type;
    return DosQueryHType(handle, &type) == NO_ERROR;
}

static int modeOfHandle(int handle)
{
    uint32_t access;
    // The mode of 0 for a handle that can't be queried later keeps close from calling _close on
    // it.
    if (queryFileAccess(handle, &access) != NO_ERROR)
        return 0;
    int mode = access == ACCESS_READ    ? ios::in
               : access == ACCESS_WRITE ? ios::out
                                        : ios::in | ios::out;
    return handleFlags(handle) & HANDLE_APPEND ? mode | ios::app : mode;
}

filebuf::filebuf()
    : handle(-1), mode(0), isOpen(false), oneByte(0), dataStart(nullptr), leftOut(0),
      isBeforeLineFeeds(false), knownPlace(nullptr), knownPosition(0)
{}

// Unlike attach, this takes the handle without a test, and the object counts as open in any case.
filebuf::filebuf(int handle) : filebuf() { take(handle, modeOfHandle(handle)); }

filebuf::filebuf(int handle, char* text, int size) : filebuf(handle)
{
    streambuf::setbuf(text, size);
    forgetAreas();
}

// A derived part is already gone here, so flushing reaches filebuf's own overflow. A class that
// overrides overflow has to close in its own destructor.
filebuf::~filebuf() { filebuf::close(); }

// Empty areas send the next read to underflow and the next write to overflow. The buffer itself
// stays.
void filebuf::forgetAreas()
{
    setp(nullptr, nullptr);
    setg(nullptr, nullptr, nullptr);
}

void filebuf::take(int newHandle, int newMode)
{
    handle = newHandle;
    mode = newMode;
    isOpen = true;
    forgetAreas();
}

void filebuf::markClosed()
{
    handle = -1;
    mode = 0;
    isOpen = false;
    forgetAreas();
}

// Answers 0 for modes that make no sense.
static int openFlags(int mode)
{
    int flags = mode & ios::binary ? O_BINARY : O_TEXT;
    bool mustExist = mode & ios::existing;
    bool mustBeNew = mode & ios::newonly;
    // Reading alone never creates a file and ignores existing and newonly. Writing alone empties
    // the file unless ate or app is given, while both together keep it unless trunc is given.
    switch (mode & (ios::in | ios::out)) {
    case ios::in:
        return flags | O_RDONLY;
    case ios::out:
        if (mustExist && mustBeNew)
            return 0;
        flags |= O_WRONLY | O_TRUNC;
        if (mode & (ios::ate | ios::app))
            flags &= ~O_TRUNC;
        break;
    case ios::in | ios::out:
        if (mustExist && mustBeNew)
            return 0;
        flags |= O_RDWR;
        if (mode & ios::trunc)
            flags |= O_TRUNC;
        break;
    default:
        return 0;
    }
    if (!mustExist)
        flags |= O_CREAT;
    if (mustBeNew)
        flags |= O_EXCL;
    return mode & ios::app ? flags | O_APPEND : flags;
}

filebuf* filebuf::open(const char* name, int newMode, int protection)
{
    // Done before openFlags, so that app alone is a valid mode.
    if (newMode & ios::app)
        newMode |= ios::out;
    int flags = openFlags(newMode);
    if (isOpen || !flags)
        return nullptr;
    // Only exactly S_IREAD makes a new file read-only; other values give openprot.
    int opened = _open(name, flags, protection == S_IREAD ? S_IREAD : openprot);
    if (opened < 0)
        return nullptr;
    if (newMode & (ios::ate | ios::app))
        _lseek(opened, 0, SEEK_END);
    take(opened, newMode);
    return this;
}

filebuf* filebuf::attach(int newHandle)
{
    if (isOpen || !isHandleOpen(newHandle))
        return nullptr;
    take(newHandle, modeOfHandle(newHandle));
    return this;
}

int filebuf::detach()
{
    if (!isOpen)
        return -1;
    flushOutput();
    // markClosed resets the handle, so it is saved first.
    int detached = handle;
    markClosed();
    return detached;
}

filebuf* filebuf::close()
{
    if (!isOpen)
        return nullptr;
    bool succeeds = flushOutput();
    if (mode != 0 && _close(handle) != 0)
        succeeds = false;
    // The object is closed even after a failure, so a second close answers null.
    markClosed();
    return succeeds ? this : nullptr;
}

streambuf* filebuf::setbuf(char* text, int size)
{
    // An open file that already has a buffer keeps it, as the buffer may hold data.
    if (isOpen && base())
        return nullptr;
    setb(nullptr, nullptr);
    streambuf::setbuf(text, size);
    forgetAreas();
    return this;
}

// A program's own class may change what passes through overflow, so all output goes that way.
bool filebuf::flushOutput() { return out_waiting() <= 0 || overflow(EOF) != EOF; }

// Calls of the host take longer than all else, so there is room for more than others have.
int filebuf::doallocate()
{
    constexpr int FILE_SIZE = 8192;
    return makeBuffer(FILE_SIZE);
}

// What could not be written goes on waiting.
bool filebuf::writeWaiting()
{
    const int count = out_waiting();
    size_t safe;
    if (writeToHandle(handle, pbase(), count, &safe))
        return true;
    // setp puts the write pointer at the start again, and pbump restores it: with 30 of 100
    // written, the area begins 30 further on and 70 go on waiting.
    setp(pbase() + safe, epptr());
    pbump(count - static_cast<int>(safe));
    return false;
}

int filebuf::overflow(int character)
{
    // After reading, the handle stands behind what was read ahead; without sync the output would
    // land there.
    if (!isOpen || allocate() == EOF || (eback() && sync() == EOF))
        return EOF;
    if (out_waiting() > 0 && !writeWaiting())
        return EOF;
    if (!unbuffered())
        setp(base(), ebuf());
    // Success must differ from EOF, which flushOutput compares the answer with.
    if (character == EOF)
        return byte(static_cast<char>(EOF));
    if (!unbuffered())
        return sputc(character);
    char single = static_cast<char>(character);
    return _write(handle, &single, 1) == 1 ? byte(single) : EOF;
}

// A signal that the program handles ends no input.
int filebuf::read(char* to, int size)
{
    // The buffer gets new content, so a place measured in the old one means nothing.
    knownPlace = nullptr;
    for (;;) {
        LeftOut found;
        int count = readFromHandle(handle, to, size, &found);
        leftOut = found.count;
        isBeforeLineFeeds = found.isBeforeLineFeeds;
        // Nothing arrived, but a leftOut other than 0 keeps moveInInput from working with the
        // handle's position.
        if (count == 0 && handleFlags(handle) & HANDLE_END_DROPPED)
            leftOut = 1;
        if (count >= 0 || _doserrno != ERROR_INTERRUPT)
            return count;
        errno = 0;
    }
}

int filebuf::underflow()
{
    if (!isOpen || allocate() == EOF || !flushOutput())
        return EOF;
    setp(nullptr, nullptr);
    char* room = unbuffered() ? &oneByte : base();
    int size = unbuffered() ? 1 : blen();
    // Room in front for characters put back: a buffer of 8192 keeps 4 and reads 8188, one of 8
    // keeps 1.
    int reserve = size < 2 ? 0 : size < 9 ? 1 : 4;
    dataStart = room + reserve;
    int count = read(dataStart, size - reserve);
    // At the end the area is empty but not null, so eback() still tells that the buffer serves
    // input.
    setg(room, dataStart, count > 0 ? dataStart + count : dataStart);
    return count > 0 ? byte(*dataStart) : EOF;
}

// Large pieces pass the buffer by, but not overflow and underflow of a program's own class.
bool filebuf::mayPassBy(int count) const
{
    return count >= blen() && typeid(*this) == typeid(filebuf);
}

int filebuf::xsputn(const char* text, int count)
{
    // The tests run from left to right, and overflow(EOF) comes last because it acts: it sends
    // what waits, so that the text can follow it directly.
    bool fits = count <= epptr() - pptr();
    if (fits || !isOpen || allocate() == EOF || unbuffered() || !mayPassBy(count) ||
        overflow(EOF) == EOF)
        return streambuf::xsputn(text, count);
    size_t safe;
    writeToHandle(handle, text, count, &safe);
    return static_cast<int>(safe);
}

int filebuf::xsgetn(char* text, int count)
{
    if (!mayPassBy(count))
        return streambuf::xsgetn(text, count);
    int done = 0;
    while (done < count) {
        int there = in_avail();
        int wanted = count - done;
        if (there > 0) {
            done += streambuf::xsgetn(text + done, there < wanted ? there : wanted);
        } else if (!eback() || wanted < blen()) {
            if (underflow() == EOF)
                break;
        } else {
            int size = read(text + done, wanted);
            // The handle has moved past the buffer's old content, so none of it may count as the
            // data last read.
            dataStart = egptr();
            if (size <= 0)
                break;
            leftOut = 0; // nothing of it is in the buffer
            done += size;
        }
    }
    return done;
}

static long lineFeedsIn(const char* text, const char* end)
{
    long count = 0;
    while (text < end)
        count += *text++ == '\n';
    return count;
}

// How far so many characters reach in a text file with carriage returns anywhere.
static long lengthFrom(int handle, long start, long characters)
{
    char piece[1024];
    long length = 0;
    while (characters > 0) {
        size_t count;
        if (readFileAt(handle, start + length, piece, sizeof piece, &count) != NO_ERROR || !count)
            return -1;
        // Carriage returns add length but are no characters: in "a\r\nb", 2 characters reach 3
        // bytes.
        for (size_t i = 0; i < count && characters > 0; ++i, ++length)
            characters -= piece[i] != '\r';
    }
    return length;
}

// Where the characters before a place begin, with the carriage returns before them.
static long startBefore(int handle, long place, long characters)
{
    if (!(handleFlags(handle) & HANDLE_TEXT))
        return place - characters;
    for (; place > 0; --place) {
        char last;
        size_t count;
        if (readFileAt(handle, place - 1, &last, 1, &count) != NO_ERROR || !count)
            return -1;
        // Stops only at the character before the wanted ones, to take in their carriage returns.
        // In "x\r\ny", 2 characters before place 4 begin at 1.
        if (last != '\r' && characters-- == 0)
            return place;
    }
    // 0 when the characters reach exactly to the start of the file; negative, and so a failure,
    // when there are too few.
    return -characters;
}

// Where the file would stand had nothing been read ahead. Who asks at each line has only the way
// from the last one measured.
long filebuf::positionOfUnread()
{
    const bool isFilledByProgram = typeid(*this) != typeid(filebuf);
    // Measures anew after a fill, after a step back before the known place, and each time for a
    // derived class, which may fill the buffer itself.
    if (!knownPlace || gptr() < knownPlace || in_avail() == 0 || isFilledByProgram) {
        const long end = _lseek(handle, 0, SEEK_CUR);
        if (end < 0 || in_avail() == 0)
            return end;
        const bool hasData = dataStart >= eback() && dataStart <= egptr();
        knownPlace = hasData ? dataStart : gptr();
        // For "a\r\nb" read as 3 characters, the handle stands at 4 and leftOut is 1, so the data
        // begins at 4 - 3 - 1 = 0.
        knownPosition = end - (egptr() - knownPlace) - leftOut;
        // Counting line feeds is enough only if they account for exactly the bytes left out;
        // otherwise lengthFrom reads the file again.
        isBeforeLineFeeds =
            leftOut && isBeforeLineFeeds && leftOut == lineFeedsIn(dataStart, egptr());
    }
    char* const place = gptr();
    long length = place - knownPlace;
    if (length < 0) // characters were put back before all that was read last
        return startBefore(handle, knownPosition, -length);
    if (leftOut)
        length = isBeforeLineFeeds ? length + lineFeedsIn(knownPlace, place)
                                   : lengthFrom(handle, knownPosition, length);
    if (length < 0)
        return -1;
    knownPlace = place;
    return knownPosition += length;
}

int filebuf::sync()
{
    if (!isOpen)
        return EOF;
    if (in_avail() > 0) {
        long position = positionOfUnread();
        if (position < 0 || _lseek(handle, position, SEEK_SET) < 0)
            return EOF;
    }
    // Must come before flushOutput, since overflow calls sync again while eback() is set.
    setg(nullptr, nullptr, nullptr);
    if (!flushOutput())
        return EOF;
    forgetAreas();
    return 0;
}

// Inside of what was read last nothing needs to be read again.
bool filebuf::moveInInput(long offset, ios::seek_dir direction, long& position)
{
    const bool isPutBack = gptr() < dataStart;
    // With bytes left out, distances in the buffer and in the file differ, and characters put back
    // are no part of the file's data.
    if (!eback() || direction == ios::end || leftOut || isPutBack)
        return false;
    long end = _lseek(handle, 0, SEEK_CUR);
    if (end < 0)
        return false;
    // The handle stands at the end of the buffered data, so the reader's own place is in_avail()
    // before it.
    position = direction == ios::beg ? offset : end - in_avail() + offset;
    if (position > end || position < end - (egptr() - dataStart))
        return false;
    // With the handle at 1000 and 100 characters read, 900 to 1000 can be reached; 950 puts the
    // pointer 50 before the end. The handle stays.
    setg(eback(), egptr() - (end - position), egptr());
    return true;
}

long filebuf::seekoff(long offset, ios::seek_dir direction, int)
{
    if (!isOpen)
        return EOF;
    bool onlyAsks = offset == 0 && direction == ios::cur;
    // Asking alone keeps the input that was read ahead.
    if (onlyAsks && eback())
        return positionOfUnread();
    long position;
    if (moveInInput(offset, direction, position))
        return position;
    // An offset from the current place counts from the reader's, so sync has to bring the handle
    // there first.
    if (in_avail() == 0 || direction == ios::cur)
        return sync() == EOF ? EOF : _lseek(handle, offset, direction);
    // The place that is left doesn't matter.
    position = _lseek(handle, offset, direction);
    if (position < 0)
        return EOF;
    // Otherwise sync would move the handle back to the place just left.
    setg(nullptr, nullptr, nullptr);
    return sync() == EOF ? EOF : position;
}
