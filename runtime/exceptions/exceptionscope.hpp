// A handler on the calling thread's chain for as long as a scope lasts.
#pragma once
#include "platform/kernel/exceptions.h"

class ExceptionScope : public ExceptionRegistration
{
public:
    explicit ExceptionScope(ExceptionHandler handler) : ExceptionRegistration{nullptr, handler}
    {
        DosSetExceptionHandler(this);
    }
    ~ExceptionScope() { DosUnsetExceptionHandler(this); }
    ExceptionScope(const ExceptionScope&) = delete;
};
