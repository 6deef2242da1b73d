/*
 * Tests how a container lets the user edit the text of a record, a column heading or the title in
 * a field that it opens over that text. A test builds a ControlOwner, a TestContainer on it and
 * mostly an Editor, then sends real clicks, keys and messages and looks at the field, the record's
 * text and the focus. What the container tells its owner arrives in the one handler of
 * ControlOwner; a test that wants to step in copies the present handler into its own and passes on
 * what it doesn't answer. An edit reports CNN_BEGINEDIT, then CNN_REALLOC if the text is to be
 * kept, then CNN_ENDEDIT. Coordinates grow upwards, so a top is larger than its bottom.
 */
#include "platform/controls/listbox.h"
#include "platform/graphics/errors.h"
#include "testcontainer.h"
#include <string.h>

// Gives new texts room as a program does, and writes down what it hears.
class Editor
{
public:
    // With accepts false the request for room is still logged but refused, so the record has to
    // keep its old text.
    explicit Editor(bool accepts = true)
    {
        // The handler holds a pointer to this Editor and adds to its log and storage, so it may
        // only be called while the Editor lives.
        ControlOwner::handler = [this, accepts](uint32_t message, MessageWord p1, MessageWord p2) {
            const uint16_t code = message == WM_CONTROL ? highHalf(p1) : 0;
            // Whatever is not a WM_CONTROL message has code 0 and leaves here. The test for a
            // range relies on the three edit codes lying side by side; below, a code that is
            // neither CNN_REALLOC nor CNN_BEGINEDIT counts as the end.
            if (code < CNN_REALLOC || code > CNN_ENDEDIT)
                return false;
            // Only now is p2 known to point to EditData; other messages carry something else
            // there.
            const auto& data = *reinterpret_cast<const EditData*>(p2);
            if (code == CNN_REALLOC)
                log += "make room for " + std::to_string(data.length);
            else
                log += code == CNN_BEGINEDIT ? std::string("begin ") + *data.text + ", " : ", end";
            // The answer matters for CNN_REALLOC: true says that *data.text now points to enough
            // room.
            if (code != CNN_REALLOC || !accepts)
                return false;
            // The length counts the closing zero, so "new name" with its 8 characters asks for 9.
            // The question marks would show up in a text that the container failed to write. The
            // pointer handed out is good until the next assign or the end of the Editor.
            storage.assign(data.length, '?');
            *data.text = storage.data();
            return true;
        };
    }
    std::string log;

private:
    std::string storage;
};

// Gives 0 while no edit is open, which is how the tests tell open from closed. The field is a new
// window for each edit, so ask again instead of keeping the handle.
static WindowHandle fieldIn(WindowHandle container) { return WinWindowFromID(container, CID_EDIT); }

static void type(const char* text)
{
    // Typing only queues the input; testRun lets the windows deal with it, so that callers can
    // check the result at once.
    testType(text);
    CHECK(testRun());
}

// The next click is a first one, however soon it comes.
static void endDoubleClick()
{
    // A click of the other button comes between two clicks of the first, so they don't join to a
    // double click and no test has to wait.
    testButton(2, true);
    testButton(2, false);
}

// Opens an edit as a program does, without mouse or keys, and tells whether the container agreed.
// A heading is named by its field without a record, the title by neither, and a record outside the
// details view by a null field.
static bool open(WindowHandle container, RecordCore* record, FieldInfo* field, uint32_t part)
{
    const EditData data{.size = sizeof data,
                        .container = container,
                        .record = record,
                        .field = field,
                        .part = part};
    return send(container, CM_OPENEDIT, address(&data));
}

TEST("a text is edited where it stands")
{
    // The log shows the path of an edit. Escape asks for no room, hence the bare ", , " in its
    // line. With nothing typed, "b" is still accepted and asks for 2, one character and the zero.
    const struct
    {
        const char *typed, *ending, *text, *log;
        bool accepts;
    } cases[] = {
        {"new name", "Return", "new name", "begin b, make room for 9, end", true},
        {"new name", "Tab", "new name", "begin b, make room for 9, end", true},
        {"new name", "Escape", "b", "begin b, , end", true},
        {"x", "Return", "b", "begin b, make room for 2, end", false},
        {"", "Return", "b", "begin b, make room for 2, end", true},
    };
    for (const uint32_t view : {uint32_t{VIEW_ICON}, uint32_t{VIEW_TREE | VIEW_NAME}})
        for (const auto& c : cases) {
            // Each case gets fresh windows and a fresh Editor, since the log and the changed text
            // would otherwise run on into the next one.
            ControlOwner owner;
            TestContainer container(owner, view);
            container.add("abc");
            Editor editor(c.accepts);
            clickOn(container, container.middle('b'));
            stroke("F2");
            CHECK(WinQueryFocus(WINDOW_DESKTOP) == fieldIn(container));
            // The field opens with its text selected, so typing replaces "b" and does not add to
            // it.
            type(c.typed);
            stroke(c.ending);
            CHECK_EQUAL(fieldIn(container), 0);
            // The index is the letter under which the record was added, and it still finds the
            // record after its text has changed.
            CHECK_EQUAL(container['b']->text, c.text);
            CHECK_EQUAL(editor.log, c.log);
            CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), container);
        }
}

TEST("an edit that the user leaves for another program leaves its container the focus")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    container.add("ab");
    clickOn(container, container.middle('b'));
    stroke("F2");
    // Takes the focus from the whole program, not just from the field, which has to close without
    // another window of the program getting the focus.
    testHostFocus(0);
    CHECK(testRun());
    CHECK_EQUAL(fieldIn(container), 0);
    testHostFocus(owner);
    CHECK(testRun());
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), container);
}

TEST("the tab key leads through the cells of a row that can be edited")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS);
    container.add("ab");
    // All three columns show the same member of the record, so a text accepted in one cell is what
    // the next cell opens with.
    FieldInfo* const fields[] = {
        container.addField("One", FIELD_TEXT, offsetof(RecordCore, text)),
        container.addField("Fixed", FIELD_TEXT | FIELD_READONLY, offsetof(RecordCore, text)),
        container.addField("Two", FIELD_TEXT, offsetof(RecordCore, text))};
    Editor editor;
    CHECK(open(container, container['b'], fields[0], CID_LEFTDETAILS));
    type("new");
    // Tab accepts "new", passes over the read-only "Fixed" and opens "Two".
    stroke("Tab");
    CHECK_EQUAL(container['b']->text, "new");
    CHECK(WinQueryFocus(WINDOW_DESKTOP) == fieldIn(container));
    type("newer");
    // Goes back from "Two" to "One", again past "Fixed"; the field is open once more.
    stroke("Shift+Tab");
    CHECK_EQUAL(container['b']->text, "newer");
    CHECK(fieldIn(container) != 0);
    // There is no cell before "One" that can be edited, so this ends the edit instead of going
    // round to the last cell.
    stroke("Shift+Tab");
    CHECK_EQUAL(fieldIn(container), 0);
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), container);
}

TEST("a click elsewhere accepts the text; a pause after a second click opens the next")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("abc");
    Editor editor;
    clickOn(container, container.middle('b'));
    stroke("F2");
    type("bee");
    // One click does two things: it ends the edit of b with its text kept, and it selects c. It
    // must not open c as well, as it is only the first click there.
    clickOn(container, container.middle('c'));
    CHECK_EQUAL(container['b']->text, "bee");
    CHECK_EQUAL(container.with(RECORD_SELECTED), "c");
    CHECK_EQUAL(fieldIn(container), 0);

    pointTo(container, container.middle('c'));
    endDoubleClick();
    clickOn(container, container.middle('c'));
    // Stands for the pause running out, so that the test needn't wait for the container's own
    // timer.
    send(container, WM_TIMER, 1);
    CHECK(fieldIn(container) != 0);
    send(container, CM_CLOSEEDIT);
    CHECK_EQUAL(fieldIn(container), 0);

    clickOn(container, container.middle('b'));
    endDoubleClick();
    clickOn(container, container.middle('b'));
    // Scrolling between the second click and the timer calls off the edit that was about to open,
    // so the timer message that follows must find nothing to do.
    send(container, WM_VSCROLL, 1, halves(0, SCROLL_LINEDOWN)); // the user goes on
    send(container, WM_TIMER, 1);
    CHECK_EQUAL(fieldIn(container), 0);
}

TEST(
    "an edit whose end sorts the records leaves a click its record, and keys their record in sight")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    container.add("abcdefghijklmnopqrstuvwxyz");
    Editor editor;
    // The copy in edits is made before the assignment replaces the handler, so the Editor still
    // provides the room for new texts.
    ControlOwner::handler = [&, edits = ControlOwner::handler](uint32_t message, MessageWord p1,
                                                               MessageWord p2) {
        // The plus turns the lambda into a plain function pointer, whose address can travel in a
        // message parameter.
        const auto byText = +[](const RecordCore* one, const RecordCore* other, void*) {
            return strcmp(one->text, other->text);
        };
        if (message == WM_CONTROL && highHalf(p1) == CNN_ENDEDIT)
            CHECK(send(container, CM_SORTRECORD, address(byText)));
        return edits(message, p1, p2);
    };
    clickOn(container, container.middle('a'));
    stroke("F2");
    type("x");
    // The click ends the edit of a, whose new text "x" sorts it far down, so the rows move up
    // while the click is being handled. The click must select c, which was under the mouse before,
    // not the record that has slid there.
    clickOn(container, container.middle('c'));
    CHECK_EQUAL(container.with(RECORD_SELECTED), "c");
    stroke("F2");
    type("zz");
    stroke("Return");
    // "zz" sorts behind "z", so c is now the last of 26 records. Return ended the edit, and the
    // container has to scroll until c stands at its lower edge.
    CHECK_EQUAL(container.place('c').bottom, container.viewport(VIEWPORT_WINDOW).bottom);
}

TEST("a click that brings back the focus, as to a window behind others, edits nothing")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("ab");
    // Makes a click and lets the pause pass, then tells whether a field opened. The other button
    // goes first, so that the click doesn't pair with an earlier one.
    const auto clickAfterPause = [&] {
        endDoubleClick();
        clickOn(container, container.middle('b'));
        send(container, WM_TIMER, 1);
        return fieldIn(container) != 0;
    };
    const PelPoint middle = container.middle('b');
    clickOn(container, {middle.x + 3, middle.y}); // nobody holds the mouse quite still
    WinSetFocus(WINDOW_DESKTOP, owner);
    WinSetFocus(WINDOW_DESKTOP, container); // as window managers do before they pass the click on
    // The click right after the focus came back counts as a first one, although b already has the
    // cursor; the next click is then the second and opens the field.
    CHECK(!clickAfterPause());
    CHECK(clickAfterPause());
    // Closing the field also gives the container the focus back. That return must not use up a
    // click as the one from another window did, so the very next click opens the field again.
    stroke("Enter");
    CHECK(clickAfterPause());
}

TEST("a second click on a row opens the cell under it, and nothing beside the columns")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS);
    container.add("ab");
    for (const char* heading : {"One", "Two"})
        container.addField(heading, FIELD_TEXT, offsetof(RecordCore, text), 60);
    CHECK(testRun());
    Editor editor;
    const int32_t y = container.middle('b').y;
    const struct
    {
        int32_t x;
        // The first point lies on a column. The second is still on the row's height, but 5 from
        // the right edge and so beyond both narrow columns.
        bool isEdited;
    } cases[] = {{120, true}, {container.viewport(VIEWPORT_WINDOW).right - 5, false}};
    for (const auto& each : cases) {
        for (int click = 0; click < 2; ++click) {
            clickOn(container, {each.x, y});
            endDoubleClick();
        }
        send(container, WM_TIMER, 1);
        CHECK_EQUAL(fieldIn(container) != 0, each.isEdited);
        send(container, CM_CLOSEEDIT);
    }
}

TEST("the field follows its text; when that is hidden, the edit ends")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("abc");
    Editor editor;
    CHECK(open(container, container['b'], nullptr, 7));
    type("bee");
    // Measures how far the field stands above the lower edge of its record. It runs the pending
    // messages first, as the field may only be moved by them. While the field follows, this number
    // stays the same wherever the record goes.
    const auto distance = [&] {
        CHECK(testRun());
        WindowPosition field{};
        WinQueryWindowPos(fieldIn(container), &field);
        return field.y - container.place('b').bottom;
    };
    const int32_t before = distance();
    // A record put in front pushes b on, and the field has to go along.
    CHECK(container.insert(makeRecords("0"), 1, CONTAINER_FIRST));
    CHECK_EQUAL(distance(), before);
    // At a height of 60 not all records fit, so the container must scroll to keep b in sight; 220
    // then lets it grow again.
    for (const int32_t height : {400, 60, 220}) {
        WinSetWindowPos(container, 0, 0, 0, 300, height, POS_SIZE);
        CHECK_EQUAL(distance(), before);
        CHECK(container.place('b').bottom >= container.viewport(VIEWPORT_WINDOW).bottom);
    }
    const auto isA = [](RecordCore* record, void*) { return record->text[0] == 'a'; };
    // The filter hides b, whose text doesn't begin with an a. The edit ends as if accepted, so
    // "bee" is kept. RecordFilter makes the lambda a function pointer, which the cast needs.
    CHECK(send(container, CM_FILTER, reinterpret_cast<MessageWord>(RecordFilter{isA})));
    CHECK(testRun());
    CHECK_EQUAL(fieldIn(container), 0);
    CHECK_EQUAL(container['b']->text, "bee");
}

TEST("a click into another control accepts the text before that control tells of the click")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME, CNS_SINGLESEL, {20, 20, 200, 240});
    container.add("ab");
    TestControl list(owner, CLASS_LISTBOX, "", LS_NOADJUSTPOS, {220, 20, 380, 240}, 8);
    send(list, LM_INSERTITEM, 0, address("another class"));
    Editor editor;
    std::string atSelection;
    // Notes b's text at the very moment the list box, whose id is 8, reports the selection. A
    // check after the click would also pass if the text were accepted too late.
    owner.handler = [&, edits = owner.handler](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CONTROL && p1 == halves(8, LN_SELECT))
            atSelection = container['b']->text;
        return edits(message, p1, p2);
    };
    clickOn(container, container.middle('b'));
    stroke("F2");
    type("bee");
    // The list is 240 - 20 = 220 high, so y = 210 is 10 below its upper edge, on the first item.
    clickOn(list, {20, 210});
    CHECK_EQUAL(atSelection, "bee");
}

TEST("who edits goes on while the program scrolls or counts, unless it selects something else")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    container.add("abcdefghijklmnopqrstuvwxyz");
    Editor editor;
    clickOn(container, container.middle('b'));
    stroke("F2");
    type("be");
    const auto scrollDown = [&] {
        // 10000 is far more than 26 rows need, so this goes to the end and takes b out of sight.
        CHECK(send(container, CM_SCROLLWINDOW, SCROLL_VERTICAL, 10000));
        CHECK(testRun());
    };
    scrollDown();
    char count[] = "26 letters";
    const ContainerInfo counted{.title = count};
    CHECK(send(container, CM_SETCNRINFO, address(&counted), INFO_TITLE));
    // The letter joins the "be" typed before, which shows that neither the scrolling nor the new
    // title closed the field or began a new edit. Typing also brings b back into sight.
    type("e");
    CHECK(container.place('b').top <= container.viewport(VIEWPORT_WINDOW).top);
    // Moving the cursor to z is the selection of something else: the edit ends with "bee" kept,
    // and the container no longer holds on to b when it scrolls.
    CHECK(container.emphasize('z', RECORD_CURSORED));
    scrollDown();
    CHECK_EQUAL(fieldIn(container), 0);
    CHECK_EQUAL(container['b']->text, "bee");
    CHECK(container.place('z').bottom >= container.viewport(VIEWPORT_WINDOW).bottom);
}

TEST("a menu or drag is about what the user has typed, and the record that he saw there")
{
    for (const uint32_t message : {WM_CONTEXTMENU, WM_BEGINDRAG}) {
        check::Case name(message == WM_CONTEXTMENU ? "menu" : "drag");
        ControlOwner owner;
        TestContainer container(owner, VIEW_TEXT);
        container.add("abc");
        const Editor editor;
        RecordCore* first = container['a'];
        std::string seen;
        // The parameter message hides the loop's variable of the same name; in here it is whatever
        // the owner is being told.
        owner.handler = [&, edit = owner.handler](uint32_t message, MessageWord p1,
                                                  MessageWord p2) {
            const uint16_t code = message == WM_CONTROL ? highHalf(p1) : 0;
            // Removing a while the edit ends moves the rows up, so that c comes to lie where b
            // was. The menu or drag must still be about b, the record under the point when the
            // message was sent.
            if (code == CNN_ENDEDIT)
                send(container, CM_REMOVERECORD, address(&first), halves(1, CHANGE_FREE));
            if (code != CNN_MENU && code != CNN_INITDRAG)
                return edit(message, p1, p2);
            seen = code == CNN_MENU ? container.nameOf(p2)
                                    : reinterpret_cast<const RecordDragged*>(p2)->record->text;
            return true;
        };
        clickOn(container, container.middle('c'));
        stroke("F2");
        type("new");
        const PelPoint point = container.middle('b');
        send(container, message,
             halves(static_cast<uint32_t>(point.x), static_cast<uint32_t>(point.y)));
        // Checks both at once: the edit of c was accepted as "new" before the owner heard of the
        // menu or drag, and the record it heard of is b.
        CHECK_EQUAL(std::string(container['c']->text) + " " + seen, "new b");
    }
}

TEST("a pause after a second click on a heading or the title opens it")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS | VIEW_HEADINGS | VIEW_TITLE);
    const ContainerInfo info{.title = "Title"};
    send(container, CM_SETCNRINFO, address(&info), INFO_TITLE);
    container.addField("One", FIELD_TEXT, offsetof(RecordCore, text), 60);
    container.addField("Two", FIELD_TEXT, offsetof(RecordCore, text), 60);
    CHECK(testRun());
    // Gives a point at half the height of a child window, in the container's coordinates. A
    // window's own rectangle begins at 0, so half its top is the middle.
    const auto middleOf = [&](uint32_t part, int32_t x) {
        PelRect place{};
        WinQueryWindowRect(WinWindowFromID(container, part), &place);
        PelPoint point{x, place.top / 2};
        WinMapWindowPoints(WinWindowFromID(container, part), container, &point, 1);
        return point;
    };
    const PelPoint one = middleOf(CID_LEFTHEADINGS, 20), two = middleOf(CID_LEFTHEADINGS, 120),
                   title = middleOf(CID_TITLE, 20), besideTitle = middleOf(CID_TITLE, 200);
    const struct
    {
        // The two clicks have to hit the same part. One heading after another, or a heading after
        // the title, opens nothing, nor do two clicks in the title's window beside its text.
        PelPoint first, second;
        const char* edited;
    } cases[] = {{one, one, "One"}, {two, two, "Two"}, {title, title, "Title"},
                 {one, two, ""},    {title, one, ""},  {besideTitle, besideTitle, ""}};
    for (const auto& each : cases) {
        check::Case name(each.edited);
        for (const PelPoint& point : {each.first, each.second}) {
            clickOn(container, point);
            endDoubleClick();
        }
        send(container, WM_TIMER, 1);
        // Stays empty if no field is open, which is what the last three cases expect.
        char text[20] = "";
        WinQueryWindowText(fieldIn(container), sizeof text, text);
        CHECK_EQUAL(text, each.edited);
        // No records were added, so this hits empty ground. It closes the field and parts the
        // clicks of this case from those of the next.
        clickOn(container, {100, 60});
        CHECK(testRun());
    }
}

TEST("what is read-only cannot be edited, and the error tells what that is")
{
    // Takes the result of open, so the attempt has been made before the error is asked for.
    // Success gives 0; otherwise the number is copied before its block is freed.
    const auto error = [](bool isOpen) {
        ErrorInfo* const info = isOpen ? nullptr : WinGetErrorInfo(0);
        const uint32_t number = info ? info->error : 0;
        WinFreeErrorInfo(info);
        return number;
    };
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS | VIEW_HEADINGS | VIEW_TITLE);
    container.add("a");
    RecordCore* const record = container['a'];
    FieldInfo* const field = container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text));

    CHECK(open(container, record, field, CID_LEFTDETAILS));
    CHECK(open(container, nullptr, field, CID_LEFTHEADINGS));
    // The view shows a title, but no text has been set for it yet, so there is nothing to edit.
    // The same call succeeds once CM_SETCNRINFO has set one.
    CHECK_EQUAL(error(open(container, nullptr, nullptr, CID_TITLE)), WINERR_NOT_FOUND);
    const ContainerInfo info{.title = "Title"};
    send(container, CM_SETCNRINFO, address(&info), INFO_TITLE);
    CHECK(open(container, nullptr, nullptr, CID_TITLE));
    CHECK(fieldIn(container) != 0);

    field->data |= FIELD_READONLY;
    field->heading |= FIELD_TITLEREADONLY;
    CHECK_EQUAL(error(open(container, record, field, CID_LEFTDETAILS)), WINERR_COLUMN_READ_ONLY);
    // Even without a named field the details view answers for its column, here the only one.
    CHECK_EQUAL(error(open(container, record, nullptr, 7)), WINERR_COLUMN_READ_ONLY);
    CHECK_EQUAL(error(open(container, nullptr, field, CID_LEFTHEADINGS)), WINERR_HEADING_READ_ONLY);
    // Replaces all flags, the read-only one too, so the error that follows is about the kind of
    // data alone.
    field->data = FIELD_NUMBER;
    CHECK_EQUAL(error(open(container, record, field, CID_LEFTDETAILS)), WINERR_NOT_TEXT);
    // Outside the details view the column's kind no longer counts; only the record's own attribute
    // can forbid the edit.
    container.setView(VIEW_NAME);
    CHECK(open(container, record, nullptr, 7));
    record->attributes = RECORD_READONLY;
    send(container, CM_INVALIDATERECORD, address(&container.records['a']), 1);
    CHECK_EQUAL(error(open(container, record, nullptr, 7)), WINERR_OBJECT_READ_ONLY);
    CHECK_EQUAL(fieldIn(container), 0);
}

TEST("an edit ends with its record, its container and its owner's patience")
{
    // Lets the owner pull the ground away at each of the three notices, either by removing all
    // records or by destroying the container. The container must cope with coming back from its
    // own notice to find them gone.
    for (const uint16_t moment : {CNN_BEGINEDIT, CNN_REALLOC, CNN_ENDEDIT})
        for (const bool destroys : {false, true}) {
            ControlOwner owner;
            TestContainer container(owner, VIEW_NAME);
            container.add("ab");
            owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
                // Destroying the container may lead to more notices; the check keeps the handler
                // from acting on a window that is gone.
                if (message != WM_CONTROL || highHalf(p1) != moment || !WinIsWindow(0, container))
                    return false;
                destroys ? WinDestroyWindow(container)
                         : send(container, CM_REMOVERECORD, 0, halves(0, CHANGE_FREE));
                return true;
            };
            // The result is left unchecked, as it depends on the moment: at CNN_BEGINEDIT the
            // record or window vanishes before open returns.
            open(container, container['a'], nullptr, 7);
            stroke("Return");
            // A destroyed container has nothing left to ask; for that case it is enough that the
            // calls above return.
            if (!destroys) {
                CHECK_EQUAL(container.tree(), "");
                CHECK_EQUAL(fieldIn(container), 0);
            }
        }
}

TEST("the owner of an edit never hears of a record that it has removed")
{
    for (const uint16_t moment : {CNN_KILLFOCUS, CNN_REALLOC}) {
        ControlOwner owner;
        TestContainer container(owner, VIEW_NAME);
        container.add("ab");
        // Only a container that has the focus can lose it to the new field, and so send
        // CNN_KILLFOCUS while the edit is opening.
        WinSetFocus(WINDOW_DESKTOP, container);
        bool isRemoved = false;
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
            const uint16_t code = message == WM_CONTROL ? highHalf(p1) : 0;
            if (code == moment && !isRemoved) {
                // Set before the removal, so that notices sent from within it already count as
                // later ones and the records are removed just once.
                isRemoved = true;
                send(container, CM_REMOVERECORD, 0, halves(0, CHANGE_FREE));
            } else if (isRemoved && (code == CNN_BEGINEDIT || code == CNN_ENDEDIT)) {
                CHECK(!reinterpret_cast<const EditData*>(p2)->record);
            }
            return false;
        };
        // A removal at CNN_KILLFOCUS comes while opening, so open fails. CNN_REALLOC comes only
        // with CM_CLOSEEDIT below, so here the field still opens.
        CHECK_EQUAL(open(container, container['a'], nullptr, 7), moment == CNN_REALLOC);
        send(container, CM_CLOSEEDIT);
        CHECK(isRemoved);
        CHECK_EQUAL(fieldIn(container), 0);
    }
}

TEST("Enter ends the edit of one line, and begins a new one in a text of several")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("a");
    Editor editor;
    const auto height = [&] {
        PelRect place{};
        WinQueryWindowRect(fieldIn(container), &place);
        return place.top;
    };
    CHECK(open(container, container['a'], nullptr, 7));
    const int32_t ofOne = height();
    // End drops the selection, without which the new line would replace the "a".
    stroke("End");
    stroke("Shift+Return");
    type("b");
    // The text has two lines by now, so a plain Return adds a third and doesn't end the edit.
    stroke("Return");
    type("c");
    const int32_t ofThree = height();
    CHECK(ofThree > 2 * ofOne);
    // Return would add another line here, so a message ends the edit.
    send(container, CM_CLOSEEDIT);
    CHECK_EQUAL(container['a']->text, "a\nb\nc");
    CHECK(open(container, container['a'], nullptr, 7));
    CHECK_EQUAL(height(), ofThree);
    type("ay"); // copied as a whole line, as a cell of a spread sheet is
    // Makes the text "ay" and a line break, cuts it all and pastes it back. The pasted break at
    // the end is dropped, so the text is one line again and the last Return ends the edit with
    // "ay".
    for (const char* key : {"Shift+Return", "Ctrl+A", "Ctrl+X", "Ctrl+V", "Return"})
        stroke(key);
    CHECK_EQUAL(container['a']->text, "ay");
    CHECK_EQUAL(fieldIn(container), 0);
}

TEST("the field writes where the cell does")
{
    static constexpr struct
    {
        uint32_t alignment;
        int32_t width;
    } columns[] = {{FIELD_LEFT, 150},
                   {FIELD_CENTER, 150},
                   {FIELD_RIGHT, 150},
                   {FIELD_LEFT, 1000}}; // goes on out of sight
    for (const auto& [alignment, width] : columns) {
        ControlOwner owner;
        TestContainer container(owner, VIEW_DETAILS);
        container.add("a");
        FieldInfo* const field =
            container.addField("", FIELD_TEXT | alignment, offsetof(RecordCore, text), width);
        container['a']->text = "Some text";
        CHECK(send(container, CM_INVALIDATERECORD));
        CHECK(testRun());
        const PelRect row = container.place('a');
        // Draws the row's ink as a string, one character for each pixel column: '#' if its darkest
        // pixel is below half brightness, else '.'. The 4 pixels at the top and bottom are left
        // out, so that a frame doesn't count as text.
        const auto ink = [&](int32_t from, int32_t to) {
            std::string columns;
            for (int32_t x = from; x < to; ++x) {
                int32_t darkest = 0xFF;
                for (int32_t y = row.bottom + 4; y < row.top - 4; ++y)
                    darkest = std::min(darkest, pixelOf(container, {x, y}) >> 16);
                columns += darkest < 0x80 ? '#' : '.';
            }
            return columns;
        };
        const std::string all = ink(row.left, std::min(row.right, 280));
        // With "..##.#.." from row.left 0, first is 2, behind is 6 and the text is "##.#". If
        // nothing was drawn, find and rfind both give -1 and the text is one column long, which
        // the check for more than 20 catches.
        const auto first = row.left + static_cast<int32_t>(all.find('#'));
        const auto behind = row.left + static_cast<int32_t>(all.rfind('#')) + 1;
        const std::string text = ink(first, behind);
        CHECK(open(container, container['a'], field, CID_LEFTDETAILS));
        // Takes away the selection, whose colours would otherwise spoil the comparison.
        stroke("End");
        CHECK(fieldIn(container) && text.size() > 20);
        CHECK_EQUAL(ink(first, behind), text);
    }
}

TEST("the owner hears of the scrolling when a hidden record is edited")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("abcdefghijklmnopqrstuvwxyz");
    int32_t moved = 0;
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CONTROL && highHalf(p1) == CNN_SCROLL)
            moved += reinterpret_cast<const ContainerScrolled*>(p2)->amount;
        return false;
    };
    const int32_t before = container.place('a').top;
    CHECK(open(container, container['z'], nullptr, 7));
    // Scrolling on to z moves a upwards by the amount reported, so the sum of all notices must
    // explain where a stands now.
    CHECK(moved > 0 && container.place('a').top == before + moved);

    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_CONTROL && highHalf(p1) == CNN_SCROLL)
            send(container, CM_REMOVERECORD, 0, halves(0, CHANGE_FREE));
        return false;
    };
    // Now z is in sight and a is not, so opening a scrolls, and the owner removes all records in
    // the midst of it. The container must notice and refuse.
    CHECK(!open(container, container['a'], nullptr, 7));
    CHECK_EQUAL(fieldIn(container), 0);
}

TEST("a column out of sight comes into it when it is edited")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS | VIEW_HEADINGS);
    container.add("a");
    constexpr int32_t width = 100;
    FieldInfo* fields[5];
    for (FieldInfo*& field : fields)
        field = container.addField("Title", FIELD_TEXT, offsetof(RecordCore, text), width);
    // The field covers only the visible part of its cell, so a width of at least 100 means that
    // the whole column has come into sight.
    const auto widthInSight = [&] {
        WindowPosition field{};
        WinQueryWindowPos(fieldIn(container), &field);
        return field.cx;
    };
    CHECK(open(container, container['a'], fields[0], CID_LEFTDETAILS));
    // Four tabs lead through fields 1 to 4; the five columns take 500 together, so the table has
    // to scroll on the way.
    for (int count = 1; count < 5; ++count) {
        stroke("Tab");
        CHECK(widthInSight() >= width);
    }
    CHECK(open(container, nullptr, fields[0], CID_LEFTHEADINGS));
    CHECK(widthInSight() >= width);

    // Splits the table behind the first column. Field 4 then belongs to the right part, which has
    // to scroll by itself.
    const ContainerInfo info{.lastLeft = fields[0], .split = width};
    CHECK(send(container, CM_SETCNRINFO, address(&info), INFO_SPLIT | INFO_LASTLEFT));
    CHECK(open(container, container['a'], fields[4], CID_RIGHTDETAILS));
    CHECK(widthInSight() >= width);
}

TEST("a table stays where it is when a text in sight is edited, however wide its column")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS);
    container.add("ab");
    FieldInfo* wide;
    // After the loop, wide is the second column, from 100 to 350, which reaches out of sight.
    for (const uint32_t width : {100, 250})
        wide = container.addField("", FIELD_TEXT, offsetof(RecordCore, text), width);
    container['b']->text = "A text that is wider than what is in sight of its column";
    const int32_t before = container.place('a').left;
    // The column is cut off but the short text "a" is not, so nothing moves. The long text of b
    // does reach out of sight, and there the table shifts to the left.
    CHECK(open(container, container['a'], wide, CID_LEFTDETAILS));
    CHECK_EQUAL(container.place('a').left, before);
    CHECK(open(container, container['b'], wide, CID_LEFTDETAILS));
    CHECK(container.place('a').left < before);
}

TEST("the field grows with what is typed, but not beyond the container")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("abc");
    Editor editor;
    clickOn(container, container.middle('b'));
    stroke("F2");
    const auto place = [&] {
        WindowPosition now{};
        WinQueryWindowPos(fieldIn(container), &now);
        return now;
    };
    const int32_t before = place().cx;
    type("a name with some words");
    const WindowPosition grown = place();
    CHECK(grown.cx > before);
    // 200 wide letters need far more room than there is, so the field must stop at the container's
    // edges, 0 and 300, and not grow with the text.
    type(std::string(200, 'w').c_str());
    const WindowPosition largest = place();
    CHECK(largest.cx > grown.cx && largest.x >= 0 && largest.x + largest.cx <= 300);
}
