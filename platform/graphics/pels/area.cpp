/*
 * Turns rectangles into pixman regions and back. pixman keeps the boxes of a region apart and
 * sorted into bands, and the search in onParts counts on that order when it is given what
 * rectangles() returns.
 */
#include "platform/graphics/pels/area.h"
#include <algorithm>
#include <vector>

namespace graphics {

// Both are four numbers in the same order: a region's boxes serve as rectangles as they are.
static_assert(sizeof(PelRect) == sizeof(pixman_box32_t));

Area::Area(const PelRect& r)
{
    pixman_box32_t box = {r.left, r.bottom, r.right, r.top};
    if (isEmpty(r))
        pixman_region32_init(&region);
    else
        pixman_region32_init_with_extents(&region, &box);
}

Area::Area(std::span<const PelRect> rectangles)
{
    std::vector<pixman_box32_t> boxes;
    boxes.reserve(rectangles.size());
    for (const PelRect& r : rectangles)
        if (!isEmpty(r))
            boxes.push_back({r.left, r.bottom, r.right, r.top});
    pixman_region32_init_rects(&region, boxes.data(), static_cast<int>(boxes.size()));
}

// The span points into the region's own memory, so it holds only until the area is changed or
// destroyed.
std::span<const PelRect> Area::rectangles() const
{
    int count = 0;
    const pixman_box32_t* boxes = pixman_region32_rectangles(get(), &count);
    return {reinterpret_cast<const PelRect*>(boxes), static_cast<size_t>(count)};
}

PelRect Area::bounds() const
{
    return {region.extents.x1, region.extents.y1, region.extents.x2, region.extents.y2};
}

}
