// Gives tool bars a raised edge.
#pragma once
#include "ihandler.hpp"

class IToolBar;

class IToolBarCanvasHandler : public IHandler
{
public:
    static IToolBarCanvasHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;

private:
    static void drawEdge(const IToolBar& toolBar);
};
