// What a canvas does as a window: it paints its background, lays out in time, and passes its
// children's commands on. One handler serves all canvases.
#pragma once
#include "ihandler.hpp"

class ICanvas;

class ICanvasHandler : public IHandler
{
public:
    // Sent or posted to a canvas that is to lay out its children.
    static constexpr unsigned long layoutMessage = 0xFFE3;

    static ICanvasHandler& instance();

    virtual ICanvasHandler& handleEventsFor(ICanvas* canvas);
    virtual ICanvasHandler& stopHandlingEventsFor(ICanvas* canvas);
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    ICanvasHandler() = default;
    virtual Boolean layoutRequested(IEvent& event);

    // Windows that are no canvases are refused.
    IHandler& handleEventsFor(IWindow* window) override;
    IHandler& stopHandlingEventsFor(IWindow* window) override;

private:
    static void showing(IEvent& event, ICanvas& canvas);
    static Boolean passCommand(IEvent& event, const ICanvas& canvas);
    static Boolean passPointerRequest(IEvent& event, const ICanvas& canvas);
    static Boolean takeFocusOnPage(ICanvas& canvas);
    static Boolean paint(ICanvas& canvas);
    static void paintBackground(ICanvas& canvas);
};
