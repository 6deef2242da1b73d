// Which process uses which object of the area. An object goes with its last use, and a process that
// has died loses its uses. All under the area's lock.
#pragma once
#include "platform/kernel/errors.h"
#include "platform/kernel/memory/area.h"

// A process's handle in the area; 0 when it does not live, can't be looked at, or there is no room
// for it.
uint32_t processInArea(uint32_t processId);
// The first call sweeps the area, so it comes before a look for an object.
uint32_t ownProcessInArea();
bool isAlive(uint32_t process); // as long as nobody knows better

bool addUse(uint32_t object, uint32_t process);
bool dropUse(uint32_t object, uint32_t process); // false when there was none
bool hasUse(uint32_t object, uint32_t process);

// Whether any living process uses the object. If none does, the object is gone afterwards.
bool isInUse(uint32_t object);

// Takes everything from processes that have died.
void sweepArea();

// Calls it under the area's lock. When there is no room, what the dead still have makes some.
template <class Take>
ReturnCode takeFromArea(const Take& take)
{
    if (!hasArea())
        return ERROR_NOT_ENOUGH_MEMORY;
    tellIfAlone();
    const AreaLocked lock;
    const ReturnCode code = take();
    if (code != ERROR_SYSTEM_LIMIT && code != ERROR_TOO_MANY_SEMAPHORES &&
        code != ERROR_NOT_ENOUGH_MEMORY)
        return code;
    sweepArea();
    return take();
}

// Objects that never got a use, or lost their last without being ended.
void endUnusedObjects();

// What happens to each kind of object after its last use.
void endNamedMutex(uint32_t mutex);
void endClosedMutexes(); // that a thread still had when they were closed, but no longer has
void endQueue(uint32_t queue);
void endSharedMemory(uint32_t block);
void endUnusedMemory();
