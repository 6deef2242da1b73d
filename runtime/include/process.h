#ifndef ORVIK_PROCESS_H
#define ORVIK_PROCESS_H
#include <_bind.h>
_RT_BEGIN

int _getpid(void) RT(_getpid);

_RT_END
#endif
