// The pels that a space draws on, held while one drawing call lasts.
#pragma once
#include "platform/graphics/spaces/space.h"

namespace graphics {

// All places are the space's own.
class Canvas
{
public:
    explicit Canvas(Space& space);
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    // Calls use(part) for each part of the boxes where drawing lands. Those of a box are disjoint.
    template <class Use>
    void within(std::span<const PelRect> boxes, const Use& use) const
    {
        constexpr size_t few = 4; // are sooner looked at than searched
        if (rectangles.size() > few) {
            for (const PelRect& box : boxes)
                onParts(rectangles, box, use);
            return;
        }
        for (const PelRect& place : rectangles)
            for (const PelRect& box : boxes)
                if (const PelRect part = intersect(box, place); !isEmpty(part))
                    use(part);
    }
    template <class Use>
    void within(const PelRect& box, const Use& use) const
    {
        within(std::span(&box, 1), use);
    }
    const PelRect& clipBounds() const { return reach; }
    // All pels there are, also outside the clip.
    const PelRect& bounds() const { return all; }
    // One of these pels; those to its right follow.
    uint32_t* at(int32_t x, int32_t y) const
    {
        return pixels + ptrdiff_t{all.top - 1 - y} * stride + (x - all.left);
    }

    void paint(std::span<const PelRect> pels, const Brush& brush);
    // Tells the window system what was drawn.
    void touch(const PelRect& rectangle);

private:
    void hold(Space& space);

    std::unique_lock<std::mutex> lock; // of a window's surface
    pixman_region32_t* damage = nullptr;
    uint32_t* pixels = nullptr; // of the upper left pel
    int32_t stride = 0;
    PelRect all{}, reach{};
    std::span<const PelRect> rectangles;
};

// Calls use(canvas) for the space's canvas, or for one after the other where it has several.
template <class Use>
void onEachCanvas(Space& space, Use use)
{
    if (!space.place || space.place->parts.empty()) {
        Canvas canvas(space);
        use(canvas);
        return;
    }
    const std::shared_ptr<WindowPlace> whole = space.place;
    for (const std::shared_ptr<WindowPlace>& part : whole->parts) {
        space.turnTo(part);
        Canvas canvas(space);
        use(canvas);
    }
    space.turnTo(whole);
}

// Wide enough for any drawing that is measured or made a region, and little enough to work out.
inline constexpr PelRect widestView = {-(1 << 16), -(1 << 16), 1 << 16, 1 << 16};

// What a drawing call can affect with the space's present controls; the rest of a shape need not be
// worked out.
PelRect viewOf(Space& space);

// The one way to draw: paints the pels, each once, widens the boundary and looks for a hit, as the
// space's controls say.
int32_t draw(Space& space, Pels& pels, const Brush& brush);
int32_t draw(Space& space, std::span<const PelRect> disjoint, const Brush& brush);
// The measuring half of it, for what is painted otherwise but covers these rectangles.
int32_t measure(Space& space, std::span<const PelRect> pels);

}
