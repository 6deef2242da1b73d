// One-pel lines. Both ends belong to a line, a line there and back covers the same pels, and the
// dashes run on through a figure.
#include "platform/graphics/pels/area.h"
#include "platform/graphics/pels/brush.h"
#include "platform/graphics/shapes/filling.h"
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
    PelPoint pelAt(int64_t i) const { return pel(first + i * step, acrossAt(i)); }

    // The first step that lies in the row or column, which is on the way.
    int64_t reaches(int64_t across) const
    {
        return rise > 0 ? ceilDivide(across * divisor - start, rise)
                        : floorDivide(start - (across + 1) * divisor, -rise) + 1;
    }
    int64_t acrossAt(int64_t i) const { return floorDivide(start + i * rise, divisor); }

    // Takes the pels from one step to another in runs that lie in one row or column.
    template <class Use>
    void walk(int64_t begin, int64_t end, Use use) const
    {
        const int64_t value = start + begin * rise;
        int64_t across = floorDivide(value, divisor);
        int64_t rest = value - across * divisor;
        while (begin < end) {
            const int64_t from = begin;
            if (rise == 0)
                begin = end;
            else
                do {
                    ++begin;
                    rest += rise;
                } while (rest >= 0 && rest < divisor && begin < end);
            use(pel(first + from * step, across), pel(first + (begin - 1) * step, across));
            const int up = rest < 0 ? -1 : rest >= divisor;
            across += up;
            rest -= up * divisor;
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
        : dashes(lineType), isSolid(dashes.areNone() && lineType != LINE_ALTERNATE), view(view),
          pels(pels)
    {}

    bool leavesOutInner = false;
    bool takesEndsOnly = false; // of straight pieces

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
        if (leavesOutInner && slope.steep) {
            // One pel in each row that it crosses: all are inside, but for a row it ends on.
            const PelPoint begin = slope.pelAt(0), end = slope.pelAt(slope.count - 1);
            bridge(begin);
            if (std::max(from.y, to.y) % SPOTS_PER_PEL == 0)
                put(from.y > to.y ? begin : end);
            here = end;
            return;
        }
        visit(slope.pelAt(0));
        if (leavesOutInner) {
            followEnds(slope);
            return;
        }
        if (takesEndsOnly) {
            skip(slope, 1, slope.count - 1);
            visit(slope.pelAt(slope.count - 1));
            return;
        }
        const int64_t low = slope.steep ? view.bottom : view.left;
        const int64_t high = slope.steep ? view.top : view.right;
        const int64_t enter = slope.step > 0 ? low - slope.first : slope.first - high + 1;
        const int64_t leave = slope.step > 0 ? high - slope.first : slope.first - low + 1;
        const int64_t begin = std::clamp<int64_t>(enter, 1, slope.count);
        const int64_t end = std::clamp<int64_t>(leave, begin, slope.count);
        skip(slope, 1, begin);
        walk(slope, begin, end);
        if (end < slope.count) {
            skip(slope, end, slope.count - 1);
            visit(slope.pelAt(slope.count - 1));
        }
    }

    // Only what lies in the flat piece's first and last row.
    void followEnds(const Slope& slope)
    {
        const int64_t last = slope.count - 1;
        constexpr int64_t few = 8; // are sooner taken than looked through
        const int64_t firstRow = slope.acrossAt(0), lastRow = slope.acrossAt(last);
        if (last < few || firstRow == lastRow) {
            walk(slope, 1, slope.count);
            return;
        }
        const int64_t end = slope.reaches(firstRow < lastRow ? firstRow + 1 : firstRow - 1);
        const int64_t begin = slope.reaches(lastRow);
        walk(slope, 1, end);
        skip(slope, end, begin);
        walk(slope, begin, slope.count);
    }

    void walk(const Slope& slope, int64_t begin, int64_t end)
    {
        slope.walk(begin, end, [this](PelPoint first, PelPoint last) { visitRun(first, last); });
    }

    void skip(const Slope& slope, int64_t begin, int64_t end)
    {
        if (begin >= end)
            return;
        travelled += static_cast<uint32_t>(end - begin);
        here = slope.pelAt(end - 1);
    }

    // Where a curve changes from flat to steep, both may leave out the pel between them.
    void bridge(PelPoint next)
    {
        if (std::abs(next.x - here.x) <= 1 && std::abs(next.y - here.y) <= 1)
            return;
        ++travelled;
        put(joint);
    }

    void visit(PelPoint pel)
    {
        if (pel.x == here.x && pel.y == here.y)
            return;
        bridge(pel);
        ++travelled;
        put(pel);
        here = pel;
    }

    // Pels in a row or column that follow each other and the present one.
    void visitRun(PelPoint first, PelPoint last)
    {
        if (isSolid) {
            travelled +=
                static_cast<uint32_t>(std::abs(last.x - first.x) + std::abs(last.y - first.y) + 1);
            add({std::min(first.x, last.x), std::min(first.y, last.y),
                 std::max(first.x, last.x) + 1, std::max(first.y, last.y) + 1});
            here = last;
            return;
        }
        const int32_t dx = (last.x > first.x) - (last.x < first.x);
        const int32_t dy = (last.y > first.y) - (last.y < first.y);
        for (PelPoint pel = first; here.x != last.x || here.y != last.y; pel.x += dx, pel.y += dy)
            visit(pel);
    }

    bool isDrawn(PelPoint pel) const
    {
        if (isSolid)
            return true;
        if (dashes.areNone())
            return !isHalftonePel(pel.x, pel.y);
        return dashes.isAt(travelled);
    }

    void put(PelPoint pel)
    {
        if (isDrawn(pel))
            add({pel.x, pel.y, pel.x + 1, pel.y + 1});
    }

    // Grows the present rectangle if it can.
    void add(PelRect r)
    {
        r = intersect(r, view);
        if (isEmpty(r))
            return;
        if (r.bottom == run.bottom && r.top == run.top && r.left == run.right) {
            run.right = r.right;
        } else if (r.bottom == run.bottom && r.top == run.top && r.right == run.left) {
            run.left = r.left;
        } else if (r.left == run.left && r.right == run.right && r.bottom == run.top) {
            run.top = r.top;
        } else if (r.left == run.left && r.right == run.right && r.top == run.bottom) {
            run.bottom = r.bottom;
        } else {
            endRun();
            run = r;
        }
    }

    void endRun()
    {
        if (!isEmpty(run))
            pels.add(run);
        run = {};
    }

    const Dashes dashes;
    const bool isSolid;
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

void addLineEnds(const Outline& outline, const PelRect& view, Pels& pels)
{
    Tracer tracer(LINE_SOLID, view, pels);
    tracer.takesEndsOnly = true;
    for (size_t i = 0; i < outline.figureCount(); ++i)
        tracer.trace(outline.figure(i));
}

void addEdgeEnds(const Outline& outline, const PelRect& view, Pels& pels)
{
    Tracer tracer(LINE_SOLID, view, pels);
    tracer.leavesOutInner = true;
    for (size_t i = 0; i < outline.figureCount(); ++i) {
        const Outline::Figure figure = outline.figure(i);
        tracer.trace({figure.spots, true});
    }
}

}
