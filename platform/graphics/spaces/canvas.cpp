/*
 * Puts brushes on pels and does the measuring that goes with it. A drawing call passes its
 * rectangles to draw(), which first widens the boundary and tests the aperture, then opens a
 * Canvas on each surface or picture of the space and paints the clipped parts. A Canvas on a
 * window holds the surface's lock for its whole life and adds what it painted to the surface's
 * damage. Measuring needs no canvas and isn't clipped.
 */
#include "platform/graphics/spaces/canvas.h"
#include <algorithm>

namespace graphics {
namespace {

// The position goes through the page transform, but the size is taken in pels and is at least 1.
// Width 5 around pel 10 gives 8 to 13, right edge exclusive.
PelRect apertureOf(const Space& space)
{
    const PelPoint middle = nearestPoint(space.pageTransform().point(space.attributes.aperture));
    const int32_t width = std::max(bounded(space.attributes.apertureSize.cx), 1);
    const int32_t height = std::max(bounded(space.attributes.apertureSize.cy), 1);
    const PelPoint low = {middle.x - width / 2, middle.y - height / 2};
    return {low.x, low.y, low.x + width, low.y + height};
}

}

Canvas::Canvas(Space& space)
{
    if (space.place)
        hold(space);
    else if (const Picture* picture = space.picture.get()) {
        pixels = picture->pels.get();
        stride = picture->width;
        all = {0, 0, picture->width, picture->height};
    }
    // With no pels to draw on, the clip rectangles stay empty, and within() then calls nothing.
    if (!pixels)
        return;
    rectangles = space.drawableIn(all);
    reach = space.drawable.bounds();
}

// Locks the surface in the state that the space knows.
void Canvas::hold(Space& space)
{
    const Surface* surface;
    do {
        lock = {}; // of a try that another thread's change of the place came before
        // The place is followed without the lock, so it may change before the lock is taken. It is
        // therefore checked again under the lock, and the loop repeats until both agree.
        space.followPlace();
        if (!space.surface)
            return;
        surface = space.surface.get();
        lock = std::unique_lock(space.surface->lock);
    } while (!space.knowsPlace());
    damage = &space.surface->damage;
    pixels = surface->pixels;
    stride = surface->stride;
    // Shifts the surface into the space's coordinates: with an origin of (100, 50), an 800 by 600
    // surface becomes {-100, -50, 700, 550}. touch() shifts back.
    all = moved({0, 0, surface->width, surface->height}, {-space.origin.x, -space.origin.y});
}

void Canvas::touch(const PelRect& rectangle)
{
    if (!damage || isEmpty(rectangle))
        return;
    constexpr int mostBoxes = 32;
    const PelRect r = moved(rectangle, {-all.left, -all.bottom});
    pixman_box32_t box = {r.left, r.bottom, r.right, r.top};
    if (pixman_region32_contains_rectangle(damage, &box) == PIXMAN_REGION_IN)
        return;
    pixman_region32_union_rect(damage, damage, r.left, r.bottom,
                               static_cast<unsigned>(r.right - r.left),
                               static_cast<unsigned>(r.top - r.bottom));
    if (pixman_region32_n_rects(damage) > mostBoxes) {
        // Copied, because the extents belong to the region that the reset overwrites.
        pixman_box32_t whole = *pixman_region32_extents(damage);
        pixman_region32_reset(damage, &whole);
    }
}

void Canvas::paint(std::span<const PelRect> pels, const Brush& brush)
{
    constexpr size_t fewPieces = 4;
    PelRect touched{};
    within(pels, [&](const PelRect& r) {
        uint32_t* row = at(r.left, r.top - 1);
        for (int32_t y = r.top - 1; y >= r.bottom; --y, row += stride)
            brush.paint(row, r.left, y, r.right - r.left);
        if (!damage)
            return;
        // A few pieces are reported exactly; many are joined into one enclosing rectangle, which
        // spares a region update for each.
        if (pels.size() <= fewPieces)
            touch(r);
        else
            touched = around(touched, r);
    });
    touch(touched);
}

int32_t measure(Space& space, std::span<const PelRect> pels)
{
    Attributes& attributes = space.attributes;
    if (attributes.boundary)
        for (const PelRect& r : pels)
            attributes.bounds = around(attributes.bounds, r);
    if (!attributes.correlate)
        return DRAW_OK;
    PelRect aperture = apertureOf(space);
    bool hit = std::any_of(pels.begin(), pels.end(),
                           [&](const PelRect& r) { return !isEmpty(intersect(r, aperture)); });
    return hit ? DRAW_HIT : DRAW_OK;
}

PelRect viewOf(Space& space)
{
    // The boundary also counts what lies outside the clip, so shapes can't be cut down to it.
    if (space.attributes.boundary)
        return widestView;

    PelRect view{};
    if (space.attributes.display)
        onEachCanvas(space,
                     [&](const Canvas& canvas) { view = around(view, canvas.clipBounds()); });
    return space.attributes.correlate ? around(view, apertureOf(space)) : view;
}

int32_t draw(Space& space, std::span<const PelRect> disjoint, const Brush& brush)
{
    const int32_t answer = space.isMeasuring() ? measure(space, disjoint) : DRAW_OK;
    if (space.attributes.display && !brush.leavesAlone())
        onEachCanvas(space, [&](Canvas& canvas) { canvas.paint(disjoint, brush); });
    return answer;
}

int32_t draw(Space& space, Pels& pels, const Brush& brush)
{
    const std::span<const PelRect> all = pels.all();
    // A brush that isn't repeatable must meet each pel once: MIX_XOR applied twice would restore
    // the old pel. Overlaps are then removed through an Area, which lives until the inner draw()
    // returns.
    if (brush.repeatable() || !pels.mayOverlap() || !space.attributes.display)
        return draw(space, all, brush);
    return draw(space, Area(all).rectangles(), brush);
}

}
