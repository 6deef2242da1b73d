// Where the exceptions of the notebook come from.
#pragma once
#include "iexcept.hpp"

inline IExceptionLocation in(const char* function, unsigned long line = __builtin_LINE())
{
    return {"inotebk", function, line};
}
