// Writes the reports of exceptions. Derive from it and hand an object to
// IException::setTraceFunction to have them elsewhere.
#pragma once

class IException;

class IExceptionTraceFn
{
public:
    // Writes one block of a report, here to standard error.
    virtual void write(const char* text);
    // Gives the report of an exception block by block to the current function's write().
    virtual void logException(const IException& exception);
    // Called after a whole report.
    virtual void exceptionLogged();

    // Serves until another function is set.
    static IExceptionTraceFn standard;
};
