/*
 * Provides event semaphores in two kinds, told apart by their handles. Private ones live in this
 * process's table; shared ones live in an area common to all processes, where each process that
 * creates or opens one is entered as a user. Post, reset and wait find either kind through
 * findEvent, which also says how far a wake-up must reach.
 */
#include "platform/kernel/semaphores/eventsemaphores.h"
#include "platform/kernel/memory/uses.h"
#include "platform/kernel/semaphores.h"

// Held while private events are added or removed; findEvent looks them up without it.
Lock eventsLock;
static constinit HandleTable<Event, PRIVATE_EVENT, 1 << 20> events;

static ReturnCode createPrivate(uint32_t* handle, bool posted)
{
    Locked lock(eventsLock);
    Event* event = events.add(handle);
    if (!event)
        return ERROR_TOO_MANY_SEMAPHORES;
    event->start(posted);
    return NO_ERROR;
}

static ReturnCode addShared(uint32_t* handle, bool posted)
{
    uint32_t owner = ownProcessInArea();
    SharedEvent* shared = area().events.add(handle);
    if (!shared)
        return ERROR_TOO_MANY_SEMAPHORES;
    // The list of users must be empty before addUse puts the creator into it.
    shared->firstUse = 0;
    shared->event.start(posted);
    if (addUse(*handle, owner))
        return NO_ERROR;
    // Without a user nobody could close the event, so it is taken out again.
    area().events.remove(*handle);
    return ERROR_SYSTEM_LIMIT;
}

ReturnCode DosCreateEventSem(const char* name, uint32_t* handle, uint32_t attributes,
                             uint32_t posted)
{
    if (name)
        return ERROR_NOT_SUPPORTED;
    return attributes & SEMAPHORE_SHARED ? takeFromArea([=] { return addShared(handle, posted); })
                                         : createPrivate(handle, posted);
}

// The handle is the same in every process, so opening changes nothing in it and only enters this
// process as a user.
ReturnCode DosOpenEventSem(const char* name, uint32_t* handle)
{
    if (name)
        return ERROR_NOT_SUPPORTED;
    if (kindOf(*handle) != SHARED_EVENT)
        return ERROR_INVALID_HANDLE;
    return takeFromArea([=]() -> ReturnCode {
        const uint32_t process = ownProcessInArea();
        if (!isInUse(*handle))
            return ERROR_INVALID_HANDLE;
        return addUse(*handle, process) ? NO_ERROR : ERROR_SYSTEM_LIMIT;
    });
}

// An event and who may wait for it; no event when the handle is none.
struct FoundEvent
{
    Event* event;
    Reach reach;
};

static FoundEvent findEvent(uint32_t handle)
{
    // Any handle that isn't of the shared kind is looked up in the private table, so a meaningless
    // one ends as a null event.
    if (kindOf(handle) != SHARED_EVENT)
        return {events.find(handle), Reach::process};
    SharedEvent* shared = area().events.find(handle);
    return {shared ? &shared->event : nullptr, Reach::machine};
}

ReturnCode DosPostEventSem(uint32_t handle)
{
    auto [event, reach] = findEvent(handle);
    if (!event)
        return ERROR_INVALID_HANDLE;
    event->post(reach);
    return NO_ERROR;
}

ReturnCode DosResetEventSem(uint32_t handle)
{
    Event* event = findEvent(handle).event;
    if (!event)
        return ERROR_INVALID_HANDLE;
    event->reset();
    return NO_ERROR;
}

ReturnCode DosWaitEventSem(uint32_t handle, uint32_t timeout)
{
    auto [event, reach] = findEvent(handle);
    return event ? event->wait(timeout, reach) : ERROR_INVALID_HANDLE;
}

static ReturnCode closePrivate(uint32_t handle)
{
    Locked lock(eventsLock);
    Event* event = events.find(handle);
    if (!event)
        return ERROR_INVALID_HANDLE;
    event->post(Reach::process); // nobody waits for ever on what is gone
    events.remove(handle);
    return NO_ERROR;
}

static ReturnCode closeShared(uint32_t handle)
{
    AreaLocked lock;
    // Gives up this process's use alone; it fails when the process has none.
    return dropUse(handle, ownProcessInArea()) ? NO_ERROR : ERROR_INVALID_HANDLE;
}

ReturnCode DosCloseEventSem(uint32_t handle)
{
    return kindOf(handle) == SHARED_EVENT ? closeShared(handle) : closePrivate(handle);
}
