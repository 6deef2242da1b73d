// The keys of a dialog for canvases: tab and arrow keys move the focus, Enter presses the default
// button, and mnemonics reach their controls. One handler serves all canvases.
//
// Enter goes on to the next field where a handler of the field makes it the Tab key:
//
//   #include <ientryfd.hpp>
//   #include <ikeyhdr.hpp>
//   struct EnterGoesOn : IKeyboardHandler
//   {
//       Boolean virtualKeyPress(IKeyboardEvent& event) override
//       {
//           if (event.virtualKey() != IKeyboardEvent::newLine)
//               return false;
//           event.window()->sendEvent(IWindow::character, 2, IEventParameter2(0, 6)); // Tab
//           return true;
//       }
//   } enterGoesOn;
//   IEntryField street(1, &canvas, &canvas);
//   enterGoesOn.handleEventsFor(&street);
#pragma once
#include "icanvas.hpp"
#include "ityphdr.hpp"

class IKeyboardEvent;

class ICVKeyboardHandler : public ITypedHandler<ICVKeyboardHandler, ICanvas>
{
public:
    static ICVKeyboardHandler& instance();

    Boolean dispatchHandlerEvent(IEvent& event) override;

    // Moves the focus as the event's key says; no other keys than tab and arrow keys do.
    static Boolean handleCursorMovement(IKeyboardEvent& event);
    // Lets the default push button follow the focus, which the window is about to get, or to lose
    // when it leaves the canvas. A radio button may be selected, too.
    enum State { entering, moving, leaving };
    static void buttonSetup(const IWindow* canvas, const IWindowHandle& window, State state,
                            Boolean clickRadioButton = false);
    // The one that the frame around the canvas keeps.
    static IWindowHandle origDefaultButtonHandle(const IWindow* canvas);

protected:
    ICVKeyboardHandler();
    virtual Boolean key(IKeyboardEvent& event);
};
