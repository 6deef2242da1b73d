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
    // Steps along the longer side and rounds the other: one pel per step, none left out.
    void follow(Spot from, Spot to)
    {
        bool steep = std::abs(int64_t{to.y} - from.y) > std::abs(int64_t{to.x} - from.x);
        if (steep) {
            std::swap(from.x, from.y);
            std::swap(to.x, to.y);
        }
        const int64_t dx = int64_t{to.x} - from.x, dy = int64_t{to.y} - from.y;
        if (dx == 0)
            return;

        const int step = dx > 0 ? 1 : -1;
        int64_t x = dx > 0 ? ceilDivide(from.x, SPOTS_PER_PEL) : floorDivide(from.x, SPOTS_PER_PEL);
        int64_t last = dx > 0 ? floorDivide(to.x, SPOTS_PER_PEL) : ceilDivide(to.x, SPOTS_PER_PEL);
        int64_t count = (last - x) * step + 1;
        if (count <= 0)
            return;

        // Steps before and after the view are only counted.
        int64_t low = steep ? view.bottom : view.left, high = (steep ? view.top : view.right) - 1;
        int64_t before = std::clamp<int64_t>(step > 0 ? low - x : x - high, 0, count);
        int64_t after = std::clamp<int64_t>(step > 0 ? last - high : low - last, 0, count - before);
        if (before > 0) {
            travelled += static_cast<uint32_t>(before - 1);
            jumped = true;
        }
        x += before * step;

        const int64_t divisor = SPOTS_PER_PEL * std::abs(dx), rise = SPOTS_PER_PEL * dy;
        int64_t value = (from.y + SPOTS_PER_PEL / 2) * dx + (x * SPOTS_PER_PEL - from.x) * dy;
        if (dx < 0)
            value = -value;
        int64_t y = floorDivide(value, divisor);
        int64_t rest = value - y * divisor;
        for (int64_t left = count - before - after; left > 0; --left) {
            auto column = static_cast<int32_t>(x), row = static_cast<int32_t>(y);
            visit(steep ? PelPoint{row, column} : PelPoint{column, row});
            x += step;
            rest += rise;
            if (rest >= divisor) {
                rest -= divisor;
                ++y;
            } else if (rest < 0) {
                rest += divisor;
                --y;
            }
        }

        if (after > 0 || before == count) {
            travelled += static_cast<uint32_t>(after);
            here = pelOf(steep ? Spot{to.y, to.x} : to);
            jumped = false;
        }
    }

    void visit(PelPoint pel)
    {
        int32_t dx = pel.x - here.x, dy = pel.y - here.y;
        if (!jumped && dx == 0 && dy == 0)
            return;
        // Where a curve changes from flat to steep, both may leave out the pel between them.
        if (!jumped && (std::abs(dx) > 1 || std::abs(dy) > 1)) {
            ++travelled;
            put({here.x + dx / 2, here.y + dy / 2});
        }
        jumped = false;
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
    uint32_t travelled = 0; // pels from the figure's start
    bool jumped = false;    // the pel before the next one was outside the view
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
