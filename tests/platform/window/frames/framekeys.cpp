/*
 * Tests how a frame turns keys into moves of the focus, clicks on its items and commands. The
 * items are windows whose answers to a frame's questions are set by each test, so no real buttons
 * are needed for the rules of tabs, groups, mnemonics and the default button. One window procedure
 * serves all of them and finds the object for a window in a shared list; there it counts clicks
 * and notes the emphasis. A test builds its items in the order in which the keys should find them,
 * shows the frame, and compares the focus after each stroke.
 */
#include "platform/window/dialogs.h"
#include "tests/platform/window/testframe.h"
#include <vector>

// A control as frames see it.
class Item : public TestWindow
{
public:
    Item(const char* name, const TestFrame& frame, uint32_t code = 0, char mnemonic = 0,
         uint32_t style = WS_TABSTOP)
        : TestWindow(name, frame, {}, WS_VISIBLE | style, frame), code(code), mnemonic(mnemonic)
    {
        // At the bottom of the stacking order, a new item comes after those made before it. So the
        // order of construction is the order that the tab key and the arrows follow.
        WinSetWindowPos(*this, WINDOW_BOTTOM, 0, 0, 20, 20, POS_ORDER | POS_SIZE);
        // Listed before the procedure is put in place, so that the first message that reaches it
        // finds its item.
        items().push_back(this);
        before = WinSubclassWindow(*this, procedure);
    }
    // From here on the procedure no longer finds the item, and later messages to the window go
    // straight to the procedure before it.
    ~Item() { std::erase(items(), this); }

    int clicks = 0;
    bool hasEmphasis() const { return code == DLGC_DEFAULT; }

private:
    static std::vector<Item*>& items()
    {
        static std::vector<Item*> all;
        return all;
    }
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
    {
        for (Item* item : items())
            if (*item == window)
                switch (message) {
                case WM_QUERYDLGCODE:
                    return item->code;
                case WM_MATCHMNEMONIC:
                    // Compared exactly, so case matters here. An item with mnemonic 0 matches no
                    // key.
                    return item->mnemonic && p1 == static_cast<MessageWord>(item->mnemonic);
                case BM_CLICK:
                    ++item->clicks;
                    return 0;
                case BM_SETDEFAULT:
                    // The frame moves the emphasis by this message, and hasEmphasis() reads it
                    // back from the code. An item that gets it becomes a kind of push button,
                    // whatever code it had.
                    item->code = p1 ? DLGC_DEFAULT : DLGC_PUSHBUTTON;
                    return 0;
                }
        return before(window, message, p1, p2);
    }

    // Shared by all items and set anew by each. This works because they all start as a TestWindow
    // and so have the same procedure before.
    static inline WindowProcedure before;
    uint32_t code;
    const char mnemonic;
};

// The stroke takes effect when the queue is run, so the focus is read after that.
static WindowHandle focusAfter(const char* stroke)
{
    testStroke(stroke);
    CHECK(testRun());
    return WinQueryFocus(WINDOW_DESKTOP);
}

TEST("tab leads through the items, round and past disabled ones")
{
    TestFrame frame;
    Item one("1", frame), two("2", frame), three("3", frame);
    frame.show();
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), one);
    WinEnableWindow(two, false);
    CHECK_EQUAL(focusAfter("Tab"), three);
    CHECK_EQUAL(focusAfter("Tab"), one);
    CHECK_EQUAL(focusAfter("Shift+Tab"), three);
}

TEST("a client alone is told of the focus again and starts over, if the tab key stops there")
{
    TestFrame frame;
    Item client("c", frame);
    WinSetWindowUShort(client, QWS_ID, FID_CLIENT);
    TestWindow inner("i", client, {0, 0, 10, 10});
    frame.show();
    WinSetFocus(WINDOW_DESKTOP, inner);
    CHECK_EQUAL(focusAfter("Tab"), client);
    WinSetFocus(WINDOW_DESKTOP, inner);
    // The client is the one tab stop of the frame. Disabled, it can't be reached, and the focus
    // stays where it is.
    WinEnableWindow(client, false);
    CHECK_EQUAL(focusAfter("Tab"), inner);
    // Replaces the whole style and so takes away WS_TABSTOP, with the same result.
    WinSetWindowULong(client, QWL_STYLE, WS_VISIBLE);
    CHECK_EQUAL(focusAfter("Tab"), inner);
}

TEST("the tab key leads back to a control that is the client, also when it is no tab stop")
{
    TestFrame frame;
    Item above("a", frame);
    // Made between the two items and put at the bottom at that time, so it lies between them in
    // the order. Its style has no WS_TABSTOP, yet Tab returns to it after below and above.
    const WindowHandle client =
        WinCreateWindow(frame, className(CLASS_LISTBOX), "", WS_VISIBLE, 0, 0, 20, 20, frame,
                        WINDOW_BOTTOM, FID_CLIENT, nullptr, nullptr);
    Item below("b", frame);
    frame.show();
    WinSetFocus(WINDOW_DESKTOP, client);
    for (const WindowHandle next : std::initializer_list<WindowHandle>{below, above, client})
        CHECK_EQUAL(focusAfter("Tab"), next);
    for (const WindowHandle next : std::initializer_list<WindowHandle>{above, below, client})
        CHECK_EQUAL(focusAfter("Shift+Tab"), next);
}

TEST("arrows move in the group and click radio buttons")
{
    TestFrame frame;
    // The first group reaches from one to two, as WS_GROUP on other begins the next. The static
    // text between the radio buttons is passed over, and from two the arrow goes round to one.
    Item one("1", frame, DLGC_RADIOBUTTON, 0, WS_TABSTOP | WS_GROUP),
        text("t", frame, DLGC_STATIC, 0, 0), two("2", frame, DLGC_RADIOBUTTON, 0, 0),
        other("o", frame, 0, 0, WS_TABSTOP | WS_GROUP);
    frame.show();
    WinSetFocus(WINDOW_DESKTOP, one);
    CHECK_EQUAL(focusAfter("Down"), two);
    CHECK_EQUAL(two.clicks, 1);
    CHECK_EQUAL(focusAfter("Down"), one);
    CHECK_EQUAL(focusAfter("Up"), two);
    WinSetFocus(WINDOW_DESKTOP, other);
    // The group has no other item, so the focus stays.
    CHECK_EQUAL(focusAfter("Down"), other);
}

TEST("enter clicks the default button, which stands out until another has the focus")
{
    TestFrame frame;
    Item field("f", frame), ok("o", frame, DLGC_DEFAULT), cancel("c", frame, DLGC_PUSHBUTTON);
    frame.show();
    // The field has the focus and is no button, so Enter goes to the default button.
    focusAfter("Return");
    CHECK_EQUAL(ok.clicks, 1);
    WinSetFocus(WINDOW_DESKTOP, ok);
    CHECK_EQUAL(focusAfter("Tab"), cancel);
    CHECK(cancel.hasEmphasis() && !ok.hasEmphasis());
    CHECK_EQUAL(focusAfter("Tab"), field);
    CHECK(!cancel.hasEmphasis() && ok.hasEmphasis());

    // By the mouse or the program, too, and while the user is elsewhere.
    WinSetFocus(WINDOW_DESKTOP, cancel);
    CHECK_EQUAL(focusAfter("Return"), cancel);
    CHECK_EQUAL(cancel.clicks, 1);
    TestWindow other("other", WINDOW_DESKTOP, {0, 0, 10, 10});
    // The frame loses the focus to another window while cancel has the emphasis, which must then
    // return to ok.
    WinSetFocus(WINDOW_DESKTOP, other);
    CHECK(!cancel.hasEmphasis() && ok.hasEmphasis());
}

TEST("a mnemonic clicks its item, or leads to the one after its text")
{
    TestFrame frame;
    // The static text can't take the focus, so its mnemonic n leads to the field, the item after
    // it. The button's own mnemonic a both moves the focus to it and clicks it.
    Item text("t", frame, DLGC_STATIC, 'n', 0), field("f", frame),
        apply("a", frame, DLGC_PUSHBUTTON, 'a');
    frame.show();
    WinSetFocus(WINDOW_DESKTOP, apply);
    CHECK_EQUAL(focusAfter("Alt+n"), field);
    CHECK_EQUAL(focusAfter("Alt+a"), apply);
    CHECK_EQUAL(apply.clicks, 1);
    // A plain letter that is no item's mnemonic changes nothing.
    CHECK_EQUAL(focusAfter("x"), apply);
}

TEST("Esc gives a dialog frame the command 2, and no other frame")
{
    TestFrame frame;
    // Names the messages that are to be recorded. The table is static and outlasts this frame, so
    // it is cleared at the end for the tests that follow.
    TestFrame::texts = {{WM_COMMAND, "command"}};
    frame.show();
    focusAfter("Escape");
    CHECK_EQUAL(TestFrame::taken(), "");
    // The flag alone makes this frame a dialog; the same key without it left the record empty.
    WinSetWindowUShort(frame, QWS_FLAGS, FF_DIALOGBOX);
    focusAfter("Escape");
    CHECK_EQUAL(TestFrame::taken(), "command:2");
    CHECK(!WinIsWindowVisible(frame)); // dismissed
    TestFrame::texts.clear();
}
