#include "ivporhdr.hpp"
#include "childsearch.h"
#include "handlercalls.h"
#include "iscrobar.hpp"
#include "ivport.hpp"
#include "ivwrect.hpp"
#include "platform/window/window.h"
#include <atomic>
#include <memory>

// The one instance of a class, and how exceptions name the calls that attach and detach it.
#define SHARED_HANDLER(Handler, Window, condition, attach, detach, attachWindow, detachWindow)     \
    static constinit std::atomic<Handler*> shared##Handler;                                        \
    Handler& Handler::instance()                                                                   \
    {                                                                                              \
        Handler* known = shared##Handler;                                                          \
        if (known)                                                                                 \
            return *known;                                                                         \
        auto made = std::unique_ptr<Handler>(new Handler);                                         \
        /* Another thread may have been faster. */                                                 \
        return shared##Handler.compare_exchange_strong(known, made.get()) ? *made.release()        \
                                                                          : *known;                \
    }                                                                                              \
    Handler::Handler()                                                                             \
        : ITypedHandler({HANDLER_CALLS("ivporhdr", Handler, Window, attach, detach, attachWindow,  \
                                       detachWindow),                                              \
                         condition})                                                               \
    {}

// ---- Scrolling

SHARED_HANDLER(IViewPortScrollHandler, IViewPort, "viewport != 0", 638, 651, 663, 674)

static IViewPort& portOf(const IEvent& event)
{
    return static_cast<IViewPort&>(*event.dispatchingWindow());
}

// Other scroll bars are none of the view port's.
IBase::Boolean IViewPortScrollHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_KEYUSED) {
        portOf(event).scrollTo(event.parameter1().word(), true);
        return false;
    }
    const bool isScrolling = event.eventId() == WM_VSCROLL || event.eventId() == WM_HSCROLL;
    return isScrolling && portOf(event).directionOf(IScrollEvent(event).scrollBarWindow()) &&
           IScrollHandler::dispatchHandlerEvent(event);
}

IBase::Boolean IViewPortScrollHandler::scrollVertically(IScrollEvent& event)
{
    IViewPort& port = portOf(event);
    return port.vertical.bar.get() == event.scrollBarWindow() &&
           port.scrollBy(port.vertical, event.parameter2().highHalf());
}
IBase::Boolean IViewPortScrollHandler::scrollHorizontally(IScrollEvent& event)
{
    IViewPort& port = portOf(event);
    return port.horizontal.bar.get() == event.scrollBarWindow() &&
           port.scrollBy(port.horizontal, event.parameter2().highHalf());
}

IBase::Boolean IViewPortScrollHandler::trackScrollBox(IScrollEvent& event)
{
    IViewPort& port = portOf(event);
    const IViewPort::Direction* direction = port.directionOf(event.scrollBarWindow());
    if (direction)
        port.followBox(*direction, event.newScrollBoxPosition());
    return direction;
}

// ---- Keys

SHARED_HANDLER(IViewPortKeyboardHandler, IViewPort, "viewport != 0", 837, 850, 862, 873)

IBase::Boolean IViewPortKeyboardHandler::virtualKeyPress(IKeyboardEvent& event)
{
    static constexpr struct
    {
        IKeyboardEvent::VirtualKey key;
        bool isSideways, isPage;
        ScrollCode command;
    } strokes[] = {
        {IKeyboardEvent::up, false, false, SCROLL_LINEUP},
        {IKeyboardEvent::down, false, false, SCROLL_LINEDOWN},
        {IKeyboardEvent::left, true, false, SCROLL_LINEUP},
        {IKeyboardEvent::right, true, false, SCROLL_LINEDOWN},
        {IKeyboardEvent::pageUp, false, true, SCROLL_PAGEUP},
        {IKeyboardEvent::pageDown, false, true, SCROLL_PAGEDOWN},
    };
    const bool isModified = event.isCtrlDown() || event.isShiftDown() || event.isAltDown();
    for (const auto& stroke : strokes) {
        const bool isTurned = stroke.isPage && event.isCtrlDown();
        if (stroke.key != event.virtualKey() || (isModified && !isTurned))
            continue;
        const IViewPort& port = portOf(event);
        // Around a page that is no wider than its view, a notebook knows these keys, too.
        if (isTurned && port.viewWindowSize().width() <= port.visibleRectangle().width())
            return false;
        const bool isSideways = stroke.isSideways || isTurned;
        port.sendEvent(isSideways ? WM_HSCROLL : WM_VSCROLL,
                       (isSideways ? port.horizontalScrollBar() : port.verticalScrollBar()).id(),
                       IEventData(0, stroke.command));
        return true;
    }
    return false;
}

// ---- Size

SHARED_HANDLER(IViewPortResizeHandler, IViewPort, "viewport != 0", 208, 221, 233, 244)

IBase::Boolean IViewPortResizeHandler::windowResize(IResizeEvent& event)
{
    if (event.newSize() != event.oldSize())
        portOf(event).setLayoutChanged(IWindow::layoutNeeded | IWindow::layoutWhenVisible);
    return true;
}

// ---- Painting

static void leaveOutChildren(const IWindow& window)
{
    forEachChild(window, [&](const IWindowHandle& child) {
        const IWindow* object = IWindow::windowWithHandle(child);
        if (!object || !object->isVisible())
            return;
        const PelRect covered = object->nativeRect().asRECTL();
        WinValidateRect(window.handle(), &covered, false);
    });
}

SHARED_HANDLER(IViewPortPaintHandler, IViewPort, "viewport != 0", 970, 983, 995, 1006)

IBase::Boolean IViewPortPaintHandler::paintWindow(IPaintEvent& event)
{
    IViewPort& port = portOf(event);
    if (port.survivesLayout())
        leaveOutChildren(port);
    return false;
}

SHARED_HANDLER(IViewRectanglePaintHandler, IViewRectangle, "viewRect != 0", 1074, 1088, 1100, 1111)

IBase::Boolean IViewRectanglePaintHandler::paintWindow(IPaintEvent& event)
{
    leaveOutChildren(*event.dispatchingWindow());
    return false;
}

void IViewPort::releaseSharedHandlers()
{
    delete sharedIViewPortResizeHandler.exchange(nullptr);
    delete sharedIViewPortScrollHandler.exchange(nullptr);
    delete sharedIViewPortKeyboardHandler.exchange(nullptr);
    delete sharedIViewPortPaintHandler.exchange(nullptr);
    delete sharedIViewRectanglePaintHandler.exchange(nullptr);
}
