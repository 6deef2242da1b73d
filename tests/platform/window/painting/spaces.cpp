/*
 * Draws text, lines and discs into windows and into off-screen sheets and reads the pels back. The
 * first two tests count intermediate shades to tell where edges are smoothed, which depends on the
 * mix, the colour depth, a switch for the whole process and, for lines and discs in a window, on
 * whether it is being painted. The others check that spaces of one window share their content and
 * outlive it, and that a cut label looks the same under another code page, for which a child
 * process prints its picture.
 */
#include "check.h"
#include "platform/window/drawing.h"
#include "tests/platform/graphics/sheet.h"
#include "tests/platform/window/recorder.h"
#include <stdio.h>
#include <string.h>

// Counts the shades between black and white in the window.
static int32_t countShades(SpaceHandle space, const PelRect& area)
{
    int32_t shades = 0;
    for (int32_t y = area.bottom; y < area.top; ++y)
        for (int32_t x = area.left; x < area.right; ++x) {
            const PelPoint at = {x, y};
            const int32_t pel = GpiQueryPel(space, &at);
            shades += pel != 0 && pel != 0xFFFFFF;
        }
    return shades;
}

TEST("text has shades of grey, but not under a mix, in few colours or when switched off")
{
    TestWindow window("w", WINDOW_DESKTOP, {50, 50, 120, 40});
    const SpaceHandle space = WinGetPS(window);
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    const PelRect all = {0, 0, 120, 40};
    const PelPoint at = {10, 15};
    // Starts from white each time, so shades left by an earlier mix aren't counted again.
    const auto shadesOf = [&](int32_t mix) {
        WinFillRect(space, &all, COLOR_WHITE);
        GpiSetMix(space, mix);
        CHECK_EQUAL(GpiCharStringAt(space, &at, 6, "Sooner"), DRAW_OK);
        return countShades(space, all);
    };
    CHECK(shadesOf(MIX_OVERPAINT) > 20);
    CHECK_EQUAL(shadesOf(MIX_AND), 0);
    setSmoothing(false);
    CHECK_EQUAL(shadesOf(MIX_OVERPAINT), 0);
    // The setting isn't tied to a space. It must be on again here, since the 24-bit sheet below is
    // expected to have shades.
    setSmoothing(true);

    for (const uint16_t bits : {1, 8, 24}) {
        Sheet sheet(120, 40, bits);
        GpiErase(sheet);
        GpiCharStringAt(sheet, &at, 6, "Sooner");
        // Shades are wanted only at 24 bits; with 1 or 8 bits the count must stay low.
        CHECK_EQUAL(countShades(sheet, all) > 20, bits == 24);
    }
    CHECK(WinReleasePS(space));
    CHECK(!WinReleasePS(space));
}

TEST("round and slanted edges are soft where a window is painted and in pictures")
{
    TestWindow window("w", WINDOW_DESKTOP, {50, 50, 120, 40});
    const PelRect all = {0, 0, 120, 40};
    const PelPoint start = {5, 5}, slanted = {100, 30}, level = {100, 5}, middle = {60, 20};
    // Moves to the start before drawing, so that every line begins at 5, 5. The disc moves on to
    // its own centre.
    const auto shadesOf = [&](SpaceHandle space, const auto& draw) {
        WinFillRect(space, &all, 0xFFFFFF);
        GpiMove(space, &start);
        CHECK(draw(space) != DRAW_ERROR);
        return countShades(space, all);
    };
    // From 5, 5 to 100, 30 the line is slanted and needs shades; to 100, 5 it stays in one row and
    // must have none.
    const auto line = [&](SpaceHandle space) { return GpiLine(space, &slanted); };
    const auto disc = [&](SpaceHandle space) {
        const ArcParams circle = {10, 10, 0, 0};
        GpiSetArcParams(space, &circle);
        GpiMove(space, &middle);
        return GpiFullArc(space, SHAPE_FILL, FIXED_ONE);
    };
    const auto wideLine = [&](SpaceHandle space, const PelPoint& end) {
        GpiSetLineWidthGeom(space, 2);
        GpiBeginPath(space, 1);
        GpiLine(space, &end);
        GpiEndPath(space);
        return GpiStrokePath(space, 1, 0);
    };
    // Opened outside the paint message. Its edges are soft while the window is being painted and
    // hard again afterwards, which the checks after WinUpdateWindow show.
    const SpaceHandle open = WinGetPS(window);
    GpiCreateLogColorTable(open, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    int32_t paints = 0;
    window.on([&](uint32_t message, MessageWord, MessageWord) {
        if (message != WM_PAINT)
            return false;
        ++paints;
        const SpaceHandle space = WinBeginPaint(window, 0, nullptr);
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        for (const SpaceHandle each : {space, open}) {
            CHECK(shadesOf(each, line) > 90 && shadesOf(each, disc) > 20);
            CHECK_EQUAL(shadesOf(each, [&](SpaceHandle s) { return GpiLine(s, &level); }), 0);
            GpiSetLineType(each, LINE_LONG_DASH);
            // The limit is lower than for the solid line because the gaps between dashes draw
            // nothing.
            CHECK(shadesOf(each, line) > 60);
            CHECK_EQUAL(shadesOf(each, [&](SpaceHandle s) { return GpiLine(s, &level); }), 0);
            GpiSetLineType(each, LINE_SOLID);
            CHECK(shadesOf(each, [&](SpaceHandle s) { return wideLine(s, slanted); }) > 90);
            CHECK_EQUAL(shadesOf(each, [&](SpaceHandle s) { return wideLine(s, level); }), 0);
            GpiSetMix(each, MIX_AND);
            CHECK(shadesOf(each, line) == 0 && shadesOf(each, disc) == 0);
            // Open is used again after the message. With MIX_AND still set, the zero expected
            // there would prove nothing about the end of painting.
            GpiSetMix(each, MIX_OVERPAINT);
        }
        return WinEndPaint(space);
    });
    WinInvalidateRect(window, nullptr, true);
    WinUpdateWindow(window);
    // Makes sure that the checks inside the handler have run, and just once.
    CHECK_EQUAL(paints, 1);
    CHECK(shadesOf(open, line) == 0 && shadesOf(open, disc) == 0);
    const Sheet colors(120, 40, 24), fewColors(120, 40, 8);
    CHECK(shadesOf(colors, line) > 90 && shadesOf(colors, disc) > 20);
    CHECK(shadesOf(fewColors, line) == 0 && shadesOf(fewColors, disc) == 0);
    CHECK(WinReleasePS(open));
}

TEST("what one space drew the next reads back, and a capture holds it")
{
    TestWindow window("w", WINDOW_DESKTOP, {50, 50, 100, 100});
    const SpaceHandle one = WinGetPS(window), other = WinGetPS(window);
    for (SpaceHandle space : {one, other})
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    const PelRect area = {10, 10, 20, 20};
    WinFillRect(one, &area, 0x123456);
    const PelPoint inside = {10, 10};
    CHECK_EQUAL(GpiQueryPel(other, &inside), 0x123456);
    // The window stands at 50, 50, so its pel 10, 10 is 60, 60 on the screen.
    CHECK_EQUAL(testPixel(60, 60), 0x123456);

    Sheet sheet(20, 20);
    // Two corners of the target, then the corner of the source. Copying from 5, 5 brings the
    // square from 10 to 20 down to 5 to 15, which gives 10 by 10, or 100 pels.
    const PelPoint points[] = {{0, 0}, {20, 20}, {5, 5}};
    CHECK_EQUAL(GpiBitBlt(sheet, other, 3, points, ROP_SRCCOPY, SHRINK_IGNORE), DRAW_OK);
    CHECK_EQUAL(sheet.pel(5, 5), 0x123456);
    CHECK_EQUAL(sheet.count(0x123456, {0, 0, 20, 20}), 100);

    // The space follows its window, and outlives it.
    WinSetWindowPos(window, 0, 200, 10, 0, 0, POS_MOVE);
    WinFillRect(one, &area, 0x654321);
    CHECK_EQUAL(testPixel(210, 20), 0x654321);
    WinDestroyWindow(window);
    // The fill reports success though the window is gone, but it must not reach the screen.
    CHECK(WinFillRect(one, &area, 0xFF0000));
    CHECK(testPixel(210, 20) != 0xFF0000);
    CHECK(GpiSetClipRegion(one, 0, nullptr));
    CHECK(WinReleasePS(one));
    CHECK(WinReleasePS(other));
}

// Prints the label as one character a pel, top row first, so that the parent process can compare
// two pictures as text. The text is too long for 60 pels and has to be cut.
CHILD(drawCutLabel)
{
    Sheet sheet(60, 20);
    const PelRect place = {0, 0, 60, 20};
    sheet.fill(place, 0xFFFFFF);
    drawLabel(sheet, place, "There is no room for all of it", 0);
    for (int32_t y = place.top; y-- > place.bottom;)
        for (int32_t x = place.left; x < place.right; ++x)
            putchar(sheet.pel(x, y) == 0xFFFFFF ? '.' : '#');
    return 0;
}

TEST("a text that is cut ends in the same dots in every code page")
{
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    const check::Ending usual = check::run(drawCutLabel);
    // Without this, two empty pictures would count as equal.
    CHECK(strchr(usual.output, '#'));
    CHECK_EQUAL(check::run(drawCutLabel, "", japanese).output, usual.output);
}
