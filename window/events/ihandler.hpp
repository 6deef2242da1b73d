// A handler receives the events of the windows that it is attached to. Windows do not own their
// handlers; one handler may serve many windows.
//
//   struct Reports : IHandler
//   {
//       Boolean dispatchHandlerEvent(IEvent& event) override
//       {
//           return event.eventId() == 0x1001 && (last = event.parameter1(), true);
//       }
//       unsigned long last = 0;
//   } reports;
//   reports.handleEventsFor(&frame);
//
// A class that derives from several handlers overrides dispatchHandlerEvent for all of them: it then
// has a handler as a member for events of its own.
#pragma once
#include "ievent.hpp"

class IHandler : public IVBase
{
public:
    ~IHandler() override;
    IHandler(const IHandler&) = delete;
    IHandler& operator=(const IHandler&) = delete;

    IString asString() const override;
    IString asDebugInfo() const override;

    virtual IHandler& enable(Boolean enable = true);
    virtual IHandler& disable();
    Boolean isEnabled() const { return enabled; }

    virtual IHandler& handleEventsFor(IWindow* window);
    virtual IHandler& stopHandlingEventsFor(IWindow* window);

    // True when the event is dealt with; its result then goes back to the sender.
    virtual Boolean dispatchHandlerEvent(IEvent& event) = 0;

    // Lets the window do what it would do without handlers.
    virtual IEventResult defaultProcedure(IEvent& event);

protected:
    IHandler() = default;

    // Calls back with an event of a class of its own. Its result counts when the callback is true.
    template <class Event, class Callback>
    static Boolean offerAs(IEvent& event, const Callback& callback)
    {
        Event ownEvent(event);
        if (!callback(ownEvent))
            return false;
        event.setResult(ownEvent.result());
        return true;
    }

private:
    friend class IWindow;
    friend class IHandlerWalk;

    Boolean enabled = true;
    bool wasMarked = false;        // removed from a window that was calling its handlers
    std::uint32_t windowCount = 0; // entries in the windows' lists that are not marked as removed
};
