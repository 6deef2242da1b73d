/*
 * Serves tool bars through one shared handler. On a paint event the other handlers run first and
 * the edge goes on top; the start of a drag moves the floating frame or runs a drag of the bar
 * itself; a request message goes to comply(), whose result says whether the event ends here.
 */
#include "itbarhdr.h"
#include "icolor.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "itbardrg.h"
#include "itbarfrm.hpp"
#include "itbarmsg.h"
#include "platform/window/frames.h"

IToolBarCanvasHandler& IToolBarCanvasHandler::instance()
{
    static IToolBarCanvasHandler& handler = *new IToolBarCanvasHandler;
    return handler;
}

IBase::Boolean IToolBarCanvasHandler::dispatchHandlerEvent(IEvent& event)
{
    auto& toolBar = static_cast<IToolBar&>(*event.dispatchingWindow());
    switch (event.eventId()) {
    case WM_PAINT:
        // The others must paint first, or they would cover the edge. They have had the event by
        // then, so the result is true.
        toolBar.dispatchRemainingHandlers(event);
        drawEdge(toolBar);
        return true;
    case WM_BEGINDRAG:
        if (IToolBarFrame* frame = toolBar.floatingFrame())
            frame->sendEvent(WM_TRACKFRAME, TF_MOVE);
        else if (toolBar.isDragDropEnabled())
            IToolBarDrag(toolBar).run();
        return true;
    case TBM_REQUEST:
        return comply(event, toolBar);
    default:
        return false;
    }
}

// All but a question goes on to the other handlers.
IBase::Boolean IToolBarCanvasHandler::comply(IEvent& event, IToolBar& toolBar)
{
    const unsigned long argument = event.parameter2();
    const auto location = static_cast<IToolBar::Location>(argument);
    switch (event.parameter1()) {
    case TBR_HIDE:
        toolBar.setLocation(IToolBar::hidden);
        return false;
    case TBR_SETLOCATION:
        // Only the field changes here, whereas TBR_MOVE calls setLocation(). A number above hidden
        // is ignored in both.
        if (argument <= IToolBar::hidden)
            toolBar.place = location;
        return false;
    case TBR_MOVE:
        if (argument <= IToolBar::hidden)
            toolBar.setLocation(location);
        return false;
    case TBR_GOBEHIND:
        toolBar.goBehind(argument);
        return false;
    case TBR_GOBEFORE:
        toolBar.goBefore(reinterpret_cast<IToolBar*>(argument));
        return false;
    case TBR_ISMEMBER:
        event.setResult(true);
        return true;
    default:
        return false;
    }
}

void IToolBarCanvasHandler::drawEdge(const IToolBar& toolBar)
{
    // The origin is at the lower left. A bar of 100 by 30 gives right = 99 and top = 28, so the
    // light line runs from (1, 1) up to (1, 28) and on to (99, 28).
    const long right = toolBar.size().width() - 1, top = toolBar.size().height() - 2;
    IGraphicContext context(toolBar.handle());
    context.setPenColor(IGUIColor(IColor::buttonLightEdge));
    context.draw(IGPolyline({{1, 1}, {1, top}, {right, top}}));
    context.setPenColor(IGUIColor(IColor::buttonDarkEdge));
    context.draw(IGPolyline({{1, 1}, {right, 1}, {right, top}}));
}
