/*
 * Hands mouse messages to a handler as moves, clicks or pointer requests, and reads positions,
 * buttons and pointers out of them. One table ties a button message to its button and action: the
 * dispatcher recognizes clicks by it, and the getters of the click event take their answers from
 * it. Positions are converted between the window system's coordinates and the program's with the
 * size of the event's window. A shared handler passes pointer requests on to a window's owner.
 */
#include "imoushdr.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "ireshndl.hpp"
#include "iwindow.hpp"
#include "librarymessages.h"
#include "platform/window/window.h"

static ISize sizeOf(WindowHandle window)
{
    WindowPosition position{};
    WinQueryWindowPos(window, &position);
    return {position.cx, position.cy};
}

IPoint IMouseEvent::mousePosition() const
{
    return ICoordinateOrigin::toApplication(pointOf(parameter1()), sizeOf(handle()));
}

IWindowHandle IMouseEvent::windowUnderPointer() const
{
    // mousePosition() answers in the program's coordinates, so the point is turned back before the
    // window system is asked.
    const PelPoint native =
        ICoordinateOrigin::toNative(mousePosition(), sizeOf(handle())).asPOINTL();
    return WinWindowFromPoint(handle(), &native, true);
}

namespace {
struct Click
{
    unsigned long message;
    IMouseClickEvent::MouseButton button;
    IMouseClickEvent::MouseAction action;
};
}

static const Click* clickOf(unsigned long message)
{
    using Event = IMouseClickEvent;
    // A button message that is not listed here is not dispatched as a click, and the getters throw
    // for it. WM_BUTTON2DBLCLK gives button2 and doubleClick; WM_CHORD comes as down only, without
    // an up.
    static constexpr Click clicks[] = {
        {WM_BUTTON1DOWN, Event::button1, Event::down},
        {WM_BUTTON1UP, Event::button1, Event::up},
        {WM_BUTTON1DBLCLK, Event::button1, Event::doubleClick},
        {WM_BUTTON2DOWN, Event::button2, Event::down},
        {WM_BUTTON2UP, Event::button2, Event::up},
        {WM_BUTTON2DBLCLK, Event::button2, Event::doubleClick},
        {WM_BUTTON3DOWN, Event::button3, Event::down},
        {WM_BUTTON3UP, Event::button3, Event::up},
        {WM_BUTTON3DBLCLK, Event::button3, Event::doubleClick},
        {WM_CHORD, Event::chord, Event::down},
        {WM_BUTTON1CLICK, Event::button1, Event::click},
        {WM_BUTTON2CLICK, Event::button2, Event::click},
        {WM_BUTTON3CLICK, Event::button3, Event::click},
    };
    for (const Click& click : clicks)
        if (click.message == message)
            return &click;
    return nullptr;
}

static const Click& requiredClick(const IEvent& event, const char* function, unsigned long line)
{
    const Click* click = clickOf(event.eventId());
    if (!click)
        IException::throwLibraryError(LibraryMessage::notInEvent,
                                      IExceptionLocation::in("imousevt", function, line));
    // The reference outlives the call, since the table is static.
    return *click;
}

IMouseClickEvent::MouseButton IMouseClickEvent::mouseButton() const
{
    return requiredClick(*this, "IMouseClickEvent::mouseButton() const", 204).button;
}

IMouseClickEvent::MouseAction IMouseClickEvent::mouseAction() const
{
    return requiredClick(*this, "IMouseClickEvent::mouseAction() const", 250).action;
}

IPointerHandle IMousePointerEvent::defaultPointer() const { return parameter2().word(); }

IMousePointerEvent& IMousePointerEvent::setMousePointer(const IPointerHandle& pointer)
{
    // It has to be there until the mouse moves on, also when the program lets go of it.
    static thread_local IPointerHandle shown;
    // The result carries the bare value of the handle, so this copy is what keeps the pointer. The
    // next call on the same thread replaces it.
    shown = pointer;
    setResult(pointer.value());
    return *this;
}

IBase::Boolean IMouseHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_MOUSEMOVE)
        return offerAs<IMouseEvent>(event, [&](IMouseEvent& move) {
            if (!mouseMoved(move))
                return false;
            // A handled move still gets the window's own processing. It runs on the outer event,
            // whose result offerAs then overwrites with that of the move.
            defaultProcedure(event);
            return true;
        });
    if (event.eventId() == WM_CONTROLPOINTER) {
        IMousePointerEvent request(event);
        const bool isHandled = mousePointerChange(request);
        // Unlike in offerAs, the result is taken over even when the callback returns false, so a
        // pointer set there stays in the event for whoever comes next.
        event.setResult(request.result());
        return isHandled;
    }
    return clickOf(event.eventId()) &&
           offerAs<IMouseClickEvent>(
               event, [this](IMouseClickEvent& event) { return mouseClicked(event); });
}

IBase::Boolean IMouseHandler::mouseClicked(IMouseClickEvent&) { return false; }
IBase::Boolean IMouseHandler::mouseMoved(IMouseEvent&) { return false; }
IBase::Boolean IMouseHandler::mousePointerChange(IMousePointerEvent&) { return false; }

IControlPointerHandler& IControlPointerHandler::instance()
{
    // Made at the first use and never deleted, so it is still there while static objects are
    // destroyed at the end of the program.
    static IControlPointerHandler& handler = *new IControlPointerHandler;
    return handler;
}

IBase::Boolean IControlPointerHandler::mousePointerChange(IMousePointerEvent& event)
{
    IWindow* window = event.window();
    IWindow* owner = window ? window->owner() : nullptr;
    // Answers only while the handlers of the addressed window itself are running. A window without
    // an owner has nobody to ask, and one that owns itself would get its own request back.
    if (!owner || owner == window || event.dispatchingWindow() != window)
        return false;
    event.setResult(owner->sendEvent(event));
    return true;
}
