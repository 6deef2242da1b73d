/*
 * Finds the pointer in a canvas's coordinates, and lets the user drag a line there until the
 * button is released.
 */
#include "trackline.h"
#include "platform/window/window.h"
#include "windowwatch.h"

IPoint pointerIn(const IWindow& canvas)
{
    PelPoint point{};
    WinQueryMsgPos(canvas.anchorBlock(), &point);
    WinMapWindowPoints(WINDOW_DESKTOP, canvas.handle(), &point, 1);
    return point;
}

IRectangle trackLine(IWindow& canvas, const IRectangle& line, const IRectangle& reach)
{
    TrackInfo track{};
    track.cxBorder = line.width();
    track.cyBorder = line.height();
    track.track = line.asRECTL();
    track.boundary = reach.asRECTL();
    // Equal limits keep the line's size fixed.
    track.minimum = track.maximum = line.size().asSIZEL();
    track.flags = TF_MOVE | TF_INSIDE;

    const IWindowWatch watch(canvas);
    const unsigned long style = canvas.style();
    // Otherwise the children would be cut out of the tracking line's drawing.
    canvas.setStyle(style & ~WS_CLIPCHILDREN);
    WinTrackRect(canvas.handle(), 0, &track);
    // The canvas may have been deleted during the tracking.
    if (!watch.isGone())
        canvas.setStyle(style);
    return track.track;
}
