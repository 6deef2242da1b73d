#ifndef ORVIK_STDLIB_H
#define ORVIK_STDLIB_H
#include <_bind.h>
#include <stddef.h>
_RT_BEGIN

#define EXIT_SUCCESS 0
#define EXIT_FAILURE 1

/* Ending the program */
void exit(int status) RT(exit) __attribute__((__noreturn__));
void _exit(int status) RT(_exit) __attribute__((__noreturn__));
void abort(void) RT(abort) __attribute__((__noreturn__));
int atexit(void (*function)(void)) RT(atexit);
typedef int (*_onexit_t)(void);
_onexit_t _onexit(_onexit_t function) RT(_onexit);

/* Environment */
char* getenv(const char* name) RT(getenv);

_RT_END
#endif
