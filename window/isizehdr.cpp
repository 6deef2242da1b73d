#include "isizehdr.hpp"
#include "platform/window/window.h"

// Tells the handlers behind this one, which a dealt-with event does not reach.
static constexpr unsigned long sizeFollowUp = 0xFFF0;

static const WindowPosition* positionsOf(const IEvent& event) // the new one, then the old one
{
    return reinterpret_cast<const WindowPosition*>(event.parameter1().word());
}

ISize IResizeEvent::newSize() const { return {positionsOf(*this)[0].cx, positionsOf(*this)[0].cy}; }
ISize IResizeEvent::oldSize() const { return {positionsOf(*this)[1].cx, positionsOf(*this)[1].cy}; }

IBase::Boolean IResizeHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_WINDOWPOSCHANGED || !(positionsOf(event)->flags & POS_SIZE))
        return false;
    return offerAs<IResizeEvent>(event, [&](IResizeEvent& resize) {
        if (!windowResize(resize))
            return false;
        event.handle().sendEvent(sizeFollowUp, event.parameter1(), event.parameter2());
        defaultProcedure(event);
        return true;
    });
}
