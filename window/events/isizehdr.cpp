/*
 * Turns each WM_WINDOWPOSCHANGED that carries a change of size into a call of windowResize().
 */
#include "isizehdr.hpp"
#include "platform/window/window.h"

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
        // Returning true ends the dispatch, so the default procedure gets its turn here, and only
        // after windowResize() has dealt with the event.
        defaultProcedure(event);
        return true;
    });
}
