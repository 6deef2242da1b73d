/*
 * Makes static controls inside a ControlOwner, sends them messages and reads back single pels of
 * what they paint. systemColor supplies the ground colour, and inkOf reduces a picture to the
 * number of rows and columns that differ from it, so size and presence can be checked without a
 * stored picture. Where a style, text or colour changes, testRun comes between the change and the
 * next look at the pels. The mouse and mnemonic tests look at messages and answers instead of
 * pels.
 */
#include "platform/controls/static.h"
#include "platform/graphics/graphics.h"
#include "tests/platform/controls/testcontrol.h"

// Left, bottom, right and top: 200 pels wide and 60 high, which is the {200, 60} that the tests
// hand to inkOf.
constexpr PelRect PLACE{20, 20, 220, 80};

static int32_t systemColor(SystemColorIndex index)
{
    return WinQuerySysColor(WINDOW_DESKTOP, index, 0);
}

// How many rows and columns have something else than the ground.
static PelSize inkOf(WindowHandle window, PelSize size, int32_t ground)
{
    PelSize ink{};
    // A row counts once however many of its pels differ, and empty rows between two lines of text
    // count nothing. The inner loop stops at the first pel that differs.
    for (int32_t y = 0; y < size.cy; ++y) {
        bool hasInk = false;
        for (int32_t x = 0; x < size.cx && !hasInk; ++x)
            hasInk = pixelOf(window, {x, y}) != ground;
        ink.cy += hasInk;
    }
    for (int32_t x = 0; x < size.cx; ++x) {
        bool hasInk = false;
        for (int32_t y = 0; y < size.cy && !hasInk; ++y)
            hasInk = pixelOf(window, {x, y}) != ground;
        ink.cx += hasInk;
    }
    return ink;
}

TEST("a text is broken into lines when its style says so, and a new one replaces it")
{
    ControlOwner owner;
    const int32_t ground = systemColor(SYSCLR_WINDOW);
    const char* words = "Several words that need more than one line of this width";
    TestControl line(owner, CLASS_STATIC, words, SS_TEXT, PLACE, 1);
    const PelSize one = inkOf(line, {200, 60}, ground);
    CHECK(one.cy > 8 && one.cy < 20);
    CHECK(one.cx <= 200);
    // The whole style word is replaced, so WS_VISIBLE has to be given again. Storing the word
    // paints nothing, hence the invalidation that follows.
    WinSetWindowULong(line, QWL_STYLE, WS_VISIBLE | SS_TEXT | TEXT_WORDBREAK);
    WinInvalidateRect(line, nullptr, true);
    CHECK(testRun());
    // If one line had 12 inked rows, the limit would be 18, which a second line of letters passes.
    CHECK(inkOf(line, {200, 60}, ground).cy > one.cy * 3 / 2);
    WinSetWindowText(line, "");
    CHECK(testRun());
    CHECK_EQUAL(inkOf(line, {200, 60}, ground).cy, 0);
}

TEST("statics let the mouse through, but are found by plain geometry")
{
    ControlOwner owner;
    TestControl text(owner, CLASS_STATIC, "Text", SS_TEXT, PLACE);
    bool isPressed = false;
    owner.handler = [&](uint32_t message, MessageWord, MessageWord) {
        // The comparison is made before the |=, so messages that come after the press can't clear
        // the flag again.
        isPressed |= message == WM_BUTTON1DOWN;
        return false;
    };
    clickOn(text, {5, 5});
    CHECK(isPressed);
    // In the owner's coordinates: PLACE begins at {20, 20}, so this is the very spot {5, 5} of the
    // control that was clicked above.
    const PelPoint point{25, 25};
    CHECK_EQUAL(WinWindowFromPoint(owner, &point, true), text);
    CHECK_EQUAL(send(text, WM_QUERYDLGCODE), DLGC_STATIC);
}

TEST("a group box leaves its inside alone, also when its text changes")
{
    ControlOwner owner;
    TestControl box(owner, CLASS_STATIC, "A rather long title", SS_GROUPBOX, PLACE, 1);
    TestControl inside(owner, CLASS_STATIC, "", SS_BACKGROUND, {30, 30, 60, 50}, 2);
    const int32_t red = 0xFF0000;
    WinSetPresParam(inside, PP_BACKGROUND, sizeof red, &red);
    CHECK(testRun());
    CHECK_EQUAL(pixelOf(inside, {5, 5}), red);
    // The shorter title leaves room that has to be cleared. Clearing more than the title's strip
    // would wipe out the red of the sibling within the box.
    WinSetWindowText(box, "Short");
    CHECK(testRun());
    CHECK_EQUAL(pixelOf(inside, {5, 5}), red);
    WinInvalidateRect(box, nullptr, false);
    CHECK(testRun());
    CHECK_EQUAL(pixelOf(inside, {5, 5}), red);
}

TEST("the ground of a window that leaves out its children shows inside group boxes and frames")
{
    ControlOwner owner;
    const int32_t ground = systemColor(SYSCLR_WINDOW);
    TestControl frame(owner, CLASS_FRAME, "", 0, {0, 0, 400, 300});
    // Brings red to the place where the boxes come later, so that an inside which nobody fills can
    // differ from the ground.
    TestControl behind(frame, CLASS_STATIC, "", SS_BACKGROUND, PLACE);
    const int32_t red = 0xFF0000;
    WinSetPresParam(behind, PP_BACKGROUND, sizeof red, &red);
    CHECK(testRun());
    WinDestroyWindow(behind);
    for (const uint32_t kind : {SS_GROUPBOX, SS_FOREGROUNDFRAME, SS_HALFTONEFRAME}) {
        TestControl box(frame, CLASS_STATIC, "", kind, PLACE);
        CHECK_EQUAL(pixelOf(box, {50, 30}), ground);
        const int32_t line = pixelOf(box, {0, 30});
        CHECK(line != ground);
        WinInvalidateRect(frame, nullptr, false);
        // The box paints before its frame does. When testRun then lets the frame paint its ground,
        // the line must survive that.
        WinUpdateWindow(box);
        CHECK(testRun());
        CHECK_EQUAL(pixelOf(box, {0, 30}), line);
        WinDestroyWindow(box);
    }
}

TEST("the line of a group box is seen on dark grounds, too")
{
    ControlOwner owner;
    TestControl frame(owner, CLASS_FRAME, "", 0, {0, 0, 400, 300});
    const int32_t ground = 0x202020, letters = 0xE0E0E0;
    WinSetPresParam(frame, PP_BACKGROUND, sizeof ground, &ground);
    WinSetPresParam(frame, PP_FOREGROUND, sizeof letters, &letters);
    TestControl box(frame, CLASS_STATIC, "", SS_GROUPBOX, PLACE);
    CHECK(testRun());
    CHECK_EQUAL(pixelOf(box, {50, 30}), ground);
    // For greys the numbers compare like the brightness: 0x404040 would pass and 0x303030, too
    // close to the ground of 0x202020, would not.
    CHECK(pixelOf(box, {0, 30}) > 0x383838);
}

TEST("mnemonics of texts and group boxes")
{
    ControlOwner owner;
    const struct
    {
        uint32_t style;
        // The answer to the marked letter, asked for as a small 'n' though the text has a capital
        // one. The 'a' is in the name but not marked, so its answer is 0 in each case.
        MessageWord answer;
    } cases[] = {{SS_TEXT | TEXT_MNEMONIC, 1}, {SS_TEXT, 0}, {SS_GROUPBOX, 1}, {SS_BACKGROUND, 0}};
    for (const auto& c : cases) {
        TestControl control(owner, CLASS_STATIC, "~Name", c.style, PLACE);
        CHECK_EQUAL(send(control, WM_MATCHMNEMONIC, 'n'), c.answer);
        CHECK_EQUAL(send(control, WM_MATCHMNEMONIC, 'a'), 0);
    }
}

TEST("a picture is shown by the kind of its handle, and no longer once it is deleted")
{
    ControlOwner owner;
    const int32_t ground = systemColor(SYSCLR_WINDOW);
    const BitmapHandle bitmap = WinGetSysBitmap(WINDOW_DESKTOP, SYSBITMAP_UP);
    // With true the system hands out a copy, which the test has to destroy at its end.
    const PointerHandle icon = WinQuerySysPointer(WINDOW_DESKTOP, POINTER_ERROR, true);
    for (const uint32_t kind : {SS_IMAGE, SS_ICON, SS_BITMAP})
        for (const uint32_t picture : {bitmap, icon}) {
            TestControl control(owner, CLASS_STATIC, "", kind, PLACE);
            CHECK_EQUAL(send(control, SM_QUERYHANDLE), 0);
            send(control, SM_SETHANDLE, picture);
            CHECK(testRun());
            CHECK_EQUAL(send(control, SM_QUERYHANDLE), picture);
            const int32_t width = inkOf(control, {200, 60}, ground).cx;
            // The picture's own kind decides the width, whatever style the control has. An icon
            // may show fewer than its 32 columns, as clear ones at its edges count as ground.
            CHECK(picture == bitmap ? width == 16 : width > 20 && width <= 32);
            WinDestroyWindow(control);
        }
    TestControl control(owner, CLASS_STATIC, "", SS_IMAGE, PLACE);
    send(control, SM_SETHANDLE, bitmap);
    // The control still holds the handle when testRun lets it paint, but the handle names no
    // bitmap any more.
    GpiDeleteBitmap(bitmap);
    CHECK(testRun());
    CHECK_EQUAL(inkOf(control, {200, 60}, ground).cx, 0);
    WinDestroyPointer(icon);
}
