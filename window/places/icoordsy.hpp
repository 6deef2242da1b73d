// Which corner positions are measured from. The window system counts upwards from the lower left; a
// program may choose to count downwards from the upper left instead, in all of its windows, by
// setApplicationOrigin(0).
//
// Then the places of windows count from above, and so do mouse events and refresh(). A rectangle's
// bottom() stays its smaller y, and so is its upper edge on the screen. Painting goes on counting
// from below: the rectangle of an IPaintEvent, its clearBackground() and drawText(), the items that
// programs draw, and graphics without setRecoordHeight(). So does the point at which a graphic is
// looked for: toNative(event.mousePosition(), canvas.size()). And so do the places that a drag
// tells: toApplication(event.dropPosition(), IWindow::desktopWindow()->size()).
//
//   #include <igrafctx.hpp>
//   #include <igshapes.hpp>
//   ICoordinateOrigin::setApplicationOrigin(0); // first thing in main()
//   context.setRecoordHeight(canvas.size().height() - 1);
//   context.draw(IGLine({0, 0}, {100, 20})); // down from the upper left corner
#pragma once
#include "irect.hpp"

class ICoordinateOrigin
{
public:
    static unsigned char setApplicationOrigin(unsigned char origin);
    static unsigned char applicationOrigin() { return origin; }
    static constexpr unsigned char nativeOrigin() { return 1; }
    static bool isConversionNeeded() { return origin != nativeOrigin(); }

    // The size is that of the window which the coordinates lie in.
    static IPoint toNative(const IPoint& point, const ISize& size) { return flip(point, size); }
    static IPoint toApplication(const IPoint& point, const ISize& size)
    {
        return flip(point, size);
    }
    static IRectangle toNative(const IRectangle& rectangle, const ISize& size)
    {
        return flipRectangle(rectangle, size);
    }
    static IRectangle toApplication(const IRectangle& rectangle, const ISize& size)
    {
        return flipRectangle(rectangle, size);
    }

private:
    static IPoint flip(const IPoint& point, const ISize& size);
    static IRectangle flipRectangle(const IRectangle& rectangle, const ISize& size);

    static unsigned char origin;
};
