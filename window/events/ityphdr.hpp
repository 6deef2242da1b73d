// The base of handlers that serve the windows of one class and refuse all others. What they handle
// is up to the kind of handler that they are besides.
#pragma once
#include "iexcept.hpp"
#include "ihandler.hpp"

template <class Handler, class Window, class Kind = IHandler>
class ITypedHandler : public Kind
{
public:
    virtual Handler& handleEventsFor(Window* window)
    {
        require(window, calls.attach);
        IHandler::handleEventsFor(window);
        return static_cast<Handler&>(*this);
    }
    virtual Handler& stopHandlingEventsFor(Window* window)
    {
        require(window, calls.detach);
        IHandler::stopHandlingEventsFor(window);
        return static_cast<Handler&>(*this);
    }

protected:
    // As exceptions name them.
    struct Calls
    {
        IExceptionLocation attach, detach, attachWindow, detachWindow;
        const char* condition = "canvas != 0";
    };
    explicit ITypedHandler(const Calls& calls) : calls(calls) {}

    IHandler& handleEventsFor(IWindow*) override { return refuse(calls.attachWindow); }
    IHandler& stopHandlingEventsFor(IWindow*) override { return refuse(calls.detachWindow); }

private:
    void require(const Window* window, const IExceptionLocation& call) const
    {
        if (!window)
            IException::assertParameter(calls.condition, call);
    }
    IHandler& refuse(const IExceptionLocation& call)
    {
        static constexpr unsigned long wrongForm = 2; // of the libraries' own messages
        IException::throwLibraryError(wrongForm, call);
        return *this;
    }

    const Calls calls;
};
