/*
 * Draws lines, boxes, arcs, text, paths and wide lines on small sheets and compares the pels with
 * a second way of getting the same picture. Depending on the test, that is another mix, a clip, a
 * region, a hit test, a slow calculation by rule or a count worked out by hand. A sheet carries
 * its state from call to call: current position, arc parameters, line type and width, mix and
 * path. Shapes start at the current position, so the tests move there before they draw, and arcs
 * need setArc first. Paths are recorded between begin and end, and show nothing until they are
 * filled, stroked or turned into a region that is painted.
 */
#include "platform/graphics/shapes.h"
#include "check.h"
#include "tests/platform/graphics/sheet.h"
#include <cmath>
#include <cstring>
#include <initializer_list>
#include <numbers>
#include <string>

static constexpr int32_t size = 64;
static constexpr PelRect all = {0, 0, size, size};

static void setArc(const Sheet& sheet, int32_t width, int32_t height)
{
    // The zeros leave the ellipse upright, with width and height as its half axes when the
    // multiplier is FIXED_ONE.
    const ArcParams arc = {width, height, 0, 0};
    GpiSetArcParams(sheet, &arc);
}

static int32_t zigzag(const Sheet& sheet)
{
    // Closes only if the current position is (5, 5), where its callers start. On the way it has an
    // upright edge, a crossing and a step just one pel wide at the top.
    const PelPoint points[] = {{50, 10}, {50, 40}, {10, 10}, {10, 50}, {11, 50}, {5, 5}};
    return GpiPolyLine(sheet, 6, points);
}

static int32_t pie(const Sheet& sheet)
{
    const PelPoint center = {30, 30};
    // The arc is joined to the current position by a line. Starting from the centre, this gives
    // the first straight side, and the line afterwards gives the second. The half axes must have
    // been set before.
    GpiPartialArc(sheet, &center, FIXED_ONE, 30 * FIXED_ONE, 200 * FIXED_ONE);
    return GpiLine(sheet, &center);
}

// Shapes that cross, touch and double back on themselves.
struct ShapeCase
{
    const char* name;
    PelPoint from;
    // Expects the current position to be at the starting point, and answers with the result of a
    // drawing call. A shape may leave line width and arc parameters changed, so the tests give
    // each shape new sheets.
    int32_t (*draw)(Sheet& sheet);
};
static const ShapeCase shapes[] = {
    {"line", {3, 5}, [](Sheet& s) { return s.lineTo(60, 31); }},
    {"point", {9, 9}, [](Sheet& s) { return s.lineTo(9, 9); }},
    {"zigzag", {5, 5}, [](Sheet& s) { return zigzag(s); }},
    {"there and back",
     {5, 5},
     [](Sheet& s) {
         // Both lines cover the same pels, which nevertheless may be inverted only once because
         // they belong to one call.
         const PelPoint points[] = {{40, 9}, {5, 5}};
         return GpiPolyLine(s, 2, points);
     }},
    {"box", {10, 50}, [](Sheet& s) { return s.box(SHAPE_OUTLINE, 40, 20); }},
    {"flat box", {10, 50}, [](Sheet& s) { return s.box(SHAPE_OUTLINE, 40, 50); }},
    {"filled box", {10, 50}, [](Sheet& s) { return s.box(SHAPE_FILL, 40, 20); }},
    {"round box", {10, 50}, [](Sheet& s) { return s.box(SHAPE_OUTLINE, 40, 20, 12); }},
    {"filled round box", {10, 50}, [](Sheet& s) { return s.box(SHAPE_FILL, 40, 20, 99); }},
    {"circle",
     {30, 30},
     [](Sheet& s) { return setArc(s, 17, 17), GpiFullArc(s, SHAPE_OUTLINE, FIXED_ONE); }},
    {"disc",
     {30, 30},
     [](Sheet& s) { return setArc(s, 25, 9), GpiFullArc(s, SHAPE_FILL, FIXED_ONE); }},
    {"arc through points",
     {10, 30},
     [](Sheet& s) {
         // Three points fix the circle, here radius 20 about (30, 30). The arc parameters
         // contribute its proportions and not its size, so even huge equal values do no harm.
         const PelPoint points[] = {{30, 50}, {50, 30}};
         return setArc(s, 65536, 65536), GpiPointArc(s, points);
     }},
    {"wide zigzag",
     {5, 5},
     [](Sheet& s) {
         GpiSetLineWidthGeom(s, 5);
         GpiBeginPath(s, 1);
         zigzag(s);
         GpiEndPath(s);
         return GpiStrokePath(s, 1, 0);
     }},
    {"filled pie",
     {30, 30},
     [](Sheet& s) {
         setArc(s, 20, 20);
         GpiBeginPath(s, 1);
         pie(s);
         GpiEndPath(s);
         return GpiFillPath(s, 1, FILL_ALTERNATE);
     }},
    {"text",
     {5, 20},
     [](Sheet& s) {
         const PelPoint at = {5, 20};
         return GpiCharStringAt(s, &at, 4, "Wave");
     }},
};

TEST("each shape touches each of its pels once, so that inverting twice leaves nothing")
{
    for (const ShapeCase& shape : shapes) {
        check::Case label(shape.name);
        Sheet plain(size, size), inverted(size, size);
        GpiSetColor(plain, COLOR_WHITE);
        // Inverting black gives white, so the picture must equal the plain one. A pel touched
        // twice within one shape would be black again and count as differing.
        GpiSetMix(inverted, MIX_INVERT);
        plain.moveTo(shape.from.x, shape.from.y);
        CHECK_EQUAL(shape.draw(plain), DRAW_OK);
        inverted.moveTo(shape.from.x, shape.from.y);
        shape.draw(inverted);
        int32_t differing = 0;
        for (int32_t y = 0; y < size; ++y)
            for (int32_t x = 0; x < size; ++x)
                differing += plain.pel(x, y) != inverted.pel(x, y);
        CHECK_EQUAL(differing, 0);
        CHECK(plain.count(0xFFFFFF, all) > 0);

        // The shape may have moved the current position, so it has to be set again for the second
        // drawing to cover the same pels.
        inverted.moveTo(shape.from.x, shape.from.y);
        shape.draw(inverted);
        CHECK_EQUAL(inverted.count(0, all), size * size);
    }
}

TEST("the boundary and the hit test see exactly the pels that are drawn")
{
    for (const ShapeCase& shape : shapes) {
        if (!strcmp(shape.name, "text"))
            continue; // counts with its box
        check::Case label(shape.name);
        Sheet sheet(size, size);
        GpiSetColor(sheet, COLOR_WHITE);
        sheet.moveTo(shape.from.x, shape.from.y);
        shape.draw(sheet);

        // Starts inside out so that the first pel found sets all four sides. The sides then name
        // the last pel drawn, not the one after it, as the boundary does in the comparison below.
        PelRect drawn = {size, size, -1, -1};
        // One pel is enough, since nothing is displayed. Hits and boundaries are found for
        // coordinates far outside the sheet, too.
        Sheet measured(1, 1);
        GpiSetDrawControl(measured, DRAW_DISPLAY, 0);
        GpiSetDrawControl(measured, DRAW_CORRELATE, 1);
        int32_t wrongHits = 0;
        for (int32_t y = 0; y < size; ++y)
            for (int32_t x = 0; x < size; ++x) {
                const bool isDrawn = sheet.pel(x, y) == 0xFFFFFF;
                if (isDrawn) {
                    drawn.left = x < drawn.left ? x : drawn.left;
                    drawn.right = x > drawn.right ? x : drawn.right;
                    drawn.bottom = y < drawn.bottom ? y : drawn.bottom;
                    drawn.top = y > drawn.top ? y : drawn.top;
                }
                const PelPoint point = {x, y};
                GpiSetPickAperturePosition(measured, &point);
                measured.moveTo(shape.from.x, shape.from.y);
                // The whole shape is drawn again for each of the 4096 points. An answer of
                // DRAW_HIT must coincide with a pel that was really painted, so misses and false
                // hits both count.
                wrongHits += (shape.draw(measured) == DRAW_HIT) != isDrawn;
            }
        // The last piece of a pie is a line of its own.
        CHECK_EQUAL(wrongHits, 0);

        PelRect boundary;
        GpiSetDrawControl(measured, DRAW_CORRELATE, 0);
        GpiSetDrawControl(measured, DRAW_BOUNDARY, 1);
        GpiResetBoundaryData(measured);
        CHECK(GpiQueryBoundaryData(measured, &boundary));
        // After a reset the boundary is empty, which shows as a left side that is not below the
        // right one.
        CHECK(boundary.left >= boundary.right);
        measured.moveTo(shape.from.x, shape.from.y);
        shape.draw(measured);
        CHECK(GpiQueryBoundaryData(measured, &boundary));
        CHECK(!memcmp(&boundary, &drawn, sizeof drawn));
    }
}

TEST("through a clip with many corners comes what lies in it")
{
    for (const uint16_t bits : {8, 24})
        for (const ShapeCase& shape : shapes) {
            check::Case label(shape.name);
            Sheet whole(size, size, bits), clipped(size, size, bits), hole(size, size);
            setArc(hole, 25, 18);
            GpiBeginPath(hole, 1);
            hole.moveTo(30, 30);
            GpiFullArc(hole, SHAPE_OUTLINE, FIXED_ONE);
            GpiEndPath(hole);
            const RegionHandle region = GpiPathToRegion(hole, 1, FILL_WINDING);
            // The region is also painted, so that its sheet serves as a stencil: where it is white
            // the clipped picture must equal the whole one, elsewhere it must be black.
            GpiSetColor(hole, COLOR_WHITE);
            GpiPaintRegion(hole, region);
            GpiSetClipRegion(clipped, region, nullptr);
            for (Sheet* sheet : {&whole, &clipped}) {
                GpiSetColor(*sheet, COLOR_WHITE);
                sheet->moveTo(shape.from.x, shape.from.y);
                shape.draw(*sheet);
            }
            int32_t differing = 0;
            for (int32_t y = 0; y < size; ++y)
                for (int32_t x = 0; x < size; ++x)
                    differing += clipped.pel(x, y) != (hole.pel(x, y) ? whole.pel(x, y) : 0);
            CHECK_EQUAL(differing, 0);
        }
}

TEST("areas that are painted in strips have the edges that they have in one")
{
    for (int32_t slope = 1; slope < size; ++slope) {
        Sheet whole(size, size, 24), striped(size, size, 24);
        const auto fill = [&](Sheet& sheet) {
            // A triangle whose slanting edge moves sideways by slope over 63 rows. Trying each
            // slope from 1 to 63 brings many different fractions to the rows where a strip begins.
            const PelPoint corners[] = {{slope, size - 1}, {0, size - 1}};
            GpiSetColor(sheet, COLOR_WHITE);
            GpiBeginPath(sheet, 1);
            sheet.moveTo(0, 0);
            GpiPolyLine(sheet, 2, corners);
            GpiEndPath(sheet);
            expectFrames(sheet, true); // hard edges
            GpiFillPath(sheet, 1, FILL_WINDING);
        };
        fill(whole);
        // Draws the same triangle 64 times, one row each. An edge whose rounding depended on where
        // the clip starts would jump between strips.
        for (int32_t row = 0; row < size; ++row) {
            const PelRect strip = {0, row, size, row + 1};
            const RegionHandle region = GpiCreateRegion(striped, 1, &strip);
            GpiSetClipRegion(striped, region, nullptr);
            fill(striped);
            GpiDestroyRegion(striped, region);
        }
        int32_t differing = 0;
        for (int32_t y = 0; y < size; ++y)
            for (int32_t x = 0; x < size; ++x)
                differing += whole.pel(x, y) != striped.pel(x, y);
        CHECK_EQUAL(differing, 0);
    }
}

TEST("a path's region has the pels that filling the path paints")
{
    for (int32_t mode : {FILL_ALTERNATE, FILL_WINDING}) {
        Sheet filled(size, size), painted(size, size);
        const auto makePath = [](Sheet& sheet) {
            GpiSetColor(sheet, COLOR_WHITE);
            GpiBeginPath(sheet, 1);
            sheet.moveTo(2, 2);
            sheet.box(SHAPE_OUTLINE, 20, 20);
            sheet.moveTo(5, 5);
            zigzag(sheet);
            setArc(sheet, 20, 12);
            sheet.moveTo(35, 35);
            GpiFullArc(sheet, SHAPE_OUTLINE, FIXED_ONE);
            GpiEndPath(sheet);
        };
        makePath(filled);
        CHECK_EQUAL(GpiFillPath(filled, 1, mode), DRAW_OK);
        makePath(painted);
        const RegionHandle region = GpiPathToRegion(painted, 1, mode);
        // Turning the path into a region must not paint anything itself, or the comparison would
        // credit the region with pels that came from the path.
        CHECK_EQUAL(painted.count(0xFFFFFF, all), 0);
        CHECK_EQUAL(GpiPaintRegion(painted, region), DRAW_OK);
        CHECK(GpiDestroyRegion(painted, region));
        int32_t differing = 0;
        for (int32_t y = 0; y < size; ++y)
            for (int32_t x = 0; x < size; ++x)
                differing += filled.pel(x, y) != painted.pel(x, y);
        CHECK_EQUAL(differing, 0);
        // The box covers 2 to 20 both ways, 19 * 19 = 361 pels. Winding fills it completely, while
        // alternating leaves holes where the zigzag overlaps it.
        CHECK_EQUAL(filled.count(0xFFFFFF, {2, 2, 21, 21}) == 361, mode == FILL_WINDING);
    }
}

TEST("a fill covers the outline and everything inside it, and nothing else")
{
    // The fixed seed gives the same polygons on every run, so the round in the label is enough to
    // find a failing one again. The unsigned product wraps around by design of the language.
    uint32_t random = 1;
    const auto below = [&random](uint32_t limit) {
        random = random * 1664525 + 1013904223;
        return static_cast<int32_t>((random >> 16) % limit);
    };
    for (int32_t round = 0; round < 300; ++round) {
        check::Case label(round);
        PelPoint corners[6];
        for (PelPoint& corner : corners)
            corner = {below(size), below(size)};
        // There are count + 1 corners. Even rounds alternate with three or five corners, odd
        // rounds wind with four or six.
        const int32_t count = 2 + round % 4, mode = round % 2 ? FILL_WINDING : FILL_ALTERNATE;
        const auto draw = [&](Sheet& sheet) {
            sheet.moveTo(corners[0].x, corners[0].y);
            GpiPolyLine(sheet, count, corners + 1);
            sheet.lineTo(corners[0].x, corners[0].y);
        };
        Sheet filled(size, size), outlined(size, size);
        GpiSetColor(filled, 0xFFFFFF);
        GpiBeginPath(filled, 1);
        draw(filled);
        GpiEndPath(filled);
        GpiFillPath(filled, 1, mode);
        GpiSetColor(outlined, 0xFFFFFF);
        draw(outlined);

        // By the rule: how often do edges pass to the left of the pel?
        const auto isInside = [&](int32_t x, int32_t y) {
            int32_t turns = 0;
            for (int32_t i = 0; i <= count; ++i) {
                const PelPoint a = corners[i], b = corners[i < count ? i + 1 : 0];
                // The sign tells on which side of the edge the pel lies. For an edge from (0, 0)
                // up to (0, 10) and the pel (3, 5) it is 0 * 5 - 3 * 10 = -30: the edge passes to
                // the left. The products are taken in 64 bits.
                const int64_t side =
                    int64_t{b.x - a.x} * (y - a.y) - int64_t{x - a.x} * (b.y - a.y);
                // Each edge owns its lower end but not its upper one, so a corner between two
                // rising edges counts once and level edges never count. Pels exactly on an edge
                // are left to the outline.
                if (a.y <= y && y < b.y && side < 0)
                    ++turns;
                if (b.y <= y && y < a.y && side > 0)
                    --turns;
            }
            // Turns can be negative, and then the remainder is -1. Comparing with 0 rather than 1
            // covers that.
            return mode == FILL_WINDING ? turns != 0 : turns % 2 != 0;
        };
        int32_t wrong = 0;
        for (int32_t y = 0; y < size; ++y)
            for (int32_t x = 0; x < size; ++x)
                wrong += (filled.pel(x, y) != 0) != (outlined.pel(x, y) != 0 || isInside(x, y));
        CHECK_EQUAL(wrong, 0);
    }
}

TEST("the current position moves as each call says")
{
    Sheet sheet(size, size);
    const auto isAt = [&](int32_t x, int32_t y) {
        PelPoint at;
        return GpiQueryCurrentPosition(sheet, &at) && at.x == x && at.y == y;
    };
    sheet.moveTo(10, 10);
    CHECK(isAt(10, 10));
    sheet.box(SHAPE_FILL, 20, 20);
    CHECK(isAt(10, 10));
    setArc(sheet, 5, 5);
    GpiFullArc(sheet, SHAPE_OUTLINE, FIXED_ONE);
    CHECK(isAt(10, 10));
    sheet.lineTo(30, 12);
    CHECK(isAt(30, 12));
    const PelPoint center = {20, 20};
    GpiSetLineType(sheet, LINE_INVISIBLE);
    // A sweep of 0 leaves only the line to the start of the arc, here 5 above the centre at (20,
    // 25). As the line type is invisible, this moves the position without painting.
    CHECK_EQUAL(GpiPartialArc(sheet, &center, FIXED_ONE, 90 * FIXED_ONE, 0), DRAW_OK);
    CHECK(isAt(20, 25));
    GpiSetLineType(sheet, LINE_SOLID);
    // The line from (30, 12) to (20, 25) would pass x = 25 at 18.5, right beside this pel.
    CHECK_EQUAL(sheet.pel(25, 18), 0);
    const PelPoint points[] = {{25, 30}, {30, 25}};
    GpiPointArc(sheet, points);
    CHECK(isAt(30, 25));
}

// Draws a circle, and answers how many of its pels have no counterpart on the other sides.
static int32_t unevenPels(Sheet& sheet, int32_t middle, int32_t radius)
{
    setArc(sheet, radius, radius);
    sheet.moveTo(middle, middle);
    GpiFullArc(sheet, SHAPE_OUTLINE, FIXED_ONE);
    int32_t uneven = 0;
    // The middle plus or minus the middle must still lie on the sheet: 31 needs 63 pels and 127
    // needs 255. Each pel is compared across both axes and across the diagonal.
    for (int32_t y = 0; y <= middle; ++y)
        for (int32_t x = 0; x <= middle; ++x) {
            const int32_t pel = sheet.pel(middle + x, middle + y);
            uneven += pel != sheet.pel(middle - x, middle + y) ||
                      pel != sheet.pel(middle + x, middle - y) ||
                      pel != sheet.pel(middle + y, middle + x);
        }
    return uneven;
}

TEST("a line there and a line back cover the same pels, and circles are symmetrical")
{
    Sheet sheet(size, size);
    GpiSetMix(sheet, MIX_INVERT);
    // Each pel is inverted by the way there and again by the way back, so a slanting line that
    // rounds differently in one direction leaves white pels. One pair runs on from the end, the
    // other moves there first.
    for (int32_t x = 0; x < size; x += 3) {
        sheet.moveTo(x, 0);
        sheet.lineTo(size - 1 - x / 2, size - 1);
        sheet.lineTo(x, 0);
        sheet.moveTo(0, x);
        sheet.lineTo(size - 1, x / 3);
        sheet.moveTo(size - 1, x / 3);
        sheet.lineTo(0, x);
    }
    sheet.moveTo(0, 0);
    CHECK_EQUAL(sheet.count(0, all), size * size);

    GpiSetMix(sheet, MIX_OVERPAINT);
    GpiSetColor(sheet, COLOR_WHITE);
    for (int32_t radius = 1; radius < 31; ++radius) {
        check::Case label(radius);
        sheet.fill(all, 0);
        CHECK_EQUAL(unevenPels(sheet, 31, radius), 0);
        // Filling covers the outline, whatever the height.
        setArc(sheet, radius, 1 + radius * 7 % 30);
        sheet.fill(all, 0);
        // Uses the centre at which unevenPels left the current position. The height varies with
        // the radius: 10 gives 1 + 70 % 30 = 11.
        GpiFullArc(sheet, SHAPE_FILL, FIXED_ONE);
        const int32_t filled = sheet.count(0xFFFFFF, all);
        GpiFullArc(sheet, SHAPE_OUTLINE, FIXED_ONE);
        // The outline goes on top of the fill and must add nothing.
        CHECK_EQUAL(sheet.count(0xFFFFFF, all), filled);
        // The outline reaches exactly the radius: a radius of 30 ends at 61, and 62 stays black.
        CHECK_EQUAL(sheet.pel(31 + radius, 31), 0xFFFFFF);
        CHECK_EQUAL(sheet.pel(31 + radius + 1, 31), 0);
    }

    Sheet large(256, 256);
    GpiSetColor(large, COLOR_WHITE);
    CHECK_EQUAL(unevenPels(large, 127, 121), 0);
}

TEST("dashes run on through a polyline; the alternating line fills the gaps of the halftone")
{
    Sheet sheet(size, size);
    GpiSetColor(sheet, COLOR_WHITE);
    GpiSetLineType(sheet, LINE_SHORT_DASH);
    const PelPoint corner[] = {{9, 0}, {9, 20}};
    sheet.moveTo(0, 0);
    GpiPolyLine(sheet, 2, corner);
    std::string dashes;
    for (int32_t i = 0; i < 10; ++i)
        dashes += sheet.pel(i, 0) ? '#' : '.';
    // Starts at 1 because the corner (9, 0) was already read as the last pel of the row. The dash
    // that begins at 7 goes round the corner and ends at (9, 1), which shows that the pattern does
    // not start afresh.
    for (int32_t i = 1; i < 11; ++i)
        dashes += sheet.pel(9, i) ? '#' : '.';
    CHECK_EQUAL(dashes, std::string("####...####...####.."));

    sheet.fill(all, 0);
    GpiSetLineType(sheet, LINE_ALTERNATE);
    GpiSetPattern(sheet, PATTERN_HALFTONE);
    sheet.moveTo(3, 4);
    sheet.box(SHAPE_FILL, 20, 30);
    // Needs no move, as a box leaves the position where it was. Along the edge the line supplies
    // the pels that the halftone left out, so all 18 of the bottom row are white, while the inside
    // keeps half of its 400.
    sheet.box(SHAPE_OUTLINE, 20, 30);
    CHECK_EQUAL(sheet.count(0xFFFFFF, {3, 4, 21, 5}), 18);
    CHECK_EQUAL(sheet.count(0xFFFFFF, {20, 4, 21, 31}), 27);
    CHECK_EQUAL(sheet.count(0xFFFFFF, {4, 5, 20, 30}), 16 * 25 / 2);

    sheet.fill(all, 0);
    GpiSetPattern(sheet, PATTERN_SOLID);
    GpiSetLineWidthGeom(sheet, 4);
    GpiBeginPath(sheet, 1);
    sheet.moveTo(20, 30);
    sheet.lineTo(39, 30);
    GpiEndPath(sheet);
    // The alternating line type is still set from above. It halves the 20 by 4 pels of the wide
    // line, too.
    GpiStrokePath(sheet, 1, 0);
    CHECK_EQUAL(sheet.count(0xFFFFFF, all), 20 * 4 / 2);
}

TEST("wide lines are as wide as their pen and have their ends and corners")
{
    struct Row
    {
        int32_t width, end, expected; // pels of a line over 21 pels
    };
    // The line covers 20 to 40, both included. Flat ends add nothing, so 3 wide gives 63; square
    // ends add 2 pels on each side, so 5 wide gives 5 * 25 = 125.
    for (const Row& row : {Row{1, END_FLAT, 21},
                           {2, END_FLAT, 42},
                           {3, END_FLAT, 63},
                           {5, END_SQUARE, 125},
                           {8, END_FLAT, 168}}) {
        check::Case label(row.width);
        Sheet sheet(size, size);
        GpiSetColor(sheet, COLOR_WHITE);
        GpiSetLineWidthGeom(sheet, row.width);
        GpiSetLineEnd(sheet, row.end);
        GpiBeginPath(sheet, 1);
        sheet.moveTo(20, 30);
        sheet.lineTo(40, 30);
        GpiEndPath(sheet);
        GpiStrokePath(sheet, 1, 0);
        CHECK_EQUAL(sheet.count(0xFFFFFF, all), row.expected);
    }

    // A line that comes back to where it began has a corner there, too.
    const PelPoint corners[] = {{50, 10}, {50, 50}, {10, 50}, {10, 10}};
    for (int32_t join : {JOIN_BEVEL, JOIN_ROUND, JOIN_MITRE})
        for (bool isBox : {true, false}) {
            Sheet sheet(size, size);
            GpiSetColor(sheet, COLOR_WHITE);
            GpiSetLineWidthGeom(sheet, 9);
            GpiSetLineJoin(sheet, join);
            GpiBeginPath(sheet, 1);
            sheet.moveTo(10, 10);
            isBox ? sheet.box(SHAPE_OUTLINE, 50, 50) : GpiPolyLine(sheet, 4, corners);
            GpiEndPath(sheet);
            GpiStrokePath(sheet, 1, 0);
            // The pen reaches 4 pels to either side of 10, from 6 to 14. Only a mitre fills the
            // outermost pel of the corner, while (8, 8) lies on the slant of a bevel and belongs
            // to every join.
            CHECK_EQUAL(sheet.pel(6, 6) == 0xFFFFFF, join == JOIN_MITRE);
            CHECK_EQUAL(sheet.pel(8, 8), 0xFFFFFF);
            CHECK_EQUAL(sheet.pel(30, 14), 0xFFFFFF);
            CHECK_EQUAL(sheet.pel(30, 15), 0);
        }
}

TEST("a wide arc begins at its start, wherever between the pels that lies")
{
    for (int32_t start = 0; start < 360; start += 15) {
        check::Case label(start);
        Sheet sheet(size, size);
        GpiSetColor(sheet, COLOR_WHITE);
        GpiSetLineWidthGeom(sheet, 11);
        setArc(sheet, 22, 22);
        const PelPoint center = {32, 32};
        // Without this the path would begin with a line from the old position to the start of the
        // arc, and that would cover the pels examined here.
        GpiSetLineType(sheet, LINE_INVISIBLE); // moves there
        GpiPartialArc(sheet, &center, FIXED_ONE, start * FIXED_ONE, 0);
        GpiSetLineType(sheet, LINE_SOLID);
        GpiBeginPath(sheet, 1);
        GpiPartialArc(sheet, &center, FIXED_ONE, start * FIXED_ONE, 180 * FIXED_ONE);
        GpiEndPath(sheet);
        GpiStrokePath(sheet, 1, 0);
        // On a radius of 22, 8 degrees make 22 * 8 * pi / 180 = 3.07 pels. The pen spans radii 17
        // to 27, so the ones tried below would be painted if the arc began too early.
        const double before = (start - 8) * std::numbers::pi / 180; // 3 pels
        for (int32_t radius = 18; radius <= 26; ++radius)
            CHECK_EQUAL(sheet.pel(32 + std::lround(radius * std::cos(before)),
                                  32 + std::lround(radius * std::sin(before))),
                        0);
    }
}

TEST("a wide chord has corners where the line and the arc meet")
{
    constexpr int32_t radius = 20, sweep = 200;
    const PelPoint center = {32, 32};
    for (int32_t start = 0; start < 360; start += 15) {
        check::Case label(start);
        Sheet sheet(size, size);
        GpiSetColor(sheet, COLOR_WHITE);
        GpiSetLineWidthGeom(sheet, 19);
        GpiSetLineJoin(sheet, JOIN_ROUND);
        setArc(sheet, radius, radius);
        GpiSetLineType(sheet, LINE_INVISIBLE); // moves there
        // Moves to where the arc will end. The arc in the path is then preceded by a line from
        // there to its start, which is the chord, and the figure closes with two corners.
        GpiPartialArc(sheet, &center, FIXED_ONE, (start + sweep) * FIXED_ONE, 0);
        GpiSetLineType(sheet, LINE_SOLID);
        GpiBeginPath(sheet, 1);
        GpiPartialArc(sheet, &center, FIXED_ONE, start * FIXED_ONE, sweep * FIXED_ONE);
        GpiEndPath(sheet);
        GpiStrokePath(sheet, 1, 0);
        // Outwards, between the ends of both.
        for (const auto& [corner, out] :
             {std::pair(start, start - 40), {start + sweep, start + 240}})
            for (int32_t far = 0; far < 8; ++far) {
                // Walks up to 7 pels outwards from a corner, which a round join of a pen 19 wide
                // covers with its radius of about 9. Taking the function as a parameter lets one
                // formula serve both coordinates, and its type selects the double version of
                // cosine and sine.
                const auto at = [&, corner = corner, out = out](double (*part)(double)) {
                    constexpr double degree = std::numbers::pi / 180;
                    return 32 +
                           std::lround(radius * part(corner * degree) + far * part(out * degree));
                };
                CHECK_EQUAL(sheet.pel(at(std::cos), at(std::sin)), 0xFFFFFF);
            }
    }
}

TEST("wide lines of a scaled drawing are equally wide wherever they lie")
{
    constexpr Fixed scale = 58'000; // 3.54 pels for a width of 4
    for (uint16_t bits : {8, 24}) {
        Sheet sheet(400, 10, bits);
        GpiSetColor(sheet, COLOR_WHITE);
        GpiSetLineWidthGeom(sheet, 4);
        // The last element is a plain 1 and not FIXED_ONE; only the four factors are fixed-point
        // numbers.
        const TransformMatrix matrix = {scale, 0, 0, 0, scale, 0, 0, 0, 1};
        GpiSetModelTransformMatrix(sheet, 9, &matrix, TRANSFORM_REPLACE);
        for (int32_t x = 10; x < 430; x += 11) {
            sheet.fill({0, 0, 400, 10}, 0);
            GpiBeginPath(sheet, 1);
            sheet.moveTo(x, -10);
            sheet.lineTo(x, 30);
            GpiEndPath(sheet);
            GpiStrokePath(sheet, 1, 0);
            // The lines fall on different fractions of a pel, so rounding each edge by itself
            // would give 3 pels here and 4 there.
            CHECK_EQUAL(sheet.count(0xFFFFFF, {0, 5, 400, 6}), 4);
        }
    }
}

static void crossLines(int32_t penWidth)
{
    constexpr int32_t width = 300, height = 200, lines = 2000;
    Sheet together(width, height), single(width, height);
    for (const Sheet* sheet : {&together, &single}) {
        GpiSetColor(*sheet, COLOR_WHITE);
        GpiSetLineWidthGeom(*sheet, penWidth);
    }
    // With XOR a pel that two lines of the path cover would turn black again if both painted it.
    // The other sheet simply paints over, one path per line, and so shows what is covered at all.
    GpiSetMix(together, MIX_XOR);
    GpiBeginPath(together, 1);
    for (int32_t i = 0; i < lines; ++i) {
        // The remainders scatter the ends without chance and keep them on the sheet: x is at most
        // 58 * 5 = 290 or 42 * 7 = 294, y at most 198.
        const PelPoint from = {i * 37 % 59 * 5, i * 101 % 197},
                       to = {i * 71 % 43 * 7, i * 53 % 199};
        GpiMove(together, &from);
        GpiLine(together, &to);
        GpiBeginPath(single, 1);
        GpiMove(single, &from);
        GpiLine(single, &to);
        GpiEndPath(single);
        GpiStrokePath(single, 1, 0);
    }
    GpiEndPath(together);
    GpiStrokePath(together, 1, 0);
    int32_t covered = 0, different = 0;
    for (PelPoint at = {0, 0}; at.y < height; ++at.y)
        for (at.x = 0; at.x < width; ++at.x) {
            covered += GpiQueryPel(single, &at) != 0;
            different += GpiQueryPel(single, &at) != GpiQueryPel(together, &at);
        }
    // A blank or a full sheet would make the comparison below worthless.
    CHECK(covered > 0 && covered < width * height);
    CHECK_EQUAL(different, 0);
}

TEST("lines that cross thousands of times cover what each of them does, once")
{
    for (int32_t width : {1, 3})
        crossLines(width);
}

TEST("a wide dashed line looks the same however far it comes")
{
    // One dot and its gap take three widths, so lengths that differ by whole periods of 12 must
    // give the same phase.
    constexpr int32_t width = 4, period = 3 * width;
    auto drawn = [&](int32_t from, int32_t to) {
        Sheet sheet(size, size);
        GpiSetColor(sheet, COLOR_WHITE);
        GpiSetLineWidthGeom(sheet, width);
        GpiSetLineType(sheet, LINE_DOT);
        GpiBeginPath(sheet, 1);
        sheet.moveTo(from, 20);
        sheet.lineTo(to, 20);
        sheet.lineTo(to, 40);
        sheet.lineTo(from, 40);
        GpiEndPath(sheet);
        GpiStrokePath(sheet, 1, 0);
        std::string picture;
        for (int32_t y = 0; y < size; ++y)
            for (int32_t x = 0; x < size; ++x)
                picture += sheet.pel(x, y) ? '#' : '.';
        return picture;
    };
    const std::string near = drawn(-period, 2 * period);
    // Keeps two blank pictures from passing as equal.
    CHECK(near.find('#') != std::string::npos);
    CHECK_EQUAL(drawn(-10'000 * period, 2 * period), near);
    // Both corners lie beyond the right edge. The way there and the way back are each longer by
    // 19,980 whole periods, so the returning line at 40 must also show its dots in the same
    // places.
    CHECK_EQUAL(drawn(-period, 20'000 * period), drawn(-period, 20 * period));
}

TEST("quarter turns are exact, and a matrix comes back as it was set")
{
    // A corner mark turned about the middle of a 13 by 13 field.
    for (int32_t quarter = 0; quarter < 4; ++quarter) {
        check::Case label(quarter);
        Sheet sheet(13, 13);
        TransformMatrix matrix = {FIXED_ONE, 0, 0, 0, FIXED_ONE, 0, 0, 0, 1};
        const PelPoint middle = {6, 6};
        CHECK(GpiRotate(sheet, &matrix, TRANSFORM_ADD, quarter * 90 * FIXED_ONE, &middle));
        CHECK(GpiSetModelTransformMatrix(sheet, 9, &matrix, TRANSFORM_REPLACE));
        TransformMatrix back;
        CHECK(GpiQueryModelTransformMatrix(sheet, 9, &back));
        CHECK(!memcmp(&back, &matrix, sizeof back));
        GpiSetColor(sheet, COLOR_WHITE);
        sheet.moveTo(0, 0);
        sheet.lineTo(12, 0);
        sheet.moveTo(0, 0);
        sheet.box(SHAPE_FILL, 1, 3);
        // Where the end of the line at (12, 0) arrives after each quarter turn about (6, 6),
        // counterclockwise.
        const PelPoint ends[] = {{12, 0}, {12, 12}, {0, 12}, {0, 0}};
        CHECK_EQUAL(sheet.pel(ends[quarter].x, ends[quarter].y), 0xFFFFFF);
        // The line has 13 pels and the box 2 * 4 = 8, two of which lie on the line. A turn that
        // rounded unevenly would lose or double some.
        CHECK_EQUAL(sheet.count(0xFFFFFF, {0, 0, 13, 13}), 13 + 6);
    }
}

TEST("transforms are put before or behind each other, and points convert between page and device")
{
    Sheet sheet(size, size);
    TransformMatrix shift = {FIXED_ONE, 0, 0, 0, FIXED_ONE, 0, 10, 0, 1}, twice = shift;
    const PelPoint origin = {0, 0}, left = {-10, 0};
    const Fixed factors[] = {2 * FIXED_ONE, 2 * FIXED_ONE};
    // Takes back the shift of 10 before scaling, so that what remains is a pure doubling.
    CHECK(GpiTranslate(sheet, &twice, TRANSFORM_ADD, &left));
    CHECK(GpiScale(sheet, &twice, TRANSFORM_ADD, factors, &origin));
    CHECK_EQUAL(twice.m31, 0);
    CHECK_EQUAL(twice.m11, 2 * FIXED_ONE);

    TransformMatrix now;
    CHECK(GpiSetModelTransformMatrix(sheet, 9, &shift, TRANSFORM_REPLACE));
    CHECK(GpiSetModelTransformMatrix(sheet, 9, &twice, TRANSFORM_ADD));
    GpiQueryModelTransformMatrix(sheet, 9, &now);
    // Added behind, the doubling also applies to the shift: (0 + 10) * 2 = 20. Put in front, it
    // comes first and the shift stays 10.
    CHECK_EQUAL(now.m31, 20);
    CHECK(GpiSetModelTransformMatrix(sheet, 9, &shift, TRANSFORM_REPLACE));
    CHECK(GpiSetModelTransformMatrix(sheet, 9, &twice, TRANSFORM_PREEMPT));
    GpiQueryModelTransformMatrix(sheet, 9, &now);
    CHECK_EQUAL(now.m31, 10);

    const PelSize page{};
    CHECK(GpiSetPS(sheet, &page, UNITS_TWIPS));
    PelPoint inch = {1440, 720};
    // Converts in place. An inch has 1440 twips and here 96 pels, so 15 twips make one pel; the
    // doubling and the shift set above do not show in the result.
    CHECK(GpiConvert(sheet, SPACE_PAGE, SPACE_DEVICE, 1, &inch));
    CHECK(inch.x == 96 && inch.y == 48);
    CHECK(GpiConvert(sheet, SPACE_DEVICE, SPACE_PAGE, 1, &inch));
    CHECK(inch.x == 1440 && inch.y == 720);
    CHECK_EQUAL(GpiQueryPS(sheet, nullptr), UNITS_TWIPS);
}

TEST("absurd coordinates end quickly and draw what of them can be seen")
{
    Sheet sheet(size, size);
    GpiSetColor(sheet, COLOR_WHITE);
    sheet.moveTo(INT32_MIN, 7);
    // The distance between these ends does not fit into 32 bits, and only 64 of the pels lie on
    // the sheet.
    CHECK_EQUAL(sheet.lineTo(INT32_MAX, 7), DRAW_OK);
    CHECK_EQUAL(sheet.count(0xFFFFFF, all), size);
    sheet.moveTo(INT32_MIN, INT32_MIN);
    CHECK_EQUAL(sheet.box(SHAPE_FILL, INT32_MAX, INT32_MAX), DRAW_OK);
    CHECK_EQUAL(sheet.count(0xFFFFFF, all), size * size);
    sheet.fill({INT32_MIN, 10, INT32_MAX, 20}, 0);
    // The rows 10 to 19 turn black, however far the rectangle extends sideways.
    CHECK_EQUAL(sheet.count(0, all), size * 10);
    setArc(sheet, INT32_MAX, INT32_MAX);
    sheet.moveTo(0, 0);
    for (int32_t control : {SHAPE_FILL, SHAPE_OUTLINE})
        CHECK_EQUAL(GpiFullArc(sheet, control, INT32_MAX), DRAW_OK);
    // Takes the width to its limit and then down to a thin pen; what counts is that stroking comes
    // back with success.
    for (int32_t width : {INT32_MAX, 2}) {
        GpiSetLineWidthGeom(sheet, width);
        GpiSetLineType(sheet, LINE_DOT);
        GpiBeginPath(sheet, 1);
        sheet.lineTo(INT32_MAX, INT32_MIN);
        GpiEndPath(sheet);
        CHECK_EQUAL(GpiStrokePath(sheet, 1, 0), DRAW_OK);
    }
    GpiBeginPath(sheet, 1);
    sheet.moveTo(INT32_MIN, INT32_MIN);
    sheet.box(SHAPE_OUTLINE, INT32_MAX, INT32_MAX);
    GpiEndPath(sheet);
    // Destroying succeeds only for a region that exists, so this also checks that the huge outline
    // could be turned into one.
    CHECK(GpiDestroyRegion(sheet, GpiPathToRegion(sheet, 1, FILL_WINDING)));
}
