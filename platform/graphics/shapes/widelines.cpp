// Lines of any width: each straight piece, join and end is a small shape turning the same way, so
// that filling them together gives their union.
#include "platform/graphics/pels/area.h"
#include "platform/graphics/pels/brush.h"
#include "platform/graphics/shapes/filling.h"
#include "platform/graphics/spaces.h"
#include "platform/graphics/spaces/softlines.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace graphics {
namespace {

Vector pelsOf(Spot spot)
{
    return {spot.x / double(SPOTS_PER_PEL), spot.y / double(SPOTS_PER_PEL)};
}
double cross(Vector a, Vector b) { return a.x * b.y - a.y * b.x; }
double dot(Vector a, Vector b) { return a.x * b.x + a.y * b.y; }
double length(Vector a) { return std::hypot(a.x, a.y); }

using Points = std::vector<Vector>;

class Widener
{
public:
    Widener(const WidePen& pen, const PelRect& view, Pels& pels)
        : pen(pen), half(pen.softEdges ? (pen.width - 1) / 2 : pen.width / 2),
          nudge(pen.softEdges && std::lround(pen.width) % 2 == 0 ? SPOTS_PER_PEL / 2 : 1),
          view(view), pels(pels)
    {}

    // A line that comes back to its start has a corner there in place of ends. Curves end between
    // the pels where lines begin.
    void widen(Points points)
    {
        if (!isNearView(points))
            return;
        points.erase(std::unique(points.begin(), points.end(),
                                 [](Vector a, Vector b) { return length(a - b) < 1e-9; }),
                     points.end());
        bool closed = points.size() > 2 && length(points.front() - points.back()) < 1;
        if (closed) {
            points.front() = points.back();
            points.pop_back();
        }
        if (points.size() < 2) {
            point(points[0]);
            return;
        }
        closed = closed && points.size() > 2;

        const size_t count = points.size(), pieces = closed ? count : count - 1;
        for (size_t i = 0; i < pieces; ++i)
            piece(points[i], points[(i + 1) % count]);
        for (size_t i = closed ? 0 : 1; i < pieces; ++i)
            join(points[(i + count - 1) % count], points[i], points[(i + 1) % count]);
        if (!closed) {
            end(points[1], points[0]);
            end(points[count - 2], points[count - 1]);
        }
    }

    // How far along a straight way the view comes near, and goes again.
    std::pair<double, double> stretchNearView(Vector from, Vector way) const
    {
        const double reach = reachOf(pen), whole = length(way);
        double begin = 0, end = 1;
        const auto keepInside = [&](double start, double along, double low, double high) {
            const double one = (low - reach - start) / along,
                         other = (high + reach - start) / along;
            begin = std::max(begin, std::min(one, other));
            end = std::min(end, std::max(one, other));
        };
        if (way.x != 0)
            keepInside(from.x, way.x, view.left, view.right);
        if (way.y != 0)
            keepInside(from.y, way.y, view.bottom, view.top);
        return begin < end ? std::pair(begin * whole, end * whole) : std::pair(whole, whole);
    }

    void fill()
    {
        addInside(shape, true, Border::outside, view, pels);
        shape.clear();
        if (pen.softEdges)
            pen.softEdges->add(rim, false, pels);
        rim.clear();
    }

private:
    // Rows that many edges cross take long: never more than a few shapes are filled together.
    void fillWhenMany()
    {
        constexpr size_t many = 16;
        if (shape.figureCount() >= many)
            fill();
    }
    bool isNearView(const Points& points) const
    {
        const auto [left, right] = std::minmax_element(
            points.begin(), points.end(), [](Vector a, Vector b) { return a.x < b.x; });
        const auto [bottom, top] = std::minmax_element(
            points.begin(), points.end(), [](Vector a, Vector b) { return a.y < b.y; });
        const double reach = reachOf(pen);
        return left->x - reach < view.right && right->x + reach > view.left &&
               bottom->y - reach < view.top && top->y + reach > view.bottom;
    }

    void polygon(std::initializer_list<Vector> corners)
    {
        Points points = corners;
        double area = 0;
        for (size_t i = 0; i < points.size(); ++i)
            area += cross(points[i], points[(i + 1) % points.size()]);
        if (area < 0)
            std::reverse(points.begin(), points.end());
        shape.interrupt();
        for (Vector point : points)
            add(point, shape);
        shape.close();
        fillWhenMany();
    }

    // The part of a shape's outline that may be that of the whole line.
    void edge(std::initializer_list<Vector> points)
    {
        if (!pen.softEdges)
            return;
        rim.interrupt();
        for (Vector point : points)
            add(point, rim);
    }

    // Edges that run exactly between two pels are moved a little, so that one of them is taken and
    // not both.
    void add(Vector point, Outline& outline)
    {
        Spot spot = spotAt(point);
        Spot moved = {spot.x - nudge, spot.y - nudge};
        outline.isOpen() ? outline.lineTo(moved) : outline.moveTo(moved);
    }

    // To the left of the way from one point to the other.
    Vector side(Vector from, Vector to) const
    {
        Vector way = to - from;
        return Vector{-way.y, way.x} * (half / length(way));
    }

    void piece(Vector from, Vector to)
    {
        Vector out = side(from, to);
        polygon({from + out, from - out, to - out, to + out});
        edge({from + out, to + out});
        edge({from - out, to - out});
    }

    void disc(Vector center)
    {
        const double moved = double(nudge) / SPOTS_PER_PEL;
        center = center - Vector{moved, moved};
        shape.ellipse(center, {half, 0}, {0, half});
        if (pen.softEdges)
            rim.ellipse(center, {half, 0}, {0, half});
        fillWhenMany();
    }

    // A single point is a short line to the right.
    void point(Vector at)
    {
        Vector next = at + Vector{1.0 / SPOTS_PER_PEL, 0};
        piece(at, next);
        end(next, at);
        end(at, next);
    }

    // Flat ends still hold the whole last pel.
    void end(Vector from, Vector at)
    {
        if (pen.end == END_ROUND) {
            disc(at);
            return;
        }
        const double lastPel = pen.softEdges ? 0 : 0.5;
        Vector out = side(from, at);
        Vector ahead = Vector{out.y, -out.x} * ((pen.end == END_SQUARE ? half : lastPel) / half);
        polygon({at + out, at - out, at - out + ahead, at + out + ahead});
        edge({at + out, at + out + ahead, at - out + ahead, at - out});
    }

    void join(Vector before, Vector at, Vector after)
    {
        Vector in = side(before, at), out = side(at, after);
        double turn = cross(in, out), cosine = dot(in, out) / (half * half);
        constexpr double nearlyStraight = 0.97; // as between the pieces of a curve
        if (pen.join == JOIN_ROUND && cosine < nearlyStraight) {
            disc(at);
            return;
        }
        if (turn > 0) { // the gap is on the right
            in = in * -1;
            out = out * -1;
        }
        // The tip lies where the outer edges meet. Sharp corners would reach too far.
        bool hasTip = pen.join == JOIN_MITRE && 2 / (1 + cosine) < longestTip * longestTip;
        const Vector tip =
            hasTip && std::abs(turn) > 1e-9 ? at + (in + out) * (1 / (1 + cosine)) : at + out;
        polygon({at, at + in, tip, at + out});
        constexpr double covered = 0.25; // by the ends of the pieces' edges
        if (length(in - out) > covered)
            edge({at + in, tip, at + out});
    }

    const WidePen& pen;
    const double half;
    const int32_t nudge; // in parts of a pel
    const PelRect view;
    Pels& pels;
    Outline shape, rim;
};

Points pointsOf(const Outline::Figure& figure)
{
    Points points;
    for (Spot spot : figure.spots)
        points.push_back(pelsOf(spot));
    if (figure.closed)
        points.push_back(points[0]);
    return points;
}

// Dashes are as many times longer than those of thin lines as the line is wider. Where nobody sees
// them, many are left out at once.
void widenDashes(Widener& widener, const Points& points, std::span<const uint8_t> dashes,
                 double unit)
{
    const double period = std::accumulate(dashes.begin(), dashes.end(), 0) * unit;
    size_t dash = 0;
    double left = dashes[0] * unit;
    Points drawn = {points[0]};
    for (size_t i = 1; i < points.size(); ++i) {
        Vector from = points[i - 1];
        const Vector way = points[i] - from;
        const double whole = length(way);
        const auto [near, far] = widener.stretchNearView(from, way);
        double done = 0;
        const auto skipTo = [&](double place) {
            const double periods = std::floor((place - done) / period);
            if (periods < 1)
                return;
            if (dash % 2 == 0)
                widener.widen(drawn);
            done += periods * period;
            drawn = {from + way * (done / whole)};
        };
        skipTo(near);
        for (; whole - done > left; left = dashes[dash] * unit) {
            done += left;
            drawn.push_back(from + way * (done / whole));
            if (dash % 2 == 0)
                widener.widen(drawn);
            drawn = {drawn.back()};
            dash = (dash + 1) % dashes.size();
            if (done > far)
                skipTo(whole);
        }
        left -= whole - done;
        drawn.push_back(points[i]);
    }
    if (dash % 2 == 0)
        widener.widen(drawn);
}

// Takes away those that a thin line of the alternating type leaves out.
void keepEveryOther(Pels& pels, const PelRect& view)
{
    const std::vector<PelRect> whole(pels.all().begin(), pels.all().end());
    pels.begin(view);
    for (const PelRect& r : whole)
        for (int32_t y = r.bottom; y < r.top; ++y)
            for (int32_t x = r.left + isHalftonePel(r.left, y); x < r.right; x += 2)
                pels.add({x, y, x + 1, y + 1});
}

}

void addWideLines(const Outline& outline, const WidePen& pen, const PelRect& view, Pels& pels)
{
    if (pen.type == LINE_INVISIBLE)
        return;
    Widener widener(pen, view, pels);
    std::span<const uint8_t> dashes = dashesOf(pen.type);
    for (size_t i = 0; i < outline.figureCount(); ++i) {
        Outline::Figure figure = outline.figure(i);
        Points points = pointsOf(figure);
        if (dashes.empty())
            widener.widen(std::move(points));
        else
            widenDashes(widener, points, dashes, pen.width);
    }
    widener.fill();
    if (pen.type == LINE_ALTERNATE)
        keepEveryOther(pels, view);
}

}
