// The pels whose middles lie inside an outline.
#include "platform/graphics/pels/area.h"
#include "platform/graphics/shapes/filling.h"
#include <algorithm>
#include <cstdlib>

namespace graphics {
namespace {

constexpr int fineBits = 24; // for places along a row
constexpr int64_t finePel = int64_t{1} << fineBits;

struct Run
{
    int32_t first, last;
};

struct Edge
{
    int32_t row, endRow;     // the rows whose middles it crosses
    int64_t x, slope;        // at the present row and from row to row, in fine parts of a pel
    int64_t toFirst, toLast; // from there to the pels that belong to it
    Run columns;             // all that a flat edge has
    int direction;

    // Halves are rounded as in thin lines, although the steps may have missed them by a little.
    void takeBorder(Border border)
    {
        constexpr int64_t little = finePel >> 12, half = finePel / 2, almostPel = finePel - 1;
        if (border == Border::outside) {
            toFirst = almostPel;
            toLast = 0;
        } else if (std::abs(slope) < finePel) {
            toFirst = toLast = half + little;
        } else if (slope > 0) {
            toFirst = almostPel - slope / 2 - little;
            toLast = slope / 2 - little - 1;
        } else {
            toFirst = slope / 2 + little + finePel;
            toLast = -slope / 2 + little;
        }
    }

    Run run() const
    {
        return {std::max(static_cast<int32_t>((x + toFirst) >> fineBits), columns.first),
                std::min(static_cast<int32_t>((x + toLast) >> fineBits), columns.last)};
    }
};

int32_t rowFrom(int32_t y) { return (y + SPOTS_PER_PEL - 1) >> SPOT_BITS; }

class Edges
{
public:
    Edges(const Outline& outline, Border border, const PelRect& view) : border(border)
    {
        for (size_t i = 0; i < outline.figureCount(); ++i) {
            std::span<const Spot> spots = outline.figure(i).spots;
            for (size_t k = 0; k < spots.size(); ++k)
                add(spots[k], spots[k + 1 < spots.size() ? k + 1 : 0], view);
        }
        std::sort(waiting.begin(), waiting.end(),
                  [](const Edge& a, const Edge& b) { return a.row > b.row; });
    }

    bool done() const { return waiting.empty() && active.empty(); }

    int32_t nextRow(int32_t row) const
    {
        return active.empty() && !waiting.empty() ? std::max(row, waiting.back().row) : row;
    }

    // The edges that cross the row, from left to right. Rows are asked for in rising order.
    std::span<const Edge> at(int32_t row)
    {
        if (row >= nextChange)
            change(row);
        constexpr size_t many = 1000;
        if (active.size() > many)
            sortMany();
        // Nearly sorted from the row before.
        for (size_t i = 1; i < active.size(); ++i)
            for (size_t k = i; k > 0 && active[k].x < active[k - 1].x; --k)
                std::swap(active[k], active[k - 1]);
        return active;
    }
    void step()
    {
        for (Edge& edge : active)
            edge.x += edge.slope;
    }

private:
    // They may cross each other very often.
    [[gnu::noinline]] void sortMany()
    {
        if (!std::ranges::is_sorted(active, {}, &Edge::x))
            std::ranges::stable_sort(active, {}, &Edge::x);
    }

    // Lets edges go that have ended and takes in those that begin.
    void change(int32_t row)
    {
        std::erase_if(active, [row](const Edge& edge) { return edge.endRow <= row; });
        for (; !waiting.empty() && waiting.back().row <= row; waiting.pop_back())
            active.push_back(waiting.back());
        nextChange = waiting.empty() ? INT32_MAX : waiting.back().row;
        for (const Edge& edge : active)
            nextChange = std::min(nextChange, edge.endRow);
    }

    void add(Spot from, Spot to, const PelRect& view)
    {
        int direction = 1;
        if (from.y > to.y) {
            std::swap(from, to);
            direction = -1;
        }
        const int32_t firstRow = rowFrom(from.y);
        const int32_t row = std::max(firstRow, view.bottom);
        int32_t endRow = std::min(rowFrom(to.y), view.top);
        if (row >= endRow)
            return;
        constexpr int64_t fineParts = finePel / SPOTS_PER_PEL;
        const int64_t dx = int64_t{to.x} - from.x, dy = int64_t{to.y} - from.y;
        const double below = double(firstRow) * SPOTS_PER_PEL - from.y;
        const double start = from.x + below * double(dx) / double(dy);
        const int64_t slope = dx * fineParts * SPOTS_PER_PEL / dy;
        // Stepped from the first row, as when all is seen: parts of a drawing fit together.
        const int64_t x = static_cast<int64_t>(start * fineParts) + (row - firstRow) * slope;
        Run columns = {INT32_MIN, INT32_MAX};
        if (dy < std::abs(dx))
            columns = {rowFrom(std::min(from.x, to.x)), std::max(from.x, to.x) >> SPOT_BITS};
        waiting.push_back({row, endRow, x, slope, 0, 0, columns, direction});
        waiting.back().takeBorder(border);
    }

    const Border border;
    std::vector<Edge> waiting; // the highest first
    std::vector<Edge> active;
    int32_t nextChange = INT32_MIN;
};

}

void addInside(const Outline& outline, bool winding, Border border, const PelRect& view, Pels& pels)
{
    Edges edges(outline, border, view);
    for (int32_t row = edges.nextRow(view.bottom); !edges.done(); row = edges.nextRow(row + 1)) {
        int turns = 0;
        PelRect span = {0, row, 0, row + 1};
        for (const Edge& edge : edges.at(row)) {
            const bool wasInside = winding ? turns != 0 : turns & 1;
            turns += edge.direction;
            const bool isInside = winding ? turns != 0 : turns & 1;
            if (!wasInside)
                span.left = INT32_MAX, span.right = INT32_MIN;
            const Run run = edge.run();
            span.left = std::min(span.left, run.first);
            span.right = std::max(span.right, run.last + 1);
            if (isInside)
                continue;
            const PelRect shown = intersect(span, view);
            if (!isEmpty(shown))
                pels.add(shown);
        }
        edges.step();
    }
}

void addArea(const Outline& outline, bool winding, const PelRect& view, Pels& pels)
{
    addInside(outline, winding, Border::inside, view, pels);
    addEdgeEnds(outline, view, pels);
}

}
