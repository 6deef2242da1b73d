// Makes a window a target of drags. What may be dropped there, and what becomes of it, the window's
// item provider says.
//
//   #include <icnrctl.hpp>
//   ICnrCtl container(1, &frame, &frame);
//   IDMTargetHandler target(&container);
#pragma once
#include "idmhndlr.hpp"
#include "idmtgtop.hpp"
#include "idmtgtrn.hpp"

class IDMTargetHelpEvent;
class IDMTargetLeaveEvent;

class IDMTargetHandler : public IDMHandlerOf<IDMTargetRenderer>
{
public:
    using IDMHandlerOf::IDMHandlerOf;

    // Never null. The library deletes none that was set; null brings its own one back.
    static IDMTargetHandler* defaultHandler();
    static IDMTargetHandler* setDefaultHandler(IDMTargetHandler* handler);

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean targetEnter(IDMTargetEnterEvent& event); // and each time the pointer moves
    virtual Boolean targetLeave(IDMTargetLeaveEvent& event);
    virtual Boolean targetDrop(IDMTargetDropEvent& event, Boolean onContainer);
    virtual Boolean targetHelp(IDMTargetHelpEvent& event);
    virtual Boolean targetEnd(IDMTargetEndEvent& event);

    virtual IDMTargetOperation::Handle newTargetOperation(IDMTargetEnterEvent& event);
    // True when there is one for each item.
    virtual Boolean findRenderers(const IDMTargetOperation::Handle& operation);
    virtual unsigned findRendererFor(const IDMItem::Handle& item); // 0: none

private:
    IDMTargetRenderer* rendererOf(const IDMItem& item);
    void giveUp(const IDMItem::Handle& item);
};
