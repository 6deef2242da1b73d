// Keeps the children of a window at their distance from its top edge when its height changes, for
// programs that measure positions from the upper left corner.
#pragma once
#include "ihandler.hpp"
#include "irect.hpp"

class IRecoordHandler : public IHandler
{
public:
    static IRecoordHandler& defaultHandler();
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    // True lets the window do what it would do without handlers.
    virtual Boolean windowSizeChanged(IWindowHandle window, const IRectangle& newRectangle,
                                      const IRectangle& oldRectangle);
};
