/*
 * Checks strings: where their letters and lines fall, how they are clipped and measured, and that
 * their own font leaves the context's font alone. Most tests draw on a Sheet and search its
 * picture for the pen's letter. Each row of that text begins with a line end, so a row of 80 pels
 * takes 81 characters and the places found have to be converted. The two fonts are shared and
 * const, so tests that need a variant change a copy.
 */
#include "iexcept.hpp"
#include "igstring.hpp"
#include "ireslib.hpp"
#include "sheet.h"
#include <algorithm>

static const IFont small("Liberation Sans", 10), large("Liberation Sans", 24);

TEST("a string is drawn where it starts, in its font and within its clipping rectangle")
{
    Sheet sheet(80, 60);
    sheet.setFont(small);
    const IGString plain("Hill", {10, 20}), big("Hill", {10, 20}, large);
    const IRectangle narrow = plain.boundingRect(sheet), wide = big.boundingRect(sheet);
    CHECK(narrow.left() >= 9 && narrow.left() <= 12 && narrow.bottom() <= 20 && narrow.top() > 20);
    // The heights are whole pels, so 4 are allowed for rounding: a small height of 12 asks for
    // more than 20.
    CHECK(wide.height() > 2 * narrow.height() - 4 && wide.width() > narrow.width());
    // Measuring goes through the context but must leave no mark on it.
    CHECK(sheet.picture().find('#') == std::string::npos);

    IGString clipped(big);
    clipped.setClippingRect({10, 25, 30, 30}).setGraphicBundle(Bundle().setPenColor(red));
    sheet.draw(clipped);
    const std::string picture = sheet.picture();
    CHECK(picture.find('r') != std::string::npos);
    for (unsigned long place = 0; place < picture.size(); ++place) {
        // The line end is place 0 of its row, so x is one more than the column, and rows run from
        // the top. Place 11 of the 35th row is column 10 at y = 60 - 34 - 1 = 25.
        const unsigned long x = place % 81, y = 60 - place / 81 - 1;
        if (picture[place] == 'r')
            CHECK(x > 10 && x <= 30 && y >= 25 && y < 30);
    }
    // What is cut off takes neither room nor clicks.
    CHECK_EQUAL(clipped.boundingRect(sheet), IRectangle(10, 25, 29, 29));
    CHECK(clipped.containsPoint(sheet, {12, 27}) && !clipped.containsPoint(sheet, {35, 27}));
    CHECK(big.boundingRect(sheet).contains(IPoint(35, 27)));
}

TEST("the bounds of a text hold letters that lean out of their cells")
{
    for (double size : {1.0, 1.5}) {
        Sheet sheet(120, 80);
        // Slanted letters reach beyond their advance width, so bounds taken from the widths alone
        // would end too early.
        IGString text("Wolf", {10, 20}, IFont(large).setVectorOnly().setItalic());
        text.scaleBy(size, size);
        const long right = text.boundingRect(sheet).right();
        sheet.draw(text);
        const std::string picture = sheet.picture();
        long last = 0;
        for (unsigned long place = 0; place < picture.size(); ++place)
            if (picture[place] == '#')
                last = std::max(last, static_cast<long>(place % 121) - 1);
        CHECK(right == last || right == last + 1); // by the outline, which may end within a pel
    }
}

TEST("lines under and through a text are seen however small the drawing is")
{
    Sheet sheet(60, 30);
    sheet.setPenColor(red);
    const IFont scalable = IFont(large).setVectorOnly();
    for (const IFont& font : {IFont(scalable).setUnderscore(), IFont(scalable).setStrikeout()})
        for (double turn : {0, 90, 30})
            for (double size = 0.1; size < 1; size += 0.05) {
                // Blanks have no ink, so whatever is red comes from the line.
                IGString line("      ", {0, 0}, font);
                // Moved inwards so that the line stays on the sheet at each of the three angles.
                line.rotateBy(turn).scaleBy(size, size).translateBy({20, 5});
                sheet.draw(line);
                CHECK(sheet.picture().find('r') != std::string::npos);
                sheet.wipe();
            }
}

TEST("lines under and through a text are never thinner in a larger size")
{
    Sheet sheet(20, 100);
    sheet.setPenColor(red);
    const IFont scalable = IFont(small).setVectorOnly();
    for (const IFont& font : {IFont(scalable).setUnderscore(), IFont(scalable).setStrikeout()}) {
        long thickness = 1;
        for (double size = 0.5; size < 4; size += 0.1) {
            IGString line("                    ", {0, 0}, font);
            // Raised by 30, since an underscore lies below the base line and would otherwise leave
            // the sheet.
            line.scaleBy(size, size).translateBy({0, 30});
            sheet.draw(line);
            const std::string picture = sheet.picture();
            // The blanks reach across all 20 columns, so 40 red pels are two rows.
            const long rows = std::ranges::count(picture, 'r') / 20;
            CHECK(rows >= thickness);
            thickness = rows;
            sheet.wipe();
        }
        // Never getting thinner is not enough: a line that stayed at one row would pass the loop
        // and fail here.
        CHECK_EQUAL(thickness, 4);
    }
}

TEST("lines under and through a text have soft edges where they slant, as its letters have")
{
    Sheet sheet(100, 100);
    sheet.setPenColor(red);
    // Has to follow the sheet, whose constructor switches smoothing off. The setting is not the
    // sheet's own, so it is switched off again at the end.
    setSmoothing(true);
    const IFont scalable = IFont(large).setVectorOnly();
    for (const IFont& font : {IFont(scalable).setUnderscore(), IFont(scalable).setStrikeout()})
        for (const int turn : {0, 20, 90, 200}) {
            IGString line("         ", {50, 50}, font);
            line.rotateBy(turn, {50, 50});
            sheet.draw(line);
            const std::string picture = sheet.picture();
            CHECK(std::ranges::count(picture, 'r') > 20);
            // '?' is any colour between red and white. Lines at 0 and 90 degrees run along the
            // pels and have few of them; 20 and 200 both leave 20 and are soft.
            CHECK_EQUAL(std::ranges::count(picture, '?') > 20, turn % 90 != 0);
            sheet.wipe();
        }
    setSmoothing(false);
}

TEST("after a string with its own font, text looks as before")
{
    Sheet sheet(80, 60);
    sheet.setFont(small);
    const int font = GpiQueryCharSet(sheet.handle());
    // Also when it is the context's very font.
    for (const IFont& own : {large, small}) {
        sheet.draw(IGString("x", {5, 5}, own));
        CHECK_EQUAL(GpiQueryCharSet(sheet.handle()), font);
        // The one id is that of the sheet's font; the string's own must be gone after drawing.
        CHECK_EQUAL(GpiQueryNumberSetIds(sheet.handle()), 1);
        CHECK_EQUAL(IFont(sheet.handle()).pointSize(), 10);
    }
    sheet.resetFont();
    CHECK_EQUAL(GpiQueryNumberSetIds(sheet.handle()), 0);
}

TEST("a string's text stands below its position for programs that count downwards")
{
    const CountingDownwards downwards;
    Sheet sheet(80, 60);
    sheet.setRecoordHeight(59);
    const IGString text("x", {5, 10}, large);
    const IRectangle covered = text.boundingRect(sheet);
    // 10 from the top is 59 - 10 = 49 from below. Letters standing on that row would reach well
    // above it, so the top may pass it by no more than the descender.
    CHECK(covered.top() <= 49 + static_cast<long>(large.maxDescender()) && covered.top() > 40);
}

TEST("copies of strings take the font and leave the clipping rectangle")
{
    IGString text("one", {1, 2}, small);
    text.setClippingRect({0, 0, 5, 5});
    CHECK(!IGString(text).hasClippingRect() && IGString(text).hasFont());

    IGString other("two", {3, 4});
    CHECK(!other.hasFont() && other.font().name() == IFont().name());
    // The target takes over having no font but keeps its own clipping rectangle.
    text = other;
    CHECK(!text.hasFont() && text.clippingRect() == IRectangle(0, 0, 5, 5) && text.text() == "two");
    CHECK_EQUAL(text.setText(nullptr).text(), "");
    // The library has no string 77, and that must be reported, not read as an empty text.
    CHECK_THROWS(IAccessError, text.setText(IResourceId(77, IResourceLibrary())));

    for (IGString* each : {&text, &other}) {
        each->setText("same").setGraphicBundle(Bundle()).translateBy({1, 1});
        each->setFont(small);
    }
    // The operands change from left to right. A clipping rectangle on one side and fonts of
    // different size still compare equal; having a font and having none do not.
    CHECK(text == other && text == other.setFont(large) && text != other.resetFont());
}
