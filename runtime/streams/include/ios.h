/* What all streams have in common: their state, how they format, and the buffer they work on.
   The stream headers need no others of the run time, so a program may use them with either C
   library, and with every standard of C++, also the first. They declare all names globally, beside
   those of namespace std. */
#ifndef ORVIK_IOS_H
#define ORVIK_IOS_H

#pragma GCC visibility push(default)

class streambuf;
class ostream;

class ios
{
public:
    enum io_state { goodbit = 0, eofbit = 0x01, failbit = 0x02, badbit = 0x04, fatalbit = 0x80 };
    enum open_mode {
        in = 0x01,
        out = 0x02,
        ate = 0x04, /* starts at the end */
        app = 0x08, /* writes at the end, always */
        trunc = 0x10,
        existing = 0x20, /* the file must exist */
        newonly = 0x40,  /* the file must not exist */
        binary = 0x80
    };
    enum seek_dir { beg, cur, end };
    enum format_flag {
        skipws = 0x0001,
        left = 0x0002,
        right = 0x0004,
        internal = 0x0008,
        dec = 0x0010,
        oct = 0x0020,
        hex = 0x0040,
        showbase = 0x0080,
        showpoint = 0x0100,
        uppercase = 0x0200,
        showpos = 0x0400,
        scientific = 0x0800,
        fixed = 0x1000,
        unitbuf = 0x2000,  /* flushes after each output */
        stdiosync = 0x4000 /* calls stdioflush after each output */
    };
    static const long basefield = dec | oct | hex;
    static const long adjustfield = left | right | internal;
    static const long floatfield = scientific | fixed;

    explicit ios(streambuf* buffer);
    virtual ~ios();
    /* Takes the buffer only, which stays the other stream's. */
    ios& operator=(const ios& other);

    int rdstate() const { return state; }
    /* A stream without a buffer stays in its fatal state. */
    void clear(int newState = 0) { state = newState | (state & fatalbit); }
    int good() const { return state == 0; }
    int eof() const { return state & eofbit; }
    int fail() const { return state & (failbit | badbit | fatalbit); }
    int bad() const { return state & (badbit | fatalbit); }
    operator void*() const { return fail() ? 0 : const_cast<ios*>(this); }
    int operator!() const { return fail(); }

    streambuf* rdbuf() const { return buffer; }
    ostream* tie() const { return tied; }
    ostream* tie(ostream* stream);

    /* These answer what was set before. */
    long flags() const { return format; }
    long flags(long all);
    long setf(long bits);
    long setf(long bits, long mask);
    long unsetf(long bits);
    int skip(int on);
    int width() const { return fieldWidth; }
    int width(int characters);
    int precision() const { return digits; }
    int precision(int count);
    char fill() const { return filler; }
    char fill(char character);

    /* Flag bits and words for a program's own formatting. */
    static long bitalloc();
    static int xalloc();
    long& iword(int index);
    void*& pword(int index);

    /* Puts the standard streams on those of C, so that output of both kinds keeps its order. */
    static void sync_with_stdio();
    static void (*stdioflush)();

    static unsigned nextbit;
    static int nextword;

protected:
    /* For classes that call init later. */
    ios();
    void init(streambuf* buffer);
    void setstate(int bits) { state |= bits; }
    void noteMove(long position);
    /* Deletes the buffer with the stream. */
    void own(streambuf* buffer);
    /* Before the buffer ends its life. */
    void dropBuffer() { buffer = 0; }

    bool isPlain() const { return state == 0 && !tied; }
    /* Lets the tied stream show what it has before this one goes on. */
    void flushTied();

    streambuf* buffer;
    int state;
    bool ownsBuffer;
    char filler;
    short digits;
    short fieldWidth;
    long format;
    ostream* tied;

private:
    ios(const ios&);

    union Word
    {
        long number;
        void* pointer;
    };
    void deleteOwnBuffer();
    Word& word(int index);
    bool uresize(unsigned count);

    int wordCount;
    Word* words;
};

ios& dec(ios& stream);
ios& oct(ios& stream);
ios& hex(ios& stream);

#pragma GCC visibility pop
#endif
