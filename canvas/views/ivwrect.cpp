/*
 * Turns each layout change reported of a child into the same change of the rectangle itself before
 * ICanvas sees it; other flags and flagsToClear pass through unaltered.
 */
#include "ivwrect.hpp"

IViewRectangle& IViewRectangle::setLayoutChanged(unsigned long flags, unsigned long flagsToClear)
{
    static constexpr struct
    {
        LayoutChange ofChild, own;
    } changes[] = {{childMinimumSizeChanged, minimumSizeChanged},
                   {childSizeChanged, sizeChanged},
                   {childDeleted, windowDeleted}};
    for (const auto& change : changes)
        if (flags & change.ofChild)
            flags = (flags & ~change.ofChild) | change.own;
    ICanvas::setLayoutChanged(flags, flagsToClear);
    return *this;
}
