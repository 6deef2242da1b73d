#include "platform/kernel/queues.h"
#include "platform/kernel/memory/sharedmemory.h"
#include "platform/kernel/memory/uses.h"
#include "platform/kernel/textbuffer.h"
#include "platform/kernel/threads/blocking.h"
#include <cstdlib>
#include <cstring>
#include <unistd.h>

// 0 when there is none, or when its reader has died.
static uint32_t findQueue(const char* name)
{
    uint32_t found = 0;
    area().queues.forEach([&](uint32_t handle, const QueueRecord& queue) {
        if (!strcmp(queue.name, name))
            found = handle;
    });
    return isInUse(found) ? found : 0;
}

static uint32_t readerOf(const QueueRecord& queue)
{
    return area().uses.find(queue.firstUse)->process;
}

static ReturnCode addQueue(uint32_t* handle, const char* name)
{
    if (findQueue(name))
        return ERROR_DUPLICATE_NAME;
    QueueRecord* queue = area().queues.add(handle);
    if (!queue)
        return ERROR_SYSTEM_LIMIT;
    queue->firstUse = queue->firstElement = queue->lastElement = 0;
    copyText(name, queue->name, sizeof queue->name);
    if (addUse(*handle, ownProcessInArea()))
        return NO_ERROR;
    area().queues.remove(*handle);
    return ERROR_SYSTEM_LIMIT;
}

ReturnCode DosCreateQueue(uint32_t* handle, const char* name)
{
    if (strlen(name) >= sizeof QueueRecord::name)
        return ERROR_FILENAME_EXCED_RANGE;
    return takeFromArea([=] { return addQueue(handle, name); });
}

// Who traces asks for a reader at each line. Where nobody reads, that needs no lock.
static bool areThereQueues()
{
    bool isAny = false;
    area().queues.forEach([&isAny](uint32_t, const QueueRecord&) { isAny = true; });
    return isAny;
}

ReturnCode DosOpenQueue(uint32_t* ownerId, uint32_t* handle, const char* name)
{
    if (!hasArea() || !areThereQueues())
        return ERROR_QUEUE_NOT_FOUND;
    AreaLocked lock;
    *handle = findQueue(name);
    if (!*handle)
        return ERROR_QUEUE_NOT_FOUND;
    *ownerId = area().processes.find(readerOf(*area().queues.find(*handle)))->id;
    return NO_ERROR;
}

// Behind all of the same or a higher priority.
static void insert(QueueRecord& queue, uint32_t handle, ElementRecord& element)
{
    auto& elements = area().elements;
    uint32_t* link = &queue.firstElement;
    ElementRecord* last = elements.find(queue.lastElement);
    if (last && last->priority >= element.priority)
        link = &last->next;
    while (*link && elements.find(*link)->priority >= element.priority)
        link = &elements.find(*link)->next;
    element.next = *link;
    *link = handle;
    if (!element.next)
        queue.lastElement = handle;
}

static ReturnCode addElement(uint32_t handle, const ElementRecord& newElement)
{
    QueueRecord* queue = area().queues.find(handle);
    if (!queue)
        return ERROR_QUEUE_NOT_FOUND;
    uint32_t added;
    ElementRecord* element = area().elements.add(&added);
    if (!element)
        return ERROR_NOT_ENOUGH_MEMORY;
    *element = newElement;
    insert(*queue, added, *element);
    ++queue->writes;
    return NO_ERROR;
}

// Without the area's lock, which the reader takes first.
static ReturnCode wakeReader(uint32_t handle, ReturnCode written)
{
    if (QueueRecord* queue = area().queues.find(handle); queue && written == NO_ERROR)
        futexWake(queue->writes, 1, Reach::machine);
    return written;
}

ReturnCode DosWriteQueue(uint32_t handle, uint32_t request, int32_t size, void* address,
                         uint32_t priority)
{
    const ElementRecord element = {0,       static_cast<uint32_t>(getpid()), request, size, address,
                                   priority};
    return wakeReader(handle, takeFromArea([&] { return addElement(handle, element); }));
}

ReturnCode writeTextToQueue(uint32_t handle, uint32_t request, int32_t size, const char* text)
{
    const auto write = [=]() -> ReturnCode {
        const QueueRecord* queue = area().queues.find(handle);
        if (!queue)
            return ERROR_QUEUE_NOT_FOUND;
        const uint32_t reader = readerOf(*queue);
        void* copy;
        const ReturnCode code = allocateFor(reader, &copy, std::abs(size), true);
        if (code != NO_ERROR)
            return code;
        memcpy(copy, text, std::abs(size));
        if (addElement(handle, {0, static_cast<uint32_t>(getpid()), request, size, copy, 0}) ==
            NO_ERROR)
            return NO_ERROR;
        dropMemoryUse(copy, reader);
        return ERROR_SYSTEM_LIMIT;
    };
    return wakeReader(handle, takeFromArea(write));
}

static bool takeFirst(QueueRecord& queue, QueueElement* element)
{
    uint32_t handle = queue.firstElement;
    const ElementRecord* first = area().elements.find(handle);
    if (!first)
        return false;
    *element = {first->senderId, first->request, first->size, first->address, first->priority};
    queue.firstElement = first->next;
    if (!first->next)
        queue.lastElement = 0;
    area().elements.remove(handle);
    return true;
}

ReturnCode DosReadQueue(uint32_t handle, QueueElement* element, uint32_t timeout)
{
    const Deadline deadline(timeout);
    for (;;) {
        QueueRecord* queue;
        uint32_t seenWrites;
        {
            AreaLocked lock;
            queue = area().queues.find(handle);
            if (!queue || !hasUse(handle, ownProcessInArea()))
                return ERROR_INVALID_HANDLE;
            if (takeFirst(*queue, element))
                return NO_ERROR;
            seenWrites = queue->writes;
        }
        if (!timeout)
            return ERROR_QUEUE_EMPTY;
        if (ReturnCode result = sleepOn(queue->writes, seenWrites, deadline, Reach::machine))
            return result;
    }
}

ReturnCode DosCloseQueue(uint32_t handle)
{
    AreaLocked lock;
    const uint32_t reader = ownProcessInArea();
    if (!hasUse(handle, reader))
        return ERROR_INVALID_HANDLE;
    // Whatever was not read is the reader's all the same.
    QueueElement element;
    while (takeFirst(*area().queues.find(handle), &element))
        dropMemoryUse(element.address, reader);
    dropUse(handle, reader);
    return NO_ERROR;
}

void endQueue(uint32_t handle)
{
    QueueRecord& queue = *area().queues.find(handle);
    QueueElement element;
    while (takeFirst(queue, &element))
        ;
    area().queues.remove(handle);
    ++queue.writes;
    futexWake(queue.writes, EVERYBODY, Reach::machine);
}
