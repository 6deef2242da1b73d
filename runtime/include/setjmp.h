#ifndef ORVIK_SETJMP_H
#define ORVIK_SETJMP_H
#include <_bind.h>
_RT_BEGIN

typedef struct __jump
{
    long _registers[8];
    void* _exceptionChain;
    unsigned _vectorControl;
    unsigned short _floatControl;
} jmp_buf[1];

int setjmp(jmp_buf place) _RT(setjmp) __attribute__((__returns_twice__));
/* Takes off the exception handlers registered since setjmp. Destructors of C++ objects on the way
   do not run. */
void longjmp(jmp_buf place, int value) _RT(longjmp) __attribute__((__noreturn__));
#define setjmp(place) setjmp(place)

_RT_END
#endif
