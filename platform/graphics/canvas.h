// The pels that a space draws on, held while one drawing call lasts.
#pragma once
#include "platform/graphics/space.h"

namespace graphics {

class Canvas
{
public:
    explicit Canvas(Space& space);
    ~Canvas();
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    // Where drawing lands, as disjoint rectangles in the space's pels shifted by the origin. No
    // rectangle when there is nothing to draw on.
    std::span<const PelRect> clip() const { return rectangles; }
    PelPoint origin() const { return shift; }
    // The pel at a place inside the clip; those to its right follow.
    uint32_t* at(int32_t x, int32_t y) const
    {
        return pixels + static_cast<ptrdiff_t>(height - 1 - y) * stride + x;
    }
    // All pels there are, also outside the clip.
    PelRect bounds() const { return {0, 0, width, height}; }
    bool isWindow() const { return surface != nullptr; }

    void paint(std::span<const PelRect> pels, const Brush& brush);
    // Tells the window system what was drawn, in the canvas's own pels.
    void touch(const PelRect& rectangle);

private:
    void hold(Space& space);

    Surface* surface = nullptr; // locked
    uint32_t* pixels = nullptr;
    int32_t width = 0, height = 0, stride = 0;
    PelPoint shift{};
    std::span<const PelRect> rectangles;
};

// Wide enough for any drawing that is measured or made a region, and little enough to work out.
inline constexpr PelRect widestView = {-(1 << 18), -(1 << 18), 1 << 18, 1 << 18};

// What a drawing call can affect with the space's present controls; the rest of a shape need not be
// worked out.
PelRect viewOf(Space& space);

enum class Overlap { none, possible };
// The one way to draw: paints the pels, each once, widens the boundary and looks for a hit, as the
// space's controls say.
int32_t draw(Space& space, std::span<const PelRect> pels, const Brush& brush, Overlap overlap);
// The measuring half of it, for what is painted otherwise but covers these rectangles.
int32_t measure(Space& space, std::span<const PelRect> pels);

}
