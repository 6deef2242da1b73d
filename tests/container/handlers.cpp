/*
 * Tests a container control and its handlers from the user's side: keys and clicks are played,
 * testRun deals with them, and then objects, handlers and container are compared with what should
 * have happened. Many tests share Fixture, a frame with a container of two objects that write down
 * what they hear. Others build their own window, where the container must be deleted early or has
 * neighbours. Handlers are small local structs that keep a record, attached before the input they
 * wait for. The last test puts its window into a child process, because it needs a program that is
 * late with its messages.
 */
#include "check.h"
#include "icmdhdr.hpp"
#include "icnrcol.hpp"
#include "icnrdihd.hpp"
#include "icnrehdr.hpp"
#include "icnrhdr.hpp"
#include "icnrmhdr.hpp"
#include "iframhdr.hpp"
#include "imle.hpp"
#include "ipopmenu.hpp"
#include "ipushbut.hpp"
#include "isetcv.hpp"
#include "testcontainer.h"
#include "tests/platform/window/comestrue.h"
#include "tests/platform/window/realserver.h"

// Writes down what happens to it.
struct Witness : ICnrObj
{
    using ICnrObj::ICnrObj;
    void handleOpen(ICnrCtl* container) override
    {
        // Called first, so that whatever the base class brings about is noted ahead of "open ".
        // The other overrides only take their note.
        ICnrObj::handleOpen(container);
        heard += "open ";
    }
    void handleSelected(ICnrCtl*, Boolean selected) override { note("selected", selected); }
    void handleCursored(ICnrCtl*, Boolean cursored) override { note("cursored", cursored); }
    void handleInUse(ICnrCtl*, Boolean inUse) override { note("in use", inUse); }
    void handleExpanded(ICnrCtl*) override { heard += "expanded "; }
    void handleCollapsed(ICnrCtl*) override { heard += "collapsed "; }
    // Each note ends in a space, as do the expected texts: note("selected", false) adds "not
    // selected ".
    void note(const char* what, bool on) { heard += std::string(on ? "" : "not ") + what + " "; }

    std::string heard;
};

// The container is declared after the frame it sits in, so it is destroyed first. It also deletes
// the two objects when it closes; a test that takes one out has to delete that one itself.
struct Fixture
{
    TestFrame frame;
    TestContainer container;
    Witness &one = *new Witness("one"), &two = *new Witness("two");

    explicit Fixture(const ICnrCtl::Attribute& view = ICnrCtl::textView)
        : container(frame, ICnrCtl::defaultStyle(), view)
    {
        container.addObject(&one).addObject(&two).setDeleteObjectsOnClose();
        frame.show();
        CHECK(testRun());
    }
    // The text's rectangle is in the container's coordinates, but clicks are played at desktop
    // positions, hence the mapping. Ask again after rows have moved or the view has changed.
    PelPoint middleOf(const ICnrObj& object) const
    {
        const IPoint middle = container.textRectangle(&object).center();
        PelPoint place{static_cast<int32_t>(middle.x()), static_cast<int32_t>(middle.y())};
        WinMapWindowPoints(container.handle(), WINDOW_DESKTOP, &place, 1);
        return place;
    }
    // For an edit that is already open: Return ends it and keeps the text.
    void type(const char* text) const
    {
        testType(text);
        testStroke("Return");
        CHECK(testRun());
    }
};

TEST("objects hear what the user does with them, and handlers may hear it first")
{
    struct Scrolls : ICnrHandler
    {
        Boolean scrolled(ICnrScrollEvent& event) override
        {
            // Sideways scrolling counts as 0. False lets the event go on to the container, while
            // help below returns true because it has dealt with the key.
            amount += event.isVertical() ? event.amount() : 0;
            return false;
        }
        Boolean queryDelta(ICnrQueryDeltaEvent& event) override
        {
            isAtEnd = event.isDeltaEnd() || event.isDeltaBottom();
            return false;
        }
        Boolean help(ICnrHelpEvent& event) override
        {
            helped = event.object();
            return true;
        }
        long amount = 0;
        bool isAtEnd = false;
        ICnrObj* helped = nullptr;
    } handler;
    Fixture f;
    handler.handleEventsFor(&f.container);
    click(f.middleOf(f.two));
    CHECK_EQUAL(f.two.heard, "cursored selected ");
    // A second press at the same place, right after the click, makes a double click, which opens
    // the object.
    testButton(1, true);
    testButton(1, false);
    CHECK(testRun());
    CHECK_EQUAL(f.two.heard, "cursored selected in use open ");
    testStroke("F1");
    CHECK(testRun() && handler.helped == &f.two);
    testStroke("Up");
    CHECK(testRun());
    CHECK_EQUAL(f.two.heard, "cursored selected in use open not cursored not selected ");
    // Gives the first object something to expand; its notes are cleared so that only the tree
    // calls count.
    f.container.add("ab", 0).addObject(new Witness("child"), &f.one);
    f.one.heard = "";
    f.container.showTreeTextView().expand(&f.one).collapse(&f.one);
    // No testRun comes before this, so the object must have heard both during the calls
    // themselves.
    CHECK_EQUAL(f.one.heard, "expanded collapsed ");

    f.container.showTextView().setDeltaValue(2);
    // One row for each letter, so that End has to scroll down and the amount becomes positive.
    f.container.add("abcdefghijklmnopqrstuvwxyz");
    testStroke("End");
    CHECK(testRun() && handler.amount > 0 && handler.isAtEnd);
    handler.stopHandlingEventsFor(&f.container);
    // The cast picks the overload for containers. The next line goes through the base class, since
    // only there can a frame be passed.
    CHECK_THROWS(IInvalidParameter, handler.handleEventsFor(static_cast<ICnrCtl*>(nullptr)));
    CHECK_THROWS(IInvalidRequest, static_cast<IHandler&>(handler).handleEventsFor(&f.frame));
}

TEST("the user edits texts, headings and the title, and the program has the new ones")
{
    struct Edits : ICnrEditHandler
    {
        Boolean endEdit(ICnrEndEditEvent& event) override
        {
            // Noted before the base class handles the event, whose result is passed on unchanged.
            heard += std::string(event.newText()) + ";";
            return ICnrEditHandler::endEdit(event);
        }
        std::string heard;
    } handler;
    Fixture f;
    handler.handleEventsFor(&f.container);
    // Only the first object may be edited; the second stays as it is for the refusals below.
    f.one.enableDataUpdate();
    f.container.setTitle("Numbers").enableTitleUpdate().showTitle();

    f.container.editObject(&f.one);
    CHECK(f.container.editedObject() == &f.one && f.container.editField());
    f.type("a much longer text than before");
    CHECK(f.one.iconText() == "a much longer text than before" && !f.container.editField());
    CHECK_EQUAL(f.one.iconText().length(), 30);
    f.container.editObject(&f.one);
    // Typing replaces the old text instead of adding to it, so a length of 1 must remain from 30.
    f.type("x");
    CHECK(f.one.iconText() == "x" && f.one.iconText().length() == 1);
    f.container.editObject(&f.one);
    testType("typed in error");
    testStroke("Escape");
    CHECK(testRun() && f.one.iconText() == "x");
    f.container.editContainerTitle();
    f.type("Several numbers");
    CHECK_EQUAL(f.container.containerTitle(), "Several numbers");
    // The second "x;" comes from the edit ended by Escape: the handler is called then as well,
    // with the old text.
    CHECK_EQUAL(handler.heard, "a much longer text than before;x;x;Several numbers;");
    CHECK_THROWS(IAccessError, f.container.editObject(&f.two));
    CHECK_THROWS(IAccessError, f.container.editObject(nullptr)); // and not the title

    // Keys for the rest of the frame still get there.
    IPushButton button(9, &f.frame, &f.frame);
    button.setText("~Go on");
    f.container.editObject(&f.one);
    // The mnemonic is played while the edit field is open. It has to reach the button, and the
    // focus moving there ends the edit.
    testStroke("Alt+g");
    CHECK(testRun() && button.hasFocus() && !f.container.editField());

    f.container.showDetailsView().showDetailsViewTitles().setDeleteColumnsOnClose();
    auto& column = *new IContainerColumn(IContainerColumn::DataSource::text);
    f.container.addColumn(&column.setHeadingText("Old").enableHeadingUpdate().enableDataUpdate());
    f.container.editColumnTitle(&column);
    f.type("A new heading");
    CHECK_EQUAL(column.headingText(), "A new heading");
    f.container.editObject(&f.one, &column);
    CHECK_EQUAL(f.container.editedColumn(), &column);
    // Set by the program and not typed; closing the edit must store it just the same.
    f.container.editField()->setText("y");
    // Shows the same object a second time. It is not told to delete its objects, because the first
    // container does that.
    TestContainer other(f.frame, ICnrCtl::defaultStyle(), ICnrCtl::textView, {220, 10, 380, 260});
    other.addObject(&f.one);
    // Paints the second container now, so that an area found stale later can only come from the
    // edit.
    CHECK(testRun());
    f.container.closeEdit();
    f.container.scrollVertically(1); // closes it at once
    CHECK(f.one.iconText() == "y" && !f.container.editField() && !f.container.editedColumn());
    PelRect stale{};
    // Must come before the next testRun, which would paint the area. The rectangle starts as all
    // zeros, so top above bottom means there is something to paint.
    WinQueryUpdateRect(other.handle(), &stale);
    CHECK(stale.top > stale.bottom); // it shows the new text, too

    // An editable column does not make an object editable: both must allow it. The refusal also
    // has to leave no column marked as edited.
    CHECK_THROWS(IAccessError, f.container.editObject(&f.two, &column));
    CHECK(!f.container.editedColumn());
    f.container.editObject(&f.one); // where the column shows it
    CHECK_EQUAL(f.container.editedColumn(), &column);
    // Deleted in the middle of its edit, which must end with it. No column shows the text
    // afterwards, so the next edit is refused.
    delete &column;
    CHECK(!f.container.editedColumn());
    CHECK_THROWS(IAccessError, f.container.editObject(&f.one));
}

TEST("what the user is typing is there when a program saves as its window closes")
{
    // One object is both handlers, so handleEventsFor has to be called with the class named. Its
    // record shows the order: the edit must end before the frame asks about closing.
    struct Program : IFrameHandler, ICnrEditHandler
    {
        Boolean closed(IFrameEvent&) override
        {
            // Reads the text from the object, so the record holds the typed text only if the edit
            // was stored by then.
            heard += "closed:" + std::string(object ? object->iconText() : "gone") + " ";
            return true; // the user goes on
        }
        Boolean endEdit(ICnrEndEditEvent& event) override
        {
            heard += "typed ";
            ICnrEditHandler::endEdit(event);
            // Deletes the container from within its own event; nothing may touch it on the way
            // out.
            if (!object)
                delete container;
            return true;
        }
        ICnrObj* object = nullptr;
        ICnrCtl* container = nullptr;
        std::string heard;
    } program;
    TestFrame frame;
    program.IFrameHandler::handleEventsFor(&frame);
    // On the heap, because the handler deletes it in the last part of the test.
    auto& container = *(program.container = new TestContainer(frame));
    program.ICnrEditHandler::handleEventsFor(&container);
    ICnrObj& object = *(program.object = new ICnrObj("old"));
    object.enableDataUpdate();
    container.addObject(&object).setDeleteObjectsOnClose();
    frame.show();
    CHECK(testRun());

    const std::pair<const char*, std::function<void()>> ways[] = {
        {"host", [&] { testCloseRequest(frame.handle()); }},
        {"key", [] { testStroke("Alt+F4"); }},
        {"program", [&] { frame.close(); }},
    };
    for (const auto& [name, close] : ways) {
        // The name labels failures and is also the text typed, so each way of closing expects a
        // text of its own, such as "typed closed:host ".
        const check::Case row(name);
        container.editObject(&object);
        testType(name);
        CHECK(testRun());
        // No Return is played: the request to close must end the edit by itself.
        close();
        CHECK(testRun() && !container.editField());
        // The exchange empties the record for the next way.
        CHECK_EQUAL(std::exchange(program.heard, ""), "typed closed:" + std::string(name) + " ");
    }
    container.editObject(&object);
    // From here the end of the edit deletes the container, and its objects go with it. Neither
    // reference may be used after the close.
    program.object = nullptr;
    frame.close();
    CHECK(testRun());
    CHECK_EQUAL(program.heard, "typed closed:gone ");
}

TEST("a program goes on with the next row when the user is done with one")
{
    struct Rows : ICnrEditHandler
    {
        Boolean endEdit(ICnrEndEditEvent& event) override
        {
            // Stores the finished text before the next edit opens. The counter goes 1, 2, 3, so
            // two more rows follow the first and the third starts none.
            ICnrEditHandler::endEdit(event);
            if (++row < 3)
                event.container()->editObject(event.container()->objectAt(row));
            return true;
        }
        unsigned long row = 0;
    } rows;
    TestFrame frame;
    TestContainer container(frame);
    // One row for each letter: three objects, at 0, 1 and 2.
    container.add("abc").setDeleteObjectsOnClose();
    rows.handleEventsFor(&container);
    for (unsigned long i = 0; i < 3; ++i)
        container.objectAt(i)->enableDataUpdate();
    frame.show();
    CHECK(testRun());

    container.editObject(container.objectAt(0));
    // testRun comes only after the loop, so the second and third texts depend on the handler
    // having opened the next field in time.
    for (const char* text : {"one", "two", "three"}) {
        testType(text);
        testStroke("Return");
    }
    CHECK(testRun() && !container.editField());
    CHECK_EQUAL(container.tree(), "onetwothree");

    rows.row = 0;
    // Asking for row 2 ends the edit of row 0. The handler counts to 1 and opens row 1 within that
    // call, and its choice must win over the one still being carried out.
    container.editObject(container.objectAt(0)).editObject(container.objectAt(2));
    CHECK(container.editedObject() == container.objectAt(1)); // as the program wants it
}

TEST("what the end of an edit has deleted is not edited next")
{
    struct Notes : ICnrEditHandler // without text there is no note
    {
        Boolean endEdit(ICnrEndEditEvent& event) override
        {
            // Taken before the base class runs. Whether the text is empty can be asked only
            // afterwards, when the new one is stored.
            ICnrObj* const note = event.object();
            ICnrEditHandler::endEdit(event);
            if (note && !note->iconText().length())
                delete note;
            return true;
        }
    } notes;
    // Each round needs a fresh Fixture, since the round deletes its first object.
    for (const bool isClosedBefore : {false, true}) {
        const check::Case row(isClosedBefore ? "closed before" : "open");
        Fixture f;
        notes.handleEventsFor(&f.container);
        f.one.enableDataUpdate();
        f.container.editObject(&f.one);
        // The old text is selected when the field opens, so one key empties it.
        testStroke("Delete");
        CHECK(testRun());
        if (isClosedBefore)
            f.container.closeEdit();
        // The argument may be deleted while this call ends the earlier edit, or may have been
        // deleted by closeEdit. It must be recognised as gone without being read, and no edit may
        // start.
        f.container.editObject(&f.one); // the key for it was pressed twice
        CHECK(!f.container.editField() && !f.container.editedColumn());
        // Only the second object is left; the first must not be touched any more.
        CHECK_EQUAL(f.container.objectCount(), 1);
    }
}

TEST("keys reach the container again when its edit ended without the handler")
{
    ICnrEditHandler handler;
    Fixture f;
    handler.handleEventsFor(&f.container);
    f.one.enableDataUpdate();
    f.container.editObject(&f.one);
    // Detached while the field is open, so the handler misses the end of that edit. Attached
    // again, it must not hold keys back for a field that is gone.
    handler.stopHandlingEventsFor(&f.container);
    f.container.closeEdit();
    CHECK(testRun());
    handler.handleEventsFor(&f.container);
    f.container.setFocus();
    // Starts on the first row, so Down has a row to move to.
    f.container.setCursor(&f.one);
    testStroke("Down");
    CHECK(testRun() && f.container.isCursored(&f.two));
}

TEST("cells may hold plain texts, beside the objects' own")
{
    // Owns a plain text in an array of two bytes. The 21 characters typed later cannot fit, so the
    // edit has to put another array in its place, and the destructor frees whichever is there with
    // delete[].
    struct Row : ICnrObj
    {
        Row() : ICnrObj("name") {}
        ~Row() override { delete[] plain; }
        char* plain = new char[2]{"x"};
    };
    ICnrEditHandler handler(true);
    Fixture f(ICnrCtl::detailsView);
    handler.handleEventsFor(&f.container);
    f.container.setDeleteColumnsOnClose();
    auto& row = *new Row;
    row.enableDataUpdate();
    f.container.addObject(&row);
    auto& name = *new IContainerColumn(IContainerColumn::DataSource::text);
    // The column finds the text by its distance in bytes from the object. It is measured from the
    // ICnrObj part, since that is the address a container holds, and need not equal the distance
    // from the start of Row.
    auto& plain = *new IContainerColumn(reinterpret_cast<char*>(&row.plain) -
                                        reinterpret_cast<char*>(static_cast<ICnrObj*>(&row)));
    // The same steps for both sources: the object's own text and the pointer inside the row.
    for (IContainerColumn* column : {&name, &plain}) {
        f.container.addColumn(&column->enableDataUpdate());
        f.container.editObject(&row, column);
        f.type("a text that is longer");
    }
    CHECK_EQUAL(row.iconText(), "a text that is longer");
    CHECK_EQUAL(std::string(row.plain), "a text that is longer");
}

TEST("a pop-up menu belongs to the object under the pointer, and its commands reach the owner")
{
    struct Menus : ICnrMenuHandler
    {
        Boolean makePopUpMenu(IMenuEvent& event) override
        {
            auto* menu = new IPopUpMenu(event.window(), 500);
            // The menu deletes itself, so nobody keeps the pointer.
            menu->setAutoDeleteObject();
            menu->addText(501, "Open");
            menu->show(event.mousePosition());
            // Noted while the menu is being made, because menuObject is null again once the menu
            // has ended.
            object = menuObject();
            place = event.mousePosition();
            return true;
        }
        ICnrObj* object = nullptr;
        IPoint place;
    } menus;
    struct Commands : ICommandHandler
    {
        Boolean command(ICommandEvent& event) override
        {
            last = event.commandId();
            return true;
        }
        unsigned long last = 0;
    } commands;
    Fixture f;
    menus.handleEventsFor(&f.container);
    commands.handleEventsFor(&f.frame);
    const PelPoint place = f.middleOf(f.two);
    testClick(place.x, place.y, 3);
    CHECK(testRun() && menus.object == &f.two);
    CHECK(f.container.isSource(&f.two) && !f.container.isSource(&f.one));
    // This button gives the container the focus but does not move the cursor to the object.
    CHECK(f.container.hasFocus() && !f.container.cursoredObject());
    // Goes to the only item; Return then sends its command, 501, to the frame.
    testStroke("Down");
    testStroke("Return");
    CHECK(testRun());
    CHECK(commands.last == 501 && !f.container.isSource(&f.two) && !menus.menuObject());

    // By key it comes up there as well.
    testPointerTo(5, 5);
    // With the pointer moved to a corner, the place of the menu can only come from the cursor.
    f.container.setCursor(&f.two).setFocus();
    testStroke("Shift+F10");
    CHECK(testRun() && menus.object == &f.two);
    CHECK(f.container.objectUnderPoint(menus.place) == &f.two);
    testStroke("Escape");
    CHECK(testRun());

    // And so it does where its text is being edited.
    f.two.enableDataUpdate();
    f.container.editObject(&f.two);
    // The click lands on the edit field that covers the object. It has to end the edit and still
    // find the object beneath.
    testClick(place.x, place.y, 3);
    CHECK(testRun() && menus.object == &f.two && !f.container.editField());
    testStroke("Escape");
    CHECK(testRun());

    // Over one of several selected objects the menu is for them all, so the first becomes a source
    // although the pointer is on the second.
    f.container.setExtendedSelection().setSelected(&f.one).setSelected(&f.two);
    testClick(place.x, place.y, 3);
    CHECK(testRun() && f.container.isSource(&f.one));
    // Deletes the menu's own object while the menu is up. Ending the menu must still take the mark
    // from the first one; f.two is not to be used from here on.
    delete &f.two;
    testStroke("Escape");
    CHECK(testRun() && !f.container.isSource(&f.one));
}

TEST("a handler draws what the container leaves to it")
{
    struct Drawing : ICnrDrawHandler
    {
        Boolean drawText(ICnrDrawItemEvent& event) override
        {
            heard += "text:" + std::string(event.object()->iconText()) + ";";
            return true;
        }
        // The comma takes the note and then returns false, which leaves the icon to the container;
        // text and title return true.
        Boolean drawIcon(ICnrDrawItemEvent&) override { return heard += "icon;", false; }
        Boolean drawTitle(ICnrDrawItemEvent& event) override
        {
            // An empty rectangle leaves no note, so "title;" stands for a title that had room to
            // be drawn.
            return heard += event.itemRect().area() ? "title;" : "", true;
        }
        Boolean drawBackground(ICnrPaintBackgroundEvent& event) override
        {
            hasGround |= event.backgroundRect().area() > 0;
            return false;
        }
        std::string heard;
        bool hasGround = false;
    } drawing;
    Fixture f;
    drawing.handleEventsFor(&f.container);
    f.container.showTitle().enableDrawBackground();
    // Only the background has been handed over so far, so no item may have reached the handler
    // yet.
    CHECK(testRun() && drawing.hasGround && drawing.heard.empty());
    f.container.enableDrawItem();
    CHECK(testRun() && f.container.isDrawItemEnabled());
    // Searched for one by one, because icons are noted in between and parts may be painted more
    // than once.
    for (const char* part : {"title;", "text:one;", "text:two;"})
        CHECK(drawing.heard.find(part) != std::string::npos);
}

TEST("observers hear what the user selects and opens, and of the newest title")
{
    struct Observer : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            // A plain number whose meaning depends on the id: the address of an event for select
            // and enter, of the text itself for a title. The id must be tested before the cast.
            const unsigned long data = event.eventData();
            if (event.id() == ICnrCtl::selectId)
                note("select", reinterpret_cast<const ICnrEmphasisEvent*>(data)->object());
            else if (event.id() == ICnrCtl::enterId)
                note("enter", reinterpret_cast<const ICnrEnterEvent*>(data)->object());
            else if (event.id() == ICnrCtl::titleId)
                heard += std::string("title ") + reinterpret_cast<const char*>(data) + ";";
            return *this;
        }
        void note(const char* what, const ICnrObj* object)
        {
            heard += std::string(what) + " " + std::string(object->iconText()) + ";";
        }
        std::string heard;
    } observer;
    Fixture f;
    f.container.enableNotification().addObserver(observer);
    click(f.middleOf(f.two));
    testStroke("Return");
    CHECK(testRun());
    // Marking an object in use is no selection and must leave nothing in the record.
    f.container.setInUse(&f.one);
    f.container.setTitle("Numbers").setTitle("Counted numbers");
    // Title changes are not yet reported here. Each of the two calls gets its own report in
    // testRun, and by then both carry the newest title.
    CHECK_EQUAL(observer.heard, "select two;enter two;");
    CHECK(testRun());
    CHECK_EQUAL(observer.heard,
                "select two;enter two;title Counted numbers;title Counted numbers;");
    f.container.removeObserver(observer);
}

TEST("objects may delete themselves when they hear what the user does")
{
    // Its text decides which call deletes it. "opened" matches neither comparison, so it outlives
    // the click and goes when Return opens it.
    struct Mortal : ICnrObj
    {
        using ICnrObj::ICnrObj;
        void handleOpen(ICnrCtl*) override { delete this; }
        void handleCursored(ICnrCtl*, Boolean cursored) override
        {
            if (cursored && iconText() == "pointed at")
                delete this;
        }
        void handleSelected(ICnrCtl*, Boolean selected) override
        {
            if (selected && iconText() == "selected")
                delete this;
        }
    };
    Fixture shown;
    ICnrHandler handler;
    handler.handleEventsFor(&shown.container);
    shown.container.enableNotification();
    for (const char* text : {"pointed at", "selected", "opened"}) {
        auto* const object = new Mortal(text);
        shown.container.addObject(object);
        // Taken before the click, since the object may be gone afterwards and must not be asked
        // again.
        const PelPoint place = shown.middleOf(*object);
        testClick(place.x, place.y, 1);
        testStroke("Return");
        CHECK(testRun());
        // The first two objects are left each time, so the added one was deleted and also left the
        // container.
        CHECK_EQUAL(shown.container.objectCount(), 2);
    }

    struct : ICnrHandler // hears it before the other handler
    {
        Boolean enter(ICnrEnterEvent& event) override
        {
            // Takes the object out without deleting it, and false passes the event on. The other
            // handler must then not tell the object that it was opened.
            static_cast<ICnrCtl*>(event.controlWindow())->removeObject(event.object());
            return false;
        }
    } remover;
    remover.handleEventsFor(&shown.container);
    click(shown.middleOf(shown.two));
    shown.two.heard.clear();
    testStroke("Return");
    CHECK(testRun());
    CHECK_EQUAL(shown.two.heard, "");
    // No longer in the container, which therefore will not delete it.
    delete &shown.two;
}

TEST("a letter goes to the row that begins with it, and is no mnemonic of a button beside")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    TestContainer table(client);
    IPushButton button(9, &client, &client);
    button.setText("~Bring");
    frame.setClient(&client);
    table.add("abc");
    IContainerColumn texts(IContainerColumn::DataSource::text);
    table.addColumn(&texts).showDetailsView();
    unsigned pressed = 0;
    // Returns the new count, which is not zero, so the command is taken as handled.
    TestHandler commands(WM_COMMAND, [&](IEvent&) { return ++pressed; });
    commands.handleEventsFor(&frame);
    frame.show();
    table.setFocus();
    // "b" is both a row and the button's mnemonic. "r" begins no row, so the cursor stays and the
    // button must stay quiet; only Alt+b presses it, which leaves the cursor alone.
    for (const char* key : {"b", "r", "Alt+b"}) {
        testStroke(key);
        CHECK(testRun());
        CHECK_EQUAL(table.cursoredObject()->iconText(), "b");
        CHECK_EQUAL(pressed, *key == 'A' ? 1 : 0);
    }
    table.addObject(new ICnrObj("Bed")).setFocus();
    // Letters typed in a row form one beginning: "b" alone stops at row "b", and "be" goes on to
    // "Bed", whatever the case.
    for (const char* key : {"Home", "b", "e"})
        testStroke(key);
    CHECK(testRun());
    CHECK_EQUAL(table.cursoredObject()->iconText(), "Bed");
    auto* const two = new ICnrObj("No 2");
    table.setMultipleSelection().addObject(two);
    // "no " with its space would still fit "No 2", yet the space has to select the row and not
    // lengthen the search.
    for (const char* key : {"Home", "n", "o", "space"})
        testStroke(key);
    CHECK(testRun() && table.isSelected(two));
    commands.stopHandlingEventsFor(&frame);
    // The container was not told to delete its objects, so the test does it.
    table.deleteAllObjects();
}

// Runs in a process of its own, as the whole drag has to be over before the program handles its
// first part.
CHILD(isBusyWhileUserDrags)
{
    IFrameWindow frame("busy", 1);
    ICnrCtl list(2, &frame, &frame);
    for (const char* text : {"a", "b", "c"})
        list.addObject(new ICnrObj(text));
    list.showTextView().setExtendedSelection().setDeleteObjectsOnClose();
    frame.setClient(&list).moveSizeTo(IRectangle(100, 100, 400, 400));
    frame.show();
    // The drag is aimed at fixed screen positions, so the window must be there first.
    CHECK(comesTrue([] { return isOnScreen("busy"); }));
    // Nobody looks at the messages before the button is up again.
    CHECK(userDoes("mousemove 350 450 mousedown 1 mousemove 300 300 mousemove 106 235 mouseup 1"));
    // The press, the moves and the release are all waiting by now, so the list has to follow the
    // positions in those messages and not the present state of the mouse. A failed check above
    // would turn this result into 126.
    return comesTrue([&] { return list.isSelected(list.objectAt(2)); }) ? 0 : 1;
}

TEST("what the user drags the mouse over is selected, however late the program comes to it")
{
    // Must outlive the run, because the variables below point into its text and the child draws on
    // its display.
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    // 0 means the row was selected, 1 that it was not, 126 that a check failed in the child and -1
    // that a signal ended it.
    CHECK_EQUAL(check::run(isBusyWhileUserDrags, "", variables).exitCode, 0);
}
