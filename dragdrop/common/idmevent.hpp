// The events of drag and drop: messages of the system, and what containers tell their owners about
// drags over them or from them.
#pragma once
#include "ievent.hpp"
#include "ipair.hpp"

class ICnrObj;
struct DragInfo;

class IDMEvent : public IEvent
{
public:
    // Its answer is a new one.
    explicit IDMEvent(const IEvent& event);

protected:
    // A container tells its owner.
    Boolean isNotification() const;
    // Of the control that tells; 0 for a message of the system.
    unsigned long notifierId() const { return isNotification() ? parameter1().lowHalf() : 0; }
    IWindow* notifier() const { return isNotification() ? controlWindow() : nullptr; }
    // Of a target.
    DragInfo* dragInfo() const;
    ICnrObj* objectUnderPointer() const;

    // What a container keeps behind its record.
    static ICnrObj* objectOf(unsigned long record);
};

// Makes sure that the drag is still known while its record is read.
class IDMDragAccess
{
public:
    IDMDragAccess(DragInfo* info, const char* function, unsigned long line);
    ~IDMDragAccess();
    IDMDragAccess(const IDMDragAccess&) = delete;
    IDMDragAccess& operator=(const IDMDragAccess&) = delete;
    const DragInfo* operator->() const { return info; }

private:
    DragInfo* const info;
};
