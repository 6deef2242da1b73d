/*
 * Drives a dial with messages, pointer, mouse button and keys, and checks its value, its pels and
 * the reports that reach its owner. Tests begin with a ControlOwner and put a fresh dial in it.
 * The pointer has to be placed before the button goes down, because button() takes no position.
 * ControlLog::taken() hands over the reports as "control", the id, and the code: 1352 when a turn
 * begins, 1354 for a new value on the way, 1353 for a finished change.
 */
#include "platform/controls/dial.h"
#include "platform/graphics/graphics.h"
#include "tests/platform/controls/testcontrol.h"

constexpr PelRect PLACE{20, 20, 160, 120};
// Half of the 140 by 100 window, in the dial's own coordinates, where y grows upwards.
constexpr PelPoint MIDDLE{70, 50};

static int32_t valueOf(WindowHandle dial)
{
    // No range in these tests reaches -999, so a query that wrote nothing would be noticed.
    int16_t value = -999;
    CHECK(send(dial, CSM_QUERYVALUE, address(&value)));
    return value;
}

TEST("the value stays in its range, and programs' changes are reported, too")
{
    ControlOwner owner;
    TestControl dial(owner, CLASS_DIAL, "", 0, PLACE);
    CHECK(send(dial, CSM_SETRANGE, signedWord(-50), 50));
    // A lower end above the upper one is refused, and the range read below is still -50 to 50.
    CHECK(!send(dial, CSM_SETRANGE, 5, 4));
    CHECK(send(dial, CSM_SETVALUE, signedWord(-20)));
    // Setting the present value succeeds, but the log below has a single 1353 for both calls.
    CHECK(send(dial, CSM_SETVALUE, signedWord(-20)));
    CHECK(!send(dial, CSM_SETVALUE, 51));
    CHECK_EQUAL(valueOf(dial), -20);
    CHECK(send(dial, CSM_SETINCREMENT, 5, 25));
    CHECK(!send(dial, CSM_SETINCREMENT, 0, 25));
    int16_t one = 0, other = 0;
    CHECK(send(dial, CSM_QUERYRANGE, address(&one), address(&other)) && one == -50 && other == 50);
    CHECK(send(dial, CSM_QUERYINCREMENT, address(&one), address(&other)) && one == 5 &&
          other == 25);
    CHECK(send(dial, CSM_QUERYRADIUS, address(&one)) && one > 20);
    CHECK(!send(dial, CSM_QUERYVALUE));
    CHECK_EQUAL(ControlLog::taken(), "control7:1353");
}

TEST("the user turns it by hand, buttons and keys")
{
    ControlOwner owner;
    TestControl dial(owner, CLASS_DIAL, "", 0, PLACE);
    pointTo(dial, {MIDDLE.x, MIDDLE.y + 20}); // straight up: the middle of the range
    button(true);
    CHECK_EQUAL(valueOf(dial), 50);
    pointTo(dial, {MIDDLE.x - 20, MIDDLE.y - 20});
    CHECK_EQUAL(valueOf(dial), 0);
    // In the gap below, the hand stays at the end it came from: at 0 here, at 100 further down. It
    // has to go back over the top to get to the other end.
    pointTo(dial, {MIDDLE.x + 5, MIDDLE.y - 20}); // on between the ends, and beyond the other one
    pointTo(dial, {MIDDLE.x + 20, MIDDLE.y - 10});
    CHECK_EQUAL(valueOf(dial), 0);
    pointTo(dial, {MIDDLE.x, MIDDLE.y + 20});
    CHECK_EQUAL(valueOf(dial), 50);
    pointTo(dial, {MIDDLE.x + 20, MIDDLE.y - 20});
    pointTo(dial, {MIDDLE.x - 5, MIDDLE.y - 20});
    button(false);
    CHECK_EQUAL(valueOf(dial), 100);
    // The four 1354 are for 50, 0, 50 and 100; the moves in the gap changed nothing and gave none.
    CHECK_EQUAL(ControlLog::taken(), "control7:1352 control7:1354 control7:1354 control7:1354 "
                                     "control7:1354 control7:1353");
    // The button at the lower left takes one off, 100 to 99; the keys then go to 98 and back.
    clickOn(dial, {5, 5});
    stroke("Down");
    stroke("Up");
    CHECK_EQUAL(valueOf(dial), 99);
    clickOn(dial, {135, 5});
    CHECK_EQUAL(valueOf(dial), 100);
    clickOn(dial, {5, 25});                  // just above the other button
    clickOn(dial, {MIDDLE.x - 3, MIDDLE.y}); // on the number
    CHECK_EQUAL(valueOf(dial), 100);
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
}

TEST("a held button pauses while the pointer is not on it")
{
    ControlOwner owner;
    TestControl dial(owner, CLASS_DIAL, "", 0, PLACE);
    const struct
    {
        PelPoint pointer;
        int32_t value;
    } steps[] = {{{135, 5}, 2}, {{135, 50}, 2}, {{135, 5}, 3}};
    pointTo(dial, steps[0].pointer);
    // The press itself makes the value 1. The timer messages are sent by hand, so nothing waits: 2
    // on the button, still 2 beside it, 3 when the pointer is back.
    button(true);
    for (const auto& [pointer, value] : steps) {
        pointTo(dial, pointer);
        send(dial, WM_TIMER, 1);
        CHECK_EQUAL(valueOf(dial), value);
    }
    button(false);
}

TEST("a turn ends when another window takes the mouse")
{
    ControlOwner owner;
    TestControl dial(owner, CLASS_DIAL, "", 0, PLACE);
    pointTo(dial, {MIDDLE.x, MIDDLE.y + 20});
    button(true);
    // Losing the capture finishes the turn with its 1353, so the later release and move add no
    // report.
    WinSetCapture(WINDOW_DESKTOP, owner);
    button(false);
    WinSetCapture(WINDOW_DESKTOP, 0);
    pointTo(dial, {5, 5});
    CHECK_EQUAL(ControlLog::taken(), "control7:1352 control7:1354 control7:1353");
    button(true);
    // This press began on a button, so moving the pointer doesn't turn the hand: 50 becomes 49 and
    // stays.
    pointTo(dial, {6, 6});
    button(false);
    CHECK_EQUAL(valueOf(dial), 49);
}

TEST("the buttons' pictures are the dial's own")
{
    ControlOwner owner;
    TestControl dial(owner, CLASS_DIAL, "", 0, PLACE);
    const int32_t before = pixelOf(dial, {9, 9});
    const BitmapHandle bitmap = WinGetSysBitmap(WINDOW_DESKTOP, SYSBITMAP_UP + 4);
    DialPictures pictures{.minus = bitmap};
    CHECK(send(dial, CSM_SETBITMAPNDATA, address(&pictures)));
    // The program's bitmap goes before the dial is painted again, so the new picture can't depend
    // on it.
    GpiDeleteBitmap(bitmap);
    // A handle that is no bitmap is refused, and the pel read below still differs from the first
    // picture.
    pictures = {.plus = 0x12345};
    CHECK(!send(dial, CSM_SETBITMAPNDATA, address(&pictures)));
    CHECK(!send(dial, CSM_SETBITMAPNDATA));
    CHECK(testRun());
    CHECK(pixelOf(dial, {9, 9}) != before);
}

TEST("the value is seen on the knob, whatever colours the program has")
{
    const struct
    {
        int32_t ground, text;
    } looks[] = {{0xFFFFFF, 0}, {0x101010, 0xFFE0A0}, {0x101010, 0}, {0x000060, 0xFFFFFF}};
    for (const auto& [ground, text] : looks) {
        ControlOwner owner;
        WinSetPresParam(owner, PP_BACKGROUND, sizeof ground, &ground);
        WinSetPresParam(owner, PP_FOREGROUND, sizeof text, &text);
        TestControl dial(owner, CLASS_DIAL, "", 0, PLACE);
        CHECK(send(dial, CSM_SETRANGE, 0, 88) && send(dial, CSM_SETVALUE, 88) && testRun());
        // The third look has black text on nearly black ground, so the number can't simply take
        // the program's two colours.
        CHECK(contrastIn(dial, {MIDDLE.x - 6, MIDDLE.y - 5, MIDDLE.x + 6, MIDDLE.y + 5}) > 120);
    }
}

TEST("the hand leaves a long number its room")
{
    ControlOwner owner;
    TestControl dial(owner, CLASS_DIAL, "", 0, {20, 20, 120, 74});
    const auto lastDigitAt = [&](int32_t value) {
        CHECK(send(dial, CSM_SETVALUE, value) && testRun());
        std::vector<int32_t> pels;
        for (int32_t x = 58; x < 65; ++x)
            for (int32_t y = 22; y < 32; ++y)
                pels.push_back(pixelOf(dial, {x, y}));
        return pels;
    };
    CHECK(send(dial, CSM_SETRANGE, 0, 1400));
    // Both numbers end in 0, so these 70 pels are equal unless the hand at 1170 reaches into the
    // last digit.
    CHECK(lastDigitAt(1170) == lastDigitAt(1400)); // the hand is beside it, and far away
}
