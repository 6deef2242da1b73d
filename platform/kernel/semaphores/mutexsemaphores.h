// The two kinds of mutex semaphores behind one set of calls.
#pragma once
#include "platform/kernel/base/futex.h"

// Of one process: a word that a thread takes with one instruction.
extern Lock mutexesLock;
ReturnCode createPrivateMutex(uint32_t* mutex, uint32_t flags, bool owned);
ReturnCode requestPrivateMutex(uint32_t mutex, uint32_t timeout);
ReturnCode releasePrivateMutex(uint32_t mutex);
ReturnCode closePrivateMutex(uint32_t mutex);

// Of all processes, found by name.
ReturnCode createNamedMutex(const char* name, uint32_t* mutex, bool owned);
ReturnCode openNamedMutex(const char* name, uint32_t* mutex);
ReturnCode createOrOpenNamedMutex(const char* name, uint32_t* mutex);
ReturnCode requestNamedMutex(uint32_t mutex, uint32_t timeout);
ReturnCode releaseNamedMutex(uint32_t mutex);
ReturnCode closeNamedMutex(uint32_t mutex);
