// A window that is never shown and only receives messages.
//
//   struct Progress : IHandler
//   {
//       Boolean dispatchHandlerEvent(IEvent& event) override
//       {
//           return event.eventId() == 0x1000 && (percent = event.parameter1(), true);
//       }
//       unsigned long percent = 0;
//   } progress;
//   IObjectWindow receiver;
//   progress.handleEventsFor(&receiver);
//   receiver.postEvent(0x1000, 50); // from any thread
#pragma once
#include "ihandler.hpp"
#include "iwindow.hpp"

class IObjectWindow : public IWindow
{
public:
    // Gives the calling thread a message queue if it has none.
    IObjectWindow();
    ~IObjectWindow() override;

    // The window is destroyed when the message arrives, on its own thread. From any thread.
    void postClose();
    static constexpr unsigned long closeRequest = 0xFFF2; // the event that this posts
};

// Destroys the object window that was asked to close.
class IObjectWindowCloseHandler : public IHandler
{
public:
    static IObjectWindowCloseHandler& defaultHandler();

    Boolean dispatchHandlerEvent(IEvent& event) override;
    virtual IObjectWindowCloseHandler& handleEventsFor(IObjectWindow* window);
    virtual IObjectWindowCloseHandler& stopHandlingEventsFor(IObjectWindow* window);

private:
    // Serves object windows only: these throw.
    IHandler& handleEventsFor(IWindow* window) override;
    IHandler& stopHandlingEventsFor(IWindow* window) override;
};
