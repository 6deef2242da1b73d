/*
 * Gathers shapes as figures of straight pieces. The spots of all figures stand in one list, and a
 * figure reaches from its start to the start of the next. The open flag tells arcTo whether to go
 * on from the last spot or to begin a figure; closing, interrupting and clearing drop it. Closing
 * needs an earlier moveTo. The dashes of thin lines are worked out apart from this.
 */
#include "platform/graphics/pels/outline.h"
#include "platform/graphics/spaces.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

namespace graphics {

Spot spotAt(Vector pels)
{
    constexpr double farthest = 1 << 22;
    const auto spot = [=](double value) {
        // What is not a number fails the comparison and lands on the lower bound. The bound times
        // 256 is 2^30, which fits 32 bits. Rounding is the same on both sides of zero: 0.01
        // becomes 3 and -0.01 becomes -3.
        const double within = value >= -farthest ? std::min(value, farthest) : -farthest;
        return static_cast<int32_t>(within * SPOTS_PER_PEL + (within < 0 ? -0.5 : 0.5));
    };
    return {spot(pels.x), spot(pels.y)};
}

void Outline::moveTo(Spot spot)
{
    starts.push_back({spots.size(), false});
    spots.push_back(spot);
    open = true;
}

void Outline::close()
{
    starts.back().closed = true;
    open = false;
}

void Outline::clear()
{
    spots.clear();
    starts.clear();
    open = false;
}

Outline::Figure Outline::figure(size_t index) const
{
    size_t first = starts[index].spot;
    size_t end = index + 1 < starts.size() ? starts[index + 1].spot : spots.size();
    // The span looks into the list itself and is good only until the outline changes.
    return {std::span(spots).subspan(first, end - first), starts[index].closed};
}

PelRect Outline::box(double reach) const
{
    if (spots.empty())
        return {};
    constexpr double farthest = 1 << 29;
    const int32_t margin = static_cast<int32_t>(std::min(reach, farthest)) + 1;
    Spot low = spots[0], high = low;
    for (const Spot spot : spots) {
        low = {std::min(low.x, spot.x), std::min(low.y, spot.y)};
        high = {std::max(high.x, spot.x), std::max(high.y, spot.y)};
    }
    // The shift rounds down below zero too: spot -1 belongs to pel -1. At the top, one of the two
    // makes up for that rounding and one for the edge being exclusive.
    return {(low.x >> SPOT_BITS) - margin, (low.y >> SPOT_BITS) - margin,
            (high.x >> SPOT_BITS) + margin + 2, (high.y >> SPOT_BITS) + margin + 2};
}

// Pieces are so short that they stay within a small part of a pel from the curve. A multiple of
// eight to each turn keeps ellipses symmetrical.
static int piecesOf(double radius, double sweep)
{
    constexpr double deviation = 1.0 / 16, mostPieces = 4096;
    // A chord over the angle t strays about r t² / 8 from its arc, solved here for t. Radius 100
    // gives 0.0707, so 12 pieces to an eighth and 96 to the turn.
    const double longest = radius > 1 ? 2 * std::sqrt(2 * deviation / radius) : 1;
    const double perTurn = 8 * std::ceil(std::numbers::pi / 4 / longest);
    constexpr double inexactness = 1e-6; // else rounding up may make one piece too many
    const double pieces =
        std::ceil(perTurn * std::abs(sweep) / (2 * std::numbers::pi) - inexactness);
    return static_cast<int>(std::clamp(pieces, 1.0, mostPieces));
}

void Outline::arcTo(Vector center, Vector cosine, Vector sine, double start, double sweep)
{
    const double radius = std::max(std::hypot(cosine.x, cosine.y), std::hypot(sine.x, sine.y));
    const int count = piecesOf(radius, sweep);
    // Each point follows from the one before by the same small turn.
    const Vector turn = {std::cos(sweep / count), std::sin(sweep / count)};
    Vector at = {std::cos(start), std::sin(start)};
    // One round more than there are pieces, since both ends are points. In an open figure the
    // first is joined to the last spot, or left out where they are equal.
    for (int i = 0; i <= count; ++i) {
        const Spot spot = spotAt(center + cosine * at.x + sine * at.y);
        if (!open)
            moveTo(spot);
        else if (spot != spots.back())
            lineTo(spot);
        at = {at.x * turn.x - at.y * turn.y, at.x * turn.y + at.y * turn.x};
    }
}

void Outline::ellipse(Vector center, Vector cosine, Vector sine)
{
    interrupt();
    arcTo(center, cosine, sine, 0, 2 * std::numbers::pi);
    close();
}

std::span<const uint8_t> dashesOf(int32_t lineType)
{
    static constexpr uint8_t dot[] = {1, 2}, shortDash[] = {4, 3}, dashDot[] = {7, 3, 1, 3},
                             doubleDot[] = {1, 2, 1, 5}, longDash[] = {10, 4},
                             dashDoubleDot[] = {7, 3, 1, 3, 1, 3};
    switch (lineType) {
    case LINE_DOT:
        return dot;
    case LINE_SHORT_DASH:
        return shortDash;
    case LINE_DASH_DOT:
        return dashDot;
    case LINE_DOUBLE_DOT:
        return doubleDot;
    case LINE_LONG_DASH:
        return longDash;
    case LINE_DASH_DOUBLE_DOT:
        return dashDoubleDot;
    }
    return {};
}

Dashes::Dashes(int32_t lineType)
    : lengths(dashesOf(lineType)), period(std::accumulate(lengths.begin(), lengths.end(), 0u))
{}

bool Dashes::isAt(uint32_t travelled) const
{
    // The period must not be zero, so areNone has to be asked first. With 7, 3, 1, 3 it is 14: 22
    // leaves 8, which is past the dash of 7 and in the gap.
    uint32_t rest = travelled % period;
    size_t dash = 0;
    while (rest >= lengths[dash])
        rest -= lengths[dash++];
    return dash % 2 == 0;
}

}
