/*
 * Feeds simulated pointer, button and key input into the window system and checks which windows
 * hear of it, in what order and with what parameters. A test builds its windows, makes input with
 * calls such as testClick or testStroke, lets testRun hand out the messages, and compares what
 * Recorder::taken returns or what its own handlers gathered. Taking the record also empties it, so
 * several tests take it once beforehand to drop what creation left there. A handler set with on
 * returns true to end the handling of a message and false to let the usual handling follow.
 */
#include "platform/window/dialogs.h"
#include "tests/platform/window/recorder.h"
#include "tests/platform/window/user.h"
#include <string.h>
#include <utility>
#include <vector>

TEST("a click goes through all its messages, a fast second one is a double click")
{
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 200, 200});
    TestWindow child("c", frame, {10, 20, 50, 50});
    MessageWord point = 0;
    // Answers false to everything, so the press still gets its usual handling, from which the
    // activation of the frame follows.
    child.on([&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_BUTTON1DOWN)
            point = p1;
        return false;
    });
    CHECK(testRun());
    Recorder::taken();

    // The child starts at 100 + 10 across and 100 + 20 up on the screen, so a click at 115, 125 is
    // at 5, 5 inside it.
    testClick(115, 125, 1);
    CHECK(testRun());
    // The press reaches the child first. The frame is activated and focused before the release
    // arrives, and the click comes last, after the button is up.
    CHECK_EQUAL(Recorder::taken(), "c:down f:activate1 f:pos0! f:focus1 c:up c:click");
    CHECK_EQUAL(point, halves(5, 5));
    // With the click above this makes three quick presses in one place. The second pairs with the
    // first as a double click, which uses both up, so the third is a plain press again.
    testButton(1, true);
    testButton(1, false);
    testButton(1, true);
    testButton(1, false);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "c:double c:up c:click c:down c:up c:click");
}

TEST("the right button asks for the context menu, or drags")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 200, 200});
    MessageWord dragPoint = 0;
    frame.on([&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_BEGINDRAG)
            dragPoint = p1;
        // The press counts as handled here, and the record then shows no activation after it,
        // unlike the left click in the test above.
        return message == WM_BUTTON2DOWN;
    });
    CHECK(testRun());
    Recorder::taken();
    testClick(50, 50, 3);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "f:down2 f:up2 f:click2 f:menu");

    testPointerTo(60, 60);
    testButton(3, true);
    // Two pels across and one up are too little for a drag. It begins with the move to 90, and the
    // further move to 120 does not begin a second one.
    testPointerTo(62, 61);
    CHECK(testRun());
    testPointerTo(90, 61);
    CHECK(testRun());
    testPointerTo(120, 61);
    testButton(3, false);
    CHECK(testRun());
    // A drag takes the place of the click, so neither click2 nor menu follows the release.
    CHECK_EQUAL(Recorder::taken(), "f:down2 f:drag f:up2");
    // The message names the point where the button went down, not the one where the pointer was
    // when the drag was noticed.
    CHECK_EQUAL(dragPoint, halves(60, 60));
}

TEST("two buttons pressed together ask for no context menu")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 200, 200});
    // Activates the frame beforehand, so the rounds below start from an active window.
    testClick(50, 50, 1);
    CHECK(testRun());
    using Button = std::pair<int32_t, bool>;
    // The right button goes down second in one round and first in the other. In both it comes up
    // while the left one is still held, which is when a menu could wrongly be asked for.
    constexpr Button orders[][4] = {{{1, true}, {3, true}, {3, false}, {1, false}},
                                    {{3, true}, {1, true}, {3, false}, {1, false}}};
    for (const auto& order : orders) {
        Recorder::taken();
        testClick(50, 150, 2); // no double click with the last one
        testPointerTo(50, 50);
        for (const auto& [button, down] : order)
            testButton(button, down);
        CHECK(testRun());
        const std::string seen = Recorder::taken();
        // The two releases must stand next to each other: a click2 or a menu between them would
        // break up this text.
        CHECK(seen.find("f:up2 f:up") != seen.npos);
        CHECK(seen.find("menu") == seen.npos);
    }
}

TEST("the context menu comes after a window has gone with a button held in it")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 200, 200});
    {
        // The dialog is destroyed at the end of this block while button 1 is still down, and the
        // test never releases that button. If it still counted as held, the right click below
        // would be one of two buttons pressed together and would bring no menu.
        TestWindow dialog("d", WINDOW_DESKTOP, {300, 0, 400, 100});
        testPointerTo(350, 50);
        testButton(1, true);
        CHECK(testRun());
    }
    Recorder::taken();
    testClick(50, 50, 3);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "f:down2 f:up2 f:click2 f:menu");
}

TEST("the mouse goes through transparent windows and stops at disabled ones")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 200, 200});
    // The glass covers the whole of the other child, so a click that reaches "b" must have passed
    // through it.
    TestWindow behind("b", frame, {0, 0, 50, 50}), glass("g", frame, {0, 0, 100, 100});
    glass.on([](uint32_t message, MessageWord, MessageWord) { return message == WM_HITTEST; });
    struct Glass
    {
        static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                     MessageWord p2)
        {
            // Only the hit test is answered here. Everything else goes on to the recorder, so a
            // button message that stopped at the glass would show up in the record under "g".
            return message == WM_HITTEST ? signedWord(HIT_TRANSPARENT)
                                         : Recorder::procedure(window, message, p1, p2);
        }
    };
    CHECK(WinSubclassWindow(glass, Glass::procedure));
    CHECK(testRun());
    // Gives the frame the focus first, so that the clicks bring no activation messages into the
    // record.
    WinSetFocus(WINDOW_DESKTOP, frame);
    Recorder::taken();

    // The point 10, 10 lies in both children and 60, 60 only in the glass, so the first click ends
    // at "b" and the second at the frame.
    testClick(10, 10, 1);
    testClick(60, 60, 1);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "b:down b:up b:click f:down f:up f:click");

    WinEnableWindow(behind, false);
    int moves = 0;
    // Counts the moves by itself because they do not appear in the record, which has to stay empty
    // here.
    behind.on([&](uint32_t message, MessageWord, MessageWord) {
        moves += message == WM_MOUSEMOVE;
        return false;
    });
    CHECK(testRun());
    Recorder::taken();
    testClick(10, 10, 1);
    CHECK(testRun());
    // The click is swallowed by the disabled window. It falls through neither to the frame below
    // nor anywhere else, though the pointer's moves still arrive.
    CHECK_EQUAL(Recorder::taken(), "");
    CHECK(moves > 0);
}

TEST("the captured mouse comes from everywhere, in the window's own coordinates")
{
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 100, 100});
    TestWindow child("c", frame, {10, 10, 20, 20});
    std::vector<MessageWord> points;
    child.on([&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_MOUSEMOVE)
            points.push_back(p1);
        return message == WM_BUTTON1DOWN;
    });
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    CHECK(WinSetCapture(WINDOW_DESKTOP, child));
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), child);
    // This point is outside the child and the frame. The child starts at 110, 110 on the screen,
    // so it hears 105 - 110 = -5 and 300 - 110 = 190.
    testPointerTo(105, 300);
    CHECK(testRun());
    CHECK_EQUAL(points.size(), 1);
    // A failed check does not end the test, so the empty case is caught before the first element
    // is read.
    CHECK_EQUAL(points.empty() ? 0 : points[0], halves(-5, 190));
    // The capture must not stay with a dead window, so destroying its holder frees the mouse.
    WinDestroyWindow(child);
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
}

TEST("every window shows its pointer through its owner")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    // The last argument makes the frame the owner as well as the parent. The owner is asked for
    // the pointer and gets the child's id, here 42, to tell which child it is about.
    TestWindow child("c", frame, {0, 0, 50, 50}, WS_VISIBLE, frame);
    WinSetWindowUShort(child, QWS_ID, 42);
    MessageWord asked = 0;
    frame.on([&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_CONTROLPOINTER)
            asked = p1;
        return false;
    });
    testPointerTo(10, 10);
    CHECK(testRun());
    CHECK_EQUAL(asked, 42);
    // The handler only noted the question and answered false, so the usual answer stands, which is
    // the arrow.
    CHECK_EQUAL(testPointerShape(), WinQuerySysPointer(WINDOW_DESKTOP, POINTER_ARROW, false));
}

// All WM_CHAR messages of a window.
struct Keys
{
    struct Key
    {
        MessageWord p1, p2;
    };
    std::vector<Key> seen;
    // The handler keeps the address of this object, so the object must stay where it is for as
    // long as the window may get keys.
    explicit Keys(TestWindow& window)
    {
        window.on([this](uint32_t message, MessageWord p1, MessageWord p2) {
            if (message == WM_CHAR)
                seen.push_back({p1, p2});
            // Each key ends here. An unused one would go on to the window's parents or owner.
            return message == WM_CHAR;
        });
    }
};

TEST("keys carry flags, characters and virtual keys")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    Keys keys(frame);
    WinSetFocus(WINDOW_DESKTOP, frame);
    const uint32_t both = KEY_CHARACTER | KEY_VIRTUAL;
    // The characters and virtual keys expected for each stroke. Ctrl and Alt leave the character
    // in the message but take away KEY_CHARACTER, Shift+Tab becomes a key of its own without a
    // character, and the Menu key arrives as Shift+F10 though no Shift was pressed.
    const struct
    {
        const char* stroke;
        uint32_t flags, character, virtualKey;
    } cases[] = {
        {"a", KEY_CHARACTER, 'a', 0},
        {"Return", both, '\r', VK_NEWLINE},
        {"Linefeed", both, '\r', VK_NEWLINE},
        {"KP_Enter", both, '\r', VK_ENTER},
        {"Tab", both, '\t', VK_TAB},
        {"Escape", both, 0x1B, VK_ESC},
        {"space", both, ' ', VK_SPACE},
        {"Left", KEY_VIRTUAL, 0, VK_LEFT},
        {"F10", KEY_VIRTUAL, 0, VK_F1 + 9},
        {"Shift+Tab", KEY_VIRTUAL | KEY_SHIFT, 0, VK_BACKTAB},
        {"Delete", KEY_VIRTUAL, 0, VK_DELETE},
        {"Ctrl+c", KEY_CTRL, 'c', 0},
        {"Alt+f", KEY_ALT, 'f', 0},
        {"Alt+F5", KEY_ALT | KEY_VIRTUAL, 0, VK_F1 + 4},
        {"Menu", KEY_SHIFT | KEY_VIRTUAL, 0, VK_F1 + 9},
    };
    for (const auto& c : cases) {
        check::Case label(c.stroke);
        keys.seen.clear();
        testStroke(c.stroke);
        CHECK(testRun());
        // A plain stroke makes two messages, press and release. With a modifier there are four,
        // the modifier's press and release around those of the key, so the key itself starts at
        // index 1.
        const bool modified = strchr(c.stroke, '+');
        CHECK_EQUAL(keys.seen.size(), modified ? 4 : 2);
        const size_t first = modified ? 1 : 0;
        // Skips the rest when messages are missing, as the two elements read below would not
        // exist.
        if (keys.seen.size() < first + 2)
            continue;
        const Keys::Key pressed = keys.seen[first], released = keys.seen[first + 1];
        CHECK_EQUAL(lowHalf(pressed.p1), c.flags | KEY_SCANCODE);
        // The release carries all flags of the press and adds three: the key is up, was down
        // before, and nothing else was pressed in between.
        CHECK_EQUAL(lowHalf(released.p1),
                    c.flags | KEY_SCANCODE | KEY_UP | KEY_REPEATED | KEY_LONE);
        CHECK_EQUAL(lowHalf(pressed.p2), c.character);
        CHECK_EQUAL(highHalf(pressed.p2), c.virtualKey);
        // The character stands twice in p2: in the lowest 16 bits, with the virtual key in the 16
        // above them, and again from bit 32 on. For Escape these are 0x1B, VK_ESC and 0x1B.
        CHECK_EQUAL(pressed.p2 >> 32, c.character);
        CHECK_EQUAL(pressed.p2, released.p2);
    }

    keys.seen.clear();
    // Both characters need Shift, so each makes four messages, eight together.
    testType("A%");
    CHECK(testRun());
    CHECK_EQUAL(keys.seen.size(), 8);
}

TEST("the key state is that of the last key fetched")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    WinSetFocus(WINDOW_DESKTOP, frame);
    bool seenInPost = false;
    // The whole stroke has been made before the first message is fetched. If the state followed
    // the keyboard instead of the fetched messages, Shift would already look released when its
    // press arrives.
    frame.on([&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CHAR && highHalf(p2) == VK_SHIFT)
            CHECK_EQUAL(WinGetKeyState(WINDOW_DESKTOP, VK_SHIFT) != 0, !(p1 & KEY_UP));
        // The posted message is handled before the release of the key, which is still waiting as
        // input, so the key must still count as down then. The bit 0x8000 says so.
        if (message == WM_CHAR && highHalf(p2) == VK_BACKTAB && !(p1 & KEY_UP))
            WinPostMsg(frame, 0x1000, 0, 0);
        if (message == 0x1000)
            seenInPost = WinGetKeyState(WINDOW_DESKTOP, VK_BACKTAB) & 0x8000;
        return false;
    });
    testStroke("Shift+Tab");
    CHECK(testRun());
    CHECK(seenInPost);
    CHECK_EQUAL(WinGetKeyState(WINDOW_DESKTOP, VK_BACKTAB), 0);
}

TEST("a key typed ahead goes where the focus is by then, also when other messages were looked for")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}), one("1", frame, {}),
        two("2", frame, {});
    std::string hearer;
    for (TestWindow* window : {&one, &two})
        window->on([&hearer, window](uint32_t message, MessageWord p1, MessageWord) {
            if (message == WM_CHAR && !(p1 & KEY_UP))
                hearer += Recorder::names[*window];
            return message == WM_CHAR;
        });
    WinSetFocus(WINDOW_DESKTOP, one);
    testStroke("a");
    QueueMessage message;
    // Nothing matches this filter, but looking for it may already touch the waiting key. The key
    // must not be tied to "1" by that, since the focus moves before it is handed out.
    CHECK(!WinPeekMsg(0, &message, one, 0x34D, 0x34D, true));
    WinSetFocus(WINDOW_DESKTOP, two);
    CHECK(testRun());
    CHECK_EQUAL(hearer, "2");
}

TEST("an unused key climbs to the parents, and to the owner from the top")
{
    TestWindow owner("o", WINDOW_DESKTOP, {300, 0, 100, 100});
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}, WS_VISIBLE, owner);
    // The control has the frame as its owner but the canvas as its parent. The road "ckfo" shows
    // that the parent is taken wherever there is one, and that an owner counts only for the window
    // at the top, here the frame.
    TestWindow canvas("k", frame, {0, 0, 100, 100}), control("c", canvas, {}, WS_VISIBLE, frame);
    std::string road;
    for (TestWindow* window : {&owner, &frame, &canvas, &control})
        window->on([&road, window](uint32_t message, MessageWord, MessageWord) {
            if (message == WM_CHAR)
                road += Recorder::names[*window];
            return false;
        });
    WinSendMsg(control, WM_CHAR, KEY_VIRTUAL, halves(0, VK_TAB));
    CHECK_EQUAL(road, "ckfo");
}

TEST("keys reach the window around a disabled one with the focus, so menus still open")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}), form("m", frame, {}),
        field("d", form, {});
    std::string road;
    for (TestWindow* window : {&frame, &form, &field})
        window->on([&road, window](uint32_t message, MessageWord p1, MessageWord) {
            if (message == WM_CHAR && !(p1 & KEY_UP))
                road += Recorder::names[*window];
            return false;
        });
    // Enables or disables one window, types a key and returns the names of those who heard its
    // press, leaving the road empty for the next call.
    const auto after = [&](WindowHandle window, bool isEnabled) {
        WinEnableWindow(window, isEnabled);
        testStroke("a");
        CHECK(testRun());
        return std::exchange(road, "");
    };
    WinSetFocus(WINDOW_DESKTOP, field);
    // The field keeps the focus inside the disabled form, and the key goes to the first window
    // outside it. With the frame disabled too, nobody is left to hear it.
    CHECK_EQUAL(after(form, false), "f");
    CHECK_EQUAL(after(frame, false), "");
    CHECK_EQUAL(after(frame, true), "f");
    // With everything enabled the key starts at the field again and climbs, because no handler
    // uses it.
    CHECK_EQUAL(after(form, true), "dmf");
}

TEST("a key may become another message before it is handed out")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}), child("c", frame, {});
    frame.on([&](uint32_t message, MessageWord p1, MessageWord) {
        if (message != WM_TRANSLATEACCEL)
            return false;
        // The parameter points to the very message about to be handed out, so changing its window
        // and id here changes what the loop receives. Answering true says that this was done.
        auto* key = reinterpret_cast<QueueMessage*>(p1);
        // Only the press is turned into a command. Without the second test the release would make
        // another one.
        if (highHalf(key->p2) != VK_F1 || key->p1 & KEY_UP)
            return false;
        key->window = frame;
        key->id = WM_SYSCOMMAND;
        return true;
    });
    WinSetFocus(WINDOW_DESKTOP, child);
    CHECK(testRun());
    Recorder::taken();
    testStroke("F1");
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "f:syscommand");
}

TEST("focus and activation change together, and the answers are new at once")
{
    TestWindow one("1", WINDOW_DESKTOP, {0, 0, 100, 100}),
        two("2", WINDOW_DESKTOP, {50, 0, 100, 100});
    TestWindow inOne("a", one, {}), inTwo("b", two, {});
    WinSetFocus(WINDOW_DESKTOP, inTwo);
    Recorder::taken();
    inTwo.on([&](uint32_t message, MessageWord, MessageWord) {
        // While the old window is being told of its loss, a query must already name the new active
        // window, not the one still being left.
        if (message == WM_SETFOCUS)
            CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), one);
        return false;
    });
    WinSetFocus(WINDOW_DESKTOP, inOne);
    // Recorded without testRun, so all of it was sent inside WinSetFocus: first the old side gives
    // up focus and activation, then the new frame is activated and placed on top, and its child
    // gets the focus last.
    CHECK_EQUAL(Recorder::taken(), "b:focus0 2:activate0 1:activate1 1:pos4! a:focus1");
    WindowPosition position;
    WinQueryWindowPos(one, &position);
    CHECK_EQUAL(position.behind, uint32_t{WINDOW_TOP});

    // A hidden window can't keep the focus, so it passes to the parent.
    WinShowWindow(inOne, false);
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), one);
    Recorder::taken();
    // Replaces the handler above, whose check expects "1" to be active and would fail when "b"
    // gets the focus back.
    inTwo.on([](uint32_t, MessageWord, MessageWord) { return false; });
    WinDestroyWindow(one);
    CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), two);
    // The next window becomes active, and the focus returns to its child "b", which had it last,
    // not to the frame "2" itself.
    CHECK_EQUAL(Recorder::taken(), "1:destroy a:destroy 2:activate1 2:pos0! b:focus1");
}

TEST("another program becomes active and gives the focus back")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}), child("c", frame, {0, 0, 10, 10});
    WinSetFocus(WINDOW_DESKTOP, child);
    CHECK(testRun());
    Recorder::taken();
    testHostFocus(0);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "c:focus0 f:activate0");
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), 0);
    // The call succeeds, but while another program is active it only changes which window gets the
    // focus later. So the frame has it in the end, not the child that lost it.
    CHECK(WinSetFocus(WINDOW_DESKTOP, frame)); // remembered, the user stays where he is
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), 0);
    testHostFocus(frame);
    CHECK(testRun());
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), frame);
}

TEST("when the screen is lost, windows may save, are asked to close, and loops end")
{
    TestWindow one("1", WINDOW_DESKTOP, {0, 0, 100, 100}),
        two("2", WINDOW_DESKTOP, {0, 0, 100, 100});
    CHECK(testRun());
    Recorder::taken();
    testScreenLost();
    // False means that the loop was ended by a quit message and did not just run out of work.
    CHECK(!testRun());
    // Both windows are told to save before the first is asked to close, and the later window comes
    // first each time.
    CHECK_EQUAL(Recorder::taken(), "2:save 1:save 2:syscommand 1:syscommand");
}

TEST("the user tracks a rectangle, inside its boundary, while timers go on")
{
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 300});
    for (bool cancel : {false, true}) {
        // Minimum and maximum both equal the size of the rectangle, 50 by 30, so it can move but
        // not change its size.
        TrackInfo info{.cxBorder = 1,
                       .cyBorder = 1,
                       .track = {10, 10, 60, 40},
                       .boundary = {0, 0, 300, 300},
                       .minimum = {50, 30},
                       .maximum = {50, 30},
                       .flags = TF_MOVE | TF_INSIDE};
        int ticks = 0;
        // WinTrackRect does not return before the user is done, so his part is played by a timer
        // whose messages are served meanwhile. The first tick moves the pointer, and the later
        // ones release the button or press Escape.
        frame.on([&](uint32_t message, MessageWord, MessageWord) {
            if (message != WM_TIMER)
                return false;
            if (++ticks == 1)
                testPointerTo(150 + 500, 150 + 20);
            else if (cancel)
                testStroke("Escape");
            else
                testButton(1, false);
            return true;
        });
        testPointerTo(150, 150);
        testButton(1, true);
        CHECK(testRun());
        WinStartTimer(0, frame, 7, 10);
        CHECK_EQUAL(WinTrackRect(frame, 0, &info), !cancel);
        CHECK(WinStopTimer(0, frame, 7));
        // The pointer moves 500 across, but the boundary stops the rectangle at 300 - 50 = 250.
        // Upwards there is room, so the bottom goes from 10 to 10 + 20 = 30. Escape leaves the
        // rectangle as it was.
        CHECK_EQUAL(info.track.left, cancel ? 10 : 250);
        CHECK_EQUAL(info.track.bottom, cancel ? 10 : 30);
        CHECK_EQUAL(info.track.right - info.track.left, 50);
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
        // After Escape the button is still down, so it is released here.
        testButton(1, false);
        CHECK(testRun());
    }
}

TEST("what the user tracks in a window shows only where the window does")
{
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 300});
    TestWindow form("c", frame, {0, -50, 300, 300}); // its lower part is cut off
    // The border is as wide and as high as the rectangle, so the whole strip of 4 by 300 is drawn
    // filled.
    TrackInfo info{.cxBorder = 4,
                   .cyBorder = 300,
                   .track = {50, 0, 54, 300},
                   .minimum = {4, 300},
                   .maximum = {4, 300},
                   .flags = TF_MOVE};
    int32_t inside = 0, below = 0;
    // The user's steps go on while the third one is still inside WinTrackRect. The form starts 50
    // below the frame, whose lower edge is at 100, so after the move the strip covers 170 to 174
    // across: the pixel at height 102 is in the frame, and the one at 98 is in the cut-off part.
    BusyUser({BusyUser::to({152, 150}), [] { testButton(1, true); },
              [&] { WinTrackRect(form, 0, &info); }, BusyUser::to({172, 150}),
              [&] { inside = testPixel(172, 102), below = testPixel(172, 98); },
              BusyUser::to({500, 150}), [] { testButton(1, false); }})
        .run();
    CHECK_EQUAL(inside, WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_ACTIVE, 0));
    CHECK(below != inside);
    // The pointer went from 152 to 500, so the left side is 50 + 348 = 398. Without TF_INSIDE
    // nothing holds it back.
    CHECK_EQUAL(info.track.left, 398); // out of sight, and still the user's
}

TEST("a dialog that comes up while the user tracks a rectangle gets the mouse and the keys")
{
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 300});
    // The dialog must get the input both without an owner and when it belongs to the window being
    // tracked in.
    for (const WindowHandle owner : {WindowHandle{0}, WindowHandle{frame}}) {
        TrackInfo info{
            .track = {10, 10, 60, 40}, .minimum = {50, 30}, .maximum = {50, 30}, .flags = TF_MOVE};
        bool isTracked = false;
        uint32_t answer = 0;
        // The button comes up while the dialog is there, and Return then closes the dialog. The
        // tracking still ends as a success and keeps the move made before: 10 + 170 - 150 = 30.
        BusyUser({BusyUser::to({150, 150}), [] { testButton(1, true); },
                  [&] { isTracked = WinTrackRect(frame, 0, &info); }, BusyUser::to({170, 150}),
                  [&] { answer = WinMessageBox(WINDOW_DESKTOP, owner, "Time", "", 0, MB_OK); },
                  [] { testButton(1, false); }, [] { testStroke("Return"); }})
            .run();
        CHECK_EQUAL(answer, uint32_t{DIALOG_OK});
        CHECK(isTracked);
        CHECK_EQUAL(info.track.left, 30);
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), WindowHandle{0});
    }
}
