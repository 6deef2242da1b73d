#include <string.h>
#include <strstream.h>

strstreambase::strstreambase() { init(&array); }
strstreambase::strstreambase(char* text, int size, char* putAt) : array(text, size, putAt)
{
    init(&array);
}
strstreambase::~strstreambase() { dropBuffer(); }

static char* putStart(char* text, int mode)
{
    return mode & (ios::ate | ios::app) ? text + strlen(text) : text;
}

ostrstream::ostrstream(char* text, int size, int mode)
    : strstreambase(text, size, putStart(text, mode))
{}

ostrstream::~ostrstream()
{
    if (!array.frozen())
        array.sputc('\0');
}

strstream::strstream(char* text, int size, int mode)
    : strstreambase(text, size, mode & (out | app) ? putStart(text, mode) : nullptr)
{}
