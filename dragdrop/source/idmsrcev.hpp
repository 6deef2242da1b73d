// What the window that a drag comes from hears: its begin, and what the target wants for the items.
#pragma once
#include "idmevent.hpp"
#include "idmsrcop.hpp"

struct DragTransfer;

class IDMSourceBeginEvent : public IDMEvent
{
public:
    using IDMEvent::IDMEvent;

    virtual IPoint position(); // in the window
    // In a container: the object that is dragged, and where it is from the pointer.
    virtual unsigned long containerId() { return notifierId(); }
    virtual ICnrObj* containerObject();
    virtual IWindow* containerWindow() { return notifier(); }
    virtual IPoint pointerOffset();
};

class IDMSourceRenderEvent : public IDMEvent
{
public:
    explicit IDMSourceRenderEvent(const IEvent& event);

    virtual IDMItem::Handle item() { return itsItem; }
    virtual IWindow* sourceWindow();
    virtual IWindow* targetWindow();
    virtual IWindowHandle sourceWindowHandle();
    virtual IWindowHandle targetWindowHandle();
    // Another window of the source goes on with the item.
    void setSourceWindowHandle(const IWindowHandle& window);

    // What the target has chosen.
    virtual IString selectedMechanism() { return mechanism; }
    virtual IString selectedFormat() { return format; }
    virtual IString renderToName() { return name; }

    virtual unsigned long targetInfo();
    virtual void setTargetInfo(unsigned long targetInfo);

    // What the target is told when the data is made later.
    virtual Boolean retry() { return wantsRetry; }
    virtual void setRetry(Boolean retry = true) { wantsRetry = retry; }
    virtual void setCompletionFlags(unsigned char completionFlags) { flags = completionFlags; }
    virtual unsigned char completionFlags() { return flags; }

    DragTransfer* dragTransfer() const { return transfer; }

private:
    DragTransfer* transfer;
    IDMItem::Handle itsItem;
    IString mechanism, format, name;
    Boolean wantsRetry = false;
    unsigned char flags = 0x10;
};

class IDMSourcePrepareEvent : public IDMSourceRenderEvent
{
public:
    using IDMSourceRenderEvent::IDMSourceRenderEvent;
};

// The target is done with an item.
class IDMSourceEndEvent : public IDMEvent
{
public:
    explicit IDMSourceEndEvent(const IEvent& event);
    virtual IDMItem::Handle item() { return itsItem; }
    virtual Boolean targetSuccessful() { return parameter2().word() & IDM::targetSuccessful; }

private:
    IDMItem::Handle itsItem;
};

// The items were dropped on something that throws them away, or that prints. The answer is told by
// setReplyCode(), whatever the item's sourceDiscard() or sourcePrint() returns: 1 the source has
// done it, as when nothing is set; 2 the target is to do it; 3 neither.
class IDMSourceDiscardEvent : public IDMEvent
{
public:
    explicit IDMSourceDiscardEvent(const IEvent& event);
    IDMSourceOperation::Handle sourceOperation() const { return operation; }
    virtual unsigned char replyCode() { return reply; }
    void setReplyCode(unsigned char replyCode) { reply = replyCode; }

private:
    IDMSourceOperation::Handle operation;
    unsigned char reply = 1;
};

class IDMSourcePrintEvent : public IDMEvent
{
public:
    explicit IDMSourcePrintEvent(const IEvent& event);
    IDMSourceOperation::Handle sourceOperation() const { return operation; }
    virtual unsigned char replyCode() { return reply; }
    void setReplyCode(unsigned char replyCode) { reply = replyCode; }
    void* printDestination() const { return reinterpret_cast<void*>(parameter2().word()); }

private:
    IDMSourceOperation::Handle operation;
    unsigned char reply = 1;
};
