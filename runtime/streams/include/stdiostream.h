/* A stream on one of the run time's C streams, character by character, so that both may be used in
   turn. A character that was only looked at returns to the C stream with sync. */
#ifndef ORVIK_STDIOSTREAM_H
#define ORVIK_STDIOSTREAM_H
#include <iostream.h>

struct __file; /* FILE */

#pragma GCC visibility push(default)

class stdiobuf : public streambuf
{
public:
    explicit stdiobuf(__file* stream);
    virtual ~stdiobuf();
    __file* stdiofile() const { return stream; }

    virtual int overflow(int character = EOF);
    virtual int underflow();
    virtual int pbackfail(int character);
    virtual int xsputn(const char* text, int count);
    virtual int sync();
    virtual long seekoff(long offset, ios::seek_dir direction, int mode = ios::in | ios::out);

private:
    void giveBackInput();

    __file* stream;
    bool hasWritten;
    char oneByte;
};

class stdiostream : public ios
{
public:
    explicit stdiostream(__file* stream);
    virtual ~stdiostream();
    stdiobuf* rdbuf() { return &file; }

private:
    stdiobuf file;
};

#pragma GCC visibility pop
#endif
