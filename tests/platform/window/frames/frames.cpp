/*
 * Drives frame windows through the window calls and simulated input, then compares their place,
 * style, focus, pixels and messages with worked-out values. Tests make a TestFrame, act on it by
 * calls, clicks or keys, and use testRun to handle what has been queued before they look. For the
 * order of messages, watch fills a table that belongs to the TestFrame class, and TestFrame::taken
 * gives back what was recorded since it was last asked. That table outlives a test, so tests that
 * fill it empty it at their end. Coordinates count upwards from the bottom left, on a screen of
 * 800 by 600.
 */
#include "platform/graphics/errors.h"
#include "tests/platform/window/testframe.h"
#include <atomic>
#include <stdexcept>
#include <thread>
#include <vector>

// Replaces the whole table, so messages that an earlier call named are no longer recorded. The key
// is the message number, the value the word that appears for it in TestFrame::taken.
static void watch(std::map<uint32_t, const char*> texts) { TestFrame::texts = std::move(texts); }

// Compares position and size exactly. If the query fails, the && ends there and the answer is
// false, so a window that is gone counts as not in place.
static bool isAt(WindowHandle window, Place wanted)
{
    WindowPosition now{};
    return WinQueryWindowPos(window, &now) && now.x == wanted.x && now.y == wanted.y &&
           now.cx == wanted.cx && now.cy == wanted.cy;
}

// Handles the queued messages before it returns, so callers can check the effect in the next line.
// The CHECK fails if testRun reports that the program is to end.
static void click(WindowHandle window)
{
    const PelPoint p = middleOf(window);
    testClick(p.x, p.y, 1);
    CHECK(testRun());
}

// By its number from the left.
static void clickButton(const TestFrame& frame, int32_t number, int32_t count)
{
    PelRect all;
    WinQueryWindowRect(frame.part(FID_MINMAX), &all);
    // The buttons are taken to share the width of their window evenly, so count must be the number
    // really shown there. Division rounds down: 50 columns and 4 buttons give 12 each, and number
    // 3 then covers columns 36 to 48.
    const int32_t width = all.right / count;
    const PelRect button{number * width, 0, (number + 1) * width, all.top};
    const PelPoint p = middleOf(frame.part(FID_MINMAX), &button);
    testClick(p.x, p.y, 1);
    CHECK(testRun());
}

// Goes by way of the middle, so that the pointer moves twice while the button is down: from
// 320,320 to 370,350 it passes 345,335. Messages are run by testRun only after the release, so a
// modal tracking loop started in there finds the rest of its input already given.
static void drag(PelPoint from, PelPoint to)
{
    testPointerTo(from.x, from.y);
    testButton(1, true);
    testPointerTo((from.x + to.x) / 2, (from.y + to.y) / 2);
    testPointerTo(to.x, to.y);
    testButton(1, false);
    CHECK(testRun());
}

TEST("a frame makes its parts, fills itself with them, and finds its client by the id")
{
    TestFrame frame;
    CHECK(!WinIsWindowVisible(frame));
    const int32_t border = WinQuerySysValue(WINDOW_DESKTOP, SV_CXSIZEBORDER);
    const int32_t title = WinQuerySysValue(WINDOW_DESKTOP, SV_CYTITLEBAR);
    // The title row lies under the upper border of a frame 300 by 200, so its lower edge is at 200
    // - border - title. The system menu is a square with the title's height as its side.
    const int32_t top = 200 - border - title, right = 300 - border;
    CHECK(isAt(frame.part(FID_SYSMENU), {border, top, title, title}));
    WindowPosition buttons{}, bar{};
    WinQueryWindowPos(frame.part(FID_MINMAX), &buttons);
    WinQueryWindowPos(frame.part(FID_TITLEBAR), &bar);
    // From left to right come system menu, title bar and buttons, without gaps: the bar begins
    // where the menu ends and stops where the buttons begin, and those reach to the right border.
    CHECK_EQUAL(buttons.x + buttons.cx, right);
    CHECK_EQUAL(bar.x, border + title);
    CHECK_EQUAL(bar.x + bar.cx, buttons.x);
    CHECK(!frame.part(FID_MENU) && !frame.part(FID_CLIENT));
    // The three are the system menu, the title bar and the buttons. There is neither a menu nor a
    // client yet.
    CHECK_EQUAL(WinSendMsg(frame, WM_QUERYFRAMECTLCOUNT, 0, 0), 3);

    TestWindow client("c", frame, {});
    // The frame knows its client by this id alone. Setting the id moves nothing by itself; the
    // WM_UPDATEFRAME that follows makes the frame lay out its parts again.
    WinSetWindowUShort(client, QWS_ID, FID_CLIENT);
    WinSendMsg(frame, WM_UPDATEFRAME, ~uint32_t{0}, 0);
    // The client gets what the borders and the title leave: 300 less two borders in width, and the
    // rows from the lower border up to the title.
    CHECK(isAt(client, {border, border, 300 - 2 * border, top - border}));

    PelRect rectangle{100, 100, 400, 300};
    // With true, a frame's rectangle becomes that of its client; with false, the other way round.
    // Doing both in turn has to give back the numbers put in.
    CHECK(WinCalcFrameRect(frame, &rectangle, true));
    CHECK(rectangle == (PelRect{100 + border, 100 + border, 400 - border, 300 - border - title}));
    CHECK(WinCalcFrameRect(frame, &rectangle, false));
    CHECK(rectangle == (PelRect{100, 100, 400, 300}));
    CHECK(!WinCalcFrameRect(client, &rectangle, true));
}

// A program's window of twenty rows above the client.
struct Extended
{
    // Both are static because a window procedure has no argument through which a test could hand
    // them over. They serve one subclassed frame at a time.
    static inline WindowProcedure before;
    static inline WindowHandle extension;

    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
    {
        // The frame's own procedure goes first, so that by the time of WM_FORMATFRAME the first
        // answer records are filled and can be changed here.
        const MessageWord answer = before(window, message, p1, p2);
        // The count must be one higher than the frame's own, since WM_FORMATFRAME below writes one
        // record more, at index answer.
        if (message == WM_QUERYFRAMECTLCOUNT)
            return answer + 1;
        if (message != WM_FORMATFRAME)
            return answer;
        auto* records = reinterpret_cast<WindowPosition*>(p1);
        for (MessageWord i = 0; i < answer; ++i)
            if (WinQueryWindowUShort(records[i].window, QWS_ID) == FID_CLIENT) {
                // The client has to shrink before its record is copied, as the copy uses the new
                // height to find its own lower edge. A client at y 4 with 100 rows becomes 80
                // rows, and the extension gets y 84 and 20 rows. The copy also takes over x, width
                // and flags, so the two line up.
                records[i].cy -= 20;
                records[answer] = records[i];
                records[answer].y += records[i].cy;
                records[answer].cy = 20;
                records[answer].window = extension;
            }
        return answer + 1;
    }
};

TEST("a frame asks itself for its format, so that a program can put windows of its own in")
{
    TestFrame frame;
    TestWindow client("c", frame, {}), extension("e", frame, {});
    WinSetWindowUShort(client, QWS_ID, FID_CLIENT);
    Extended::extension = extension;
    // The frame is subclassed before watch is called, and sizing comes after both, so the layout
    // checked below already includes the extension.
    Extended::before = WinSubclassWindow(frame, Extended::procedure);
    watch({{WM_UPDATEFRAME, "update"},
           {WM_QUERYFRAMECTLCOUNT, "count"},
           {WM_FORMATFRAME, "format"},
           {WM_WINDOWPOSCHANGED, "pos"}});
    // Sizing alone is enough for a new layout: the frame hears of its changed position first, then
    // asks itself for the count and lets the records be filled.
    WinSetWindowPos(frame, 0, 0, 0, 500, 400, POS_SIZE);
    CHECK_EQUAL(TestFrame::taken(), "pos count format");
    // The number after the colon is the message's first parameter in hexadecimal, cut to its lower
    // 16 bits: all ones show as ffff.
    WinSendMsg(frame, WM_UPDATEFRAME, ~uint32_t{0}, 0);
    CHECK_EQUAL(TestFrame::taken(), "update:ffff count format");

    WindowPosition inner{}, outer{};
    WinQueryWindowPos(client, &inner);
    WinQueryWindowPos(extension, &outer);
    CHECK_EQUAL(outer.cy, 20);
    // The extension begins exactly where the shortened client ends, with the same width.
    CHECK_EQUAL(inner.y + inner.cy, outer.y);
    CHECK_EQUAL(inner.cx, outer.cx);
    TestFrame::texts.clear();
}

TEST("the frame's text and its title's are one")
{
    TestFrame frame;
    char text[40];
    // The length returned leaves out the closing zero: 5 for "Frame".
    CHECK_EQUAL(WinQueryWindowText(frame.part(FID_TITLEBAR), sizeof text, text), 5);
    CHECK_EQUAL(text, "Frame");
    // Setting the text goes both ways: first through the title bar and read from the frame, then
    // through the frame and read from the title bar.
    CHECK(WinSetWindowText(frame.part(FID_TITLEBAR), "Sales"));
    CHECK_EQUAL(WinQueryWindowTextLength(frame), 5);
    WinSetWindowText(frame, "Stock list");
    CHECK_EQUAL(WinQueryWindowTextLength(frame.part(FID_TITLEBAR)), 10);
    WinQueryWindowText(frame.part(FID_TITLEBAR), sizeof text, text);
    CHECK_EQUAL(text, "Stock list");
}

TEST("the active frame's title stands out, and the focus goes to who had it last")
{
    TestFrame one({0, 0, 300, 200}), two({320, 0, 300, 200});
    TestWindow client("c", one, {}), inner("i", client, {0, 0, 10, 10});
    WinSetWindowUShort(client, QWS_ID, FID_CLIENT);
    one.show();
    // Showing the frame makes it active and gives the focus to its client, as nothing in it has
    // had the focus before.
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), client);
    // Moves the focus to a window deeper inside, so that the later check can tell "who had it
    // last" from "the client".
    WinSetFocus(WINDOW_DESKTOP, inner);
    const PelPoint title = middleOf(one.part(FID_TITLEBAR));
    const int32_t lit = testPixel(title.x, title.y);

    two.show();
    CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), two);
    CHECK(testPixel(title.x, title.y) != lit);
    // A click on the title makes the frame active again. The focus must go to inner, not to
    // client, and the title must get its first colour back.
    click(one.part(FID_TITLEBAR));
    CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), one);
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), inner);
    CHECK_EQUAL(testPixel(title.x, title.y), lit);

    // All of the title changes at once: the program may go on to long work.
    const PelRect corner{0, 2, 2, 4};
    // A spot of two by two pixels at the left edge of the buttons, where their background shows,
    // to compare it with the title's.
    const PelPoint buttons = middleOf(one.part(FID_MINMAX), &corner);
    CHECK_EQUAL(testPixel(buttons.x, buttons.y), lit);
    // No testRun comes between this call and the pixels read below, so the title and its buttons
    // must have been painted anew within the call itself.
    WinSetFocus(WINDOW_DESKTOP, two);
    CHECK(testPixel(title.x, title.y) != lit);
    CHECK_EQUAL(testPixel(buttons.x, buttons.y), testPixel(title.x, title.y));
    WinSetFocus(WINDOW_DESKTOP, one);
    CHECK(testRun());

    // One that gives the keyboard back as soon as it gets it.
    const PelPoint other = middleOf(two.part(FID_TITLEBAR));
    // While two is being made active, its handler passes the focus on to a window in one.
    // Returning false lets the message go on to the frame's own handling, which must cope with no
    // longer being the active one.
    two.on([&](uint32_t message, MessageWord isActive, MessageWord) {
        if (message == WM_ACTIVATE && isActive)
            WinSetFocus(WINDOW_DESKTOP, inner);
        return false;
    });
    click(two.part(FID_TITLEBAR));
    CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), one);
    CHECK_EQUAL(testPixel(title.x, title.y), lit);
    // The frame that lost the race must not keep a title in the active colour.
    CHECK(testPixel(other.x, other.y) != lit);
}

TEST("a flashing frame has its flag until it is told to stop")
{
    TestFrame frame;
    frame.show();
    CHECK(WinFlashWindow(frame, true));
    CHECK_EQUAL(WinQueryWindowUShort(frame, QWS_FLAGS), FF_FLASHWINDOW);
    constexpr MessageWord flashTimer = 0x8001;
    for (int flash = 0; flash < 2; ++flash) { // with its buttons
        // Sends the timer message by hand, so the test steps through the flashing without waiting
        // for real time.
        WinSendMsg(frame, WM_TIMER, flashTimer, 0);
        CHECK(testRun());
        // Both points lie in the same row near the top of the frame, one close to its left edge
        // and one further in. They must have the same colour after each step.
        CHECK_EQUAL(testPixel(103, 295), testPixel(250, 295));
    }
    CHECK(WinFlashWindow(frame, false));
    CHECK_EQUAL(WinQueryWindowUShort(frame, QWS_FLAGS), 0);
    // Only frames flash: for another window, here a title bar, the call fails.
    CHECK(!WinFlashWindow(frame.part(FID_TITLEBAR), true));
}

TEST("a frame is moved by its title and sized by its border, as a message to itself")
{
    TestFrame frame({100, 100, 300, 200});
    frame.show();
    watch({{WM_TRACKFRAME, "track"}});
    const PelPoint title = middleOf(frame.part(FID_TITLEBAR));
    // Since y counts upwards, this goes 50 to the right and 30 down. The full way would bring the
    // frame from 100,100 to 150,70; the checks leave a few pixels of slack.
    drag(title, {title.x + 50, title.y - 30});
    CHECK_EQUAL(TestFrame::taken(), "track:f");
    CHECK_EQUAL(frame.place().cx, 300);
    CHECK(frame.place().x > 140 && frame.place().y < 80);

    const Place before = frame.place();
    // The lower right corner. The last column inside the frame is x + cx - 1; one further would
    // miss the border.
    const PelPoint corner{before.x + before.cx - 1, before.y};
    drag(corner, {corner.x + 40, corner.y - 20});
    CHECK_EQUAL(TestFrame::taken(), "track:6");
    // The right edge goes 40 outwards, so 300 becomes 340. The lower edge goes down by 20, so y
    // falls by 20 and the height grows to 220, while the upper edge stays where it was.
    CHECK(frame.place() == (Place{before.x, before.y - 20, 340, 220}));

    // Who loses the pointer in between does nothing more.
    for (const FramePart part : {FID_TITLEBAR, FID_MINMAX}) {
        const PelPoint at = middleOf(frame.part(part));
        testPointerTo(at.x, at.y);
        testButton(1, true);
        CHECK(testRun());
        // Takes the pointer away between press and release. The later move and release must then
        // neither start tracking from the title nor press a button in the row beside it.
        WinSetCapture(WINDOW_DESKTOP, 0);
        testPointerTo(at.x + 10, at.y);
        testButton(1, false);
        CHECK(testRun());
    }
    CHECK_EQUAL(TestFrame::taken(), "");
    CHECK(frame.place() == (Place{before.x, before.y - 20, 340, 220}));

    // A click alone moves nothing; Esc puts it back.
    click(frame.part(FID_TITLEBAR));
    CHECK_EQUAL(TestFrame::taken(), "");
    const Place now = frame.place();
    // A point on the left border, halfway up. Without Escape, moving it 60 to the left would widen
    // the frame.
    testPointerTo(now.x, now.y + 100);
    testButton(1, true);
    testPointerTo(now.x - 60, now.y + 100);
    // Comes before the release, while tracking still runs. The frame must return to its old place,
    // and the late release must not bring the new size back.
    testStroke("Escape");
    testButton(1, false);
    CHECK(testRun());
    CHECK(frame.place() == now);
    TestFrame::texts.clear();
}

TEST("a hidden frame without parts is tracked all the same")
{
    TestFrame dragged({100, 100, 80, 60}, 0, FS_BORDER);
    TestWindow source("s", WINDOW_DESKTOP, {300, 300, 50, 50});
    MessageWord answer = 0;
    // The press falls on another window, which then starts the tracking. WinSendMsg returns only
    // when the tracking is over, so the remaining moves and the release are handled inside this
    // call.
    source.on([&](uint32_t message, MessageWord, MessageWord) {
        if (message == WM_BUTTON1DOWN)
            answer = WinSendMsg(dragged, WM_TRACKFRAME, TF_MOVE, 0);
        return message == WM_BUTTON1DOWN;
    });
    CHECK(testRun());
    // Starts inside source, which covers 300 to 350 both ways. The frame goes the same distance as
    // the pointer, 50 and 30, from 100,100 to 150,130, although the pointer is never over it.
    drag({320, 320}, {370, 350});
    CHECK_EQUAL(answer, 1);
    CHECK(dragged.place() == (Place{150, 130, 80, 60}));
    CHECK(!WinIsWindowVisible(dragged));
}

TEST("a frame that throws as it begins to move can be moved afterwards")
{
    TestFrame frame({100, 100, 300, 200});
    frame.show();
    // Throws from inside the move, so the exception has to leave the tracking loop and come out of
    // drag.
    frame.on([](uint32_t message, MessageWord, MessageWord) -> bool {
        if (message == WM_ADJUSTWINDOWPOS)
            throw std::runtime_error("not now");
        return false;
    });
    const PelPoint title = middleOf(frame.part(FID_TITLEBAR));
    CHECK_THROWS(std::runtime_error, drag(title, {title.x + 50, title.y}));
    // The throwing handler must go before anything else is moved, and testRun clears what the
    // broken drag left in the queue.
    frame.on([](uint32_t, MessageWord, MessageWord) { return false; });
    CHECK(testRun());
    drag({title.x + 20, title.y}, {title.x + 70, title.y}); // no double click
    // 100 and the second drag's 50. A frame that still believed it was being moved, or had kept
    // part of the first drag, would end elsewhere.
    CHECK_EQUAL(frame.place().x, 150);
}

TEST("a frame is moved and sized by keys")
{
    TestFrame frame({100, 100, 300, 200});
    frame.show();
    testPointerTo(799, 0); // out of the way
    // Posted, not sent: the command runs a loop that waits for keys, so a sent one wouldn't return
    // before the strokes below were given.
    WinPostMsg(frame, WM_SYSCOMMAND, SC_MOVE, 0);
    testStroke("Right");
    testStroke("Right");
    testStroke("Return");
    CHECK(testRun());
    // An arrow key moves by 8 pixels, so two of them bring 100 to 116.
    CHECK_EQUAL(frame.place().x, 116);
    WinPostMsg(frame, WM_SYSCOMMAND, SC_SIZE, 0);
    // The first arrow also chooses the edge. Down takes the lower one and moves it by 8: y goes
    // from 100 to 92 and the height from 200 to 208, so the upper edge stays.
    testStroke("Down");
    testStroke("Return");
    CHECK(testRun());
    CHECK(frame.place() == (Place{116, 92, 300, 208}));
}

TEST("a frame is minimized, maximized and restored, shown or hidden")
{
    const Place usual{100, 100, 300, 200};
    for (bool visible : {true, false}) {
        TestFrame frame(usual);
        if (visible)
            frame.show();
        // Compares both bits at once, so has(0) means neither minimized nor maximized, and
        // has(WS_MAXIMIZED) also excludes minimized.
        auto has = [&](uint32_t bits) {
            return (WinQueryWindowULong(frame, QWL_STYLE) & (WS_MINIMIZED | WS_MAXIMIZED)) == bits;
        };
        auto command = [&](SystemCommand c) { WinSendMsg(frame, WM_SYSCOMMAND, c, 0); };
        command(SC_MAXIMIZE);
        CHECK(has(WS_MAXIMIZED));
        CHECK(frame.place() == (Place{0, 0, 800, 600}));
        command(SC_MINIMIZE);
        // Minimizing a maximized frame keeps the maximized bit beside the new one.
        CHECK(has(WS_MINIMIZED | WS_MAXIMIZED));
        CHECK(!WinIsWindowShowing(frame));
        // The restore place is still the usual one, not the 0 and 600 of the maximized state,
        // which the second command must not store over it.
        CHECK_EQUAL(WinQueryWindowUShort(frame, QWS_XRESTORE), 100);
        CHECK_EQUAL(WinQueryWindowUShort(frame, QWS_CYRESTORE), 200);
        // A program may change the restore place meanwhile. Only x is written, so restoring gives
        // 50 with the old y and size.
        WinSetWindowUShort(frame, QWS_XRESTORE, 50);
        command(SC_RESTORE);
        CHECK(has(0));
        CHECK(frame.place() == (Place{50, 100, 300, 200}));
        // None of the commands shows a frame that was hidden before.
        CHECK_EQUAL(WinIsWindowShowing(frame), visible);
    }
}

TEST("a frame comes up, or back, where its program says, if its title bar can be reached there")
{
    const struct
    {
        // A frame of 300 by 200 at y 401 would reach 601, above the screen, so it comes down to
        // 400. At x 800 it is out of sight and moves to 500, its right edge on the screen's. At
        // 550,-50 a title bar with a sizing border is still within reach and stays, while a dialog
        // border brings the whole frame in, to 500,0. Without parts there is no title to reach, so
        // y 450 stays.
        PelPoint given, shown; // on a screen of 800 by 600
        uint32_t parts = USUAL_PARTS, border = FS_SIZEBORDER;
    } cases[] = {
        {{100, 400}, {100, 400}},
        {{100, 401}, {100, 400}},
        {{550, -50}, {550, -50}},
        {{800, 100}, {500, 100}},
        {{-300, -200}, {0, 0}},
        {{100, 450}, {100, 450}, 0},
        {{550, -50}, {500, 0}, USUAL_PARTS, FS_DLGBORDER}, // with its buttons
    };
    for (const auto& [given, shown, parts, border] : cases) {
        TestFrame frame({given.x, given.y, 300, 200}, parts, border);
        frame.show();
        CHECK(frame.place() == (Place{shown.x, shown.y, 300, 200}));
        // The correction is for coming into sight. This frame is visible already, so it may go to
        // y 450, with its top at 650.
        WinSetWindowPos(frame, 0, 100, 450, 0, 0, POS_MOVE | POS_SHOW); // it is there already
        CHECK_EQUAL(frame.place().y, 450);

        // It may have been on a monitor that has gone.
        WinSendMsg(frame, WM_SYSCOMMAND, SC_MAXIMIZE, 0);
        // The restore fields are unsigned 16-bit words: -50 is stored as 65486 and has to be read
        // back as negative. Restoring then follows the same rule as showing.
        WinSetWindowUShort(frame, QWS_XRESTORE, static_cast<uint16_t>(given.x));
        WinSetWindowUShort(frame, QWS_YRESTORE, static_cast<uint16_t>(given.y));
        WinSendMsg(frame, WM_SYSCOMMAND, SC_RESTORE, 0);
        CHECK(frame.place() == (Place{shown.x, shown.y, 300, 200}));
    }
}

TEST("a frame that the user can size comes up, or back, no larger than the screen")
{
    const struct
    {
        uint32_t border;
        // With a sizing border, 1000 by 650 is cut to 800 by 600 and set to 0,0. In the second
        // case only the width is too large, so y 20 and height 500 remain. A dialog border keeps
        // its width of 1000 and just moves to x 0, as it can't fit.
        Place given, shown; // on a screen of 800 by 600
    } cases[] = {
        {FS_SIZEBORDER, {50, -100, 1000, 650}, {0, 0, 800, 600}},
        {FS_SIZEBORDER, {50, 20, 1000, 500}, {0, 20, 800, 500}},
        {FS_DLGBORDER, {50, 20, 1000, 500}, {0, 20, 1000, 500}},
    };
    for (const auto& [border, given, shown] : cases) {
        TestFrame frame(given, USUAL_PARTS, border);
        frame.show();
        CHECK(frame.place() == shown);
        WinSendMsg(frame, WM_SYSCOMMAND, SC_MAXIMIZE, 0);
        // Only the width is put back to the given value; maximizing has stored the rest from the
        // corrected place. Restoring has to cut it again.
        WinSetWindowUShort(frame, QWS_CXRESTORE, static_cast<uint16_t>(given.cx));
        WinSendMsg(frame, WM_SYSCOMMAND, SC_RESTORE, 0);
        CHECK(frame.place() == shown);
    }
}

TEST("a frame may begin maximized or minimized")
{
    for (uint32_t style : {WS_MAXIMIZED, WS_MINIMIZED}) {
        TestFrame frame({100, 100, 300, 200}, USUAL_PARTS, FS_SIZEBORDER | style);
        const SystemCommand again = style == WS_MAXIMIZED ? SC_MAXIMIZE : SC_MINIMIZE;
        // The frame is in this state from the start. Repeating the command must not store the
        // present place as the one to restore, or the check for 100,100 below would fail.
        WinSendMsg(frame, WM_SYSCOMMAND, again, 0);
        WinShowWindow(frame, true);
        // A minimized frame on the desktop isn't showing even after WinShowWindow. It keeps its
        // width of 300, whereas the maximized one has the screen's 800.
        CHECK_EQUAL(WinIsWindowShowing(frame), style == WS_MAXIMIZED);
        CHECK_EQUAL(frame.place().cx, style == WS_MAXIMIZED ? 800 : 300);
        WinSendMsg(frame, WM_SYSCOMMAND, SC_RESTORE, 0);
        CHECK(frame.place() == (Place{100, 100, 300, 200}));
        CHECK(WinIsWindowShowing(frame));
    }
}

TEST("the buttons in the title post what they stand for")
{
    TestFrame frame;
    frame.show();
    watch({{WM_SYSCOMMAND, "syscommand"}});
    // The middle one of three maximizes. On a maximized frame the same button restores, so the
    // second click brings the first place back.
    clickButton(frame, 1, 3);
    CHECK(frame.place() == (Place{0, 0, 800, 600}));
    clickButton(frame, 1, 3);
    CHECK(frame.place() == (Place{100, 100, 300, 200}));
    clickButton(frame, 0, 3);
    // Maximize, restore and minimize, in the order of the clicks. The record is read once, after
    // all three.
    CHECK_EQUAL(TestFrame::taken(), "syscommand:8003 syscommand:8008 syscommand:8002");

    // So does a double click on the title, where the frame can be maximized at all.
    const struct
    {
        uint32_t parts, style;
        const char* messages;
    } cases[] = {
        {USUAL_PARTS, FS_SIZEBORDER, "syscommand:8003"},
        {USUAL_PARTS, FS_DLGBORDER, "syscommand:8003"},
        {FCF_TITLEBAR | FCF_SYSMENU, FS_DLGBORDER, ""},
    };
    for (const auto& c : cases) {
        TestFrame other({100, 100, 300, 200}, c.parts, c.style);
        other.show();
        const PelPoint title = middleOf(other.part(FID_TITLEBAR));
        // The second press follows at the same point without testRun in between, so the two make a
        // double click. The last case has no maximize button, and nothing is posted for it.
        testClick(title.x, title.y, 1);
        testButton(1, true);
        testButton(1, false);
        CHECK(testRun());
        CHECK_EQUAL(TestFrame::taken(), c.messages);
    }

    // A program may give them more room than they need.
    TestFrame wide;
    wide.show();
    const WindowHandle buttons = wide.part(FID_MINMAX);
    WinSetWindowPos(buttons, 0, 0, 100, 290, 20, POS_MOVE | POS_SIZE);
    // The last ten of 290 columns lie beyond the buttons, which need less than that. A click there
    // has to do nothing.
    PelRect beside{280, 0, 290, 20};
    const PelPoint at = middleOf(buttons, &beside);
    testClick(at.x, at.y, 1);
    CHECK(testRun());
    CHECK_EQUAL(TestFrame::taken(), "");

    // Or less: then the one that closes stays.
    WinSetWindowPos(buttons, 0, 0, 100, 50, 20, POS_MOVE | POS_SIZE);
    clickButton(wide, 0, 4); // what is left of the one beside
    clickButton(wide, 3, 4);
    CHECK_EQUAL(TestFrame::taken(), "syscommand:8004");
    TestFrame::texts.clear();
}

TEST("the user closes a small window with a thin border by its button, too")
{
    TestFrame frame({100, 100, 80, 60}, FCF_TITLEBAR | FCF_SYSMENU, FS_BORDER);
    frame.show();
    watch({{WM_SYSCOMMAND, "syscommand"}});
    // Without minimize and maximize buttons the one that closes has the row to itself, hence
    // number 0 of 1.
    clickButton(frame, 0, 1);
    CHECK_EQUAL(TestFrame::taken(), "syscommand:8004");
    TestFrame::texts.clear();
}

TEST("closing honours a disabled Close item, a close message doesn't")
{
    TestFrame frame;
    frame.show();
    watch({{WM_SYSCOMMAND, "syscommand"}, {WM_CLOSE, "close"}, {WM_DESTROY, "destroy"}});
    const WindowHandle menu = frame.part(FID_SYSMENU);
    // The first half of the last argument says which attribute bits to change, the second what
    // they become, so halves(MIA_DISABLED, 0) further down enables the item again.
    CHECK(
        WinSendMsg(menu, MM_SETITEMATTR, halves(SC_CLOSE, 1), halves(MIA_DISABLED, MIA_DISABLED)));
    // The button and the request from outside both arrive as the system command. With the item
    // disabled neither leads to WM_CLOSE, so the record holds two commands and nothing after them.
    clickButton(frame, 2, 3);
    testCloseRequest(frame);
    CHECK(testRun());
    CHECK_EQUAL(TestFrame::taken(), "syscommand:8004 syscommand:8004");
    WinSendMsg(menu, MM_SETITEMATTR, halves(SC_CLOSE, 1), halves(MIA_DISABLED, 0));
    testCloseRequest(frame);
    CHECK(testRun());
    CHECK_EQUAL(TestFrame::taken(), "syscommand:8004 close destroy");
    CHECK(!WinIsWindow(0, frame));

    TestFrame other;
    WinSendMsg(other.part(FID_SYSMENU), MM_SETITEMATTR, halves(SC_CLOSE, 1),
               halves(MIA_DISABLED, MIA_DISABLED));
    // Goes to the frame without passing through the system command, which is where the disabled
    // item is looked at. The frame therefore ends.
    WinPostMsg(other, WM_CLOSE, 0, 0);
    CHECK(testRun());
    CHECK(!WinIsWindow(0, other));
    TestFrame::texts.clear();
}

TEST("owned frames go where their owner goes, but for those that stay")
{
    TestFrame owner({100, 100, 200, 100});
    TestFrame follows({150, 150, 100, 100}, FCF_TITLEBAR, FS_DLGBORDER, owner);
    TestFrame stays({400, 150, 100, 100}, FCF_TITLEBAR, FS_DLGBORDER | FS_NOMOVEWITHOWNER, owner);
    for (TestFrame* frame : {&follows, &stays, &owner})
        frame->show();
    // The owner moves by 30 and -10, so the owned frame goes from 150,150 to 180,140. The second
    // move, by -100, takes it to 80.
    WinSetWindowPos(owner, 0, 130, 90, 0, 0, POS_MOVE);
    CHECK(follows.place() == (Place{180, 140, 100, 100}));
    CHECK(stays.place() == (Place{400, 150, 100, 100}));
    WinSetWindowPos(owner, 0, 30, 90, 0, 0, POS_MOVE);
    CHECK(follows.place() == (Place{80, 140, 100, 100}));
    WinSetWindowPos(follows, 0, 10, 140, 0, 0, POS_MOVE);
    // The owner moves by -180, which would put the owned frame at -170. It stops at 0.
    WinSetWindowPos(owner, 0, -150, 90, 0, 0, POS_MOVE);
    CHECK(follows.place() == (Place{0, 140, 100, 100})); // its title bar stays at hand
    WindowPosition front{};
    WinQueryWindowPos(owner, &front);
    // Moving the owner without POS_ORDER must not bring it in front of the frames it owns.
    CHECK(front.behind != WINDOW_TOP);

    WinSendMsg(follows, WM_SYSCOMMAND, SC_MAXIMIZE, 0);
    const Place large = follows.place();
    // A maximized frame doesn't follow; its place has to be the same after the owner has moved by
    // 250.
    WinSetWindowPos(owner, 0, 100, 90, 0, 0, POS_MOVE);
    CHECK(follows.place() == large);
    WinSendMsg(follows, WM_SYSCOMMAND, SC_RESTORE, 0);

    WinSendMsg(owner, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    // Minimizing the owner hides both, also the one that doesn't move with it: that style concerns
    // moves alone.
    CHECK(!WinIsWindowShowing(follows) && !WinIsWindowShowing(stays));
    WinSendMsg(owner, WM_SYSCOMMAND, SC_RESTORE, 0);
    CHECK(WinIsWindowShowing(follows) && WinIsWindowShowing(stays));
}

TEST("a frame doesn't wait for one that it owns while the thread of that is busy")
{
    TestFrame owner({100, 100, 200, 100});
    owner.show();
    // Shared between the two threads without a lock, hence atomic. The main thread waits until
    // owned is set, the other one until isMoved is.
    std::atomic<WindowHandle> owned = 0;
    std::atomic<bool> isMoved = false, hadToWait = false;
    std::thread other([&] {
        // A thread needs a message queue of its own before it makes windows.
        WinCreateMsgQueue(WinInitialize(0), 0);
        const FrameCreation creation{.flags = FCF_TITLEBAR};
        owned = WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", WS_VISIBLE, 150, 150,
                                99, 99, owner, WINDOW_TOP, 0, &creation, nullptr);
        // Plays the busy thread: it handles no messages for up to 1000 times 5 milliseconds. If
        // moving the owner waited for this thread, isMoved would still be false at the end, and
        // hadToWait records that before testRun lets the messages through.
        for (int i = 0; i < 1000 && !isMoved; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        hadToWait = !isMoved;
        testRun();
        // The two moves add up to 20 and -30, so 150,150 becomes 170,120 once this thread handles
        // its messages.
        CHECK(isAt(owned, {170, 120, 99, 99}));
        WinDestroyMsgQueue(QUEUE_CURRENT);
    });
    while (!owned)
        std::this_thread::yield();
    for (const PelPoint at : {PelPoint{110, 90}, PelPoint{120, 70}})
        WinSetWindowPos(owner, WINDOW_TOP, at.x, at.y, 0, 0, POS_MOVE | POS_ORDER);
    isMoved = true;
    // The thread uses this function's variables by reference, so it must have ended before
    // hadToWait is read and before they go.
    other.join();
    CHECK(!hadToWait);
}

TEST("owned frames are whole in sight when their owner was to come up on a screen that has gone")
{
    TestFrame owner({100, 100, 300, 100});
    TestFrame owned({150, 100, 100, 100}, FCF_TITLEBAR, FS_DLGBORDER, owner);
    // Still hidden, the owner is put wholly above the screen, which ends at 600. Showing it brings
    // its top to that edge: 600 - 120 = 480.
    WinSetWindowPos(owner, 0, 100, 600, 200, 120, POS_MOVE | POS_SIZE);
    owner.show();
    CHECK(owner.place() == (Place{100, 480, 200, 120})); // on a screen of 800 by 600
    CHECK(owned.place() == (Place{150, 0, 100, 100}));
}

TEST("a hidden frame that its owner took to an edge comes up whole in sight, unlike one put there")
{
    TestFrame owner({100, 200, 200, 100});
    TestFrame owned({300, 50, 100, 100}, FCF_TITLEBAR, FS_SIZEBORDER, owner);
    owner.show();
    // The owner goes down by 160 and comes back. While the owned frame is hidden its place isn't
    // held at the edge, or it couldn't return to exactly 50.
    WinSetWindowPos(owner, 0, 100, 40, 0, 0, POS_MOVE);
    WinSetWindowPos(owner, 0, 100, 200, 0, 0, POS_MOVE);
    CHECK(owned.place() == (Place{300, 50, 100, 100})); // back with its owner
    // Down by 80, which leaves the hidden frame at -30. Since its owner took it there, showing it
    // lifts it to 0.
    WinSetWindowPos(owner, 0, 100, 120, 0, 0, POS_MOVE);
    owned.show();
    CHECK(owned.place() == (Place{300, 0, 100, 100}));

    WinShowWindow(owned, false);
    // Here the program itself chooses -40. The title bar, with its top at 60, can be reached, so
    // the frame comes up just there.
    WinSetWindowPos(owned, 0, 300, -40, 0, 0, POS_MOVE);
    owned.show();
    CHECK(owned.place() == (Place{300, -40, 100, 100}));
}

TEST("frames inside a window stay in sight when they are minimized")
{
    TestFrame outer({0, 0, 600, 400});
    TestWindow client("c", outer, {});
    WinSetWindowUShort(client, QWS_ID, FID_CLIENT);
    outer.show();
    // The last argument is the parent: these frames live inside the client, not on the desktop,
    // and have no owner.
    TestFrame one({10, 50, 200, 100}, USUAL_PARTS, FS_SIZEBORDER, 0, client);
    TestFrame two({40, 70, 200, 100}, USUAL_PARTS, FS_SIZEBORDER, 0, client);
    for (TestFrame* frame : {&one, &two}) {
        WinShowWindow(*frame, true);
        WinSendMsg(*frame, WM_SYSCOMMAND, SC_MINIMIZE, 0);
        CHECK(WinIsWindowShowing(*frame));
        CHECK_EQUAL(frame->place().y, 0);
    }
    // Minimized frames line up along the bottom from the left: the second begins where the first
    // ends.
    CHECK_EQUAL(one.place().x, 0);
    CHECK_EQUAL(two.place().x, one.place().cx);
    WinSendMsg(one, WM_SYSCOMMAND, SC_MAXIMIZE, 0);
    PelRect room;
    WinQueryWindowRect(client, &room);
    // Maximized means as large as the parent, here the client and not the screen.
    CHECK(one.place() == (Place{0, 0, room.right, room.top}));
    WinSendMsg(one, WM_SYSCOMMAND, SC_RESTORE, 0);
    CHECK(one.place() == (Place{10, 50, 200, 100}));

    // Without a button that maximizes, the other one restores.
    TestFrame small({60, 90, 200, 100}, FCF_TITLEBAR | FCF_MINBUTTON, FS_BORDER, 0, client);
    small.show();
    // The frame's single button minimizes with the first click and restores with the second.
    clickButton(small, 0, 1);
    CHECK_EQUAL(small.place().y, 0);
    clickButton(small, 0, 1);
    CHECK(small.place() == (Place{60, 90, 200, 100}));
}

TEST("frames inside a window keep their title bars in sight when it gets lower")
{
    openTestScreen();
    TestWindow outer("outer", WINDOW_DESKTOP, {0, 0, 600, 400});
    TestFrame high({10, 250, 200, 100}, USUAL_PARTS, FS_SIZEBORDER, 0, outer);
    TestFrame low({40, 20, 200, 100}, USUAL_PARTS, FS_SIZEBORDER, 0, outer);
    high.show();
    low.show();
    const struct
    {
        // The frames are 100 high. At a height of 300 the high one must go down to 200, at 90 both
        // to -10. At 0 they stay as they were. When there is room again they return to their own
        // places, 20 and 250, so the wanted place has to be remembered through all the steps.
        int32_t height, high, low;
    } steps[] = {{300, 200, 20}, {90, -10, -10}, {0, -10, -10}, {200, 100, 20}, {500, 250, 20}};
    for (const auto& [height, itsHigh, itsLow] : steps) {
        // Names the step in the report of a failed check, as the loop's checks look alike.
        const check::Case label(height);
        WinSetWindowPos(outer, 0, 0, 0, 600, height, POS_SIZE);
        CHECK(high.place() == (Place{10, itsHigh, 200, 100}));
        CHECK(low.place() == (Place{40, itsLow, 200, 100}));
    }

    // The parent changes while the frame is minimized, so its restore place of 250 no longer fits:
    // in 300 rows its title bar is in sight at 200.
    WinSendMsg(high, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    WinSetWindowPos(outer, 0, 0, 0, 600, 300, POS_SIZE);
    WinSendMsg(high, WM_SYSCOMMAND, SC_RESTORE, 0);
    CHECK_EQUAL(high.place().y, 200);
}

TEST("a frame may end inside any of its messages")
{
    static const uint32_t messages[] = {
        WM_UPDATEFRAME,
        WM_QUERYFRAMECTLCOUNT,
        WM_FORMATFRAME,
        WM_SHOW,
        WM_ACTIVATE,
        WM_SETFOCUS,
        WM_WINDOWPOSCHANGED,
        WM_SIZE,
        WM_PAINT,
        WM_ADJUSTWINDOWPOS,
        WM_TRACKFRAME,
        WM_QUERYTRACKINFO,
        WM_SYSCOMMAND,
        WM_CLOSE,
        WM_INITMENU,
        WM_MENUSELECT,
        WM_MENUEND,
        WM_CONTROLPOINTER,
        WM_QUERYICON,
        WM_SETWINDOWPARAMS,
        WM_CHAR,
        WM_BUTTON1DOWN,
        WM_DESTROY,
    };
    for (uint32_t fatal : messages) {
        check::Case label(static_cast<long>(fatal));
        TestFrame frame;
        TestWindow client("c", frame, {});
        WinSetWindowUShort(client, QWS_ID, FID_CLIENT);
        bool ended = false;
        // Ends the frame when the chosen message first comes. std::exchange sets the flag before
        // the call, so messages sent during the destruction don't destroy it again. Returning
        // false then sends the message on to the frame's own code, with the window already gone.
        frame.on([&](uint32_t message, MessageWord, MessageWord) {
            if (message == fatal && !std::exchange(ended, true))
                WinDestroyWindow(frame);
            return false;
        });
        // From here on the steps are there to bring about the listed messages. For most of them
        // the frame is gone partway through, so their results aren't checked.
        WinSendMsg(frame, WM_UPDATEFRAME, ~uint32_t{0}, 0);
        WinShowWindow(frame, true);
        WinSetFocus(WINDOW_DESKTOP, frame);
        CHECK(testRun());
        WinSetWindowText(frame, "Other");
        WinSetWindowPos(frame, 0, 0, 0, 310, 200, POS_SIZE);
        testClick(101, 150, 1); // the border
        testClick(115, 285, 1); // the system menu
        testStroke("Down");
        testStroke("Escape");
        testStroke("Escape");
        testStroke("F10");
        CHECK(testRun());
        drag({200, 285}, {220, 270});
        testCloseRequest(frame);
        CHECK(testRun());
        // Proves that the message really came. If a change to the steps keeps one from being sent,
        // this fails instead of testing nothing.
        CHECK(ended);
        CHECK(!WinIsWindow(0, frame));
    }
}

TEST("a frame without its resources is not made")
{
    openTestScreen();
    // Asks for a menu from a resource that the test doesn't have, so making the frame must fail as
    // a whole and return 0.
    const FrameCreation creation{.flags = FCF_MENU, .resource = 4711};
    CHECK_EQUAL(WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", 0, 0, 0, 10, 10, 0,
                                WINDOW_TOP, 0, &creation, nullptr),
                0);
    ErrorInfo* error = WinGetErrorInfo(0);
    // Without an error record the value compared is 0, so the check fails instead of reading
    // through a null pointer. The record belongs to the caller, who frees it.
    CHECK_EQUAL(error ? error->error : 0, WINERR_RESOURCE_NOT_FOUND);
    WinFreeErrorInfo(error);
}
