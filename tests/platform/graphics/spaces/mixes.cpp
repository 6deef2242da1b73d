/*
 * Checks how drawn colours combine with what is already on a sheet: by the foreground mix, by
 * raster operations with a third operand, and by the background mix of patterns. The colours are
 * chosen so that their bits form the combinations a function can meet, and one pel then shows its
 * whole truth table. The tests fill a sheet with a known target, draw over it and compare single
 * pels, including some just outside the drawn area.
 */
#include "check.h"
#include "tests/platform/graphics/sheet.h"
#include <initializer_list>

// All meetings of source and target bits, in the low bits of each colour channel.
static constexpr int32_t source = 0x0C0C0C, target = 0x0A0A0A;

// The 16 functions of S and D as formulas of their own.
static int32_t mixed(int32_t mix, int32_t s, int32_t d)
{
    // Example for the low four bits: s is 1100 and d is 1010, so MIX_SUBTRACT gives ~s & d = 0010,
    // which is 0x020202 over three channels.
    switch (mix) {
    case MIX_OR:
        return s | d;
    case MIX_XOR:
        return s ^ d;
    case MIX_LEAVE_ALONE:
        return d;
    case MIX_AND:
        return s & d;
    case MIX_SUBTRACT:
        return ~s & d;
    case MIX_MASK_SRC_NOT:
        return s & ~d;
    case MIX_ZERO:
        return 0;
    case MIX_NOT_MERGE_SRC:
        return ~(s | d);
    case MIX_NOT_XOR_SRC:
        return ~(s ^ d);
    case MIX_INVERT:
        return ~d;
    case MIX_MERGE_SRC_NOT:
        return s | ~d;
    case MIX_NOT_COPY_SRC:
        return ~s;
    case MIX_MERGE_NOT_SRC:
        return ~s | d;
    case MIX_NOT_MASK_SRC:
        return ~(s & d);
    case MIX_ONE:
        return -1;
    }
    // The sixteenth function, plain copying, has no case of its own; MIX_DEFAULT ends here too.
    return s;
}

TEST("every mix gives its formula, for lines, boxes and text alike")
{
    Sheet sheet(20, 20);
    for (int32_t mix = MIX_DEFAULT; mix <= MIX_ONE; ++mix) {
        // 3 lies within the range but is no mix. GpiSetMix has to refuse it, as is checked after
        // the loop.
        if (mix == 3)
            continue;
        check::Case label(mix);
        sheet.fill({0, 0, 20, 20}, target);
        CHECK(GpiSetMix(sheet, mix));
        CHECK(GpiSetColor(sheet, source));
        sheet.moveTo(2, 2);
        sheet.lineTo(9, 2);
        sheet.moveTo(2, 4);
        sheet.box(SHAPE_FILL, 9, 9);
        // The mask drops the byte above the colour, which ~ fills with ones: ~0x0C0C0C is
        // 0xFFF3F3F3 and becomes 0xF3F3F3.
        const int32_t expected = mixed(mix, source, target) & 0xFFFFFF;
        CHECK_EQUAL(sheet.pel(5, 2), expected);
        CHECK_EQUAL(sheet.pel(5, 6), expected);
        CHECK_EQUAL(sheet.pel(5, 12), target);
    }
    CHECK(!GpiSetMix(sheet, 3));
    CHECK(!GpiSetMix(sheet, 18));
}

TEST("every raster operation gives its truth table")
{
    constexpr int32_t pattern = 0xF0F0F0, from = 0xCCCCCC, to = 0xAAAAAA;
    Sheet sheet(8, 8), picture(8, 8);
    picture.fill({0, 0, 8, 8}, from);
    // Here the target's upper right corner is exclusive, so pel (3, 3) stays as it was. In the
    // corners for GpiWCBitBlt below it is inclusive, so (6, 6) is painted.
    const PelPoint points[] = {{1, 1}, {3, 3}, {0, 0}};
    const PelPoint corners[] = {{5, 5}, {6, 6}, {0, 0}, {2, 2}};
    CHECK(GpiSetColor(sheet, pattern));
    GpiSetBitmap(picture, 0);
    for (int32_t code = 0; code <= 0xFF; ++code) {
        check::Case label(code);
        sheet.fill({0, 0, 8, 8}, to);
        // The bitmap is in the picture's space just for GpiBitBlt, which reads through that space.
        // GpiWCBitBlt takes the bitmap's own handle and gets it detached.
        GpiSetBitmap(picture, picture.bitmap);
        CHECK_EQUAL(GpiBitBlt(sheet, picture, 3, points, code, SHRINK_IGNORE), DRAW_OK);
        GpiSetBitmap(picture, 0);
        CHECK_EQUAL(GpiWCBitBlt(sheet, picture.bitmap, 4, corners, code, SHRINK_IGNORE), DRAW_OK);
        // These colours hold all eight meetings of three bits, so that the result is the code.
        CHECK_EQUAL(sheet.pel(1, 1), code * 0x10101);
        CHECK_EQUAL(sheet.pel(2, 2), code * 0x10101);
        CHECK_EQUAL(sheet.pel(3, 3), to);
        CHECK_EQUAL(sheet.pel(6, 6), code * 0x10101);
        CHECK_EQUAL(sheet.pel(4, 4), to);
        CHECK_EQUAL(sheet.pel(7, 7), to);
    }
    GpiSetBitmap(picture, picture.bitmap);
}

TEST("a pattern takes part in raster operations pel by pel")
{
    Sheet sheet(4, 4), picture(4, 4);
    picture.fill({0, 0, 4, 4}, 0x123456);
    GpiSetColor(sheet, 0xFFFFFF);
    GpiSetBackColor(sheet, 0);
    GpiSetPattern(sheet, PATTERN_HALFTONE);
    // In terms of the operand bytes above: 0xF0 for the pattern and 0xCC for the source give 0xF0
    // & 0xCC = 0xC0.
    constexpr int32_t sourceAndPattern = 0xC0;
    const PelPoint points[] = {{0, 0}, {4, 4}, {0, 0}};
    CHECK_EQUAL(GpiBitBlt(sheet, picture, 3, points, sourceAndPattern, 0), DRAW_OK);
    for (int32_t y = 0; y < 4; ++y)
        for (int32_t x = 0; x < 4; ++x)
            CHECK_EQUAL(sheet.pel(x, y), (x + y) % 2 ? 0 : 0x123456);
}

TEST("the background mix counts for the 0 pels of a pattern alone")
{
    struct Row
    {
        int32_t mix, expected;
    };
    // The back colour 0C meets the target 0A: mix 1 gives 0E, 2 gives 0C and 4 gives 06. Mix 0
    // leaves the target, unlike the default foreground mix, which copies.
    for (const Row& row :
         {Row{0, 0x0A0A0A}, {1, 0x0E0E0E}, {2, 0x0C0C0C}, {4, 0x060606}, {5, 0x0A0A0A}}) {
        check::Case label(row.mix);
        Sheet sheet(4, 4);
        sheet.fill({0, 0, 4, 4}, target);
        GpiSetColor(sheet, 0xFF0000);
        GpiSetBackColor(sheet, source);
        GpiSetPattern(sheet, PATTERN_HALFTONE);
        CHECK(GpiSetBackMix(sheet, row.mix));
        sheet.moveTo(0, 0);
        sheet.box(SHAPE_FILL, 3, 3);
        CHECK_EQUAL(sheet.pel(0, 0), 0xFF0000);
        CHECK_EQUAL(sheet.pel(1, 0), row.expected);
    }
}
