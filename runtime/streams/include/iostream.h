/* Formatted input and output, and the standard streams. They are ready before any constructor of a
   program runs. */
#ifndef ORVIK_IOSTREAM_H
#define ORVIK_IOSTREAM_H
#include <streambuf.h>

#pragma GCC visibility push(default)

class ostream : virtual public ios
{
public:
    explicit ostream(streambuf* buffer);
    /* These make a buffer of their own, on a file handle or an array. */
    explicit ostream(int handle);
    ostream(int size, char* text);
    virtual ~ostream();

    /* Around each output. It takes place when the prefix answers 1. */
    int opfx() { return isPlain() ? 1 : do_opfx(); }
    void osfx()
    {
        if (format & (unitbuf | stdiosync))
            do_osfx();
    }

    ostream& put(char character)
    {
        if (!isPlain() || format & (unitbuf | stdiosync))
            return complicated_put(character);
        if (buffer->sputc(character) == EOF)
            setstate(eofbit | failbit);
        return *this;
    }
    ostream& write(const char* bytes, int count);
    ostream& write(const unsigned char* bytes, int count)
    {
        return write(reinterpret_cast<const char*>(bytes), count);
    }
    ostream& flush();
    ostream& seekp(long position);
    ostream& seekp(long offset, seek_dir direction);
    long tellp();

    ostream& operator<<(char character)
    {
        return fieldWidth ? putField(&character, 1) : put(character);
    }
    ostream& operator<<(signed char character) { return *this << static_cast<char>(character); }
    ostream& operator<<(unsigned char character) { return *this << static_cast<char>(character); }
    ostream& operator<<(const char* text)
    {
        /* The compiler counts texts that it knows. */
        return text && __builtin_constant_p(__builtin_strlen(text))
                   ? putText(text, static_cast<int>(__builtin_strlen(text)))
                   : putText(text);
    }
    ostream& operator<<(const signed char* text)
    {
        return *this << reinterpret_cast<const char*>(text);
    }
    ostream& operator<<(const unsigned char* text)
    {
        return *this << reinterpret_cast<const char*>(text);
    }
    ostream& operator<<(short value) { return *this << static_cast<int>(value); }
    ostream& operator<<(unsigned short value) { return *this << static_cast<unsigned>(value); }
    ostream& operator<<(int value);
    ostream& operator<<(unsigned value);
    ostream& operator<<(long value);
    ostream& operator<<(unsigned long value);
    ostream& operator<<(float value) { return *this << static_cast<double>(value); }
    ostream& operator<<(double value);
    ostream& operator<<(long double value);
    ostream& operator<<(const void* address);
    /* All that the buffer has to give. */
    ostream& operator<<(streambuf* source);
    ostream& operator<<(ostream& (*manipulator)(ostream&)) { return manipulator(*this); }
    ostream& operator<<(ios& (*manipulator)(ios&))
    {
        manipulator(*this);
        return *this;
    }
    /* Inline always: the width of wide characters is the program's choice. */
#if __cplusplus >= 202002L
    /* Any object that has a text. */
    template <class Object>
    requires requires(const Object& object) { static_cast<const char*>(object.asString()); }
    friend ostream& operator<<(ostream& stream, const Object& object)
    {
        return stream << static_cast<const char*>(object.asString());
    }
#endif
    __attribute__((__always_inline__)) ostream& operator<<(wchar_t character)
    {
        const wchar_t text[] = {character, 0};
        return character ? *this << text : *this << '\0';
    }
    __attribute__((__always_inline__)) ostream& operator<<(const wchar_t* text)
    {
        return sizeof *text == sizeof(short)
                   ? putUnits(reinterpret_cast<const unsigned short*>(text))
                   : putUnits(reinterpret_cast<const unsigned*>(text));
    }

protected:
    ostream() {}

private:
    struct WholeNumber;

    ostream& putText(const char* text);
    ostream& putText(const char* text, int length)
    {
        if (!isPlain() || fieldWidth || format & (unitbuf | stdiosync))
            return putField(text, length);
        if (buffer->sputn(text, length) != length)
            setstate(badbit);
        return *this;
    }

    int do_opfx();
    void do_osfx();
    ostream& complicated_put(char character);
    ostream& putField(const char* text, long length, int prefixLength = 0);
    bool pad(int count);
    ostream& putNumber(const WholeNumber& number);

    ostream& putUnits(const unsigned short* text);
    ostream& putUnits(const unsigned* text);
};

class istream : virtual public ios
{
public:
    explicit istream(streambuf* buffer);
    istream(streambuf* buffer, int skip, ostream* tie = 0);
    /* These make a buffer of their own, on a file handle or an array. */
    explicit istream(int handle, int skip = 1, ostream* tie = 0);
    istream(int size, char* text, int skip = 1);
    virtual ~istream();

    /* Before each input, which takes place when this answers 1. Passes over white space only when
       the need is 0, else it is the number of characters wanted. */
    int ipfx(int need = 0) { return isPlain() && (need || !(format & skipws)) ? 1 : do_ipfx(need); }

    /* Characters as they come. gcount says how many the last of these took. */
    int gcount() const { return taken; }
    int get();
    int peek();
    istream& get(char& character)
    {
        if (!isPlain())
            return get_complicated(character);
        taken = buffer->hasInput();
        if (taken)
            character = *buffer->getNext++;
        else
            setstate(eofbit | failbit);
        return *this;
    }
    istream& get(signed char& character) { return get(reinterpret_cast<char&>(character)); }
    istream& get(unsigned char& character) { return get(reinterpret_cast<char&>(character)); }
    __attribute__((__always_inline__)) istream& get(wchar_t& character)
    {
        return getWide(character, 1);
    }
    /* Up to the delimiter, at most size - 1 characters and a NUL. getline takes the delimiter too,
       unless the array is full. */
    istream& get(char* text, int size, char delimiter = '\n');
    istream& get(streambuf& target, char delimiter = '\n');
    istream& getline(char* text, int size, char delimiter = '\n');
    template <class Character>
    typename ForBytes<Character, istream&>::Type get(Character* text, int size,
                                                     char delimiter = '\n')
    {
        return get(reinterpret_cast<char*>(text), size, delimiter);
    }
    template <class Character>
    typename ForBytes<Character, istream&>::Type getline(Character* text, int size,
                                                         char delimiter = '\n')
    {
        return getline(reinterpret_cast<char*>(text), size, delimiter);
    }
    istream& ignore(int count = 1, int delimiter = EOF);
    istream& read(char* bytes, int count);
    istream& read(unsigned char* bytes, int count)
    {
        return read(reinterpret_cast<char*>(bytes), count);
    }
    istream& putback(char character);
    void eatwhite();
    int sync();
    istream& seekg(long position);
    istream& seekg(long offset, seek_dir direction);
    long tellg();

    /* The next word. An array takes no more than it has room for; with a pointer, the width says
       what there is. */
    template <class Character, unsigned long SIZE>
    typename ForBytes<Character, istream&>::Type operator>>(Character (&text)[SIZE])
    {
        return getWord(reinterpret_cast<char*>(text), SIZE);
    }
    template <class Character>
    typename ForBytes<Character, istream&>::Type operator>>(Character* const& text)
    {
        return getWord(reinterpret_cast<char*>(text), 0);
    }

    istream& operator>>(char& character)
    {
        if (!isPlain() || buffer->getNext >= buffer->getEnd || !isSurelyGraphic(*buffer->getNext))
            return getGraphic(character);
        character = *buffer->getNext++;
        return *this;
    }
    istream& operator>>(signed char& character)
    {
        return *this >> reinterpret_cast<char&>(character);
    }
    istream& operator>>(unsigned char& character)
    {
        return *this >> reinterpret_cast<char&>(character);
    }
    istream& operator>>(short& value);
    istream& operator>>(unsigned short& value);
    istream& operator>>(int& value);
    istream& operator>>(unsigned& value);
    istream& operator>>(long& value);
    istream& operator>>(unsigned long& value);
    istream& operator>>(float& value);
    istream& operator>>(double& value);
    istream& operator>>(long double& value);
    istream& operator>>(streambuf* target);
    istream& operator>>(istream& (*manipulator)(istream&)) { return manipulator(*this); }
    istream& operator>>(ios& (*manipulator)(ios&))
    {
        manipulator(*this);
        return *this;
    }
#if __cplusplus >= 202002L
    /* Any object that takes a word. */
    template <class Text>
    requires requires(istream& stream, Text& text) { text.readWord(stream); }
    friend istream& operator>>(istream& stream, Text& text)
    {
        text.readWord(stream);
        return stream;
    }
#endif
    __attribute__((__always_inline__)) istream& operator>>(wchar_t& character)
    {
        return getWide(character, 0);
    }

protected:
    istream() : taken(0) {}

private:
    int do_ipfx(int need);
    istream& get_complicated(char& character);
    /* Whether no locale has this as white space. */
    static bool isSurelyGraphic(char character) { return character > ' ' && character < 0x7F; }
    istream& getGraphic(char& character);
    template <class Taker>
    long passOn(long most, int delimiter, Taker take);
    istream& getWord(char* text, unsigned long size);
    template <class Number>
    istream& getInteger(Number& value);
    template <class Number>
    istream& getShort(Number& value);
    template <class Float>
    istream& getFloat(Float& value);
    bool getUnit(unsigned& unit, int need);

    template <class Wide>
    __attribute__((__always_inline__)) istream& getWide(Wide& character, int need)
    {
        unsigned unit;
        if (getUnit(unit, need))
            character = static_cast<Wide>(unit);
        return *this;
    }

    int taken;
};

class iostream : public istream, public ostream
{
public:
    explicit iostream(streambuf* buffer);
    virtual ~iostream();

protected:
    iostream() {}
};

/* Streams that can be put on another buffer. With a buffer they start anew, with a stream they take
   its buffer and keep their settings. */
template <class Stream>
class stream_withassign : public Stream
{
public:
    stream_withassign() {}
    stream_withassign& operator=(streambuf* buffer)
    {
        this->init(buffer);
        return *this;
    }
    stream_withassign& operator=(const ios& other)
    {
        if (!this->buffer)
            this->init(other.rdbuf());
        this->buffer = other.rdbuf();
        return *this;
    }
    stream_withassign& operator=(const stream_withassign& other)
    {
        return *this = static_cast<const ios&>(other);
    }
};

class istream_withassign : public stream_withassign<istream>
{
public:
    using stream_withassign<istream>::operator=;
};
class ostream_withassign : public stream_withassign<ostream>
{
public:
    using stream_withassign<ostream>::operator=;
};
class iostream_withassign : public stream_withassign<iostream>
{
public:
    using stream_withassign<iostream>::operator=;
};

/* The names in object files keep clear of C functions like clog. */
extern istream_withassign cin __asm__("_R_cin");
extern ostream_withassign cout __asm__("_R_cout");
extern ostream_withassign cerr __asm__("_R_cerr");
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wbuiltin-declaration-mismatch"
extern ostream_withassign clog __asm__("_R_clog");
#pragma GCC diagnostic pop

/* Sets the standard streams up, once, and writes out what they hold when the last of these objects
   goes. The run time has one for as long as it lives. */
class Iostream_init
{
public:
    Iostream_init();
    ~Iostream_init();

    static int initcount;
    static int stdstatus; /* 1 on buffers of their own, 2 on the streams of C */
};

ostream& endl(ostream& stream);
ostream& ends(ostream& stream);
ostream& flush(ostream& stream);
istream& ws(istream& stream);
istream& WS(istream& stream);
istream& eatwhite(istream& stream);

#pragma GCC visibility pop
#endif
