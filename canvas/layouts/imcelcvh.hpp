// Lays a multi-cell canvas out for a new size, draws the lines between its cells, and lets the user
// move them. One handler serves all of them.
#pragma once
#include "imcelcv.hpp"
#include "ityphdr.hpp"

class ISize;

class IMultiCellCanvasHandler : public ITypedHandler<IMultiCellCanvasHandler, IMultiCellCanvas>
{
public:
    static IMultiCellCanvasHandler& instance();

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    IMultiCellCanvasHandler();

private:
    class Line;

    static void resize(IMultiCellCanvas& canvas, const ISize& size);
    static Boolean paint(IMultiCellCanvas& canvas);
    static Boolean showPointer(IEvent& event, const IMultiCellCanvas& canvas);
    static void drag(IMultiCellCanvas& canvas);
};
