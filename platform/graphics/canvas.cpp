/*
 * Finds the pels behind a space and paints rectangles on them. A Canvas takes either a window's
 * surface, which stays locked while the canvas lives, or a picture's own pels, and renews the
 * drawable area kept in the space when it is out of date. draw() first lets measure() widen the
 * boundary and test for a hit, then has paint() clip the rectangles, pass rows to the brush and
 * report window changes through touch(). Callers use the space's pels; shift leads from those to
 * the canvas's.
 */
#include "platform/graphics/canvas.h"
#include <algorithm>

namespace graphics {
namespace {

// The sums are made in 64 bits, so they cannot overflow before bounded() gets them.
PelRect moved(const PelRect& r, PelPoint by)
{
    return {bounded(int64_t{r.left} + by.x), bounded(int64_t{r.bottom} + by.y),
            bounded(int64_t{r.right} + by.x), bounded(int64_t{r.top} + by.y)};
}

PelRect unite(const PelRect& a, const PelRect& b)
{
    // An empty first rectangle counts as nothing yet, so loops can start from {}.
    if (isEmpty(a))
        return b;
    return {std::min(a.left, b.left), std::min(a.bottom, b.bottom), std::max(a.right, b.right),
            std::max(a.top, b.top)};
}

PelRect apertureOf(const Space& space)
{
    Vector center = space.pageTransform().point(space.attributes.aperture);
    PelPoint middle = nearestPoint(center);
    PelSize size = space.attributes.apertureSize;
    // Odd sizes stay centred: middle 10 and size 5 give 8 to 13, the end exclusive. A size of 0
    // still covers one pel.
    PelRect r{middle.x - size.cx / 2, middle.y - size.cy / 2, 0, 0};
    r.right = r.left + std::max(size.cx, 1);
    r.top = r.bottom + std::max(size.cy, 1);
    return r;
}

}

Canvas::Canvas(Space& space)
{
    if (space.place)
        hold(space);
    else if (space.picture) {
        pixels = space.picture->pels.get();
        width = stride = space.picture->width;
        height = space.picture->height;
    }
    // Without pels the list of rectangles stays empty, so paint() does nothing.
    if (!pixels)
        return;

    // The picture's size is compared too: nothing may ever be drawn outside it.
    if (space.isStale || space.drawableSize.cx != width || space.drawableSize.cy != height) {
        space.drawable = Area(bounds());
        if (space.place)
            space.drawable.intersect(space.visible);
        for (const auto& [use, area] :
             {std::pair(space.isLimited, &space.limit), std::pair(space.isClipped, &space.clip)}) {
            if (!use)
                continue;
            // Limit and clip are in the space's pels but drawable is in the canvas's, so a copy is
            // moved and the stored area stays.
            Area shifted = *area;
            shifted.move(shift);
            space.drawable.intersect(shifted);
        }
        space.drawableSize = {width, height};
        space.isStale = false;
    }
    // A view into space.drawable, which must not change while this canvas is in use.
    rectangles = space.drawable.rectangles();
}

// Locks the surface in the state that the space knows.
void Canvas::hold(Space& space)
{
    WindowPlace& place = *space.place;
    // The place's lock is given back before the surface's is taken, so the window may change in
    // between. The counter is therefore compared again under the surface's lock; if it has moved,
    // the loop lets go and copies the new state.
    while (true) {
        if (space.isStale || space.seenChanges != place.changes.load()) {
            std::lock_guard guard(place.lock);
            space.surface = place.surface;
            space.origin = place.origin;
            pixman_region32_copy(space.visible.get(), &place.visible);
            space.seenChanges = place.changes.load();
            space.isStale = true;
        }
        if (!space.surface)
            return;
        space.surface->lock.lock();
        if (space.seenChanges == place.changes.load())
            break;
        space.surface->lock.unlock();
    }
    surface = space.surface.get();
    pixels = surface->pixels;
    width = surface->width;
    height = surface->height;
    stride = surface->stride;
    shift = space.origin;
}

Canvas::~Canvas()
{
    if (surface)
        surface->lock.unlock();
}

void Canvas::touch(const PelRect& rectangle)
{
    if (!surface || isEmpty(rectangle))
        return;
    constexpr int mostBoxes = 32;
    pixman_region32_t* damage = &surface->damage;
    pixman_box32_t box = {rectangle.left, rectangle.bottom, rectangle.right, rectangle.top};
    if (pixman_region32_contains_rectangle(damage, &box) == PIXMAN_REGION_IN)
        return;
    pixman_region32_union_rect(damage, damage, box.x1, box.y1,
                               static_cast<unsigned>(box.x2 - box.x1),
                               static_cast<unsigned>(box.y2 - box.y1));
    // Past 32 boxes the damage becomes its bounding box, which reports more than was drawn but
    // keeps the region small. The extents are copied first, as they belong to the region being
    // reset.
    if (pixman_region32_n_rects(damage) > mostBoxes) {
        pixman_box32_t whole = *pixman_region32_extents(damage);
        pixman_region32_reset(damage, &whole);
    }
}

void Canvas::paint(std::span<const PelRect> pels, const Brush& brush)
{
    constexpr size_t fewPieces = 4;
    PelRect touched{};
    for (const PelRect& place : rectangles) {
        const PelRect clip = moved(place, {-shift.x, -shift.y});
        for (const PelRect& piece : pels) {
            const PelRect r = intersect(piece, clip);
            if (isEmpty(r))
                continue;
            // Rows lie in memory from the top down, so each step up in y goes back by one stride.
            uint32_t* row = at(r.left + shift.x, r.bottom + shift.y);
            for (int32_t y = r.bottom; y < r.top; ++y, row -= stride)
                brush.paint(row, r.left, y, r.right - r.left);
            if (!surface)
                continue;
            // Up to 4 pieces are reported one by one; of more, one bounding box is reported after
            // the loops.
            if (pels.size() <= fewPieces)
                touch(moved(r, shift));
            else
                touched = unite(touched, r);
        }
    }
    touch(moved(touched, shift));
}

int32_t measure(Space& space, std::span<const PelRect> pels)
{
    Attributes& attributes = space.attributes;
    if (attributes.boundary)
        for (const PelRect& r : pels)
            attributes.bounds = unite(attributes.bounds, r);
    if (!attributes.correlate)
        return DRAW_OK;
    PelRect aperture = apertureOf(space);
    bool hit = std::any_of(pels.begin(), pels.end(),
                           [&](const PelRect& r) { return !isEmpty(intersect(r, aperture)); });
    return hit ? DRAW_HIT : DRAW_OK;
}

PelRect viewOf(Space& space)
{
    if (space.attributes.boundary)
        return widestView;

    PelRect view{};
    if (space.attributes.display) {
        Canvas canvas(space);
        for (const PelRect& r : canvas.clip())
            view = unite(view, r);
        view = moved(view, {-canvas.origin().x, -canvas.origin().y});
    }
    return space.attributes.correlate ? unite(view, apertureOf(space)) : view;
}

int32_t draw(Space& space, std::span<const PelRect> pels, const Brush& brush, Overlap overlap)
{
    int32_t answer = space.isMeasuring() ? measure(space, pels) : DRAW_OK;
    if (!space.attributes.display || brush.leavesAlone())
        return answer;
    // Overlapping rectangles are merged into disjoint ones when painting a pel twice would show.
    if (overlap == Overlap::possible && pels.size() > 1 && !brush.repeatable()) {
        Area each(pels);
        Canvas(space).paint(each.rectangles(), brush);
    } else
        Canvas(space).paint(pels, brush);
    return answer;
}

}
