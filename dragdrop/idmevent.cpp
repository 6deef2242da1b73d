#include "idmevent.hpp"
#include "iexcept.hpp"
#include "platform/services/drag.h"

IBase::Boolean IDMEvent::isNotification() const { return eventId() == WM_CONTROL; }

static const ContainerDrag& told(const IEvent& event)
{
    return *reinterpret_cast<const ContainerDrag*>(event.parameter2().word());
}

DragInfo* IDMEvent::dragInfo() const
{
    return isNotification() ? told(*this).info : reinterpret_cast<DragInfo*>(parameter1().word());
}

void* IDMEvent::objectUnderPointer() const
{
    return isNotification() ? objectOf(told(*this).record) : nullptr;
}

// The record begins with its size.
void* IDMEvent::objectOf(const void* record)
{
    if (!record || record == CONTAINER_FRONT)
        return nullptr;
    const auto* bytes = static_cast<const char*>(record);
    return const_cast<char*>(bytes + *static_cast<const uint32_t*>(record));
}

IDMDragAccess::IDMDragAccess(DragInfo* info, const char* function, unsigned long line) : info(info)
{
    if (!DrgAccessDraginfo(info))
        IException::throwGUIError("DrgAccessDraginfo", {"idmevent", function, line});
}

IDMDragAccess::~IDMDragAccess() { DrgFreeDraginfo(info); }
