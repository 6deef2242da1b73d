/*
 * Builds small bitmaps, draws or copies them through the Gpi calls and compares single pels with
 * colours written as 0xRRGGBB. A Sheet stands for the space in those calls and also holds a bitmap
 * that can be used by its handle. Before GpiWCBitBlt copies from such a handle, the tests take the
 * bitmap out of its space by setting 0; GpiBitBlt copies from space to space instead.
 */
#include "platform/graphics/bitmaps.h"
#include "check.h"
#include "tests/platform/graphics/sheet.h"
#include <cstring>
#include <initializer_list>
#include <vector>

static BitmapInfo infoOf(uint32_t width, uint32_t height, uint16_t bits)
{
    BitmapInfo info{};
    info.header = {sizeof info.header, width, height, 1, bits};
    return info;
}

// Rows are padded to whole groups of four bytes: 13 pels of 24 bits are 312 bits, and (312 + 31) /
// 32 * 4 gives 40 bytes instead of 39.
static size_t rowSize(size_t width, size_t bits) { return (bits * width + 31) / 32 * 4; }

TEST("rows go in and come out alike at every depth and odd widths")
{
    for (uint16_t bits : {1, 4, 8, 24}) {
        check::Case label(bits);
        constexpr uint32_t width = 13, height = 5;
        BitmapInfo info = infoOf(width, height, bits);
        // The highest index of the colour table, which also serves as the mask for one pel: 1, 15
        // or 255. At 24 bits it is 0, and the loop below then sets a single black entry.
        const int32_t last = bits < 24 ? (1 << bits) - 1 : 0;
        for (int32_t i = 0; i <= last; ++i) {
            const auto level = static_cast<uint8_t>(last ? i * 255 / last : 0);
            info.colors[i] = {level, level, level, 0};
        }
        // back starts with 0xEE, so bytes that the query does not write cannot pass for zeros.
        std::vector<uint8_t> rows(rowSize(width, bits) * height), back(rows.size(), 0xEE);
        Sheet sheet(width, height, bits);
        // Only whole bytes are filled: at 1 bit 13 * 1 / 8 is 1, so the pels from the ninth on
        // keep index 0, as does the padding.
        for (size_t y = 0; y < height; ++y)
            for (size_t x = 0; x < width * bits / 8; ++x)
                rows[y * rowSize(width, bits) + x] = static_cast<uint8_t>(x * 37 + y * 11 + 0x1B);

        const BitmapHandle bitmap =
            GpiCreateBitmap(sheet, &info.header, BITMAP_WITH_DATA, rows.data(), &info);
        CHECK(bitmap != 0);
        GpiSetBitmap(sheet, bitmap);
        BitmapInfo got = infoOf(width, height, bits);
        CHECK_EQUAL(GpiQueryBitmapBits(sheet, 0, height, back.data(), &got), height);

        // The indices may differ, the colours not.
        const auto colorAt = [&](const std::vector<uint8_t>& data, const BitmapInfo& table,
                                 size_t x, size_t y) -> int32_t {
            const uint8_t* row = data.data() + y * rowSize(width, bits);
            if (bits == 24)
                return row[3 * x] | row[3 * x + 1] << 8 | row[3 * x + 2] << 16;
            const size_t perByte = 8 / bits;
            // The leftmost pel sits in the highest bits. At 4 bits, pel 0 is shifted down by 8 - 4
            // * 1 = 4 and pel 1 by 0; at 1 bit, pel 9 is in byte 1 and is shifted by 6.
            const int index = row[x / perByte] >> (8 - bits * (x % perByte + 1)) & last;
            const BitmapColor& color = table.colors[index];
            return color.blue | color.green << 8 | color.red << 16;
        };
        int32_t differing = 0;
        for (size_t y = 0; y < height; ++y)
            for (size_t x = 0; x < width; ++x) {
                const int32_t expected = colorAt(rows, info, x, y);
                differing +=
                    colorAt(back, got, x, y) != expected ||
                    sheet.pel(static_cast<int32_t>(x), static_cast<int32_t>(y)) != expected;
            }
        CHECK_EQUAL(differing, 0);
        GpiSetBitmap(sheet, 0);
        CHECK(GpiDeleteBitmap(bitmap));
    }
}

TEST("a copy without a colour table keeps the colours")
{
    // A fixed table of the usual sixteen colours would lose 0x123456 and 0x00FF01, so the copy has
    // to take over the colours themselves.
    constexpr int32_t colors[] = {0x800000, 0x123456, 0xFFFFFF, 0x00FF01};
    for (uint16_t bits : {4, 8}) {
        Sheet original(4, 1, bits), copy(4, 1, bits);
        for (int32_t i = 0; i < 4; ++i)
            original.fill({i, 0, i + 1, 1}, colors[i]);
        GpiSetBitmap(original, 0);
        // GpiWCBitBlt counts the target's second corner in but the source's out, so {3, 0} and {4,
        // 1} both describe four pels in one row.
        const PelPoint points[] = {{0, 0}, {3, 0}, {0, 0}, {4, 1}};
        CHECK(GpiWCBitBlt(copy, original.bitmap, 4, points, ROP_SRCCOPY, SHRINK_IGNORE));
        for (int32_t i = 0; i < 4; ++i)
            CHECK_EQUAL(copy.pel(i, 0), colors[i]);
    }
}

TEST("a one-bit bitmap takes the colours of the space, and keeps its bits among its like")
{
    Sheet bits(4, 4, 1), sheet(4, 4), other(4, 4, 1);
    bits.fill({0, 0, 2, 4}, 0xFFFFFF);
    CHECK_EQUAL(bits.pel(0, 0), 0xFFFFFF);
    CHECK_EQUAL(bits.pel(3, 0), 0);
    GpiSetBitmap(bits, 0);
    const PelPoint points[] = {{0, 0}, {3, 3}, {0, 0}, {4, 4}};
    // On the colour sheet set bits take the foreground and clear bits the background. On the
    // one-bit sheet the same two colours have no effect, and the bits stay white and black.
    for (Sheet* target : {&sheet, &other}) {
        GpiSetColor(*target, 0x0000AA);
        GpiSetBackColor(*target, 0xFFFF00);
        CHECK(GpiWCBitBlt(*target, bits.bitmap, 4, points, ROP_SRCCOPY, SHRINK_IGNORE));
    }
    CHECK_EQUAL(sheet.pel(0, 0), 0x0000AA);
    CHECK_EQUAL(sheet.pel(3, 0), 0xFFFF00);
    CHECK_EQUAL(other.pel(0, 0), 0xFFFFFF);
    CHECK_EQUAL(other.pel(3, 0), 0);
}

TEST("stretching repeats pels; shrinking drops, ORs or ANDs them")
{
    Sheet source(4, 1), sheet(8, 8);
    constexpr int32_t colors[] = {0x0F0000, 0xF00000, 0x0000FF, 0x00000F};
    for (int32_t i = 0; i < 4; ++i)
        source.fill({i, 0, i + 1, 1}, colors[i]);
    GpiSetBitmap(source, 0);
    const PelPoint larger[] = {{0, 0}, {7, 7}, {0, 0}, {4, 1}};
    CHECK(GpiWCBitBlt(sheet, source.bitmap, 4, larger, ROP_SRCCOPY, SHRINK_OR));
    for (int32_t i = 0; i < 8; ++i)
        CHECK_EQUAL(sheet.pel(i, i), colors[i / 2]);

    struct Row
    {
        uint32_t option;
        int32_t left, right;
    };
    // Each target pel stands for two of the source. The left pair 0x0F0000 and 0xF00000 gives
    // 0xFF0000 with OR, 0 with AND, and its first pel with SHRINK_IGNORE.
    const PelPoint smaller[] = {{0, 0}, {1, 0}, {0, 0}, {4, 1}};
    for (const Row& row : {Row{SHRINK_OR, 0xFF0000, 0x0000FF},
                           {SHRINK_AND, 0, 0x00000F},
                           {SHRINK_IGNORE, 0x0F0000, 0x0000FF}}) {
        check::Case label(row.option);
        CHECK(GpiWCBitBlt(sheet, source.bitmap, 4, smaller, ROP_SRCCOPY, row.option));
        CHECK_EQUAL(sheet.pel(0, 0), row.left);
        CHECK_EQUAL(sheet.pel(1, 0), row.right);
    }
    const PelPoint single[] = {{5, 5}, {5, 5}, {2, 0}, {3, 1}};
    CHECK(GpiWCBitBlt(sheet, source.bitmap, 4, single, ROP_SRCCOPY, SHRINK_IGNORE));
    CHECK_EQUAL(sheet.pel(5, 5), 0x0000FF);
    // The neighbour still has its colour from the enlargement, colors[6 / 2], so a target with
    // equal corners is one pel and no more.
    CHECK_EQUAL(sheet.pel(6, 5), colors[3]);
}

TEST("a space copies from itself as if the source stood still")
{
    Sheet sheet(6, 1);
    for (int32_t i = 0; i < 6; ++i)
        sheet.fill({i, 0, i + 1, 1}, i + 1);
    // Moves the colours 1 to 6 one pel right, which has to give 1 1 2 3 4 5. Copying in place from
    // the left would spread the 1 over the whole row.
    const PelPoint right[] = {{1, 0}, {6, 1}, {0, 0}};
    CHECK(GpiBitBlt(sheet, sheet, 3, right, ROP_SRCCOPY, 0));
    for (int32_t i = 0; i < 6; ++i)
        CHECK_EQUAL(sheet.pel(i, 0), i ? i : 1);
    // What has no pel in the source stays.
    const PelPoint outside[] = {{0, 0}, {6, 1}, {4, 0}};
    // The source starts at pel 4, so only the first two pels have one there and become 4 and 5;
    // the others keep what they had.
    CHECK(GpiBitBlt(sheet, sheet, 3, outside, ROP_SRCCOPY, 0));
    CHECK_EQUAL(sheet.pel(1, 0), 5);
    CHECK_EQUAL(sheet.pel(2, 0), 2);
}

TEST("a tagged bitmap fills with its own colours, a one-bit one with the space's, and outlives its "
     "handle")
{
    Sheet sheet(8, 8), tile(2, 2), bits(2, 2, 1);
    tile.fill({0, 0, 1, 2}, 0x111111);
    tile.fill({1, 0, 2, 2}, 0x222222);
    bits.fill({0, 0, 1, 2}, 0xFFFFFF);
    const BitmapHeader header = {sizeof header, 1, 1, 1, 24};
    const BitmapHandle black = GpiCreateBitmap(sheet, &header, 0, nullptr, nullptr);
    CHECK(GpiSetBitmapId(sheet, tile.bitmap, 7));
    CHECK(GpiSetBitmapId(sheet, bits.bitmap, 8));
    CHECK(GpiSetBitmapId(sheet, black, 9));
    // The tag 9 goes on filling with these pels after the handle is gone, and still counts as one
    // of the three sets.
    CHECK(GpiDeleteBitmap(black));
    GpiSetColor(sheet, 0xAA0000);
    GpiSetBackColor(sheet, 0x00BB00);
    GpiSetBackMix(sheet, MIX_OVERPAINT);

    struct Row
    {
        int32_t set, even, odd;
    };
    const PelPoint origin = {1, 0};
    // The pattern starts at x = 1, so pel 2 takes the tile's column 1 and pel 3 its column 0. This
    // is why the even pels below have the right column's colour.
    GpiSetPatternRefPoint(sheet, &origin);
    for (const Row& row : {Row{7, 0x222222, 0x111111},
                           {8, 0x00BB00, 0xAA0000},
                           {9, 0, 0},
                           {0, 0xAA0000, 0xAA0000}}) {
        check::Case label(row.set);
        CHECK(GpiSetPatternSet(sheet, row.set));
        sheet.moveTo(0, 0);
        CHECK(sheet.box(SHAPE_FILL, 7, 7));
        CHECK_EQUAL(sheet.pel(2, 3), row.even);
        CHECK_EQUAL(sheet.pel(3, 3), row.odd);
    }
    CHECK_EQUAL(GpiQueryNumberSetIds(sheet), 3);
    CHECK(GpiDeleteSetId(sheet, 7));
    CHECK_EQUAL(GpiQueryNumberSetIds(sheet), 2);
}

TEST("damaged headers, short data and dead handles get their answers")
{
    Sheet sheet(4, 4);
    struct Row
    {
        const char* name;
        BitmapHeader header;
    };
    constexpr uint32_t full = sizeof(BitmapHeader);
    for (const Row& row : {Row{"length", {17, 1, 1, 1, 24}},
                           {"planes", {full, 1, 1, 2, 24}},
                           {"16 bits", {full, 1, 1, 1, 16}},
                           {"no width", {full, 0, 1, 1, 24}},
                           {"no height", {full, 1, 0, 1, 24}},
                           {"too large", {full, 0xFFFFFFFF, 0xFFFFFFFF, 1, 24}},
                           {"too many pels", {full, 0xFFFF, 0xFFFF, 1, 24}}}) {
        check::Case label(row.name);
        CHECK_EQUAL(GpiCreateBitmap(sheet, &row.header, 0, nullptr, nullptr), 0);
    }
    CHECK_EQUAL(GpiCreateBitmap(sheet, nullptr, 0, nullptr, nullptr), 0);

    // The data holds one of four rows and says so.
    BitmapInfo info = infoOf(4, 4, 24);
    // Four pels of 24 bits make a row of 12 bytes, so only the first row has data, and only its 4
    // pels may turn white.
    info.header.dataSize = 12;
    const std::vector<uint8_t> row(12, 0xFF);
    const BitmapHandle bitmap =
        GpiCreateBitmap(sheet, &info.header, BITMAP_WITH_DATA, row.data(), &info);
    GpiSetBitmap(sheet, bitmap);
    CHECK_EQUAL(sheet.count(0xFFFFFF, {0, 0, 4, 4}), 4);
    CHECK_EQUAL(sheet.pel(4, 0), -1);
    CHECK_EQUAL(sheet.pel(0, -1), -1);
    const BitmapHeader four = info.header;
    info.header.width = 0;
    // The header for the bitmap is good here; the width of 0 in the description of the data is
    // enough for a refusal.
    CHECK_EQUAL(GpiCreateBitmap(sheet, &four, BITMAP_WITH_DATA, row.data(), &info), 0);

    BitmapHeaderShort brief;
    // The length tells the query how much it may fill. 16 reaches as far as bits, so dataSize
    // keeps its 0.
    BitmapHeader header = {16};
    CHECK(GpiQueryBitmapInfoHeader(bitmap, &header));
    CHECK(header.width == 4 && header.bits == 24 && header.dataSize == 0);
    CHECK(GpiDeleteBitmap(bitmap));
    CHECK(!GpiDeleteBitmap(bitmap));
    CHECK(!GpiQueryBitmapParameters(bitmap, &brief));
    CHECK(!GpiQueryBitmapInfoHeader(bitmap, &header));
    CHECK_EQUAL(sheet.pel(0, 0), 0xFFFFFF); // the space goes on with the pels
    const PelPoint points[] = {{0, 0}, {1, 1}, {0, 0}, {1, 1}};
    CHECK_EQUAL(GpiWCBitBlt(sheet, bitmap, 4, points, ROP_SRCCOPY, 0), DRAW_ERROR);
    CHECK_EQUAL(GpiWCBitBlt(sheet, sheet.bitmap, 4, nullptr, ROP_SRCCOPY, 0), DRAW_ERROR);
    CHECK_EQUAL(GpiBitBlt(sheet, 0, 3, points, ROP_SRCCOPY, 0), DRAW_ERROR);
    int32_t format[2];
    CHECK(GpiQueryDeviceBitmapFormats(sheet, 2, format));
    CHECK(format[0] == 1 && format[1] == 24);
}
