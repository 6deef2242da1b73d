/*
 * Event semaphores for the threads of one process, kept in a single table and known to programs by
 * handle. The calls after creation find their Event again by that handle and answer
 * ERROR_INVALID_HANDLE when there is none.
 */
#include "platform/kernel/event.h"
#include "platform/kernel/handletable.h"
#include "platform/kernel/semaphores.h"

static constinit HandleTable<Event, PRIVATE_EVENT> events;

ReturnCode DosCreateEventSem(const char* name, uint32_t* handle, uint32_t attributes,
                             uint32_t posted)
{
    // Refused before an entry is taken, so a failed call leaves the table as it was.
    if (name || attributes & SEMAPHORE_SHARED)
        return ERROR_NOT_SUPPORTED;
    Event* event = events.add(handle);
    if (!event)
        return ERROR_TOO_MANY_SEMAPHORES;
    // Either way the first state is set here, not left to what add returns.
    if (posted)
        event->post(Reach::process);
    else
        event->reset();
    return NO_ERROR;
}

ReturnCode DosPostEventSem(uint32_t handle)
{
    Event* event = events.find(handle);
    if (!event)
        return ERROR_INVALID_HANDLE;
    event->post(Reach::process);
    return NO_ERROR;
}

ReturnCode DosResetEventSem(uint32_t handle)
{
    Event* event = events.find(handle);
    if (!event)
        return ERROR_INVALID_HANDLE;
    event->reset();
    return NO_ERROR;
}

ReturnCode DosWaitEventSem(uint32_t handle, uint32_t timeout)
{
    Event* event = events.find(handle);
    return event ? event->wait(timeout, Reach::process) : ERROR_INVALID_HANDLE;
}

ReturnCode DosCloseEventSem(uint32_t handle)
{
    Event* event = events.find(handle);
    if (!event)
        return ERROR_INVALID_HANDLE;
    event->post(Reach::process); // nobody waits for ever on what is gone
    return events.remove(handle) ? NO_ERROR : ERROR_INVALID_HANDLE;
}
