/*
 * Puts windows through creation, moves, focus, new parents and destruction, and compares the
 * messages they hear with strings in the Recorder's form. Calls that send messages show in the log
 * at once, while painting and posted messages come only with testRun(). Recorder::taken() empties
 * the log, so each check covers just what happened since the one before, and a forgotten call
 * would mix two steps. The later tests set handlers that destroy windows, throw or call back into
 * the window system in the midst of a message. TestWindow allows for windows that have died before
 * the end of the scope.
 */
#include "tests/platform/window/recorder.h"
#include <stdexcept>
#include <vector>

TEST("a window shows, sizes and goes with its messages in order")
{
    // Created hidden, with a child that is visible in itself. As long as the parent is hidden,
    // neither of them has anything to paint.
    TestWindow frame("f", WINDOW_DESKTOP, {100, 100, 300, 200}, 0);
    TestWindow child("c", frame, {10, 10, 50, 50});
    CHECK_EQUAL(Recorder::taken(), "");
    testRun();
    CHECK_EQUAL(Recorder::taken(), "");

    WinShowWindow(frame, true);
    // The 8 is POS_SHOW. Painting isn't part of the call; it waits for the program's loop.
    CHECK_EQUAL(Recorder::taken(), "f:adjust f:show1 f:pos8");
    testRun();
    CHECK_EQUAL(Recorder::taken(), "f:paint c:paint");

    // The window is visible already and gets the place it has, so it hears nothing. POS_NOADJUST
    // matters here: without it, WM_ADJUSTWINDOWPOS would come even if nothing changes.
    WinShowWindow(frame, true);
    WinSetWindowPos(frame, 0, 100, 100, 300, 200, POS_MOVE | POS_SIZE | POS_NOADJUST);
    CHECK_EQUAL(Recorder::taken(), "");

    WinSetWindowPos(frame, 0, 100, 120, 320, 200, POS_MOVE | POS_SIZE | POS_NOADJUST);
    // 67 is POS_NOADJUST, 64, with POS_MOVE, 2, and POS_SIZE, 1.
    CHECK_EQUAL(Recorder::taken(), "f:pos67 f:size");
    WinSetFocus(WINDOW_DESKTOP, child);
    // The focus goes to the child, but it is the frame that becomes active. Its position doesn't
    // change, hence the flags 0 with the mark for activation.
    CHECK_EQUAL(Recorder::taken(), "f:activate1 f:pos0! c:focus1");

    WinDestroyWindow(frame);
    // The parent hears of the end before its child. Afterwards the focus belongs to nobody, and no
    // message for the dead windows is left in the queue.
    CHECK_EQUAL(Recorder::taken(), "f:destroy c:destroy");
    CHECK_EQUAL(WinQueryAnchorBlock(frame), 0);
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), 0);
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "");
}

TEST("a batch changes all windows before any hears of it")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 300, 200});
    TestWindow one("1", frame, {0, 0, 10, 10}), two("2", frame, {20, 0, 10, 10});
    one.on([&](uint32_t message, MessageWord p1, MessageWord) {
        if (message != WM_WINDOWPOSCHANGED)
            return false;
        // The message carries two records, the new position and behind it the old one: the width
        // goes from 10 to 15. By then the second window is already at its new place, 40, though it
        // hasn't been told yet.
        const auto* records = reinterpret_cast<const WindowPosition*>(p1);
        CHECK_EQUAL(records[0].cx, 15);
        CHECK_EQUAL(records[1].cx, 10);
        WindowPosition other;
        WinQueryWindowPos(two, &other);
        CHECK_EQUAL(other.x, 40);
        return false;
    });
    Recorder::taken();
    // Height stands before width and y before x, so the first window becomes 15 wide and the
    // second moves to x 40.
    const WindowPosition positions[] = {{POS_SIZE, 10, 15, 0, 0, 0, one, {}},
                                        {POS_MOVE, 0, 0, 0, 40, 0, two, {}}};
    CHECK(WinSetMultWindowPos(0, positions, 2));
    // Both windows are asked about their new positions first; only then are the changes reported,
    // one window after the other.
    CHECK_EQUAL(Recorder::taken(), "1:adjust 2:adjust 1:pos1 1:size 2:pos2");

    // One dead window is enough for the batch to fail.
    WinDestroyWindow(two);
    CHECK(!WinSetMultWindowPos(0, positions, 2));
}

TEST("a position that was asked for can be given back")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 300, 200});
    // Each new window is placed on top, so "b" lies behind "t". The latter is created hidden,
    // which its flags show below.
    TestWindow back("b", frame, {0, 0, 10, 10}), front("t", frame, {20, 0, 10, 10}, 0);
    WindowPosition position;
    CHECK(WinQueryWindowPos(back, &position));
    CHECK_EQUAL(position.flags, uint32_t{POS_SIZE | POS_MOVE | POS_SHOW});
    CHECK_EQUAL(position.behind, front);
    Recorder::taken();
    WinSetMultWindowPos(0, &position, 1);
    // The position is the one the window has. It is asked whether it wants to adjust it, and as
    // nothing changes, no report follows.
    CHECK_EQUAL(Recorder::taken(), "b:adjust");
    WinQueryWindowPos(front, &position);
    CHECK_EQUAL(position.flags, uint32_t{POS_SIZE | POS_MOVE | POS_HIDE});
    CHECK_EQUAL(position.behind, uint32_t{WINDOW_TOP});
}

TEST("a parked window keeps all it has and shows again when it comes back")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 300, 200});
    TestWindow client("c", frame, {5, 6, 70, 80}, WS_VISIBLE, frame),
        other("o", frame, {0, 0, 1, 1});
    WinSetWindowUShort(client, QWS_ID, 0x8008);
    // A window is parked by making it a child of WINDOW_OBJECT. It then isn't found by its id
    // under the old parent any more, but keeps its place, size, id and owner.
    CHECK(WinSetParent(client, WINDOW_OBJECT, false));
    CHECK(!WinIsWindowShowing(client));
    CHECK_EQUAL(WinQueryWindow(client, QW_PARENT), uint32_t{WINDOW_OBJECT});
    CHECK_EQUAL(WinWindowFromID(frame, 0x8008), 0);

    CHECK(WinSetParent(client, frame, true));
    CHECK(WinIsWindowShowing(client));
    WindowPosition position;
    WinQueryWindowPos(client, &position);
    CHECK_EQUAL(position.y, 6);
    CHECK_EQUAL(position.cx, 70);
    // It comes back on top of its sisters, above "o", which was created after it.
    CHECK_EQUAL(position.behind, uint32_t{WINDOW_TOP});
    CHECK_EQUAL(WinWindowFromID(frame, 0x8008), client);
    CHECK_EQUAL(WinQueryWindow(client, QW_OWNER), frame);
    CHECK(!WinSetParent(frame, client, true)); // not into itself
}

TEST("children are listed in their order, whatever becomes of them meanwhile")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 300, 200});
    // The last to be created is on top, so the order is c, b, a.
    TestWindow a("a", frame, {}), b("b", frame, {}), c("c", frame, {});
    const uint32_t list = WinBeginEnumWindows(frame);
    CHECK_EQUAL(WinGetNextWindow(list), c);
    WinDestroyWindow(b);
    // "b" died after the list was begun and is skipped. Once the parent is gone as well, the list
    // gives 0 however often it is asked, and it must still be ended.
    CHECK_EQUAL(WinGetNextWindow(list), a);
    WinDestroyWindow(frame);
    CHECK_EQUAL(WinGetNextWindow(list), 0);
    CHECK_EQUAL(WinGetNextWindow(list), 0);
    CHECK(WinEndEnumWindows(list));
}

TEST("handles rise and dead ones stay dead")
{
    openTestScreen();
    WindowHandle last = 0;
    for (int i = 0; i < 100; ++i) {
        WindowHandle window = WinCreateWindow(WINDOW_OBJECT, "Recorder", "", 0, 0, 0, 0, 0, 0,
                                              WINDOW_TOP, 0, nullptr, nullptr);
        // A handle isn't given out again, so one that somebody has kept can't come to mean another
        // window.
        CHECK(window > last);
        CHECK(WinDestroyWindow(window));
        CHECK(!WinIsWindow(0, window));
        last = window;
    }
}

// Every kind of event, each of which sends a few messages.
static void goThroughLife(WindowHandle frame, WindowHandle window)
{
    WinShowWindow(window, false);
    WinShowWindow(window, true);
    WinSetWindowPos(window, WINDOW_TOP, 1, 2, 33, 44, POS_MOVE | POS_SIZE | POS_ORDER);
    WinSetFocus(WINDOW_DESKTOP, frame);
    WinSetFocus(WINDOW_DESKTOP, window);
    WinEnableWindow(window, false);
    WinEnableWindow(window, true);
    WinSetWindowText(window, "text");
    WinSetPresParam(window, PP_FONT, 8, "10.Helv");
    WinInvalidateRect(window, nullptr, true);
    WinUpdateWindow(window);
    // The window was moved to 1, 2 with a size of 33 by 44, so the point 10, 10 hits it if its
    // parent lies in the corner of the desktop.
    testClick(10, 10, 1);
    testStroke("a");
    testRun();
    WinSendMsg(window, 0x1000, 0, 0);
    // Last, so that WM_DESTROY is among the messages and the window is gone at the end in any
    // case.
    WinDestroyWindow(window);
}

TEST("a window may destroy itself, its parent or its owner in any of its messages")
{
    openTestScreen();
    // A first run without interference counts the messages; its length decides how many runs
    // follow.
    std::vector<uint32_t> messages;
    {
        TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}), child("c", frame, {0, 0, 50, 50});
        child.on([&](uint32_t message, MessageWord, MessageWord) {
            messages.push_back(message);
            return false;
        });
        goThroughLife(frame, child);
    }
    // Guards against a first run that hears hardly anything, with which the loop below would prove
    // little.
    CHECK(messages.size() > 20);

    // One life for each message and each victim, all with new windows. The label tells both: 172
    // is message 17 with victim 2, the owner.
    for (size_t step = 0; step < messages.size(); ++step)
        for (int victim = 0; victim < 3; ++victim) {
            check::Case label(static_cast<long>(step * 10 + victim));
            TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
            TestWindow owner("o", WINDOW_DESKTOP, {200, 0, 100, 100});
            TestWindow child("c", frame, {0, 0, 50, 50}, WS_VISIBLE, owner);
            const WindowHandle victims[] = {child, frame, owner};
            size_t heard = 0;
            child.on([&](uint32_t, MessageWord, MessageWord) {
                // The count goes up before the window is destroyed. So the messages that the
                // destruction itself sends, while this handler is still running, don't start
                // another one.
                if (heard++ == step)
                    WinDestroyWindow(victims[victim]);
                return false;
            });
            goThroughLife(frame, child);
            CHECK(!WinIsWindow(0, child));
        }
}

TEST("a window hears nothing after it was told of its end")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}, WS_VISIBLE | WS_CLIPCHILDREN);
    TestWindow child("c", frame, {0, 0, 50, 50});
    // Lets the first painting pass, so that none is waiting when the frame is destroyed.
    CHECK(testRun());
    child.on([&](uint32_t message, MessageWord, MessageWord) {
        if (message == WM_DESTROY) {
            // The frame was told of its end before the child, yet its handle is still valid now. A
            // sent message, a painting and a posted message are tried on it, each of a kind that
            // would show in the log.
            CHECK(WinIsWindow(0, frame));
            WinSendMsg(frame, WM_SYSCOMMAND, 0, 0);
            WinInvalidateRect(frame, nullptr, false);
            WinPostMsg(frame, WM_SYSCOMMAND, 0, 0);
            testRun();
        }
        return false;
    });
    Recorder::taken();
    WinDestroyWindow(frame);
    CHECK_EQUAL(Recorder::taken(), "f:destroy c:destroy");
}

TEST("exceptions pass through the window system and leave it in order")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    for (uint32_t message : {WM_SHOW, WM_WINDOWPOSCHANGED, WM_SETFOCUS, WM_PAINT, WM_DESTROY}) {
        check::Case label(message);
        // The child starts hidden, so that showing it sends WM_SHOW. Between them the four calls
        // below bring each message of the list.
        TestWindow child("c", frame, {0, 0, 50, 50}, 0), inner("i", child, {0, 0, 20, 20});
        child.on([=](uint32_t id, MessageWord, MessageWord) {
            if (id == message)
                throw std::runtime_error("from a handler");
            return false;
        });
        CHECK_THROWS(std::runtime_error, [&] {
            WinShowWindow(child, true);
            WinSetFocus(WINDOW_DESKTOP, child);
            WinUpdateWindow(child);
            WinDestroyWindow(child);
        }());
        // An exception from one of the earlier messages ends the calls before the window is
        // destroyed, so it lives on with its child. One from WM_DESTROY doesn't stop the
        // destruction: both are gone.
        CHECK_EQUAL(WinIsWindow(0, child), message != WM_DESTROY);
        CHECK_EQUAL(WinIsWindow(0, inner), message != WM_DESTROY);
        // Without this, a message that comes again in testRun(), such as a painting still waiting,
        // would throw once more, outside of the check.
        child.on([](uint32_t, MessageWord, MessageWord) { return false; });
        CHECK(testRun());
        CHECK(WinIsWindow(0, frame));
    }
}

TEST("no window comes to hang on itself, by its parent or its owner")
{
    TestWindow one("1", WINDOW_DESKTOP, {0, 0, 100, 100}), two("2", WINDOW_DESKTOP, {});
    TestWindow inOne("a", one, {}), inTwo("b", two, {});
    CHECK(!WinSetOwner(one, one));
    // "1" is owned by "b", which lies in "2". If "2" were to hang on "a", which lies in "1", by
    // owner or by parent, there would be a ring: 1, b, 2, a, 1. So both are refused.
    CHECK(WinSetOwner(one, inTwo));
    CHECK(!WinSetOwner(two, inOne));
    CHECK(!WinSetParent(two, inOne, true));
    // A key that a window doesn't use is handed on to others. The answer shows that this way comes
    // to an end.
    CHECK_EQUAL(WinSendMsg(inOne, WM_CHAR, KEY_VIRTUAL, halves(0, VK_TAB)), 0);

    TestWindow owner("o", WINDOW_DESKTOP, {});
    CHECK(WinSetOwner(inTwo, owner));
    // "o" may lie in "b" and own it, as long as "b" is a child of "2". Then "b" can't go to the
    // desktop, where it would hang on "o" by its owner while "o" hangs on it by its parent.
    CHECK(WinSetParent(owner, inTwo, true));
    CHECK(!WinSetParent(inTwo, WINDOW_DESKTOP, true));
}

TEST("wrong handles and absurd sizes get their answers")
{
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100});
    // The last one is a number that no window has had yet, since handles rise.
    for (WindowHandle wrong : {0u, 3u, 0xFFFFFFFFu, frame + 1000}) {
        check::Case label(wrong);
        WindowPosition position;
        PelRect rectangle;
        PelPoint point{};
        char text[10];
        CHECK(!WinDestroyWindow(wrong));
        CHECK(!WinQueryWindowPos(wrong, &position));
        CHECK(!WinQueryWindowRect(wrong, &rectangle));
        CHECK(!WinPostMsg(wrong, 0x1000, 0, 0));
        CHECK_EQUAL(WinSendMsg(wrong, 0x1000, 0, 0), 0);
        CHECK(!WinSetWindowText(wrong, "x"));
        CHECK_EQUAL(WinQueryClassName(wrong, sizeof text, text), 0);
        CHECK_EQUAL(WinGetPS(wrong), 0);
        CHECK_EQUAL(WinQueryWindow(wrong, QW_PARENT), 0);
        CHECK(!WinMapWindowPoints(wrong, frame, &point, 1));
        CHECK_EQUAL(WinStartTimer(0, wrong, 1, 10), 0);
        CHECK(!WinSetPresParam(wrong, PP_FONT, 4, "x"));
        // The calls above have left an error with a text. Taking it clears it, so a second attempt
        // gets nothing.
        ErrorInfo* error = WinGetErrorInfo(0);
        CHECK(error && error->text);
        WinFreeErrorInfo(error);
        CHECK(!WinGetErrorInfo(0));
    }
    // The sizes serve as positions, too, so the sum of both exceeds 32 bits for the greatest and
    // the least number. A negative width must not be kept as such.
    for (int32_t size : {0, -5, 1, 40000, 0x7FFFFFFF, static_cast<int32_t>(0x80000000)}) {
        check::Case label(size);
        WinSetWindowPos(frame, 0, size, size, size, size, POS_MOVE | POS_SIZE);
        TestWindow child("c", frame, {size, size, size, size});
        WinInvalidateRect(child, nullptr, true);
        CHECK(testRun());
        WindowPosition position;
        CHECK(WinQueryWindowPos(frame, &position));
        CHECK(position.cx >= 0);
    }
}

TEST("window words belong to program and class")
{
    TestWindow window("w", WINDOW_OBJECT, {}, 0x1234);
    CHECK(!WinQueryWindowPtr(window, QWL_USER));
    CHECK(WinSetWindowPtr(window, QWL_USER, &window));
    CHECK(WinQueryWindowPtr(window, QWL_USER) == &window);
    // The class has 16 bytes of words: 14 and 15 are the last two, while four bytes from 14 on
    // would reach to 17. Negative places are the system's own, and -100 is none of them.
    CHECK(WinSetWindowUShort(window, 14, 77));
    CHECK_EQUAL(WinQueryWindowUShort(window, 14), 77);
    CHECK(!WinSetWindowULong(window, 14, 77)); // half of it lies behind the end
    CHECK(!WinSetWindowULong(window, -100, 77));

    Recorder::taken();
    // Writes the style as it is: the window counts as visible and disabled at once, but isn't told
    // of it.
    CHECK(WinSetWindowULong(window, QWL_STYLE, WS_VISIBLE | WS_DISABLED));
    CHECK_EQUAL(Recorder::taken(), "");
    CHECK(WinIsWindowVisible(window));
    CHECK(!WinIsWindowEnabled(window));

    char name[10];
    // A buffer of 5 holds 4 letters and the ending zero.
    CHECK_EQUAL(WinQueryClassName(window, 5, name), 4);
    CHECK_EQUAL(name, "Reco");
    WindowProcedure before = WinSubclassWindow(window, WinDefWindowProc);
    // The old procedure is handed back so that the new one can pass messages on to it. From here
    // on the window bypasses the Recorder.
    CHECK(before == Recorder::procedure);
    CHECK(WinQueryWindowPtr(window, QWP_PROCEDURE) == reinterpret_cast<void*>(WinDefWindowProc));
}

TEST("texts are cut to the buffer")
{
    TestWindow window("Zürich", WINDOW_OBJECT, {});
    char text[8];
    // Lengths count bytes: the second letter takes two in UTF-8, which makes 7 for six letters.
    // With a buffer of 6, five bytes remain, and these are four letters.
    CHECK_EQUAL(WinQueryWindowTextLength(window), 7);
    CHECK_EQUAL(WinQueryWindowText(window, 8, text), 7);
    CHECK_EQUAL(text, "Zürich");
    CHECK_EQUAL(WinQueryWindowText(window, 6, text), 5);
    CHECK_EQUAL(text, "Züri");
    CHECK(WinSetWindowText(window, nullptr));
    CHECK_EQUAL(WinQueryWindowText(window, 6, text), 0);
}

TEST("points map between windows, and the window at a point is found")
{
    TestWindow frame("f", WINDOW_DESKTOP, {100, 50, 300, 200});
    TestWindow back("b", frame, {10, 20, 50, 50}),
        front("t", frame, {30, 20, 50, 50}, WS_VISIBLE | WS_DISABLED);
    PelPoint point{1, 2};
    CHECK(WinMapWindowPoints(back, WINDOW_DESKTOP, &point, 1));
    // 100 + 10 + 1 across and 50 + 20 + 2 up, as each window's place counts from its parent's
    // lower left corner.
    CHECK_EQUAL(point.x, 111);
    CHECK_EQUAL(point.y, 72);
    // With true the search goes down into children; with false it stops at the children of the
    // window that was given.
    CHECK_EQUAL(WinWindowFromPoint(WINDOW_DESKTOP, &point, true), back);
    CHECK_EQUAL(WinWindowFromPoint(WINDOW_DESKTOP, &point, false), frame);
    // Lies in both children. The upper one is found, even though it is disabled.
    point = {35, 25};
    CHECK_EQUAL(WinWindowFromPoint(frame, &point, true), front);
    point = {299, 199};
    CHECK_EQUAL(WinWindowFromPoint(frame, &point, true), frame);
    // The width is 300, so 299 is the last column inside.
    point = {300, 199};
    CHECK_EQUAL(WinWindowFromPoint(frame, &point, true), 0);
}

TEST("a window on a monitor that was added below the others is found, too")
{
    // Heights count upwards, so what lies below the first monitor has negative ones.
    TestWindow frame("f", WINDOW_DESKTOP, {100, -500, 300, 200});
    TestWindow button("b", frame, {10, 20, 50, 50});
    // The first point is 1, 1 within the button: 100 + 10 + 1 and -500 + 20 + 1. The second is one
    // pel to the left of the frame.
    const PelPoint there{111, -479}, beside{99, -479};
    CHECK_EQUAL(WinWindowFromPoint(WINDOW_DESKTOP, &there, true), button);
    CHECK_EQUAL(WinWindowFromPoint(WINDOW_DESKTOP, &beside, true), 0);
}
