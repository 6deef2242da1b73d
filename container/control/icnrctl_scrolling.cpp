// Moving the view of a container.
#include "icnrctl.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "objectrecords.h"
#include "windowwatch.h"
#include <utility>

// Moves the view by an amount or until an object can be seen. Requests to scroll pass through
// scroll() or its counterpart for a split details view, which settle a waiting close of an edit
// first and then send the message here, where a failure becomes an exception. An object that can't
// be shown yet is remembered in soughtObject, and scrollToSoughtObject() tries again later.
void ICnrCtl::send(unsigned long scrollMessage, unsigned long direction, long amount,
                   const char* name) const
{
    if (!sendEvent(scrollMessage, direction, amount))
        IException::throwGUIError(
            name, IExceptionLocation::in("icnrctl2", "ICnrCtl::scroll(long,long,IBase::Boolean)"));
}

ICnrCtl& ICnrCtl::scroll(long vertical, long horizontal, Boolean rightOfSplit)
{
    closeWaitingEdit();
    // A new scroll ends the search for an object. The functions that want it to go on must set
    // soughtObject again after their own scroll.
    soughtObject = nullptr;
    if (vertical)
        send(CM_SCROLLWINDOW, SCROLL_VERTICAL, vertical, "CM_SCROLLWINDOW");
    if (horizontal && isDetailsView() && detailsViewSplitColumn())
        scrollDetailsHorizontally(horizontal, rightOfSplit);
    else if (horizontal)
        send(CM_SCROLLWINDOW, SCROLL_HORIZONTAL, horizontal, "CM_SCROLLWINDOW");
    return *this;
}
ICnrCtl& ICnrCtl::scrollVertically(long amount) { return scroll(amount, 0); }
ICnrCtl& ICnrCtl::scrollHorizontally(long amount, Boolean rightOfSplit)
{
    return scroll(0, amount, rightOfSplit);
}

ICnrCtl& ICnrCtl::scrollDetailsHorizontally(long amount, Boolean rightOfSplit)
{
    // scroll() calls this function only if there is a split, and this one calls back only if there
    // is none, so the two can't go round in circles.
    if (!detailsViewSplitColumn())
        return scroll(0, amount);
    closeWaitingEdit();
    send(CM_HORZSCROLLSPLITWINDOW, rightOfSplit ? SCROLLED_RIGHT : SCROLLED_LEFT, amount,
         "CM_SCROLLSPLITWINDOW");
    return *this;
}

// Some room between an object and the edges of the window.
static constexpr long gap = 4;

ICnrCtl& ICnrCtl::scrollToIcon(const ICnrObj* object)
{
    const IRectangle window = ICoordinateOrigin::toNative(windowRectangle(), size());
    const IRectangle icon = ICoordinateOrigin::toNative(iconRectangle(object, true), size());
    if (!icon.height()) // the view doesn't show it
        return *this;
    // Leaves the gap above and to the left: with the window's top at 500 and the icon's at 450,
    // the view moves by 46.
    return scroll(window.top() - icon.top() - gap, icon.left() - window.left() - gap);
}

// How far to scroll until one stretch shows the other, its start before its end.
static long wayTo(long start, long end, long windowStart, long windowEnd)
{
    // In a window from 0 to 100, a stretch from -20 to 10 gives -20 and one from 120 to 150 gives
    // 50. One from 30 to 180 doesn't fit, so its start is brought to the edge with 30.
    if (start < windowStart || end - start > windowEnd - windowStart)
        return start - windowStart;
    return end > windowEnd ? end - windowEnd : 0;
}

ICnrCtl& ICnrCtl::scrollToObject(const ICnrObj* object, const IContainerColumn* column,
                                 Boolean toTop)
{
    if (!object)
        IException::assertParameter(
            "pcnrobj!=0",
            IExceptionLocation::in(
                "icnrctl2",
                "ICnrCtl::scrollToObject(const ICnrObj*,const IContainerColumn*,IBase::Boolean)",
                279));
    const bool isRight = column && isColumnRight(column);
    const IRectangle window = ICoordinateOrigin::toNative(windowRectangle(isRight), size());
    const IRectangle target = ICoordinateOrigin::toNative(
        column ? detailsObjectRectangle(object, column) : detailsObjectRectangle(object, false),
        size());
    const bool isSought = !toTop && !column; // until the user sees it, in whatever size
    // Without height there is nothing to scroll in, so the object is kept for
    // scrollToSoughtObject().
    if (isSought && !size().height()) {
        soughtObject = object;
        return *this;
    }
    if (!target.height()) // the view doesn't show it
        return *this;
    const bool goesSideways = column || isFlowed() || isIconView(true);
    const long sideways =
        goesSideways ? wayTo(target.left(), target.right(), window.left(), window.right()) : 0;
    if (toTop)
        return scroll(window.top() - target.top() - gap,
                      column ? target.left() - window.left() - gap : sideways, isRight);
    const IWindowWatch self(*this);
    // Native tops are greater than bottoms, so negating them puts the start before the end, as
    // wayTo() expects.
    scroll(wayTo(-target.top(), -target.bottom(), -window.top(), -window.bottom()), sideways,
           isRight);
    if (isSought && !self.isGone() && !isVisible())
        soughtObject = object;
    return *this;
}

void ICnrCtl::scrollToSoughtObject()
{
    if (!soughtObject || !size().height())
        return;
    // Cleared first, so an object that is no longer here is forgotten.
    const ICnrObj* const object = std::exchange(soughtObject, nullptr);
    if (!containsObject(object)) // which finds it by address
        return;
    const IWindowWatch self(*this);
    scrollToObject(object);
    // scroll() may have cleared it; setting it again lets the next call bring the object into view
    // once more.
    if (!self.isGone())
        soughtObject = object;
}
