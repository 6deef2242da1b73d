/*
 * Answers the window messages of canvases: it runs a pending layout before a canvas is shown or
 * painted, fills the background, and hands commands and pointer requests on. A layout travels as
 * layoutMessage, sent where its result is needed at once and posted where it can wait, and
 * dispatchHandlerEvent() routes it to the virtual layoutRequested(). The canvas's layoutNeeded
 * flag decides whether anything is laid out then. Code called on the way may delete the canvas, so
 * paint() asks an IWindowWatch before it goes on.
 */
#include "icvhdr.hpp"
#include "childsearch.h"
#include "freeregion.h"
#include "handlercalls.h"
#include "icanvas.hpp"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "iwcname.hpp"
#include "passcommand.h"
#include "platform/controls/static.h"
#include "platform/graphics/graphics.h"
#include "platform/window/windowclass.h"
#include "windowwatch.h"

ICanvasHandler& ICanvasHandler::instance()
{
    // Not deleted at the program's end, so canvases that are destroyed during static destruction
    // still find their handler.
    static ICanvasHandler& handler = *new ICanvasHandler;
    return handler;
}

ICanvasHandler::ICanvasHandler()
    : ITypedHandler(
          {HANDLER_CALLS("icvhdr", ICanvasHandler, ICanvas, 616, 629, __LINE__, __LINE__)})
{}

IBase::Boolean ICanvasHandler::dispatchHandlerEvent(IEvent& event)
{
    // Reports of a control go to the control first; then the canvas is not the event's window.
    auto* canvas = static_cast<ICanvas*>(event.dispatchingWindow());
    if (!canvas)
        return false;
    switch (event.eventId()) {
    case WM_SHOW:
        showing(event, *canvas);
        return false;
    case WM_HITTEST: // a static control would let the mouse through
    case WM_WINDOWPOSCHANGED:
        event.setResult(WinDefWindowProc(event.handle(), event.eventId(), event.parameter1(),
                                         event.parameter2()));
        return true;
    case WM_COMMAND:
    case WM_SYSCOMMAND:
        return passCommand(event, *canvas);
    case WM_PAINT:
        return paint(*canvas);
    case WM_CONTROLPOINTER:
        return passPointerRequest(event, *canvas);
    case WM_QUERYDLGCODE:
        // The static window class would answer DLGC_STATIC, and code that tests these bits, as
        // useMnemonic() does, would take the canvas for a text.
        event.setResult(0);
        return true;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
    case WM_BUTTON2DOWN:
        return takeFocusOnPage(*canvas);
    case WM_BIDI_ATTRIBUTES:
        canvas->setLayoutChanged(IWindow::layoutNeeded);
        // Posted, not sent, so that the window class has dealt with the new attributes before the
        // children are placed.
        canvas->postEvent(layoutMessage);
        return false;
    case layoutMessage:
        // Cleared first: the layout may delete the canvas, and a font change reported during it
        // would be lost if the flag were cleared afterwards.
        canvas->setLayoutChanged(0, IWindow::childFontChanged);
        return layoutRequested(event);
    default:
        return false;
    }
}

IBase::Boolean ICanvasHandler::layoutRequested(IEvent& event)
{
    auto* canvas = static_cast<ICanvas*>(event.dispatchingWindow());
    // Checked again here, as a posted request may be overtaken by one that was sent.
    if (canvas->isLayoutChanged(IWindow::layoutNeeded))
        canvas->layout();
    return true;
}

void ICanvasHandler::showing(IEvent& event, ICanvas& canvas)
{
    if (event.parameter1().lowHalf() == 0)
        return;
    // The first painting after this covers the whole area, also behind the children.
    canvas.paintsBehindChildren = true;
    if (canvas.isLayoutChanged(IWindow::layoutNeeded))
        canvas.sendEvent(layoutMessage);
}

IBase::Boolean ICanvasHandler::passPointerRequest(IEvent& event, const ICanvas& canvas)
{
    const IWindow* owner = takingOwner(canvas);
    // A request that reached another window first is left to that one.
    if (event.dispatchingHandle() != event.handle() || !owner)
        return false;
    event.setResult(owner->sendEvent(event));
    return true;
}

// A click beside the controls of a notebook page brings the focus onto the page.
IBase::Boolean ICanvasHandler::takeFocusOnPage(ICanvas& canvas)
{
    const IWindowHandle parent = WinQueryWindow(canvas.handle(), QW_PARENT);
    const IWindowHandle notebook = WinQueryWindow(parent, QW_PARENT);
    if (!notebook || !(IWindowClassName(notebook) == className(CLASS_NOTEBOOK)))
        return false;
    const IWindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    // When the focus is already on the canvas or inside it, it stays where it is.
    if (!focus.sendEvent(WM_QUERYFOCUSCHAIN, CHAIN_CONTAINS, canvas.handle().value()))
        canvas.setFocus();
    return true;
}

IBase::Boolean ICanvasHandler::paint(ICanvas& canvas)
{
    const IWindowWatch watch(canvas);
    // The layout comes before the update rectangle is read, since moving children changes what has
    // to be painted.
    if (canvas.isLayoutChanged(IWindow::layoutNeeded) && canvas.isVisible())
        canvas.sendEvent(layoutMessage);
    if (watch.isGone())
        return true;
    // This can be overridden and may run the program's code, hence the second look at the watch.
    const IColor color = canvas.backgroundColor();
    if (watch.isGone())
        return true;
    PelRect painted{};
    // Kept for the invalidation below, as WinBeginPaint() and WinEndPaint() end the need for
    // painting.
    WinQueryUpdateRect(canvas.handle(), &painted);
    paintBackground(canvas, color);

    const unsigned long style = canvas.style(), kind = style & SS_KIND;
    if (kind == SS_BACKGROUND)
        return true;
    // The window class draws its frame and text over the background in its own paint message.
    canvas.setStyle(style & ~WS_SYNCPAINT);
    // Without this the window class would find nothing left to draw. With WS_SYNCPAINT taken away
    // for the moment, the call marks the area and doesn't paint from within this function.
    WinInvalidateRect(canvas.handle(), &painted, false);
    canvas.setStyle(style);
    return false;
}

// Hidden children, those without an object and those that show their parent stay in the region, so
// the background is painted behind them.
static void leaveOutChildren(IFreeRegion& free, const ICanvas& canvas)
{
    const ISize size = canvas.size();
    forEachChild(canvas, [&](const IWindowHandle& handle) {
        const IWindow* child = IWindow::windowWithHandle(handle);
        if (child && child->isVisible() && !showsParent(handle))
            free.leaveOut(coveredBy(*child, size).asRECTL());
    });
}

// With few children the background leaves them out, which spares the eye.
void ICanvasHandler::paintBackground(ICanvas& canvas, const IColor& background)
{
    static constexpr unsigned long fewChildren = 6;
    PelRect area{};
    const SpaceHandle space = WinBeginPaint(canvas.handle(), 0, &area);
    // Makes the space take colors as RGB values, which asRGBLong() supplies, so it has to precede
    // the filling.
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    const std::int32_t color = background.asRGBLong();
    // Six children are still left out one by one; with seven the whole area is filled.
    // WS_CLIPCHILDREN already keeps the painting off the children.
    if (canvas.paintsBehindChildren || canvas.childCount > fewChildren ||
        canvas.style() & WS_CLIPCHILDREN) {
        canvas.paintsBehindChildren = false;
        WinFillRect(space, &area, color);
    } else {
        IFreeRegion free(space, area);
        leaveOutChildren(free, canvas);
        free.clip();
        WinFillRect(space, &area, color);
    }
    WinEndPaint(space);
}
