#include <fstream.h>

fstreambase::fstreambase() { init(&file); }

fstreambase::fstreambase(const char* name, int mode, int protection) : fstreambase()
{
    open(name, mode, protection);
}

fstreambase::fstreambase(int handle) : fstreambase() { attach(handle); }

fstreambase::fstreambase(int handle, char* text, int size) : fstreambase()
{
    file.setbuf(text, size);
    attach(handle);
}

fstreambase::~fstreambase() { dropBuffer(); }

// A success makes up for earlier failures.
void fstreambase::verify(bool succeeded)
{
    if (succeeded)
        clear();
    else
        setstate(failbit);
}

void fstreambase::open(const char* name, int mode, int protection)
{
    verify(file.open(name, mode, protection));
}
void fstreambase::attach(int handle) { verify(file.attach(handle)); }
int fstreambase::detach() { return file.detach(); }
void fstreambase::close() { verify(file.close()); }
void fstreambase::setbuf(char* text, int size) { verify(file.setbuf(text, size)); }
