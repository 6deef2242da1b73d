/*
 * Checks text from the list of fonts to the pels on a sheet: metrics, widths, styles, transforms,
 * clipping, line breaking, writing direction, accents, emoji and code pages. Most tests pick a
 * font with fontsOf and useFont, measure with widthOf or GpiQueryTextBox, draw, and then count
 * pels or compare whole pictures, so that few expectations depend on the exact shape of a letter.
 * In the lists used here the first font is a strike and the last the scalable one. Tests that need
 * another locale, code page or a fresh process run as a CHILD, whose exit code 0 means success.
 */
#include "check.h"
#include "platform/graphics/bidi.h"
#include "platform/graphics/fonts.h"
#include "platform/graphics/rectangles.h"
#include "tests/platform/graphics/sheet.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <numeric>
#include <string>
#include <vector>

// Asks twice: with a count of 0 the call copies nothing and returns how many fonts there are, then
// it fills an array of that size and must return 0 fonts left over. A null face lists the fonts of
// every face, an unknown one gives an empty list.
static std::vector<FontMetrics> fontsOf(const char* face)
{
    int32_t count = 0;
    count = GpiQueryFonts(0, 3, face, &count, sizeof(FontMetrics), nullptr);
    std::vector<FontMetrics> fonts(static_cast<size_t>(count));
    CHECK_EQUAL(GpiQueryFonts(0, 3, face, &count, sizeof(FontMetrics), fonts.data()), 0);
    CHECK_EQUAL(count, std::ssize(fonts));
    return fonts;
}

// Puts a font of the list, with styles on top, to use as id 1.
static void useFont(SpaceHandle space, const FontMetrics& listed, uint16_t styles = 0)
{
    FontAttributes font{};
    font.usRecordLength = sizeof font;
    // The match number picks the listed font, so the face name can stay empty. Id 1 may already be
    // in use by the space; it is then redefined.
    font.lMatch = listed.lMatch;
    font.fsSelection = styles;
    CHECK(GpiCreateLogFont(space, nullptr, 1, &font) != 0);
    CHECK(GpiSetCharSet(space, 1));
}

// The advance of a text, which is where the next one would start. That point is box[4], and it has
// to agree with the distance between the box's left and right corners. This holds for level text,
// so callers measure before they turn the baseline.
static int32_t widthOf(SpaceHandle space, const std::string& text)
{
    PelPoint box[5];
    CHECK(GpiQueryTextBox(space, static_cast<int32_t>(text.size()), text.c_str(), 5, box));
    CHECK_EQUAL(box[2].x - box[0].x, box[4].x);
    return box[4].x;
}

TEST("each face comes in strikes at the device's resolution and as one scalable font")
{
    Sheet sheet;
    int32_t resolution[2];
    CHECK(DevQueryCaps(GpiQueryDevice(sheet), CAPS_HORIZONTAL_FONT_RES, 2, resolution));
    for (const char* face : {"Courier", "Helv", "Tms Rmn"}) {
        check::Case label(face);
        int32_t scalable = 0, eightPoints = 0, previous = 0;
        for (const FontMetrics& m : fontsOf(face)) {
            CHECK_EQUAL(m.szFacename, face);
            CHECK(m.sXDeviceRes == resolution[0] && m.sYDeviceRes == resolution[1]);
            // The match number identifies a font, so it can't be 0 or the same as that of the font
            // before it.
            CHECK(m.lMatch != 0 && m.lMatch != previous);
            previous = m.lMatch;
            CHECK_EQUAL(m.lMaxBaselineExt, m.lMaxAscender + m.lMaxDescender);
            CHECK(m.lMaxBaselineExt >= m.lEmHeight && m.lAveCharWidth > 0);
            CHECK_EQUAL(m.fsType == FONT_TYPE_FIXED, !strcmp(face, "Courier"));
            scalable += m.fsDefn == FONT_DEFN_OUTLINE;
            // Point sizes are in tenths, so 80 means 8 points.
            eightPoints += m.fsDefn == 0 && m.sNominalPointSize == 80;
        }
        CHECK_EQUAL(scalable, 1);
        CHECK_EQUAL(eightPoints, 1);
    }
    CHECK(fontsOf("no such face").empty());
    CHECK(fontsOf(nullptr).size() > fontsOf("Helv").size());
}

TEST("a text is as wide as the sum of its letters, in every style")
{
    Sheet sheet;
    const std::string text = "Width of 3 words, (summed)!";
    for (const FontMetrics& listed : fontsOf("Helv")) {
        if (listed.sNominalPointSize > 240)
            continue;
        int32_t plainWidth = 0;
        // The plus signs turn the constants into plain integers, which gives the list a single
        // element type.
        for (uint16_t styles : {0, +FONT_BOLD, FONT_BOLD | FONT_ITALIC, +FONT_OUTLINE}) {
            useFont(sheet, listed, styles);
            int32_t widths[256];
            CHECK(GpiQueryWidthTable(sheet, 0, 256, widths));
            const int32_t sum =
                std::accumulate(text.begin(), text.end(), 0, [&](int32_t total, char letter) {
                    // Through unsigned char, because a plain char may be signed and a byte from
                    // 0x80 up would then index before the table.
                    return total + widths[static_cast<unsigned char>(letter)];
                });
            CHECK_EQUAL(widthOf(sheet, text), sum);
            // The first style, plain, sets the width that bold, italic and outlined text must
            // keep. 0 stands for not measured yet.
            plainWidth = plainWidth ? plainWidth : sum;
            CHECK_EQUAL(sum, plainWidth);
            // In UTF-8 the bytes 0x80 to 0xBF just continue a character and take no width of their
            // own. A byte that starts one, such as 0xC3, has the average width, as the table can't
            // know which character follows.
            CHECK_EQUAL(widths[0x80] + widths[0xBF], 0);
            CHECK_EQUAL(widths[0xC3], listed.lAveCharWidth);
        }
    }
    CHECK_EQUAL(widthOf(sheet, ""), 0);
    PelPoint box[5];
    // With length 0 the text may be null. The box then has no width but keeps the height of the
    // font: box[0] is an upper corner and box[1] the lower one below it.
    CHECK(GpiQueryTextBox(sheet, 0, nullptr, 5, box));
    CHECK(box[0].y - box[1].y > 0);
}

TEST("characters beyond ASCII count as one, damaged ones too")
{
    Sheet sheet;
    // In a font of fixed width, the width of a text divided by that of one letter is the number of
    // characters.
    useFont(sheet, fontsOf("Courier")[4]);
    const int32_t letter = widthOf(sheet, "M");
    // Seven characters in eleven bytes: ö and ß take two each and the euro sign three.
    CHECK_EQUAL(widthOf(sheet, "Größe €"), 7 * letter);
    CHECK_EQUAL(widthOf(sheet, "a\xC3"), 2 * letter);
    // Neither 0xFF nor a lone 0x80 can start a character, so each counts as one. The cut off and
    // overlong sequences below also count byte by byte.
    CHECK_EQUAL(widthOf(sheet, "\xFF\x80"), 2 * letter);
    CHECK_EQUAL(widthOf(sheet, "\xE2\x82"), 2 * letter);
    CHECK_EQUAL(widthOf(sheet, "\xC0\xAF"), 2 * letter);
}

TEST("fonts are redefined, deleted and found missing without harm")
{
    Sheet sheet;
    const std::vector<FontMetrics> fonts = fontsOf("Helv");
    useFont(sheet, fonts[2]);
    const int32_t small = widthOf(sheet, "Text");
    // Defines id 1 anew while it is the current set. The text must be measured with the new font
    // at once, not with widths kept from the old one.
    useFont(sheet, fonts[10]);
    CHECK(widthOf(sheet, "Text") > small);
    CharacterAttributes saved;
    CHECK(GpiQueryAttrs(sheet, ATTRIBUTES_CHARACTER, CHARACTER_ALL, &saved));
    CHECK(GpiDeleteSetId(sheet, 1));
    // Deleting an id that is already gone still succeeds.
    CHECK(GpiDeleteSetId(sheet, 1));
    FontMetrics now, usual;
    CHECK(GpiQueryFontMetrics(sheet, sizeof now, &now));
    // Space 0 stands for the usual font here. A space whose current font was deleted has to fall
    // back to the same one.
    CHECK(GpiQueryFontMetrics(0, sizeof usual, &usual));
    CHECK_EQUAL(now.lMatch, usual.lMatch);
    // The saved attributes still name id 1, which no longer exists. Restoring them succeeds, but
    // the set falls back to 0 instead of a dangling id.
    CHECK(GpiSetAttrs(sheet, ATTRIBUTES_CHARACTER, CHARACTER_ALL, 0, &saved));
    CHECK_EQUAL(GpiQueryCharSet(sheet), 0);
    CHECK(!GpiSetCharSet(sheet, 1));
    saved.mix = 99;
    CHECK(!GpiSetAttrs(sheet, ATTRIBUTES_CHARACTER, CHARACTER_ALL, 0, &saved));

    FontAttributes font{};
    CHECK_EQUAL(GpiCreateLogFont(sheet, nullptr, 1, &font), 0);
    font.usRecordLength = sizeof font;
    font.lMatch = 0x7FFFFFFF;
    // Fills the name to its last byte, without a terminating zero. Together with a match number
    // that no font has, this must still end in a font that can be used.
    memset(font.szFacename, 'x', sizeof font.szFacename);
    CHECK(GpiCreateLogFont(sheet, nullptr, 1, &font));
    CHECK(GpiSetCharSet(sheet, 1));
    CHECK(widthOf(sheet, "Text") > 0);
    CHECK_EQUAL(GpiCreateLogFont(sheet, nullptr, 255, &font), 0);
}

TEST("scalable fonts follow the character box, strikes do not")
{
    Sheet sheet;
    const std::vector<FontMetrics> fonts = fontsOf("Helv");
    const FixedSize box = {40 * FIXED_ONE, 40 * FIXED_ONE};
    FontMetrics m;
    useFont(sheet, fonts.front());
    CHECK(GpiSetCharBox(sheet, &box));
    CHECK(GpiQueryFontMetrics(sheet, sizeof m, &m));
    // A strike has a fixed size, so the box of 40 leaves its em height as listed.
    CHECK_EQUAL(m.lEmHeight, fonts.front().lEmHeight);
    useFont(sheet, fonts.back());
    CHECK(GpiQueryFontMetrics(sheet, sizeof m, &m));
    CHECK_EQUAL(m.lEmHeight, 40);

    // A box of any size is brought within bounds.
    const FixedSize absurd = {INT32_MIN, INT32_MAX};
    CHECK(GpiSetCharBox(sheet, &absurd));
    CHECK(widthOf(sheet, "Text") > 0);
    CHECK(GpiSetCharBox(sheet, &box));

    // A baseline straight up: what was wide is now high.
    const int32_t width = widthOf(sheet, "Text");
    const PelPoint up = {0, 1};
    CHECK(GpiSetCharAngle(sheet, &up));
    PelPoint corners[5];
    CHECK(GpiQueryTextBox(sheet, 4, "Text", 5, corners));
    // With the baseline turned, the advance moves from x to y: the point after the text is as far
    // up as it was to the right before.
    CHECK_EQUAL(corners[4].y, width);
    CHECK_EQUAL(corners[4].x, 0);
}

TEST("bold letters keep apart when they are turned")
{
    Sheet sheet(80, 160);
    sheet.fill({0, 0, 80, 160}, 0xFFFFFF);
    useFont(sheet, fontsOf("Helv").back(), FONT_BOLD);
    const FixedSize size = {100 * FIXED_ONE, 100 * FIXED_ONE};
    // The angle is given as a direction, here straight up. The letters then extend to the left of
    // the baseline, hence a start near the right edge.
    const PelPoint up = {0, 1}, start = {78, 5};
    CHECK(GpiSetCharBox(sheet, &size) && GpiSetCharAngle(sheet, &up));
    CHECK_EQUAL(GpiCharStringAt(sheet, &start, 3, "ttt"), DRAW_OK);
    int32_t letters = 0;
    for (int32_t y = 1; y < 160; ++y) {
        const auto isEmpty = [&](int32_t row) {
            return sheet.count(0xFFFFFF, {0, row, 80, row + 1}) == 80;
        };
        // A letter begins where a row with ink follows an empty one. Letters that touch leave no
        // empty row between them and would be counted as one.
        letters += isEmpty(y - 1) && !isEmpty(y);
    }
    CHECK_EQUAL(letters, 3);
}

TEST("a narrow bold letter is as thick as the others when it is turned")
{
    const auto thickness = [](const char* letter) {
        Sheet sheet(80, 80);
        sheet.fill({0, 0, 80, 80}, 0xFFFFFF);
        useFont(sheet, fontsOf("Helv").back(), FONT_BOLD);
        const FixedSize size = {100 * FIXED_ONE, 100 * FIXED_ONE};
        const PelPoint up = {0, 1}, start = {78, 20};
        CHECK(GpiSetCharBox(sheet, &size) && GpiSetCharAngle(sheet, &up));
        CHECK_EQUAL(GpiCharStringAt(sheet, &start, 1, letter), DRAW_OK);
        // The turned stem lies level, so the one column at x = 40 crosses it from side to side.
        // The pels there that are not white are its thickness.
        return 80 - sheet.count(0xFFFFFF, {40, 0, 41, 80});
    };
    CHECK(thickness("I") > 10);
    CHECK(std::abs(thickness("l") - thickness("I")) <= 1);
}

TEST("italic letters fill their places like plain ones")
{
    const auto widthInPels = [](uint16_t style) {
        Sheet sheet(60, 60);
        sheet.fill({0, 0, 60, 60}, 0xFFFFFF);
        useFont(sheet, fontsOf("Tms Rmn").back(), style);
        const FixedSize size = {40 * FIXED_ONE, 40 * FIXED_ONE};
        const PelPoint start = {10, 15};
        CHECK(GpiSetCharBox(sheet, &size));
        CHECK_EQUAL(GpiCharStringAt(sheet, &start, 1, "Y"), DRAW_OK);
        int32_t columns = 0;
        for (int32_t x = 0; x < 60; ++x)
            columns += sheet.count(0xFFFFFF, {x, 0, x + 1, 60}) < 60;
        return columns;
    };
    CHECK(widthInPels(FONT_ITALIC) >= widthInPels(0));
}

TEST("what no font has is seen as a box, in every face and style")
{
    for (const char* face : {"Courier", "Helv", "Tms Rmn"})
        for (const int style : {0, int{FONT_BOLD}, int{FONT_ITALIC}})
            for (const std::string unknown : {"\u0378", "\xFF"}) {
                check::Case label(face);
                Sheet sheet;
                sheet.fill({0, 0, 64, 64}, 0xFFFFFF);
                useFont(sheet, fontsOf(face)[4], static_cast<uint16_t>(style));
                const PelPoint start = {10, 15};
                const auto length = static_cast<int32_t>(unknown.size());
                CHECK_EQUAL(GpiCharStringAt(sheet, &start, length, unknown.c_str()), DRAW_OK);
                // Some ink is enough: a text that no font can show must not vanish.
                CHECK(sheet.count(0xFFFFFF, {0, 0, 64, 64}) < 64 * 64);
            }
}

TEST("text is drawn in its box, from the baseline or from the lower left corner")
{
    Sheet sheet(100, 60);
    useFont(sheet, fontsOf("Helv")[6]);
    GpiSetColor(sheet, COLOR_WHITE);
    PelPoint box[5];
    CHECK(GpiQueryTextBox(sheet, 5, "Egypt", 5, box));
    const PelPoint at = {20, 20};
    // The box is relative to the starting point, so 20 is added to it. box[1].y is below the
    // baseline and negative, box[0].y is the top.
    const PelRect place = {20, 20 + box[1].y, 20 + box[4].x, 20 + box[0].y};
    CHECK_EQUAL(GpiCharStringAt(sheet, &at, 5, "Egypt"), DRAW_OK);
    const int32_t pels = sheet.count(0xFFFFFF, place);
    CHECK(pels > 50);
    // As many white pels on the whole sheet as in the box means that nothing was drawn outside it.
    CHECK_EQUAL(sheet.count(0xFFFFFF, {0, 0, 100, 60}), pels);
    // The stem of the E has to stand in the first two columns, directly at the starting point.
    CHECK(sheet.count(0xFFFFFF, {20, 20, 21, 40}) + sheet.count(0xFFFFFF, {21, 20, 22, 40}) > 8);

    sheet.fill({0, 0, 100, 60}, 0);
    CHECK(GpiSetTextAlignment(sheet, ALIGN_STANDARD, ALIGN_BOTTOM));
    CHECK_EQUAL(GpiCharStringAt(sheet, &at, 5, "Egypt"), DRAW_OK);
    // The point is now the lower left corner instead of a point on the baseline, so the same pels
    // are found in a box that starts at y = 20 and has the same height.
    CHECK_EQUAL(sheet.count(0xFFFFFF, {20, 20, place.right, 20 + place.top - place.bottom}), pels);

    // The page's units move a strike and leave its size.
    sheet.fill({0, 0, 100, 60}, 0);
    const PelSize page{};
    // A pel is 15 twips here, so (300, 300) is the same place as (20, 20) in pels.
    const PelPoint inTwips = {20 * 15, 20 * 15};
    // Keeping the attributes matters: the font, the colour and the bottom alignment are still
    // needed for the comparison.
    CHECK(GpiSetPS(sheet, &page, UNITS_TWIPS | SPACE_KEEP_ATTRIBUTES));
    CHECK_EQUAL(GpiCharStringAt(sheet, &inTwips, 5, "Egypt"), DRAW_OK);
    CHECK_EQUAL(sheet.count(0xFFFFFF, {20, 20, place.right, 20 + place.top - place.bottom}), pels);
    CHECK(GpiSetPS(sheet, &page, UNITS_PELS | SPACE_KEEP_ATTRIBUTES));

    const PelRect clip = {20, 20, 30, 60};
    sheet.fill({0, 0, 100, 60}, 0);
    CHECK_EQUAL(GpiCharStringPosAt(sheet, &at, &clip, CHARS_CLIP, 5, "Egypt", nullptr), DRAW_OK);
    CHECK_EQUAL(sheet.count(0xFFFFFF, {30, 0, 100, 60}), 0);
    CHECK(sheet.count(0xFFFFFF, clip) > 0);
    CHECK_EQUAL(GpiCharStringPosAt(0, &at, nullptr, 0, 5, "Egypt", nullptr), -1);
    // Clipping without a rectangle is an error, not a text drawn in full.
    CHECK_EQUAL(GpiCharStringPosAt(sheet, &at, nullptr, CHARS_CLIP, 5, "Egypt", nullptr), -1);
}

// How dark a pel is, of a sheet that was white.
static double inkAt(const Sheet& sheet, int32_t x, int32_t y)
{
    // One channel will do, as the text is black on white and its soft edges are grey: 0xFF gives
    // 0.0 and 0 gives 1.0.
    return (0xFF - (sheet.pel(x, y) & 0xFF)) / 255.0;
}

// Draws small text of the scalable Helv at the origin, so that the matrix alone decides its place
// and direction. The matrix stays set in the sheet afterwards, and later measuring has to reset it
// if it is to be in plain pels.
static void drawChanged(Sheet& sheet, const std::string& text, const TransformMatrix& change)
{
    sheet.fill({0, 0, 80, 80}, 0xFFFFFF);
    useFont(sheet, fontsOf("Helv").back());
    const FixedSize size = {11 * FIXED_ONE, 11 * FIXED_ONE};
    const PelPoint start{};
    CHECK(GpiSetCharBox(sheet, &size));
    CHECK(GpiSetModelTransformMatrix(sheet, 9, &change, TRANSFORM_REPLACE));
    CHECK_EQUAL(GpiCharStringAt(sheet, &start, static_cast<int32_t>(text.size()), text.c_str()),
                DRAW_OK);
}

TEST("narrow letters keep apart in a small text that is zoomed or upright")
{
    for (const double zoom : {1.0, 1.05, 1.1, 1.3})
        for (const bool isUpright : {false, true}) {
            const std::string name = std::to_string(zoom) + (isUpright ? " upright" : " level");
            check::Case label(name.c_str());
            const Fixed size = static_cast<Fixed>(zoom * FIXED_ONE);
            Sheet sheet(80, 80, 24);
            // The text starts at (20, 20) either way. The upright matrix turns x into y and y into
            // -x, so what was above the baseline lies to its left.
            drawChanged(sheet, "llll",
                        isUpright ? TransformMatrix{0, size, 0, -size, 0, 0, 20, 20, 1}
                                  : TransformMatrix{size, 0, 0, 0, size, 0, 20, 20, 1});
            int32_t letters = 0;
            for (int32_t at = 15; at < 40; ++at) {
                const auto ink = [&](int32_t along) {
                    // Both lines of pels run through the stems 3 pels from the baseline: at y = 23
                    // for level text, at x = 17 for upright text.
                    return isUpright ? inkAt(sheet, 17, along) : inkAt(sheet, along, 23);
                };
                // A letter counts where the ink rises from light to dark between neighbours. If
                // the gap between two stems fills up to 0.4 or more, the next stem is missed and
                // the count falls below 4.
                letters += ink(at - 1) < 0.4 && ink(at) > 0.6;
            }
            CHECK_EQUAL(letters, 4);
        }
}

TEST("letters on a slanting line are as far apart as on a level one")
{
    Sheet sheet(80, 80, 24);
    const std::string letter = "l  ";
    // 4/5 and 3/5 are the sides of a right triangle with a hypotenuse of 1, so the matrix turns
    // the text without changing its size.
    constexpr Fixed along = FIXED_ONE * 4 / 5, up = FIXED_ONE * 3 / 5;
    drawChanged(sheet, letter + letter + letter + letter + letter,
                {along, up, 0, -up, along, 0, 20, 10, 1});
    // Back to no transform, so that the step is measured in pels along the baseline.
    GpiSetModelTransformMatrix(sheet, 0, nullptr, TRANSFORM_REPLACE);
    const int32_t step = widthOf(sheet, letter);
    double ink[5]{}, places[5]{};
    for (int32_t y = 0; y < 80; ++y)
        for (int32_t x = 0; x < 80; ++x) {
            // How far along the slanting baseline a pel lies from the start at (20, 10). Pel (28,
            // 16) gives 6.4 + 3.6 + 1 = 11. The 1 keeps soft edges just before a letter's place
            // from falling to the letter before.
            const double place = (x - 20) * 0.8 + (y - 10) * 0.6 + 1;
            const auto which = static_cast<size_t>(std::clamp(place / step, 0.0, 4.0));
            ink[which] += inkAt(sheet, x, y);
            // Sums the places within the letter's own step, weighted by ink. Divided by the ink
            // this is the centre of the letter.
            places[which] += inkAt(sheet, x, y) * (place - static_cast<double>(which) * step);
        }
    for (size_t i = 1; i < std::size(ink); ++i)
        CHECK(std::abs(places[i] / ink[i] - places[0] / ink[0]) < 0.1);
}

TEST("nothing that is drawn of a text lies outside its boundary")
{
    constexpr int32_t size = 160;
    // Level, turned, and mirrored with a slant and half as much height again. The last one maps x
    // to -x + y / 2 and y to 1.5 y.
    const TransformMatrix changes[] = {
        {FIXED_ONE, 0, 0, 0, FIXED_ONE, 0, 60, 60, 1},
        {FIXED_ONE * 4 / 5, FIXED_ONE * 3 / 5, 0, -FIXED_ONE * 3 / 5, FIXED_ONE * 4 / 5, 0, 60, 60,
         1},
        {-FIXED_ONE, 0, 0, FIXED_ONE / 2, FIXED_ONE * 3 / 2, 0, 100, 60, 1}};
    // Among the texts are letters that may reach beyond their own width, accents on top of letters
    // and Arabic letters that join.
    for (const char* text : {"fj", "W\u00C5g", "e\u0301q", "\u0645\u0631\u062D", "\uAE00"})
        for (const uint16_t styles : {0, +FONT_ITALIC, +FONT_OUTLINE, +FONT_BOLD})
            for (const TransformMatrix& change : changes) {
                const std::string name = text + std::to_string(styles);
                check::Case label(name.c_str());
                Sheet sheet(size, size, 24);
                useFont(sheet, fontsOf("Tms Rmn").back(), styles);
                const FixedSize letter = {30 * FIXED_ONE, 30 * FIXED_ONE};
                CHECK(GpiSetCharBox(sheet, &letter));
                CHECK(GpiSetModelTransformMatrix(sheet, 9, &change, TRANSFORM_REPLACE));
                GpiSetColor(sheet, COLOR_WHITE);
                GpiSetDrawControl(sheet, DRAW_BOUNDARY, 1);
                const PelPoint start{};
                GpiCharStringAt(sheet, &start, static_cast<int32_t>(strlen(text)), text);
                PelRect boundary{};
                CHECK(GpiQueryBoundaryData(sheet, &boundary));
                // The boundary includes its last pels, while count and the sizes below leave out
                // the right and top edge, so both move out by one.
                ++boundary.right, ++boundary.top;
                // The black pels outside the boundary must be as many as there are pels outside
                // it. For a boundary of 50 by 40 that is 25600 - 2000 = 23600. This counts on a
                // new sheet being black.
                CHECK_EQUAL(sheet.count(0, {0, 0, size, size}) - sheet.count(0, boundary),
                            size * size - widthOf(boundary) * heightOf(boundary));
            }
}

TEST("of a letter that is larger than any screen comes what is seen")
{
    constexpr int32_t zoom = 3000, size = 16;
    Sheet sheet(64, 64, 24);
    useFont(sheet, fontsOf("Helv").back());
    const FixedSize letter = {size * FIXED_ONE, size * FIXED_ONE};
    CHECK(GpiSetCharBox(sheet, &letter));
    // Half the width of the letter after zooming, measured while the space still has no transform.
    // Moving by it to the left puts the middle of the stem at x = 0.
    const int32_t middle = widthOf(sheet, "l") * zoom / 2;
    const TransformMatrix change = {zoom * FIXED_ONE, 0, 0, 0, zoom * FIXED_ONE, 0, -middle,
                                    -size * zoom / 3, 1};
    CHECK(GpiSetModelTransformMatrix(sheet, 9, &change, TRANSFORM_REPLACE));
    GpiSetColor(sheet, COLOR_WHITE);
    const PelPoint start{};
    CHECK_EQUAL(GpiCharStringAt(sheet, &start, 1, "l"), DRAW_OK);
    // The letter is some 48000 pels high, and moving it down by a third of that leaves the sheet
    // inside its stem, so each pel has to be painted.
    CHECK_EQUAL(sheet.count(0xFFFFFF, {0, 0, 64, 64}), 64 * 64);
}

TEST("the box that a text is clipped to turns with it")
{
    Sheet sheet(120, 120);
    useFont(sheet, fontsOf("Helv").back());
    GpiSetColor(sheet, COLOR_WHITE);
    // Down by the angle of the box's diagonal: two of its corners come to the same height.
    const TransformMatrix turn = {FIXED_ONE * 4 / 5,
                                  -FIXED_ONE * 3 / 5,
                                  0,
                                  FIXED_ONE * 3 / 5,
                                  FIXED_ONE * 4 / 5,
                                  0,
                                  10,
                                  80,
                                  1};
    CHECK(GpiSetModelTransformMatrix(sheet, 9, &turn, TRANSFORM_REPLACE));
    const PelPoint at = {0, 10};
    // Gives the number of pels left black, so a larger result means that less was drawn.
    const auto drawnIn = [&](const PelRect& clip) {
        sheet.fill({0, 0, 120, 120}, 0);
        CHECK_EQUAL(GpiCharStringPosAt(sheet, &at, &clip, CHARS_CLIP, 5, "Egypt", nullptr),
                    DRAW_OK);
        return sheet.count(0, {0, 0, 120, 120});
    };
    CHECK_EQUAL(GpiCharStringAt(sheet, &at, 5, "Egypt"), DRAW_OK);
    const int32_t empty = sheet.count(0, {0, 0, 120, 120});
    CHECK(empty < 120 * 120);
    // A box around the whole text must cut nothing away, and the one above the text must let
    // nothing through. A box that was not turned along with the text would fail in one of the two.
    CHECK_EQUAL(drawnIn({0, 0, 80, 60}), empty);
    CHECK_EQUAL(drawnIn({0, 60, 80, 120}), 120 * 120);
}

// Draws the letters in every size of three faces and checks that no pel lies above the ascender or
// below the descender.
static void checkHeightOf(const std::string& letters)
{
    for (const char* face : {"Helv", "Tms Rmn", "Courier"})
        for (const FontMetrics& font : fontsOf(face)) {
            Sheet sheet(1000, 200);
            useFont(sheet, font);
            GpiSetColor(sheet, COLOR_WHITE);
            const PelPoint at = {20, 50};
            const auto length = static_cast<int32_t>(letters.size());
            CHECK_EQUAL(GpiCharStringAt(sheet, &at, length, letters.c_str()), DRAW_OK);
            const PelRect line = {0, 50 - font.lMaxDescender, 1000, 50 + font.lMaxAscender};
            // The rows outside the line must be black throughout. With a line height of 16 that is
            // 1000 * 184 pels, by which the whole sheet has more black than the line.
            CHECK_EQUAL(sheet.count(0, line),
                        sheet.count(0, {0, 0, 1000, 200}) - 1000 * (200 - font.lMaxBaselineExt));
        }
}

// Runs in a process of its own because the locale comes from its environment, LC_ALL, which the
// test below sets.
CHILD(writesVietnamese)
{
    checkHeightOf("CẪU, ỢT");
    return 0;
}

// Lists and fields clip each line to its box.
TEST("letters with accents keep within the height of their font")
{
    checkHeightOf("ÄÖÜÉÅÑçÇ");
    const char* const vietnamese[] = {"LC_ALL=vi_VN.UTF-8", nullptr};
    CHECK_EQUAL(check::run(writesVietnamese, "", vietnamese).exitCode, 0);
}

TEST("measuring and drawing a line of text agree wherever it is put")
{
    Sheet sheet(200, 60);
    for (uint32_t across : {0u, +TEXT_CENTER, +TEXT_RIGHT})
        for (uint32_t up : {0u, +TEXT_VCENTER, +TEXT_BOTTOM}) {
            check::Case label(static_cast<long>(across | up));
            const uint32_t flags = across | up | TEXT_MNEMONIC;
            PelRect extent = {10, 5, 190, 55}, place = extent;
            // Measuring changes extent, so the drawing below gets its own copy of the rectangle.
            // The length -1 takes the text up to its terminating zero, and the 8 returned counts
            // the ~ as well.
            CHECK_EQUAL(WinDrawText(sheet, -1, "~Save as", &extent, 0, 0, flags | TEXT_MEASURE), 8);
            // The ~ marks the letter after it and takes no room itself.
            CHECK_EQUAL(extent.right - extent.left, widthOf(sheet, "Save as"));
            // Left and right aligned text must touch its edge. Centred text is compared with
            // itself, so nothing is demanded of its left edge here.
            CHECK_EQUAL(extent.left, across == 0            ? 10
                                     : across == TEXT_RIGHT ? 190 - (extent.right - extent.left)
                                                            : extent.left);
            CHECK(up != TEXT_BOTTOM || extent.bottom == 5);
            CHECK(up != 0 || extent.top == 55);
            sheet.fill({0, 0, 200, 60}, 0);
            CHECK_EQUAL(WinDrawText(sheet, -1, "~Save as", &place, 0xFFFFFF, 0, flags), 8);
            const int32_t pels = sheet.count(0xFFFFFF, {0, 0, 200, 60});
            CHECK(pels > 50);
            // All the ink has to lie in the rectangle that measuring gave.
            CHECK_EQUAL(sheet.count(0xFFFFFF, extent), pels);
        }
}

TEST("a long text breaks at words, and every byte is used once")
{
    Sheet sheet(300, 200);
    struct Row
    {
        const char* text;
        int32_t letters; // that fit into a line
        std::vector<std::string> lines;
    };
    useFont(sheet, fontsOf("Courier")[4]);
    const int32_t letter = widthOf(sheet, "M");
    // A space at the end of a line needs no room: "one two " goes into 7 letters. A line end
    // belongs to the line before it, also as \r\n. A word that is too long breaks between letters,
    // and a width of 0 still takes one letter, so that the text comes to an end.
    for (const Row& row : {Row{"one two three", 7, {"one two ", "three"}},
                           {"one two three", 8, {"one two ", "three"}},
                           {"first\r\nsecond\n\nlast", 10, {"first\r\n", "second\n", "\n", "last"}},
                           {"unbreakable", 4, {"unbr", "eaka", "ble"}},
                           {"äöü äöü", 3, {"äöü ", "äöü"}},
                           {"wide", 0, {"w", "i", "d", "e"}},
                           {"", 5, {}}}) {
        check::Case label(row.text);
        const auto size = static_cast<int32_t>(strlen(row.text));
        std::vector<std::string> lines;
        for (int32_t used = 0; used < size;) {
            PelRect place = {0, 0, row.letters * letter, 100};
            // Without a measuring flag the call lays out one line and returns the bytes it used,
            // including spaces and line ends. The next round starts right behind them.
            const int32_t step =
                WinDrawText(sheet, size - used, row.text + used, &place, 0, 0, TEXT_WORDBREAK);
            CHECK(step > 0);
            // A step of 0 would repeat forever, so the loop ends after the failed check.
            if (step <= 0)
                break;
            lines.emplace_back(row.text + used, static_cast<size_t>(step));
            used += step;
        }
        CHECK_EQUAL(lines.size(), row.lines.size());
        CHECK(lines == row.lines);
    }
}

TEST("Japanese breaks between its letters, but not before what closes a sentence")
{
    Sheet sheet(300, 200);
    // The place has room for all three Japanese letters but not for the full stop after them. As
    // that can't start a line, the last letter goes down with it, and 3 + 2 * 3 = 9 bytes are
    // used.
    PelRect place = {0, 0, widthOf(sheet, "ab 日本語"), 100};
    const std::string text = "ab 日本語。次";
    CHECK_EQUAL(WinDrawText(sheet, text.size(), text.c_str(), &place, 0, 0, TEXT_WORDBREAK),
                strlen("ab 日本"));
}

// Under code page 932 a character has one byte or two, also when its second byte looks like ASCII.
CHILD(measureDoubleBytes)
{
    Sheet sheet;
    useFont(sheet, fontsOf("Courier")[4]);
    // The second byte, 0x5C, is a backslash in ASCII. Taken as two characters the text would be at
    // least two letters wide.
    const bool isOne = widthOf(sheet, "\x83\x5C") < 2 * widthOf(sheet, "M");
    PelRect place = {0, 0, 1, 100};
    // A place of one pel still takes a whole character, so both of its bytes are used and never
    // one alone.
    const int32_t used = WinDrawText(sheet, 4, "\x83\x5C\x83\x5C", &place, 0, 0, TEXT_WORDBREAK);
    return isOne && used == 2 ? 0 : 1;
}

CHILD(measureSingleBytes)
{
    Sheet sheet;
    useFont(sheet, fontsOf("Courier")[4]);
    // Five bytes are five characters here. The literal is split because the e would otherwise
    // count as another digit of \xE1.
    return widthOf(sheet, "Gr\x94\xE1"
                          "e") == 5 * widthOf(sheet, "M")
               ? 0
               : 1;
}

// Draws a text with the given direction settings and returns the pels row by row, 200 to a row.
// Two texts with equal pictures look the same, which lets the tests compare without knowing any
// letter's shape.
static std::vector<int32_t> pictureOf(const char* text, uint32_t bidi, uint32_t flags = 0)
{
    Sheet sheet(200, 20);
    setSpaceBidi(sheet, bidi);
    PelRect place{0, 0, 200, 20};
    sheet.fill(place, 0xFFFFFF);
    WinDrawText(sheet, -1, text, &place, 0, 0, flags);
    std::vector<int32_t> pels;
    for (int32_t i = 0; i < 200 * 20; ++i)
        pels.push_back(sheet.pel(i % 200, i / 200));
    return pels;
}

TEST("a text of several lines keeps its words apart on a single one")
{
    // Without word breaking the line end must show as a space, or the words would run together.
    CHECK(pictureOf("two\nlines", 0) == pictureOf("two lines", 0));
}

TEST("letters that run from right to left are drawn in their order and joined")
{
    // The second text is in the order in which it is seen from left to right, because it is drawn
    // with settings of 0, which leave the order as it is. With BIDI_STANDARD the first letter with
    // a direction decides where the text begins, and brackets are mirrored. BIDI_NUMERALS lets
    // digits follow the letters beside them: they stay as they are after Hebrew and change after
    // Arabic.
    const struct
    {
        const char *text, *seen;
        uint32_t settings;
    } cases[] = {
        {"אבג", "גבא", BIDI_STANDARD},
        {"one אב two", "one בא two", BIDI_STANDARD},
        {"אב one!", "!one בא", BIDI_STANDARD},
        {"אב one!", "בא one!", BIDI_STANDARD | BIDI_FROM_LEFT},
        {"one!", "!one", BIDI_STANDARD | BIDI_FROM_RIGHT},
        {"(אב) 12", "12 (בא)", BIDI_STANDARD},
        {"(אב) 12", "12 )בא(", BIDI_AS_READ},
        {"אב 12", "\u0661\u0662 בא", BIDI_STANDARD | BIDI_ARABIC_NUMERALS},
        {"12", "\u0661\u0662", BIDI_STANDARD | BIDI_ARABIC_NUMERALS},
        {"א 2", "2 א", BIDI_STANDARD | BIDI_NUMERALS}, // as beside them
        {"ب 2", "\u0662 ب", BIDI_STANDARD | BIDI_NUMERALS},
        {"بب", "بب", BIDI_STANDARD | BIDI_UNJOINED},
    };
    for (const auto& c : cases) {
        check::Case label(c.text);
        CHECK(pictureOf(c.text, c.settings) == pictureOf(c.seen, 0));
    }
    // Set in this very process, so it has to be taken back before the checks that follow.
    setenv("LC_ALL", "fa_IR.UTF-8", true); // where some digits look different
    CHECK(pictureOf("14", BIDI_STANDARD | BIDI_ARABIC_NUMERALS) == pictureOf("۱۴", 0));
    CHECK(pictureOf("۱۴", BIDI_STANDARD | BIDI_EUROPEAN_NUMERALS) == pictureOf("14", 0));
    unsetenv("LC_ALL");
    // The ~ belongs to the letter behind it and has to stay with that letter when the order is
    // reversed.
    CHECK(pictureOf("א~ב", BIDI_STANDARD, TEXT_MNEMONIC) == pictureOf("~בא", 0, TEXT_MNEMONIC));
    // The counterpart: with settings of 0 nothing may be reordered, otherwise the comparisons
    // above would prove nothing.
    CHECK(pictureOf("אב", BIDI_STANDARD) != pictureOf("אב", 0));
}

// Most letters of Pashto, Kurdish and others have no characters of their own for their joined
// forms.
TEST("letters join as their font has it, in every style and direction")
{
    const std::string word = "\u069A\u0627\u069A\u069A"; // two parts: alef joins no next one
    for (const uint16_t style : {0, +FONT_BOLD, +FONT_ITALIC})
        for (const int32_t turns : {0, 1}) {
            check::Case label(style * 10 + turns);
            Sheet sheet(200, 200, 24);
            sheet.fill({0, 0, 200, 200}, 0xFFFFFF);
            useFont(sheet, fontsOf("Helv").back(), style);
            const FixedSize size = {30 * FIXED_ONE, 30 * FIXED_ONE};
            const PelPoint up = {0, 1}, start = {100, 20};
            CHECK(GpiSetCharBox(sheet, &size) && (!turns || GpiSetCharAngle(sheet, &up)));
            CHECK_EQUAL(GpiCharStringAt(sheet, &start, std::ssize(word), word.c_str()), DRAW_OK);
            // Counts the pieces along the baseline: columns for level text, rows for text that
            // runs upwards. Letters that join leave no empty line between them, so a broken join
            // gives more than two parts and a wrong one after the alef gives fewer.
            int32_t parts = 0;
            for (int32_t at = 1; at < 200; ++at) {
                const auto isEmpty = [&](int32_t i) {
                    return sheet.count(0xFFFFFF, turns ? PelRect{0, i, 200, i + 1}
                                                       : PelRect{i, 0, i + 1, 200}) == 200;
                };
                parts += isEmpty(at - 1) && !isEmpty(at);
            }
            CHECK_EQUAL(parts, 2);
        }
}

// Dots below a letter make another one of it.
TEST("letters higher than a row are seen whole in a place for one, also their dots")
{
    constexpr int32_t width = 200;
    // Counts the bands of rows with ink, from the bottom up. Dots above or below a letter form
    // bands of their own if an empty row parts them from it.
    const auto partsIn = [](int32_t height, const FontMetrics& font, const char* word) {
        Sheet sheet(width, height, 24);
        sheet.fill({0, 0, width, height}, 0xFFFFFF);
        useFont(sheet, font);
        PelRect place{0, 0, width, height};
        WinDrawText(sheet, -1, word, &place, 0, 0, TEXT_VCENTER);
        int32_t parts = 0;
        // Starts as true so that ink in the lowest row also begins a part.
        bool wasEmpty = true;
        for (int32_t y = 0; y < height; ++y) {
            const bool isEmpty = sheet.count(0xFFFFFF, {0, y, width, y + 1}) == width;
            parts += wasEmpty && !isEmpty;
            wasEmpty = isEmpty;
        }
        return parts;
    };
    for (const FontMetrics& font : fontsOf("Helv")) {
        if (font.sNominalPointSize < 90 || font.sNominalPointSize > 240)
            continue;
        check::Case size(font.sNominalPointSize);
        for (const char* word : {"علي", "ې"}) {
            check::Case label(word);
            // A place just 2 pels higher than the font has to show as many parts as one with room
            // to spare. Dots that were cut off or pushed into the letter would lower the count.
            CHECK_EQUAL(partsIn(font.lMaxBaselineExt + 2, font, word),
                        partsIn(3 * font.lMaxBaselineExt, font, word));
        }
    }
}

TEST("accents that stand behind their letters are drawn as one with them")
{
    const struct
    {
        const char *text, *seen;
    } cases[] = {
        {"Mu\u0308ller: A\u030A", "M\u00FCller: \u00C5"},
        {"Vie\u0323\u0302t", "Vi\u1EC7t"},
        {"\u0438\u0306", "\u0439"},
        {"e\u0301 אב", "\u00E9 אב"},
        {"ו\u05BCש\u05B8\u05BC\u05C1", "\uFB35\uFB2C\u05B8"},
        {"\u0633\u064E\u0651", "\u0633\u0651\u064E"},
    };
    for (const auto& c : cases) {
        check::Case label(c.text);
        // A letter followed by its signs must look like the single character that holds both. The
        // last pair has two signs in different order, which may not change the picture either.
        CHECK(pictureOf(c.text, BIDI_STANDARD) == pictureOf(c.seen, BIDI_STANDARD));
    }
}

TEST("accents and vowel signs stand on their own letters")
{
    const struct
    {
        std::string before, letter, sign, behind;
    } cases[] = {
        {"של", "מ", "\u05B8", ""}, {"", "ש", "\u05B6", "למ"},      {"ש", "ל", "\u05B7", "מ"},
        {"של", "מ", "\u05B9", ""}, {"Hof", "m", "\u0304", "an"},   // no letter has it
        {"", "N", "\u0304", "i"},  {"K", "a", "\u0364", "mmerer"}, // a small e, as in old names
    };
    for (const auto& c : cases) {
        check::Case label(c.sign.c_str());
        const auto with =
            pictureOf((c.before + c.letter + c.sign + c.behind).c_str(), BIDI_STANDARD);
        const auto without = pictureOf((c.before + c.letter + c.behind).c_str(), BIDI_STANDARD);
        Sheet sheet;
        // The Latin letters here take one byte and the Hebrew ones two, which is enough to tell
        // them apart.
        const bool isLatin = c.letter.size() == 1;
        // Hebrew runs to the left, so what stands to the left of the letter is the text that comes
        // behind it.
        const int32_t left = widthOf(sheet, isLatin ? c.before : c.behind);
        const int32_t right = left + widthOf(sheet, c.letter);
        int32_t onLetter = 0, elsewhere = 0;
        for (int32_t i = 0; i < std::ssize(with); ++i)
            if (with[static_cast<size_t>(i)] != without[static_cast<size_t>(i)])
                ++(i % 200 >= left && i % 200 < right ? onLetter : elsewhere);
        const auto alone = pictureOf(("  " + c.sign).c_str(), BIDI_STANDARD);
        // The changed pels must be as many as the sign has when it is drawn on its own after
        // spaces. If the sign covered part of the letter, or were cut, fewer would change.
        CHECK_EQUAL(onLetter, std::ranges::count(alone, 0)); // all of it is seen
        CHECK_EQUAL(elsewhere, 0);
    }
}

static int32_t yellowsIn(const Sheet& sheet, const PelRect& area)
{
    int32_t yellows = 0;
    for (int32_t y = area.bottom; y < area.top; ++y)
        for (int32_t x = area.left; x < area.right; ++x)
            yellows += sheet.pel(x, y) > 0xE00000 && (sheet.pel(x, y) & 0xFF) < 0x80;
    return yellows;
}

TEST("emoji are small pictures in their own colours, also those of several characters")
{
    constexpr int32_t white = 0xFFFFFF, blue = 0x0000FF;
    for (const uint16_t bits : {8, 24}) { // hard edges and soft ones
        Sheet sheet(64, 64, bits);
        sheet.fill({0, 0, 64, 64}, white);
        GpiSetColor(sheet, blue);
        const PelPoint start = {10, 10};
        const std::string face = "🙂";
        GpiCharStringAt(sheet, &start, static_cast<int32_t>(face.size()), face.c_str());
        // The picture may take no more room than its measured width, and the check for white below
        // finds anything outside.
        const PelRect place = {10, 4, 10 + widthOf(sheet, face), 30};
        CHECK(yellowsIn(sheet, place) > 40);
        CHECK_EQUAL(sheet.count(white, {0, 0, 64, 64}) - sheet.count(white, place),
                    64 * 64 - (place.right - place.left) * (place.top - place.bottom));
        // A skin colour behind the emoji changes the picture and adds no width.
        CHECK_EQUAL(widthOf(sheet, "👍🏽"), widthOf(sheet, "👍"));
        // Several code points make one picture: people joined by an invisible joiner, a flag from
        // two letters and a key from a digit. They have to be as wide as a single emoji, whether
        // or not the text is reordered.
        for (const char* one : {"👩‍💻", "👨‍👩‍👧", "🇩🇪", "5️⃣"})
            for (const uint32_t bidi : {uint32_t{BIDI_STANDARD}, 0u}) {
                check::Case label(one);
                setSpaceBidi(sheet, bidi);
                CHECK_EQUAL(widthOf(sheet, one), widthOf(sheet, "👩"));
            }
    }
}

TEST("emoji grow, turn and are mirrored with the letters beside them")
{
    const std::string face = "🙂";
    int32_t plain = 0;
    const struct
    {
        const char* name;
        Fixed a, b, c, d; // x' = a x + c y, y' = b x + d y
        PelRect area;
        // How many times as many yellow pels as in the plain case: three times the width and
        // height make nine times the area, and a picture without height has none.
        int32_t times;
    } cases[] = {{"plain", 1, 0, 0, 1, {60, 50, 90, 90}, 1},
                 {"larger", 3, 0, 0, 3, {60, 40, 120, 120}, 9},
                 {"turned", 0, 3, -3, 0, {0, 60, 80, 120}, 9},
                 {"mirrored", -3, 0, 0, 3, {0, 40, 60, 120}, 9},
                 {"flat", 3, 0, 0, 0, {}, 0}};
    for (const auto& [name, a, b, c, d, area, times] : cases) {
        check::Case label(name);
        Sheet sheet(120, 120, 24);
        sheet.fill({0, 0, 120, 120}, 0xFFFFFF);
        useFont(sheet, fontsOf("Helv").back());
        const TransformMatrix matrix = {
            a * FIXED_ONE, b * FIXED_ONE, 0, c * FIXED_ONE, d * FIXED_ONE, 0, 60, 60, 1};
        CHECK(GpiSetModelTransformMatrix(sheet, 9, &matrix, TRANSFORM_REPLACE));
        const PelPoint start = {0, 0};
        GpiCharStringAt(sheet, &start, static_cast<int32_t>(face.size()), face.c_str());
        const int32_t yellows = yellowsIn(sheet, area);
        // No yellow outside the area means that the picture went where the matrix sends it.
        CHECK_EQUAL(yellows, yellowsIn(sheet, {0, 0, 120, 120}));
        // The plain case comes first in the table and gives the measure for the rest.
        plain = plain ? plain : yellows;
        // Scaled edges don't come out exact, so two plain pictures more or less are allowed. With
        // 50 yellow pels in the plain one, nine times may be 350 to 550.
        CHECK(plain && std::abs(yellows - times * plain) <= 2 * plain);
    }
}

// Draws with the space's usual font and 24 bits on white and returns the pels, so that two looks
// can be compared whole.
static std::vector<int32_t> lookOf(const char* text)
{
    Sheet sheet(32, 32, 24);
    sheet.fill({0, 0, 32, 32}, 0xFFFFFF);
    const PelPoint start = {4, 10};
    GpiCharStringAt(sheet, &start, static_cast<int32_t>(strlen(text)), text);
    std::vector<int32_t> look;
    for (int32_t y = 0; y < 32; ++y)
        for (int32_t x = 0; x < 32; ++x)
            look.push_back(sheet.pel(x, y));
    return look;
}

static bool isColored(const char* text)
{
    // Black letters with soft edges have equal red, green and blue in every pel. One pel where
    // they differ makes the text coloured.
    return !std::ranges::all_of(lookOf(text), [](int32_t color) {
        return (color & 0xFF) == (color >> 8 & 0xFF) && (color & 0xFF) == color >> 16;
    });
}

// In a program that has opened no fonts for such signs yet.
CHILD(drawsSigns)
{
    // The look of a character that no font has. A sign counts as a letter if it is grey and
    // doesn't look like this.
    const auto unknown = lookOf("\u0378");
    const auto isLetter = [&](const char* text) {
        return !isColored(text) && lookOf(text) != unknown;
    };
    // Gives 0, the exit code for success, when all hold. The sun and the heart are letters by
    // themselves and become pictures through the invisible selector behind them. After a plain 1
    // the same selector changes nothing.
    return !(isColored("✅") && isLetter("☀") && isLetter("🂡") && isColored("☀️") &&
             isColored("I ❤️ you") && isLetter("❤") && isLetter("1️"));
}
TEST("signs that are no emoji are seen as letters, also beside emoji")
{
    CHECK_EQUAL(check::run(drawsSigns).exitCode, 0);
}

TEST("what only guides the writing is unseen, as the soft hyphens of books and the web")
{
    Sheet sheet;
    for (const char* text : {"a\u00ADb", "a\u202Ab\u202C", "\u2066ab\u2069", "a\u061Cb", "a\u034Fb",
                             "\uFEFFab", "a\u2060b", "a\U000E0067b"}) {
        check::Case label(text);
        // The invisible characters may neither take room nor leave a mark, so both the width and
        // the picture must equal those of the bare letters.
        CHECK_EQUAL(widthOf(sheet, text), widthOf(sheet, "ab"));
        CHECK(lookOf(text) == lookOf("ab"));
    }
}

TEST("a new space doesn't inherit the direction of text from a closed one")
{
    for (int i = 0; i < 200; ++i) { // places of closed spaces rest a while
        Sheet sheet;
        CHECK_EQUAL(querySpaceBidi(sheet), BIDI_STANDARD);
        // Leaves a direction other than the default behind, which a later space in the same place
        // would show.
        setSpaceBidi(sheet, BIDI_FROM_RIGHT);
    }
}

// The code page holds forms of the letters: beh and teh alone.
CHILD(joinArabic)
{
    // The right side is already in the order seen and is drawn unjoined, so the two pictures can
    // differ just by the joining.
    CHECK(pictureOf("\xA9\xAA", BIDI_STANDARD) != pictureOf("\xAA\xA9", BIDI_UNJOINED));
    // Other bytes of the code page for the same two letters must give the same joined picture.
    CHECK(pictureOf("\xA9\xAA", BIDI_STANDARD) == pictureOf("\xC8\xCA", BIDI_STANDARD));
    return 0;
}

TEST("a process switched to a classic code page draws text in that one")
{
    // Each list is extra environment for a child and ends with a null pointer. The children draw
    // in their own code page, and this process keeps the one it has.
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    const char* const western[] = {"ORVIK_CODEPAGE=850", nullptr};
    const char* const arabic[] = {"ORVIK_CODEPAGE=864", nullptr};
    CHECK_EQUAL(check::run(measureDoubleBytes, "", japanese).exitCode, 0);
    CHECK_EQUAL(check::run(measureSingleBytes, "", western).exitCode, 0);
    CHECK_EQUAL(check::run(joinArabic, "", arabic).exitCode, 0);
}
