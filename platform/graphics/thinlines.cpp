// One-pel lines. Both ends belong to a line, a line there and back covers the same pels, and the
// dashes run on through a figure.
#include "platform/graphics/brush.h"
#include "platform/graphics/outline.h"
#include "platform/graphics/spaces.h"
#include <algorithm>
#include <cstdlib>

namespace graphics {
namespace {

int64_t floorDivide(int64_t value, int64_t divisor)
{
    int64_t quotient = value / divisor;
    return quotient * divisor > value ? quotient - 1 : quotient;
}
int64_t ceilDivide(int64_t value, int64_t divisor) { return -floorDivide(-value, divisor); }

PelPoint pelOf(Spot spot)
{
    constexpr int32_t half = SPOTS_PER_PEL / 2;
    return {static_cast<int32_t>(floorDivide(spot.x + half, SPOTS_PER_PEL)),
            static_cast<int32_t>(floorDivide(spot.y + half, SPOTS_PER_PEL))};
}

// The pels of a straight piece, one for each step along its longer side.
struct Slope
{
    Slope(Spot from, Spot to)
        : steep(std::abs(int64_t{to.y} - from.y) > std::abs(int64_t{to.x} - from.x))
    {
        if (steep) {
            std::swap(from.x, from.y);
            std::swap(to.x, to.y);
        }
        const int64_t dx = int64_t{to.x} - from.x, dy = int64_t{to.y} - from.y;
        if (dx == 0)
            return;
        step = dx > 0 ? 1 : -1;
        first = dx > 0 ? ceilDivide(from.x, SPOTS_PER_PEL) : floorDivide(from.x, SPOTS_PER_PEL);
        const int64_t last =
            dx > 0 ? floorDivide(to.x, SPOTS_PER_PEL) : ceilDivide(to.x, SPOTS_PER_PEL);
        count = (last - first) * step + 1;

        // The other coordinate is value / divisor, rounded down with half a pel in it.
        divisor = SPOTS_PER_PEL * std::abs(dx);
        rise = SPOTS_PER_PEL * dy;
        start = step * ((from.y + SPOTS_PER_PEL / 2) * dx + (first * SPOTS_PER_PEL - from.x) * dy);
    }

    PelPoint pel(int64_t along, int64_t across) const
    {
        const auto x = static_cast<int32_t>(along), y = static_cast<int32_t>(across);
        return steep ? PelPoint{y, x} : PelPoint{x, y};
    }
    PelPoint pelAt(int64_t i) const
    {
        return pel(first + i * step, floorDivide(start + i * rise, divisor));
    }

    template <class Use>
    void walk(int64_t begin, int64_t end, Use use) const
    {
        const int64_t value = start + begin * rise;
        int64_t along = first + begin * step, across = floorDivide(value, divisor);
        int64_t rest = value - across * divisor;
        for (; begin < end; ++begin) {
            use(pel(along, across));
            along += step;
            rest += rise;
            if (rest >= divisor) {
                rest -= divisor;
                ++across;
            } else if (rest < 0) {
                rest += divisor;
                --across;
            }
        }
    }

    bool steep;
    int step = 0;
    int64_t first = 0, count = 0;

private:
    int64_t start = 0, rise = 0, divisor = 1;
};

class Tracer
{
public:
    Tracer(int32_t lineType, const PelRect& view, Pels& pels)
        : dashes(dashesOf(lineType)), alternate(lineType == LINE_ALTERNATE), view(view), pels(pels)
    {
        for (uint8_t length : dashes)
            period += length;
    }

    void trace(const Outline::Figure& figure)
    {
        std::span<const Spot> spots = figure.spots;
        here = pelOf(spots[0]);
        travelled = 0;
        put(here);
        for (size_t i = 1; i < spots.size(); ++i)
            follow(spots[i - 1], spots[i]);
        if (figure.closed)
            follow(spots.back(), spots[0]);
        visit(pelOf(figure.closed ? spots[0] : spots.back()));
        endRun();
    }

private:
    // Steps along the longer side and rounds the other: one pel per step, none left out. Only the
    // first step, the last one and those inside the view are really taken.
    void follow(Spot from, Spot to)
    {
        const Slope slope(from, to);
        if (slope.count <= 0)
            return;
        joint = pelOf(from);
        visit(slope.pelAt(0));

        const int64_t low = slope.steep ? view.bottom : view.left;
        const int64_t high = slope.steep ? view.top : view.right;
        const int64_t enter = slope.step > 0 ? low - slope.first : slope.first - high + 1;
        const int64_t leave = slope.step > 0 ? high - slope.first : slope.first - low + 1;
        const int64_t begin = std::clamp<int64_t>(enter, 1, slope.count);
        const int64_t end = std::clamp<int64_t>(leave, begin, slope.count);
        skip(slope, 1, begin);
        slope.walk(begin, end, [this](PelPoint pel) { visit(pel); });
        if (end < slope.count) {
            skip(slope, end, slope.count - 1);
            visit(slope.pelAt(slope.count - 1));
        }
    }

    void skip(const Slope& slope, int64_t begin, int64_t end)
    {
        if (begin >= end)
            return;
        travelled += static_cast<uint32_t>(end - begin);
        here = slope.pelAt(end - 1);
    }

    void visit(PelPoint pel)
    {
        const int32_t dx = pel.x - here.x, dy = pel.y - here.y;
        if (dx == 0 && dy == 0)
            return;
        // Where a curve changes from flat to steep, both may leave out the pel between them.
        if (std::abs(dx) > 1 || std::abs(dy) > 1) {
            ++travelled;
            put(joint);
        }
        ++travelled;
        put(pel);
        here = pel;
    }

    bool isDrawn(PelPoint pel) const
    {
        if (alternate)
            return !isHalftonePel(pel.x, pel.y);
        if (dashes.empty())
            return true;
        uint32_t rest = travelled % period;
        size_t dash = 0;
        while (rest >= dashes[dash])
            rest -= dashes[dash++];
        return dash % 2 == 0;
    }

    void put(PelPoint pel)
    {
        if (pel.x < view.left || pel.x >= view.right || pel.y < view.bottom || pel.y >= view.top ||
            !isDrawn(pel))
            return;
        if (lengthenRun(pel))
            return;
        endRun();
        run = {pel.x, pel.y, pel.x + 1, pel.y + 1};
    }

    bool lengthenRun(PelPoint pel)
    {
        if (pel.y == run.bottom && run.top == run.bottom + 1) {
            if (pel.x == run.right)
                return ++run.right, true;
            if (pel.x == run.left - 1)
                return --run.left, true;
        }
        if (pel.x == run.left && run.right == run.left + 1) {
            if (pel.y == run.top)
                return ++run.top, true;
            if (pel.y == run.bottom - 1)
                return --run.bottom, true;
        }
        return false;
    }

    void endRun()
    {
        if (run.left < run.right)
            pels.push_back(run);
        run = {};
    }

    std::span<const uint8_t> dashes;
    uint32_t period = 0;
    bool alternate;
    const PelRect view;
    Pels& pels;

    PelPoint here{};
    PelPoint joint{};       // where the present piece begins
    uint32_t travelled = 0; // pels from the figure's start
    PelRect run{};
};

}

void addThinLines(const Outline& outline, int32_t lineType, const PelRect& view, Pels& pels)
{
    if (lineType == LINE_INVISIBLE)
        return;
    Tracer tracer(lineType, view, pels);
    for (size_t i = 0; i < outline.figureCount(); ++i)
        tracer.trace(outline.figure(i));
}

}
