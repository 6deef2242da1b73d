#include <limits.h>
#include <new>
#include <string.h>
#include <strstream.h>

static constexpr int LEAST_INCREMENT = 64;
static constexpr long UNLIMITED_STEP = 1024;

strstreambuf::strstreambuf(void* (*allocate)(long), void (*release)(void*))
    : allocator(allocate), releaser(release), isFixed(false), isUnlimited(false), isFrozen(false),
      increment(LEAST_INCREMENT)
{}

strstreambuf::strstreambuf(int newIncrement) : strstreambuf(nullptr, nullptr)
{
    if (newIncrement > 0)
        increment = newIncrement;
}

strstreambuf::strstreambuf(char* text, int size, char* putAt)
    : allocator(nullptr), releaser(nullptr), isFixed(true), isUnlimited(size < 0), isFrozen(true),
      increment(0)
{
    if (size <= 0)
        size = isUnlimited ? INT_MAX : static_cast<int>(strlen(text));
    char* end = text + size;
    setb(text, end);
    bool canBeWritten = putAt >= text && putAt < end;
    setg(text, text, canBeWritten ? putAt : end);
    if (canBeWritten)
        setp(putAt, isUnlimited && end - putAt > UNLIMITED_STEP ? putAt + UNLIMITED_STEP : end);
}

static char* plain(void* text) { return static_cast<char*>(text); }
strstreambuf::strstreambuf(signed char* text, int size, signed char* putAt)
    : strstreambuf(plain(text), size, plain(putAt))
{}
strstreambuf::strstreambuf(unsigned char* text, int size, unsigned char* putAt)
    : strstreambuf(plain(text), size, plain(putAt))
{}

strstreambuf::~strstreambuf()
{
    if (!isFrozen && !isFixed)
        release(base());
}

char* strstreambuf::newArray(long size)
{
    return static_cast<char*>(allocator ? allocator(size) : operator new(size, std::nothrow));
}

void strstreambuf::release(char* array)
{
    if (releaser && array)
        releaser(array);
    else if (!releaser)
        operator delete(array);
}

char* strstreambuf::str()
{
    isFrozen = true;
    return base();
}

int strstreambuf::doallocate()
{
    if (increment < LEAST_INCREMENT)
        increment = LEAST_INCREMENT;
    char* array = newArray(increment);
    if (!array)
        return EOF;
    isFrozen = false;
    setb(array, array + increment);
    setp(array, array + increment);
    setg(array, array, array);
    return 1;
}

bool strstreambuf::grow()
{
    if (isUnlimited && epptr() < ebuf()) {
        long room = ebuf() - epptr();
        char* next = pptr();
        char* first = pbase();
        setp(first, epptr() + (room < UNLIMITED_STEP ? room : UNLIMITED_STEP));
        pbump(static_cast<int>(next - first));
        return true;
    }
    long size = 2L * blen() + 4 > increment ? 2L * blen() + 4 : increment;
    if (isFixed || isFrozen || size > INT_MAX)
        return false;
    char* array = newArray(size);
    if (!array)
        return false;
    char* old = base();
    long first = pbase() - old, next = pptr() - old, read = gptr() - old;
    memcpy(array, old, next);
    release(old);
    setb(array, array + size);
    setp(array + first, array + size);
    pbump(static_cast<int>(next - first));
    setg(array, array + read, array + next);
    return true;
}

int strstreambuf::overflow(int character)
{
    if (!base() && doallocate() == EOF)
        return EOF;
    if (character == EOF)
        return 0;
    return pptr() < epptr() || (pptr() && grow()) ? sputc(character) : EOF;
}

int strstreambuf::underflow()
{
    if (pptr() > egptr())
        setg(eback(), gptr(), pptr());
    return gptr() < egptr() ? byte(*gptr()) : EOF;
}

long strstreambuf::seekoff(long offset, ios::seek_dir direction, int mode)
{
    if (!base())
        return offset == 0 ? 0 : EOF;
    const char* from = direction == ios::beg   ? base()
                       : direction == ios::end ? written()
                       : mode & ios::in        ? gptr()
                                               : pptr();
    bool onlyAsks = offset == 0 && direction == ios::cur;
    long target;
    if (!from || __builtin_add_overflow(from - base(), offset, &target))
        return EOF;
    if (onlyAsks)
        return target;
    if (target < 0 || target >= blen() || (mode & ios::out && !pptr()))
        return EOF;
    setg(eback(), mode & ios::in ? base() + target : gptr(), written());
    if (mode & ios::out)
        setp(base() + target, epptr());
    return target;
}

streambuf* strstreambuf::setbuf(char* null, int newIncrement)
{
    if (null || isFixed)
        return nullptr;
    increment = newIncrement;
    return this;
}
