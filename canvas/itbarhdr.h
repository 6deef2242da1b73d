// Gives tool bars a raised edge, and lets the user move them.
#pragma once
#include "ihandler.hpp"
#include "itbar.hpp"

class IToolBarCanvasHandler : public IHandler
{
public:
    static IToolBarCanvasHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;

    // The tool bar goes there when it gets the message: it may lie in a frame that goes then, and
    // which is still at work. The neighbour is another tool bar, or none.
    static void postMove(const IWindowHandle& toolBar, IToolBar::Location location,
                         const IWindowHandle& neighbour = {}, Boolean isBefore = false);

private:
    static void drawEdge(const IToolBar& toolBar);
};
