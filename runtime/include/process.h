#ifndef ORVIK_PROCESS_H
#define ORVIK_PROCESS_H
#include <_bind.h>
_RT_BEGIN

/* The run time comes up by itself. A library that needs it for longer than its user may do counts
   itself in and out. 0, or -1 when the run time cannot work. */
int _CRT_init(void) _RT(_CRT_init);
int _CRT_term(void) _RT(_CRT_term);

int _getpid(void) _RT(_getpid);

/* The new thread's id, or -1. The stack address is not used. The thread ends when the function
   returns, or with _endthread. */
int _beginthread(void (*function)(void*), void* stack, unsigned stackSize, void* argument)
    _RT(_beginthread);
void _endthread(void) _RT(_endthread) __attribute__((__noreturn__));

/* The calling thread's id, and a word of its own for the program. */
unsigned* __threadid(void) _RT(__threadid);
void** _threadstore(void) _RT(_threadstore);
#define _threadid (__threadid())

/* Starting programs. What the letters in the names say: l arguments one by one, a null pointer
   last; v arguments in an array that ends in a null pointer; p the program is looked for in PATH; e
   an environment follows. ".exe" is added to a name without extension; a program without it is
   found, too. The new program gets its arguments joined by blanks and parted at blanks: an argument
   with a blank in it arrives as two. */
#define P_WAIT 0 /* answers the program's exit code, or the next */
#define P_ABNORMAL_END 99
#define P_NOWAIT 1  /* answers its process id */
#define P_OVERLAY 2 /* ends the caller */
int _spawnl(int mode, const char* path, const char* argument, ...) _RT(_spawnl);
int _spawnle(int mode, const char* path, const char* argument, ...) _RT(_spawnle);
int _spawnlp(int mode, const char* file, const char* argument, ...) _RT(_spawnlp);
int _spawnlpe(int mode, const char* file, const char* argument, ...) _RT(_spawnlpe);
int _spawnv(int mode, const char* path, const char* const* arguments) _RT(_spawnv);
int _spawnve(int mode, const char* path, const char* const* arguments,
             const char* const* environment) _RT(_spawnve);
int _spawnvp(int mode, const char* file, const char* const* arguments) _RT(_spawnvp);
int _spawnvpe(int mode, const char* file, const char* const* arguments,
              const char* const* environment) _RT(_spawnvpe);

/* As _spawn with P_OVERLAY. They return only when they fail. */
int _execl(const char* path, const char* argument, ...) _RT(_execl);
int _execle(const char* path, const char* argument, ...) _RT(_execle);
int _execlp(const char* file, const char* argument, ...) _RT(_execlp);
int _execlpe(const char* file, const char* argument, ...) _RT(_execlpe);
int _execv(const char* path, const char* const* arguments) _RT(_execv);
int _execve(const char* path, const char* const* arguments, const char* const* environment)
    _RT(_execve);
int _execvp(const char* file, const char* const* arguments) _RT(_execvp);
int _execvpe(const char* file, const char* const* arguments, const char* const* environment)
    _RT(_execvpe);

/* Other names of the list forms */
int _spawnl_ansi(int mode, const char* path, const char* argument, ...) _RT(_spawnl);
int _spawnle_ansi(int mode, const char* path, const char* argument, ...) _RT(_spawnle);
int _spawnlp_ansi(int mode, const char* file, const char* argument, ...) _RT(_spawnlp);
int _spawnlpe_ansi(int mode, const char* file, const char* argument, ...) _RT(_spawnlpe);
int _execl_ansi(const char* path, const char* argument, ...) _RT(_execl);
int _execle_ansi(const char* path, const char* argument, ...) _RT(_execle);
int _execlp_ansi(const char* file, const char* argument, ...) _RT(_execlp);
int _execlpe_ansi(const char* file, const char* argument, ...) _RT(_execlpe);

/* Wait for a child started with P_NOWAIT. The status holds its exit code in the second byte. */
#define WAIT_CHILD 0
#define WAIT_GRANDCHILD 1 /* and for all that it has started */
int _cwait(int* status, int process, int action) _RT(_cwait);
int _wait(int* status) _RT(_wait);

/* Modules loaded while the program runs */
int _loadmod(const char* name, unsigned long* module) _RT(_loadmod);
int _freemod(unsigned long module) _RT(_freemod);

/* Addresses have one form; both answer their argument. */
void* _DosSelToFlat(void* address) _RT(_DosSelToFlat);
void* _DosFlatToSel(void* address) _RT(_DosFlatToSel);

_RT_END
#endif
