/*
 * Tests a notebook control: its pages and cursors, the way of the keyboard through pages and tabs,
 * what handlers hear when a page turns, and how it looks. Plain tests put a notebook into a bare
 * window. Form builds a notebook between two buttons and turns a series of keystrokes into a
 * string that names where the focus went, so one comparison covers a whole walk. ShownBook reads
 * the notebook's pels from the screen, to show that a setting changes the picture. Steps within a
 * test build on each other: the focus and the current page carry over from one check to the next.
 */
#include "check.h"
#include "icnrctl.hpp"
#include "icnrehdr.hpp"
#include "icnrobj.hpp"
#include "icombobx.hpp"
#include "iexcept.hpp"
#include "ilistbox.hpp"
#include "imle.hpp"
#include "inotebk.hpp"
#include "ipagehdr.hpp"
#include "ipushbut.hpp"
#include "isetcv.hpp"
#include "istattxt.hpp"
#include "ivport.hpp"
#include "tests/frame/testframe.h"
#include <algorithm>
#include <functional>
#include <string>

using Settings = INotebook::PageSettings;

static std::string tabsOf(const INotebook& book)
{
    std::string tabs;
    INotebook::Cursor cursor(book);
    // A page without a tab text adds just the space, which is why two spaces can stand together in
    // an expected string.
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
        tabs += std::string(book.pageSettings(cursor).tabText()) + " ";
    return tabs;
}

TEST("pages come and go, and cursors notice")
{
    TestWindow parent(nullptr, {0, 0, 500, 400});
    INotebook book(5, &parent, &parent, {0, 0, 400, 300});
    CHECK(book.isEmpty() && !INotebook::Cursor(book).setToFirst());
    const IPageHandle c = book.addLastPage(Settings("c", "third"));
    const IPageHandle a = book.addFirstPage(Settings("a"));
    const IPageHandle b = book.addPageAfter(Settings("b", nullptr, Settings::minorTab), a);
    // This page has no tab and goes between b and c, so the order is a, b, the page without a
    // name, c.
    book.addPageBefore(Settings().setUserData(7), c);
    CHECK_EQUAL(tabsOf(book), "a b  c ");
    // Counting from a, the next major tab is c, three pages on; b has a minor tab and the page
    // after it none.
    CHECK(book.totalPages() == 4 && book.pagesToMajorTab(a) == 3 && book.nextPage(a) == b);

    // Longer than 255 characters, so a text that was cut on the way would not compare equal.
    const std::string longText(300, 'x');
    book.setStatusText(c, longText.c_str()).setTabText(c, "C");
    const Settings settings = book.pageSettings(c);
    CHECK(settings.statusText() == longText.c_str() && settings.tabText() == "C");
    CHECK(settings.isMajorTab() && !settings.isMinorTab() && settings.isStatusTextOn());
    CHECK_EQUAL(book.pageSettings(book.previousPage(c)).userData(), 7);
    // Page a was added without a status line, so it has no place for the text.
    CHECK_THROWS(IInvalidRequest, book.setStatusText(a, "no line"));
    CHECK_THROWS(IAccessError, book.setTabText(99, "no page"));

    INotebook::Cursor cursor(book);
    // The cursor ends on the page without a tab, which the next step removes.
    CHECK(cursor.last() == c && cursor.previous() != c && cursor.isValid());
    // The section is b and the page without a tab behind it; it ends before the major tab c.
    book.removeTabSection(b);
    CHECK(!cursor.isValid() && !cursor.current());
    CHECK_EQUAL(tabsOf(book), "a C ");
    CHECK_THROWS(IInvalidParameter, book.removeTabSection(b));
    CHECK(book.removeAllPages().isEmpty());
}

TEST("a page shows its window when the user chooses the tab, and handlers hear of it")
{
    TestWindow parent(nullptr, {0, 0, 500, 400});
    struct : IPageHandler
    {
        Boolean select(IPageSelectEvent& event) override
        {
            ++selections;
            page = event.pageHandle();
            before = event.previousPageHandle();
            return event.notebook() != nullptr;
        }
        Boolean deleted(IPageRemoveEvent& event) override
        {
            gone = event.pageWindow();
            return true;
        }
        Boolean help(IPageHelpEvent& event) override
        {
            helped = event.pageHandle();
            return event.notebook() && !event.helpWindow();
        }
        int selections = 0;
        IPageHandle page, before, helped;
        IWindow* gone = nullptr;
    } handler;
    INotebook book(5, &parent, &parent, {0, 0, 400, 300});
    IStaticText one(6, &book, nullptr), two(7, &book, nullptr);
    const Settings::Attribute sized = Settings::autoPageSize;
    const IPageHandle first = book.addLastPage(Settings("One", nullptr, sized), &one);
    const IPageHandle second = book.addLastPage(Settings("Two", nullptr, sized), &two);
    // The page windows were created without an owner; adding them to a page makes the notebook
    // their owner.
    CHECK(book.window(second) == &two && two.owner() == &book);
    // Attached after the pages were added, so the count of selections starts with the turn below.
    handler.handleEventsFor(&parent);
    book.turnToPage(second);
    testRun();
    CHECK(handler.page == second && handler.before == first && book.topPage() == second);
    CHECK(two.isShowing() && !one.isShowing() && two.size() == book.pageSize());
    book.setFocus();
    testStroke("Left");
    testStroke("Up");
    testRun();
    // The two keys together turn just one page: the count goes from 1 to 2.
    CHECK(book.topPage() == first && handler.selections == 2);
    book.sendEvent(WM_HELP);
    CHECK(handler.helped == first);
    book.removePage(second);
    CHECK(handler.gone == &two);
    // The parent is destroyed after the handler, so it has to let go of it first.
    handler.stopHandlingEventsFor(&parent);

    const ISize wanted = book.minimumSize();
    CHECK(wanted.width() >= 50 && wanted.height() >= 30);
}

TEST("a frame that was given no size comes up large enough for the page that it shows first")
{
    IFrameWindow frame("Form", 1);
    INotebook book(2, &frame, &frame);
    ISetCanvas page(3, &book, &book);
    // Nearly as wide as the desktop, so a frame of some usual size would be too small for the
    // page.
    const ISize needed(IWindow::desktopWindow()->size().width() - 100, 20);
    page.setMinimumSize(needed);
    book.addLastPage(Settings("Page", nullptr, Settings::autoPageSize), &page);
    frame.setClient(&book).show();
    CHECK_EQUAL(page.size().width(), needed.width());
}

namespace {
// [before 1] [a notebook 2] [after 3]; its pages are [11] [12], [21] and a text alone.
struct Form
{
    Form()
    {
        // The tilde marks the letter that works with Alt: Alt+b, Alt+o and Alt+t go to the buttons
        // 1, 11 and 12.
        before.setText("~Before");
        one.setText("~One");
        two.setText("~Two");
        for (ICanvas* page : {&first, &second, &third})
            book.addLastPage(Settings("Page", nullptr, Settings::autoPageSize), page);
        frame.setClient(&client);
        frame.show();
        before.setFocus();
        CHECK(testRun());
    }
    // Where the focus goes.
    std::string after(std::initializer_list<const char*> strokes)
    {
        std::string way;
        for (const char* stroke : strokes) {
            testStroke(stroke);
            CHECK(testRun());
            const IWindow* focus = IWindow::windowWithHandle(WinQueryFocus(WINDOW_DESKTOP));
            // Gives "tabs" if the notebook itself has the focus, else the number of the control,
            // or "none" if no window object belongs to the focus.
            way += (focus == &book ? "tabs" : focus ? std::to_string(focus->id()) : "none") + " ";
        }
        return way;
    }

    // Each button is a group of its own, so Tab stops at each of them.
    static constexpr IPushButton::Style style =
        IPushButton::classDefaultStyle | IControl::tabStop | IControl::group;
    // Parents are declared before their children, as each member is built with a pointer to one
    // above it.
    TestFrame frame;
    ISetCanvas client{100, &frame, &frame};
    IPushButton before{1, &client, &client, {}, style};
    INotebook book{2, &client, &client, {}, INotebook::classDefaultStyle | IControl::tabStop};
    IPushButton behind{3, &client, &client, {}, style};
    ISetCanvas first{10, &book, &book}, second{20, &book, &book}, third{30, &book, &book};
    IPushButton one{11, &first, &first, {}, style}, two{12, &first, &first, {}, style};
    IPushButton three{21, &second, &second, {}, style};
    IStaticText text{31, &third, &third};
};
}

CHILD(hasTabsOnFineScreen)
{
    TestFrame frame;
    INotebook book(5, &frame, &frame, {0, 0, 400, 300});
    book.addLastPage(Settings("a"));
    // The exit code is the result: 0 if tabs and page buttons take more than 100 pels of the
    // width.
    return book.size().width() - book.pageSize().width() > 100 ? 0 : 1;
}
TEST("tabs and page buttons grow with the scale of the screen")
{
    // The scale is set in the environment of a child process and leaves the process of the other
    // tests alone. The null ends the list.
    const char* variables[] = {"ORVIK_SCALE=200", nullptr};
    CHECK_EQUAL(check::run(hasTabsOnFineScreen, "", variables).exitCode, 0);
}

TEST("the keyboard leads into a page and out again, and stays in the notebook as pages turn")
{
    Form form;
    const char *on = "Tab", *back = "Shift+Tab", *next = "Ctrl+Next", *previous = "Ctrl+Prior";
    // Starts on button 1, and the fifth Tab closes the circle there. The line below walks the same
    // circle backwards.
    CHECK_EQUAL(form.after({on, on, on, on, on}), "tabs 11 12 3 1 ");
    CHECK_EQUAL(form.after({back, back, back, back, back}), "3 12 11 tabs 1 ");
    // Alt+t goes to 12. The next page gives the focus to 21, and the one after has only a text, so
    // the tabs get it. From there Tab leaves for 3, and the third page stays on top for the line
    // that follows.
    CHECK_EQUAL(form.after({"Alt+t", next, next, on, back, back}), "12 21 tabs 3 tabs 1 ");
    // When the tabs have the focus they keep it while pages turn.
    CHECK_EQUAL(form.after({on, previous, previous, "Alt+o", "Alt+b"}), "tabs tabs tabs 11 1 ");
    // Turning back returns to 12, the control that had the focus on that page, and not to the
    // first one.
    CHECK_EQUAL(form.after({on, on, on, next, previous}), "tabs 11 12 21 12 ");
    form.two.disable();
    // The control that the page remembers is disabled, so the focus goes to 11 instead.
    CHECK_EQUAL(form.after({next, previous, "Alt+b"}), "21 11 1 ");
    form.two.enable();
    // A hidden page is passed over: from the tabs Tab goes straight to 3.
    form.first.hide();
    CHECK_EQUAL(form.after({on, on, on}), "tabs 3 1 ");
    form.first.show();

    // Without anything beside it.
    form.frame.setClient(&form.book);
    form.book.setFocus();
    CHECK_EQUAL(form.after({on, on, on}), "11 12 tabs ");
    CHECK_EQUAL(form.after({back, back, back}), "12 11 tabs ");
    // The tabs stay in the circle even without the tab stop style, as nothing else is there to go
    // to.
    form.book.disableTabStop();
    CHECK_EQUAL(form.after({on, on, on, back}), "11 12 tabs 12 ");
}

TEST("a notebook with one page and no tabs leaves the keyboard to the page")
{
    Form form;
    const char *on = "Tab", *back = "Shift+Tab";
    // The settings name no tab, so there is nothing to choose on the notebook itself and "tabs"
    // drops out of the walk.
    form.book.removeAllPages().addLastPage(Settings(Settings::autoPageSize), &form.first);
    CHECK_EQUAL(form.after({on, on, on, on}), "11 12 3 1 ");
    CHECK_EQUAL(form.after({back, back, back, back}), "3 12 11 1 ");
    // The notebook passes the focus on to the first control of its only page.
    form.book.setFocus();
    CHECK(testRun() && form.one.hasFocus());
    // A second page makes the notebook itself a stop again, though neither page has a tab.
    // Removing it sends the focus back into the page that is left.
    const IPageHandle other = form.book.addLastPage(Settings(Settings::autoPageSize), &form.second);
    CHECK_EQUAL(form.after({back}), "tabs ");
    form.book.removePage(other);
    CHECK(testRun() && form.one.hasFocus());

    form.frame.setClient(&form.book); // with nothing beside it
    CHECK_EQUAL(form.after({on, on}), "12 11 ");
    CHECK_EQUAL(form.after({back, back}), "12 11 ");
}

TEST("who turns pages that share a window goes on in the field where he is")
{
    Form form;
    const IPageHandle page = form.book.firstPage();
    // The first two pages now show the same window, and the page with 21 is the third.
    form.book.addPageAfter(Settings("Page", nullptr, Settings::autoPageSize), page, &form.first);
    // The first turn stays on the shared window and thus in 12. Coming back from 21 leads there,
    // too.
    CHECK_EQUAL(form.after({"Alt+t", "Ctrl+Next", "Ctrl+Next", "Ctrl+Prior"}), "12 12 21 12 ");
}

TEST("who comes back to a field that the program has filled anew types in place of its text")
{
    Form form;
    IEntryField field(13, &form.first, &form.first);
    field.enableTabStop();
    struct : IPageHandler
    {
        // Fills the field at each selection of a page, and returns false so that the event goes on
        // to others.
        Boolean select(IPageSelectEvent&) override { return field->setText(text), false; }
        IEntryField* field;
        const char* text = "12";
    } filling;
    filling.field = &field;
    filling.handleEventsFor(&form.book);
    const auto typedAfter = [&](const char* turn) {
        form.after({turn, "3"});
        return field.text();
    };
    form.after({"Alt+t", "Tab", "1", "2"});
    form.after({"Ctrl+Next"});
    // The handler sets "12", which is what the field holds already, so the 3 is added behind it.
    CHECK_EQUAL(typedAfter("Ctrl+Prior"), "123"); // still his own
    form.after({"Ctrl+Next"});
    // The field held "123" and the handler put "12" in its place. Such a new text is typed over as
    // a whole, so only the 3 remains.
    CHECK_EQUAL(typedAfter("Ctrl+Prior"), "3");

    // The pages share a window.
    form.book.addPageAfter(Settings("Page", nullptr, Settings::autoPageSize), form.book.firstPage(),
                           &form.first);
    // The window stays the same here, but the text again changes from "3" to "12", so typing
    // replaces it.
    CHECK_EQUAL(typedAfter("Ctrl+Next"), "3");
    filling.stopHandlingEventsFor(&form.book);
}

TEST("who edits in a table and looks at another page comes back to the table")
{
    Form form;
    ICnrCtl table(13, &form.first, &form.first);
    auto* object = new ICnrObj("Kite");
    object->enableDataUpdate();
    // The container deletes the object when it closes, so the test does not.
    table.addObject(object).showTextView().setDeleteObjectsOnClose().setFocus();
    table.editObject(object);
    CHECK(testRun());
    // The focus comes back to the container 13, although it was in the container's edit field when
    // the page was left.
    CHECK_EQUAL(form.after({"Ctrl+Next", "Ctrl+Prior"}), "21 13 ");
}

TEST("what the user edits in a table counts before a page that shares the window is filled")
{
    Form form;
    const IPageHandle page = form.book.firstPage();
    form.book.addPageAfter(Settings("Page", nullptr, Settings::autoPageSize), page, &form.first);
    ICnrCtl table(13, &form.first, &form.first);
    auto* object = new ICnrObj("Kite");
    object->enableDataUpdate();
    table.addObject(object).showTextView().setDeleteObjectsOnClose().setFocus();
    struct Filling : IPageHandler
    {
        explicit Filling(ICnrObj& object) : object(object) {}
        Boolean select(IPageSelectEvent&) override
        {
            // Notes the object's text at the moment of the selection, the time at which a program
            // would fill the page.
            seen = std::string(object.iconText());
            return false;
        }
        ICnrObj& object;
        std::string seen;
    } filling(*object);
    filling.handleEventsFor(&form.book);
    ICnrEditHandler edits;
    edits.handleEventsFor(&table);
    table.editObject(object);
    CHECK(testRun());
    form.after({"x"});
    // The edit is still open. The turn has to close it and store the "x" before the handler is
    // called; else seen would be "Kite".
    form.book.turnToPage(form.book.nextPage(page));
    CHECK_EQUAL(filling.seen, "x");
    CHECK(table.hasFocus());
    edits.stopHandlingEventsFor(&table);
    filling.stopHandlingEventsFor(&form.book);
}

TEST("the keyboard finds a control of a program's own on a page, also in a view port")
{
    struct Own : ICanvas
    {
        using ICanvas::ICanvas;
        // The answer comes from the function and not from a style, so the notebook has to ask the
        // control itself.
        Boolean isTabStop() const override { return true; }
        ISize calcMinimumSize() const override { return {20, 20}; }
    };
    Form form;
    form.book.removeAllPages();
    IViewPort port(40, &form.book, &form.book);
    Own sheet(41, &port, &port), page(50, &form.book, &form.book);
    for (IWindow* window : std::initializer_list<IWindow*>{&port, &page})
        form.book.addLastPage(Settings("Page", nullptr, Settings::autoPageSize), window);
    const char *on = "Tab", *back = "Shift+Tab", *next = "Ctrl+Next";
    // The view port 40 is no stop; the focus goes through it to the sheet 41.
    CHECK_EQUAL(form.after({on, on, on, back, back}), "tabs 41 3 41 tabs ");
    CHECK_EQUAL(form.after({next, on, on, back, back}), "tabs 50 3 50 tabs ");
}

TEST("Ctrl with a page key turns the pages from any control")
{
    TestFrame frame;
    INotebook book(1, &frame, &frame);
    frame.setClient(&book);
    IMultiLineEdit lines(11, &book, &book);
    IListBox list(12, &book, &book);
    IComboBox combo(13, &book, &book);
    ICnrCtl container(14, &book, &book);
    lines.setText("one\ntwo");
    list.addAsLast("item");
    combo.addAsLast("item");
    container.addObject(new ICnrObj("object"));
    for (IWindow* window : std::initializer_list<IWindow*>{&lines, &list, &combo, &container})
        book.addLastPage({}, window);
    frame.show();
    // nextPage() gives an empty handle after the last page, which ends the loop.
    for (IPageHandle page = book.firstPage(); page; page = book.nextPage(page)) {
        book.turnToPage(page).window(page)->setFocus();
        // From the last page there is only the way back, so that one is tested with Ctrl+Prior and
        // the others with Ctrl+Next.
        const IPageHandle other =
            page == book.lastPage() ? book.previousPage(page) : book.nextPage(page);
        testStroke(page == book.lastPage() ? "Ctrl+Prior" : "Ctrl+Next");
        CHECK(testRun() && book.topPage() == other);
    }
    container.deleteAllObjects();
}

TEST("orientation, shapes, alignments and colours are kept")
{
    TestWindow parent(nullptr, {0, 0, 500, 400});
    INotebook book(5, &parent, &parent, {0, 0, 400, 300});
    // The orientations are numbered from 0 to 7, and 8 is the first value that is refused.
    for (int i = 0; i < 8; ++i)
        CHECK_EQUAL(book.setOrientation(INotebook::Orientation(i)).orientation(), i);
    CHECK_THROWS(IInvalidParameter, book.setOrientation(INotebook::Orientation(8)));
    for (int i = 0; i < 3; ++i) {
        CHECK_EQUAL(book.setTabShape(INotebook::TabShape(i)).tabShape(), i);
        CHECK_EQUAL(book.setTabTextAlignment(INotebook::TextAlignment(i)).tabTextAlignment(), i);
        CHECK_EQUAL(book.setStatusTextAlignment(INotebook::TextAlignment(i)).statusTextAlignment(),
                    i);
    }
    CHECK_EQUAL(book.setBinding(INotebook::spiral).binding(), INotebook::spiral);
    CHECK_EQUAL(book.setBinding(INotebook::solid).binding(), INotebook::solid);

    // The colour is read before any change, to compare with what the reset brings back.
    const IColor usual = book.pageBackgroundColor(), red(200, 0, 0);
    book.setPageBackgroundColor(red).setMinorTabForegroundColor(red);
    CHECK(book.pageBackgroundColor() == red && book.minorTabForegroundColor() == red);
    CHECK(book.resetPageBackgroundColor().pageBackgroundColor() == usual);
}

namespace {
struct ShownBook
{
    ShownBook()
    {
        frame.setClient(&book);
        frame.show();
        testRun();
    }
    std::vector<int32_t> picture()
    {
        testRun();
        const PelPoint middle = middleOf(book.handle());
        // Half the size on each side of the middle covers the notebook: 400 by 300 gives 200 and
        // 150, and so 400 * 300 = 120000 pels.
        const ISize size = book.size() / 2;
        std::vector<int32_t> pels;
        for (long y = middle.y - size.height(); y < middle.y + size.height(); ++y)
            for (long x = middle.x - size.width(); x < middle.x + size.width(); ++x)
                pels.push_back(testPixel(int32_t(x), int32_t(y)));
        return pels;
    }
    size_t pelsOf(const IColor& color)
    {
        // Only pels of exactly this colour count, not blends at the edges of letters.
        return size_t(std::ranges::count(picture(), int32_t(color.asRGBLong())));
    }

    TestFrame frame;
    INotebook book{2, &frame, &frame};
};
}

TEST("a notebook's exceptions name the operation that was asked for")
{
    TestWindow parent(nullptr, {0, 0, 500, 400});
    INotebook book(5, &parent, &parent, {0, 0, 400, 300});
    try {
        book.setWindow(IPageHandle(99), &book);
        // Reached only if nothing was thrown.
        CHECK(false);
    } catch (const IException& error) {
        // The first location must be the function that the program called, not a helper within it.
        const IExceptionLocation& place = *error.locationAtIndex(0);
        CHECK_EQUAL(place.fileName(), "inotebk");
        CHECK_EQUAL(place.functionName(), "INotebook::setWindow(const IPageHandle&,IWindow*)");
    }
}

TEST("what is set for the look shows")
{
    ShownBook shown;
    INotebook& book = shown.book;
    book.addLastPage(Settings("One", "Status"));
    for (const char* tab : {"two", "three"})
        book.addLastPage(Settings(tab, nullptr, Settings::minorTab));
    book.addLastPage(Settings("Four"));

    // The changes add up, and each is compared with the picture just before it. So each has to
    // differ from the state that the earlier ones left.
    const std::function<void()> changes[] = {
        [&] { book.setTabShape(INotebook::rounded); },
        [&] { book.setTabShape(INotebook::polygon); },
        [&] { book.setBinding(INotebook::spiral); },
        [&] { book.setOrientation(INotebook::backpagesTopRightTabsRight); },
        [&] { book.setOrientation(INotebook::backpagesTopLeftTabsTop); },
        [&] {
            book.setPageButtonSize({60, 20});
        },
        [&] { book.setTabTextAlignment(INotebook::left); },
        [&] { book.setStatusTextAlignment(INotebook::right); },
    };
    for (const auto& change : changes) {
        const std::vector<int32_t> before = shown.picture();
        change();
        CHECK(shown.picture() != before);
    }

    const IColor color(1, 200, 3);
    const struct
    {
        INotebook::ColorArea area;
        // A lower bound: letters cover few pels, a page thousands.
        size_t least; // pels
    } areas[] = {{INotebook::foreground, 10},           {INotebook::border, 500},
                 {INotebook::hiliteBackground, 50},     {INotebook::background, 1000},
                 {INotebook::pageBackground, 10000},    {INotebook::majorTabBackground, 2000},
                 {INotebook::minorTabBackground, 1000}, {INotebook::majorTabForeground, 10},
                 {INotebook::minorTabForeground, 10}};
    for (const auto& [area, least] : areas) {
        book.setColor(area, color);
        CHECK(shown.pelsOf(color) > least);
        // Another colour clears the area, and the count of 0 shows that no other part kept the
        // first one. The next area then starts from nothing.
        book.setColor(area, IColor(1, 1, 1));
        CHECK_EQUAL(shown.pelsOf(color), 0);
    }
}

TEST("many and long tabs leave the pages their room, and the current one is in sight")
{
    ShownBook shown;
    INotebook& book = shown.book;
    // Measured without pages, as the size to compare with once the tabs are there.
    const ISize before = book.pageSize();
    const std::string text(300, 'x');
    for (int page = 0; page < 30; ++page)
        book.addLastPage(Settings(text.c_str()));
    const IColor mark(0x28, 0x67, 0xB2);
    for (const auto orientation :
         {INotebook::backpagesBottomRightTabsRight, INotebook::backpagesTopRightTabsTop}) {
        // Each orientation is looked at with the first and the last of 30 pages on top; the tabs
        // have to scroll for both to be in sight.
        book.setOrientation(orientation).turnToPage(book.firstPage());
        CHECK(book.pageSize().width() > before.width() * 2 / 3);
        CHECK(book.pageSize().height() > before.height() * 2 / 3);
        CHECK(shown.pelsOf(mark) > 0);
        book.turnToPage(book.lastPage());
        CHECK(shown.pelsOf(mark) > 0);
    }
}
