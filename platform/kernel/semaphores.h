// Event and mutex semaphores. A handle of a shared or named one means the same in every process.
#pragma once
#include "platform/kernel/errors.h"

enum SemaphoreAttributes : uint32_t { SEMAPHORE_PRIVATE = 0, SEMAPHORE_SHARED = 1 };

LAYER_CALLS_BEGIN

ReturnCode DosCreateEventSem(const char* name, uint32_t* event, uint32_t attributes,
                             uint32_t posted);
ReturnCode DosOpenEventSem(const char* name, uint32_t* event);
ReturnCode DosPostEventSem(uint32_t event);
ReturnCode DosResetEventSem(uint32_t event);
ReturnCode DosWaitEventSem(uint32_t event, uint32_t timeout);
ReturnCode DosCloseEventSem(uint32_t event);

// Nobody halts or ends the thread that owns such a mutex. For the libraries' own tables.
enum MutexFlags : uint32_t { MUTEX_UNDISTURBED = 1 };

// A mutex belongs to a thread and counts nested requests.
ReturnCode DosCreateMutexSem(const char* name, uint32_t* mutex, uint32_t flags, uint32_t owned);
ReturnCode DosOpenMutexSem(const char* name, uint32_t* mutex);
// In one step, so that the last user cannot close it between a failed create and the open.
ReturnCode createOrOpenMutexSem(const char* name, uint32_t* mutex);
ReturnCode DosReleaseMutexSem(uint32_t mutex);
ReturnCode DosCloseMutexSem(uint32_t mutex);
// A thread with a message queue goes on receiving sent messages while it waits.
ReturnCode WinRequestMutexSem(uint32_t mutex, uint32_t timeout);
LAYER_CALLS_END
