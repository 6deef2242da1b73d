// What is asked of a thread from outside: to take a signal, to stand still, to end. A thread does
// it where that harms nobody: in a blocked call of the layer, or in the program's own code.
#pragma once
#include "platform/kernel/errors.h"
#include <ucontext.h>

struct Thread;

enum Request : uint32_t {
    TAKE_SIGNALS = 1,
    STAND_STILL = 2,
    END_THREAD = 4,
    STANDING = 8, // the thread's own answer
};

// Returns at once. The thread is interrupted until it has done what it was asked. Threads without a
// record may ask, too.
ReturnCode askThread(uint32_t id, Request request);

// Asks the main thread to take its signals. For handlers of the host, which may have interrupted a
// thread that holds any lock: takes none.
ReturnCode askForSignals();
// The same in a handler that has interrupted the calling thread at this place. A wait that it has
// ended there, as sleep, returns only when the signals have been taken.
ReturnCode askForSignalsFrom(ucontext_t& place);

// A call that blocks in the host asks this whenever the host interrupted it (EINTR).
// ERROR_INTERRUPT when signals were taken: the call gives up. Otherwise it goes on.
ReturnCode doWhatIsAsked();

// Calls the handlers for the signals that are due, if any. They may change where the thread goes
// on.
bool takeSignals(ucontext_t& place);

// For a new record: nothing is asked, and no timer made yet.
void expectRequests(Thread& thread);
// For a thread that ends, under the lock of the thread table.
void stopAsking(Thread& thread);
