/*
 * Answers a height change of a window by moving its children by the same amount, which keeps them
 * at their distance from the top although the window system counts from the bottom.
 * dispatchHandlerEvent() picks the message and passes the new and old rectangles to
 * windowSizeChanged(), which collects the children and moves them in one call. Children that the
 * window arranges itself are left out, and minimized or maximized frames get only their restore
 * place changed.
 */
#include "irecohdr.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "ithread.hpp"
#include "iwcname.hpp"
#include "iwindow.hpp"
#include "platform/window/window.h"
#include <vector>

IRecoordHandler& IRecoordHandler::defaultHandler()
{
    static IRecoordHandler& handler = *new IRecoordHandler;
    return handler;
}

static IRectangle rectangleOf(const WindowPosition& position)
{
    return {IPoint(position.x, position.y), ISize(position.cx, position.cy)};
}

IBase::Boolean IRecoordHandler::dispatchHandlerEvent(IEvent& event)
{
    // Only where children have to move is a new size told ahead.
    const unsigned long message =
        ICoordinateOrigin::isConversionNeeded() ? sizeMessage : uint32_t{WM_WINDOWPOSCHANGED};
    if (event.eventId() != message)
        return false;
    auto* positions = reinterpret_cast<const WindowPosition*>(event.parameter1().word());
    // The first record holds the new place, the second the old one. A mere move stops at the flag,
    // without asking windowSizeChanged().
    if (!(positions[0].flags & POS_SIZE) ||
        !windowSizeChanged(event.handle(), rectangleOf(positions[0]), rectangleOf(positions[1])))
        return false;
    defaultProcedure(event);
    return true;
}

// A minimized or maximized frame lies where its class has it, but goes back to a place like others.
static bool liftRestorePlace(const IWindowHandle& child, long height)
{
    if (!(WinQueryWindowULong(child, QWL_STYLE) & (WS_MINIMIZED | WS_MAXIMIZED)) ||
        IWindowClassName(child).classId() != CLASS_FRAME)
        return false;
    const long place = WinQueryWindowUShort(child, QWS_YRESTORE) + height;
    WinSetWindowUShort(child, QWS_YRESTORE, static_cast<uint16_t>(place));
    return true;
}

IBase::Boolean IRecoordHandler::windowSizeChanged(IWindowHandle handle,
                                                  const IRectangle& newRectangle,
                                                  const IRectangle& oldRectangle)
{
    static const char function[] =
        "IRecoordHandler::windowSizeChanged(IWindowHandle,const IRectangle&,const IRectangle&)";
    IWindow* window =
        ICoordinateOrigin::isConversionNeeded() ? IWindow::windowWithHandle(handle, true) : nullptr;
    if (!window)
        return false;

    // Growing from 100 to 130 gives 30: a child at y 20 goes to 50, and its lower edge stays 80
    // below the top. Shrinking gives a negative value and moves children down.
    const long growth = newRectangle.height() - oldRectangle.height();
    std::vector<WindowPosition> moved;
    IWindow::ChildCursor cursor(*window);
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext()) {
        const IWindowHandle child = window->childAt(cursor);
        // The order matters: liftRestorePlace() changes the window when it applies, so it must not
        // be asked about children that the window arranges.
        if (window->arrangesChild(child) || liftRestorePlace(child, growth))
            continue;
        WindowPosition position;
        if (!WinQueryWindowPos(child, &position))
            IException::throwGUIError("WinQueryWindowPos",
                                      IExceptionLocation::in("irecohdr", function, 312),
                                      IException::invalidParameter, IException::unrecoverable);
        position.flags &= ~POS_SIZE;
        position.y += growth;
        moved.push_back(position);
    }
    if (!moved.empty() &&
        !WinSetMultWindowPos(IThread::current().anchorBlock(), moved.data(), moved.size()))
        IException::throwGUIError("WinSetMultWindowPos",
                                  IExceptionLocation::in("irecohdr", function, 361),
                                  IException::invalidParameter, IException::unrecoverable);
    // False lets dispatchHandlerEvent() report the event as not handled, so moving the children
    // does not keep it from others.
    return false;
}
