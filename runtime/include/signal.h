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
   to end the program reach the main thread. */
_SigFunc signal(int number, _SigFunc action) RT(signal);
int raise(int number) RT(raise);

_RT_END
#endif
