/*
 * Plays a user who drags things between windows, and checks what the windows hear, what the
 * pointer shows and how long the shared structures live. Desk supplies a source and a target
 * window, starts DrgDrag when the source is told that a drag begins, and writes each message of
 * the drag into one string. DrgDrag returns only when the drag is over, so everything that happens
 * meanwhile is a step of BusyUser or a callback from the target. Tests that need another drag
 * button run as children, with the setting in their environment. The last tests use drag
 * informations and transfers directly, mostly without a user.
 */
#include "platform/services/drag.h"
#include "platform/controls/button.h"
#include "platform/controls/listbox.h"
#include "platform/graphics/bitmaps.h"
#include "platform/window/dialogs.h"
#include "tests/platform/controls/testcontrol.h"
#include "tests/platform/window/recorder.h"
#include "tests/platform/window/user.h"

using Steps = BusyUser::Steps;

// Two windows; what they hear of a drag that begins in the left one.
struct Desk
{
    // A window procedure has no place for an object, so it finds its Desk here. The one made last
    // gets the messages of the windows of all of them.
    static inline Desk* current;
    TestWindow source{"source", WINDOW_DESKTOP, {0, 0, 100, 100}};
    TestWindow target{"target", WINDOW_DESKTOP, {200, 0, 100, 100}};
    uint32_t answer = DROP_ALLOWED; // the target's
    // Runs inside the drag, each time the target hears that something is over it and before it
    // answers.
    std::function<void()> onOver = [] {};
    std::vector<DragImage> images;

    // Still holds the address after drag() has freed the information, which lets a test ask
    // whether it is gone.
    DragInfo* info = nullptr;
    WindowHandle taker = 0;
    std::string heard;

    Desk()
    {
        current = this;
        for (const WindowHandle window : {WindowHandle{source}, WindowHandle{target}})
            WinSubclassWindow(window, procedure);
    }

    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
    {
        return current->handle(window, message, p1, p2);
    }

    MessageWord handle(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
    {
        static const std::map<uint32_t, const char*> names = {{WM_DRAGOVER, "over"},
                                                              {WM_DRAGLEAVE, "leave"},
                                                              {WM_DROP, "drop"},
                                                              {WM_DROPHELP, "help"}};
        // The answer to WM_BEGINDRAG is given only after the whole drag, since drag() waits for
        // its end.
        if (message == WM_BEGINDRAG && window == source)
            return drag();
        const auto name = names.find(message);
        if (name == names.end())
            return Recorder::procedure(window, message, p1, p2);
        const auto* told = reinterpret_cast<const DragInfo*>(p1);
        char text[40];
        // Writes for example "target-over(210,bffe) ": the window, the message, the pointer's x
        // and the operation in hexadecimal.
        snprintf(text, sizeof text, "%s-%s(%d,%x) ", window == source ? "source" : "target",
                 name->second, told->position.x, told->operation);
        heard += text;
        // The source answers 0 even to WM_DRAGOVER, so nothing can be dropped where it came from.
        if (message != WM_DRAGOVER || window == source)
            return 0;
        onOver();
        return answer;
    }

    bool drag()
    {
        info = DrgAllocDraginfo(1);
        info->source = source;
        // The drop is heard after "source-goes-on", so it reaches the target only when this call
        // has returned.
        taker = DrgDrag(source, info, images.data(), static_cast<uint32_t>(images.size()), 0x38, 0);
        if (taker)
            heard += "source-goes-on ";
        // The source gives back its use before the target reads the same information in WM_DROP,
        // so the drag must keep it alive until then.
        return DrgFreeDraginfo(info);
    }

    std::string after(Steps steps)
    {
        // One Desk serves several drags, and each result is to hold only its own messages.
        heard.clear();
        BusyUser::drags({50, 50}, std::move(steps));
        return heard;
    }
};

// At a height of 50, x from 0 to 100 is over the source and from 200 to 300 over the target. 150
// is over neither.
static std::function<void()> pointerTo(int32_t x) { return BusyUser::to({x, 50}); }
static constexpr auto& key = BusyUser::key;

TEST("a window hears of a drag over it, and last that it left or was dropped there")
{
    Desk desk;
    const struct
    {
        Steps steps;
        // The low half says whether a drop is allowed, the high half which operation it would be.
        // With DRAG_MOVE there, the first case drops with 20, while a high half of 0 leaves the
        // operation as it was, bffe in the last case.
        uint32_t answer;
        const char* heard;
        bool taken;
    } cases[] = {
        {{pointerTo(210), pointerTo(220)},
         DROP_ALLOWED | DRAG_MOVE << 16,
         "source-over(60,bffe) source-leave(210,bffe) target-over(210,bffe) target-over(220,bffe) "
         "source-goes-on target-drop(220,20) ",
         true},
        {{pointerTo(210)},
         DROP_NOT_SO | DRAG_MOVE << 16,
         "source-over(60,bffe) source-leave(210,bffe) target-over(210,bffe) "
         "target-leave(210,bffe) ",
         false},
        {{pointerTo(210), pointerTo(150)},
         DROP_ALLOWED,
         "source-over(60,bffe) source-leave(210,bffe) target-over(210,bffe) "
         "target-leave(150,bffe) ",
         false},
        {{pointerTo(210), key("Escape", true), key("Escape", false), pointerTo(220)},
         DROP_ALLOWED,
         "source-over(60,bffe) source-leave(210,bffe) target-over(210,bffe) "
         "target-leave(210,bffe) ",
         false},
        {{pointerTo(210), key("F1", true), key("F1", false)},
         DROP_ALLOWED,
         "source-over(60,bffe) source-leave(210,bffe) target-over(210,bffe) "
         "target-help(210,bffe) target-leave(210,bffe) ",
         false},
        {{pointerTo(210), key("Control_L", true), key("Shift_L", true), key("Control_L", false),
          key("Shift_L", false)},
         DROP_ALLOWED,
         "source-over(60,bffe) source-leave(210,bffe) target-over(210,bffe) target-over(210,10) "
         "target-over(210,18) target-over(210,20) target-over(210,bffe) source-goes-on "
         "target-drop(210,bffe) ",
         true},
    };
    // A drag that is refused, taken off the target, cancelled with Escape or ended with F1
    // finishes with a leave and no drop. Control gives operation 10, both keys 18 and Shift alone
    // 20, each heard at once although the pointer rests.
    for (const auto& c : cases) {
        desk.answer = c.answer;
        CHECK_EQUAL(desk.after(c.steps), c.heard);
        CHECK_EQUAL(desk.taker, c.taken ? WindowHandle{desk.target} : 0);
        // However the drag ended, the mouse must be free again.
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), WindowHandle{0});
    }
}

// As the user may prefer: the button that also presses what is dragged.
CHILD(dragsWithButton1)
{
    const ControlOwner owner;
    TestControl button(owner, CLASS_BUTTON, "button", BS_PUSHBUTTON, {10, 10, 100, 50}, 1);
    TestControl field(owner, CLASS_ENTRYFIELD, "text", 0, {10, 60, 100, 90}, 2);
    TestControl list(owner, CLASS_LISTBOX, "", LS_EXTENDEDSEL, {10, 100, 100, 200}, 3);
    for (const char* item : {"item", "next", "last"})
        send(list, LM_INSERTITEM, LIST_END, address(item));
    // Gives the selected range of the field and the first two selected items of the list. The
    // second query starts from the item that the first one found.
    const auto selections = [&] {
        const MessageWord first = send(list, LM_QUERYSELECTION, LIST_FIRST);
        return std::array{send(field, EM_QUERYSEL), first, send(list, LM_QUERYSELECTION, first)};
    };
    auto selected = selections();
    for (TestControl* control : {&button, &field, &list})
        control->on([&, control](uint32_t message, MessageWord, MessageWord) {
            if (message != WM_BEGINDRAG)
                return false;
            // Taken before the drag starts, to show whether the press alone has already changed
            // the selection.
            selected = selections();
            DragInfo* const info = DrgAllocDraginfo(1);
            info->source = *control;
            DrgDrag(*control, info, nullptr, 0, 0, nullptr);
            // True tells the control that the program has dragged something, so that it doesn't
            // treat the press as its own.
            return DrgFreeDraginfo(info);
        });

    const PelPoint onButton = onDesktop(button, {20, 20}), onField = onDesktop(field, {20, 20}),
                   onList = onDesktop(list, {20, 90});
    const auto buttonDown = [](bool down) { return [=] { testButton(1, down); }; };
    for (const PelPoint from : {onButton, onField, onList})
        for (const Steps& end : {Steps{}, Steps{BusyUser::key("Escape")}}) {
            // All four letters of "text" and the first two items are selected, so that the press
            // falls on something that can be dragged.
            send(field, EM_SETSEL, halves(0, 4));
            for (const MessageWord item : {0, 1})
                send(list, LM_SELECTITEM, item, 1);
            const auto before = selections();
            // On the button, 10 pels alone would still count as a tap, as the one after this loop
            // shows, so a second move leads down and out of it. The timer messages arrive while
            // the mouse button is down and must not change the selection either.
            Steps steps{BusyUser::to(from), buttonDown(true), BusyUser::to({from.x + 10, from.y}),
                        BusyUser::to({from.x - 15, from.y - 40}),
                        [&] { send(field, WM_TIMER, 2), send(list, WM_TIMER, 2); }};
            steps.insert(steps.end(), end.begin(), end.end());
            steps.push_back(buttonDown(false));
            // Empties the log, so that a command found below comes from this drag.
            ControlLog::taken();
            BusyUser(steps).run();
            CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), WindowHandle{0});
            CHECK(!send(button, BM_QUERYHILITE));
            CHECK_EQUAL(ControlLog::taken().find("command"), std::string::npos);
            CHECK(selected == before); // it doesn't follow what is dragged
            CHECK(selections() == before);
            // An ordinary click must work right afterwards, which it would not if the button still
            // believed itself pressed.
            testClick(onButton.x, onButton.y, 1);
            testRun();
            CHECK(ControlLog::taken().ends_with("command1"));
        }

    // A finger strays while it taps a button.
    BusyUser({BusyUser::to(onButton), buttonDown(true), BusyUser::to({onButton.x + 10, onButton.y}),
              buttonDown(false)})
        .run();
    CHECK(ControlLog::taken().ends_with("command1"));

    // A click selects less, and a text where nothing is selected can be.
    for (const PelPoint place : {onField, onList})
        testClick(place.x, place.y, 1), testRun();
    CHECK(!(selections() == selected));
    // Cleared so that a drag would show: the handler would fill it again.
    selected = {};
    const PelPoint start = onDesktop(field, {2, 20});
    // Nothing is selected under the pointer here, so the same movement selects the whole text
    // instead of dragging it.
    BusyUser({BusyUser::to(start), buttonDown(true), BusyUser::to({start.x + 80, start.y}),
              buttonDown(false)})
        .run();
    CHECK_EQUAL(send(field, EM_QUERYSEL), halves(0, 4));
    CHECK(selected == decltype(selected){});
    return 0;
}

// From within what is selected, where the program drags nothing.
CHILD(selectsWithButton1)
{
    const ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "text", 0, {10, 60, 100, 90}, 2);
    TestControl list(owner, CLASS_LISTBOX, "", LS_EXTENDEDSEL, {10, 100, 100, 200}, 3);
    for (const char* item : {"item", "next", "last"})
        send(list, LM_INSERTITEM, LIST_END, address(item));
    send(field, EM_SETSEL, halves(0, 4));
    for (const MessageWord item : {0, 1})
        send(list, LM_SELECTITEM, item, 1);
    const PelPoint inText = onDesktop(field, {20, 20}), inList = onDesktop(list, {20, 90});
    BusyUser::drags(inText, {BusyUser::to({inText.x + 70, inText.y})}, 1);
    const MessageWord selected = send(field, EM_QUERYSEL);
    // The new selection begins at the letter under the press, not at 0 as before, and reaches the
    // end at 4.
    CHECK(lowHalf(selected) > 0);
    CHECK_EQUAL(highHalf(selected), 4);
    BusyUser::drags(inList, {BusyUser::to({inList.x, inList.y - 60})}, 1);
    // The query asks for the next selected item after 1. It was not selected before, so the
    // movement down the list has reached item 2.
    CHECK_EQUAL(send(list, LM_QUERYSELECTION, 1), MessageWord{2});
    return 0;
}

TEST("a press on what is selected selects anew where the program doesn't want a drag")
{
    // The setting goes to a child, which leaves the drag button of the other tests as it is.
    const char* const variables[] = {"ORVIK_DRAG_BUTTON=1", nullptr};
    const check::Ending ending = check::run(selectsWithButton1, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}

TEST("the press that began a drag ends with it, and is no click")
{
    const char* const variables[] = {"ORVIK_DRAG_BUTTON=1", nullptr};
    const check::Ending ending = check::run(dragsWithButton1, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}

TEST("a drag ends with the window it came from, and with an exception, which the window hears of")
{
    Desk desk;
    // The source disappears while the target is being asked. The target still hears a leave, but
    // nothing of the later move to 220.
    desk.onOver = [&] { WinDestroyWindow(desk.source); };
    CHECK_EQUAL(desk.after({pointerTo(210), pointerTo(220)}),
                "source-over(60,bffe) source-leave(210,bffe) target-over(210,bffe) "
                "target-leave(210,bffe) ");

    Desk other;
    // The exception passes out of the target's procedure and through DrgDrag. The target must hear
    // its leave on the way, and after() never returns, so the text is read from the Desk itself.
    other.onOver = [] { throw 1; };
    bool thrown = false;
    try {
        other.after({pointerTo(210)});
    } catch (int) {
        thrown = true;
    }
    CHECK(thrown);
    CHECK_EQUAL(other.heard, "source-over(60,bffe) source-leave(210,bffe) target-over(210,bffe) "
                             "target-leave(210,bffe) ");
    // The exception cut the steps short, so the button is let go here for the tests that follow.
    testButton(3, false);
    testRun();
}

TEST("a dialog that comes up during a drag ends it, and gets the keys")
{
    Desk desk;
    for (const WindowHandle owner : {WindowHandle{0}, WindowHandle{desk.source}}) {
        uint32_t answer = 0;
        // The message box runs its own loop inside the second step, and the last two steps take
        // place there. Letting go is therefore no drop, and Return presses the button of the box
        // instead of going to the drag.
        desk.after({pointerTo(210),
                    [&] { answer = WinMessageBox(WINDOW_DESKTOP, owner, "Time", "", 0, MB_OK); },
                    [] { testButton(3, false); }, [] { testStroke("Return"); }});
        CHECK_EQUAL(answer, uint32_t{DIALOG_OK});
        CHECK(desk.heard.ends_with("target-leave(210,bffe) "));
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), WindowHandle{0});
    }
}

TEST("the pointer carries the dragged things and says what letting go would do")
{
    Desk desk;
    const PointerHandle file = WinQuerySysPointer(WINDOW_DESKTOP, POINTER_FILE, false);
    desk.images = {{sizeof(DragImage), 0, file, {}, DRAGIMAGE_ICON, 40, 0}};
    desk.answer = DROP_ALLOWED | DRAG_COPY << 16;
    const PointerHandle before = testPointerShape();
    PointerHandle refused = 0, copies = 0;
    PointerInfo info;
    BitmapHeaderShort picture{.length = sizeof picture};
    // The first step finds the pointer over the source, which refuses, the last one over the
    // target, which would copy. The pointer is examined within the step because it exists only
    // during the drag.
    desk.after({[&] { refused = testPointerShape(); }, pointerTo(210),
                [&] {
                    copies = testPointerShape();
                    WinQueryPointerInfo(copies, &info);
                    GpiQueryBitmapParameters(info.color, &picture);
                }});
    CHECK(refused != copies && refused != before && copies != before);
    // The icon starts 40 pels to the right of the hot spot, so a width of more than 60 there means
    // that over 20 pels of it are in the picture.
    CHECK(picture.width - info.hotSpotX > 60 && picture.width < 90);
    CHECK(testPointerShape() == before && !WinQueryPointerInfo(copies, &info));
}

TEST("an outline is carried on all sides of the pointer")
{
    // The image refers to these points by address, so they must last as long as the drag.
    const PelPoint corners[] = {{-60, -50}, {60, -50}, {60, 50}, {-60, 50}};
    Desk desk;
    desk.images = {{.length = sizeof(DragImage),
                    .pointCount = 4,
                    .image = reinterpret_cast<MessageWord>(corners),
                    .flags = DRAGIMAGE_POLYGON | DRAGIMAGE_CLOSED}};
    PointerInfo info;
    desk.after({[&] { WinQueryPointerInfo(testPointerShape(), &info); }});
    // The outline reaches 60 pels to the left and 50 down, and the picture has one more pel on
    // each of these sides, which puts the hot spot at 61 and 51.
    CHECK_EQUAL(info.hotSpotX, 61);
    CHECK_EQUAL(info.hotSpotY, 51);
}

// One of another program may lie there by now.
static bool isGone(DragInfo* info, uint64_t number)
{
    // The number is read only if the address still holds an information with a first item. A
    // different number means that another one has taken its place.
    return !DrgQueryDragitemPtr(info, 0) || info->number != number;
}

TEST("a drag information lives as long as its uses and its drag, and its texts with it")
{
    char text[8];
    DragInfo* info = DrgAllocDraginfo(2);
    uint64_t number = info->number;
    const DragItem item{.id = 7, .types = DrgAddStrHandle("Plain Text")};
    // A size of 36 is less than a DragItem and is refused, and so is index 2 where there are only
    // items 0 and 1.
    CHECK(DrgSetDragitem(info, &item, sizeof item, 1) && !DrgSetDragitem(info, &item, 36, 0));
    CHECK(!DrgSetDragitem(info, &item, sizeof item, 2) && !DrgQueryDragitemPtr(info, 2));
    CHECK_EQUAL(DrgQueryDragitemPtr(info, 1)->id, MessageWord{7});
    // Access adds a second use and this free takes one back, so the information and its texts are
    // still there.
    CHECK(DrgAccessDraginfo(info) && DrgFreeDraginfo(info));
    // Of the ten letters, seven fit into 8 bytes with the closing zero, and seven is what is
    // returned.
    CHECK_EQUAL(DrgQueryStrName(item.types, sizeof text, text), 7u);
    CHECK_EQUAL(text, std::string("Plain T"));
    CHECK(DrgFreeDraginfo(info));
    CHECK(!DrgFreeDraginfo(info) && isGone(info, number) && !DrgFreeDraginfo(nullptr));
    // The text went with the last use of the information. The buffer is made empty, so the old
    // "Plain T" doesn't stay in it.
    CHECK_EQUAL(DrgQueryStrName(item.types, sizeof text, text), 0u);
    // Deleting a handle whose text is already gone still succeeds. Only 0 is refused here.
    CHECK(!*text && DrgDeleteStrHandle(item.types) && !DrgDeleteStrHandle(0));

    // The target looks at it although nobody has a use any more.
    Desk desk;
    bool isThere = false;
    desk.onOver = [&] {
        number = desk.info->number;
        // This gives back the source's only use in the middle of the drag. The drag has its own,
        // so the information lasts until the drag ends.
        DrgFreeDraginfo(desk.info);
        isThere = !isGone(desk.info, number);
    };
    desk.after({pointerTo(210)});
    CHECK(isThere && isGone(desk.info, number));
}

TEST("a drag carries all that a long list has")
{
    // More than the 65,535 that a count of 16 bits could hold.
    constexpr uint32_t count = 70'000;
    DragInfo* info = DrgAllocDraginfo(count);
    DragTransfer* transfers = DrgAllocDragtransfer(count);
    DragItem* last = DrgQueryDragitemPtr(info, count - 1);
    CHECK(last && transfers);
    if (transfers)
        transfers[count - 1].item = last; // goes with it
    DrgFreeDraginfo(info);
}

TEST("source and target look at the same transfer")
{
    Desk desk;
    DragInfo* info = DrgAllocDraginfo(1);
    DragTransfer* transfer = DrgAllocDragtransfer(2);
    transfer[1].item = DrgQueryDragitemPtr(info, 0);
    const auto answerer = [](WindowHandle window, uint32_t message, MessageWord p1,
                             MessageWord p2) -> MessageWord {
        auto* told = reinterpret_cast<DragTransfer*>(p1);
        if (message == WM_RENDERPREPARE)
            return told->targetInfo = 5;
        if (message == WM_RENDERCOMPLETE)
            return told->reply = lowHalf(p2);
        return WinDefWindowProc(window, message, p1, p2);
    };
    // Takes the place of Desk's own procedure, so the source answers only for the transfer here.
    WinSubclassWindow(desk.source, answerer);
    // Sent, so the answer is back at once, and it is the value that the receiver wrote into the
    // transfer.
    CHECK_EQUAL(DrgSendTransferMsg(desk.source, WM_RENDERPREPARE, transfer + 1, 0), MessageWord{5});
    CHECK(DrgPostTransferMsg(desk.source, WM_RENDERCOMPLETE, transfer + 1, RENDER_OK, 0, false));
    // The second message was only posted. The reply is written when the queue is worked off here,
    // so it can't be checked earlier.
    testRun();
    CHECK_EQUAL(transfer[1].reply, RENDER_OK);
    // The array was made for two transfers and is given back twice, both times through the address
    // of the second.
    CHECK(DrgFreeDragtransfer(transfer + 1) && DrgFreeDragtransfer(transfer + 1));
    DrgFreeDraginfo(info);
}
