// Draws a line between neighbouring tool bars, and lets the user move them.
#pragma once
#include "ihandler.hpp"
#include "itbar.hpp"

class IToolBarCanvasHandler : public IHandler
{
public:
    static IToolBarCanvasHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;

private:
    static Boolean comply(IEvent& event, IToolBar& toolBar);
    static void drawSeparator(const IToolBar& toolBar);
};
