/*
 * Checks how a requested font is matched to one that the system has, how fonts measure and break
 * text, and what they leave behind in a presentation space. Requests go in through the constructor
 * or the setters, and the answer is read from the font's name and metrics, or from a second font
 * built on the handle of a space. Tests of use count the ids in the space: a beginUsingFont needs
 * its endUsingFont on the same handle, or its id stays there.
 */
#include "iexcept.hpp"
#include "ifont.hpp"
#include "igstring.hpp"
#include "sheet.h"
#include <algorithm>
#include <malloc.h>
#include <set>

TEST("a font is the nearest that the window system has")
{
    IFont::FontCursor sizes("Helv");
    for (bool more = sizes.setToFirst(); more; more = sizes.setToNext()) {
        const IFont font("Helv", sizes.pointSize());
        CHECK(font.name() == "Helv" && font.isBitmap());
        // The metrics hold tenths of a point, so a 10 point font has 100 there.
        CHECK_EQUAL(font.fontMetrics()->sNominalPointSize / 10, sizes.pointSize());
    }
    // Also in sizes that no list has, as windows show it; 0 is the usual one.
    for (const auto& [asked, size] : {std::pair{0, 10}, {15, 15}, {36, 36}, {90, 90}, {3000, 999}})
        CHECK_EQUAL(IFont("Tms Rmn", asked).fontMetrics()->sNominalPointSize / 10, size);
    CHECK_EQUAL(IFont("Arial", 10).name(), "Liberation Sans"); // what the machine has for it
    CHECK_EQUAL(IFont("Times New Roman", 10, false, true).name(), "Liberation Serif");
    CHECK_EQUAL(IFont("No such face", 10).name(), "Courier");
    CHECK_EQUAL(IFont(static_cast<const char*>(nullptr), 10).name(), "Courier");
    CHECK_EQUAL(IFont("Helv", 10, true).name(), "Courier"); // with letters of one width
    CHECK_EQUAL(IFont("Helv", 10).setNonPropOnly().name(), "Courier");
    Sheet sheet;
    // Built from the space, the font comes back limited to letters of one width. setName has to
    // lift that limit, or Helv would end as Courier, as it does above.
    IFont shown(sheet.setFont(IFont("Courier", 10)).handle());
    CHECK(shown.isNonPropOnly() && shown.setName("Helv").name() == "Helv");
    const IFont scalable("Helv", 10, false, true);
    CHECK(scalable.fontMetrics()->lMaxAscender > 0 && !scalable.isBitmap());

    std::set<IString> forwards, backwards;
    unsigned long steps = 0;
    IFont::FaceNameCursor faces;
    for (bool more = faces.setToFirst(); more; more = faces.setToNext(), ++steps)
        forwards.insert(faces.faceName().asString());
    for (bool more = faces.setToLast(); more; more = faces.setToPrevious())
        backwards.insert(faces.faceName().asString());
    // steps counts every stop and the set only different names, so a face listed twice would make
    // the two differ.
    CHECK(steps == forwards.size() && forwards == backwards && forwards.contains("Courier"));
}

TEST("every face that the user can choose is one of letters")
{
    IFont::FaceNameCursor faces;
    for (bool more = faces.setToFirst(); more; more = faces.setToNext()) {
        CHECK(faces.faceName() != "Noto Color Emoji"); // which the machine has
        CHECK(IFont(faces.faceName(), 10).subscriptSize().height() > 0);
    }
    CHECK_EQUAL(IFont("Noto Color Emoji", 10).name(), "Courier");
}

TEST("a font that changes is measured anew, and its copies stay")
{
    for (bool isScalable : {false, true}) {
        IFont font("Helv", 10, false, isScalable);
        // The copy is made and measured before the change, so metrics kept from 10 points would
        // show in the font, and shared ones in the copy.
        const IFont copy(font);
        const unsigned long height = copy.maxCharHeight(), width = copy.textWidth("width");
        font.setPointSize(20).setBold();
        // Twice the size need not give exactly twice the height, so more than half as much again
        // is enough: from 16, anything above 24.
        CHECK(font.maxCharHeight() > height + height / 2 && font.textWidth("width") > width);
        CHECK(copy.maxCharHeight() == height && copy.textWidth("width") == width);
        CHECK(font.isBold() && !copy.isBold() && copy.pointSize() == 10);
    }

    // Without the request for a scalable font this is a bitmap one, whose letters can be neither
    // stretched, turned nor slanted.
    IFont strike("Helv", 10);
    CHECK_THROWS(IInvalidRequest, strike.setCharWidth(10));
    CHECK_THROWS(IInvalidRequest, strike.setCharHeight(10));
    CHECK_THROWS(IInvalidRequest, strike.setCharSize({10, 10}));
    CHECK_THROWS(IInvalidParameter, strike.setWindowFont(nullptr));
    CHECK_THROWS(IInvalidRequest, strike.setFontAngle({1, 1}));
    CHECK_THROWS(IInvalidRequest, strike.setFontShear({1, 1}));
    // 257 is one more than the 256 values of a byte and far more than this array holds, so the
    // refusal must come before anything is written.
    char widths[4];
    CHECK_THROWS(IInvalidParameter, strike.copyWidthsArray(widths, 257));
}

TEST("a text is as wide at every angle and in every direction")
{
    for (const char* text : {"Groesse", "Größe"}) {
        check::Case label(text);
        IFont font("Helv", 10, false, true);
        const unsigned long width = font.textWidth(text);
        CHECK(width > 30 && width < 100);
        // The setters change the same font, so both directions are measured with the angle still
        // pointing straight up.
        CHECK_EQUAL(font.setFontAngle({0, 1}).textWidth(text), width);
        CHECK_EQUAL(font.setDirection(IFont::rightToLeft).textWidth(text), width);
        CHECK_EQUAL(font.setDirection(IFont::topToBottom).textWidth(text), width);
    }
}

TEST("text breaks into lines at its blanks")
{
    const IFont font("Courier", 10);
    const unsigned long letter = font.charWidth('x');
    CHECK(font.isFixed() && font.textWidth("three") == 5 * letter);
    // The longest word sets the least width, here the five letters of "three".
    CHECK_EQUAL(font.minTextWidth("one three two"), 5 * letter);
    const struct
    {
        const char* text;
        // The room is given in letters, which works because the font is fixed. No lines means that
        // a word doesn't fit even alone, as "three" in 4. In 7 letters "one two" just fits and
        // "three" follows, which makes 2. A line end at the close of the text starts no further
        // line. The umlauts count as one letter each: 13 letters, though 15 bytes in UTF-8.
        unsigned long letters, lines;
    } cases[] = {{"", 5, 1},
                 {"one", 0, 0},
                 {"three", 4, 0},
                 {"one two three", 13, 1},
                 {"one two three", 7, 2},
                 {"one two three", 5, 3},
                 {"one\ntwo", 9, 2},
                 {"one\n", 9, 1},
                 {"für die Übung", 13, 1},
                 {"für die Übung", 7, 2}};
    for (const auto& [text, letters, lines] : cases) {
        check::Case label(text);
        CHECK_EQUAL(font.textLines(text, letters * letter), lines);
    }
}

TEST("a font outlives the page that it was set on")
{
    for (bool isUsedTwice : {false, true}) {
        Sheet sheet;
        IFont font("Helv", 10);
        // In the second round the space already uses the font when the sheet sets it.
        if (isUsedTwice)
            font.beginUsingFont(sheet.handle());
        sheet.setFont(font).setMappingMode(IGraphicContext::lowMetric);
        CHECK_EQUAL(IFont(sheet.handle()).name(), "Helv");
        IGString text("text", {0, 0});
        sheet.draw(text.setFont(font));
    }
}

TEST("a font has an id of its own in each space that it is used in")
{
    Sheet first, second;
    IFont other("Courier", 8), font("Helv", 10);
    // Courier comes first in the second space, so Helv gets id 2 there but 1 in the first. A font
    // that remembered a single id would be wrong in one of them.
    other.beginUsingFont(second.handle());
    font.beginUsingFont(first.handle()).beginUsingFont(second.handle());
    CHECK_EQUAL(GpiQueryCharSet(first.handle()), 1);
    CHECK_EQUAL(GpiQueryCharSet(second.handle()), 2);
    font.endUsingFont(second.handle());
    CHECK_EQUAL(GpiQueryNumberSetIds(first.handle()), 1);
    CHECK_EQUAL(GpiQueryNumberSetIds(second.handle()), 1);
}

TEST("a font that changes while it is used leaves nothing in the space")
{
    Sheet sheet;
    const std::int32_t before = GpiQueryNumberSetIds(sheet.handle());
    IFont font("Helv", 10);
    for (unsigned long points : {12, 14}) {
        font.beginUsingFont(sheet.handle());
        // The copy is made while the font is in use and still lives when the ids are counted, so
        // it must not hold one of its own.
        const IFont copy(font);
        font.setPointSize(points).beginUsingFont(sheet.handle());
        CHECK_EQUAL(IFont(sheet.handle()).pointSize(), points);
        // Two begins need two ends, even though the size changed between them.
        font.endUsingFont(sheet.handle()).endUsingFont(sheet.handle());
        CHECK_EQUAL(GpiQueryNumberSetIds(sheet.handle()), before);
    }
}

TEST("text that comes in ever new sizes does not fill the memory")
{
    Sheet sheet(200, 200);
    // Taken after the sheet exists, so that its pels don't count as growth.
    const std::size_t before = mallinfo2().uordblks;
    // 40 widths by 20 heights make 800 sizes, each with a font that is gone before the next.
    for (long width = 50; width < 90; ++width)
        for (long height = 50; height < 70; ++height) {
            IFont font("Helv", 10, false, true);
            sheet.setFont(font.setCharSize({width, height}));
            sheet.draw(IGString("text", {0, 50}));
        }
    constexpr std::size_t ENOUGH = 40 << 20; // a quarter of what all sizes take
    // The allowance is added on the right because the numbers are unsigned: a difference would
    // wrap if less memory were in use than before.
    CHECK(mallinfo2().uordblks < before + ENOUGH);
}
