/*
 * Checks notebooks by messages, clicks and keys: the order of pages and tabs, the windows that
 * belong to pages, the colours, and what the owner is told. Book wraps the control and names pages
 * by their tab texts, so that the order of a whole notebook is one short string such as "AxBcdE".
 * Page ids come from insert and serve as references in later messages, while 0 means no page.
 * Tests that click on tabs set the tab sizes first, because their coordinates are worked out from
 * them.
 */
#include "platform/controls/notebook.h"
#include "tests/platform/controls/testcontrol.h"

constexpr PelRect PLACE{20, 20, 320, 220};
constexpr uint32_t TOP = BKS_MAJORTABTOP | BKS_BACKPAGESTR;

// A notebook 300 by 200 pels with helpers around its messages. It keeps no state of its own:
// order, top page and counts are asked from the control each time.
struct Book : TestControl
{
    explicit Book(WindowHandle owner, uint32_t style = TOP)
        : TestControl(owner, CLASS_NOTEBOOK, "", style, PLACE)
    {}
    // Answers with the id of the new page, or 0 if it was refused, in which case no tab text is
    // set and the caller can check the failure. The reference matters for BKA_NEXT and BKA_PREV,
    // which place the page beside it.
    uint32_t insert(uint16_t style, const char* tab = "", PageOrder order = BKA_LAST,
                    uint32_t reference = 0) const
    {
        const auto page =
            static_cast<uint32_t>(send(*this, BKM_INSERTPAGE, reference, halves(style, order)));
        if (page)
            CHECK(send(*this, BKM_SETTABTEXT, page, address(tab)));
        return page;
    }
    std::string tab(uint32_t page) const
    {
        // The "?" stays if nothing is written, so a page that cannot answer shows in the
        // comparison.
        char buffer[20] = "?";
        const BookText text{buffer, sizeof buffer};
        send(*this, BKM_QUERYTABTEXT, page, address(&text));
        return buffer;
    }
    std::string order() const
    {
        std::string all;
        // Walks from the first page to the next until the answer is 0, which is what the control
        // says behind the last page.
        for (MessageWord page = send(*this, BKM_QUERYPAGEID, 0, BKA_FIRST); page;
             page = send(*this, BKM_QUERYPAGEID, page, BKA_NEXT))
            all += tab(static_cast<uint32_t>(page));
        return all;
    }
    std::string top() const
    {
        return tab(static_cast<uint32_t>(send(*this, BKM_QUERYPAGEID, 0, BKA_TOP)));
    }
    MessageWord count(uint32_t page, uint32_t upTo) const
    {
        return send(*this, BKM_QUERYPAGECOUNT, page, upTo);
    }
};

// A small window, visible from the start, so that the notebook itself has to hide it when its page
// is not on top, and with a size of its own that the notebook has to change.
static WindowHandle makePageWindow(WindowHandle parent)
{
    return WinCreateWindow(parent, className(CLASS_STATIC), "", WS_VISIBLE | 7, 0, 0, 30, 20,
                           parent, WINDOW_TOP, 5, nullptr, nullptr);
}

TEST("pages are inserted, walked, counted and removed by their places and tabs")
{
    ControlOwner owner;
    Book book(owner);
    CHECK_EQUAL(book.count(0, BKA_END), 0);
    // Deleting everything from an empty notebook is a success, not an error.
    CHECK(send(book, BKM_DELETEPAGE, 0, BKA_ALL));
    const uint32_t b = book.insert(BKA_MAJOR, "B");
    const uint32_t a = book.insert(BKA_MAJOR, "A", BKA_FIRST);
    // A and B are there by now; c goes behind B and x before it, which gives A x B c. The last two
    // pages go to the end.
    const uint32_t c = book.insert(BKA_MINOR, "c", BKA_NEXT, b);
    const uint32_t x = book.insert(0, "x", BKA_PREV, b);
    book.insert(0, "d");
    book.insert(BKA_MAJOR, "E");
    CHECK_EQUAL(book.order(), "AxBcdE");
    CHECK_EQUAL(book.insert(0, "", BKA_NEXT, 999), 0);
    // An id that does not exist answers -1, while 0 says that there is no page in that direction.
    CHECK_EQUAL(send(book, BKM_QUERYPAGEID, 999, BKA_NEXT), signedWord(-1));
    CHECK_EQUAL(send(book, BKM_QUERYPAGEID, a, BKA_PREV), 0);
    CHECK_EQUAL(send(book, BKM_QUERYPAGEID, b, BKA_PREV), x);

    CHECK_EQUAL(book.count(0, BKA_END), 6);
    // Counting starts with the page given and stops before the next one of the kind named: from B
    // to the end B c d E, to the next major tab B c d, to the next minor tab B alone.
    CHECK_EQUAL(book.count(b, BKA_END), 4);
    CHECK_EQUAL(book.count(b, BKA_MAJOR), 3);
    CHECK_EQUAL(book.count(b, BKA_MINOR), 1);
    CHECK_EQUAL(book.count(999, BKA_MAJOR), signedWord(-1));

    CHECK(send(book, BKM_DELETEPAGE, c, BKA_SINGLE));
    CHECK_EQUAL(book.order(), "AxBdE");
    // BKA_TAB takes B with what stands under its tab, here d. The x before B belongs to A and
    // stays.
    CHECK(send(book, BKM_DELETEPAGE, b, BKA_TAB));
    CHECK_EQUAL(book.order(), "AxE");
    CHECK(!send(book, BKM_DELETEPAGE, b, BKA_SINGLE));
    CHECK(send(book, BKM_DELETEPAGE, 0, BKA_ALL));
    CHECK_EQUAL(book.order(), "");
}

TEST("only the top page's window shows, as large as the page when the notebook sizes it")
{
    ControlOwner owner;
    Book book(owner);
    std::string turned;
    // Notes the turns as "before>now", with the tab texts in place of ids.
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message != WM_CONTROL || highHalf(p1) != BKN_PAGESELECTED)
            return false;
        const auto& selection = *reinterpret_cast<const PageSelection*>(p2);
        turned += book.tab(selection.before) + ">" + book.tab(selection.now) + " ";
        return true;
    };
    const uint32_t a = book.insert(BKA_MAJOR | BKA_AUTOPAGESIZE, "A");
    const uint32_t b = book.insert(BKA_MAJOR | BKA_AUTOPAGESIZE, "B");
    const WindowHandle one = makePageWindow(book), two = makePageWindow(book);
    CHECK(send(book, BKM_SETPAGEWINDOWHWND, a, one));
    CHECK(send(book, BKM_SETPAGEWINDOWHWND, b, two));
    // A handle that is no window is refused, and the page keeps the window it had.
    CHECK(!send(book, BKM_SETPAGEWINDOWHWND, b, 0x1234567));
    // The notebook puts a window of its own between itself and the page's window, so the
    // grandparent is the notebook.
    CHECK_EQUAL(WinQueryWindow(WinQueryWindow(one, QW_PARENT), QW_PARENT), book);
    CHECK(WinIsWindowVisible(one) && !WinIsWindowVisible(two));
    // A program may show the window of a hidden page at any time; it must be hidden again at once
    // and must not cover the top page.
    WinShowWindow(two, true); // as containers do when they are refreshed
    CHECK(WinIsWindowVisible(one) && !WinIsWindowVisible(two));

    // Also when the program sizes the window after that.
    WinSetWindowPos(one, 0, 0, 0, 30, 20, POS_SIZE);
    CHECK(testRun());
    PelRect page{0, 0, 300, 200}, size{};
    // With 1 the rectangle of a notebook becomes that of its page, with 0 the other way round. The
    // way there and back has to end at the 300 by 200 it began with.
    CHECK(send(book, BKM_CALCPAGERECT, address(&page), 1));
    WinQueryWindowRect(one, &size);
    CHECK(size.right == page.right - page.left && size.top == page.top - page.bottom);
    CHECK(send(book, BKM_CALCPAGERECT, address(&page), 0));
    CHECK((page == PelRect{0, 0, 300, 200}));

    CHECK(send(book, BKM_TURNTOPAGE, b));
    // Turning to the page that is already on top succeeds but is not reported, and neither was the
    // insertion of the first page: the log below holds two turns.
    CHECK(send(book, BKM_TURNTOPAGE, b));
    CHECK(!WinIsWindowVisible(one) && WinIsWindowVisible(two));
    CHECK(send(book, BKM_TURNTOPAGE, a));
    CHECK_EQUAL(turned, "A>B B>A ");

    // A deleted page's window is the program's.
    send(book, BKM_DELETEPAGE, a, BKA_SINGLE);
    CHECK_EQUAL(book.top(), "B");
    CHECK(WinIsWindow(0, one) && !WinIsWindowVisible(one) && WinIsWindowVisible(two));
}

TEST("a window that several pages share shows while one of them is on top")
{
    ControlOwner owner;
    Book book(owner);
    const WindowHandle shared = makePageWindow(book), other = makePageWindow(book);
    uint32_t pages[4];
    for (uint32_t& page : pages) {
        page = book.insert(BKA_MAJOR | BKA_AUTOPAGESIZE);
        CHECK(send(book, BKM_SETPAGEWINDOWHWND, page, shared));
        CHECK(WinIsWindowVisible(shared));
    }
    // The last page is not on top, so its new window stays hidden and the shared one is left
    // alone.
    CHECK(send(book, BKM_SETPAGEWINDOWHWND, pages[3], other));
    CHECK(WinIsWindowVisible(shared) && !WinIsWindowVisible(other));
    // Taking away a page must not hide a window that another page still needs: first a page behind
    // the top goes, then the top page itself, whose successor has the same window.
    for (const uint32_t page : {pages[2], pages[0]}) { // behind the top, and the top
        CHECK(send(book, BKM_DELETEPAGE, page, BKA_SINGLE));
        CHECK(WinIsWindowVisible(shared));
    }
    CHECK(send(book, BKM_TURNTOPAGE, pages[3]));
    CHECK(!WinIsWindowVisible(shared) && WinIsWindowVisible(other));
    // A 0 takes the window off its page, and though the page is still on top, the window must be
    // hidden.
    CHECK(send(book, BKM_SETPAGEWINDOWHWND, pages[3], 0));
    CHECK(!WinIsWindowVisible(other));
}

TEST("tabs are on every side; a click or a key turns to their page")
{
    // The points suit tabs 50 wide and 30 high in a notebook of 300 by 200. In a row the second
    // tab begins behind the first 50 pels, so x is 80; in a column it begins 30 below the upper
    // edge, so y is 155.
    const struct
    {
        uint32_t style;
        PelPoint second; // tab
    } cases[] = {{TOP, {80, 185}},
                 {BKS_MAJORTABBOTTOM | BKS_BACKPAGESBR, {80, 15}},
                 {BKS_MAJORTABLEFT | BKS_BACKPAGESBL, {20, 155}},
                 {BKS_MAJORTABRIGHT | BKS_BACKPAGESBR, {280, 155}}};
    for (const auto& c : cases) {
        ControlOwner owner;
        Book book(owner, c.style);
        CHECK(send(book, BKM_SETDIMENSIONS, halves(50, 30), BKA_MAJORTAB));
        for (const char* tab : {"~One", "~Two", "T~hree"})
            book.insert(BKA_MAJOR, tab);
        clickOn(book, c.second);
        CHECK_EQUAL(book.top(), "~Two");
        stroke("Right");
        CHECK_EQUAL(book.top(), "T~hree");
        // The ~ marks the letter that leads to a tab. It counts with Alt; with Ctrl it does
        // nothing.
        stroke("Ctrl+o");
        CHECK_EQUAL(book.top(), "T~hree");
        stroke("Alt+o");
        CHECK_EQUAL(book.top(), "~One");
        stroke("Ctrl+Next");
        CHECK_EQUAL(book.top(), "~Two");
    }
}

TEST("whoever turns to another major tab sees the minor tabs under it from the first on")
{
    ControlOwner owner;
    Book book(owner);
    for (const NotebookPart kind : {BKA_MAJORTAB, BKA_MINORTAB})
        CHECK(send(book, BKM_SETDIMENSIONS, halves(50, 30), kind));
    uint32_t major = 0, minor = 0;
    for (const char* section : {"A", "B"}) {
        major = book.insert(BKA_MAJOR, section);
        for (char day = '1'; day <= '9'; ++day) {
            const uint32_t page = book.insert(BKA_MINOR, (section + std::string(1, day)).c_str());
            // Overwritten nine times, so that the last minor page under A remains: the one for
            // which the row of minor tabs has to be scrolled.
            if (*section == 'A')
                minor = page;
        }
    }
    // The first place in the row of minor tabs: the major tabs take the 30 pels from 200 down to
    // 170, and the minor ones follow below.
    const PelPoint firstMinor{30, 155};
    CHECK(send(book, BKM_TURNTOPAGE, minor, 0));
    clickOn(book, firstMinor);
    // With the last minor tab in sight the row has moved on, so some later tab is in the first
    // place. This makes sure that the next check has something to undo.
    CHECK(book.top() != "A1");
    CHECK(send(book, BKM_TURNTOPAGE, major, 0));
    clickOn(book, firstMinor);
    CHECK_EQUAL(book.top(), "B1");
}

TEST("the names on tabs at the side are whole in large letters, too")
{
    ControlOwner owner;
    Book book(owner, BKS_MAJORTABRIGHT | BKS_BACKPAGESBR);
    book.insert(BKA_MAJOR, "Network and Internet");
    const auto tabWidth = [&](const char* font) {
        // The size is taken from "10.Helv" for both fonts, which works as long as the names have
        // the same length.
        WinSetPresParam(book, PP_FONT, sizeof "10.Helv", font);
        PelRect page{0, 0, 1000, 1000};
        CHECK(send(book, BKM_CALCPAGERECT, address(&page), 1));
        // The tabs are at the right, so what the page leaves free on that side of a notebook 1000
        // wide is the room for them. With letters three times as large it has to be more than
        // twice as wide.
        return 1000 - page.right;
    };
    CHECK(tabWidth("30.Helv") > 2 * tabWidth("10.Helv"));
}

TEST("the tabs are read also where the letters around the notebook are light")
{
    ControlOwner owner;
    for (const int32_t text : {0xF0F0F0, 0xF0F000, 0}) {
        // The colour is set at the owner before the notebook is made, so the notebook gets it from
        // there and not by a setting of its own.
        WinSetPresParam(owner, PP_FOREGROUND, sizeof text, &text);
        Book book(owner);
        CHECK(send(book, BKM_SETDIMENSIONS, halves(50, 30), BKA_MAJORTAB));
        book.insert(BKA_MAJOR, "HHH");
        CHECK(testRun());
        // A strip inside the first tab, which covers x 0 to 50 and y 170 to 200 or nearly so.
        // Letters as light as their ground would leave hardly any contrast in it.
        CHECK(contrastIn(book, {15, 178, 45, 192}) > 100);
    }
}

TEST("the status line of a page is read on every ground that pages have")
{
    ControlOwner owner;
    const int32_t light = 0xF0F0F0;
    WinSetPresParam(owner, PP_FOREGROUND, sizeof light, &light);
    Book book(owner);
    const uint32_t page = book.insert(BKA_STATUSTEXTON);
    CHECK(send(book, BKM_SETSTATUSLINETEXT, page, address("HHH")));
    // The owner's letters are light, which would vanish on the white page but not on the dark one,
    // so one fixed colour cannot satisfy both.
    for (const int32_t ground : {0xFFFFFF, 0x202428}) {
        CHECK(send(book, BKM_SETNOTEBOOKCOLORS, ground, BKA_BACKGROUNDPAGECOLOR));
        CHECK(testRun());
        CHECK(contrastIn(book, {10, 8, 40, 22}) > 100);
    }
}

TEST("Alt and a tab's letter turn to its page also from a control beside the notebook")
{
    const ControlOwner screen;
    const FrameCreation parts{};
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", WS_VISIBLE, 0, 0, 400, 300, 0,
                        WINDOW_TOP, 0, &parts, nullptr);
    // Has the same letter t as the second tab, to see which of the two gets Alt+t.
    TestControl button(frame, CLASS_BUTTON, "~Two", WS_TABSTOP, {330, 20, 390, 50}, 8);
    Book book(frame);
    for (const char* tab : {"~One", "~Two", "T~hree"})
        book.insert(BKA_MAJOR, tab);
    const auto topAfter = [&](const char* keys) {
        WinSetFocus(WINDOW_DESKTOP, button);
        stroke(keys);
        return book.top();
    };
    CHECK_EQUAL(topAfter("h"), "~One");
    // The control that has the focus comes first: the notebook does not turn and the focus stays.
    // The h before it did nothing because Alt was not held.
    CHECK_EQUAL(topAfter("Alt+t"), "~One"); // the button's
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), button);
    CHECK_EQUAL(topAfter("Alt+h"), "T~hree");
    // No control but the notebook answers to h, so it turns its page and takes the focus as well.
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), book);
    WinEnableWindow(book, false);
    CHECK_EQUAL(topAfter("Alt+o"), "T~hree");
    WinDestroyWindow(frame);
}

TEST("a letter leads to the tab that shows, not to one under another major tab")
{
    ControlOwner owner;
    Book book(owner);
    // The letter behind the ~ decides: both names with S become minor tabs, "~Size" under "~Paper"
    // and "~Shade" under "~Ink".
    for (const char* tab : {"~Paper", "~Size", "~Ink", "~Shade"})
        book.insert(tab[1] == 'S' ? BKA_MINOR : BKA_MAJOR, tab);
    WinSetFocus(WINDOW_DESKTOP, book);
    stroke("Alt+i");
    // Alt+i has brought "~Ink" to the top. "~Size" comes first in the order of pages but its tab
    // is not in sight now, so the letter has to pass over it.
    stroke("Alt+s");
    CHECK_EQUAL(book.top(), "~Shade");
}

TEST("commands from the pages go up to the owner, once")
{
    ControlOwner owner;
    Book book(owner);
    ControlLog::taken();
    send(book, WM_COMMAND, 9, SOURCE_PUSHBUTTON);
    CHECK_EQUAL(ControlLog::taken(), "command9");

    // A frame hands its client every command again.
    const FrameCreation parts{};
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", WS_VISIBLE, 0, 0, 300, 200, 0,
                        WINDOW_TOP, 0, &parts, nullptr);
    // Static because the window procedure below is a lambda without captures, as a plain function
    // pointer requires. The count is therefore set to 0 by hand.
    static int received;
    static WindowProcedure frameClass;
    received = 0;
    // The answer is the procedure the frame had before, to which all other messages are passed on.
    frameClass = WinSubclassWindow(
        frame, [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) {
            if (message != WM_COMMAND)
                return frameClass(window, message, p1, p2);
            ++received;
            // Hands the command back to the notebook, marked by the bit 0x8000. If the notebook
            // sent it up once more, the two would pass it to each other without end; the count has
            // to stay at 1.
            return WinSendMsg(WinWindowFromID(window, FID_CLIENT), message, p1, p2 | 0x8000);
        });
    const WindowHandle client =
        WinCreateWindow(frame, className(CLASS_NOTEBOOK), "", WS_VISIBLE, 0, 0, 0, 0, frame,
                        WINDOW_TOP, FID_CLIENT, nullptr, nullptr);
    send(client, WM_COMMAND, 9, SOURCE_PUSHBUTTON);
    CHECK_EQUAL(received, 1);
    WinDestroyWindow(frame);
}

TEST("what belongs to a page is kept and told when it goes")
{
    ControlOwner owner;
    Book book(owner);
    const uint32_t page = book.insert(BKA_STATUSTEXTON | BKA_MAJOR, "tab");
    // Wider than 32 bits, so that page data cut short would be noticed.
    const MessageWord data = 0x123456789A;
    CHECK(send(book, BKM_SETPAGEDATA, page, data));
    CHECK_EQUAL(send(book, BKM_QUERYPAGEDATA, page), data);
    CHECK(send(book, BKM_SETSTATUSLINETEXT, page, address("Page 1")));
    char buffer[5];
    const BookText text{buffer, sizeof buffer};
    // Five bytes hold four letters and the terminator; the answer counts the letters.
    CHECK_EQUAL(send(book, BKM_QUERYSTATUSLINETEXT, page, address(&text)), 4);
    CHECK_EQUAL(buffer, "Page");
    CHECK_EQUAL(send(book, BKM_QUERYPAGESTYLE, page), BKA_STATUSTEXTON | BKA_MAJOR);
    for (uint32_t message : {BKM_QUERYTABTEXT, BKM_QUERYTABBITMAP, BKM_QUERYPAGEWINDOWHWND})
        CHECK_EQUAL(send(book, message, 999, address(&text)), signedWord(-1));
    // With an unknown page, or no valid part or rectangle, these messages answer false, while the
    // queries above answer -1.
    for (uint32_t message : {BKM_SETTABTEXT, BKM_SETPAGEDATA, BKM_TURNTOPAGE, BKM_SETDIMENSIONS,
                             BKM_SETNOTEBOOKCOLORS, BKM_CALCPAGERECT, BKM_SETPAGEWINDOWHWND})
        CHECK(!send(book, message, message == BKM_CALCPAGERECT ? 0 : 999, 0));

    MessageWord told = 0;
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CONTROL && highHalf(p1) == BKN_PAGEDELETED) {
            told = reinterpret_cast<const DeletedPage*>(p2)->data;
            // The notebook is destroyed while it is still deleting its pages, so it must not touch
            // itself after this report. The page's data is read before that, as the record belongs
            // to the report.
            WinDestroyWindow(book);
        }
        return false;
    };
    send(book, BKM_DELETEPAGE, 0, BKA_ALL);
    CHECK_EQUAL(told, data);
}
