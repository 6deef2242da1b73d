// Lays a multi-cell canvas out for a new size, draws the lines between its cells, and lets the user
// move them. One handler serves all of them.
#pragma once
#include "ihandler.hpp"

class IMultiCellCanvas;
class ISize;

class IMultiCellCanvasHandler : public IHandler
{
public:
    static IMultiCellCanvasHandler& instance();

    virtual IMultiCellCanvasHandler& handleEventsFor(IMultiCellCanvas* canvas);
    virtual IMultiCellCanvasHandler& stopHandlingEventsFor(IMultiCellCanvas* canvas);
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    IMultiCellCanvasHandler() = default;

    // Windows that are no multi-cell canvases are refused.
    IHandler& handleEventsFor(IWindow* window) override;
    IHandler& stopHandlingEventsFor(IWindow* window) override;

private:
    class Line;

    static void resize(IMultiCellCanvas& canvas, const ISize& size);
    static Boolean paint(IMultiCellCanvas& canvas);
    static Boolean showPointer(IEvent& event, const IMultiCellCanvas& canvas);
    static void drag(IMultiCellCanvas& canvas);
};
