// Pictures in fewer colours, on a display of 16 bits.
#include "igbitmap.hpp"
#include "imagecolors.h"
#include "sheet.h"
#include "tests/platform/window/realserver.h"
#include <algorithm>
#include <cmath>
#include <vector>

static constexpr long side = 64;

// Draws the bitmap on a sheet of its own and reads it back row by row from y = 0, so the pel at
// (x, y) lands at index y * side + x. Results of two calls can therefore be compared element by
// element.
static std::vector<std::int32_t> pelsOf(const IGBitmap& bitmap)
{
    Sheet sheet(side, side);
    bitmap.drawOn(sheet);
    std::vector<std::int32_t> pels;
    for (PelPoint point = {0, 0}; point.y < side; ++point.y)
        for (point.x = 0; point.x < side; ++point.x)
            pels.push_back(GpiQueryPel(sheet.handle(), &point));
    return pels;
}

static double greenOf(const std::vector<std::int32_t>& pels)
{
    double sum = 0;
    // The shift binds tighter than the mask: 0x646566 becomes 0x6465 and then 0x65, a green of
    // 101.
    for (std::int32_t pel : pels)
        sum += pel >> 8 & 0xFF;
    return sum / static_cast<double>(pels.size());
}

// All of a colour that the display hasn't, but for a corner of another one that it shows alike.
CHILD(showsWithFewerColors)
{
    // With six bits for green, 101 >> 2 and 102 >> 2 are both 25, so the display can't tell these
    // two apart, but the bitmap can.
    const IColor most(100, 101, 102), corner(100, 102, 102);
    Sheet sheet(side, side);
    sheet.setDrawOperation(Bundle::fill).setFillColor(most);
    sheet.draw(IGRectangle(IRectangle(0, 0, side - 1, side - 1)));
    sheet.setFillColor(corner).draw(IGRectangle(IRectangle(0, 0, 7, 7)));
    for (const auto option : {IGBitmap::errorDiffusion, IGBitmap::halftone}) {
        IGBitmap bitmap(sheet, IRectangle(0, 0, side, side));
        const std::vector<std::int32_t> full = pelsOf(bitmap);
        const auto shown = pelsOf(bitmap.setViewOption(option));
        // The mask holds the low three bits of red, two of green and three of blue, which a pel of
        // 5, 6 and 5 bits has no room for.
        CHECK(std::ranges::none_of(shown, [](std::int32_t pel) { return pel & 0x070307; }));
        CHECK(std::ranges::count(shown, shown.front()) < side * side);
        CHECK(std::abs(greenOf(shown) - greenOf(full)) < 2);

        // The rectangle to (7, 7) includes its last row and column, hence 8 * 8 pels. Had the
        // match been made on the display's colours, more than the corner would be cut out.
        const auto cut = pelsOf(bitmap.setTransparentColor(corner));
        CHECK_EQUAL(std::ranges::count(cut, 0xFFFFFF), 8 * 8);
        // Two half turns cancel each other, so any difference from the first picture would mean
        // that the bitmap had stored reduced colours.
        bitmap.resetTransparentColor().rotateBy180().rotateBy180().setViewOption(IGBitmap::normal);
        CHECK(pelsOf(bitmap) == full);
    }
    return 0;
}

TEST("view options spread a display's few colours, and the picture keeps its own")
{
    const Server server(16);
    const char* const variables[] = {server.display.c_str(), nullptr};
    const check::Ending ending = check::run(showsWithFewerColors, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}

TEST("each reduction has its palette, whose own colours stay even")
{
    using enum IColorMapping;
    const struct
    {
        IColorMapping mapping;
        // What pel() must answer: an index into the palette, or the colour itself at 24 bits. For
        // 0x336699 the steps of 0x33 are 1, 2 and 3, and 1 * 36 + 2 * 6 + 3 is 51.
        unsigned bits, place, color; // one of the palette
    } cases[] = {
        {blackAndWhite, 1, 1, 0x000000},       {sixteenColors, 4, 8, 0xCCCCCC},
        {eightColors, 4, 6, 0xFFFF00},         {sixteenGreys, 4, 5, 0x555555},
        {sevenByEightByFour, 8, 74, 0x5549AA}, {sixBySixBySix, 8, 51, 0x336699},
        {highBits, 24, 0x5549AA, 0x5549AA},
    };
    for (const auto& [mapping, bits, place, color] : cases)
        for (const auto method : {IColorMethod::nearest, IColorMethod::errorDiffusion}) {
            check::Case label(static_cast<long>(mapping));
            IImage image(side, side, 24);
            for (long i = 0; i < side * side; ++i)
                image.setPel(i % side, i / side, color);
            const IImage reduced = modConvertBpp(image, mapping, method);
            CHECK_EQUAL(reduced.bits(), bits);
            long kept = 0;
            for (long i = 0; i < side * side; ++i)
                kept += reduced.pel(i % side, i / side) == place;
            CHECK_EQUAL(kept, side * side);
            CHECK_EQUAL(reduced.colorAt(0, 0), color);
        }
}
