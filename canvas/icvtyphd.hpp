// The base of handlers that serve the canvases of one class. Other windows are refused.
#pragma once
#include "iexcept.hpp"
#include "ihandler.hpp"

template <class Handler, class Canvas>
class ICanvasHandlerOf : public IHandler
{
public:
    virtual Handler& handleEventsFor(Canvas* canvas)
    {
        require(canvas, calls.attach);
        IHandler::handleEventsFor(canvas);
        return static_cast<Handler&>(*this);
    }
    virtual Handler& stopHandlingEventsFor(Canvas* canvas)
    {
        require(canvas, calls.detach);
        IHandler::stopHandlingEventsFor(canvas);
        return static_cast<Handler&>(*this);
    }

protected:
    // As exceptions name them.
    struct Calls
    {
        IExceptionLocation attach, detach, attachWindow, detachWindow;
    };
    explicit ICanvasHandlerOf(const Calls& calls) : calls(calls) {}

    IHandler& handleEventsFor(IWindow*) override { return refuse(calls.attachWindow); }
    IHandler& stopHandlingEventsFor(IWindow*) override { return refuse(calls.detachWindow); }

private:
    static void require(const Canvas* canvas, const IExceptionLocation& call)
    {
        if (!canvas)
            IException::assertParameter("canvas != 0", call);
    }
    IHandler& refuse(const IExceptionLocation& call)
    {
        IException::throwLibraryError(2, call);
        return *this;
    }

    const Calls calls;
};
