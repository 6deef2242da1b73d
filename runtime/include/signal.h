#ifndef ORVIK_SIGNAL_H
#define ORVIK_SIGNAL_H
#include <_bind.h>

#define SIGILL 1
#define SIGSEGV 2
#define SIGFPE 3
#define SIGTERM 4
#define SIGABRT 5
#define SIGINT 6
#define SIGUSR1 7
#define SIGUSR2 8
#define SIGUSR3 9
#define SIGBREAK 10

typedef int sig_atomic_t;
/* Called with the signal's number; for SIGFPE a second argument, an int, says what went wrong. */
typedef void (*_SigFunc)(int);

#define SIG_DFL ((_SigFunc)0)
#define SIG_IGN ((_SigFunc)1)
#define SIG_ERR ((_SigFunc)-1)

_RT_BEGIN

/* An action is the calling thread's own, and a handler serves once. Ctrl-C, Ctrl-Break and requests
   to end the program reach the main thread. A handler may leave by longjmp, and in C++ by an
   exception. Faults in the program's own code let one pass, those in a function of the run time, as
   strlen, do not; with clang, only calls let one pass in a function that catches or has objects to
   destroy. Of those three requests only calls that wait, as for input, let one pass. A stream that
   was being read is in error then, until clearerr: a handler that goes back to a prompt calls
   clearerr(stdin) before it leaves. The requests that the parent ignores, as shells do with Ctrl-C
   for programs in the background, are ignored until signal is given another action for them, and
   answers SIG_IGN. */
_SigFunc signal(int number, _SigFunc action) _RT(signal);
int raise(int number) _RT(raise);

/* What went wrong, or which request came, as the platform numbers it */
typedef struct
{
    unsigned _number;
    unsigned _flags;
    void* _address;
    unsigned _parameter_count;
    unsigned _reported;
    unsigned long _parameters[4];
} _ExceptionReport;

/* Handlers for all threads that the run time looks after, asked before it turns an exception into a
   signal. -1 says that the thread can go on, 0 that others shall be asked. Adding one answers 0, or
   1 without memory; removing one 0, or 1 when it was not there. */
typedef int (*_ExceptionHandler)(_ExceptionReport* report, void* registration, void* context,
                                 void* dispatcher);
int _eh_add(_ExceptionHandler handler) _RT(_eh_add);
int _eh_del(_ExceptionHandler handler) _RT(_eh_del);

_RT_END
#endif
