// Keeps drawing out of places where other windows show.
#pragma once
#include "childsearch.h"
#include "platform/graphics/graphics.h"

class IFreeRegion
{
public:
    IFreeRegion(SpaceHandle space, const PelRect& area)
        : space(space), region(GpiCreateRegion(space, 1, &area))
    {}
    ~IFreeRegion()
    {
        clipTo(0);
        GpiDestroyRegion(space, region);
    }
    IFreeRegion(const IFreeRegion&) = delete;
    IFreeRegion& operator=(const IFreeRegion&) = delete;

    void leaveOut(const PelRect& place)
    {
        const RegionHandle hole = GpiCreateRegion(space, 1, &place);
        GpiCombineRegion(space, region, region, hole, COMBINE_DIFF);
        GpiDestroyRegion(space, hole);
    }
    // From now on the space draws only in what is left.
    void clip() { clipTo(region); }

private:
    void clipTo(RegionHandle wanted)
    {
        RegionHandle previous;
        GpiSetClipRegion(space, wanted, &previous);
    }

    const SpaceHandle space;
    const RegionHandle region;
};

// What a child covers of its parent, in native coordinates.
inline IRectangle coveredBy(const IWindow& child, const ISize& parentSize)
{
    return ICoordinateOrigin::toNative(child.layoutRectangle(), parentSize);
}
