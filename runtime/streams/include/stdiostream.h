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
    ~stdiobuf() override;
    __file* stdiofile() const { return stream; }

    int overflow(int character = EOF) override;
    int underflow() override;
    int pbackfail(int character) override;
    int xsputn(const char* text, int count) override;
    int sync() override;
    long seekoff(long offset, ios::seek_dir direction, int mode = ios::in | ios::out) override;

private:
    void giveBackInput();

    __file* stream;
    bool hasWritten = false;
    char oneByte = 0;
};

class stdiostream : public ios
{
public:
    explicit stdiostream(__file* stream);
    ~stdiostream() override;
    stdiobuf* rdbuf() { return &file; }

private:
    stdiobuf file;
};

#pragma GCC visibility pop
#endif
