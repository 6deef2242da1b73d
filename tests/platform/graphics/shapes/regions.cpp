/*
 * Checks regions by painting or clipping with them on small sheets and counting the pels that
 * change. Rectangles leave out their right and top edges, so the expected counts are plain
 * products of width and height. A region is a handle of its own, not tied to the space on which it
 * was made, and a space that clips with it keeps the shape apart from the handle. The tests
 * therefore move and destroy regions while they are in use, and then look at both the handle and
 * what is drawn.
 */
#include "platform/graphics/regions.h"
#include "check.h"
#include "tests/platform/graphics/sheet.h"
#include <initializer_list>

static RegionHandle regionOf(const Sheet& sheet, const PelRect& rectangle)
{
    return GpiCreateRegion(sheet, 1, &rectangle);
}

TEST("regions combine as sets of pels, also into one of the sources")
{
    Sheet sheet(20, 20);
    GpiSetColor(sheet, COLOR_WHITE);
    struct Row
    {
        int32_t mode, pels;
    };
    // The squares have 100 pels each and share 5 by 5. That gives 100 + 100 - 25 = 175 for OR, 175
    // - 25 = 150 for XOR and 100 - 25 = 75 for DIFF.
    for (const Row& row : {Row{COMBINE_OR, 175},
                           {COMBINE_COPY, 100},
                           {COMBINE_XOR, 150},
                           {COMBINE_AND, 25},
                           {COMBINE_DIFF, 75}})
        for (bool intoSource : {false, true}) {
            check::Case label(row.mode);
            const RegionHandle one = regionOf(sheet, {0, 0, 10, 10});
            const RegionHandle other = regionOf(sheet, {5, 5, 15, 15});
            const RegionHandle target = intoSource ? one : GpiCreateRegion(sheet, 0, nullptr);
            CHECK(GpiCombineRegion(sheet, target, one, other, row.mode));
            sheet.fill({0, 0, 20, 20}, 0);
            CHECK_EQUAL(GpiPaintRegion(sheet, target), DRAW_OK);
            CHECK_EQUAL(sheet.count(0xFFFFFF, {0, 0, 20, 20}), row.pels);
            for (RegionHandle region : {one, other})
                CHECK(GpiDestroyRegion(sheet, region));
            // When the target is the first source, the loop above has already destroyed it, and a
            // second attempt must fail.
            CHECK_EQUAL(GpiDestroyRegion(sheet, target), !intoSource);
        }
}

TEST("a clip region keeps its shape in the space whatever becomes of the region")
{
    Sheet sheet(20, 20);
    const PelPoint away = {100, 0};
    // Starts with a value that is no answer here, so that the 0 checked below must have been
    // written by the call.
    RegionHandle previous = 7;
    const RegionHandle region = regionOf(sheet, {2, 2, 6, 6});
    CHECK(GpiSetClipRegion(sheet, region, &previous));
    CHECK_EQUAL(previous, 0);
    CHECK_EQUAL(GpiQueryClipRegion(sheet), region);
    // Moves the region right off the sheet. The fill still reaches 4 by 4 = 16 pels, so the clip
    // did not move with it.
    CHECK(GpiOffsetRegion(sheet, region, &away));
    sheet.fill({0, 0, 20, 20}, 0xFFFFFF);
    CHECK_EQUAL(sheet.count(0xFFFFFF, {0, 0, 20, 20}), 16);

    CHECK(GpiDestroyRegion(sheet, region));
    CHECK(!GpiDestroyRegion(sheet, region));
    // With the region gone there is no handle to report, yet the fill below is still held to the
    // same 16 pels.
    CHECK_EQUAL(GpiQueryClipRegion(sheet), 0);
    sheet.fill({0, 0, 20, 20}, 0x00FF00);
    CHECK_EQUAL(sheet.count(0x00FF00, {0, 0, 20, 20}), 16);

    CHECK(GpiErase(sheet));
    CHECK_EQUAL(sheet.count(0xFFFFFF, {0, 0, 20, 20}), 16);

    // An empty region as clip lets nothing through, whereas the handle 0 further down takes the
    // clip away and opens all 400 pels.
    const RegionHandle empty = GpiCreateRegion(sheet, 0, nullptr);
    CHECK(GpiSetClipRegion(sheet, empty, &previous));
    CHECK_EQUAL(previous, 0);
    sheet.fill({0, 0, 20, 20}, 0x0000FF);
    CHECK_EQUAL(sheet.count(0x0000FF, {0, 0, 20, 20}), 0);
    CHECK(GpiSetClipRegion(sheet, 0, &previous));
    CHECK_EQUAL(previous, empty);
    sheet.fill({0, 0, 20, 20}, 0x0000FF);
    CHECK_EQUAL(sheet.count(0x0000FF, {0, 0, 20, 20}), 400);
    CHECK(GpiDestroyRegion(sheet, empty));
}

TEST("everything that draws stays inside a clip of several pieces")
{
    Sheet sheet(40, 40);
    const PelRect pieces[] = {{0, 0, 10, 40}, {12, 5, 30, 9}, {20, 20, 21, 40}};
    const RegionHandle clip = GpiCreateRegion(sheet, 3, pieces);
    const auto countOutside = [&](int32_t color) {
        // Subtracting piece by piece is right only because the pieces do not overlap; a shared pel
        // would be taken off twice.
        int32_t sum = sheet.count(color, {0, 0, 40, 40});
        for (const PelRect& piece : pieces)
            sum -= sheet.count(color, piece);
        return sum;
    };
    CHECK(GpiSetClipRegion(sheet, clip, nullptr));
    GpiSetColor(sheet, 0x123456);
    const ArcParams arc = {18, 18, 0, 0};
    GpiSetArcParams(sheet, &arc);
    sheet.moveTo(20, 20);
    GpiFullArc(sheet, SHAPE_FILL, FIXED_ONE);
    sheet.moveTo(0, 0);
    sheet.lineTo(39, 39);
    const PelPoint at = {0, 15};
    GpiCharStringAt(sheet, &at, 7, "MMMMMMM");
    const BitmapHandle bitmap = WinGetSysBitmap(1, SYSBITMAP_FOLDER);
    const PelPoint points[] = {{0, 0}, {39, 39}, {0, 0}, {16, 16}};
    // Proves that something was drawn at all. It comes before the bitmap, whose OR can change the
    // colour of these pels.
    CHECK(sheet.count(0x123456, pieces[0]) > 100);
    CHECK(GpiWCBitBlt(sheet, bitmap, 4, points, ROP_SRCPAINT, SHRINK_IGNORE));
    // The pieces hold 10 * 40, 18 * 4 and 1 * 20 pels. The other 1108 must still be black.
    CHECK_EQUAL(countOutside(0), 1600 - 400 - 72 - 20);
    CHECK(GpiDeleteBitmap(bitmap));
    CHECK(GpiDestroyRegion(sheet, clip));
}

TEST("regions outlive the space they were made on and may lie anywhere")
{
    RegionHandle region;
    {
        Sheet sheet(4, 4);
        region = regionOf(sheet, {-50, -50, -40, -40});
    }
    Sheet sheet(20, 20);
    const PelPoint back = {50, 50};
    CHECK(GpiOffsetRegion(sheet, region, &back));
    CHECK(GpiPaintRegion(sheet, region));
    GpiSetColor(sheet, COLOR_WHITE);
    CHECK(GpiPaintRegion(sheet, region));
    CHECK_EQUAL(sheet.count(0xFFFFFF, {0, 0, 10, 10}), 100);
    // A rectangle without width is accepted and makes the region empty. Painting it then succeeds
    // and changes nothing.
    const PelRect none = {5, 5, 5, 9};
    CHECK(GpiSetRegion(sheet, region, 1, &none));
    sheet.fill({0, 0, 20, 20}, 0);
    CHECK(GpiPaintRegion(sheet, region));
    CHECK_EQUAL(sheet.count(0, {0, 0, 20, 20}), 400);
    CHECK(GpiDestroyRegion(sheet, region));
    CHECK_EQUAL(GpiPaintRegion(sheet, region), DRAW_ERROR);
    CHECK(!GpiSetRegion(sheet, region, 0, nullptr));
    CHECK(!GpiOffsetRegion(sheet, region, &back));
    CHECK(!GpiCombineRegion(sheet, region, region, region, COMBINE_OR));
    // A count of 0 needs no rectangles, but a count of 2 without them and a negative count are
    // refused.
    CHECK_EQUAL(GpiCreateRegion(sheet, 2, nullptr), 0);
    CHECK_EQUAL(GpiCreateRegion(sheet, -1, &none), 0);
}
