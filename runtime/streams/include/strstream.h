/* Streams on arrays in memory, the program's or ones that grow. */
#ifndef ORVIK_STRSTREAM_H
#define ORVIK_STRSTREAM_H
#include <iostream.h>

#pragma GCC visibility push(default)

class strstreambuf : public streambuf
{
public:
    using streambuf::protect;
    /* An array that grows, by so many bytes at least. */
    explicit strstreambuf(int increment = 0);
    strstreambuf(void* (*allocate)(long size), void (*release)(void* block));
    /* The program's array: of so many bytes, 0 for those of the text in it, or below 0 for one
       without bounds. Characters are put from a place inside it on; without one it is only read. */
    strstreambuf(char* text, int size, char* putAt = 0);
    strstreambuf(signed char* text, int size, signed char* putAt = 0);
    strstreambuf(unsigned char* text, int size, unsigned char* putAt = 0);
    virtual ~strstreambuf();

    /* Hands the characters out, without a NUL unless one was put. They stay as they are, and with
       the program, until freeze(0). */
    char* str();
    void freeze(int on = 1) { isFrozen = on != 0; }
    int pcount() const { return static_cast<int>(pptr() - base()); }
    bool frozen() const { return isFrozen; }

    virtual int doallocate();
    virtual int overflow(int character = EOF);
    virtual int underflow();
    virtual long seekoff(long offset, ios::seek_dir direction, int mode = ios::in | ios::out);
    /* Without an array: sets the increment. */
    virtual streambuf* setbuf(char* null, int increment);

private:
    char* written() const { return pptr() > egptr() ? pptr() : egptr(); }
    char* newArray(long size);
    void release(char* array);
    bool grow();

    void* (*allocator)(long);
    void (*releaser)(void*);
    bool isFixed;
    bool isUnlimited;
    bool isFrozen;
    int increment;
};

class strstreambase : virtual public ios
{
public:
    strstreambuf* rdbuf() { return &array; }

protected:
    strstreambase();
    strstreambase(char* text, int size, char* putAt);
    virtual ~strstreambase();

    strstreambuf array;
};

class istrstream : public strstreambase, public istream
{
public:
    /* Size 0 is that of the text. */
    explicit istrstream(char* text, int size = 0) : strstreambase(text, size, 0) {}
    explicit istrstream(signed char* text, int size = 0) : strstreambase(bytes(text), size, 0) {}
    explicit istrstream(unsigned char* text, int size = 0) : strstreambase(bytes(text), size, 0) {}
    explicit istrstream(const char* text, int size = 0) : strstreambase(bytes(text), size, 0)
    {
        array.protect();
    }
    explicit istrstream(const signed char* text, int size = 0) : strstreambase(bytes(text), size, 0)
    {
        array.protect();
    }
    explicit istrstream(const unsigned char* text, int size = 0)
        : strstreambase(bytes(text), size, 0)
    {
        array.protect();
    }

private:
    static char* bytes(const void* text) { return static_cast<char*>(const_cast<void*>(text)); }
};

class ostrstream : public strstreambase, public ostream
{
public:
    ostrstream() {}
    ostrstream(char* text, int size, int mode = ios::out);
    virtual ~ostrstream();
    int pcount() const { return array.pcount(); }
    char* str() { return array.str(); }
};

class strstream : public strstreambase, public iostream
{
public:
    strstream() {}
    strstream(char* text, int size, int mode);
    char* str() { return array.str(); }
};

#pragma GCC visibility pop
#endif
