#include "itbarhdr.h"
#include "icolor.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "itbar.hpp"
#include "platform/window/window.h"

IToolBarCanvasHandler& IToolBarCanvasHandler::instance()
{
    static IToolBarCanvasHandler& handler = *new IToolBarCanvasHandler;
    return handler;
}

IBase::Boolean IToolBarCanvasHandler::dispatchHandlerEvent(IEvent& event)
{
    auto& toolBar = static_cast<IToolBar&>(*event.dispatchingWindow());
    if (event.eventId() != WM_PAINT)
        return false;
    toolBar.dispatchRemainingHandlers(event);
    drawEdge(toolBar);
    return true;
}

void IToolBarCanvasHandler::drawEdge(const IToolBar& toolBar)
{
    const long right = toolBar.size().width() - 1, top = toolBar.size().height() - 2;
    IGraphicContext context(toolBar.handle());
    context.setPenColor(IGUIColor(IColor::buttonLightEdge));
    context.draw(IGPolyline({{1, 1}, {1, top}, {right, top}}));
    context.setPenColor(IGUIColor(IColor::buttonDarkEdge));
    context.draw(IGPolyline({{1, 1}, {right, 1}, {right, top}}));
}
