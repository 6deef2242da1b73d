#include "runtime/core/crtlocaldata.hpp"
#include <new>
#include <streambuf.h>
#include <string.h>

enum { USUAL_SIZE = 1024, DONE = 255 };

streambuf::streambuf()
    : isOwned(false), isUnbuffered(false), isConstant(false), size(0), start(nullptr),
      putStart(nullptr), putNext(nullptr), putEnd(nullptr), getNext(nullptr), getEnd(nullptr),
      getStart(nullptr)
{}

streambuf::streambuf(char* text, int size) : streambuf() { streambuf::setbuf(text, size); }

streambuf::streambuf(char* text, int size, int count) : streambuf(text, size)
{
    if (!start)
        return;
    int readable = count < 0 ? -count : count;
    setg(text, text, text + readable);
    setp(count < 0 ? text : text + count, text + size);
}

streambuf::~streambuf() { setb(nullptr, nullptr); }

void streambuf::setb(char* first, char* end, int isOwnedNow)
{
    if (isOwned)
        operator delete(start);
    isOwned = isOwnedNow;
    start = first;
    size = static_cast<int>(end - first);
}

streambuf* streambuf::setbuf(char* text, int length)
{
    if (start)
        return nullptr;
    isUnbuffered = !text || length <= 0;
    if (isUnbuffered)
        text = nullptr;
    setb(text, isUnbuffered ? text : text + length);
    setp(text, text);
    setg(text, text, text);
    return this;
}

int streambuf::doallocate() { return makeBuffer(USUAL_SIZE); }

int streambuf::makeBuffer(int newSize)
{
    OwnMemory memory; // also the standard streams get their buffers at their first use
    auto* block = static_cast<char*>(operator new(newSize, std::nothrow));
    if (!block)
        return EOF;
    setb(block, block + newSize, true);
    return 1;
}

// An area that does not reach the end of the buffer yet is extended to it.
int streambuf::overflow(int character)
{
    if (character == EOF)
        return DONE;
    if (!start && !isUnbuffered) {
        if (doallocate() == EOF)
            return EOF;
        setp(start, start);
        setg(start, start, start);
    }
    if (putNext >= ebuf())
        return EOF;
    putEnd = ebuf();
    return byte(*putNext++ = static_cast<char>(character));
}

int streambuf::underflow()
{
    if (putNext > getEnd)
        getEnd = putNext;
    return getNext < getEnd ? 0 : EOF;
}

int streambuf::x_snextc() { return sbumpc() == EOF ? EOF : sgetc(); }

int streambuf::pbackfail(int) { return EOF; }

int streambuf::sync() { return start && (getNext < getEnd || putStart < putNext) ? EOF : 0; }

long streambuf::seekoff(long, ios::seek_dir, int) { return EOF; }

long streambuf::seekpos(long position, int mode) { return seekoff(position, ios::beg, mode); }

int streambuf::xsputn(const char* text, int count)
{
    int done = 0;
    while (done < count) {
        long room = putEnd - putNext;
        if (room > 0) {
            int piece = room < count - done ? static_cast<int>(room) : count - done;
            memcpy(putNext, text + done, piece);
            putNext += piece;
            done += piece;
        } else if (overflow(byte(text[done])) == EOF) {
            break;
        } else {
            ++done;
        }
    }
    return done;
}

int streambuf::xsgetn(char* text, int count)
{
    int done = 0;
    while (done < count && hasInput()) {
        long there = getEnd - getNext;
        int piece = there < count - done ? static_cast<int>(there) : count - done;
        memcpy(text + done, getNext, piece);
        getNext += piece;
        done += piece;
    }
    return done;
}
