/*
 * Plays mouse and key input to menus and compares the messages that reach their owner with an
 * expected log. MenuFrame builds a frame with a small tree of menus; its helpers and strokes()
 * queue input and then let testRun() work it off. TestFrame::taken() hands over the log since its
 * last call, so a call that is left out adds the older messages to the next comparison. A number
 * in the log is an id in hex: 8005 is the bar, 10 is File, ffff stands for no item. Points are
 * measured on a screen of 800 by 600 with y growing upwards.
 */
#include "platform/window/accelerators.h"
#include "tests/platform/window/testframe.h"
#include <atomic>
#include <string.h>
#include <thread>
#include <vector>

// The expected logs spell these values in hex, as 0x11 for NEW and 0x14 for SECOND. A new name in
// the middle would shift the ones after it and break the texts.
enum Id : uint16_t {
    FILE_MENU = 0x10,
    NEW,
    RECENT,
    FIRST,
    SECOND,
    AUTOMATIC,
    EDIT_MENU = 0x20,
    CUT,
    COPY,
    TRANSFER
};

// The owner is the window that hears of the menu, and it need not be the parent: pop-up menus lie
// on the desktop but report to a frame. Place and size start at zero, since a menu finds its own
// size from its items.
static WindowHandle makeMenu(WindowHandle parent, WindowHandle owner, uint32_t style, uint32_t id)
{
    return WinCreateWindow(parent, className(CLASS_MENU), "", style, 0, 0, 0, 0, owner, WINDOW_TOP,
                           id, nullptr, nullptr);
}

static MessageWord send(WindowHandle window, uint32_t message, MessageWord p1 = 0,
                        MessageWord p2 = 0)
{
    return WinSendMsg(window, message, p1, p2);
}

// The item is a copy that lives in this call, which is enough because the message is sent, not
// posted. The result is the position of the new item; it is made signed so that a failure can be
// told by a negative number.
static intptr_t add(WindowHandle menu, MenuItem item, const char* text = "")
{
    return static_cast<intptr_t>(send(menu, MM_INSERTITEM, reinterpret_cast<MessageWord>(&item),
                                      reinterpret_cast<MessageWord>(text)));
}

// Position -1 puts the item behind the last one, so the order of the calls is the order in the
// menu.
static MenuItem text(uint16_t id, WindowHandle submenu = 0, uint16_t attribute = 0)
{
    return {
        .position = -1, .style = MIS_TEXT, .attribute = attribute, .id = id, .submenu = submenu};
}

// The submenu waits under the object window, where it can't be seen, and its owner is the menu
// above it. The window and the item that opens it share one id, so "select:10 init:10" speaks of
// the item File first and then of its menu.
static WindowHandle addSubmenu(WindowHandle menu, uint16_t id, const char* label)
{
    const WindowHandle submenu = makeMenu(WINDOW_OBJECT, menu, 0, id);
    add(menu, text(id, submenu), label);
    return submenu;
}

// File: New, Recent > (First, Second), -, Automatic (stays open); Edit: Cut (disabled), Copy.
struct MenuFrame : TestFrame
{
    WindowHandle bar, file, recent, edit;

    MenuFrame() : TestFrame({100, 100, 400, 300})
    {
        // FID_MENU is the id by which a frame knows its menu bar, and it is the 8005 in the logs.
        bar = makeMenu(*this, *this, WS_VISIBLE | MS_ACTIONBAR, FID_MENU);
        file = addSubmenu(bar, FILE_MENU, "~File");
        edit = addSubmenu(bar, EDIT_MENU, "~Edit");
        add(file, text(NEW), "~New\tCtrl+N");
        // This has to come between "New" and the separator: the tests count on New, Recent, the
        // separator and Automatic at positions 0 to 3.
        recent = addSubmenu(file, RECENT, "~Recent");
        add(file, {.position = -1, .style = MIS_SEPARATOR});
        add(file, text(AUTOMATIC, 0, MIA_NODISMISS), "~Automatic");
        add(recent, text(FIRST), "~First");
        add(recent, text(SECOND), "~Second");
        add(edit, text(CUT, 0, MIA_DISABLED), "Cu~t");
        add(edit, text(COPY), "~Copy");
        // These words make up the log. Commands of the system menu arrive as WM_SYSCOMMAND and
        // have a word of their own, so a test can tell them from those of the bar.
        texts = {{WM_INITMENU, "init"},      {WM_MENUSELECT, "select"},     {WM_MENUEND, "end"},
                 {WM_COMMAND, "command"},    {WM_SYSCOMMAND, "syscommand"}, {WM_DRAWITEM, "draw"},
                 {WM_MEASUREITEM, "measure"}};
        show();
    }
    // This body runs before the destructor of the base class, so the words are gone by the time
    // that the frame itself is taken down.
    ~MenuFrame() { texts.clear(); }

    // The 1 in the upper half lets the menu look in its submenus, too. The rectangle is in the
    // coordinates of the menu that holds the item, and it stays all zero if nothing fills it in.
    PelRect placeOfItem(WindowHandle menu, uint16_t id)
    {
        PelRect place{};
        send(menu, MM_QUERYITEMRECT, halves(id, 1), reinterpret_cast<MessageWord>(&place));
        return place;
    }
    PelPoint middleOfItem(WindowHandle menu, uint16_t id)
    {
        const PelRect place = placeOfItem(menu, id);
        return middleOf(menu, &place);
    }
    // The point is worked out before any input is queued, so the item must already have its place,
    // which for a submenu means that it is open. Without the release the button stays down, and
    // the caller has to let it go.
    void press(WindowHandle menu, uint16_t id, bool andRelease = true)
    {
        const PelPoint at = middleOfItem(menu, id);
        testPointerTo(at.x, at.y);
        testButton(1, true);
        if (andRelease)
            testButton(1, false);
        CHECK(testRun());
    }
    void moveTo(WindowHandle menu, uint16_t id)
    {
        const PelPoint at = middleOfItem(menu, id);
        testPointerTo(at.x, at.y);
        CHECK(testRun());
    }
};

// The keys are all queued before the loop runs once. Later keys are thus already waiting while the
// earlier ones open or close menus, as with a fast typist.
static void strokes(std::initializer_list<const char*> keys)
{
    for (const char* key : keys)
        testStroke(key);
    CHECK(testRun());
}

TEST("a choice by mouse tells the owner of every step, and posts its command last")
{
    MenuFrame frame;
    frame.press(frame.bar, FILE_MENU);
    // The bar begins, highlights File, and then File begins. No "select:11" follows, as a menu
    // opened by mouse highlights nothing in itself, while one opened by keys starts on its first
    // item.
    CHECK_EQUAL(TestFrame::taken(), "init:8005 select:10 init:10");
    CHECK(WinIsWindowShowing(frame.file));
    frame.moveTo(frame.file, NEW);
    frame.moveTo(frame.file, RECENT);
    CHECK_EQUAL(TestFrame::taken(), "select:11 select:12 init:12");
    frame.moveTo(frame.recent, SECOND);
    frame.press(frame.recent, SECOND);
    // The first "select:14" comes from the move and the second from the choice. Then the menus end
    // from the inside out, 12, 10 and 8005, each one giving up its highlight before its end. The
    // command comes after the last end, so the owner handles it with no menu open.
    CHECK_EQUAL(TestFrame::taken(), "select:14 select:14 select:ffff end:12 select:ffff end:10 "
                                    "select:ffff end:8005 command:14");
    CHECK(!WinIsWindowShowing(frame.file) && !WinIsWindowShowing(frame.recent));
    CHECK_EQUAL(send(frame.bar, MM_QUERYSELITEMID), signedWord(-1));
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
}

TEST("a press, a move and a release choose, too")
{
    MenuFrame frame;
    // The button is held from here until the release over New, so the whole choice is a single
    // drag.
    frame.press(frame.bar, FILE_MENU, false);
    frame.moveTo(frame.file, NEW);
    testButton(1, false);
    CHECK(testRun());
    CHECK_EQUAL(TestFrame::taken(), "init:8005 select:10 init:10 select:11 select:11 select:ffff "
                                    "end:10 select:ffff end:8005 command:11");
    frame.press(frame.bar, FILE_MENU);
    frame.moveTo(frame.file, NEW);
    // The place of New can only be asked while File is open, but the point is needed below, before
    // it opens again.
    const PelPoint item = frame.middleOfItem(frame.file, NEW);
    strokes({"Escape", "Escape"});
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);

    // The program was busy until it was all over.
    const PelPoint title = frame.middleOfItem(frame.bar, FILE_MENU);
    // Press, move and release are queued together, so the release is already waiting when File
    // opens. The log still holds the opening and the two Escapes from above, which is why only its
    // end is compared.
    testPointerTo(title.x, title.y);
    testButton(1, true);
    testPointerTo(item.x, item.y);
    testButton(1, false);
    CHECK(testRun());
    CHECK(TestFrame::taken().ends_with(" command:11"));

    frame.press(frame.bar, FILE_MENU);
    // While a menu of the bar is open, moving to its neighbour is enough to change over, without
    // another press.
    frame.moveTo(frame.bar, EDIT_MENU);
    CHECK(WinIsWindowShowing(frame.edit) && !WinIsWindowShowing(frame.file));
    frame.press(frame.edit, CUT); // can't be chosen
    CHECK(WinIsWindowShowing(frame.edit));
    strokes({"F10"});
}

TEST("the Alt key alone leads to the menu bar and back")
{
    MenuFrame frame;
    strokes({"Alt_L"});
    // Only the bar begins, with File highlighted but not opened: there is no "init:10".
    CHECK_EQUAL(TestFrame::taken(), "init:8005 select:10");
    strokes({"Alt_L"});
    CHECK_EQUAL(TestFrame::taken(), "select:ffff end:8005");
    // Alt is not alone in any of the three cases that follow: a click while it is down, a mouse
    // button that is already held, and Shift with it. None of them may reach the bar, so one empty
    // log at the end covers them all.
    testKey("Alt_L", true); // as for a window that is moved by its middle
    testClick(700, 500, 1);
    testKey("Alt_L", false);
    testPointerTo(300, 200);
    testButton(1, true); // as where Alt changes what the mouse draws
    strokes({"Alt_L"});
    testButton(1, false);
    strokes({"Alt+Shift_L"});
    CHECK_EQUAL(TestFrame::taken(), "");
}

TEST("F1 asks about the highlighted item, or the one that opened the menu")
{
    MenuFrame frame;
    std::string asked;
    frame.on([&](uint32_t message, MessageWord p1, MessageWord) {
        // The parameter is the id that help is asked for. Opened by mouse, File has no highlighted
        // item, so the first F1 names File itself; after the move it names New. In decimal the
        // text is "16 17 ".
        if (message == WM_HELP)
            asked += std::to_string(p1) + " ";
        return message == WM_HELP;
    });
    frame.press(frame.bar, FILE_MENU);
    strokes({"F1"});
    frame.moveTo(frame.file, NEW);
    strokes({"F1", "F10"});
    CHECK_EQUAL(asked, std::to_string(FILE_MENU) + " " + std::to_string(NEW) + " ");
}

TEST("a press elsewhere closes the menus and does there what it always does")
{
    MenuFrame frame;
    TestWindow other("o", WINDOW_DESKTOP, {600, 400, 100, 100});
    // The frame covers 100 to 500 across and 100 to 400 up, so the first point lies in it. The
    // second is in the other window, and the third on the bare desktop.
    const PelPoint inside{250, 150}, elsewhere{650, 450}, nowhere{750, 50};
    for (const char* keys : {"F10", "Alt+f"}) {
        check::Case label(keys);
        // F10 opens the bar alone, so one menu ends. Alt+f opens File as well, and that one ends
        // first.
        const std::string closed =
            *keys == 'F' ? "select:ffff end:8005" : "select:ffff end:10 select:ffff end:8005";
        for (PelPoint at : {inside, nowhere, elsewhere}) {
            // The click on the other window may have taken the focus in the round before, and the
            // keys have to go to the frame.
            WinSetFocus(WINDOW_DESKTOP, frame);
            strokes({keys});
            TestFrame::taken();
            Recorder::taken();
            testClick(at.x, at.y, 1);
            CHECK(testRun());
            CHECK_EQUAL(TestFrame::taken(), closed);
            // Six characters are just "o:down", so what the other window records after the press
            // doesn't matter here.
            CHECK_EQUAL(Recorder::taken().substr(0, 6), at.x == elsewhere.x ? "o:down" : "");
        }
    }
    WinSetFocus(WINDOW_DESKTOP, frame);
    strokes({"Alt+f", "Escape"}); // the bar still has the highlight
    PelRect close;
    WinQueryWindowRect(frame.part(FID_MINMAX), &close);
    // The close button is the last third of this part. With a width of 60 the left edge becomes
    // 40, and the click goes to 50.
    close.left = close.right * 2 / 3;
    const PelPoint at = middleOf(frame.part(FID_MINMAX), &close);
    testClick(at.x, at.y, 1);
    CHECK(testRun());
    CHECK(!WinIsWindow(0, frame));
}

TEST("menus are used by keys alone")
{
    MenuFrame frame;
    // Each case must leave the menu mode by itself, as the next one starts on the same frame.
    // Escape closes one menu and leaves the bar highlighted, and F10 ends all at once. Up opens a
    // menu at its last item, so Edit starts with 22. Right on an item without a submenu goes on to
    // the next menu of the bar, and Left in Recent only closes Recent. The keys also stop on the
    // disabled Cut, 21. Alt+x fits no item and starts nothing.
    const struct
    {
        std::initializer_list<const char*> keys;
        const char* messages;
    } cases[] = {
        {{"F10", "Down", "Return"},
         "init:8005 select:10 init:10 select:11 select:11 select:ffff end:10 select:ffff end:8005 "
         "command:11"},
        {{"Alt+f", "r", "s"},
         "init:8005 select:10 init:10 select:11 select:12 init:12 select:13 select:14 select:14 "
         "select:ffff end:12 select:ffff end:10 select:ffff end:8005 command:14"},
        {{"Alt+f", "Escape", "Right", "Up", "Escape", "Escape"},
         "init:8005 select:10 init:10 select:11 select:ffff end:10 select:20 init:20 select:22 "
         "select:ffff end:20 select:ffff end:8005"},
        {{"Alt+f", "Right", "Left", "Down", "Right", "Left", "F10"},
         "init:8005 select:10 init:10 select:11 select:ffff end:10 select:20 init:20 select:21 "
         "select:ffff end:20 select:10 init:10 select:11 select:12 init:12 select:13 select:ffff "
         "end:12 select:ffff end:10 select:ffff end:8005"},
        {{"Alt+x"}, ""},
    };
    for (const auto& c : cases) {
        check::Case label(c.messages);
        strokes(c.keys);
        CHECK_EQUAL(TestFrame::taken(), c.messages);
    }
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), frame);

    // "Cut" is disabled and has the same letter.
    add(frame.edit, text(TRANSFER), "~Transfer");
    strokes({"Alt+e", "t"});
    CHECK_EQUAL(TestFrame::taken(),
                "init:8005 select:20 init:20 select:21 select:23 select:23 select:ffff end:20 "
                "select:ffff end:8005 command:23");
}

TEST("keys that menus name choose no item of an open one, but do what they always do")
{
    MenuFrame frame;
    // The system gets a pointer to the header only and reads the entries right behind it, so they
    // must stay the next member, and the 4 must be their number.
    struct
    {
        AcceleratorTable table{4, 0};
        Accelerator entries[4] = {{AF_CHAR | AF_CONTROL, 'n', NEW},
                                  {AF_VIRTUALKEY, VK_F1 + 11, NEW},
                                  {AF_VIRTUALKEY | AF_CONTROL, VK_DELETE, NEW},
                                  {AF_VIRTUALKEY | AF_CONTROL, VK_PAGEDOWN, NEW}};
    } const keys;
    const AccelTableHandle table = WinCreateAccelTable(0, &keys.table);
    CHECK(WinSetAccelTable(0, table, frame));
    const std::string opened = "init:8005 select:20 init:20 select:21";
    const std::string closed = " select:ffff end:20 select:ffff end:8005";
    // The letter of Copy is c, but with Ctrl it doesn't choose it. The menu closes, and since the
    // table has no such key, no command follows.
    strokes({"Alt+e", "Ctrl+c"});
    CHECK_EQUAL(TestFrame::taken(), opened + closed);
    // These four are in the table. The menu ends first, and only then comes the command of the
    // key, 11 for NEW.
    for (const char* key : {"Ctrl+n", "F12", "Ctrl+Delete", "Ctrl+Page_Down"}) {
        strokes({"Alt+e", key});
        CHECK_EQUAL(TestFrame::taken(), opened + closed + " command:11");
    }
    // The table has Delete only together with Ctrl. Alone it does nothing, and the menu stays
    // open.
    strokes({"Alt+e", "Delete"});
    CHECK_EQUAL(TestFrame::taken(), opened);
    CHECK(WinDestroyAccelTable(table));
}

TEST("a window that is too low for all rows of its menu bar shows the first ones")
{
    MenuFrame frame;
    // At a width of 70 the two items don't fit side by side, so Edit wraps to a second row.
    WinSetWindowPos(frame, 0, 0, 0, 70, 70, POS_SIZE);
    CHECK(testRun());
    PelRect bar{};
    WinQueryWindowRect(frame.bar, &bar);
    const PelRect first = frame.placeOfItem(frame.bar, FILE_MENU);
    const PelRect last = frame.placeOfItem(frame.bar, EDIT_MENU);
    // The lower edge of the bar is at 0. The second row lies under the first and reaches below
    // that edge, so it is the one cut off.
    CHECK(last.top <= first.bottom && last.bottom < 0);
    CHECK(first.bottom >= 0 && first.top <= bar.top);
}

TEST("an item may leave the menu open, and the owner may refuse a choice")
{
    MenuFrame frame;
    frame.press(frame.bar, FILE_MENU);
    frame.press(frame.file, AUTOMATIC);
    // MIA_NODISMISS lets the command go out without any "end", so File is still there for the next
    // choice.
    CHECK_EQUAL(TestFrame::taken(), "init:8005 select:10 init:10 select:15 select:15 command:15");
    CHECK(WinIsWindowShowing(frame.file));

    struct Refusing
    {
        // The answer 0 to the message about the choice is the refusal. It gives 0 to everything
        // else as well, so the frame does none of its usual work, and logs nothing, while this
        // procedure is in place.
        static MessageWord procedure(WindowHandle, uint32_t, MessageWord, MessageWord) { return 0; }
    };
    const WindowProcedure before = WinSubclassWindow(frame, Refusing::procedure);
    frame.press(frame.file, NEW);
    // The old procedure has to be back before the frame is used again, and before the Refusing one
    // would see its end.
    WinSubclassWindow(frame, before);
    CHECK(WinIsWindowShowing(frame.file));
    CHECK(testRun());
    CHECK_EQUAL(TestFrame::taken(), "");
    // Sent to the submenu, this ends the whole mode with the bar. The log is complete at once,
    // without a run of the loop.
    send(frame.file, MM_ENDMENUMODE, 1);
    CHECK_EQUAL(TestFrame::taken(), "select:ffff end:10 select:ffff end:8005");
}

TEST("items are found by id, also in submenus, and changed in place")
{
    MenuFrame frame;
    char buffer[20];
    auto address = [](auto& object) { return reinterpret_cast<MessageWord>(&object); };
    const intptr_t none = -1;

    CHECK_EQUAL(send(frame.file, MM_QUERYITEMCOUNT), 4);
    CHECK_EQUAL(send(frame.file, MM_ITEMPOSITIONFROMID, AUTOMATIC), 3);
    // A position only makes sense within one menu, so submenus aren't searched here and the answer
    // is -1.
    CHECK_EQUAL(static_cast<intptr_t>(send(frame.bar, MM_ITEMPOSITIONFROMID, AUTOMATIC)), none);
    CHECK_EQUAL(send(frame.file, MM_ITEMIDFROMPOSITION, 1), RECENT);
    CHECK_EQUAL(static_cast<intptr_t>(send(frame.file, MM_ITEMIDFROMPOSITION, 4)), none);
    // The seven characters include the tilde. The bar finds the item two levels down.
    CHECK_EQUAL(send(frame.bar, MM_QUERYITEMTEXTLENGTH, SECOND), 7);
    // The 5 is the size of the buffer with its closing zero, which leaves four characters.
    CHECK_EQUAL(send(frame.bar, MM_QUERYITEMTEXT, halves(SECOND, 5), address(buffer)), 4);
    CHECK_EQUAL(buffer, "~Sec");
    // The second half decides about submenus: with 1 the bar finds Cut in Edit, with 0 it looks
    // only among its own items and gives 0.
    CHECK_EQUAL(send(frame.bar, MM_QUERYITEMATTR, halves(CUT, 1), MIA_DISABLED), MIA_DISABLED);
    CHECK_EQUAL(send(frame.bar, MM_QUERYITEMATTR, halves(CUT, 0), MIA_DISABLED), 0);
    // The first half of the last parameter says which attributes change, the second what they
    // become: Cut is enabled here.
    CHECK(send(frame.bar, MM_SETITEMATTR, halves(CUT, 1), halves(MIA_DISABLED, 0)));
    CHECK_EQUAL(send(frame.edit, MM_QUERYITEMATTR, halves(CUT, 0), 0xFFFF), 0);

    MenuItem item{};
    CHECK(!send(frame.bar, MM_QUERYITEM, halves(0x99, 1), address(item)));
    CHECK(!send(frame.bar, MM_SETITEMTEXT, 0x99, address("")));
    CHECK(send(frame.bar, MM_QUERYITEM, halves(RECENT, 1), address(item)));
    CHECK_EQUAL(item.position, 1);
    CHECK_EQUAL(item.submenu, frame.recent);
    item.submenu = 0;
    item.style = MIS_TEXT;
    // The id of the item comes from the structure, still RECENT from the query, so the first half
    // of the parameter is left at 0.
    CHECK(send(frame.bar, MM_SETITEM, halves(0, 1), address(item)));
    CHECK(WinIsWindow(0, frame.recent)); // only detached
    item.submenu = frame.bar;            // would hang on itself
    CHECK(!send(frame.bar, MM_SETITEM, halves(0, 1), address(item)));
    item.submenu = frame.recent;
    CHECK(send(frame.bar, MM_SETITEM, halves(0, 1), address(item)));
    CHECK_EQUAL(WinQueryWindow(frame.recent, QW_OWNER), frame.file);

    CHECK_EQUAL(add(frame.file, {.position = 1, .style = MIS_TEXT, .id = 0x50}, "Second"), 1);
    // One item more had made it five, and the answer is the number left. Removing spares the
    // window of the submenu, while deleting, as with Edit below, destroys it.
    CHECK_EQUAL(send(frame.file, MM_REMOVEITEM, RECENT), 4);
    CHECK(WinIsWindow(0, frame.recent));
    send(frame.bar, MM_DELETEITEM, halves(EDIT_MENU, 1));
    CHECK(!WinIsWindow(0, frame.edit));
}

TEST("the default item of a conditional cascade is chosen by its parent, the arrow opens the rest")
{
    MenuFrame frame;
    // The style is added to the ones that the menu has, which would be lost if it were set alone.
    WinSetWindowULong(frame.recent, QWL_STYLE,
                      WinQueryWindowULong(frame.recent, QWL_STYLE) | MS_CONDITIONALCASCADE);
    CHECK(send(frame.recent, MM_SETDEFAULTITEMID, FIRST));
    CHECK_EQUAL(send(frame.recent, MM_QUERYDEFAULTITEMID), FIRST);
    // Being the default shows as a check mark on the item.
    CHECK(send(frame.recent, MM_QUERYITEMATTR, FIRST, MIA_CHECKED));
    frame.press(frame.bar, FILE_MENU);
    frame.moveTo(frame.file, RECENT);
    // A common submenu opens as soon as the pointer is on its item; this one waits for its arrow.
    CHECK(!WinIsWindowShowing(frame.recent));
    TestFrame::taken();
    frame.press(frame.file, RECENT);
    // The click on Recent chooses First, 13, in its place. Recent never opened, so only File and
    // the bar report an end.
    CHECK_EQUAL(TestFrame::taken(), "select:13 select:ffff end:10 select:ffff end:8005 command:13");

    frame.press(frame.bar, FILE_MENU);
    PelRect place = frame.placeOfItem(frame.file, RECENT);
    // The arrow takes the right end of the item. Its last ten pels are used, so the click lands
    // about five from the edge.
    place.left = place.right - 10;
    const PelPoint arrow = middleOf(frame.file, &place);
    testClick(arrow.x, arrow.y, 1);
    CHECK(testRun());
    CHECK(WinIsWindowShowing(frame.recent));
    strokes({"Escape", "Escape", "Escape"});
}

TEST("menus change inside their own messages")
{
    MenuFrame frame;
    int32_t before = 0;
    // File grows as it opens and shrinks as it ends. Its four items become five, the deletion of
    // New leaves four, and the end takes the temporary one away, which leaves three.
    frame.on([&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_INITMENU && p1 == FILE_MENU)
            add(frame.file, text(0x60), "A temporary item with a long text");
        if (message == WM_MENUEND && p1 == FILE_MENU)
            send(frame.file, MM_DELETEITEM, 0x60);
        return false;
    });
    frame.press(frame.bar, FILE_MENU);
    PelRect size{};
    WinQueryWindowRect(frame.file, &size);
    before = size.top;
    CHECK_EQUAL(send(frame.file, MM_QUERYITEMCOUNT), 5);
    send(frame.file, MM_DELETEITEM, NEW); // while it is open
    // The loop hasn't run since the deletion, so an open menu must take its new size at once. The
    // lower edge of the rectangle is 0, which makes its top the height.
    WinQueryWindowRect(frame.file, &size);
    CHECK(size.top < before);
    strokes({"Escape", "Escape"});
    CHECK_EQUAL(send(frame.file, MM_QUERYITEMCOUNT), 3);
}

TEST("the user gets the item of his choice, though the owner changes the bar as it opens")
{
    MenuFrame frame;
    const uint16_t plain = 0x30;
    add(frame.bar, text(plain), "~Help");
    frame.show();
    // A new first item moves the others while the bar opens, so a choice kept as a position would
    // hit the wrong one. Help has no submenu and is chosen at once. When File itself was meant and
    // is gone, the mode ends without opening a neighbour.
    const struct
    {
        const char* stroke; // or a click on the item
        uint16_t item;
        uint16_t deleted;
        const char* messages;
    } cases[] = {{"Alt+f", 0, 0, "init:8005 select:10 init:10 select:11"},
                 {"Alt+h", 0, 0, "init:8005 select:30 select:30 select:ffff end:8005 command:30"},
                 {"Alt+e", 0, FILE_MENU, "init:8005 select:20 init:20 select:21"},
                 {"Alt+f", 0, FILE_MENU, "init:8005 select:ffff end:8005"},
                 {"", EDIT_MENU, 0, "init:8005 select:20 init:20"},
                 {"", plain, 0, "init:8005 select:30 select:30 select:ffff end:8005 command:30"}};
    for (const auto& c : cases) {
        check::Case label(c.messages);
        frame.on([&](uint32_t message, MessageWord p1, MessageWord) {
            if (message == WM_INITMENU && p1 == FID_MENU) {
                add(frame.bar, {.position = 0, .style = MIS_TEXT, .id = 0x60}, "The first of all");
                if (c.deleted)
                    send(frame.bar, MM_REMOVEITEM, c.deleted);
            }
            // The bar gets back the state it had, so each case starts alike. File can return with
            // the same window, because MM_REMOVEITEM left that alive.
            if (message == WM_MENUEND && p1 == FID_MENU) {
                send(frame.bar, MM_DELETEITEM, 0x60);
                if (c.deleted)
                    add(frame.bar, {0, MIS_TEXT, 0, FILE_MENU, frame.file, 0}, "~File");
            }
            return false;
        });
        if (*c.stroke)
            strokes({c.stroke});
        else
            frame.press(frame.bar, c.item);
        CHECK_EQUAL(TestFrame::taken(), c.messages);
        // Some cases leave a menu open. It must end while this handler is still in place, or the
        // bar would not be restored.
        strokes({"Escape", "Escape"});
        TestFrame::taken();
    }
}

TEST("menus and frames may end inside any message of the menu mode")
{
    const uint32_t messages[] = {WM_INITMENU, WM_MENUSELECT, WM_MENUEND, WM_COMMAND};
    enum Target { bar, file, recent, owner, targets };
    for (uint32_t fatal : messages)
        for (int target = bar; target < targets; ++target)
            for (int time = 1; time <= 3; ++time) {
                // The last two digits name the target and the time: 23 is the third message, with
                // Recent destroyed.
                check::Case label(static_cast<long>(fatal * 100 + target * 10 + time));
                MenuFrame frame;
                const WindowHandle windows[] = {frame.bar, frame.file, frame.recent, frame};
                int seen = 0, open = 0;
                frame.on([&](uint32_t message, MessageWord, MessageWord) {
                    // The counting comes before the destruction, which may send more messages into
                    // this same handler. Since "seen" has moved on by then, no window is destroyed
                    // twice.
                    open += message == WM_INITMENU;
                    open -= message == WM_MENUEND;
                    if (message == fatal && ++seen == time)
                        WinDestroyWindow(windows[target]);
                    return false;
                });
                // This path opens the bar, File and Recent and then chooses First, so there are up
                // to three messages of a kind to end in. Where fewer come, the run simply goes
                // undisturbed.
                strokes({"Alt+f", "Down", "Right", "Return"});
                strokes({"Escape", "Escape", "Escape"});
                // Each beginning needs its end, even if the menu or its owner is gone; otherwise
                // an owner could wait for it forever.
                CHECK_EQUAL(open, 0);
                CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
            }
}

TEST("a pop-up menu returns at once and lives on the usual loop, inside the screen")
{
    MenuFrame frame;
    const WindowHandle menu = makeMenu(WINDOW_DESKTOP, frame, MS_ACTIONBAR, 0x70);
    add(menu, text(0x71), "~One");
    add(menu, text(0x72), "~Two");
    constexpr uint32_t flags =
        POPUP_ON_SCREEN_X | POPUP_ON_SCREEN_Y | POPUP_BUTTON1 | POPUP_BUTTON2 | POPUP_KEYBOARD;
    // The point is (790, 100) on the screen. The menu hangs down from it, so its top is at 100,
    // and it is pushed left until its right edge meets the 800 of the screen.
    CHECK(WinPopupMenu(frame, frame, menu, 690, 0, 0, flags));
    // The loop hasn't run yet: the beginning is sent inside the call.
    CHECK_EQUAL(TestFrame::taken(), "init:70");
    WindowPosition place{};
    WinQueryWindowPos(menu, &place);
    CHECK_EQUAL(place.x + place.cx, 800);
    CHECK_EQUAL(place.y + place.cy, 100);
    frame.press(menu, 0x72);
    CHECK_EQUAL(TestFrame::taken(), "select:72 select:72 select:ffff end:70 command:72");

    // A new one ends the one before; so does another active window.
    CHECK(WinPopupMenu(frame, frame, menu, 10, 200, 0, flags));
    CHECK(WinPopupMenu(frame, frame, menu, 20, 200, 0, flags));
    CHECK_EQUAL(TestFrame::taken(), "init:70 select:ffff end:70 init:70");
    TestWindow other("o", WINDOW_DESKTOP, {0, 0, 50, 50});
    WinSetFocus(WINDOW_DESKTOP, other);
    CHECK_EQUAL(TestFrame::taken(), "select:ffff end:70");
    CHECK(!WinIsWindowVisible(menu));
    // The call fails for a window that is no menu.
    CHECK(!WinPopupMenu(frame, frame, other, 0, 0, 0, flags));

    // Nothing comes up without items, but the owner hears of the end.
    const WindowHandle empty = makeMenu(WINDOW_DESKTOP, frame, 0, 0x73);
    CHECK(WinPopupMenu(frame, frame, empty, 10, 200, 0, flags));
    CHECK(!WinIsWindowVisible(empty));
    CHECK(testRun());
    CHECK_EQUAL(TestFrame::taken(), "init:73 select:ffff end:73");
}

TEST("an exception in the owner leaves no menu half open")
{
    MenuFrame frame;
    struct Thrown
    {};
    frame.on([](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_INITMENU && p1 == FILE_MENU)
            throw Thrown();
        return false;
    });
    send(frame, WM_SYSCOMMAND, SC_SYSMENU);
    strokes({"Escape", "Escape"});
    TestFrame::taken();
    // strokes() would run the loop itself, and the exception would leave it outside of
    // CHECK_THROWS.
    testStroke("Alt+f");
    CHECK_THROWS(Thrown, testRun());
    // File has told of its beginning, so it also tells of its end, though the owner threw. The bar
    // stays open until the Escape.
    CHECK_EQUAL(TestFrame::taken(), "init:8005 select:10 init:10 select:ffff end:10");
    strokes({"Escape"});
    CHECK_EQUAL(TestFrame::taken(), "select:ffff end:8005");
    CHECK(!WinIsWindowVisible(frame.file));
}

TEST("there is one menu mode in the process: a menu of another thread ends this one")
{
    MenuFrame frame;
    frame.press(frame.bar, FILE_MENU);
    TestFrame::taken();
    std::string atOpening;
    std::atomic<bool> done = false;
    std::thread other([&] {
        // Each thread needs a message queue of its own before it can have windows.
        WinCreateMsgQueue(WinInitialize(0), 0);
        const WindowHandle owner = WinCreateWindow(WINDOW_DESKTOP, "Recorder", "", 0, 0, 0, 9, 9, 0,
                                                   WINDOW_TOP, 0, nullptr, nullptr);
        const WindowHandle menu = makeMenu(WINDOW_DESKTOP, owner, 0, 1);
        add(menu, text(2), "Two");
        CHECK(!WinPopupMenu(owner, owner, frame.file, 0, 0, 0, POPUP_KEYBOARD));
        CHECK(WinPopupMenu(owner, owner, menu, 0, 0, 0, POPUP_KEYBOARD));
        atOpening = TestFrame::taken();
        // The menu is a child of the desktop, but it goes with its owner.
        WinDestroyWindow(owner);
        CHECK(!WinIsWindow(0, menu));
        WinDestroyMsgQueue(QUEUE_CURRENT);
        done = true;
    });
    // The other thread ends menus that belong to this one, and their messages are handled here.
    // Waiting in join() alone would block both.
    while (!done)
        testRun();
    other.join();
    CHECK_EQUAL(atOpening, "select:ffff end:10 select:ffff end:8005");
}

TEST("a quick click closes the menus and still presses a button of another thread")
{
    MenuFrame frame;
    frame.press(frame.bar, FILE_MENU);
    std::atomic<int> rounds = 0;
    std::atomic<bool> done = false;
    std::string heard;
    std::thread other([&] {
        WinCreateMsgQueue(WinInitialize(0), 0);
        {
            const TestWindow button("b", WINDOW_DESKTOP, {600, 400, 100, 100});
            for (; !done; ++rounds)
                testRun();
            heard = Recorder::taken();
        }
        WinDestroyMsgQueue(QUEUE_CURRENT);
    });
    // One more round could be one that was already under way. With two, at least one whole run of
    // the other loop has begun after this call: from 5 it waits for 7.
    const auto waitForOther = [&] {
        for (const int last = rounds + 2; rounds < last;)
            std::this_thread::yield();
    };
    // The rounds only start once the button exists, so the click can't come too early for it.
    waitForOther();
    frame.on([&](uint32_t message, MessageWord, MessageWord) {
        // With the capture gone, the mouse no longer belongs to the menus, so the release has to
        // find its own way to the button.
        if (message == WM_MENUEND && !WinQueryCapture(WINDOW_DESKTOP)) {
            frame.on([](auto...) { return false; });
            testButton(1, false); // before the press has reached the other thread
            waitForOther();
        }
        return false;
    });
    testPointerTo(650, 450);
    testButton(1, true);
    testRun();
    waitForOther();
    done = true;
    other.join();
    // A missing "down" gives the greatest number and fails the comparison; a missing "up" is
    // caught by the second half.
    const size_t down = heard.find("b:down"), up = heard.find("b:up b:click");
    CHECK(down < up && up != std::string::npos);
}

TEST("a menu higher than the screen goes on in another column")
{
    MenuFrame frame;
    // These are 64 items, which together with Cut and Copy can't stand in one column of 600 pels.
    for (uint16_t id = 0x100; id < 0x140; ++id)
        add(frame.edit, text(id), "An item");
    frame.press(frame.bar, EDIT_MENU);
    WindowPosition place{};
    WinQueryWindowPos(frame.edit, &place);
    CHECK(place.y >= 0 && place.y + place.cy <= 600);
    frame.press(frame.edit, 0x13F);
    CHECK_EQUAL(TestFrame::taken(), "init:8005 select:20 init:20 select:13f select:13f "
                                    "select:ffff end:20 select:ffff end:8005 command:13f");

    // The arrow keys go from column to column before they leave the menu.
    strokes({"Alt+e", "Right", "Left", "Left"});
    const std::string log = TestFrame::taken();
    // Which item lies beside Cut depends on the height of the rows, so only the first digit of its
    // id is compared.
    CHECK(log.starts_with("init:8005 select:20 init:20 select:21 select:1"));
    CHECK(log.ends_with(" select:21 select:ffff end:20 select:10 init:10 select:11"));
    strokes({"Escape", "Escape"});
}

TEST("a menu with a text longer than the screen keeps its keys in sight")
{
    MenuFrame frame;
    add(frame.edit, text(0x100), (std::string(400, 'w') + "\tCtrl+W").c_str());
    frame.press(frame.bar, EDIT_MENU);
    WindowPosition place{};
    WinQueryWindowPos(frame.edit, &place);
    CHECK(place.x >= 0 && place.x + place.cx <= 800);
    const PelRect item = frame.placeOfItem(frame.edit, 0x100);
    // The key stands at the right end of the item, so it can be seen only if the item ends within
    // the menu, however long the text before it is.
    CHECK(item.right <= place.cx);
    strokes({"Escape", "Escape"});
}

TEST("the owner measures and draws its items, and says what is left to the menu")
{
    MenuFrame frame;
    std::vector<std::string> asked;
    frame.on([&](uint32_t message, MessageWord, MessageWord p2) {
        auto* item = reinterpret_cast<OwnerItem*>(p2);
        if (message == WM_MEASUREITEM) {
            // The rectangle is the answer to the question of size: 200 wide and 50 high, measured
            // from 0.
            item->rectangle.right = 200;
            item->rectangle.top = 50;
            return true;
        }
        if (message != WM_DRAWITEM)
            return false;
        // Equal attributes ask for the whole item. If they differ, only the highlight has changed,
        // and its bit tells which way.
        asked.push_back(item->attribute == item->oldAttribute ? "whole"
                        : item->attribute & MIA_HILITED       ? "on"
                                                              : "off");
        WinFillRect(item->space, &item->rectangle, 2); // red
        // With both at zero the owner says that it has shown the state itself. Otherwise the menu
        // would add its own highlight to the red.
        item->attribute = item->oldAttribute = 0;
        return true;
    });
    add(frame.edit, {.position = 0, .style = MIS_OWNERDRAW, .id = 0x80});
    frame.press(frame.bar, EDIT_MENU);
    PelRect place = frame.placeOfItem(frame.edit, 0x80);
    CHECK(place.top - place.bottom >= 50 && place.right - place.left >= 200);
    CHECK(TestFrame::taken().find("measure:8005") != std::string::npos);
    frame.moveTo(frame.edit, 0x80);
    frame.moveTo(frame.edit, COPY);
    CHECK(asked == (std::vector<std::string>{"whole", "on", "off"}));
    const PelPoint middle = middleOf(frame.edit, &place);
    CHECK_EQUAL(testPixel(middle.x, middle.y), 0xFF0000);
    strokes({"Escape", "Escape"});
}

TEST("an item that its owner draws anew when it is highlighted leaves all around it as it was")
{
    MenuFrame frame;
    frame.on([&](uint32_t message, MessageWord, MessageWord p2) {
        if (message != WM_DRAWITEM)
            return false;
        auto* item = reinterpret_cast<OwnerItem*>(p2);
        PelRect box = item->rectangle;
        // The right and top edges of a rectangle don't belong to it, so this paints one column and
        // one row too many.
        ++box.right, ++box.top;            // as boxes do
        WinFillRect(item->space, &box, 2); // red
        item->attribute = item->oldAttribute = 0;
        return true;
    });
    add(frame.edit, {.position = 0, .style = MIS_OWNERDRAW, .id = 0x80});
    frame.press(frame.bar, EDIT_MENU);
    PelRect place = frame.placeOfItem(frame.edit, 0x80);
    // A rectangle is two points, its lower left and upper right corner, and both are mapped to the
    // screen in one call.
    WinMapWindowPoints(frame.edit, WINDOW_DESKTOP, reinterpret_cast<PelPoint*>(&place), 2);
    // The row at "top" is the first one above the item, and the column at "right" the first one
    // beside it: just where the box is too large.
    const auto above = [&] { return testPixel(place.left + 10, place.top); };
    const auto beside = [&] { return testPixel(place.right, place.top - 5); };
    // The colours are read with the menu open but before the highlight, so the comparison shows
    // only what the new drawing changes.
    const int32_t wasAbove = above(), wasBeside = beside();
    frame.moveTo(frame.edit, 0x80);
    CHECK_EQUAL(testPixel(place.right - 1, place.top - 1), 0xFF0000);
    CHECK_EQUAL(above(), wasAbove);
    CHECK_EQUAL(beside(), wasBeside);
    strokes({"Escape", "Escape"});
}

TEST("disabled items lie on the ground that a program gives the menu")
{
    MenuFrame frame;
    const int32_t dark = 0x102030;
    // The colour is given to the bar and looked for in Edit, so it has to pass from a menu to its
    // submenus.
    WinSetPresParam(frame.bar, PP_MENU_BACKGROUND, sizeof dark, &dark);
    frame.press(frame.bar, EDIT_MENU);
    for (const uint16_t id : {CUT, COPY}) {
        PelRect place = frame.placeOfItem(frame.edit, id);
        WinMapWindowPoints(frame.edit, WINDOW_DESKTOP, reinterpret_cast<PelPoint*>(&place), 2);
        // Three pels from the upper right corner there is no text, only the ground. Copy is
        // enabled and serves as the comparison for the disabled Cut.
        CHECK_EQUAL(testPixel(place.right - 3, place.top - 3), dark);
    }
    strokes({"Escape", "Escape"});
}

TEST("the system menu holds what can be done to the frame")
{
    MenuFrame frame;
    const WindowHandle menu = frame.part(FID_SYSMENU);
    strokes({"F10", "Escape"});
    TestFrame::taken();
    const PelPoint title = middleOf(frame.part(FID_TITLEBAR));
    testPointerTo(title.x, title.y);
    for (const bool down : {true, false})
        testButton(3, down);
    CHECK(testRun());
    // The click with button 3 on the title becomes a system command first, and that opens the
    // system menu, 8002, with its submenu, 8007.
    CHECK_EQUAL(TestFrame::taken(), "syscommand:8007 init:8002 select:8007 init:8007");
    // The frame has its normal size, so there is nothing to restore.
    CHECK(send(menu, MM_QUERYITEMATTR, halves(SC_RESTORE, 1), MIA_DISABLED));
    CHECK(
        send(menu, MM_QUERYITEMATTR, halves(SC_HIDE, 1), MIA_DISABLED)); // it has no button for it
    // This letter maximizes the frame, which is then as wide as the screen. The choice is posted
    // as WM_SYSCOMMAND, again after both menus have ended.
    strokes({"x"});
    CHECK_EQUAL(TestFrame::taken(), "select:8003 select:8003 select:ffff end:8007 select:ffff "
                                    "end:8002 syscommand:8003");
    CHECK_EQUAL(frame.place().cx, 800);
    send(frame, WM_SYSCOMMAND, SC_WINDOWLIST);
    strokes({"Escape"});

    const PelPoint icon = middleOf(menu);
    testClick(icon.x, icon.y, 1);
    testButton(1, true);
    testButton(1, false);
    CHECK(testRun());
    CHECK(!WinIsWindow(0, frame)); // by a double click

    // This frame has only a title bar and a system menu. Without a button for it, minimizing is
    // disabled in the menu, too.
    TestFrame dialog({100, 100, 300, 200}, FCF_TITLEBAR | FCF_SYSMENU);
    dialog.show();
    send(dialog, WM_SYSCOMMAND, SC_SYSMENU);
    CHECK(send(dialog.part(FID_SYSMENU), MM_QUERYITEMATTR, halves(SC_MINIMIZE, 1), MIA_DISABLED));
    strokes({"Escape"});
}
