#ifndef ORVIK_PROCESS_H
#define ORVIK_PROCESS_H
#include <_bind.h>
_RT_BEGIN

/* The run time comes up by itself. A library that needs it for longer than its user may do counts
   itself in and out. 0, or -1 when the run time cannot work. */
int _CRT_init(void) RT(_CRT_init);
int _CRT_term(void) RT(_CRT_term);

int _getpid(void) RT(_getpid);

/* The new thread's id, or -1. The stack address is not used. The thread ends when the function
   returns, or with _endthread. */
int _beginthread(void (*function)(void*), void* stack, unsigned stackSize, void* argument)
    RT(_beginthread);
void _endthread(void) RT(_endthread) __attribute__((__noreturn__));

/* The calling thread's id, and a word of its own for the program. */
unsigned* __threadid(void) RT(__threadid);
void** _threadstore(void) RT(_threadstore);
#define _threadid (__threadid())

/* Modules loaded while the program runs */
int _loadmod(const char* name, unsigned long* module) RT(_loadmod);
int _freemod(unsigned long module) RT(_freemod);

/* Addresses have one form; both answer their argument. */
void* _DosSelToFlat(void* address) RT(_DosSelToFlat);
void* _DosFlatToSel(void* address) RT(_DosFlatToSel);

_RT_END
#endif
