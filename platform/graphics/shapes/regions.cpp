/*
 * Keeps sets of pels behind handles and lets callers make, combine, move, mirror, paint and clip
 * with them. Where a call checks its space, it does so before it looks for regions. The helpers
 * report errors themselves, so a caller only has to return. The sets are pixman regions inside
 * Area objects, and the calls that change one write to the entry in the shared table.
 */
#include "platform/graphics/errors.h"
#include "platform/graphics/shapes/region.h"
#include "platform/graphics/spaces/canvas.h"
#include <vector>

using namespace graphics;

namespace {

struct Region
{
    Area area;
    void clear() { area.clear(); }
};
constinit HandleTable<Region> regions(HandleKind::region, 1024);

Region* findRegion(RegionHandle handle)
{
    Region* region = regions.find(handle);
    if (!region)
        fail(GPIERR_INVALID_REGION);
    return region;
}

// False for damaged arguments.
bool makeArea(int32_t count, const PelRect* rectangles, Area& area)
{
    // No rectangles at all are allowed, even with a null pointer, and make an empty area. On
    // failure the area keeps what it had, so GpiSetRegion leaves its region as it was.
    if (count < 0 || (count && !rectangles))
        return fail(GPIERR_INVALID_PARAMETER);
    std::vector<PelRect> within;
    for (const PelRect& r : std::span(rectangles, static_cast<size_t>(count)))
        within.push_back(bounded(r));
    area = Area(within);
    return true;
}

}

namespace graphics {

RegionHandle addRegion(Area area)
{
    auto [handle, region] = regions.add();
    if (!region)
        return fail(WINERR_SYSTEM_LIMIT, 0);
    region->area = std::move(area);
    return handle;
}

}

bool setRegionShape(RegionHandle handle, const pixman_region32_t* shape)
{
    Region* region = findRegion(handle);
    // The cast only suits the parameter's type; the shape is read and not changed.
    return region &&
           pixman_region32_copy(region->area.get(), const_cast<pixman_region32_t*>(shape));
}

RegionHandle GpiCreateRegion(SpaceHandle space, int32_t count, const PelRect* rectangles)
{
    Area area;
    if (!findSpace(space) || !makeArea(count, rectangles, area))
        return 0;
    return addRegion(std::move(area));
}

bool GpiSetRegion(SpaceHandle space, RegionHandle handle, int32_t count, const PelRect* rectangles)
{
    Region* region = findSpace(space) ? findRegion(handle) : nullptr;
    return region && makeArea(count, rectangles, region->area);
}

bool GpiCombineRegion(SpaceHandle space, RegionHandle target, RegionHandle first,
                      RegionHandle second, int32_t mode)
{
    if (!findSpace(space))
        return false;
    Region* result = findRegion(target);
    const Region* one = findRegion(first);
    // A copy has no use for the second handle, so that one may be invalid.
    const Region* other = mode == COMBINE_COPY ? one : findRegion(second);
    if (!result || !one || !other)
        return false;

    // The target may be one of the sources as well, so these pointers can be equal.
    pixman_region32_t *to = result->area.get(), *a = one->area.get(), *b = other->area.get();
    switch (mode) {
    case COMBINE_OR:
        return pixman_region32_union(to, a, b);
    case COMBINE_COPY:
        return pixman_region32_copy(to, a);
    case COMBINE_AND:
        return pixman_region32_intersect(to, a, b);
    case COMBINE_DIFF:
        return pixman_region32_subtract(to, a, b);
    case COMBINE_XOR: {
        // Both differences are made aside. If the target were also a source, writing the first one
        // into it would spoil the second.
        Area onlyOne, onlyOther;
        return pixman_region32_subtract(onlyOne.get(), a, b) &&
               pixman_region32_subtract(onlyOther.get(), b, a) &&
               pixman_region32_union(to, onlyOne.get(), onlyOther.get());
    }
    }
    return fail(GPIERR_INVALID_PARAMETER);
}

bool GpiOffsetRegion(SpaceHandle space, RegionHandle handle, const PelPoint* distance)
{
    Region* region = findSpace(space) ? findRegion(handle) : nullptr;
    if (!region)
        return false;
    if (!distance)
        return fail(GPIERR_INVALID_PARAMETER);
    region->area.move(bounded(*distance));
    // Cuts off what the move has pushed beyond the coordinates that bounded lets through.
    region->area.intersect(Area(bounded({INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX})));
    return true;
}

bool GpiMirrorRegion(SpaceHandle space, RegionHandle handle, int32_t height)
{
    Region* region = findSpace(space) ? findRegion(handle) : nullptr;
    if (!region)
        return false;
    std::vector<PelRect> mirrored;
    // Row y goes to height - y. As top is exclusive, top and bottom change places with 1 added:
    // with height 10, the row from 0 to 1 becomes the one from 10 to 11. The sum is made in 64
    // bits so that it cannot overflow.
    for (const PelRect& r : region->area.rectangles())
        mirrored.push_back({r.left, bounded(int64_t(height) + 1 - r.top), r.right,
                            bounded(int64_t(height) + 1 - r.bottom)});
    region->area = Area(mirrored);
    return true;
}

bool GpiDestroyRegion(SpaceHandle, RegionHandle region)
{
    // The space is not looked at, so a region can be destroyed with any space handle.
    return regions.remove(region) || fail(GPIERR_INVALID_REGION);
}

int32_t GpiPaintRegion(SpaceHandle handle, RegionHandle painted)
{
    Space* space = findSpace(handle);
    const Region* region = space ? findRegion(painted) : nullptr;
    if (!region)
        return DRAW_ERROR;
    return draw(*space, region->area.rectangles(), space->fillBrush());
}

bool GpiSetClipRegion(SpaceHandle handle, RegionHandle selected, RegionHandle* previous)
{
    // Set first, so that the early returns below leave an error here and not an old value.
    if (previous)
        *previous = REGION_ERROR;
    Space* space = findSpace(handle);
    if (!space)
        return false;
    const Region* region = selected ? findRegion(selected) : nullptr;
    if (selected && !region)
        return false;
    // Has to come before the clip changes, for the query reads the space's present clip region.
    if (previous)
        *previous = GpiQueryClipRegion(handle);
    if (region)
        space->clipTo(selected, region->area);
    else
        space->dropClip();
    return true;
}

// A region that its owner has destroyed goes on clipping, but there is none to name.
RegionHandle GpiQueryClipRegion(SpaceHandle handle)
{
    const Space* space = findSpace(handle);
    if (!space)
        return REGION_ERROR;
    return regions.find(space->clipRegion) ? space->clipRegion : 0;
}
