/* Values as texts, for output with any stream. The texts share one buffer of 1024 characters: each
   is valid until later ones have filled it. */
#ifndef ORVIK_STREAM_H
#define ORVIK_STREAM_H
#include <iomanip.h>
#include <iostream.h>

#pragma GCC visibility push(default)

/* Right-aligned. With a width, the text has exactly so many characters, the last ones. */
char* dec(long value, int width = 0);
char* oct(unsigned long value, int width = 0);
char* hex(unsigned long value, int width = 0);
/* Also right-aligned, but never cut. */
char* chr(int character, int width = 1);
char* str(const char* text, int width = 0);
char* form(const char* format, ...) __attribute__((__format__(__printf__, 1, 2)));

#pragma GCC visibility pop
#endif
