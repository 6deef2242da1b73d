/*
 * Finds the drag and the object under the pointer in an event. A container's notification points
 * to a structure with both, while a message of the system has only the drag, in its first
 * parameter. IDMDragAccess then guards the reading.
 */
#include "idmevent.hpp"
#include "ictlevt.hpp"
#include "iexcept.hpp"
#include "objectrecords.h"
#include "platform/services/drag.h"

IDMEvent::IDMEvent(const IEvent& event) : IEvent(event)
{
    setResult({});
    if (isNotification())
        setControlHandle(IControlEvent(event).controlHandle());
}

IBase::Boolean IDMEvent::isNotification() const { return eventId() == WM_CONTROL; }

static const RecordsDragged& told(const IEvent& event)
{
    return *reinterpret_cast<const RecordsDragged*>(event.parameter2().word());
}

DragInfo* IDMEvent::dragInfo() const
{
    return reinterpret_cast<DragInfo*>(isNotification() ? told(*this).drag : parameter1().word());
}

ICnrObj* IDMEvent::objectUnderPointer() const
{
    return isNotification() ? objectOf(told(*this).record) : nullptr;
}

ICnrObj* IDMEvent::objectOf(unsigned long record)
{
    return record == CONTAINER_FIRST ? nullptr : objectIn(IEventResult(record));
}

IDMDragAccess::IDMDragAccess(DragInfo* info, const char* function, unsigned long line) : info(info)
{
    if (!DrgAccessDraginfo(info))
        IException::throwGUIError("DrgAccessDraginfo",
                                  IExceptionLocation::in("idmevent", function, line));
}

// Runs only if the constructor hasn't thrown, so each release matches an access that succeeded.
IDMDragAccess::~IDMDragAccess() { DrgFreeDraginfo(info); }
