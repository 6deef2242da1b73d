/*
 * Reads the item to draw through a pointer in the message's second parameter; nothing is copied,
 * so the event must not outlive that record.
 */
#include "idrawevt.hpp"
#include "platform/window/window.h"

IDrawItemEvent::IDrawItemEvent(const IEvent& event)
    : IControlEvent(event), record(reinterpret_cast<OwnerItem*>(event.parameter2().word()))
{
    setControlHandle(item().window); // two controls may have the same id
}

IPresSpaceHandle IDrawItemEvent::itemPresSpaceHandle() const { return item().space; }
unsigned long IDrawItemEvent::itemId() const { return item().item; }
IRectangle IDrawItemEvent::itemRect() const { return item().rectangle; }
