// Copying pels from bitmaps and spaces, under any raster operation and at any size.
#include "platform/graphics/errors.h"
#include "platform/graphics/pictures/bitmap.h"
#include "platform/graphics/spaces/canvas.h"
#include <algorithm>
#include <cmath>
#include <numeric>
#include <string.h>

using namespace graphics;

namespace {

// Where pels come from: an area of a picture or a copy of one. y grows upwards.
struct Source
{
    const uint32_t* pels; // the area's lower left pel
    ptrdiff_t up;         // to the pel above
    PelRect area;
    bool isOneBit;
    std::optional<std::array<uint32_t, 2>> colors = {}; // its own, in place of the target's

    const uint32_t* at(int32_t x, int32_t y) const
    {
        // The step up is negative for a picture, whose top row comes first, positive for a capture
        // and zero for the single row of blitTurned. Nothing is checked: the place must lie in the
        // area.
        return pels + (y - area.bottom) * up + (x - area.left);
    }
};

Source sourceOf(const Picture& picture)
{
    return {picture.row(0),
            -ptrdiff_t{picture.width},
            {0, 0, picture.width, picture.height},
            picture.bits == 1,
            picture.colors};
}

// Which pels of the source belong to each pel of the target, along one axis.
struct Scale
{
    int64_t first, length;    // in the target
    int64_t from, fromLength; // in the source

    int32_t at(int32_t place) const
    {
        const int64_t step = place - first;
        // Rounds down to the pel where the share begins: 10 pels shown on 3 are read from 0, 3 and
        // 6. The product needs 64 bits. The length must not be zero, which blit and blitTurned
        // make sure of by leaving early for empty boxes.
        return static_cast<int32_t>(from + (isPlain() ? step : step * fromLength / length));
    }
    bool isPlain() const { return length == fromLength; }

    // Leaves out the places that have no pel in the source.
    void trim(int32_t& low, int32_t& high, int32_t sourceLow, int32_t sourceHigh) const
    {
        // The first place whose pel is at or past the bound, or the end if there is none. Halving
        // works because the source place never falls as the target place grows.
        const auto firstFrom = [&](int32_t bound) {
            int32_t first = low, end = high;
            while (first < end) {
                const int32_t middle = std::midpoint(first, end);
                if (at(middle) < bound)
                    first = middle + 1;
                else
                    end = middle;
            }
            return first;
        };
        // Unscaled from -4, places 0 to 3 have no pel and low becomes 4. The upper end is cut
        // likewise at the first place past the source. pelFor and direct rows rely on this, as
        // they read without checking.
        if (low < high && at(low) < sourceLow)
            low = firstFrom(sourceLow);
        if (low < high && at(high - 1) >= sourceHigh)
            high = firstFrom(sourceHigh);
    }
};

// Where the target has fewer pels, one stands for several.
uint32_t pelFor(const Source& source, const Scale& across, const Scale& up, uint32_t option,
                int32_t x, int32_t y)
{
    const int32_t fromX = across.at(x), fromY = up.at(y);
    uint32_t pel = *source.at(fromX, fromY);
    if (option == SHRINK_IGNORE)
        return pel;
    // The share ends where that of the next pel begins: with 10 pels on 3, pel 1 covers 3, 4 and
    // 5. When stretching, the next may begin at the same pel, so at least one is kept. The last
    // share must not run over the source's edge.
    const int32_t endX = std::clamp(across.at(x + 1), fromX + 1, source.area.right);
    const int32_t endY = std::clamp(up.at(y + 1), fromY + 1, source.area.top);
    // Meets the first pel again, which changes nothing under AND or OR.
    for (int32_t j = fromY; j < endY; ++j)
        for (int32_t i = fromX; i < endX; ++i)
            pel = option == SHRINK_AND ? pel & *source.at(i, j) : pel | *source.at(i, j);
    return pel;
}

// A target that lies turned, mirrored or slanted on the device.
class TurnedTarget
{
public:
    // Two opposite corners, which belong to it.
    TurnedTarget(const Transform& transform, PelPoint corner, PelPoint other);

    // Where the pel of the device lies when the target is not turned.
    PelPoint place(int32_t x, int32_t y) const
    {
        // toStraight already holds the half that makes cutting off the fraction round to the
        // nearest pel. Inexact sums can put edge pels just outside, hence the clamping.
        const Vector at = toStraight.point(PelPoint{x, y});
        return {std::clamp(static_cast<int32_t>(at.x), straight.left, straight.right - 1),
                std::clamp(static_cast<int32_t>(at.y), straight.bottom, straight.top - 1)};
    }

    // The pels of the device, row by row.
    std::vector<PelRect> pels(const PelRect& view) const;

    PelRect straight; // the target when it is not turned; may be made smaller

private:
    Transform toStraight;
};

TurnedTarget::TurnedTarget(const Transform& transform, PelPoint corner, PelPoint other)
{
    const Vector low = {double(std::min(corner.x, other.x)), double(std::min(corner.y, other.y))};
    const Vector high = {double(std::max(corner.x, other.x)), double(std::max(corner.y, other.y))};
    // The lengths of the transformed axes. The straight target gets the size it has on the device,
    // so stretching or shrinking is done by the scales and only turning, mirroring and slant
    // remain.
    const double xScale = std::hypot(transform.a, transform.b),
                 yScale = std::hypot(transform.c, transform.d);
    const PelPoint size = nearestPoint({(high.x - low.x) * xScale, (high.y - low.y) * yScale});
    // Both corners belong to the target: from 0 to 9 at double scale the distance is 18, which
    // makes 19 pels.
    straight = {0, 0, size.x + 1, size.y + 1};
    // From the device back to the program's coordinates, then to the straight size with the lower
    // corner at 0.5. The transform must have an area, as it is inverted; GpiWCBitBlt sees to that.
    toStraight = transform.inverse().then(
        {xScale, 0, 0, yScale, 0.5 - low.x * xScale, 0.5 - low.y * yScale});
}

std::vector<PelRect> TurnedTarget::pels(const PelRect& view) const
{
    const Transform toDevice = toStraight.inverse();
    int32_t bottom = view.top, top = view.bottom;
    for (int32_t x : {straight.left, straight.right})
        for (int32_t y : {straight.bottom, straight.top}) {
            // The outermost rows of a slanted box are at its corners. One row more on each side
            // allows for rounding; those that miss the target come out empty below.
            const int32_t row = nearestPoint(toDevice.point(PelPoint{x, y})).y;
            bottom = std::min(bottom, row - 1);
            top = std::max(top, row + 1);
        }

    std::vector<PelRect> rows;
    for (int32_t y = std::max(bottom, view.bottom); y < std::min(top, view.top); ++y) {
        // One pel to the right on the device moves the straight place by a and b, so each side of
        // the box limits the row by a simple division.
        const Vector start = toStraight.point(PelPoint{0, y});
        double left = view.left, right = view.right;
        const auto keepInside = [&](double from, double step, int32_t low, int32_t high) {
            // The row runs along this axis and lies wholly outside, so it is emptied.
            if (step == 0 && (from < low || from >= high))
                right = left;
            if (step == 0)
                return;
            // Where the row enters and leaves. From 0.5 in steps of 0.5 between 0 and 4, these are
            // -1 and 7, so pels -1 to 6 remain. A negative step swaps the two, which min and max
            // undo; a pel exactly on the upper edge may then be kept, and place moves it inside.
            const double one = (low - from) / step, other = (high - from) / step;
            left = std::max(left, std::ceil(std::min(one, other)));
            right = std::min(right, std::ceil(std::max(one, other)));
        };
        keepInside(start.x, toStraight.a, straight.left, straight.right);
        keepInside(start.y, toStraight.b, straight.bottom, straight.top);
        if (left < right)
            rows.push_back({static_cast<int32_t>(left), y, static_cast<int32_t>(right), y + 1});
    }
    return rows;
}

// Makes rows of the target's width and colours out of the source's.
class RowMaker
{
public:
    // Holds references to the source and both scales, which must outlive it. Without colours of
    // its own, a one-bit source shows the target's background for black and its foreground for
    // white.
    RowMaker(const Space& target, const Source& source, const Scale& across, const Scale& up,
             uint32_t option)
        : source(source), across(across), up(up), option(option),
          takesColors(source.isOneBit && !target.isOneBit()),
          losesColors(!source.isOneBit && target.isOneBit()),
          isDirect(across.isPlain() && up.isPlain() && !takesColors && !losesColors),
          shift{static_cast<int32_t>(across.from - across.first),
                static_cast<int32_t>(up.from - up.first)},
          colors(source.colors.value_or(std::array{target.background(), target.foreground()}))
    {}

    // Direct rows point into the source itself, others into a buffer that the next call
    // overwrites. A row must therefore be used before another is made.
    const uint32_t* make(int32_t left, int32_t right, int32_t y)
    {
        if (isDirect)
            return source.at(left + shift.x, y + shift.y);
        row.clear();
        for (int32_t x = left; x < right; ++x)
            row.push_back(inTargetColors(pelFor(source, across, up, option, x, y)));
        return row.data();
    }

private:
    uint32_t inTargetColors(uint32_t pel) const
    {
        if (takesColors)
            return colors[pel == WHITE];
        return losesColors ? blackOrWhite(pel) : pel;
    }

    const Source& source;
    const Scale &across, &up;
    const uint32_t option;
    const bool takesColors, losesColors;
    const bool isDirect; // rows can be taken as they are, from the shifted place
    const PelPoint shift;
    const std::array<uint32_t, 2> colors; // of black and white
    std::vector<uint32_t> row;
};

// Puts source rows on the target, with the space's pattern where the operation asks for it.
class Combiner
{
public:
    // The upper half of the code holds the results for a set pattern bit, the lower half those for
    // a clear one. Equal halves, as in 0xCC, mean that the pattern plays no part; 0xF0 needs it.
    Combiner(const Space& space, uint8_t code)
        : needsPattern((code >> 4) != (code & 0xF)), plain(rasterOf(code, BLACK)),
          underPattern(rasterOf(code, WHITE))
    {
        if (needsPattern)
            pattern = space.patternBrush();
    }

    void combine(uint32_t* target, const uint32_t* source, PelPoint at, int32_t count)
    {
        // A plain copy must not overlap, which is why a source that shares the target's picture is
        // captured first.
        if (isCopy) {
            memcpy(target, source, static_cast<size_t>(count) * sizeof *target);
            return;
        }
        if (!needsPattern) {
            combinePels(target, source, static_cast<size_t>(count), plain);
            return;
        }
        patternRow.resize(static_cast<size_t>(count));
        pattern.paint(patternRow.data(), at.x, at.y, count);
        for (int32_t i = 0; i < count; ++i) {
            // Chosen bit by bit, so coloured patterns work as well: a pattern pel of 0xFF0000
            // takes red from the one raster and green and blue from the other.
            const uint32_t p = patternRow[static_cast<size_t>(i)];
            target[i] =
                (underPattern.on(source[i], target[i]) & p) | (plain.on(source[i], target[i]) & ~p);
        }
    }

private:
    const bool needsPattern;
    const Raster plain, underPattern;
    // Reads the two members above, so it has to be declared after them.
    const bool isCopy = !needsPattern && plain.isCopy();
    Brush pattern;
    std::vector<uint32_t> patternRow;
};

int32_t blit(Space& space, const PelRect& target, const Source& source, const PelRect& from,
             int32_t operation, uint32_t option)
{
    // Measured before anything is left out, so a space that does not display still gets its
    // answer.
    const int32_t answer = space.isMeasuring() ? measure(space, std::span(&target, 1)) : DRAW_OK;
    if (!space.attributes.display || isEmpty(target) || isEmpty(from))
        return answer;

    // Taken from the whole target and not from the visible pieces, so that a pel shows the same
    // source whichever piece it is drawn in.
    const Scale across = {target.left, int64_t{target.right} - target.left, from.left,
                          int64_t{from.right} - from.left};
    const Scale up = {target.bottom, int64_t{target.top} - target.bottom, from.bottom,
                      int64_t{from.top} - from.bottom};
    RowMaker rows(space, source, across, up, option);
    Combiner combiner(space, static_cast<uint8_t>(operation));
    onEachCanvas(space, [&](Canvas& canvas) {
        canvas.within(target, [&](PelRect r) {
            // The piece is a copy, so trimming it for missing source pels leaves the next one
            // alone. Places without a source keep what they show.
            across.trim(r.left, r.right, source.area.left, source.area.right);
            up.trim(r.bottom, r.top, source.area.bottom, source.area.top);
            if (isEmpty(r))
                return;
            // In the order of memory, which is faster.
            for (int32_t y = r.top - 1; y >= r.bottom; --y)
                combiner.combine(canvas.at(r.left, y), rows.make(r.left, r.right, y), {r.left, y},
                                 r.right - r.left);
            canvas.touch(r);
        });
    });
    return answer;
}

int32_t blitTurned(Space& space, const PelPoint* corners, const Source& source, const PelRect& from,
                   int32_t operation, uint32_t option)
{
    if (isEmpty(from))
        return DRAW_OK;
    TurnedTarget target(space.transform(), corners[0], corners[1]);
    PelRect& straight = target.straight;
    // Built from the full straight target before the trimming below makes it smaller; the other
    // way round, the picture would be squeezed into what is left.
    const Scale across = {0, straight.right, from.left, int64_t{from.right} - from.left};
    const Scale up = {0, straight.top, from.bottom, int64_t{from.top} - from.bottom};
    across.trim(straight.left, straight.right, source.area.left, source.area.right);
    up.trim(straight.bottom, straight.top, source.area.bottom, source.area.top);
    if (isEmpty(straight))
        return DRAW_OK;

    int32_t answer = DRAW_OK;
    std::vector<uint32_t> pels;
    // Each device row is first gathered from the source and then goes through blit as a source of
    // its own, so clipping, patterns, raster operations and measuring work as for upright targets.
    for (const PelRect& row : target.pels(viewOf(space))) {
        pels.clear();
        const int32_t end = space.attributes.display ? row.right : row.left; // else only measured
        for (int32_t x = row.left; x < end; ++x) {
            const PelPoint place = target.place(x, row.bottom);
            pels.push_back(pelFor(source, across, up, option, place.x, place.y));
        }
        // Source and target are the same row here, so blit neither scales nor shifts again. The
        // pels still have the source's colours; its depth and colours go along so that blit
        // converts them once.
        const Source turned = {pels.data(), 0, row, source.isOneBit, source.colors};
        // The highest answer of the rows stands for the whole target.
        answer = std::max(answer, blit(space, row, turned, row, operation, option));
    }
    return answer;
}

// A copy of what a space shows, so that source and target may overlap and two windows are never
// locked at once.
struct Capture
{
    // The source below points into this, so a copy of the capture would still read from the first
    // one's pels.
    std::vector<uint32_t> pels;
    Source source{};

    Capture(Space& space, const PelRect& wanted)
    {
        // Only the part that canvases hold is copied, so a huge wanted box takes no more memory
        // than that. If there is none, the area stays empty and blit trims everything away.
        PelRect area{};
        onEachCanvas(space, [&](const Canvas& canvas) {
            const PelRect r = intersect(canvas.bounds(), wanted);
            if (!isEmpty(r))
                area = around(area, r);
        });
        const ptrdiff_t width = area.right - area.left, height = area.top - area.bottom;
        // Parts of the area that no canvas covers stay zero.
        pels.resize(static_cast<size_t>(width * height));
        // The copy keeps its bottom row first, so the step up is the positive width.
        source = {pels.data(), width, area, space.isOneBit()};
        onEachCanvas(space, [&](const Canvas& canvas) {
            const PelRect r = intersect(canvas.bounds(), area);
            for (int32_t y = r.bottom; y < r.top && r.left < r.right; ++y)
                std::copy_n(canvas.at(r.left, y), r.right - r.left,
                            pels.data() + (y - area.bottom) * width + (r.left - area.left));
        });
    }
};

bool isOperation(int32_t operation, uint32_t option)
{
    return operation >= 0 && operation <= 0xFF && option <= SHRINK_IGNORE;
}

}

int32_t GpiBitBlt(SpaceHandle targetSpace, SpaceHandle sourceSpace, int32_t count,
                  const PelPoint* points, int32_t operation, uint32_t option)
{
    constexpr int32_t unstretched = 3, stretched = 4;
    Space* target = findSpace(targetSpace);
    Space* source = target ? findSpace(sourceSpace) : nullptr;
    if (!source)
        return DRAW_ERROR;
    if (count < unstretched || count > stretched || !points || !isOperation(operation, option))
        return fail(GPIERR_INVALID_PARAMETER, DRAW_ERROR);

    const PelRect to = bounded({points[0].x, points[0].y, points[1].x, points[1].y});
    PelPoint start = bounded(points[2]);
    // Three points mean no scaling: a target from (10, 10) to (30, 20) with a start of (0, 0)
    // reads up to (20, 10). Upper corners are exclusive here.
    PelPoint end = {start.x + to.right - to.left, start.y + to.top - to.bottom};
    if (count == stretched)
        end = bounded(points[3]);
    const PelRect from = {start.x, start.y, end.x, end.y};
    // Another bitmap can be read in place. A space without one, or with the very picture that is
    // drawn on, has to be copied first.
    if (source->picture && source->picture != target->picture)
        return blit(*target, to, sourceOf(*source->picture), from, operation, option);
    const Capture capture(*source, from);
    return blit(*target, to, capture.source, from, operation, option);
}

int32_t GpiWCBitBlt(SpaceHandle targetSpace, BitmapHandle sourceBitmap, int32_t count,
                    const PelPoint* points, int32_t operation, uint32_t option)
{
    constexpr int32_t cornerCount = 4;
    Space* target = findSpace(targetSpace);
    const std::shared_ptr<Picture> picture = target ? pictureOf(sourceBitmap) : nullptr;
    if (!picture)
        return DRAW_ERROR;
    if (picture == target->picture)
        return fail(GPIERR_BITMAP_IN_USE, DRAW_ERROR);
    const bool isInSpaceColors = option & IN_SPACE_COLORS;
    // Has to go before isOperation looks at the option, as that takes nothing above SHRINK_IGNORE.
    option &= ~IN_SPACE_COLORS;
    if (count != cornerCount || !points || !isOperation(operation, option))
        return fail(GPIERR_INVALID_PARAMETER, DRAW_ERROR);

    Source source = sourceOf(*picture);
    // Without them RowMaker falls back on the target's background and foreground.
    if (isInSpaceColors)
        source.colors.reset();
    const PelRect from = bounded({points[2].x, points[2].y, points[3].x, points[3].y});
    const Transform transform = target->transform();
    const bool isUpright =
        transform.b == 0 && transform.c == 0 && transform.a > 0 && transform.d > 0;
    // Without an area the transform has no inverse, so such a target is drawn as the upright box
    // around its two corners.
    if (!isUpright && transform.area() != 0)
        return blitTurned(*target, points, source, from, operation, option);
    // Whole coordinates then need no way through doubles.
    const bool stays = transform.isIdentity(); // most do
    const PelPoint a = stays ? bounded(points[0]) : nearestPoint(transform.point(points[0]));
    const PelPoint b = stays ? bounded(points[1]) : nearestPoint(transform.point(points[1]));
    // Unlike in GpiBitBlt, both target corners belong to it: 0 to 9 is ten pels wide. The source
    // box above still ends before its upper corner.
    const PelRect to = {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x) + 1,
                        std::max(a.y, b.y) + 1};
    return blit(*target, to, source, from, operation, option);
}

int32_t GpiQueryPel(SpaceHandle handle, const PelPoint* point)
{
    constexpr int32_t error = -1;
    Space* space = findSpace(handle);
    if (!space)
        return error;
    if (!point)
        return fail(GPIERR_INVALID_PARAMETER, error);
    // Stays so when no canvas holds the point, which is then reported as a bad parameter.
    int32_t pel = error;
    onEachCanvas(*space, [&](const Canvas& canvas) {
        if (isInside(canvas.bounds(), *point))
            pel = static_cast<int32_t>(*canvas.at(point->x, point->y));
    });
    return pel == error ? fail(GPIERR_INVALID_PARAMETER, error)
                        : GpiQueryColorIndex(handle, 0, pel);
}
