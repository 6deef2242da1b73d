/*
 * Draws thin lines with soft edges by collecting how much of each pel they cover and blending the
 * brush in by that amount. The order is begin() with the box to work in, add() for outlines,
 * paint(), then clear(), which must come before the next begin(). Sloping and dashed lines go
 * through follow() into the coverage; points and solid level or upright lines are handed back as
 * plain rectangles for the caller to draw.
 */
#include "platform/graphics/spaces/softlines.h"
#include "platform/graphics/spaces/canvas.h"
#include <algorithm>
#include <cmath>

namespace graphics {
namespace {

constexpr int32_t partBits = 16, wholePel = 1 << partBits;
constexpr uint8_t halfShade = 0x7F;

// Rounds to the nearest pel, as pel middles lie on whole multiples of SPOTS_PER_PEL.
int32_t pelOf(int32_t spot) { return (spot + SPOTS_PER_PEL / 2) >> SPOT_BITS; }

}

// Where lines meet, the one that covers more of a pel counts.
inline void SoftLines::cover(int32_t x, int32_t y, int32_t part)
{
    // As unsigned numbers, places left of or below the box become huge, so one comparison tests
    // both sides.
    const auto column = static_cast<uint32_t>(x - box.left),
               row = static_cast<uint32_t>(y - box.bottom);
    const auto width = static_cast<uint32_t>(box.right - box.left);
    // Turns 1 to 65536 parts into 0 to 255: a full pel gives 255, half of one (32768) gives 127,
    // and 256 or less gives 0 and is dropped. The part must be above 0.
    const auto shade = static_cast<uint8_t>((part - 1) >> (partBits - 8));
    if (column >= width || row >= static_cast<uint32_t>(box.top - box.bottom) || !shade)
        return;
    const uint32_t index = row * width + column;
    // A shade of zero means that the pel isn't listed yet, so each pel enters the list once and is
    // blended once.
    if (!coverage[index])
        covered.push_back({x, y, index});
    coverage[index] = std::max(coverage[index], shade);
}

// Step by step along the longer side; the line is as wide across it as its slope asks for.
void SoftLines::follow(Spot from, Spot to, const Dashes& dashes)
{
    const bool isSteep = std::abs(int64_t{to.y} - from.y) > std::abs(int64_t{to.x} - from.x);
    if (isSteep) {
        std::swap(from.x, from.y);
        std::swap(to.x, to.y);
    }
    // Taken before the ends are put in rising order, so that dashes are still counted from where
    // the line was begun.
    const int32_t begin = pelOf(from.x), steps = std::abs(pelOf(to.x) - begin);
    if (from.x > to.x)
        std::swap(from, to);
    // The ends differ and x is the longer side, so the divisor isn't zero and the slope lies
    // between -1 and 1.
    const double slope = (double(to.y) - from.y) / (double(to.x) - from.x);
    const int32_t first = std::max(pelOf(from.x), isSteep ? box.bottom : box.left);
    const int32_t end = std::min(pelOf(to.x) + 1, isSteep ? box.top : box.right);
    // Between 65536 for a level line and about 92681 at 45 degrees, in parts of a pel.
    const auto width = static_cast<int32_t>(std::sqrt(1 + slope * slope) * wholePel);
    const auto rise = static_cast<int64_t>(slope * wholePel);
    const double start =
        from.y + SPOTS_PER_PEL / 2 + (double(first) * SPOTS_PER_PEL - from.x) * slope;
    int64_t low = static_cast<int64_t>(start * (wholePel / SPOTS_PER_PEL)) - width / 2;
    // A dashed level line is set on one whole row, so it isn't smeared over two.
    if (slope == 0)
        low = int64_t{pelOf(from.y)} * wholePel;
    for (int32_t along = first; along < end; ++along, low += rise) {
        if (!dashes.areNone() &&
            !dashes.isAt(travelled + static_cast<uint32_t>(std::abs(along - begin))))
            continue;
        // The line doesn't go on to the middle of a pel that it ends before. Three pels at most.
        const int32_t middle = along * SPOTS_PER_PEL;
        const int64_t missing = std::clamp(middle, from.x, to.x) - middle;
        const int64_t place = low + missing * rise / SPOTS_PER_PEL;
        const auto lowest = static_cast<int32_t>(place >> partBits);
        const auto free = static_cast<int32_t>(place & (wholePel - 1)), top = free + width;
        // With free 49152 and width 92681 the pels get 16384, 65536 and 10761 parts, which add up
        // to the width. The first entry relies on the width being at least one pel.
        const int32_t parts[] = {wholePel - free, std::min(top - wholePel, wholePel),
                                 top - 2 * wholePel};
        for (int32_t i = 0; i < 3; ++i)
            if (parts[i] > 0)
                isSteep ? cover(lowest + i, along, parts[i]) : cover(along, lowest + i, parts[i]);
    }
    travelled += static_cast<uint32_t>(steps);
}

void SoftLines::begin(const PelRect& newBox)
{
    box = isEmpty(newBox) ? PelRect{} : newBox;
    const auto size =
        static_cast<size_t>(box.right - box.left) * static_cast<size_t>(box.top - box.bottom);
    // The buffer only grows, and its old entries are reused without being zeroed here; clear()
    // must have done that.
    if (coverage.size() < size)
        coverage.resize(size);
}

void SoftLines::add(const Outline& outline, bool closesFigures, Pels& pels, int32_t lineType)
{
    const Dashes dashes(lineType);
    const auto piece = [&](Spot from, Spot to) {
        if (from != to && !(dashes.areNone() && (from.x == to.x || from.y == to.y)))
            return follow(from, to, dashes);
        const PelRect r =
            intersect({pelOf(std::min(from.x, to.x)), pelOf(std::min(from.y, to.y)),
                       pelOf(std::max(from.x, to.x)) + 1, pelOf(std::max(from.y, to.y)) + 1},
                      box);
        if (!isEmpty(r))
            pels.add(r);
    };
    for (size_t i = 0; i < outline.figureCount(); ++i) {
        const Outline::Figure figure = outline.figure(i);
        const Spot first = figure.spots.front();
        Spot from = first;
        bool isPoint = true;
        // Restarted for each figure but not for each piece, so dashes run on around corners.
        travelled = 0;
        for (const Spot to : figure.spots)
            if (to != from) {
                piece(from, to);
                from = to;
                isPoint = false;
            }
        // A figure whose spots all coincide still draws one pel. Others are closed only if they
        // don't already end at their start.
        if (isPoint || ((figure.closed || closesFigures) && from != first))
            piece(from, first);
    }
}

void SoftLines::paint(Canvas& canvas, const Brush& brush, bool isToBeCutOut) const
{
    for (const Pel& pel : covered)
        canvas.within({pel.x, pel.y, pel.x + 1, pel.y + 1}, [&](const PelRect&) {
            uint32_t* below = canvas.at(pel.x, pel.y);
            uint32_t painted = *below;
            brush.paint(&painted, pel.x, pel.y, 1);
            const uint8_t part = coverage[pel.index];
            // Where the pel below is PINK, a blend would give a colour that is neither PINK nor
            // the line's. Such pels are painted fully from a shade of 0x7F and otherwise left
            // alone.
            const bool isHard = isToBeCutOut && *below == PINK;
            *below = blend(*below, painted, !isHard ? part : part >= halfShade ? 0xFF : 0);
        });
    canvas.within(box, [&](const PelRect& part) { canvas.touch(part); });
}

void SoftLines::clear()
{
    // Zeroing the listed pels is enough, and cheaper than wiping the whole box.
    for (const Pel& pel : covered)
        coverage[pel.index] = 0;
    covered.clear();
}

}
