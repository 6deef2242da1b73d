/*
 * A lock for the whole process that its owner can take again: the stored owner decides whether a
 * call takes the lock or only counts deeper.
 */
#include "platform/kernel/threads/criticalsection.h"
#include "platform/kernel/threads/thread.h"

Lock criticalSection;
static std::atomic<uint32_t> owner;
// Changed only by the owner, so it needs no atomic.
static uint32_t depth;

bool isInCriticalSection(uint32_t threadId)
{
    return owner.load(std::memory_order_relaxed) == threadId;
}

ReturnCode DosEnterCritSec()
{
    uint32_t caller = currentThread().second.id;
    if (!isInCriticalSection(caller)) {
        criticalSection.take();
        owner.store(caller, std::memory_order_relaxed);
    }
    ++depth;
    return NO_ERROR;
}

ReturnCode DosExitCritSec()
{
    if (!isInCriticalSection(currentThread().second.id))
        return ERROR_NOT_OWNER;
    if (--depth == 0) {
        // Cleared before the lock is free, or it could wipe out the next owner's id.
        owner.store(0, std::memory_order_relaxed);
        criticalSection.giveBack();
    }
    return NO_ERROR;
}
