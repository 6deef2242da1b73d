// What a thread was doing when a handler of the host interrupted it.
#pragma once
#include <ucontext.h>

inline const void* codeAt(const ucontext_t& place)
{
    return reinterpret_cast<const void*>(place.uc_mcontext.gregs[REG_RIP]);
}

// Whether this is code of the program, which holds no lock of the host's or of ours.
bool isProgramCode(const void* code);

// Whether the thread was blocked in a call of the host, or is about to make one.
bool isWaitingInHost(const ucontext_t& place);

// Whether the interruption has ended the call, as it does with sleep and poll. Others, as read, go
// on by themselves when the handler returns.
bool hasEndedHostCall(const ucontext_t& place);

// Makes a call that would go on fail with EINTR.
void endHostCall(ucontext_t& place);

// Whether the program itself has called the function of the C library that was interrupted.
bool isCalledByProgram(const ucontext_t& place);
