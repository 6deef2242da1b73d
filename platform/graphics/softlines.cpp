/*
 * Draws lines one pel wide whose edges fade by how much of a pel they cover. An outline is added
 * piece by piece: level and upright pieces go out as whole pels for the caller to fill, while
 * sloping ones leave their share of a pel in a grid over the visible box around the outline. A
 * list of the touched pels goes with the grid, so that painting and clearing visit just those.
 * Painting comes after adding, and clearing after painting.
 */
#include "platform/graphics/softlines.h"
#include "platform/graphics/canvas.h"
#include <algorithm>
#include <cmath>

namespace graphics {
namespace {

constexpr int32_t partBits = 16, wholePel = 1 << partBits;

// Multiples of SPOTS_PER_PEL are the middles of pels, so half a pel is added before the shift to
// get the nearest one.
int32_t pelOf(int32_t spot) { return (spot + SPOTS_PER_PEL / 2) >> SPOT_BITS; }

PelRect boxOf(const Outline& outline)
{
    PelRect box = {INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
    for (size_t i = 0; i < outline.figureCount(); ++i)
        for (Spot spot : outline.figure(i).spots)
            box = {std::min(box.left, spot.x), std::min(box.bottom, spot.y),
                   std::max(box.right, spot.x), std::max(box.top, spot.y)};
    // Right and top are exclusive, hence 2: one to get past the last pel, and one, as on the other
    // sides, for what a sloping line spills over.
    return {pelOf(box.left) - 1, pelOf(box.bottom) - 1, pelOf(box.right) + 2, pelOf(box.top) + 2};
}

}

// Where lines meet, the one that covers more of a pel counts.
inline void SoftLines::cover(int32_t x, int32_t y, int64_t part)
{
    // Left of or below the box the difference is negative and turns into a huge unsigned number,
    // so one comparison per direction catches both sides.
    const auto column = static_cast<uint32_t>(x - box.left),
               row = static_cast<uint32_t>(y - box.bottom);
    const auto width = static_cast<uint32_t>(box.right - box.left);
    // A whole pel, 65536, gives 255 and half of one gives 127; parts below 258 give 0.
    const auto shade = static_cast<uint8_t>(part * 255 >> partBits);
    // A zero in the grid means that the pel is not listed yet. Listing one with shade 0 would let
    // it be listed again, and painted twice.
    if (column >= width || row >= static_cast<uint32_t>(box.top - box.bottom) || !shade)
        return;
    const uint32_t index = row * width + column;
    if (!coverage[index])
        covered.push_back({x, y, index});
    coverage[index] = std::max(coverage[index], shade);
}

void SoftLines::follow(Spot from, Spot to, Pels& pels)
{
    if (from.x == to.x || from.y == to.y) {
        const PelRect piece = {pelOf(std::min(from.x, to.x)), pelOf(std::min(from.y, to.y)),
                               pelOf(std::max(from.x, to.x)) + 1,
                               pelOf(std::max(from.y, to.y)) + 1};
        // These pels bypass the grid, so paint() does not draw them.
        const PelRect shown = intersect(piece, box);
        if (!isEmpty(shown))
            pels.push_back(shown);
        return;
    }

    // Step by step along the longer side; the line is as wide across it as its slope asks for.
    const bool isSteep = std::abs(int64_t{to.y} - from.y) > std::abs(int64_t{to.x} - from.x);
    // With x and y swapped for steep lines, the slope stays between -1 and 1 and its divisor is
    // not zero, as level and upright lines have left above.
    if (isSteep) {
        std::swap(from.x, from.y);
        std::swap(to.x, to.y);
    }
    if (from.x > to.x)
        std::swap(from, to);
    const double slope = (double(to.y) - from.y) / (double(to.x) - from.x);
    const int32_t first = std::max(pelOf(from.x), isSteep ? box.bottom : box.left);
    const int32_t end = std::min(pelOf(to.x) + 1, isSteep ? box.top : box.right);
    // At slope 1 a line one pel thick measures 1.41 pels straight up.
    const auto width = static_cast<int64_t>(std::sqrt(1 + slope * slope) * wholePel);
    const auto rise = static_cast<int64_t>(slope * wholePel);
    const double start =
        from.y + SPOTS_PER_PEL / 2 + (double(first) * SPOTS_PER_PEL - from.x) * slope;
    // The lower edge of the line at the middle of the first pel, in 65536ths of a pel. Starting
    // from the clamped pel saves walking through what lies outside the box.
    int64_t low = static_cast<int64_t>(start * (wholePel / SPOTS_PER_PEL)) - width / 2;
    for (int32_t along = first; along < end; ++along, low += rise) {
        const auto lowest = static_cast<int32_t>(low >> partBits);
        int64_t rest = width;
        // If the lower edge lies 0.75 into a pel and the width is 1.41, the pels get 0.25, 1 and
        // 0.16.
        int64_t part = wholePel - (low & (wholePel - 1));
        for (int32_t across = lowest; rest > 0; ++across, rest -= part, part = wholePel) {
            part = std::min(part, rest);
            isSteep ? cover(across, along, part) : cover(along, across, part);
        }
    }
}

void SoftLines::add(const Outline& outline, bool closesFigures, const PelRect& view, Pels& pels)
{
    box = intersect(boxOf(outline), view);
    if (isEmpty(box))
        return;
    const auto size =
        static_cast<size_t>(box.right - box.left) * static_cast<size_t>(box.top - box.bottom);
    if (coverage.size() < size)
        coverage.resize(size);
    for (size_t i = 0; i < outline.figureCount(); ++i) {
        const Outline::Figure figure = outline.figure(i);
        for (size_t k = 1; k < figure.spots.size(); ++k)
            follow(figure.spots[k - 1], figure.spots[k], pels);
        // A single spot is followed to itself, which gives one whole pel.
        if (figure.closed || closesFigures || figure.spots.size() == 1)
            follow(figure.spots.back(), figure.spots.front(), pels);
    }
}

void SoftLines::paint(Canvas& canvas, const Brush& brush) const
{
    for (const PelRect& place : canvas.clip()) {
        for (const auto& [x, y, index] : covered) {
            if (x < place.left || x >= place.right || y < place.bottom || y >= place.top)
                continue;
            uint32_t* below = canvas.at(x, y);
            // The brush works on a copy that starts as the present colour, so one that mixes with
            // what is below sees it; the shade then weighs the result against the original.
            uint32_t painted = *below;
            brush.paint(&painted, x, y, 1);
            *below = blend(*below, painted, coverage[index]);
        }
        canvas.touch(intersect(box, place));
    }
}

void SoftLines::clear()
{
    // Entries that are not zero are all listed, so the rest of the grid needs no visit and stays
    // ready for reuse.
    for (const Pel& pel : covered)
        coverage[pel.index] = 0;
    covered.clear();
}

}
