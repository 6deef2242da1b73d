/*
 * Fills containers with one-letter records, sends them the message under test and compares their
 * state with short strings. tree() writes the levels with brackets, with() lists the records that
 * carry an attribute, place() tells where one is shown. Messages take addresses of records, arrays
 * and callbacks, so these have to live while the send runs. Expected strings build on the steps
 * before them, so the order within a test matters.
 */
#include "testcontainer.h"
#include <stdlib.h>
#include <string.h>

// The message takes an array of record pointers and its length; the address of the parameter
// serves as an array of one. The tests expect 0 for a record taken out and -1 for one that is not
// there. By default the record is given up too, so it must not be read afterwards unless another
// container holds it.
static intptr_t remove(WindowHandle container, RecordCore* record, uint32_t flags = CHANGE_FREE)
{
    return static_cast<intptr_t>(
        send(container, CM_REMOVERECORD, address(&record), halves(1, flags)));
}

TEST("records are inserted at an end, behind another or under a parent")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("abc");
    container.add("xy", 'b');
    CHECK_EQUAL(container.tree(), "ab(xy)c");
    RecordCore* const batch = makeRecords("123");
    CHECK(container.insert(batch, 1, CONTAINER_FIRST));
    CHECK_EQUAL(container.tree(), "1ab(xy)c");
    // The chain starts at 2 here and two records are taken. x is under b but the parent named is
    // a, so the result tells which of them decides.
    CHECK(container.insert(batch->next, 2, address(container['x']), container['a']));
    CHECK_EQUAL(container.tree(), "1ab(x23y)c"); // behind a record counts more than the parent

    CHECK(!container.insert(batch, 1)); // there already
    RecordCore* const stranger = makeRecords("5");
    CHECK(!container.insert(stranger, 2)); // the chain is shorter
    CHECK(!container.insert(stranger, 1, CONTAINER_END, stranger));
    CHECK_EQUAL(container.tree(), "1ab(x23y)c");
    CHECK_EQUAL(container.ask(address(stranger), ORDER_NEXT), signedWord(-1));
    freeRecord(stranger);

    CHECK_EQUAL(container.nameOf(container.ask(address(batch->next), ORDER_PARENT)), "b");
    CHECK_EQUAL(container.nameOf(container.ask(0, ORDER_LAST)), "c");
    CHECK_EQUAL(container.nameOf(container.ask(0, ORDER_FIRST, ORDER_OF_DEPTH)), "1"); // on top
    ContainerInfo info;
    CHECK(send(container, CM_QUERYCNRINFO, address(&info), sizeof info));
    // Records of both levels count: 1, a, b, c and, under b, x, 2, 3, y.
    CHECK_EQUAL(info.recordCount, 8);
}

TEST("records leave with their descendants, alone or all together")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME, CNS_EXTENDEDSEL);
    container.add("abcd");
    container.add("xy", 'b');
    container.emphasize('x', RECORD_CURSORED);
    container.emphasize('b', RECORD_SELECTED);
    ControlLog::taken();
    CHECK_EQUAL(remove(container, container['b']), 0);
    // The letter map keeps x after it has left with its parent b, so the container itself has to
    // find that x is gone.
    CHECK_EQUAL(remove(container, container['x']), -1);
    CHECK_EQUAL(container.tree(), "acd");
    CHECK_EQUAL(container.with(RECORD_CURSORED), "c");
    CHECK_EQUAL(container.with(RECORD_SELECTED), "");
    CHECK_EQUAL(ControlLog::taken(), "");

    for (const char letter : {'a', 'd'})
        container.emphasize(letter, RECORD_SELECTED);
    // Asks from the start each time, because the record found last is gone and can't be the place
    // to go on from.
    while (const MessageWord selected =
               send(container, CM_QUERYRECORDEMPHASIS, CONTAINER_FIRST, RECORD_SELECTED))
        CHECK_EQUAL(remove(container, reinterpret_cast<RecordCore*>(selected)), 0);
    CHECK_EQUAL(container.tree(), "c");
    CHECK_EQUAL(send(container, CM_REMOVERECORD, 0, halves(0, CHANGE_REDRAW | CHANGE_FREE)), 0);
    CHECK_EQUAL(send(container, CM_REMOVERECORD, 0, halves(0, CHANGE_REDRAW | CHANGE_FREE)), 0);
    CHECK_EQUAL(container.tree(), "");
}

TEST("a record may be in several containers, each with attributes of its own")
{
    ControlOwner owner;
    TestContainer one(owner, VIEW_NAME);
    TestContainer other(owner, VIEW_NAME);
    RecordCore* const record = makeRecords("a");
    // The fields in the record are shared and show the container that was asked last. The query
    // has a container write its own values there, so the attributes may be read only after it.
    const auto ask = [&](TestContainer& container) {
        CHECK(send(container, CM_QUERYRECORDINFO, address(&record), 1));
        return record->attributes;
    };
    CHECK(one.insert(record, 1));
    CHECK(other.insert(record, 1));

    constexpr PelPoint place{50, -200};
    record->attributes = RECORD_HIDDEN;
    record->position = place;
    CHECK(send(one, CM_INVALIDATERECORD, address(&record), halves(1, CHANGE_IN_PLACE)));
    CHECK_EQUAL(ask(other), 0);
    CHECK_EQUAL(ask(one), RECORD_HIDDEN);
    TestContainer later(owner, VIEW_NAME);
    // The record reads RECORD_HIDDEN now, left by the query before, yet a container new to it
    // starts with 0.
    CHECK(later.insert(record, 1));
    CHECK_EQUAL(ask(later), 0);
    CHECK(record->position != place);

    CHECK_EQUAL(ask(one), RECORD_HIDDEN);
    // CHANGE_FREE does not end the record here, as other and later still hold it.
    CHECK_EQUAL(remove(one, record), 0);
    CHECK(one.insert(record, 1)); // as programs do that bring a list up to date
    // Unlike later, one had the record before and gives it back its attributes and position.
    CHECK_EQUAL(ask(one), RECORD_HIDDEN);
    CHECK(record->position == place);

    WinDestroyWindow(one); // leaves the record to the other ones
    CHECK_EQUAL(other.tree(), "a");
    freeRecord(record);
    CHECK_EQUAL(other.tree(), "");
}

TEST("every level is sorted by itself, also by a function that contradicts itself")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("dbca");
    container.add("zxy", 'c');
    // The plus makes the lambda a plain function pointer, which fits into a message. The sign is
    // read at each comparison: 1 sorts upwards, -1 downwards.
    const auto byText = +[](const RecordCore* one, const RecordCore* other, void* sign) {
        return (one->text[0] - other->text[0]) * *static_cast<int32_t*>(sign);
    };
    int32_t sign = 1;
    CHECK(send(container, CM_SORTRECORD, address(byText), address(&sign)));
    CHECK_EQUAL(container.tree(), "abc(xyz)d");
    sign = 0; // all alike: nothing moves
    CHECK(send(container, CM_SORTRECORD, address(byText), address(&sign)));
    CHECK_EQUAL(container.tree(), "abc(xyz)d");
    sign = -1;
    CHECK(send(container, CM_SORTRECORD, address(byText), address(&sign)));
    CHECK_EQUAL(container.tree(), "dc(zyx)ba");
    // Answers -1, 0 or 1 at random, so no order can be expected. The sort must still end with
    // seven letters and one pair of brackets, 9 characters.
    const auto never =
        +[](const RecordCore*, const RecordCore*, void*) -> int32_t { return rand() % 3 - 1; };
    CHECK(send(container, CM_SORTRECORD, address(never)));
    CHECK_EQUAL(container.tree().size(), 9);
}

TEST("a comparison may ask for the selection, which is found afterwards, too")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME, CNS_MULTIPLESEL);
    container.add("dcba");
    for (const char letter : {'a', 'd'})
        container.emphasize(letter, RECORD_SELECTED);
    const auto byText = +[](const RecordCore* one, const RecordCore* other, void* asked) {
        static_cast<TestContainer*>(asked)->with(RECORD_SELECTED);
        return one->text[0] - other->text[0];
    };
    CHECK(send(container, CM_SORTRECORD, address(byText), address(&container)));
    // Found in the new order: before the sort, the same query would have given da.
    CHECK_EQUAL(container.with(RECORD_SELECTED), "ad");
}

TEST("a filter sees every record once and may end the objects behind them")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("abcd");
    container.add("xy", 'b');
    std::string seen;
    const auto filter = +[](RecordCore* record, void* storage) {
        *static_cast<std::string*>(storage) += record->text;
        return record->text[0] != 'c' && record->text[0] != 'x';
    };
    CHECK(send(container, CM_FILTER, address(filter), address(&seen)));
    // A parent comes before its children, and these before its next sibling.
    CHECK_EQUAL(seen, "abxycd");
    CHECK_EQUAL(container.with(RECORD_HIDDEN), "xc");
    CHECK_EQUAL(container.place('c').top, 0);
    CHECK(send(container, CM_FILTER, address(filter), address(&seen)));
    // seen goes on growing by six letters a call, so hidden records are asked again, too.
    CHECK_EQUAL(seen.size(), 12);

    // Takes the text away during the call. testRun must then succeed although no record has a text
    // left.
    const auto end = +[](RecordCore* record, void*) {
        record->text = nullptr;
        return true;
    };
    CHECK(send(container, CM_FILTER, address(end)));
    CHECK(testRun());
}

TEST("the row that the user chose stays in sight when rows are sorted, or shown again")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT, CNS_SINGLESEL, {20, 20, 320, 120});
    container.add("abcdefghijklmnopqrstuvwxyz");
    const auto isBackwards = +[](const RecordCore* one, const RecordCore* other, void* forwards) {
        return forwards ? *one->text - *other->text : *other->text - *one->text;
    };
    // y grows upwards, so a row is in sight when it lies wholly between the view's edges.
    const auto isInSight = [&](char letter) {
        const PelRect view = container.viewport(VIEWPORT_WINDOW), row = container.place(letter);
        return row.top <= view.top && row.bottom >= view.bottom;
    };
    WinSetFocus(WINDOW_DESKTOP, container);
    CHECK(send(container, CM_SORTRECORD, address(isBackwards)));
    CHECK(testRun());
    // The cursor was on a, but no key had put it there, so the view stays at the top, where z is
    // now.
    CHECK(!isInSight('a') && isInSight('z')); // it only came first
    // a is the last row now, so Down can't go further, but it makes a the user's choice.
    stroke("Down");
    CHECK(isInSight('a'));
    stroke("Home");
    CHECK(send(container, CM_SORTRECORD, address(isBackwards), true));
    CHECK(isInSight('z'));

    const auto isVowel =
        +[](RecordCore* record, void*) { return !!strchr("aeiou", *record->text); };
    const auto isAny = +[](RecordCore*, void*) { return true; };
    // Leaves a, e, i, o and u. The chosen z is hidden, and the view must not stay down where z
    // was.
    CHECK(send(container, CM_FILTER, address(isVowel)));
    CHECK(testRun());
    CHECK(isInSight('a'));
    CHECK(send(container, CM_FILTER, address(isAny)));
    CHECK(isInSight('z'));
}

TEST("the cursor stays among the records that a filter leaves")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    container.add("abcdefg");
    WinSetFocus(WINDOW_DESKTOP, container);
    const auto isShown = +[](RecordCore* record, void*) { return *record->text % 2 == 0; };
    CHECK(send(container, CM_FILTER, address(isShown)));
    stroke("End"); // from a record that is hidden now
    CHECK_EQUAL(container.with(RECORD_CURSORED), "f");

    const auto remove = [&](char letter) {
        RecordCore* record = container[letter];
        CHECK_EQUAL(send(container, CM_REMOVERECORD, address(&record), halves(1, CHANGE_REDRAW)),
                    0);
        freeRecord(record);
        return container.with(RECORD_CURSORED);
    };
    // The cursor goes from f to d. Removing d passes it on to f; behind f there is only the hidden
    // g, so it goes back to b; after b nothing visible remains.
    stroke("Up");
    CHECK_EQUAL(remove('d'), "f");
    CHECK_EQUAL(remove('f'), "b");
    CHECK_EQUAL(remove('b'), "");
}

TEST("keys go on from what a filter takes away, and begin anew for who comes from a field beside")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT);
    const TestControl field(owner, CLASS_ENTRYFIELD, "", 0, {0, 0, 50, 20});
    container.add("abcdefg");
    const auto filterAway = [&](const char* letters) {
        const auto isLeft = +[](RecordCore* record, void* hidden) {
            return !strchr(static_cast<const char*>(hidden), *record->text);
        };
        CHECK(send(container, CM_FILTER, address(isLeft), address(letters)));
    };
    // The cursor is on d when the filter comes. Down goes to the next record left, e, or f if e is
    // hidden too; with none left behind, it goes back to c. If the focus was in the field
    // meanwhile, Down starts at a.
    const struct
    {
        const char *hidden, *key, *reached;
        bool isInField = false; // while the filter comes
    } cases[] = {
        {"d", "Down", "e"}, {"d", "Up", "c"},    {"cde", "Down", "f"},     {"defg", "Down", "c"},
        {"d", "Home", "a"}, {"abcd", "Up", "e"}, {"d", "Down", "a", true}, {"d", "End", "g", true},
    };
    for (const auto& each : cases) {
        filterAway("");
        WinSetFocus(WINDOW_DESKTOP, container);
        container.emphasize('d', RECORD_CURSORED);
        if (each.isInField)
            WinSetFocus(WINDOW_DESKTOP, field);
        filterAway(each.hidden);
        // Changes nothing if the focus stayed in the container; otherwise this is the entry from
        // the field.
        WinSetFocus(WINDOW_DESKTOP, container);
        stroke(each.key);
        CHECK_EQUAL(container.with(RECORD_CURSORED), each.reached);
    }
}

TEST("texts are searched in the records or in the cells")
{
    ControlOwner owner;
    TestContainer container(owner, VIEW_NAME);
    container.add("abc");
    const char* const texts[] = {"Ärger", "Berg", "bergen"};
    for (int index = 0; index < 3; ++index)
        container["abc"[index]]->text = texts[index];
    const struct
    {
        const char* text;
        bool isPrefix, isCaseSensitive;
        uint32_t view;
        char after;
        const char* found;
    } cases[] = {
        {"ärg", false, false, VIEW_NAME, 0, "Ärger"},
        {"ERG", false, false, VIEW_NAME, 'a', "Berg"},
        {"erg", true, false, VIEW_NAME, 0, ""},
        {"b", true, true, VIEW_NAME, 0, "bergen"},
        {"berg", false, false, VIEW_NAME | SEARCH_WHOLE_TEXT, 0, "Berg"},
        {"berg", false, false, VIEW_NAME | SEARCH_WHOLE_TEXT, 'b', ""},
    };
    for (const auto& c : cases) {
        const RecordSearch search{sizeof search, c.text, c.isPrefix, c.isCaseSensitive, c.view};
        // The search starts behind the record given. Nothing found has to answer 0, which nameOf
        // turns into an empty string.
        const MessageWord after = c.after ? address(container[c.after]) : CONTAINER_FIRST;
        CHECK_EQUAL(container.nameOf(send(container, CM_SEARCHSTRING, address(&search), after)),
                    c.found);
    }
}

TEST("many records are selected and removed one by one without a pause")
{
    constexpr int32_t count = 100000;
    ControlOwner owner;
    TestContainer container(owner, VIEW_TEXT, CNS_EXTENDEDSEL);
    CHECK(container.insert(makeRecords(std::string(count, 'x')), count));
    MessageWord record = container.ask(0, ORDER_LAST);
    for (int32_t selected = 0; selected < count / 2; ++selected) {
        send(container, CM_SETRECORDEMPHASIS, record, halves(1, RECORD_SELECTED));
        record = container.ask(record, ORDER_PREVIOUS);
    }
    CHECK(testRun());
    int32_t removed = 0;
    // The 50000 records that are not selected lie in front. Passing them one by one at each query
    // would take 50000 times 50000 steps, 2.5 billion.
    while ((record = send(container, CM_QUERYRECORDEMPHASIS, CONTAINER_FIRST, RECORD_SELECTED))) {
        send(container, CM_REMOVERECORD, address(&record), halves(1, CHANGE_FREE));
        ++removed;
    }
    CHECK_EQUAL(removed, count / 2);
    ContainerInfo info;
    send(container, CM_QUERYCNRINFO, address(&info), sizeof info);
    CHECK_EQUAL(info.recordCount, count - removed);
}
