/*
 * Draws pointers, system bitmaps and bitmaps from resources into small sheets, and judges them by
 * their headers and by counts of pels in known colours. A pointer is drawn by way of its info: the
 * query yields a mask of two squares, one above the other, and perhaps a colour bitmap, which
 * drawInThreeSteps lays on the ground with three blits. The tests also settle who owns a handle:
 * bitmaps that a pointer query lends go with the pointer, while copied pointers and loaded bitmaps
 * belong to whoever asked for them.
 */
#include "check.h"
#include "platform/graphics/pictures/resourcepicture.h"
#include "platform/kernel/modules.h"
#include "tests/platform/graphics/sheet.h"
#include <initializer_list>

// Draws a pointer as an icon control does: AND, OR, XOR.
static void drawInThreeSteps(const Sheet& sheet, const PointerInfo& info, int32_t size)
{
    // A one-bit mask takes its colours from the space. Its set bits count as white, which AND
    // keeps and XOR inverts; its clear bits count as black, which AND blackens and XOR keeps.
    GpiSetColor(sheet, COLOR_WHITE);
    GpiSetBackColor(sheet, COLOR_BLACK);
    // Targets include their upper corner and sources do not, hence size - 1 against size. For 32,
    // rows 32 to 63 of the mask land unstretched on rows 0 to 31.
    const PelPoint upper[] = {{0, 0}, {size - 1, size - 1}, {0, size}, {size, 2 * size}};
    const PelPoint lower[] = {{0, 0}, {size - 1, size - 1}, {0, 0}, {size, size}};
    CHECK_EQUAL(GpiWCBitBlt(sheet, info.mask, 4, upper, ROP_SRCAND, SHRINK_IGNORE), DRAW_OK);
    if (info.color)
        CHECK_EQUAL(GpiWCBitBlt(sheet, info.color, 4, lower, ROP_SRCPAINT, SHRINK_IGNORE), DRAW_OK);
    CHECK_EQUAL(GpiWCBitBlt(sheet, info.mask, 4, lower, ROP_SRCINVERT, SHRINK_IGNORE), DRAW_OK);
}

TEST("every system pointer draws over a coloured ground in three steps")
{
    constexpr int32_t ground = 0x00FF80, size = 32;
    for (int32_t id : {1, 2, 3, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 18, 19, 20, 21, 22}) {
        check::Case label(id);
        const PointerHandle pointer = WinQuerySysPointer(1, id, false);
        PointerInfo info{};
        CHECK(WinQueryPointerInfo(pointer, &info));
        BitmapHeaderShort header;
        CHECK(GpiQueryBitmapParameters(info.mask, &header));
        CHECK_EQUAL(header.width, size);
        CHECK_EQUAL(header.height, 2 * size);
        CHECK_EQUAL(header.bits, 1);

        Sheet sheet(size, size);
        sheet.fill({0, 0, size, size}, ground);
        drawInThreeSteps(sheet, info, size);
        const int32_t left = sheet.count(ground, {0, 0, size, size});
        // Pels that still have the ground's colour are the transparent ones. Of 1024, more than
        // 100 must be left and more than 30 must have changed, which rules out a solid square as
        // well as an empty picture.
        CHECK(left > 100 && left < size * size - 30);
        CHECK_EQUAL(sheet.pel(0, size - 1), ground);
    }
    CHECK_EQUAL(WinQuerySysPointer(1, 4, false), 0);
    CHECK_EQUAL(WinQuerySysPointer(1, 99, true), 0);
}

TEST("a pointer copies its bitmaps and keeps them as long as it lives")
{
    Sheet mask(16, 32, 1), color(16, 16);
    color.fill({0, 0, 16, 16}, 0x123456);
    const PointerInfo given = {true, 3, 4, mask.bitmap, color.bitmap, 0, 0};
    const PointerHandle pointer = WinCreatePointerIndirect(1, &given);
    CHECK(pointer != 0);
    // Clears the caller's bitmap after the pointer was made. The 256 pels of 0x123456 counted
    // below can then come only from the pointer's own copy, as the blank mask blackens the ground
    // and inverts nothing.
    color.fill({0, 0, 16, 16}, 0);

    PointerInfo first{}, second{};
    CHECK(WinQueryPointerInfo(pointer, &first));
    CHECK(WinQueryPointerInfo(pointer, &second));
    CHECK(first.mask == second.mask && first.color == second.color);
    CHECK(first.mask != mask.bitmap && first.color != color.bitmap);
    CHECK_EQUAL(first.hotSpotX, 3);
    Sheet sheet(16, 16);
    drawInThreeSteps(sheet, first, 16);
    CHECK_EQUAL(sheet.count(0x123456, {0, 0, 16, 16}), 256);

    CHECK(WinDestroyPointer(pointer));
    CHECK(!WinDestroyPointer(pointer));
    CHECK(!WinQueryPointerInfo(pointer, &first));
    // This handle was lent by the second query and went with the pointer, so nothing is left to
    // delete.
    CHECK(!GpiDeleteBitmap(second.mask));
    const PointerInfo damaged = {true, 0, 0, 0x30000001, 0, 0, 0};
    CHECK_EQUAL(WinCreatePointerIndirect(1, &damaged), 0);
}

TEST("the shared system pointer stays, a copy is the caller's")
{
    const PointerHandle shared = WinQuerySysPointer(1, POINTER_WAIT, false);
    CHECK_EQUAL(WinQuerySysPointer(1, POINTER_WAIT, false), shared);
    // Destroying the shared pointer is refused, and the query that follows shows that it still
    // works.
    CHECK(!WinDestroyPointer(shared));
    PointerInfo info{};
    CHECK(WinQueryPointerInfo(shared, &info));
    const PointerHandle copy = WinQuerySysPointer(1, POINTER_WAIT, true);
    CHECK(copy != shared);
    CHECK(WinDestroyPointer(copy));
}

TEST("each system bitmap comes fresh, the check boxes four abreast")
{
    const BitmapHandle one = WinGetSysBitmap(1, SYSBITMAP_CHECK_BOXES);
    const BitmapHandle other = WinGetSysBitmap(1, SYSBITMAP_CHECK_BOXES);
    // Deleting one bitmap before looking at the other shows that the two calls did not hand out
    // the same one.
    CHECK(GpiDeleteBitmap(one));
    BitmapHeaderShort header;
    CHECK(GpiQueryBitmapParameters(other, &header));
    CHECK_EQUAL(header.width, 4 * header.height);
    CHECK(GpiDeleteBitmap(other));
    for (int32_t id : {6, 8, 15, 16, 17, 18, 19, 22, 23, 24, 25, 29, 30, 34, 35, 46, 47})
        CHECK(GpiDeleteBitmap(WinGetSysBitmap(1, id)));
    CHECK_EQUAL(WinGetSysBitmap(1, 7), 0);
}

// Two sizes of one picture, as the resource compiler lays them down.
static constexpr struct
{
    uint32_t count = 2;
    // The pictures differ in depth as well as size, 2 by 1 with 24 bits and 2 by 2 with one bit,
    // so the depth of a loaded bitmap tells which was chosen.
    ResourcePictureHeader small = {2, 1, 0, 0, 24};
    uint32_t smallPels[2] = {0xFF0000FF, 0xFF00FF00};
    ResourcePictureHeader large = {2, 2, 0, 0, 1};
    uint32_t largePels[4] = {0xFFFFFFFF, 0xFF000000, 0xFF000000, 0xFF000000};
} pictures;

TEST("bitmaps load from resources, in the nearest size and stretched to what was asked for")
{
    constexpr uint32_t id = 9001, damagedId = 9002, missingId = 9003;
    // The second entry ends after the count, the first header and one of that picture's two pels,
    // so the header promises more than the data hold.
    static constexpr Resource resources[] = {
        {RESOURCE_BITMAP, id, &pictures, sizeof pictures},
        {RESOURCE_BITMAP, damagedId, &pictures, sizeof pictures.count + sizeof pictures.small + 4}};
    registerResources(&pictures, resources, 2);

    Sheet sheet(8, 8);
    const auto load = [&](int32_t width, int32_t height) {
        const BitmapHandle bitmap = GpiLoadBitmap(sheet, 0, id, width, height);
        const PelPoint points[] = {{0, 0}, {7, 7}, {0, 0}, {8, 8}};
        BitmapHeaderShort header{};
        CHECK(GpiQueryBitmapParameters(bitmap, &header));
        CHECK(GpiWCBitBlt(sheet, bitmap, 4, points, ROP_SRCCOPY, SHRINK_IGNORE));
        CHECK(GpiDeleteBitmap(bitmap));
        return header;
    };
    BitmapHeaderShort own = load(0, 0);
    CHECK(own.width == 2 && own.height == 1 && own.bits == 24);
    CHECK_EQUAL(sheet.pel(0, 0), 0x0000FF);
    CHECK_EQUAL(sheet.pel(1, 0), 0x00FF00);

    // The picture of 2 by 2 is nearer to 4 by 4 than the one of 2 by 1, as the single bit proves.
    // A size of 0 by 0 above gave the first picture unstretched.
    BitmapHeaderShort stretched = load(4, 4);
    CHECK(stretched.width == 4 && stretched.height == 4 && stretched.bits == 1);

    CHECK_EQUAL(GpiLoadBitmap(sheet, 0, missingId, 0, 0), 0);
    CHECK_EQUAL(GpiLoadBitmap(sheet, 0, damagedId, 0, 0), 0);
}
