/*
 * Drives windows through the presentation manager calls and checks two things: the log of messages
 * that Recorder::taken returns and the colours that testPixel reads from the screen. Most tests
 * create nested windows, give them a solid colour through paintWith, change something (position,
 * style, update region, pause) and call testRun so that what is due gets painted. The log is
 * shared by all windows of a test and is emptied when it is taken, so a bare Recorder::taken()
 * drops messages that the next check must not see. Update regions are read with updateOf in the
 * window's own coordinates. The last tests take messages by hand to check the order of timers,
 * posted messages and paints.
 */
#include "platform/graphics/regions.h"
#include "platform/graphics/spaces.h"
#include "tests/platform/window/recorder.h"
#include <chrono>
#include <functional>
#include <thread>

enum : int32_t { RED = 0xFF0000, GREEN = 0x00FF00, BLUE = 0x0000FF };

// Fills what there is to paint.
static void paintWith(
    TestWindow& window, int32_t color, const std::function<void()>& first = [] {})
{
    window.on([&window, color, first](uint32_t message, MessageWord, MessageWord) {
        if (message != WM_PAINT)
            return false;
        first();
        PelRect area;
        SpaceHandle space = WinBeginPaint(window, 0, &area);
        // With the RGB table the colour passed to WinFillRect is a red-green-blue value, which the
        // tests can compare directly with testPixel.
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        WinFillRect(space, &area, color);
        WinEndPaint(space);
        return true;
    });
}

// The result of the query is not looked at, so a window with nothing due must give the all-zero
// rectangle; tests compare it with {}.
static PelRect updateOf(WindowHandle window)
{
    PelRect area;
    WinQueryUpdateRect(window, &area);
    return area;
}

static bool same(const PelRect& a, const PelRect& b)
{
    return a.left == b.left && a.bottom == b.bottom && a.right == b.right && a.top == b.top;
}

TEST("windows paint parent first, each inside what shows of it")
{
    // Windows are given as x, y, width and height, from the bottom left. On the screen the frame
    // covers 100 to 300 by 100 to 200, low 110 to 160 both ways, high 140 to 240 both ways, and
    // cover starts at x 250.
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 200, 100});
    TestWindow low("l", frame, {10, 10, 50, 50}), high("h", frame, {40, 40, 100, 100}, WS_VISIBLE);
    TestWindow cover("x", WINDOW_DESKTOP, {250, 100, 200, 100});
    paintWith(frame, RED);
    paintWith(low, GREEN);
    paintWith(high, BLUE);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "f:paint l:paint h:paint x:paint");

    const int32_t desktop = testPixel(0, 0);
    // The points sit on both sides of each edge. Right and top edges are exclusive: low ends at
    // 160, so 159 is green and 160 is red. At 140, 140 both children overlap and high wins. High
    // would reach up to 240, but the frame ends at 200, so 239, 200 stays desktop.
    const struct
    {
        int32_t x, y, color;
    } pels[] = {{100, 100, RED}, {99, 100, desktop},  {110, 110, GREEN}, {159, 139, GREEN},
                {160, 139, RED}, {140, 140, BLUE},    {239, 199, BLUE},  {239, 200, desktop},
                {249, 199, RED}, {250, 199, desktop}, {109, 110, RED}};
    for (const auto& pel : pels) {
        // Packs the point into one number for the failure message: 159, 139 becomes 159139.
        check::Case label(pel.x * 1000 + pel.y);
        CHECK_EQUAL(testPixel(pel.x, pel.y), pel.color);
    }

    Recorder::taken();
    // With cover gone, the strip of the frame from x 250 on must be painted; x 300 is already
    // outside the frame.
    WinDestroyWindow(cover);
    CHECK(testRun());
    CHECK_EQUAL(testPixel(250, 199), RED);
    CHECK_EQUAL(testPixel(300, 150), desktop);
    // The frame now covers 0 to 200 by 0 to 100, so its old place must show the desktop again.
    WinSetWindowPos(frame, 0, 0, 0, 0, 0, POS_MOVE);
    CHECK(testRun());
    CHECK_EQUAL(testPixel(0, 0), RED);
    CHECK_EQUAL(testPixel(250, 199), desktop);
}

TEST("a window comes once more when one around it is told to paint meanwhile, which covers it")
{
    // The box is tried with and without clipping its children, because the order of paints must be
    // the same either way.
    for (const uint32_t clipping : {0u, uint32_t{WS_CLIPCHILDREN}}) {
        check::Case label(clipping);
        TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 200, 100});
        TestWindow box("b", frame, {10, 10, 60, 60}, WS_VISIBLE | clipping);
        TestWindow child("c", box, {10, 10, 40, 40});
        paintWith(frame, RED);
        paintWith(box, BLUE);
        int paints = 0;
        // The child is told first, then the frame and box paint again, over the place where the
        // child is. Only the first paint invalidates the frame; without the counter each round
        // would start another and testRun would find no end.
        paintWith(child, GREEN, [&] {
            if (paints++ == 0)
                WinInvalidateRect(frame, nullptr, true);
        });
        CHECK(testRun());
        CHECK_EQUAL(Recorder::taken(), "f:paint b:paint c:paint f:paint b:paint c:paint");
        CHECK_EQUAL(testPixel(130, 130), GREEN);
    }
}

TEST("what lies outside the windows around it is painted when it comes into sight")
{
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 100, 100});
    // The view is 300 high in a frame of 100, so only its lowest 100 rows show. Near spans 90 to
    // 110 and is partly in sight, far spans 200 to 220 and is not.
    TestWindow view("v", frame, {0, 0, 100, 300});
    TestWindow near("n", view, {0, 90, 20, 20}), far("x", view, {0, 200, 20, 20});
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "f:paint v:paint n:paint");
    // Invalidating a window that is wholly out of sight must send no message.
    WinInvalidateRect(far, nullptr, true);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "");
    // Moved down by 200, far lies at 0 to 20 in the frame and near at -110 to -90. So now far is
    // painted and near is not.
    WinSetWindowPos(view, 0, 0, -200, 0, 0, POS_MOVE);
    Recorder::taken();
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "f:paint v:paint x:paint");
}

TEST("what has moved out of sight is not painted any more")
{
    // There is no testRun before the move, so the first paint of all three windows is still due
    // when the sheet moves.
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 100, 100});
    TestWindow sheet("s", frame, {0, 0, 100, 1000}), low("l", sheet, {0, 0, 20, 20});
    WinSetWindowPos(sheet, 0, 0, -500, 0, 0, POS_MOVE);
    // Row 500 of the sheet now lies on the frame's bottom row, so rows 500 to 600 are in sight.
    // Low, in rows 0 to 20, has left the frame and must drop out of the log.
    CHECK(same(updateOf(sheet), {0, 500, 100, 600}));
    Recorder::taken();
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "f:paint s:paint");
}

TEST("style bits tell where a window may draw")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    TestWindow back("b", frame, {0, 0, 50, 50}), front("t", frame, {25, 0, 50, 50});
    // Fills far beyond the window in all directions, so only clipping decides whether the given
    // screen point turns blue. The red fill afterwards removes the blue, so a later call can't
    // pass on what an earlier one left.
    auto draws = [](WindowHandle window, int32_t x, int32_t y) {
        SpaceHandle space = WinGetPS(window);
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        const PelRect all{-1000, -1000, 1000, 1000};
        WinFillRect(space, &all, BLUE);
        const bool drew = testPixel(x, y) == BLUE;
        WinFillRect(space, &all, RED);
        WinReleasePS(space);
        return drew;
    };
    CHECK(testRun());
    // Without clipping bits the frame draws over its child, and back draws over its sibling front,
    // which begins at x 25. At x 60 back has ended, so it can't draw there.
    CHECK(draws(frame, 10, 10));
    CHECK(draws(back, 30, 10));
    CHECK(!draws(back, 60, 10));

    WinSetWindowULong(frame, QWL_STYLE, WS_VISIBLE | WS_CLIPCHILDREN);
    CHECK(!draws(frame, 10, 10));
    // Row 60 is above both children, which are 50 high, so the frame may still draw there.
    CHECK(draws(frame, 10, 60));
    WinSetWindowULong(back, QWL_STYLE, WS_VISIBLE | WS_CLIPSIBLINGS);
    CHECK(!draws(back, 30, 10));
    WinSetWindowULong(back, QWL_STYLE, WS_VISIBLE | WS_PARENTCLIP);
    // With WS_PARENTCLIP the window draws in its parent's area: 90, 90 is outside back but inside
    // the frame.
    CHECK(draws(back, 90, 90));
    WinShowWindow(back, false);
    CHECK(!draws(back, 10, 10));
}

TEST("an open space follows its window")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    CHECK(testRun());
    SpaceHandle space = WinGetPS(frame);
    CHECK(space);
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    // The space was opened before the move, yet its origin must now be at 200, 200 on the screen.
    WinSetWindowPos(frame, 0, 200, 200, 0, 0, POS_MOVE);
    const PelRect pel{0, 0, 1, 1};
    WinFillRect(space, &pel, GREEN);
    CHECK_EQUAL(testPixel(200, 200), GREEN);
    WinDestroyWindow(frame);
    // Drawing after the window is gone must leave the screen alone. The space still has to be
    // released, which succeeds once only.
    WinFillRect(space, &pel, RED);
    CHECK(testPixel(200, 200) != RED);
    CHECK(WinReleasePS(space));
    CHECK(!WinReleasePS(space));
}

TEST("update regions add up, and begin paint takes them")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}, WS_VISIBLE | WS_CLIPCHILDREN);
    TestWindow child("c", frame, {50, 0, 50, 50});
    CHECK(testRun());
    CHECK(same(updateOf(frame), {}));

    const PelRect one{0, 0, 10, 10}, two{20, 20, 60, 30};
    WinInvalidateRect(frame, &one, false);
    WinInvalidateRect(frame, &two, false);
    // The query gives the rectangle around both parts: 0 to 10 and 20 to 60 across give 0 to 60.
    // The child stays clean because the frame clips its children and the last argument is false.
    CHECK(same(updateOf(frame), {0, 0, 60, 30}));
    CHECK(same(updateOf(child), {}));
    WinInvalidateRect(frame, &two, true);
    // With true the child gets its share. It starts at x 50, so 50 to 60 in the frame is 0 to 10
    // in the child, while the rows stay 20 to 30.
    CHECK(same(updateOf(child), {0, 20, 10, 30}));
    WinValidateRect(frame, &two, false);
    CHECK(same(updateOf(frame), one));

    SpaceHandle space = WinGetPS(frame);
    RegionHandle region = GpiCreateRegion(space, 0, nullptr);
    // The query tells whether anything is due, which is why it fails further on with a region that
    // has been destroyed.
    CHECK(WinQueryUpdateRegion(frame, region));
    GpiDestroyRegion(space, region);
    CHECK(!WinQueryUpdateRegion(frame, region));
    WinReleasePS(space);

    PelRect area;
    WinEndPaint(WinBeginPaint(frame, 0, &area));
    CHECK(same(area, one));
    CHECK(same(updateOf(frame), {}));

    // Without clip children the frame would paint over the child.
    WinSetWindowULong(frame, QWL_STYLE, WS_VISIBLE);
    WinInvalidateRect(frame, &two, false);
    CHECK(same(updateOf(child), {0, 20, 10, 30}));
    Recorder::taken();
    WinUpdateWindow(child);
    // The call names only the child, but the frame has to paint first, or it would paint over the
    // child afterwards.
    CHECK_EQUAL(Recorder::taken(), "f:paint c:paint");

    // Nothing collects while hidden; all is due when it shows again.
    WinShowWindow(frame, false);
    WinInvalidateRect(child, &one, true);
    CHECK(same(updateOf(child), {}));
    WinShowWindow(frame, true);
    CHECK(same(updateOf(child), {0, 0, 50, 50}));
}

TEST("a pause holds painting back and ends with one repaint of what was missed")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}, WS_VISIBLE | WS_CLIPCHILDREN);
    TestWindow child("c", frame, {0, 0, 50, 50});
    paintWith(child, GREEN);
    CHECK(testRun());
    Recorder::taken();

    WinEnableWindowUpdate(frame, false);
    paintWith(child, RED);
    // The same part is invalidated and drawn on during the pause. Neither a direct fill, nor
    // WinUpdateWindow, nor the message loop may have an effect until the pause ends; the window
    // still counts as visible.
    const PelRect part{0, 0, 10, 10};
    WinInvalidateRect(child, &part, true);
    SpaceHandle space = WinGetPS(child);
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    WinFillRect(space, &part, BLUE);
    WinReleasePS(space);
    WinUpdateWindow(frame);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "");
    CHECK_EQUAL(testPixel(5, 5), GREEN);
    CHECK(WinIsWindowVisible(child));

    WinEnableWindowUpdate(frame, true);
    CHECK(testRun());
    // Only the child missed something, so the frame gets no message. The repaint is limited to the
    // 10 by 10 part: 5, 5 turns red while 15, 15 keeps the old green.
    CHECK_EQUAL(Recorder::taken(), "c:paint");
    CHECK_EQUAL(testPixel(5, 5), RED);
    CHECK_EQUAL(testPixel(15, 15), GREEN);

    WinShowWindow(child, false);
    // Ending a pause must not show a window that was hidden before it.
    WinEnableWindowUpdate(child, false);
    WinEnableWindowUpdate(child, true);
    CHECK(!WinIsWindowVisible(child));

    // A plain show ends the pause too, also one that was left on inside a hidden window.
    WinShowWindow(child, true);
    CHECK(testRun());
    Recorder::taken();
    WinEnableWindowUpdate(frame, false);
    WinShowWindow(frame, true);
    CHECK(testRun());
    // Nothing was invalidated during this pause, but ending it by a show repaints the frame and
    // its child in full.
    CHECK_EQUAL(Recorder::taken(), "f:paint c:paint");
    WinShowWindow(frame, false);
    WinEnableWindowUpdate(child, false);
    // The child can't be visible in a hidden frame, so this passes false and the pause stays on.
    // Showing the frame must end it, or c:paint would be absent from the log.
    WinEnableWindowUpdate(child, WinIsWindowVisible(child));
    Recorder::taken();
    WinShowWindow(frame, true);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "f:adjust f:show1 f:pos8 f:paint c:paint");
}

TEST("what a pause inside a paint message adds counts in that message only")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    CHECK(testRun());
    PelRect painted{};
    bool beginsPaint = true;
    frame.on([&](uint32_t message, MessageWord, MessageWord) {
        if (message != WM_PAINT)
            return false;
        // Remembers what was due before the pause adds the rest, here 0 to 10 both ways.
        const PelRect due = updateOf(frame);
        WinEnableWindowUpdate(frame, false);
        WinInvalidateRect(frame, nullptr, true);
        WinEnableWindowUpdate(frame, true);
        if (beginsPaint)
            WinEndPaint(WinBeginPaint(frame, 0, &painted));
        else
            WinValidateRect(frame, &due, false);
        return true;
    });
    const PelRect part{0, 0, 10, 10};
    for (bool begins : {true, false}) {
        beginsPaint = begins;
        Recorder::taken();
        WinInvalidateRect(frame, &part, true);
        CHECK(testRun());
        CHECK_EQUAL(Recorder::taken(), "f:paint");
    }
    CHECK(same(painted, {0, 0, 100, 100}));
}

TEST("a synchronous window is painted before the call returns, but not while it is made")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    CHECK(testRun());
    TestWindow child("c", frame, {0, 0, 50, 50}, WS_VISIBLE | WS_SYNCPAINT);
    // The log holds the frame's paint from the run before, but none for the child, although the
    // child is synchronous and already exists.
    CHECK_EQUAL(Recorder::taken(), "f:paint");
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "c:paint");

    WinInvalidateRect(child, nullptr, true);
    CHECK_EQUAL(Recorder::taken(), "c:paint");
    WinSetWindowPos(child, 0, 0, 0, 60, 60, POS_SIZE | POS_NOADJUST);
    // The frame is painted along with the child and before it, all within the call that changes
    // the size.
    CHECK_EQUAL(Recorder::taken(), "c:pos65 c:size f:paint c:paint");

    // Invalidating again inside the message leads to one more, not to endless nesting.
    int depth = 0, deepest = 0, paints = 0;
    child.on([&](uint32_t message, MessageWord, MessageWord) {
        if (message != WM_PAINT)
            return false;
        // Counts how many paint messages are open at once. The first one invalidates and leaves
        // the update region untaken; the second takes it, which ends the series after two.
        deepest = std::max(deepest, ++depth);
        if (++paints == 1)
            WinInvalidateRect(child, nullptr, true);
        else
            WinEndPaint(WinBeginPaint(child, 0, nullptr));
        --depth;
        return true;
    });
    WinInvalidateRect(child, nullptr, true);
    CHECK(testRun());
    CHECK_EQUAL(deepest, 1);
    CHECK_EQUAL(paints, 2);
}

TEST("a timer that is always due and windows that always have something to paint take turns")
{
    TestWindow clock("t", WINDOW_OBJECT, {}), film("f", WINDOW_DESKTOP, {0, 0, 100, 100}),
        text("x", WINDOW_DESKTOP, {100, 0, 100, 100});
    // Takes 15 milliseconds, longer than the timer's period of 10, so the timer is due again
    // whenever a message has been handled.
    const auto work = [] { std::this_thread::sleep_for(std::chrono::milliseconds(15)); };
    clock.on([&](uint32_t message, MessageWord, MessageWord) {
        if (message == WM_TIMER) {
            work();
            WinInvalidateRect(film, nullptr, true);
        }
        return false;
    });
    paintWith(film, GREEN, work);
    // Claims the paint message without validating anything, so this window always has something
    // left to paint.
    text.on([](uint32_t message, MessageWord, MessageWord) { return message == WM_PAINT; });
    Recorder::taken();
    WinStartTimer(0, clock, 1, 10);
    work();
    QueueMessage message;
    // Work never runs out here, so the loop is bounded: six messages make two full rounds of
    // timer, film and text.
    for (int i = 0; i < 6 && WinGetMsg(0, &message, 0, 0, 0); ++i)
        WinDispatchMsg(0, &message);
    CHECK_EQUAL(Recorder::taken(), "t:timer f:paint x:paint t:timer f:paint x:paint");
}

TEST("timers and all windows have their turn while messages bring more to paint all the time")
{
    constexpr uint32_t NEWS = 0x1000;
    TestWindow clock("t", WINDOW_OBJECT, {}), curve("c", WINDOW_DESKTOP, {0, 0, 100, 100}),
        bar("b", WINDOW_DESKTOP, {100, 0, 100, 100});
    testRun();
    Recorder::taken();
    // Each paint of the curve posts NEWS, and the loop below answers NEWS by invalidating the
    // curve again, so neither kind of work ever dries up.
    paintWith(curve, GREEN, [&] { WinPostMsg(curve, NEWS, 0, 0); });
    WinPostMsg(curve, NEWS, 0, 0);
    WinInvalidateRect(bar, nullptr, true);
    WinStartTimer(0, clock, 1, 10);
    QueueMessage message;
    // Nine messages are taken but six are in the log. The other three are NEWS: one posted at the
    // start and one from each of the two curve paints.
    for (int i = 0; i < 9 && WinGetMsg(0, &message, 0, 0, 0); ++i) {
        if (message.id == NEWS)
            WinInvalidateRect(curve, nullptr, true);
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
        WinDispatchMsg(0, &message);
    }
    CHECK_EQUAL(Recorder::taken(), "t:timer c:paint b:paint t:timer c:paint t:timer");
}

TEST("layout that was posted comes before the paint that is due")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}, 0);
    WinShowWindow(frame, true);
    // The paint is due since the show, and this message is posted after it, yet it must be handled
    // first.
    WinPostMsg(frame, WM_SYSCOMMAND, 0, 0);
    Recorder::taken();
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "f:syscommand f:paint");
}
