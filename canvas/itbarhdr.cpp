#include "itbarhdr.h"
#include "icolor.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "itbardrg.h"
#include "itbarfrm.hpp"
#include "platform/window/frames.h"

IToolBarCanvasHandler& IToolBarCanvasHandler::instance()
{
    static IToolBarCanvasHandler& handler = *new IToolBarCanvasHandler;
    return handler;
}

static constexpr unsigned long moveMessage = 0xFFED;

void IToolBarCanvasHandler::postMove(const IWindowHandle& toolBar, IToolBar::Location location,
                                     const IWindowHandle& neighbour, Boolean isBefore)
{
    toolBar.postEvent(moveMessage, IEventParameter1(location, isBefore), neighbour.value());
}

IBase::Boolean IToolBarCanvasHandler::dispatchHandlerEvent(IEvent& event)
{
    auto& toolBar = static_cast<IToolBar&>(*event.dispatchingWindow());
    switch (event.eventId()) {
    case WM_PAINT:
        toolBar.dispatchRemainingHandlers(event);
        drawEdge(toolBar);
        return true;
    case WM_BEGINDRAG:
        if (IToolBarFrame* frame = toolBar.floatingFrame())
            frame->sendEvent(WM_TRACKFRAME, TF_MOVE);
        else if (toolBar.isDragDropEnabled())
            IToolBarDrag(toolBar).run();
        return true;
    case moveMessage:
        toolBar.moveBeside(
            static_cast<IToolBar::Location>(event.parameter1().lowHalf()),
            dynamic_cast<IToolBar*>(IWindow::windowWithHandle(event.parameter2().word())),
            event.parameter1().highHalf());
        return true;
    default:
        return false;
    }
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
