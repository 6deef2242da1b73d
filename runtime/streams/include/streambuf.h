/* The characters on their way between a stream and its source or sink. A buffer has an area that
   the stream takes characters from and one that it puts them into; derived classes refill the one
   and empty the other. */
#ifndef ORVIK_STREAMBUF_H
#define ORVIK_STREAMBUF_H
#include <ios.h>

#ifndef EOF
#define EOF (-1)
#endif

#pragma GCC visibility push(default)

/* Makes a template one for the three kinds of char only. */
template <class Character, class Result>
struct ForBytes
{};
template <class Result>
struct ForBytes<char, Result>
{
    typedef Result Type;
};
template <class Result>
struct ForBytes<signed char, Result> : ForBytes<char, Result>
{};
template <class Result>
struct ForBytes<unsigned char, Result> : ForBytes<char, Result>
{};

class streambuf
{
public:
    streambuf();
    streambuf(char* text, int size);
    /* So many characters at the start can be read. With a negative count the whole array can also
       be written. */
    streambuf(char* text, int size, int count);

    /* Reading: s is this character, n the next one. */
    int in_avail() const { return getNext < getEnd ? static_cast<int>(getEnd - getNext) : 0; }
    int sgetc() { return hasInput() ? byte(*getNext) : EOF; }
    int sbumpc() { return hasInput() ? byte(*getNext++) : EOF; }
    int snextc() { return getEnd - getNext > 1 ? byte(*++getNext) : x_snextc(); }
    void stossc()
    {
        if (hasInput())
            ++getNext;
    }
    int sgetn(char* text, int count) { return xsgetn(text, count); }
    int sputbackc(char character)
    {
        if (getNext <= getStart || (isConstant && getNext[-1] != character))
            return pbackfail(byte(character));
        if (*--getNext != character)
            *getNext = character;
        return byte(character);
    }

    /* Writing */
    int out_waiting() const { return static_cast<int>(putNext - putStart); }
    int sputc(int character)
    {
        return putNext < putEnd ? byte(*putNext++ = static_cast<char>(character))
                                : overflow(byte(static_cast<char>(character)));
    }
    int sputn(const char* text, int count) { return xsputn(text, count); }

    /* Writes the state of the buffer to standard output. */
    void dbp();
    /* A template, so that setbuf(0, 0) has one meaning. */
    template <class Character>
    typename ForBytes<Character, streambuf*>::Type setbuf(Character* text, int size)
    {
        return setbuf(reinterpret_cast<char*>(text), size);
    }

    /* EOF says that an operation failed. */
    virtual int doallocate();
    /* Makes room and puts the character, unless it is EOF. */
    virtual int overflow(int character = EOF);
    /* Makes sure that there is a character to take. */
    virtual int underflow();
    virtual int pbackfail(int character);
    virtual int sync();
    virtual long seekoff(long offset, ios::seek_dir direction, int mode = ios::in | ios::out);
    virtual long seekpos(long position, int mode = ios::in | ios::out);
    virtual int xsputn(const char* text, int count);
    virtual int xsgetn(char* text, int count);
    virtual streambuf* setbuf(char* text, int size);
    virtual ~streambuf();

protected:
    char* base() const { return start; }
    char* ebuf() const { return start + size; }
    int blen() const { return size; }
    char* pbase() const { return putStart; }
    char* pptr() const { return putNext; }
    char* epptr() const { return putEnd; }
    char* eback() const { return getStart; }
    char* gptr() const { return getNext; }
    char* egptr() const { return getEnd; }
    void setp(char* first, char* end)
    {
        putStart = putNext = first;
        putEnd = end;
    }
    void setg(char* first, char* next, char* end)
    {
        getStart = first;
        getNext = next;
        getEnd = end;
    }
    void pbump(int count) { putNext += count; }
    void gbump(int count) { getNext += count; }
    /* An owned buffer was made with operator new. */
    void setb(char* first, char* end, int isOwned = 0);
    int unbuffered() const { return isUnbuffered; }
    void unbuffered(int on) { isUnbuffered = on != 0; }
    int allocate() { return start || isUnbuffered ? 0 : doallocate(); }
    int makeBuffer(int size);

    /* Keeps other characters than those that were there from being put back. */
    void protect() { isConstant = true; }

    static int byte(char character) { return static_cast<unsigned char>(character); }

private:
    /* These deal with whole stretches of the input. */
    friend class istream;
    friend class ostream;

    streambuf(const streambuf&);
    streambuf& operator=(const streambuf&);

    bool hasInput() { return getNext < getEnd || (underflow() != EOF && getNext < getEnd); }
    int x_snextc();

    bool isOwned;
    bool isUnbuffered;
    bool isConstant;
    int size;
    char* start;
    char* putStart;
    char* putNext;
    char* putEnd;
    char* getNext;
    char* getEnd;
    char* getStart;
};

#pragma GCC visibility pop
#endif
