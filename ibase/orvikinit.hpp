// What the library sets up in every process: exception reports go to the trace, and an allocation
// that fails throws an IOutOfMemory.
#pragma once
#include "iexctrac.hpp"

class ORVIK_Init : public IExceptionTraceFn
{
public:
    static void start();
    [[noreturn]] static void newHandler();

    void write(const char* text) override;
    // Builds no report that nobody would see.
    void logException(const IException& exception) override;
};
