// Named queues between processes. An element travels by address; its memory is shared memory.
#pragma once
#include "platform/kernel/errors.h"

struct QueueElement
{
    uint32_t senderId;
    uint32_t request;
    int32_t size; // negative for a line with a bell
    void* address;
    uint32_t priority;
};

LAYER_CALLS_BEGIN

ReturnCode DosOpenQueue(uint32_t* ownerId, uint32_t* queue, const char* name);
ReturnCode DosWriteQueue(uint32_t queue, uint32_t request, int32_t size, void* address,
                         uint32_t priority);
// For many short texts: the element lies in memory that the reader alone has, and frees. The size is
// negative for a line with a bell.
ReturnCode writeTextToQueue(uint32_t queue, uint32_t request, int32_t size, const char* text);

// The reader makes the queue and takes it down.
ReturnCode DosCreateQueue(uint32_t* queue, const char* name);
ReturnCode DosReadQueue(uint32_t queue, QueueElement* element, uint32_t timeout);
ReturnCode DosCloseQueue(uint32_t queue);
LAYER_CALLS_END
