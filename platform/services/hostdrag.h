// Our drags over windows of other toolkits.
#pragma once
#include "platform/services/dragoffer.h"

class HostDrag
{
public:
    virtual ~HostDrag() = default;
    virtual void begin(std::shared_ptr<DragOffer> offer) = 0;
    // Tells the window under the pointer, whose answer wakes the calling thread's queue.
    virtual void moveTo(PelPoint pointer, uint16_t wanted) = 0;
    virtual void leave() = 0;
    virtual uint16_t agreed() = 0; // the operation that a drop would do; 0: none
    virtual uint16_t drop() = 0;   // that it does
    virtual void end() = 0;        // what was dropped can still be fetched
};
