// What is missing or refused becomes an exception.
#pragma once
#include "iexcept.hpp"

// For calls of the window system, which tell whether they are done.
inline void require(bool isDone, const char* call, const IExceptionLocation& location,
                    IException::ExceptionType type = IException::accessError)
{
    if (!isDone)
        IException::throwGUIError(call, location, type);
}

// For parameters that have to point to something.
template <class Object>
Object& required(Object* object, const char* condition, const IExceptionLocation& location)
{
    if (!object)
        IException::assertParameter(condition, location);
    return *object;
}
