// Turns what the platform reports on a thread's exception chain into signals of the C language.
#pragma once
#include "platform/kernel/exceptions.h"

// The run time's handler for a thread.
int32_t handleException(ExceptionReport* report, ExceptionRegistration* registration,
                        ExceptionContext* context, void* dispatcher);

// Makes it the last resort of the calling thread, which is the program's first, and asks for Ctrl-C
// and Ctrl-Break.
bool startSignals();

// What comes from outside.
inline constexpr SignalKind signalKinds[] = {XCPT_SIGNAL_INTR, XCPT_SIGNAL_BREAK,
                                             XCPT_SIGNAL_KILLPROC};

// The signal of the C language for one of the platform's.
int signalOfKind(uintptr_t kind);

// Whether a handler that the program has added takes the exception.
bool isTakenByProgram(ExceptionReport* report, ExceptionRegistration* registration,
                      ExceptionContext* context, void* dispatcher);

// Tells the user why the program ends. Once for each thread and each report.
void writeFatalReport(ExceptionReport* report, const ExceptionContext* context, int message);
