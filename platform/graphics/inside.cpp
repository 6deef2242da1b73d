// The pels whose middles lie inside an outline.
#include "platform/graphics/filling.h"
#include <algorithm>
#include <cstdlib>

namespace graphics {
namespace {

constexpr int fineBits = 24; // for places along a row
constexpr int64_t finePel = int64_t{1} << fineBits;

struct Edge
{
    int32_t row, endRow; // the rows whose middles it crosses
    int64_t x, slope;    // at the present row and from row to row, in fine parts of a pel
    int direction;
    bool isSteep;

    int32_t firstInside() const { return static_cast<int32_t>((x + finePel - 1) >> fineBits); }
    int32_t lastInside() const { return static_cast<int32_t>(x >> fineBits); }
    // As a thin line rounds: up from the half, which the steps may miss by a little.
    int32_t onLine() const
    {
        constexpr int64_t little = finePel >> 12;
        return static_cast<int32_t>((x + finePel / 2 + little) >> fineBits);
    }
};

int32_t rowFrom(int32_t y) { return (y + SPOTS_PER_PEL - 1) >> 8; }

class Edges
{
public:
    Edges(const Outline& outline, const PelRect& view)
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
        int32_t row = std::max(rowFrom(from.y), view.bottom);
        int32_t endRow = std::min(rowFrom(to.y), view.top);
        if (row >= endRow)
            return;
        constexpr int64_t fineParts = finePel / SPOTS_PER_PEL;
        const int64_t dx = int64_t{to.x} - from.x, dy = int64_t{to.y} - from.y;
        const double below = double(row) * SPOTS_PER_PEL - from.y;
        const double start = from.x + below * double(dx) / double(dy);
        const auto x = static_cast<int64_t>(start * fineParts);
        const int64_t slope = dx * fineParts * SPOTS_PER_PEL / dy;
        waiting.push_back({row, endRow, x, slope, direction, dy > std::abs(dx)});
    }

    std::vector<Edge> waiting; // the highest first
    std::vector<Edge> active;
    int32_t nextChange = INT32_MIN;
};

}

void addInside(const Outline& outline, bool winding, Border border, const PelRect& view, Pels& pels)
{
    Edges edges(outline, view);
    for (int32_t row = edges.nextRow(view.bottom); !edges.done(); row = edges.nextRow(row + 1)) {
        int turns = 0;
        int32_t left = 0;
        for (const Edge& edge : edges.at(row)) {
            const bool wasInside = winding ? turns != 0 : turns & 1;
            turns += edge.direction;
            const bool isInside = winding ? turns != 0 : turns & 1;
            if (wasInside == isInside)
                continue;
            const bool takesEdge = border == Border::steep && edge.isSteep;
            if (isInside) {
                left = std::max(takesEdge ? edge.onLine() : edge.firstInside(), view.left);
                continue;
            }
            const int32_t last = takesEdge ? edge.onLine() : edge.lastInside();
            const int32_t right = std::min(last + 1, view.right);
            if (left < right)
                pels.push_back({left, row, right, row + 1});
        }
        edges.step();
    }
}

void addArea(const Outline& outline, bool winding, const PelRect& view, Pels& pels)
{
    addInside(outline, winding, Border::steep, view, pels);
    addFlatEdges(outline, view, pels);
}

}
