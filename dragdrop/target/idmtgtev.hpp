// What the window under the pointer hears of a drag.
#pragma once
#include "idmevent.hpp"
#include "idmitem.hpp"

struct DragTransfer;

class IDMTargetEvent : public IDMEvent
{
public:
    using IDMEvent::IDMEvent;
    IDMTargetEvent(const IDMTargetEvent&) = delete;
    IDMTargetEvent& operator=(const IDMTargetEvent&) = delete;
    ~IDMTargetEvent() override;

    // For emphasis around the place where the drop would go. The event gives it back.
    virtual IPresSpaceHandle presSpace();
    virtual void releasePresSpace();

    using IDMEvent::dragInfo;

private:
    IPresSpaceHandle space;
};

// The pointer is over the window. The answer tells what a drop would do.
class IDMTargetEnterEvent : public IDMTargetEvent
{
public:
    using IDMTargetEvent::IDMTargetEvent;

    virtual unsigned char dropIndicator() { return indicator; }
    virtual unsigned long defaultOperation() { return operation; }
    void setDropIndicator(unsigned char dropIndicator) { indicator = dropIndicator; }
    void setDefaultOperation(unsigned long defaultOperation) { operation = defaultOperation; }

    virtual IPoint position() const; // on the desktop, counted from below

    // In a container: between its objects, and in front of them all.
    virtual Boolean isDragAfter();
    virtual Boolean isInsertAtFront();
    virtual unsigned long containerId() { return notifierId(); }
    virtual ICnrObj* containerObject() { return objectUnderPointer(); }
    virtual IWindow* containerWindow() { return notifier(); }

private:
    unsigned char indicator = IDM::dropAllowed;
    unsigned long operation = 0xBFFE;
};

class IDMTargetLeaveEvent : public IDMTargetEvent
{
public:
    using IDMTargetEvent::IDMTargetEvent;
};

class IDMTargetDropEvent : public IDMTargetEvent
{
public:
    explicit IDMTargetDropEvent(const IEvent& event);

    virtual IPoint dropPosition() { return place; } // on the desktop, counted from below
    virtual void setDropPosition(const IPoint& position) { place = position; }
    // On the way of the data: how much there is, and then where it is.
    virtual unsigned long targetInfo() { return info; }
    virtual void setTargetInfo(unsigned long targetInfo) { info = targetInfo; }

    virtual unsigned long containerId() { return notifierId(); }
    // The one before the gap, when the target operation's isDragAfter() says so.
    virtual ICnrObj* containerObject() { return objectUnderPointer(); }
    virtual IWindow* containerWindow() { return notifier(); }

private:
    IPoint place;
    unsigned long info = 0;
};

// The user asks what a drop would do.
class IDMTargetHelpEvent : public IDMEvent
{
public:
    using IDMEvent::IDMEvent;
    virtual unsigned long operation() const;
};

// A source that needed time has made the data.
class IDMTargetEndEvent : public IDMEvent
{
public:
    explicit IDMTargetEndEvent(const IEvent& event);

    virtual IWindow* sourceWindow();
    virtual IWindowHandle sourceWindowHandle();
    virtual IDMItem::Handle item() { return itsItem; }
    virtual unsigned long targetInfo();

    DragTransfer* dragTransfer() const { return transfer; }
    Boolean renderRetry() const { return flags & 0x8; }
    Boolean renderFailed() const { return flags & 0x20; }

private:
    DragTransfer* transfer;
    unsigned short flags;
    IDMItem::Handle itsItem;
};
