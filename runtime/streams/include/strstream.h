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
    strstreambuf() : strstreambuf(0) {}
    explicit strstreambuf(int increment);
    strstreambuf(void* (*allocate)(long size), void (*release)(void* block));
    /* The program's array: of so many bytes, 0 for those of the text in it, or below 0 for one
       without bounds. Characters are put from a place inside it on; without one it is only read. */
    strstreambuf(char* text, int size, char* putAt = nullptr);
    strstreambuf(signed char* text, int size, signed char* putAt = nullptr);
    strstreambuf(unsigned char* text, int size, unsigned char* putAt = nullptr);
    ~strstreambuf() override;

    /* Hands the characters out, without a NUL unless one was put. They stay as they are, and with
       the program, until freeze(0). */
    char* str();
    void freeze(int on = 1) { isFrozen = on != 0; }
    int pcount() const { return static_cast<int>(pptr() - base()); }
    bool frozen() const { return isFrozen; }

    int doallocate() override;
    int overflow(int character = EOF) override;
    int underflow() override;
    long seekoff(long offset, ios::seek_dir direction, int mode = ios::in | ios::out) override;
    /* Without an array: sets the increment. */
    streambuf* setbuf(char* null, int increment) override;

private:
    char* written() const { return pptr() > egptr() ? pptr() : egptr(); }
    char* newArray(long size);
    void release(char* array);
    bool grow();

    void* (*allocator)(long) = nullptr;
    void (*releaser)(void*) = nullptr;
    bool isFixed = false;
    bool isUnlimited = false;
    bool isFrozen = false;
    int increment;
};

class strstreambase : virtual public ios
{
public:
    strstreambuf* rdbuf() { return &array; }

protected:
    strstreambase();
    strstreambase(char* text, int size, char* putAt);
    ~strstreambase() override;

    strstreambuf array;
};

class istrstream : public strstreambase, public istream
{
public:
    /* Size 0 is that of the text. */
    explicit istrstream(char* text, int size = 0) : strstreambase(text, size, nullptr) {}
    explicit istrstream(const char* text, int size = 0) : istrstream(const_cast<char*>(text), size)
    {
        array.protect();
    }
    template <OneByteCharacter Character>
    explicit istrstream(Character* text, int size = 0)
        : istrstream(reinterpret_cast<char*>(text), size)
    {}
    template <OneByteCharacter Character>
    explicit istrstream(const Character* text, int size = 0)
        : istrstream(reinterpret_cast<const char*>(text), size)
    {}
};

class ostrstream : public strstreambase, public ostream
{
public:
    ostrstream() = default;
    ostrstream(char* text, int size, int mode = ios::out);
    ~ostrstream() override;
    int pcount() const { return array.pcount(); }
    char* str() { return array.str(); }
};

class strstream : public strstreambase, public iostream
{
public:
    strstream() = default;
    strstream(char* text, int size, int mode);
    char* str() { return array.str(); }
};

#pragma GCC visibility pop
#endif
