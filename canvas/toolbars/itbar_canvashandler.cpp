/*
 * Paints the line between docked tool bars, starts a drag and carries out what reaches a tool bar
 * as TBM_REQUEST. dispatchHandlerEvent sorts the events; comply takes the request from the first
 * parameter and its argument from the second. A drag that ends at a side of the frame posts such
 * requests back, so the tool bar moves after the tracking is over. The handler keeps no state, so
 * tool bars can share one instance.
 */
#include "itbar_canvashandler.h"
#include "childsearch.h"
#include "icolor.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "itbar_dragging.h"
#include "itbar_messages.h"
#include "itbarfrm.hpp"
#include "platform/window/frames.h"
#include "windowwatch.h"
#include <algorithm>

IToolBarCanvasHandler& IToolBarCanvasHandler::instance()
{
    // Never deleted, so it outlives the tool bars that refer to it.
    static IToolBarCanvasHandler& handler = *new IToolBarCanvasHandler;
    return handler;
}

// How far beside the tool bar the user has taken hold of it.
static IPoint distanceBeside(const IToolBar& toolBar, const IEventParameter1& grip)
{
    const IPoint point = pointOf(grip);
    const ISize size = toolBar.size();
    // Zero for a grip inside the tool bar. With a size of 200 by 30, a grip at (210, -4) is
    // clamped to (200, 0) and gives (10, -4).
    return point - IPoint(std::clamp(point.x(), 0L, size.width()),
                          std::clamp(point.y(), 0L, size.height()));
}

IBase::Boolean IToolBarCanvasHandler::dispatchHandlerEvent(IEvent& event)
{
    auto& toolBar = static_cast<IToolBar&>(*event.dispatchingWindow());
    switch (event.eventId()) {
    case WM_PAINT: {
        // The others paint first, so that the line lies on top, and one of them may delete the
        // tool bar.
        const IWindowWatch watch(toolBar);
        toolBar.dispatchRemainingHandlers(event);
        if (!watch.isGone())
            drawSeparator(toolBar);
        return true;
    }
    case WM_BEGINDRAG:
        if (IToolBarFrame* frame = toolBar.floatingFrame())
            frame->sendEvent(WM_TRACKFRAME, TF_MOVE);
        else if (toolBar.isDragDropEnabled())
            IToolBarDrag(toolBar).run(distanceBeside(toolBar, event.parameter1()));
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
        // goBefore looks the pointer up in the frame's list before following it, as that tool bar
        // may have gone since the message was posted.
        toolBar.goBefore(reinterpret_cast<IToolBar*>(argument));
        return false;
    case TBR_ISMEMBER:
        event.setResult(true);
        return true;
    default:
        return false;
    }
}

// To the left in a row, or above in a column.
static bool hasNeighbour(const IToolBar& toolBar)
{
    const IWindow& side = *toolBar.parent();
    const IRectangle own = toolBar.nativeRect();
    // Native y grows upwards: in a column 100 high, a tool bar from 40 to 70 is checked against 70
    // to 100.
    const IRectangle before =
        toolBar.deckOrientation() == ISetCanvas::horizontal
            ? IRectangle(0, own.bottom(), own.left(), own.top())
            : IRectangle(own.left(), own.top(), own.right(), side.size().height());
    return findChild(side, [&](const IWindowHandle& handle) {
        const IWindow* other = IWindow::windowWithHandle(handle);
        return other && other->nativeRect().intersects(before);
    });
}

// Between neighbours in a row or column.
void IToolBarCanvasHandler::drawSeparator(const IToolBar& toolBar)
{
    // isDocked comes first, because hasNeighbour follows the parent as the container of a side.
    if (!toolBar.isDocked() || !hasNeighbour(toolBar))
        return;
    const ISize margin = toolBar.margin();
    const IPoint last(toolBar.size() - ISize(1, 1));
    IGraphicContext context(toolBar.handle());
    context.setPenColor(IGUIColor(IColor::buttonDarkEdge));
    if (toolBar.deckOrientation() == ISetCanvas::horizontal)
        context.draw(IGLine({0, margin.height()}, {0, last.y() - margin.height()}));
    else
        context.draw(IGLine({margin.width(), last.y()}, {last.x() - margin.width(), last.y()}));
}
