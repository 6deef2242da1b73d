// One message on its way through the handlers. The events of the handler classes derive from it.
// The numbers from 0x1000 to 0xBFFF are the program's own.
//
//   frame.postEvent(0x1001, 42);
//   const IEventResult answer = frame.sendEvent(0x1001, 42);
#pragma once
#include "iguihndl.hpp"

class IWindow;
class IHandlerWalk;

class IEvent : public IVBase
{
public:
    IEvent(const IWindowHandle& window, unsigned long eventId, const IEventParameter1& parameter1,
           const IEventParameter2& parameter2)
        : windowHandle(window), dispatchingWindowHandle(window), controlWindowHandle(window),
          id(eventId), first(parameter1), second(parameter2)
    {}
    IEvent(const IWindow* window, unsigned long eventId, const IEventParameter1& parameter1,
           const IEventParameter2& parameter2);
    ~IEvent() override = default;

    // The window that the message was sent to, the one whose handlers see it now, and the control
    // that it is about. Null when there is no object for the window.
    virtual IWindow* window() const;
    virtual IWindow* dispatchingWindow() const;
    virtual IWindow* controlWindow() const;

    IWindowHandle handle() const { return windowHandle; }
    IWindowHandle dispatchingHandle() const { return dispatchingWindowHandle; }
    IWindowHandle controlHandle() const { return controlWindowHandle; }
    unsigned long eventId() const { return id; }
    IEventParameter1 parameter1() const { return first; }
    IEventParameter2 parameter2() const { return second; }
    IEventResult result() const { return answer; }

    IEvent& setHandle(const IWindowHandle& handle)
    {
        windowHandle = handle;
        return *this;
    }
    IEvent& setDispatchingHandle(const IWindowHandle& handle)
    {
        dispatchingWindowHandle = handle;
        return *this;
    }
    IEvent& setControlHandle(const IWindowHandle& handle)
    {
        controlWindowHandle = handle;
        return *this;
    }
    IEvent& setResult(const IEventResult& result)
    {
        answer = result;
        return *this;
    }
    IEvent& setResult(unsigned long result) { return setResult(IEventResult(result)); }

private:
    friend class IHandlerWalk;
    friend class IWindow;

    IWindowHandle windowHandle, dispatchingWindowHandle, controlWindowHandle;
    unsigned long id;
    IEventParameter1 first;
    IEventParameter2 second;
    IEventResult answer;
    const IHandlerWalk* walk = nullptr; // that calls a handler with this event now
};
