// The mouse: movement, buttons, and which pointer a control shows.
//
// The wheel moves scroll bars. A window without one hears it by a vertical IScrollBar that lies out
// of sight, at {-30, -30, -20, -10}, and an IScrollHandler: lineUp or lineDown, three for a notch.
//
// Who drags something captures the pointer, and drags while IWindow::hasPointerCaptured(): a dialog
// that comes up meanwhile takes it, and no release follows. When the user presses a second button,
// the pointer is captured already, and capturePointer() throws: ask first, as samples/card does.
// The second press of two quick ones is a doubleClick, not down: who clicks a thing and drags it at
// once begins with that.
//
//   struct Clicks : IMouseHandler
//   {
//       Boolean mouseClicked(IMouseClickEvent& event) override
//       {
//           if (event.mouseAction() != IMouseClickEvent::click)
//               return false;
//           place = event.mousePosition();
//           return true;
//       }
//       IPoint place;
//   } clicks;
//   clicks.handleEventsFor(&canvas);
#pragma once
#include "ihandler.hpp"
#include "ipair.hpp"

class IPointerHandle;

class IMouseEvent : public IEvent
{
public:
    explicit IMouseEvent(const IEvent& event) : IEvent(event) {}
    IPoint mousePosition() const; // in the event's window
    // The deepest window there.
    IWindowHandle windowUnderPointer() const;
    Boolean isShiftKeyDown() const { return parameter2().highHalf() & 0x8; }
    Boolean isCtrlKeyDown() const { return parameter2().highHalf() & 0x10; }
    Boolean isAltKeyDown() const { return parameter2().highHalf() & 0x20; }
};

class IMouseClickEvent : public IMouseEvent
{
public:
    enum MouseButton { button1, button2, button3, chord }; // chord: 1 and 2 together
    enum MouseAction { click, doubleClick, down, up };

    using IMouseEvent::IMouseEvent;
    MouseButton mouseButton() const;
    MouseAction mouseAction() const;
};

class IMousePointerEvent : public IEvent
{
public:
    // Its window() is the owner of the one under the pointer, which windowId() names;
    // dispatchingWindow() is the one with the handler.
    explicit IMousePointerEvent(const IEvent& event) : IEvent(event) {}
    unsigned long windowId() const { return parameter1().lowHalf(); }
    IPointerHandle defaultPointer() const;
    IMousePointerEvent& setMousePointer(const IPointerHandle& pointer);
};

class IMouseHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // Who opens a window here answers true: else the click goes on and brings its own window in
    // front of the new one. An editor of forms attaches a handler that always answers true to the
    // controls on the form: they do nothing then, and can still be clicked and dragged.
    virtual Boolean mouseClicked(IMouseClickEvent& event);
    // Also behind a dialog. No event tells that the pointer has left the window: who marks what is
    // under it looks at IWindow::pointerPosition() from time to time, as by an ITimer.
    //
    // Of several moves that come while the program is at work, only the last is heard. So who lets
    // the user write by hand, as a signature, draws just the new piece here, on an
    // IGraphicContext(canvas.handle()), and all of it in paintWindow(): a quick line gets corners
    // when all is painted for each move.
    virtual Boolean mouseMoved(IMouseEvent& event);
    virtual Boolean mousePointerChange(IMousePointerEvent& event);
};

// Lets the owner of a control answer for the windows inside the control as well.
class IControlPointerHandler : public IMouseHandler
{
public:
    static IControlPointerHandler& instance();

protected:
    Boolean mousePointerChange(IMousePointerEvent& event) override;
};
