// The pels whose middles lie inside an outline.
#include "platform/graphics/outline.h"
#include <algorithm>
#include <cmath>

namespace graphics {
namespace {

struct Edge
{
    int32_t row, endRow; // the rows whose middles it crosses
    double x, slope;     // in pels, at the present row and from row to row
    int direction;
};

int32_t rowFrom(int32_t y) { return static_cast<int32_t>(std::ceil(double(y) / SPOTS_PER_PEL)); }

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

    // The edges that cross the row, from left to right.
    const std::vector<Edge>& at(int32_t row)
    {
        std::erase_if(active, [row](const Edge& edge) { return edge.endRow <= row; });
        for (Edge& edge : active)
            edge.x += edge.slope;
        for (; !waiting.empty() && waiting.back().row <= row; waiting.pop_back())
            active.push_back(waiting.back());
        // Nearly sorted from the row before.
        for (size_t i = 1; i < active.size(); ++i)
            for (size_t k = i; k > 0 && active[k].x < active[k - 1].x; --k)
                std::swap(active[k], active[k - 1]);
        return active;
    }

private:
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
        double slope = (double(to.x) - from.x) / (double(to.y) - from.y);
        double x = from.x / double(SPOTS_PER_PEL) + (row - from.y / double(SPOTS_PER_PEL)) * slope;
        waiting.push_back({row, endRow, x, slope, direction});
    }

    std::vector<Edge> waiting; // the highest first
    std::vector<Edge> active;
};

}

void addInside(const Outline& outline, bool winding, const PelRect& view, Pels& pels)
{
    Edges edges(outline, view);
    for (int32_t row = edges.nextRow(view.bottom); !edges.done(); row = edges.nextRow(row + 1)) {
        int turns = 0;
        double from = 0;
        for (const Edge& edge : edges.at(row)) {
            bool wasInside = winding ? turns != 0 : turns & 1;
            turns += edge.direction;
            bool isInside = winding ? turns != 0 : turns & 1;
            if (!wasInside && isInside)
                from = edge.x;
            if (wasInside == isInside || isInside)
                continue;
            auto left = std::max(static_cast<int32_t>(std::ceil(from)), view.left);
            auto right = std::min(static_cast<int32_t>(std::floor(edge.x)) + 1, view.right);
            if (left < right)
                pels.push_back({left, row, right, row + 1});
        }
    }
}

}
