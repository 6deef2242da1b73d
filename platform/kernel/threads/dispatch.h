// How exceptions of the host reach a thread's chain of handlers.
#pragma once
#include "platform/kernel/exceptions.h"
#include <ucontext.h>

ExceptionContext fromHostContext(const ucontext_t& host);
void toHostContext(const ExceptionContext& context, ucontext_t& host);
// For who has called getcontext, which leaves most of the floating-point unit out.
void addFloatState(ucontext_t& here);

// In a handler of the host that runs a program's code: that may leave by a jump, or fault itself.
void unblockSignals(const ucontext_t& place);

// Calls the handlers of the calling thread, newest first, until one says that the thread can go on.
bool dispatchException(ExceptionReport& report, ExceptionContext& context);

// Calls the remaining handlers of the calling thread, which is about to end.
void unwindForEnd();

// From now on the calling thread's faults arrive as exceptions, also when its stack is used up.
// Called when a thread enters the layer, and undone when it leaves.
void catchFaults();
void releaseFaults();

// The parent sees this signal.
[[noreturn]] void endBySignal(int signal);
