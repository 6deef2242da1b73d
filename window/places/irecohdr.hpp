// Keeps the children of a window at their distance from its top edge when its height changes, for
// programs that measure positions from the upper left corner.
//
// Frames and canvases have the defaultHandler(). One of a derived class takes its place, or the
// children move twice: canvas.removeHandler(&IRecoordHandler::defaultHandler()) comes first.
#pragma once
#include "ihandler.hpp"
#include "irect.hpp"

class IRecoordHandler : public IHandler
{
public:
    // Tells of a new size ahead of all handlers, so that none lays out what moves afterwards.
    static constexpr unsigned long sizeMessage = 0xFFF0;

    static IRecoordHandler& defaultHandler();
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // True lets the window do what it would do without handlers.
    virtual Boolean windowSizeChanged(IWindowHandle window, const IRectangle& newRectangle,
                                      const IRectangle& oldRectangle);
};
