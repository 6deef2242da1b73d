/* What happens when a C++ program cannot go on with an exception. A thread's own handler goes
   before the process's. Each function that sets one answers the one before. */
#ifndef ORVIK_TERMINATE_H
#define ORVIK_TERMINATE_H
#include <_bind.h>
_RT_BEGIN

typedef void (*terminate_handler)(void);
typedef void (*unexpected_handler)(void);

terminate_handler set_terminate(terminate_handler handler) _RT(set_terminate);
terminate_handler _set_mt_terminate(terminate_handler handler) _RT(_set_mt_terminate);
void terminate(void) _RT(terminate) __attribute__((__noreturn__));

unexpected_handler set_unexpected(unexpected_handler handler) _RT(set_unexpected);
unexpected_handler _set_mt_unexpected(unexpected_handler handler) _RT(_set_mt_unexpected);
void unexpected(void) _RT(unexpected) __attribute__((__noreturn__));

_RT_END
#endif
