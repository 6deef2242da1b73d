/*
 * Drives containers in all their views with clicks, keys and messages and compares what they
 * select, report and place. A test makes a ControlOwner, then a TestContainer with a view and a
 * style, fills it by letters, and finds its records by the same letters. Places are window
 * coordinates that grow upwards, and place() answers also for records that are scrolled out of
 * sight, so scrolling is measured by how far a record moved. Reports to the owner arrive through
 * ControlOwner::handler, a single static slot that either the Reports class or a test's own lambda
 * fills.
 */
#include "testcontainer.h"
#include <string.h>

// The owner's reports with what they say: "a-5 b+5" for lost and gained emphasis.
class Reports
{
public:
    explicit Reports(WindowHandle container)
    {
        ControlOwner::handler = [this, container](uint32_t message, MessageWord p1,
                                                  MessageWord p2) {
            if (message != WM_CONTROL)
                return false;
            if (highHalf(p1) == CNN_EMPHASIS) {
                const auto& change = *reinterpret_cast<EmphasisChanged*>(p2);
                RecordCore* record = change.record;
                // Refreshes the attributes in the program's record from the container. Without it
                // the test below would see whatever state was there before.
                send(container, CM_QUERYRECORDINFO, address(&record), 1);
                // One set bit among the changed ones makes the whole report a gain, and all its
                // bits go into one word, as the 5 in "b+5".
                const bool isGain = record->attributes & change.changed;
                add(record->text + std::string(isGain ? "+" : "-") +
                    std::to_string(change.changed));
            } else if (highHalf(p1) == CNN_ENTER) {
                const auto& enter = *reinterpret_cast<RecordEntered*>(p2);
                // The record may be null here, and the word then ends after its colon.
                add(std::string(enter.byKey ? "key:" : "click:") +
                    (enter.record ? enter.record->text : ""));
            } else if (highHalf(p1) == CNN_EXPAND || highHalf(p1) == CNN_COLLAPSE) {
                // For these two codes p2 is the record itself and not a structure that points to
                // it.
                add((highHalf(p1) == CNN_EXPAND ? "open:" : "close:") + TestContainer::nameOf(p2));
            }
            return false;
        };
    }
    // Empties the text as it hands it out, so each call tells only what came since the last one.
    std::string taken() { return std::exchange(text, {}); }

private:
    void add(const std::string& word) { text += (text.empty() ? "" : " ") + word; }
    std::string text;
};

TEST("clicks and keys select by the container's mode")
{
    const struct
    {
        uint32_t style;
        // Steps are parted by blanks. A lone letter is a click on that record, "shift:" and
        // "ctrl:" are clicks with the key held, "program:" sets the emphasis by message,
        // "without:" filters a record away, and the rest are key strokes.
        const char *steps, *selection, *cursor;
    } cases[] = {
        {CNS_SINGLESEL, "a c", "c", "c"},
        {CNS_SINGLESEL, "a Down Down Up", "b", "b"},
        {CNS_SINGLESEL, "b End Down", "h", "h"},
        {CNS_MULTIPLESEL, "a c a Down space", "bc", "b"},
        {CNS_EXTENDEDSEL, "b shift:d", "bcd", "d"},
        {CNS_EXTENDEDSEL, "d shift:a shift:e", "de", "e"},
        {CNS_EXTENDEDSEL, "a ctrl:c ctrl:e ctrl:c", "ae", "c"},
        {CNS_EXTENDEDSEL, "b Shift+Down Shift+Down Shift+Up", "bc", "c"},
        {CNS_EXTENDEDSEL, "a Shift+End Home", "a", "a"},
        {CNS_EXTENDEDSEL, "c Ctrl+A", "abcdefgh", "c"},
        {CNS_EXTENDEDSEL, "a without:a Ctrl+A", "bcdefgh", "a"},
        {CNS_EXTENDEDSEL, "a g", "g", "g"},
        {CNS_EXTENDEDSEL, "program:c Shift+Down", "cd", "d"},
        {CNS_EXTENDEDSEL, "a program:e shift:g", "efg", "g"},
        {CNS_EXTENDEDSEL, "Shift+Down", "ab", "b"}, // from where the cursor begins
    };
    // The plus turns the lambda into a plain function pointer, whose address can travel in a
    // message. The filter keeps the records whose first letter is not the given one.
    const auto isOther = +[](RecordCore* record, void* letter) {
        return *record->text != *static_cast<const char*>(letter);
    };
    for (const auto& c : cases) {
        ControlOwner owner;
        TestContainer container(owner, VIEW_NAME | VIEW_MINI, c.style);
        container.add("abcdefgh");
        WinSetFocus(WINDOW_DESKTOP, container);
        // The blank at the end gives the last step an end, too. Without it find would return npos,
        // adding 1 would make that 0, and the loop would start over for ever. For "a c " the steps
        // begin at 0 and 2, and 4 ends the loop.
        const std::string steps = std::string(c.steps) + " ";
        for (size_t at = 0; at < steps.size(); at = steps.find(' ', at) + 1) {
            const std::string step = steps.substr(at, steps.find(' ', at) - at);
            const char* held = step.starts_with("shift:")  ? "Shift_L"
                               : step.starts_with("ctrl:") ? "Control_L"
                                                           : nullptr;
            if (held)
                testKey(held, true);
            // The g is left out of the clicks below and typed as a key, which shows that typing a
            // name selects as well.
            if (step.starts_with("program:"))
                container.emphasize(step.back(), RECORD_CURSORED | RECORD_SELECTED);
            else if (step.starts_with("without:"))
                send(container, CM_FILTER, address(isOther), address(&step.back()));
            else if (held || (step.size() == 1 && step != "g"))
                clickOn(container, container.middle(step.back()));
            else
                stroke(step.c_str());
            // Released after every step, so that the next one begins without a held key.
            if (held)
                testKey(held, false);
        }
        CHECK_EQUAL(container.with(RECORD_SELECTED), c.selection);
        CHECK_EQUAL(container.with(RECORD_CURSORED), c.cursor);
    }
}

TEST("the keyboard's place is seen on a selected item, too, while others are selected")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS, CNS_MULTIPLESEL);
    container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text), 200);
    container.add("ab");
    WinSetFocus(WINDOW_DESKTOP, container);
    // The names are one letter long and the column is 200 wide, so the strip from 100 to 110 holds
    // nothing but the row's ground. Any contrast there comes from the frame.
    const auto isFramed = [&](char letter) {
        CHECK(testRun());
        const PelRect row = container.place(letter);
        return contrastIn(container, {100, row.bottom, 110, row.top}) > 0;
    };
    container.emphasize('a', RECORD_CURSORED | RECORD_SELECTED);
    CHECK(!isFramed('a'));
    // The frame tells the cursor's row from other selected ones, so it comes with the second
    // selected row and goes once a is the only one again.
    container.emphasize('b', RECORD_SELECTED);
    CHECK(isFramed('a') && !isFramed('b'));
    container.emphasize('b', RECORD_SELECTED, false);
    CHECK(!isFramed('a') && !isFramed('b'));
}

TEST("a double click opens nothing that came under the pointer between its clicks")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("abc");
    const PelPoint place = container.middle('b');
    Reports reports(container);
    clickOn(container, place);
    // The rows below move up by one, so c now lies where b was clicked. The second click has to
    // count as a first one on c: a selection, and no "click:c" among the reports.
    freeRecord(container['a']);
    clickOn(container, place);
    CHECK_EQUAL(reports.taken(), "b+5 b-5 c+5");
}

TEST("a click beside a name selects its row, unless a band can begin there")
{
    // Only the first entry has to name std::pair, as the braces after it take on the deduced type.
    for (const auto& [style, selection] : {std::pair{CNS_SINGLESEL, "b"}, {CNS_EXTENDEDSEL, ""}}) {
        ControlOwner owner;
        TestContainer container(owner, VIEW_NAME, style);
        container.add("abc");
        // Five pels from the right edge, level with b: in its row but far from its short name.
        clickOn(container,
                {container.viewport(VIEWPORT_WINDOW).right - 5, container.middle('b').y});
        CHECK_EQUAL(container.with(RECORD_SELECTED), selection);
    }
}

TEST("the owner hears what changed, first what was lost")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    container.add("abc");
    Reports reports(container);
    clickOn(container, container.middle('b'));
    CHECK_EQUAL(reports.taken(), "b+5");
    // The second click at one place makes a double click. The selection stays as it was, so no
    // emphasis is reported, just the entering.
    clickOn(container, container.middle('b'));
    stroke("Return");
    CHECK_EQUAL(reports.taken(), "click:b key:b");
    CHECK(container.emphasize('c', RECORD_SELECTED));
    // Setting what is already set succeeds but reports nothing, which is why "c+5" comes once
    // below.
    CHECK(container.emphasize('c', RECORD_SELECTED));
    CHECK(container.emphasize('a', RECORD_INUSE));
    // Whether a record is hidden can't be set as an emphasis; the message fails and leaves no
    // report.
    CHECK(!container.emphasize('a', RECORD_HIDDEN));
    CHECK_EQUAL(reports.taken(), "b-5 c+5 a+8");
    CHECK_EQUAL(container.with(RECORD_SELECTED | RECORD_CURSORED), "c");
}

TEST("a name that is typed ends with the Enter key and where the user goes elsewhere")
{
    ControlOwner owner;
    TestContainer other(owner, VIEW_NAME), container(owner, VIEW_NAME);
    container.add("abcd");
    WinSetFocus(WINDOW_DESKTOP, container);
    // Typed letters gather into one name. If Return didn't end it, the c would be looked up as
    // "bc", which no record is called, and the cursor would stay on b.
    for (const char* key : {"b", "Return", "c"})
        stroke(key);
    CHECK_EQUAL(container.with(RECORD_CURSORED), "c");
    // The focus goes away and comes back, which must also drop the c that was typed. Otherwise the
    // next key would look for "cd".
    WinSetFocus(WINDOW_DESKTOP, other);
    WinSetFocus(WINDOW_DESKTOP, container);
    stroke("d");
    CHECK_EQUAL(container.with(RECORD_CURSORED), "d");
}

TEST("a tree shows what is expanded, by clicks, keys or programs")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TREE | VIEW_NAME | VIEW_MINI);
    container.add("abc");
    container.add("xy", 'b');
    Reports reports(container);
    // A top of 0 stands for a record that isn't shown, here because its parent is closed.
    CHECK_EQUAL(container.place('x').top, 0);
    CHECK_EQUAL(container.with(RECORD_COLLAPSED), "b");
    CHECK(send(container, CM_EXPANDTREE));
    CHECK_EQUAL(reports.taken(), "open:b");
    // Heights grow upwards, so a child's top lies at or below its parent's bottom. The +1 lets the
    // two edges be equal.
    CHECK(container.place('x').top < container.place('b').bottom + 1);
    CHECK(container.place('c').top < container.place('y').bottom + 1);
    CHECK(container.place('x', PART_TEXT).left > container.place('b', PART_TEXT).left);

    clickOn(container, container.middle('y'));
    // Throws away the reports of the click, so that the next check begins with the keys.
    reports.taken();
    for (const char* key : {"Left", "Left", "Right", "Right"})
        stroke(key);
    // Left goes from y to its parent b and then closes it. Right opens it again, and once more
    // goes in to its first child x.
    CHECK_EQUAL(reports.taken(), "y-5 b+5 close:b open:b b-5 x+5");
    const PelRect icon = container.place('b', PART_ICON);
    // The expander has no part of its own to ask for, so it is aimed at 10 pels left of the icon
    // and at half its height.
    const PelPoint expander{icon.left - 10, (icon.bottom + icon.top) / 2};
    clickOn(container, expander);
    CHECK_EQUAL(reports.taken(), "x-5 b+5 close:b");
    clickOn(container, expander);
    clickOn(container, expander); // quickly, but no double click
    CHECK_EQUAL(reports.taken(), "open:b close:b");
    container.setView(VIEW_NAME);
    CHECK_EQUAL(container.place('x').top, 0); // children are for trees only
}

TEST("the keys bring all of an item into sight: deep in a tree, around an icon and for its menu")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TREE | VIEW_NAME, CNS_SINGLESEL, {20, 20, 140, 240});
    const std::string letters = "abcdefghijkl";
    // Each letter becomes the child of the one before, a chain twelve levels deep. In a window 120
    // pels wide the indent alone pushes the last names out of sight.
    for (const char letter : letters)
        container.add({letter}, letter == 'a' ? 0 : letter - 1);
    CHECK(send(container, CM_EXPANDTREE));
    WinSetFocus(WINDOW_DESKTOP, container);
    for (const auto& [key, letter] : {std::pair{"End", 'l'}, {"Home", 'a'}}) {
        stroke(key);
        const PelRect text = container.place(letter, PART_TEXT),
                      area = container.viewport(VIEWPORT_WINDOW);
        CHECK(text.left >= area.left && text.right <= area.right);
        PelRect menu{};
        // The menu belongs at the name of the record with the cursor, so it has to move along with
        // End and Home.
        CHECK(send(container, WM_QUERYMENUPLACE, address(&menu)) && menu == text);
    }

    TestContainer icons(owner, VIEW_ICON, CNS_SINGLESEL, {150, 20, 300, 240});
    icons.add(letters);
    WinSetFocus(WINDOW_DESKTOP, icons);
    const int32_t top = icons.place('a').top;
    stroke("End");
    CHECK(icons.place('a').top != top);
    // Puts l out of sight but leaves the cursor on it. Asking for the menu's place has to scroll
    // it back, as a menu can't open at something unseen.
    CHECK(send(icons, CM_SCROLLWINDOW, SCROLL_VERTICAL, signedWord(-10000)));
    PelRect menu{};
    CHECK(send(icons, WM_QUERYMENUPLACE, address(&menu)));
    CHECK(menu == icons.place('l') && menu.bottom >= icons.viewport(VIEWPORT_WINDOW).bottom);
    CHECK(send(icons, CM_SCROLLWINDOW, SCROLL_VERTICAL, signedWord(-10000)));
    // Space acts on the record with the cursor and must bring it back to the same place as the
    // menu did.
    stroke("space");
    CHECK(icons.place('l') == menu);
    stroke("Home");
    // The first row has to return to its exact top. Scrolling just until the icon itself is seen
    // could leave out the room around it.
    CHECK_EQUAL(icons.place('a').top, top);
}

TEST("where a key leads down out of sight, the first row is a whole one until the end")
{
    ControlOwner owner;
    TestContainer table(owner, VIEW_DETAILS | VIEW_HEADINGS);
    table.addField("Letter", FIELD_TEXT, offsetof(RecordCore, text));
    table.add("abcdefghijklmnopqrstuvwxyz");
    WinSetFocus(WINDOW_DESKTOP, table);
    const PelRect first = table.place('a'), area = table.viewport(VIEWPORT_WINDOW);
    const int32_t height = first.top - first.bottom;
    // With rows of 16 in an area of 200, 8 pels are left over. Without such a rest the first row
    // would be whole after End as well, and the checks below would prove nothing.
    CHECK((area.top - area.bottom) % height); // else all is well by itself
    for (const char* const key : {"Page_Down", "Down", "Page_Down", "Up", "End"}) {
        const check::Case label(key);
        stroke(key);
        // The first record's place is known even when it is far above the area. If it moved by a
        // multiple of the row height, some row begins exactly at the top.
        const bool isWhole = (table.place('a').top - first.top) % height == 0;
        // At the end the last row sits on the lower edge instead, so the rest of the division
        // shows up at the top.
        CHECK_EQUAL(isWhole, key != std::string("End"));
    }
    CHECK_EQUAL(table.place('z').bottom, area.bottom);
}

TEST("an open branch ends where a filter hides all that it holds, and begins with what it leaves")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TREE | VIEW_NAME);
    container.add("ab");
    container.add("xy", 'b');
    CHECK(send(container, CM_EXPANDTREE));
    clickOn(container, container.middle('b'));
    // Hides x, the first child, so Right must go on to y instead of stopping at a record that
    // nobody sees.
    container.filter("aby");
    stroke("Right");
    CHECK_EQUAL(container.with(RECORD_SELECTED), "y");
    container.filter("ab");
    const PelRect icon = container.place('b', PART_ICON);
    // With both children hidden there is nothing to open or close here, and the click must leave
    // the state of b alone.
    clickOn(container, {icon.left - 10, (icon.bottom + icon.top) / 2});
    CHECK_EQUAL(container.with(RECORD_EXPANDED), "b");
}

TEST("a branch may be filled anew as it opens and later, and stays open")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TREE | VIEW_NAME);
    container.add("ab");
    container.add("x", 'a');
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_CONTROL && highHalf(p1) == CNN_EXPAND) {
            // The only child goes away while its parent is being opened, so the container can't
            // rely on the children it knew before it sent the report.
            freeRecord(container['x']);
            container.add("yz", 'a');
        }
        return false;
    };
    CHECK(send(container, CM_EXPANDTREE, address(container['a'])));
    CHECK_EQUAL(container.tree(), "a(yz)b");
    CHECK_EQUAL(container.with(RECORD_EXPANDED), "a");
    CHECK(container.place('z').top > 0);

    // From here on the children change by plain calls; with the handler still there, a later
    // expansion would swap them again.
    owner.handler = nullptr;
    freeRecord(container['y']);
    freeRecord(container['z']);
    container.add("x", 'a');
    // The branch was empty for a moment, but its open state belongs to the record and not to its
    // children.
    CHECK_EQUAL(container.with(RECORD_EXPANDED), "a");
    freeRecord(container['x']);
    // Closing reaches a though it is empty, so the child that is added next comes into a closed
    // branch.
    CHECK(send(container, CM_COLLAPSETREE));
    container.add("x", 'a');
    CHECK_EQUAL(container.with(RECORD_COLLAPSED), "a");
}

TEST("columns lie where programs expect them")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS | VIEW_HEADINGS);
    container.add("ab");
    FontMetrics metrics;
    const SpaceHandle space = WinGetPS(container);
    GpiQueryFontMetrics(space, sizeof metrics, &metrics);
    WinReleasePS(space);
    // All gaps between columns are multiples of the average letter width in the container's own
    // font, so the expected sums are worked out from it.
    const int32_t a = metrics.lAveCharWidth;
    container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text), 50);
    FieldInfo* const hidden = container.addField("No", FIELD_INVISIBLE, 0, 70);
    // The number lies behind the RecordCore in the same memory, in the Letter part, hence the sum
    // of two offsets.
    container.addField("Number", FIELD_NUMBER, sizeof(RecordCore) + offsetof(Letter, number), 80);
    const PelRect row = container.place('a');
    // Three halves of a letter width, rounded up: for a width of 5, 15 - 7 = 8.
    const int32_t behind = 3 * a - 3 * a / 2;
    // The invisible column adds nothing of its 70. What is added as behind is taken off again at
    // the end, so the sum is 130 + 5 * a, or 155 for a width of 5.
    CHECK_EQUAL(row.right - row.left, 50 + behind + a + 80 + 3 * a + a - behind);
    CHECK_EQUAL(row.left, container.viewport(VIEWPORT_WINDOW).left);
    CHECK_EQUAL(container.place('b').top, row.bottom);

    CHECK_EQUAL(send(container, CM_QUERYDETAILFIELDINFO, address(hidden), ORDER_WIDTH), 70);
    const MessageWord first = send(container, CM_QUERYDETAILFIELDINFO, 0, ORDER_FIRST);
    // The order of columns includes the invisible one.
    CHECK_EQUAL(send(container, CM_QUERYDETAILFIELDINFO, first, ORDER_NEXT), address(hidden));
    CHECK_EQUAL(send(container, CM_QUERYDETAILFIELDINFO, first, ORDER_PREVIOUS), 0);
    // The message wants the address of an array of pointers, so the constant pointer is copied
    // into a variable first.
    FieldInfo* leaving = hidden;
    CHECK_EQUAL(send(container, CM_FREEDETAILFIELDINFO, address(&leaving), 1), 1);
    // The helper's own list still has the pointer to the column that was just freed.
    std::erase(container.fields, hidden);
    CHECK(send(container, CM_QUERYDETAILFIELDINFO, first, ORDER_NEXT) != 0);
    // A count of zero means all columns, and the answer is how many remain.
    CHECK_EQUAL(send(container, CM_REMOVEDETAILFIELDINFO, 0, 0), 0);

    PelRect headings;
    WinQueryWindowRect(WinWindowFromID(container, CID_LEFTHEADINGS), &headings);
    CHECK(headings.top > 0);
    CHECK(WinWindowFromID(container, CID_TITLE) != 0);
}

TEST("smaller icons need no scroll bars, and one that comes to the edge moves no others")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_ICON);
    container.add("abc");
    const PelRect area = container.viewport(VIEWPORT_WINDOW);
    container.setView(VIEW_ICON | VIEW_MINI);
    CHECK(container.viewport(VIEWPORT_WINDOW) == area);

    const PelRect b = container.place('b');
    RecordCore* const a = container.records['a'];
    // Brings the position that the container has given the icon into the program's record. The
    // edges below start from it.
    CHECK(send(container, CM_QUERYRECORDINFO, address(&a), 1));
    const PelRect icon = container.place('a', PART_ICON), text = container.place('a', PART_TEXT);
    // The icon near the left edge, its top at the area's top, and its text's bottom at the area's
    // bottom. In an area 200 high, an icon of 32 comes to 168; a text that ends 20 below its icon
    // puts the icon at 20.
    const PelPoint edges[]{{2, a->position.y},
                           {a->position.x, area.top - area.bottom - (icon.top - icon.bottom)},
                           {a->position.x, icon.bottom - text.bottom}};
    for (const PelPoint& edge : edges) {
        a->position = edge;
        CHECK(send(container, CM_INVALIDATERECORD, address(&a), halves(1, 0)));
        CHECK(container.place('b') == b);
        CHECK(container.viewport(VIEWPORT_WINDOW) == area);
    }
}

TEST("icons that were asked for before there was room for them begin at their start")
{
    ControlOwner owner;
    // The empty rectangle gives the container no size, so the icons are laid out without any room
    // when a is asked for.
    TestContainer container(owner, VIEW_ICON, CNS_SINGLESEL, {});
    container.add("abcdefghijkl");
    container.place('a');
    WinSetWindowPos(container, 0, 0, 0, 150, 150, POS_SIZE);
    CHECK(container.place('a').top <= container.viewport(VIEWPORT_WINDOW).top);
}

TEST("a place that comes with icons of another size is where they lie")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_ICON);
    container.add("a");
    const ContainerInfo info{.iconSize = {64, 64}};
    // The size changes before the record comes in. A new layout that is still due for the old
    // icons must not carry off the place that p brings along.
    CHECK(send(container, CM_SETCNRINFO, address(&info), INFO_ICONSIZE));
    RecordCore* placed = makeRecords("p");
    placed->position = {120, 40};
    CHECK(container.insert(placed, 1));
    // insert is used directly and not add, so the letter has to be entered by hand before
    // place('p') can find the record.
    container.records['p'] = placed;
    // Asking for a place makes the container lay out its icons, which is when the position could
    // get lost.
    container.place('p');
    CHECK(send(container, CM_QUERYRECORDINFO, address(&placed), 1));
    CHECK_EQUAL(placed->position.x, 120);
    CHECK_EQUAL(placed->position.y, 40);
}

TEST("icons without a place get one; those of the program stay where they are")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_ICON);
    RecordCore* placed = makeRecords("p");
    placed->position = {120, 40};
    CHECK(container.insert(placed, 1));
    container.records['p'] = placed;
    container.add("abcdef");
    // Window coordinates shift as the view scrolls or changes its size, positions in the workspace
    // don't. An icon at 130 in a window area that starts at 10, with the workspace seen from 0,
    // lies at 120.
    const auto inWorkspace = [&](char letter) {
        const PelRect icon = container.place(letter, PART_ICON);
        const PelRect window = container.viewport(VIEWPORT_WINDOW);
        const PelRect workspace = container.viewport(VIEWPORT_WORKSPACE);
        return PelPoint{icon.left - window.left + workspace.left,
                        icon.bottom - window.bottom + workspace.bottom};
    };
    CHECK_EQUAL(inWorkspace('p').x, 120);
    CHECK_EQUAL(inWorkspace('p').y, 40);
    const PelRect b = container.place('b');
    WinSetWindowPos(container, 0, 0, 0, 200, 150, POS_SIZE);
    CHECK(testRun());
    CHECK_EQUAL(inWorkspace('p').y, 40);
    // A new window size alone must not arrange the icons anew, not even those that the container
    // placed itself.
    CHECK_EQUAL(container.place('b').left, b.left);

    const PelRect a = container.place('a');
    // A search area of one pel just inside the upper edge of a, so that a single record can match.
    const RecordsInRect search{
        sizeof search, {a.left + 15, a.top - 3, a.left + 16, a.top - 2}, 0x2008};
    const MessageWord found =
        send(container, CM_QUERYRECORDFROMRECT, CONTAINER_FIRST, address(&search));
    CHECK_EQUAL(container.nameOf(found), "a");
    // Searching on behind the record that was found yields nothing more.
    CHECK_EQUAL(send(container, CM_QUERYRECORDFROMRECT, found, address(&search)), 0);
    // Arranging is the explicit wish to place everything, and it overrides the program's position,
    // too.
    CHECK(send(container, CM_ARRANGE));
    CHECK(inWorkspace('p').y != 40);
}

TEST("a new icon covers neither one that is hidden nor one between the cells of the others")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_ICON);
    container.add("abc");
    // The record is read, changed and handed back in this order; changing it without the query
    // would start from an old position.
    const auto change = [&](char letter, auto&& how) {
        RecordCore* const record = container[letter];
        CHECK(send(container, CM_QUERYRECORDINFO, address(&record), 1));
        how(*record);
        CHECK(send(container, CM_INVALIDATERECORD, address(&record), 1));
    };
    const int32_t step = container.place('b').left - container.place('a').left;
    // A third of a step puts b across the border of two cells, so both of them are taken.
    change('b', [=](RecordCore& record) { record.position.x += step / 3; });
    change('c', [](RecordCore& record) { record.position.y -= 200; });
    // Hides a while d gets its place. The cell of a is not free for all that, which shows once
    // everything is visible again: d lies in a lower row.
    container.filter("bc");
    container.add("d");
    container.filter("abcd");
    CHECK(container.place('d').top < container.place('a').bottom);
}

TEST("an icon that is moved onto another one lies above it")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_ICON);
    container.add("ab");
    RecordCore *const a = container['a'], *const b = container['b'];
    CHECK(send(container, CM_QUERYRECORDINFO, address(&a), 1));
    CHECK(send(container, CM_QUERYRECORDINFO, address(&b), 1));
    a->position = b->position;
    CHECK(send(container, CM_INVALIDATERECORD, address(&a), 1));
    // The order of depth begins with the topmost record. It was b, or left to chance, until a
    // moved.
    CHECK_EQUAL(container.nameOf(container.ask(0, ORDER_FIRST, ORDER_OF_DEPTH)), "a");
}

TEST("a long name below an icon is parted where that is easy to read")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_ICON);
    container.add("ab");
    // Gives a the text, tells the container to look at all records again, and measures the name as
    // it is laid out, so a broken name has the width of its longest line.
    const auto widthOf = [&](const char* text) {
        container['a']->text = text;
        CHECK(send(container, CM_INVALIDATERECORD));
        const PelRect place = container.place('a', PART_TEXT);
        return place.right - place.left;
    };
    // Equal widths mean that the break falls right behind "picture-0003", and below right behind
    // the underscore.
    CHECK_EQUAL(widthOf("picture-0003.jpeg"), widthOf("picture-0003"));
    CHECK_EQUAL(widthOf("some_more_pictures"), widthOf("some_more_"));
    // Without a sign to break at, the line holds more letters than these ten.
    CHECK(widthOf("picturesofitall") > widthOf("picturesof"));
}

TEST("scrolling stops at the ends, and only the user's is reported")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    container.add("abcdefghijklmnopqrstuvwxyz");
    const PelRect view = container.viewport(VIEWPORT_WINDOW);
    // Drops what was logged while the container was filled, so that the check below sees the
    // scrolling alone.
    ControlLog::taken();
    // Far more than there is to scroll: the amount is cut off at the end, and the message still
    // succeeds.
    CHECK(send(container, CM_SCROLLWINDOW, SCROLL_VERTICAL, 100000));
    CHECK_EQUAL(container.place('z').bottom, view.bottom);
    CHECK(send(container, CM_SCROLLWINDOW, SCROLL_VERTICAL, signedWord(-100000)));
    CHECK_EQUAL(container.place('a').top, view.top);
    CHECK_EQUAL(ControlLog::taken(), "");
    // The first record is at the top here, so the distance to its bottom is the height of a row.
    const int32_t row = view.top - container.place('a').bottom;
    // The message of the scroll bar stands for the user, and unlike the two calls above it is
    // reported to the owner.
    send(container, WM_VSCROLL, 1, halves(0, SCROLL_LINEDOWN));
    CHECK_EQUAL(container.place('a').top, view.top + row);
    CHECK_EQUAL(ControlLog::taken(), "control7:" + std::to_string(CNN_SCROLL));
    WinSetFocus(WINDOW_DESKTOP, container);
    stroke("End");
    CHECK_EQUAL(container.place('z').bottom, view.bottom);

    WinSetWindowPos(container, 0, 0, 0, 60, 80, POS_SIZE);
    container.setView(VIEW_TEXT | VIEW_FLOWED);
    stroke("Home");
    int32_t moved = 0;
    // Set after Home, so that only the way to the end is added up. The flowed view scrolls
    // sideways, and the sum has to match how far a went left.
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CONTROL && highHalf(p1) == CNN_SCROLL)
            moved += reinterpret_cast<const ContainerScrolled*>(p2)->amount;
        return false;
    };
    const int32_t before = container.place('a').left;
    stroke("End");
    CHECK(moved > 0 && container.place('a').left == before - moved);
}

TEST("a container that is emptied and filled anew shows its first records")
{
    for (const uint32_t view :
         std::initializer_list<uint32_t>{VIEW_TEXT, VIEW_TEXT | VIEW_FLOWED, VIEW_ICON}) {
        ControlOwner owner;
        TestContainer container(owner, view, CNS_SINGLESEL, {20, 20, 120, 100});
        container.add("abcdefghijklmnopqrstuvwxyz");
        const PelRect first = container.place('a');
        // A view may scroll in one direction only; the other message then changes nothing, and the
        // check below asks just that something moved.
        for (const uint32_t direction : {SCROLL_VERTICAL, SCROLL_HORIZONTAL})
            send(container, CM_SCROLLWINDOW, direction, 100000);
        CHECK(container.place('a') != first);
        // A count of zero removes all records. If the container kept its scroll position for them,
        // the new a would begin out of sight.
        send(container, CM_REMOVERECORD, 0, halves(0, CHANGE_FREE | CHANGE_REDRAW));
        container.add("abcdefghijklmnopqrstuvwxyz");
        CHECK(container.place('a') == first);
    }
}

TEST("what is in sight stays there when items get another size or lines another length")
{
    const struct
    {
        uint32_t view, style;
    } cases[] = {{VIEW_NAME, 0},
                 {VIEW_NAME | VIEW_FLOWED, 0},
                 {VIEW_DETAILS, 0},
                 {VIEW_ICON, CNS_AUTOPOSITION}};
    for (const auto& [view, style] : cases) {
        check::Case name(view);
        ControlOwner owner;
        TestContainer container(owner, view, CNS_SINGLESEL | style);
        // Gives the rows of the details view an icon, so that they too change their height with
        // VIEW_MINI.
        container.addField("", FIELD_ICON, offsetof(RecordCore, icon));
        std::string letters;
        // From '0' to 'z' there are 75 signs, enough for the cursor's record to lie well beyond
        // the first page in each view.
        for (char letter = '0'; letter <= 'z'; ++letter)
            letters += letter;
        container.add(letters);
        WinSetFocus(WINDOW_DESKTOP, container);
        container.emphasize('Q', RECORD_CURSORED);
        stroke("Down");
        const auto isInSight = [&] {
            const PelRect place = container.place(container.with(RECORD_CURSORED)[0]),
                          window = container.viewport(VIEWPORT_WINDOW);
            // The right edge isn't asked for, since an item may be wider than the window. It has
            // to begin inside.
            return place.left >= window.left && place.left < window.right &&
                   place.bottom >= window.bottom && place.top <= window.top;
        };
        CHECK(isInSight());
        container.setView(view | VIEW_MINI);
        CHECK(isInSight());
        WinSetWindowPos(container, 0, 0, 0, 200, 150, POS_SIZE);
        CHECK(testRun());
        CHECK(isInSight());
        // The first record gets the long name, so everything behind it may shift while it is
        // itself out of sight.
        container['0']->text = "a name that is much longer";
        CHECK(send(container, CM_INVALIDATERECORD));
        CHECK(isInSight());
    }
}

TEST("silent changes are there at the next paint, whoever causes it")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    container.add("ab");
    container.emphasize('b', RECORD_SELECTED);
    CHECK(testRun());
    // In the second row and right of its name, where the pel has the colour of the selection.
    const PelPoint second{container.viewport(VIEWPORT_WINDOW).right - 5, container.middle('b').y};
    const int32_t marked = pixelOf(container, second);
    RecordCore* record = container['a'];
    // Without CHANGE_REDRAW the removal must not paint by itself, so the second row still looks
    // selected after testRun.
    CHECK_EQUAL(send(container, CM_REMOVERECORD, address(&record), halves(1, CHANGE_FREE)), 0);
    CHECK(testRun());
    CHECK_EQUAL(pixelOf(container, second), marked);
    // One pel in a corner is enough to cause a paint, which then has to bring the whole picture up
    // to date: b has moved up, and the second row is empty.
    const PelRect corner{0, 0, 1, 1};
    WinInvalidateRect(container, &corner, false);
    CHECK(testRun());
    CHECK(pixelOf(container, second) != marked);
}

// There is nothing to compare here; the test passes when each step can be taken. The records or
// the window vanish in the middle of painting, expanding, clicking, typing and scrolling, so the
// container has to look again at what is left after every report it sends.
TEST("a container may be emptied or destroyed in its own reports")
{
    for (const uint32_t moment : {WM_CONTROL, WM_DRAWITEM})
        for (const bool destroys : {false, true})
            for (const uint32_t view : {VIEW_ICON, VIEW_TREE, VIEW_DETAILS}) {
                ControlOwner owner;
                // VIEW_OWNERDRAW makes the container ask its owner to draw, which brings the
                // WM_DRAWITEM that half of the cases wait for.
                TestContainer container(owner, view | VIEW_NAME | VIEW_OWNERDRAW | VIEW_HEADINGS,
                                        CNS_EXTENDEDSEL);
                container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text), 50);
                container.add("abcd");
                container.add("xy", 'b');
                owner.handler = [&](uint32_t message, MessageWord, MessageWord) {
                    // Once the window is gone, a late message must not be answered with another
                    // call to it.
                    if (message != moment || !WinIsWindow(0, container))
                        return false;
                    destroys ? WinDestroyWindow(container)
                             : send(container, CM_REMOVERECORD, 0, halves(0, CHANGE_FREE));
                    return false;
                };
                WinInvalidateRect(container, nullptr, true);
                CHECK(testRun());
                send(container, CM_EXPANDTREE);
                clickOn(container, {60, 180});
                // The second click at the same place makes a double click and so leads to the
                // report of entering, if the container still lives.
                clickOn(container, {60, 180});
                for (const char* key : {"Down", "Shift+End", "Return", "space"})
                    stroke(key);
                send(container, WM_VSCROLL, 1, halves(0, SCROLL_PAGEDOWN));
            }
}

TEST("larger letters get more room below icons, but not where icons have their places")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_ICON, CNS_SINGLESEL, {20, 20, 620, 240});
    const auto enlarge = [&](const char* font) {
        // The length includes the zero at the end of the string.
        WinSetPresParam(container, PP_FONT, static_cast<uint32_t>(strlen(font)) + 1, font);
        CHECK(testRun());
    };
    const auto distance = [&] { return container.place('b').left - container.place('a').left; };
    enlarge("16.Helv");
    container.add("ab");
    const int32_t first = distance();
    CHECK(first > 96);
    enlarge("24.Helv");
    // The icons keep the distance they were given with the smaller letters, until CM_ARRANGE lays
    // them out by the new ones.
    CHECK_EQUAL(distance(), first);
    CHECK(send(container, CM_ARRANGE));
    CHECK(distance() > first);
}

TEST("a drag over the ground selects what it goes over")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_ICON, CNS_EXTENDEDSEL);
    container.add("abcd");
    const PelRect a = container.place('a'), b = container.place('b');
    // Starts just outside the corner of a, on the ground, as a press on an icon would select or
    // drag it instead.
    pointTo(container, {a.left - 3, a.bottom - 3});
    button(true);
    pointTo(container, {b.right + 1, b.top - 3});
    CHECK_EQUAL(container.with(RECORD_SELECTED), "ab");
    // The band shrinks while the button is still down, and b has to lose what the band alone gave
    // it.
    pointTo(container, {b.left - 5, b.top - 3});
    CHECK_EQUAL(container.with(RECORD_SELECTED), "a");
    pointTo(container, {b.right + 1, b.top - 3});
    button(false);
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);

    pointTo(container, container.middle('b')); // all of them may be meant, for a drag
    button(true);
    // A press on a selected icon leaves the others selected. Only the release without a move says
    // that a click was meant, and then b alone remains.
    CHECK_EQUAL(container.with(RECORD_SELECTED), "ab");
    button(false);
    CHECK_EQUAL(container.with(RECORD_SELECTED), "b");
}

TEST("a drag over rows selects them, but not a click whose selection moves the container")
{
    // The plus gives the single view the integer type that the combined one has, which the list
    // needs for its deduction.
    for (const uint32_t view : {VIEW_DETAILS | VIEW_HEADINGS, +VIEW_TEXT}) {
        ControlOwner owner;
        TestContainer container(owner, view, CNS_EXTENDEDSEL);
        container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text), 50);
        container.add("abcdef");
        const auto rowOf = [&](char letter) {
            const PelRect place = container.place(letter);
            return PelPoint{place.left + 8, (place.bottom + place.top) / 2};
        };
        const auto drag = [&](char from, char to) {
            pointTo(container, rowOf(from));
            button(true);
            pointTo(container, rowOf(to));
            button(false);
        };
        drag('d', 'b');
        CHECK_EQUAL(container.with(RECORD_SELECTED), "bcd");
        // The press is on a selected row, yet the drag starts a new selection: b is gone, and e is
        // added.
        drag('c', 'e'); // of what is selected
        CHECK_EQUAL(container.with(RECORD_SELECTED), "cde");
        // With Ctrl held the rows from before are kept, so a and b join c, d and e.
        testKey("Control_L", true);
        drag('a', 'b');
        drag('d', 'f'); // takes out
        testKey("Control_L", false);
        CHECK_EQUAL(container.with(RECORD_SELECTED), "abce");

        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
            if (message == WM_CONTROL && highHalf(p1) == CNN_EMPHASIS)
                WinSetWindowPos(container, 0, 20, 60, 0, 0, POS_MOVE);
            return false;
        };
        pointTo(container, rowOf('b'));
        button(true);
        // Makes the container look at the resting pointer again. The window has moved beneath it,
        // so another row is there now, but the mouse never moved and b must stay the only one.
        send(container, WM_TIMER, 2);
        button(false);
        CHECK_EQUAL(container.with(RECORD_SELECTED), "b");
    }
}

TEST("what is selected stays so beside a band with Ctrl, and after a click on a heading")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS | VIEW_HEADINGS, CNS_EXTENDEDSEL);
    container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text), 50);
    container.add("abcd");
    container.emphasize('a', RECORD_SELECTED);
    const PelRect data = container.viewport(VIEWPORT_WINDOW), d = container.place('d');
    // Five pels above the data lie the headings, where a click must not clear the selection.
    clickOn(container, {data.left + 20, data.top + 5});
    CHECK_EQUAL(container.with(RECORD_SELECTED), "a");

    container.emphasize('a', RECORD_CURSORED);
    testKey("Control_L", true);
    // Begins on the empty ground below the last row, so a band starts. Going up over the edge of d
    // adds it to a, and coming back takes it off again.
    pointTo(container, {data.left + 20, d.bottom - 5});
    button(true);
    pointTo(container, {data.left + 30, d.bottom + 5});
    CHECK_EQUAL(container.with(RECORD_SELECTED), "ad");
    pointTo(container, {data.left + 30, d.bottom - 5});
    CHECK_EQUAL(container.with(RECORD_SELECTED), "a");
    pointTo(container, {data.left + 30, d.bottom + 5});
    button(false);
    testKey("Control_L", false);
    CHECK_EQUAL(container.with(RECORD_SELECTED), "ad");
    // A band with Ctrl adds to the selection but leaves the cursor alone; without Ctrl, below, the
    // cursor goes to the row that remains.
    CHECK_EQUAL(container.with(RECORD_CURSORED), "a");

    pointTo(container, {data.left + 60, d.bottom - 5});
    button(true);
    pointTo(container, {data.left + 30, d.bottom + 5});
    button(false);
    CHECK_EQUAL(container.with(RECORD_SELECTED), "d");
    CHECK_EQUAL(container.with(RECORD_CURSORED), "d"); // which keys open or edit now
}

TEST("a drag goes on while the mouse rests below the container")
{
    ControlOwner owner;
    // The container begins 120 above the owner's lower edge and is 80 high, too low for eight
    // rows, so the drag must scroll to reach h.
    TestContainer container(owner, VIEW_NAME, CNS_EXTENDEDSEL, {20, 120, 320, 200});
    container.add("abcdefgh");
    const PelRect a = container.place('a');
    pointTo(container, {a.right + 100, a.top - 1});
    button(true);
    int32_t scrolled = 0;
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CONTROL && highHalf(p1) == CNN_SCROLL)
            scrolled += reinterpret_cast<const ContainerScrolled*>(p2)->amount;
        return false;
    };
    pointTo(container, {a.left + 1, -10});
    // The mouse sends nothing while it rests, so the timer carries the drag on. The messages are
    // sent by hand, which spares the test from waiting.
    for (int i = 0; i < 100; ++i)
        send(container, WM_TIMER, 2);
    CHECK_EQUAL(container.with(RECORD_SELECTED), "abcdefgh");
    // Every step has been reported, and together they are just how far the first row went up.
    CHECK(scrolled > 0 && container.place('a').top == a.top + scrolled);
    button(false);
}

TEST("the split bar moves with the mouse")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS | VIEW_HEADINGS);
    container.add("ab");
    const ContainerInfo info{
        .lastLeft = container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text), 50),
        .split = 120};
    container.addField("Other", FIELD_TEXT, offsetof(RecordCore, text), 50);
    CHECK(send(container, CM_SETCNRINFO, address(&info), INFO_SPLIT | INFO_LASTLEFT));
    CHECK_EQUAL(container.viewport(VIEWPORT_WINDOW).right, 120);
    CHECK_EQUAL(container.place('a', 0, true).left, container.viewport(VIEWPORT_WINDOW, true).left);
    for (const int32_t to : {2000, 150}) { // the bar stays in sight
        // Asked for anew each time, as the bar didn't follow the pointer to 2000 but stopped
        // within the container.
        const int32_t bar = container.viewport(VIEWPORT_WINDOW).right;
        pointTo(container, {bar + 1, 100});
        button(true);
        pointTo(container, {to, 100});
        button(false);
    }
    CHECK_EQUAL(container.viewport(VIEWPORT_WINDOW).right, 150);
    container.setView(VIEW_NAME);
    // Only the details view has two halves. The split itself is kept and shows again when that
    // view returns.
    CHECK_EQUAL(container.viewport(VIEWPORT_WINDOW, true).right, 0);

    container.setView(VIEW_DETAILS);
    CHECK(container.viewport(VIEWPORT_WINDOW, true).right > 0);
    send(container, CM_REMOVEDETAILFIELDINFO, address(&info.lastLeft), 1);
    CHECK_EQUAL(container.viewport(VIEWPORT_WINDOW, true).right, 0); // nothing is left of it
}

TEST("the arrow keys go through both halves of a split view")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS);
    container.add("a");
    const ContainerInfo info{
        .lastLeft = container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text), 200),
        .split = 150};
    container.addField("Other", FIELD_TEXT, offsetof(RecordCore, text), 200);
    CHECK(send(container, CM_SETCNRINFO, address(&info), INFO_SPLIT | INFO_LASTLEFT));
    WinSetFocus(WINDOW_DESKTOP, container);
    // Repeats the key until neither half moves any more, and notes each change from one half to
    // the other once: left, left, right gives "lr".
    const auto moves = [&](const char* key) { // of which half, one after the other
        std::string halves;
        for (PelRect left = container.place('a'), right = container.place('a', 0, true);;) {
            stroke(key);
            const PelRect newLeft = container.place('a'), newRight = container.place('a', 0, true);
            const char half = newLeft.left != left.left     ? 'l'
                              : newRight.left != right.left ? 'r'
                                                            : 0;
            if (!half)
                return halves;
            if (!halves.ends_with(half))
                halves += half;
            left = newLeft;
            right = newRight;
        }
    };
    CHECK_EQUAL(moves("Right"), "lr");
    CHECK_EQUAL(moves("Left"), "rl");
}

TEST("the owner hears when the end of the records comes near")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    container.add("abcdefghijklmnopqrstuvwxyz");
    // With 3 set, the report comes when the end is near, before it is reached.
    const ContainerInfo info{.delta = 3};
    send(container, CM_SETCNRINFO, address(&info), INFO_DELTA);
    std::string heard;
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CONTROL && highHalf(p1) == CNN_DELTA)
            heard += std::to_string(reinterpret_cast<const DeltaReached*>(p2)->end) + " ";
        return false;
    };
    for (const uint32_t message : {WM_VSCROLL, WM_HSCROLL}) {
        check::Case name(message);
        const auto scroll = [&](uint32_t code) { send(container, message, 1, halves(0, code)); };
        heard.clear();
        // As many steps as there are rows, so the end is reached and passed whatever the window's
        // height. The surplus steps must not report it again.
        for (int line = 0; line < 26; ++line)
            scroll(SCROLL_LINEDOWN);
        // Coming near and arriving are two reports, each of them heard once.
        CHECK_EQUAL(heard, std::to_string(DELTA_BOTTOM) + " " + std::to_string(DELTA_END) + " ");
        heard.clear();
        for (int line = 0; line < 26; ++line)
            scroll(SCROLL_LINEUP);
        CHECK_EQUAL(heard, std::to_string(DELTA_TOP) + " " + std::to_string(DELTA_HOME) + " ");
        // The second round needs columns that run sideways, which a small flowed view gives.
        WinSetWindowPos(container, 0, 0, 0, 60, 80, POS_SIZE);
        container.setView(VIEW_TEXT | VIEW_FLOWED);
    }
}

TEST("earlier rows that come when the user reaches the start leave in sight what he has there")
{
    using Way = void (*)(const TestContainer&);
    const Way ways[] = {
        [](const TestContainer&) { stroke("Home"); },
        [](const TestContainer& container) {
            send(container, WM_VSCROLL, 1, halves(0, SCROLL_PAGEUP));
        },
        [](const TestContainer& container) { // by the scroll bar's box
            send(container, CM_SCROLLWINDOW, SCROLL_VERTICAL, 100000);
            CHECK(testRun());
            const PelRect area = container.viewport(VIEWPORT_WINDOW);
            // Scrolled to the end, the box lies at the bottom of the bar, right of the records.
            // Pulling it to the top reaches the start in one drag.
            pointTo(container, {area.right + 8, area.bottom + 20});
            button(true);
            pointTo(container, {area.right + 8, area.top});
            button(false);
        },
    };
    for (const Way& way : ways) {
        const check::Case label(&way - ways);
        ControlOwner owner;
        TestContainer container(owner, VIEW_TEXT);
        container.add("abcdefghijklmnopqrst");
        const ContainerInfo info{.delta = 1};
        send(container, CM_SETCNRINFO, address(&info), INFO_DELTA);
        // Leaves the start before the handler is there, so that the first arrival it counts is the
        // one that way causes.
        send(container, CM_SCROLLWINDOW, SCROLL_VERTICAL, 100);
        int times = 0;
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
            if (message == WM_CONTROL && highHalf(p1) == CNN_DELTA &&
                reinterpret_cast<const DeltaReached*>(p2)->end == DELTA_HOME) {
                ++times;
                // Lays out the list in the middle of the report, so the insertion meets places
                // that are already worked out.
                container.place('a'); // a program may look at the list before
                CHECK(container.insert(makeRecords("12345"), 5, CONTAINER_FIRST));
            }
            return false;
        };
        WinSetFocus(WINDOW_DESKTOP, container);
        way(container);
        // The five new rows lie above a, which keeps its place at the top instead of being pushed
        // down.
        CHECK_EQUAL(container.place('a').top, container.viewport(VIEWPORT_WINDOW).top);
        CHECK_EQUAL(times, 1);
        way(container);
        // The user now reaches the new first row, and that is another arrival. The count of 1
        // above shows that the insertion itself didn't cause one.
        CHECK_EQUAL(times, 2);
    }
}

TEST("a longer text can be scrolled to as soon as the container hears of it")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    container.add("abc");
    const PelRect before = container.viewport(VIEWPORT_WINDOW);
    const std::string longer(200, 'm');
    RecordCore* record = container['b'];
    record->text = longer.c_str();
    CHECK(send(container, CM_INVALIDATERECORD, address(&record), halves(1, CHANGE_CONTENT)));
    // The horizontal scroll bar takes its room from below, so the lower edge of the view moves up.
    CHECK(container.viewport(VIEWPORT_WINDOW).bottom > before.bottom);
    // There is no testRun before this: the range to scroll must be known from the message on, not
    // from the next paint.
    CHECK(send(container, CM_SCROLLWINDOW, SCROLL_HORIZONTAL, 100000));
    CHECK_EQUAL(container.place('b').right, before.right);
}

TEST("columns are as wide as what they hold, and their headings follow them")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_DETAILS | VIEW_HEADINGS);
    FieldInfo* const name = container.addField("N", FIELD_TEXT, offsetof(RecordCore, text));
    container.addField("Number", FIELD_NUMBER, sizeof(RecordCore) + offsetof(Letter, number));
    container.add("abc");
    container.add(std::string(4000, 'x'));
    const WindowHandle headings = WinWindowFromID(container, CID_LEFTHEADINGS);
    // One row of the headings' pels as text: a dot for the ground at {0, 0}, a hash for anything
    // else. Such strings show where two pictures part.
    const auto picture = [&] {
        std::string pels;
        for (int32_t x = 0; x < 200; ++x)
            pels += pixelOf(headings, {x, 9}) == pixelOf(headings, {0, 0}) ? '.' : '#';
        return pels;
    };
    const auto widthAfter = [&](const std::function<void()>& change) {
        change();
        CHECK(testRun());
        const std::string shown = picture();
        // Paints everything again and compares. If the container had refreshed too little after
        // the change, the first picture would differ from this one.
        WinInvalidateRect(container, nullptr, true);
        CHECK(testRun());
        CHECK_EQUAL(shown, picture());
        return send(container, CM_QUERYDETAILFIELDINFO, address(name), ORDER_WIDTH);
    };
    const auto rename = [&](char letter, const char* text) {
        container[letter]->text = text;
        RecordCore* record = container[letter];
        CHECK(send(container, CM_INVALIDATERECORD, address(&record), halves(1, CHANGE_CONTENT)));
    };
    const MessageWord narrow = widthAfter([] {});
    const MessageWord longer = widthAfter([&] { rename('b', "longer"); });
    const MessageWord longest = widthAfter([&] { rename('c', "the longest"); });
    CHECK(narrow < longer && longer < longest);
    // The widest name is gone, so the column shrinks, but only to what b still needs.
    CHECK_EQUAL(widthAfter([&] { rename('c', "c"); }), longer);
    const auto isShort = [](RecordCore* record, void*) { return strlen(record->text) == 1; };
    const auto isAny = [](RecordCore*, void*) { return true; };
    // They don't jump while the user types what he looks for.
    CHECK_EQUAL(widthAfter([&] { send(container, CM_FILTER, address(+isShort)); }), longer);
    CHECK_EQUAL(widthAfter([&] { send(container, CM_INVALIDATEDETAILFIELDINFO); }), longer);
    // The 8 is the seven letters of the font's name and the zero behind them.
    CHECK(widthAfter([&] { WinSetPresParam(container, PP_FONT, 8, "24.Helv"); }) > longer);
    CHECK_EQUAL(widthAfter([&] { WinRemovePresParam(container, PP_FONT); }), longer);
    // Changed without telling the container. The filter that follows shows all records again and
    // makes it measure them, which brings the width back to the first one.
    container['b']->text = "b";
    CHECK_EQUAL(widthAfter([&] { send(container, CM_FILTER, address(+isAny)); }), narrow);

    // Changed without a word, as a total when one of its lines goes.
    container['a']->text = "longer";
    CHECK_EQUAL(widthAfter([&] { send(container, CM_INVALIDATEDETAILFIELDINFO); }), longer);
}

TEST("letters that are higher than a row are seen whole, also beside the selection")
{
    for (const uint32_t view : {VIEW_TEXT, VIEW_NAME, VIEW_DETAILS}) {
        check::Case label(view);
        ControlOwner owner;
        TestContainer container(owner, view);
        container.addField("Name", FIELD_TEXT, offsetof(RecordCore, text));
        RecordCore* const first = makeRecords("abcd");
        // Each record gets the letters in its own buffer, before the container sees them. The four
        // in the insert below has to match the length of this list.
        for (RecordCore* record = first; record; record = record->next)
            strcpy(letterOf(record).text, HIGH_LETTERS);
        CHECK(container.insert(first, 4));
        CHECK(testRun());
        CHECK(keepsHighLetters(container));
    }
}
