// Gives a target the data that it wants of an item, on the side of the source.
#pragma once
#include "idmrendr.hpp"

class IDMSourceRenderer : public IDMRenderer
{
public:
    IDMSourceRenderer();
    using IDMRenderer::IDMRenderer;

    // Never null. The library deletes none that was set; null brings its own one back.
    static IDMSourceRenderer* defaultRenderer();
    static IDMSourceRenderer* setDefaultRenderer(IDMSourceRenderer* renderer);

    // One of these types.
    virtual Boolean canRender(const IString& types);

    // The item does its part first.
    virtual void sourceRender(IDMSourceRenderEvent& event);
    virtual void sourcePrepare(IDMSourcePrepareEvent& event);
    virtual void sourceEnd(IDMSourceEndEvent& event);
    virtual void sourceDiscard(IDMSourceDiscardEvent& event);
    virtual void sourcePrint(IDMSourcePrintEvent& event);
    // For data that is made later.
    virtual void informTargetOfCompletion(IDMSourceRenderEvent& event);

protected:
    virtual Boolean renderToSharedMemory(IDMSourceRenderEvent& event);
    virtual Boolean prepareTransfer(IDMSourcePrepareEvent& event); // says how much data there is

    // For derived classes.
    virtual Boolean endConversation(IDMSourceEndEvent& event);
    virtual Boolean discardObjects(IDMSourceDiscardEvent& event);
    virtual Boolean printObjects(IDMSourcePrintEvent& event);
};
