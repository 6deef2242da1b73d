// The part of a view port between its scroll bars, where the view window shows.
#pragma once
#include "icanvas.hpp"

class IViewRectangle : public ICanvas
{
public:
    using ICanvas::ICanvas;

    // What changes about the view window concerns the view port, which places it.
    IViewRectangle& setLayoutChanged(unsigned long flags, unsigned long flagsToClear = 0) override;
};
