// What a canvas does as a window: it paints its background, lays out in time, and passes its
// children's commands on. One handler serves all canvases.
#pragma once
#include "icanvas.hpp"
#include "ipainhdr.hpp"
#include "ityphdr.hpp"

class IColor;

class ICanvasHandler : public ITypedHandler<ICanvasHandler, ICanvas>
{
public:
    // Sent or posted to a canvas that is to lay out its children.
    static constexpr unsigned long layoutMessage = IPaintHandler::layoutMessage;

    static ICanvasHandler& instance();

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    ICanvasHandler();
    virtual Boolean layoutRequested(IEvent& event);

private:
    static void showing(IEvent& event, ICanvas& canvas);
    static Boolean passPointerRequest(IEvent& event, const ICanvas& canvas);
    static Boolean takeFocusOnPage(ICanvas& canvas);
    static Boolean paint(ICanvas& canvas);
    static void paintBackground(ICanvas& canvas, const IColor& background);
};
