#include "idmevent.hpp"
#include "iexcept.hpp"
#include "platform/controls/container.h"
#include "platform/services/drag.h"

IBase::Boolean IDMEvent::isNotification() const { return eventId() == WM_CONTROL; }

static const RecordsDragged& told(const IEvent& event)
{
    return *reinterpret_cast<const RecordsDragged*>(event.parameter2().word());
}

DragInfo* IDMEvent::dragInfo() const
{
    return reinterpret_cast<DragInfo*>(isNotification() ? told(*this).drag : parameter1().word());
}

void* IDMEvent::objectUnderPointer() const
{
    return isNotification() ? objectOf(told(*this).record) : nullptr;
}

void* IDMEvent::objectOf(unsigned long record)
{
    const bool isRecord = record && record != CONTAINER_FIRST;
    return isRecord ? reinterpret_cast<char*>(record) + reinterpret_cast<RecordCore*>(record)->size
                    : nullptr;
}

IDMDragAccess::IDMDragAccess(DragInfo* info, const char* function, unsigned long line) : info(info)
{
    if (!DrgAccessDraginfo(info))
        IException::throwGUIError("DrgAccessDraginfo", {"idmevent", function, line});
}

IDMDragAccess::~IDMDragAccess() { DrgFreeDraginfo(info); }
