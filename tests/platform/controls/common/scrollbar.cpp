/*
 * Works scroll bars by mouse, keys, wheel and messages and compares the reports that reach the
 * owner. A report is logged as direction, id, code and position, so "hscroll7:5@11" is code 5 at
 * position 11 from the horizontal bar 7. Codes 1 and 2 are a line back and forth, 3 and 4 a page,
 * 5 a box under way, 6 its drop, and 7 the end of scrolling. The bar leaves lines and pages to its
 * owner, so handlers that set the position play the part of a scrolling program.
 */
#include "platform/controls/scrollbar.h"
#include "tests/platform/controls/testcontrol.h"

// With arrows of 16 and a travel of 100 - 1 pels for its 100 positions.
constexpr int32_t LENGTH = 232;
// Of 232 pels the two arrows take 32, which leaves 200. The box shows 101 of 200, so it is 101
// long and has 99 pels to travel. From position 1 to 100 there are 99 steps, one pel each, and so
// distances in these tests can be read as positions.
constexpr ScrollBarData DATA{.first = 1, .last = 100, .position = 1, .visible = 101, .total = 200};
constexpr PelRect UPRIGHT{20, 20, 36, 20 + LENGTH}, LYING{20, 20, 20 + LENGTH, 36};

// From the top or the left.
static PelPoint along(bool vertical, int32_t distance)
{
    // y grows upwards, so a distance from the top is turned round: 5 becomes 226.
    return vertical ? PelPoint{8, LENGTH - 1 - distance} : PelPoint{distance, 8};
}

TEST("the owner hears what the user wants, and the box stays until the owner moves it")
{
    const struct
    {
        int32_t place;
        const char* reports;
    } cases[] = {
        {5, "scroll7:1@0 scroll7:1@0 scroll7:7@0"},
        {LENGTH - 5, "scroll7:2@0 scroll7:2@0 scroll7:7@0"},
        {20, "scroll7:3@0 scroll7:3@0 scroll7:7@0"},
        {LENGTH - 20, "scroll7:4@0 scroll7:4@0 scroll7:7@0"},
    };
    for (bool vertical : {false, true})
        for (const auto& c : cases) {
            ControlOwner owner;
            TestControl bar(owner, CLASS_SCROLLBAR, "", vertical ? SBS_VERT : SBS_HORZ,
                            vertical ? UPRIGHT : LYING, 7, &DATA);
            // At 50 the box covers 65 to 166 from the start. Of the four places, 5 and 227 are on
            // the arrows, 20 lies before the box and 212 behind it.
            send(bar, SBM_SETPOS, 50);
            pointTo(bar, along(vertical, c.place));
            ControlLog::taken();
            button(true);
            // Stands for the button being held: the timer repeats the report of the press, and
            // only the release adds code 7.
            send(bar, WM_TIMER, 1);
            button(false);
            std::string expected = c.reports;
            // The inserted letter and "scroll" are 7 characters, so the search goes on behind the
            // word. With a smaller step it could find the same word again and never end.
            for (size_t at = 0; (at = expected.find("scroll", at)) != std::string::npos; at += 7)
                expected.insert(at, vertical ? "v" : "h");
            CHECK_EQUAL(ControlLog::taken(), expected);
            CHECK_EQUAL(send(bar, SBM_QUERYPOS), 50);
            CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
        }
}

TEST("a dragged box follows the pointer and stays where it is dropped")
{
    for (bool ownerMoves : {false, true}) {
        ControlOwner owner;
        TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_HORZ, LYING, 7, &DATA);
        std::string before; // the position as a handler finds it
        // The position is read before the handler changes it, so it shows what the bar held when
        // it sent the report.
        owner.handler = [&](uint32_t message, MessageWord, MessageWord p2) {
            if (message == WM_HSCROLL)
                before += std::to_string(send(bar, SBM_QUERYPOS)) + " ";
            if (message == WM_HSCROLL && ownerMoves)
                send(bar, SBM_SETPOS, lowHalf(p2));
            return false;
        };
        // At position 1 the box covers 16 to 117, so the pointer takes hold of it. That alone
        // reports nothing.
        pointTo(bar, {30, 8});
        ControlLog::taken();
        button(true);
        pointTo(bar, {40, 8});
        pointTo(bar, {40, 100}); // beside the bar, the same position
        pointTo(bar, {1000, 8});
        button(false);
        // Ten pels to the right make position 11, the movement beside the bar changes nothing, and
        // 1000 is held at the last position.
        CHECK_EQUAL(ControlLog::taken(), "hscroll7:5@11 hscroll7:5@100 hscroll7:6@100");
        // An owner that does nothing finds 1 each time, even at the drop. The bar takes over the
        // new position only after that last report.
        CHECK_EQUAL(before, ownerMoves ? "1 11 100 " : "1 1 1 ");
        CHECK_EQUAL(send(bar, SBM_QUERYPOS), 100);
    }
}

TEST("a click on the box of a long document leaves it where it is, and so does the way back")
{
    // So many positions share about 180 pels that one pel is worth some 278 of them. A position
    // worked out from the pointer alone would hardly be 12345 again.
    constexpr ScrollBarData data{.last = 49981, .position = 12345, .visible = 19, .total = 50000};
    ControlOwner owner;
    TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_HORZ, LYING, 7, &data);
    // Arrow, half of a box 20 pels long, and a quarter of the remaining travel: 16 + 10 + 45 = 71.
    // 12345 is about a quarter of 49981, so the pointer hits the box.
    const PelPoint box{16 + 10 + (LENGTH - 52) / 4, 8};
    pointTo(bar, box);
    ControlLog::taken();
    button(true);
    pointTo(bar, {box.x, 9});
    CHECK_EQUAL(ControlLog::taken(), "");
    pointTo(bar, {box.x + 1, 9});
    pointTo(bar, box);
    button(false);
    // The report for the step to the side is left open. What counts is that back at the first pel
    // the old position returns exactly.
    CHECK(ControlLog::taken().ends_with(" hscroll7:5@12345 hscroll7:6@12345"));
}

TEST("a range that shrinks while the user holds the box is the range of what he is told")
{
    ControlOwner owner;
    TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_HORZ, LYING, 7, &DATA);
    for (const int32_t way : {0, 30}) { // there and back
        check::Case name(way);
        // Each round needs the full range again, because the one before has cut it to 10.
        send(bar, SBM_SETSCROLLBAR, 50, halves(1, 100));
        pointTo(bar, {70, 8});
        ControlLog::taken();
        button(true);
        pointTo(bar, {70 + way, 8});
        ControlLog::taken();
        send(bar, SBM_SETSCROLLBAR, 5, halves(1, 10));
        // The pointer is at the pel where it took the box, which stood for 50. The range now ends
        // at 10, so both reports say 10, even in the round where the pointer hasn't moved at all.
        pointTo(bar, {70, 8});
        button(false);
        CHECK_EQUAL(ControlLog::taken(), "hscroll7:5@10 hscroll7:6@10");
    }
}

TEST("a bar with the focus shows it, and moves by the keys along it")
{
    const struct
    {
        uint32_t style;
        const char *key, *reports;
    } cases[] = {
        {SBS_HORZ, "Right", "hscroll7:2@0 hscroll7:7@0"},
        {SBS_HORZ, "Left", "hscroll7:1@0 hscroll7:7@0"},
        {SBS_VERT, "Up", "vscroll7:1@0 vscroll7:7@0"},
        {SBS_VERT, "Page_Down", "vscroll7:4@0 vscroll7:7@0"},
        {SBS_VERT, "End", "vscroll7:5@100 vscroll7:6@100"},
        {SBS_VERT, "Home", "vscroll7:5@1 vscroll7:6@1"},
        {SBS_VERT, "Left", ""},
    };
    for (const auto& c : cases) {
        check::Case name(c.key);
        ControlOwner owner;
        TestControl bar(owner, CLASS_SCROLLBAR, "", WS_TABSTOP | c.style,
                        c.style == SBS_VERT ? UPRIGHT : LYING, 7, &DATA);
        CHECK(testRun());
        // Read before the bar gets the focus, for comparison with the same corner afterwards.
        const int32_t edge = pixelOf(bar, {0, 0});
        WinSetFocus(WINDOW_DESKTOP, bar);
        CHECK(testRun());
        CHECK(pixelOf(bar, {0, 0}) != edge);
        ControlLog::taken();
        stroke(c.key);
        // Arrow and page keys give a step and its end, Home and End give the first or last
        // position as if the box had been dragged there. A key across the bar's direction gives
        // nothing.
        CHECK_EQUAL(ControlLog::taken(), c.reports);
    }
}

// The wheel's notches are buttons of the host.
enum Notch : int32_t { UP = 4, DOWN = 5 };
// A notch is a press and a release of the same host button, and testRun() lets the reports arrive
// before the log is read.
static void turnWheel(Notch notch)
{
    testButton(notch, true);
    testButton(notch, false);
    CHECK(testRun());
}

TEST("the wheel moves the bar beside the window under the pointer, else one further out")
{
    const std::string up = "vscroll7:1@0 vscroll7:1@0 vscroll7:1@0 vscroll7:7@0";
    const std::string down = "vscroll7:2@0 vscroll7:2@0 vscroll7:2@0 vscroll7:7@0";
    ControlOwner owner;
    TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_VERT, UPRIGHT, 7, &DATA);
    TestControl view(owner, CLASS_BUTTON, "", 0, {40, 20, 200, 200}, 8);
    auto turned = [](Notch notch) {
        ControlLog::taken();
        turnWheel(notch);
        return ControlLog::taken();
    };
    // The same bar answers whether the pointer is over its neighbour, itself or the owner around
    // both.
    for (WindowHandle window : {WindowHandle(view), WindowHandle(bar), WindowHandle(owner)}) {
        pointTo(window, {5, 5});
        CHECK_EQUAL(turned(UP), up);
        CHECK_EQUAL(turned(DOWN), down);
    }
    pointTo(view, {5, 5});
    // A disabled window under the pointer doesn't stop the wheel, but a disabled or hidden bar
    // can't be moved.
    WinEnableWindow(view, false);
    CHECK_EQUAL(turned(UP), up);
    WinEnableWindow(bar, false);
    CHECK_EQUAL(turned(UP), "");
    WinEnableWindow(bar, true);
    WinShowWindow(bar, false);
    CHECK_EQUAL(turned(UP), "");
    {
        // A horizontal bar serves as well while the upright one is hidden. It goes at the end of
        // the block, so that it plays no part in what follows.
        TestControl lying(owner, CLASS_SCROLLBAR, "", SBS_HORZ, LYING, 9, &DATA);
        pointTo(view, {5, 5});
        CHECK_EQUAL(turned(UP), "hscroll9:1@0 hscroll9:1@0 hscroll9:1@0 hscroll9:7@0");
    }

    WinShowWindow(bar, true);
    TestControl other(owner, CLASS_SCROLLBAR, "", SBS_VERT, {0, 20, 16, 200}, 9, &DATA);
    pointTo(other, {5, 5});
    const std::string ofOther = "vscroll9:1@0 vscroll9:1@0 vscroll9:1@0 vscroll9:7@0";
    // With two upright bars, the one under the pointer is taken.
    CHECK_EQUAL(turned(UP), ofOther);
    send(other, SBM_SETTHUMBSIZE, halves(10, 10)); // all is in sight
    // A bar whose whole content is visible has nothing to scroll, so the notch goes to the other
    // one.
    CHECK_EQUAL(turned(UP), up);
    WinShowWindow(bar, false);
    // With the other bar hidden there is no better choice, and the one under the pointer gets the
    // notch after all.
    CHECK_EQUAL(turned(UP), ofOther);
}

TEST("where a line is narrow, a notch of the wheel leads by several times three")
{
    // One position is one pel of the document here, and the view is as long as the bar.
    constexpr ScrollBarData pels{
        .first = 1, .last = 1000, .position = 1, .visible = LENGTH, .total = 1000 + LENGTH};
    // Three lines of 16 lead from 1 to 49. Three lines of 3 would be only 9 pels, so 12 are sent
    // and lead to 37, and lines of 7 or 8 are sent 6 times. The start at 995 ends at the last
    // position, 1000.
    const struct
    {
        uint32_t style;
        int32_t start, line, end;
    } cases[] = {
        {SBS_HORZ, 1, 16, 49},    {SBS_HORZ, 1, 3, 37}, {SBS_HORZ, 1, 0, 1},   {SBS_VERT, 1, 8, 49},
        {SBS_VERT, 995, 8, 1000}, {SBS_VERT, 1, 7, 43}, {SBS_VERT, 1, 20, 61},
    };
    for (const auto& c : cases) {
        ControlOwner owner;
        TestControl bar(owner, CLASS_SCROLLBAR, "", c.style, c.style == SBS_VERT ? UPRIGHT : LYING,
                        7, &pels);
        send(bar, SBM_SETPOS, c.start);
        int32_t lines = 0;
        owner.handler = [&](uint32_t message, MessageWord, MessageWord p2) {
            if (message == (c.style == SBS_VERT ? WM_VSCROLL : WM_HSCROLL) &&
                highHalf(p2) == SCROLL_LINEDOWN) {
                ++lines;
                // The handler scrolls by its own line height, which the bar can learn only from
                // how far its position moves.
                send(bar, SBM_SETPOS, send(bar, SBM_QUERYPOS) + c.line);
            }
            return false;
        };
        pointTo(bar, {5, 5});
        turnWheel(DOWN);
        CHECK_EQUAL(send(bar, SBM_QUERYPOS), c.end);
        // If the position doesn't move, there is no line height to go by, and it stays at three.
        CHECK(c.line || lines == 3); // as where each shows another picture
    }
}

TEST("a tiny bar out of sight hears three lines for a notch, also when its box moves")
{
    constexpr ScrollBarData usual{
        .first = 1, .last = 76, .position = 1, .visible = 25, .total = 100};
    ControlOwner owner;
    // The bar is only 20 pels long and lies outside the owner, as in programs that keep one just
    // for its messages.
    TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_VERT, {-30, -30, -20, -10}, 7, &usual);
    owner.handler = [&](uint32_t message, MessageWord, MessageWord p2) {
        if (message == WM_VSCROLL && highHalf(p2) == SCROLL_LINEDOWN)
            send(bar, SBM_SETPOS, send(bar, SBM_QUERYPOS) + 1);
        return false;
    };
    pointTo(owner, {5, 5});
    turnWheel(DOWN);
    // Three lines of one position each lead from 1 to 4. The small steps must not be taken for
    // narrow lines that need more of them.
    CHECK_EQUAL(send(bar, SBM_QUERYPOS), 4);
}

TEST("positions stay in the range, and the control data is always the present state")
{
    ControlOwner owner;
    TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_HORZ, LYING, 7, &DATA);
    CHECK_EQUAL(send(bar, SBM_QUERYRANGE), halves(1, 100));
    for (auto [wanted, position] : {std::pair{200, 100}, {0, 1}, {-5, 1}, {70, 70}}) {
        // signedWord is needed for -5, which counts as less than the first position and not as a
        // large number.
        send(bar, SBM_SETPOS, signedWord(wanted));
        CHECK_EQUAL(send(bar, SBM_QUERYPOS), position);
    }
    // 60 is beyond the new range of 10 to 30, so the position becomes 30, as the data read back
    // below shows.
    send(bar, SBM_SETSCROLLBAR, 60, halves(10, 30));
    send(bar, SBM_SETTHUMBSIZE, halves(20, 40));
    ScrollBarData data{};
    WindowParams params{.status = PARAMS_CONTROLDATA | PARAMS_CONTROLDATASIZE,
                        .controlDataSize = sizeof data,
                        .controlData = &data};
    CHECK(send(bar, WM_QUERYWINDOWPARAMS, address(&params)));
    const uint16_t fields[] = {data.size,     data.first,   data.last,
                               data.position, data.visible, data.total};
    std::string text;
    for (uint16_t field : fields)
        text += std::to_string(field) + " ";
    // In order: size, first, last, position, visible, total.
    CHECK_EQUAL(text, "14 10 30 30 20 40 ");
    send(bar, SBM_SETSCROLLBAR, 5, halves(30, 10));
    // When the last position is below the first, it is raised to it, which leaves 30 as the only
    // position.
    CHECK_EQUAL(send(bar, SBM_QUERYRANGE), halves(30, 30));
    CHECK_EQUAL(send(bar, SBM_QUERYPOS), 30);
}

TEST("a bar that can't scroll has no box and reports nothing")
{
    ControlOwner owner;
    // More is visible than there is in all, so there is nothing to scroll.
    const ScrollBarData whole{.visible = 10, .total = 5};
    TestControl full(owner, CLASS_SCROLLBAR, "", SBS_HORZ, LYING, 1, &whole);
    TestControl disabled(owner, CLASS_SCROLLBAR, "", WS_DISABLED | SBS_HORZ, {20, 60, 252, 76}, 2,
                         &DATA);
    for (const WindowHandle bar : std::initializer_list<WindowHandle>{full, disabled}) {
        const int32_t track = pixelOf(bar, {200, 8});
        // With DATA at position 1 the box covers 16 to 117, so x 60 would show it while 200 is
        // bare track. The same colour at both means that there is no box.
        CHECK_EQUAL(pixelOf(bar, {60, 8}), track);
        for (int32_t x : {5, 60, 200})
            clickOn(bar, {x, 8});
    }
    CHECK_EQUAL(ControlLog::taken(), "");
    WinEnableWindow(disabled, true);
    CHECK(testRun());
    CHECK(pixelOf(disabled, {60, 8}) != pixelOf(disabled, {200, 8}));
}

TEST("a bar that is too short for its box scrolls by its arrows")
{
    ControlOwner owner;
    TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_HORZ, {20, 20, 60, 36}, 7, &DATA);
    // Of 40 pels the arrows leave 8, too few for a box. The click at 20 falls between them and
    // reports nothing, so only two pairs are expected.
    for (int32_t x : {5, 20, 35})
        clickOn(bar, {x, 8});
    CHECK_EQUAL(ControlLog::taken(), "hscroll7:1@0 hscroll7:7@0 hscroll7:2@0 hscroll7:7@0");
}

TEST("a bar without thickness takes the system's")
{
    ControlOwner owner;
    // The bottom and the top are both 20, and the bar fills in the height itself. The width of 180
    // stays.
    TestControl bar(owner, CLASS_SCROLLBAR, "", WS_VISIBLE | SBS_AUTOSIZE, {20, 20, 200, 20});
    PelRect inside;
    WinQueryWindowRect(bar, &inside);
    CHECK_EQUAL(inside.right, 180);
    CHECK_EQUAL(inside.top, WinQuerySysValue(WINDOW_DESKTOP, SV_CYHSCROLL));
}

TEST("a bar may go or be disabled in its own report")
{
    // The three places are an arrow, the box and the track behind it.
    for (int32_t place : {5, 30, 200})
        for (bool destroys : {false, true}) {
            ControlOwner owner;
            TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_HORZ, LYING, 7, &DATA);
            owner.handler = [&](uint32_t message, MessageWord, MessageWord) {
                // More reports may follow the first, so the handler asks whether the bar is still
                // there before it touches it.
                if (message == WM_HSCROLL && WinIsWindow(0, bar))
                    destroys ? WinDestroyWindow(bar) : WinEnableWindow(bar, false);
                return false;
            };
            pointTo(bar, {place, 8});
            button(true);
            // A press on the box reports nothing yet, so this movement brings the first report in
            // that case. For the others the bar is already gone or disabled.
            pointTo(bar, {place + 10, 8});
            CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
            button(false);
        }
}

TEST("the arrows are seen on light and dark grounds")
{
    for (const int32_t ground : {0xFFFFFF, 0x101010, 0x320000}) {
        ControlOwner owner;
        WinSetPresParam(owner, PP_BACKGROUND, sizeof ground, &ground);
        TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_VERT, UPRIGHT, 7, &DATA);
        CHECK(testRun());
        const int32_t width = UPRIGHT.right - UPRIGHT.left, height = UPRIGHT.top - UPRIGHT.bottom;
        // The rectangle is the middle of the top arrow, 4 to 12 across and 220 to 228 up, without
        // the bar's edges.
        CHECK(contrastIn(bar, {4, height - 12, width - 4, height - 4}) > 80); // the upper arrow
    }
}

TEST("a bar of any size and range can be drawn and pressed")
{
    for (int32_t length : {0, 1, 7, 33, 60, 30000})
        for (uint16_t last : {0, 1, 65535}) {
            ControlOwner owner;
            const ScrollBarData data{.last = last, .position = last, .visible = 1, .total = 65535};
            TestControl bar(owner, CLASS_SCROLLBAR, "", SBS_HORZ, {0, 0, length, 16}, 7, &data);
            // For length 0 the last x is -1, a point outside the bar. The messages are sent
            // directly, as no pointer could be placed on a bar without any length.
            for (int32_t x : {0, 20, length - 1})
                for (uint32_t message : {WM_BUTTON1DOWN, WM_MOUSEMOVE, WM_BUTTON1UP})
                    send(bar, message, halves(static_cast<uint32_t>(x), 8));
            // Whatever the press and the movement did, the position must not pass the end of the
            // range, also when the range is a single position.
            CHECK(send(bar, SBM_QUERYPOS) <= last);
        }
}
