// A set of pels, as a region has and as clipping needs.
#pragma once
#include "platform/graphics/rectangles.h"
#include <algorithm>
#include <pixman.h>
#include <span>
#include <utility>

namespace graphics {

// Calls use(part) for all that the box has in common with the rectangles of an area. These come in
// bands of equal height, the lowest first, each from left to right.
template <class Use>
[[gnu::noinline, gnu::cold]] void onParts(std::span<const PelRect> area, const PelRect& box,
                                          const Use& use)
{
    if (isEmpty(box))
        return;
    auto band = std::partition_point(area.begin(), area.end(),
                                     [&](const PelRect& r) { return r.top <= box.bottom; });
    while (band != area.end() && band->bottom < box.top) {
        const auto end = std::partition_point(
            band, area.end(), [&](const PelRect& r) { return r.bottom == band->bottom; });
        auto place =
            std::partition_point(band, end, [&](const PelRect& r) { return r.right <= box.left; });
        for (; place != end && place->left < box.right; ++place)
            use(intersect(*place, box));
        band = end;
    }
}

class Area
{
public:
    Area() { pixman_region32_init(&region); }
    explicit Area(const PelRect& rectangle);
    // The rectangles may overlap; empty ones count for nothing.
    explicit Area(std::span<const PelRect> rectangles);
    Area(const Area& other) : Area() { *this = other; }
    Area(Area&& other) noexcept : Area() { std::swap(region, other.region); }
    ~Area() { pixman_region32_fini(&region); }

    Area& operator=(const Area& other)
    {
        pixman_region32_copy(&region, other.get());
        return *this;
    }
    Area& operator=(Area&& other) noexcept
    {
        std::swap(region, other.region);
        return *this;
    }

    void clear() { pixman_region32_clear(&region); }
    void move(PelPoint distance) { pixman_region32_translate(&region, distance.x, distance.y); }
    void intersect(const Area& other) { pixman_region32_intersect(&region, &region, other.get()); }
    void add(const Area& other) { pixman_region32_union(&region, &region, other.get()); }
    void cutOut(const Area& other) { pixman_region32_subtract(&region, &region, other.get()); }
    bool empty() const { return !pixman_region32_not_empty(get()); }

    std::span<const PelRect> rectangles() const;
    PelRect bounds() const;

    // pixman takes a region that it only reads by a plain pointer.
    pixman_region32_t* get() const { return const_cast<pixman_region32_t*>(&region); }

private:
    pixman_region32_t region;
};

}
