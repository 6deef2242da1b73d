/* Streams on files. Without ios::binary, lines end in a line feed for the program, and in a
   carriage return and a line feed in disk files that it writes.
   A file that is open for writing can't be opened again. A log that is being written is read by
   ifstream(_sopen(name, O_RDONLY, SH_DENYNO)). */
#ifndef ORVIK_FSTREAM_H
#define ORVIK_FSTREAM_H
#include <iostream.h>

#pragma GCC visibility push(default)

class filebuf : public streambuf
{
public:
    /* The default protection: who made the file may read and write it. */
    static const int openprot;

    filebuf();
    /* These attach an open handle, which close then closes. */
    explicit filebuf(int handle);
    filebuf(int handle, char* text, int size);
    virtual ~filebuf();

    /* Null says that an operation failed. */
    filebuf* open(const char* name, int mode, int protection = openprot);
    filebuf* attach(int handle);
    filebuf* close();
    /* Answers the handle, which stays open. */
    int detach();
    int fd() const { return handle; }
    int is_open() const { return isOpen; }
    /* 1 input, 2 output, 0 neither */
    int last_op() const { return pbase() ? 2 : eback() ? 1 : 0; }

    virtual int doallocate();
    virtual int overflow(int character = EOF);
    virtual int underflow();
    virtual int sync();
    virtual long seekoff(long offset, ios::seek_dir direction, int mode = ios::in | ios::out);
    virtual int xsputn(const char* text, int count);
    virtual int xsgetn(char* text, int count);
    virtual streambuf* setbuf(char* text, int size);

private:
    void take(int handle, int mode);
    int read(char* to, int size);
    void forgetAreas();
    void markClosed();
    bool flushOutput();
    bool writeWaiting();
    bool mayPassBy(int count) const;
    long positionOfUnread();
    bool moveInInput(long offset, ios::seek_dir direction, long& position);

    int handle;
    int mode;
    bool isOpen;
    char oneByte;           /* the input of an unbuffered file */
    char* dataStart;        /* before it lies room for characters put back */
    int leftOut;            /* bytes that the input has more in the file */
    bool isBeforeLineFeeds; /* all of them: a carriage return for each */
    char* knownPlace;       /* whose position in the file is known, or null */
    long knownPosition;
};

class fstreambase : virtual public ios
{
public:
    fstreambase();
    fstreambase(const char* name, int mode, int protection = filebuf::openprot);
    explicit fstreambase(int handle);
    fstreambase(int handle, char* text, int size);
    virtual ~fstreambase();

    void open(const char* name, int mode, int protection = filebuf::openprot);
    void attach(int handle);
    int detach();
    void close();
    void setbuf(char* text, int size);
    filebuf* rdbuf() { return &file; }

protected:
    void verify(bool succeeded);

private:
    filebuf file;
};

class ifstream : public fstreambase, public istream
{
public:
    ifstream() {}
    explicit ifstream(const char* name, int mode = ios::in, int protection = filebuf::openprot)
        : fstreambase(name, mode | ios::in, protection)
    {}
    explicit ifstream(int handle) : fstreambase(handle) {}
    ifstream(int handle, char* text, int size) : fstreambase(handle, text, size) {}
    void open(const char* name, int mode = ios::in, int protection = filebuf::openprot)
    {
        fstreambase::open(name, mode | ios::in, protection);
    }
};

class ofstream : public fstreambase, public ostream
{
public:
    ofstream() {}
    explicit ofstream(const char* name, int mode = ios::out, int protection = filebuf::openprot)
        : fstreambase(name, mode | ios::out, protection)
    {}
    explicit ofstream(int handle) : fstreambase(handle) {}
    ofstream(int handle, char* text, int size) : fstreambase(handle, text, size) {}
    void open(const char* name, int mode = ios::out, int protection = filebuf::openprot)
    {
        fstreambase::open(name, mode | ios::out, protection);
    }
};

class fstream : public fstreambase, public iostream
{
public:
    fstream() {}
    fstream(const char* name, int mode, int protection = filebuf::openprot)
        : fstreambase(name, mode, protection)
    {}
    explicit fstream(int handle) : fstreambase(handle) {}
    fstream(int handle, char* text, int size) : fstreambase(handle, text, size) {}
};

#pragma GCC visibility pop
#endif
