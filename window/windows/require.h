// What the window system refuses becomes an exception.
#pragma once
#include "iexcept.hpp"

inline void require(bool isDone, const char* call, const IExceptionLocation& location,
                    IException::ExceptionType type = IException::accessError)
{
    if (!isDone)
        IException::throwGUIError(call, location, type);
}
