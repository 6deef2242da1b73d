// Makes a window a source of drags. The window's item provider says what is dragged.
//
//   #include <icnrctl.hpp>
//   ICnrCtl container(1, &frame, &frame);
//   IDMSourceHandler source(&container);
#pragma once
#include "idmhndlr.hpp"
#include "idmsrcop.hpp"
#include "idmsrcrn.hpp"

class IDMSourceHandler : public IDMHandlerOf<IDMSourceRenderer>
{
public:
    using IDMHandlerOf::IDMHandlerOf;

    // Never null. The library deletes none that was set; null brings its own one back.
    static IDMSourceHandler* defaultHandler();
    static IDMSourceHandler* setDefaultHandler(IDMSourceHandler* handler);

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean sourceBegin(IDMSourceBeginEvent& event, Boolean inContainer);
    // What the target wants of an item, in this order.
    virtual Boolean sourcePrepare(IDMSourcePrepareEvent& event);
    virtual Boolean sourceRender(IDMSourceRenderEvent& event);
    virtual Boolean sourceEnd(IDMSourceEndEvent& event);
    virtual Boolean sourceDiscard(IDMSourceDiscardEvent& event);
    virtual Boolean sourcePrint(IDMSourcePrintEvent& event);

    virtual IDMSourceOperation::Handle newSourceOperation(IDMSourceBeginEvent& event,
                                                          IDMSourceOperation::ImageStyle style);
    // True when there is one for each item, which then offers what its renderers know.
    virtual Boolean findRenderers(const IDMSourceOperation::Handle& operation);
    virtual unsigned findRendererFor(const IDMItem::Handle& item); // 0: none
    void limitRMFs(const IDMItem::Handle& item);

private:
    IDMSourceRenderer* rendererOf(const IDMItem& item);
};
