// The base of handlers that serve the canvases of one class. Other windows are refused. What they
// handle is up to the kind of handler that they are besides.
#pragma once
#include "iexcept.hpp"
#include "ihandler.hpp"

template <class Handler, class Canvas, class Kind = IHandler>
class ICanvasHandlerOf : public Kind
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
        const char* condition = "canvas != 0";
    };
    explicit ICanvasHandlerOf(const Calls& calls) : calls(calls) {}

    IHandler& handleEventsFor(IWindow*) override { return refuse(calls.attachWindow); }
    IHandler& stopHandlingEventsFor(IWindow*) override { return refuse(calls.detachWindow); }

private:
    void require(const Canvas* canvas, const IExceptionLocation& call) const
    {
        if (!canvas)
            IException::assertParameter(calls.condition, call);
    }
    IHandler& refuse(const IExceptionLocation& call)
    {
        IException::throwLibraryError(2, call);
        return *this;
    }

    const Calls calls;
};
