// The bars of a split canvas: how they look, and how the user moves them. One handler serves all
// split canvases.
#pragma once
#include "isplitcv.hpp"
#include "ityphdr.hpp"

class ISplitCanvasHandler : public ITypedHandler<ISplitCanvasHandler, ISplitCanvas>
{
public:
    static ISplitCanvasHandler& instance();

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    ISplitCanvasHandler();

private:
    struct Bar;

    static Boolean paint(ISplitCanvas& canvas);
    static Boolean showPointer(IEvent& event, const ISplitCanvas& canvas);
    static void drag(ISplitCanvas& canvas);
};
