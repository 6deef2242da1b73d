// The bars of a split canvas: how they look, and how the user moves them. One handler serves all
// split canvases.
#pragma once
#include "ihandler.hpp"

class ISplitCanvas;

class ISplitCanvasHandler : public IHandler
{
public:
    static ISplitCanvasHandler& instance();

    virtual ISplitCanvasHandler& handleEventsFor(ISplitCanvas* canvas);
    virtual ISplitCanvasHandler& stopHandlingEventsFor(ISplitCanvas* canvas);
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    ISplitCanvasHandler() = default;

    // Windows that are no split canvases are refused.
    IHandler& handleEventsFor(IWindow* window) override;
    IHandler& stopHandlingEventsFor(IWindow* window) override;

private:
    struct Bar;

    static Boolean paint(ISplitCanvas& canvas);
    static Boolean showPointer(IEvent& event, const ISplitCanvas& canvas);
    static void drag(ISplitCanvas& canvas);
};
