/*
 * Checks a list box through the mouse, the keyboard and its own functions: selecting, adding,
 * removing, searching, cursors, sizes and colours. The Fixture puts four texts into a list in a
 * shown frame; placeOf() turns a row into a point on the desktop for clicks, and textsIn() turns
 * the list, or its selected part, into one string to compare. Many checks chain calls within one
 * expression and depend on what the lines before them left in the list, so their order matters.
 */
#include "check.h"
#include "icolor.hpp"
#include "ictlhdr.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "ilistbox.hpp"
#include "tests/frame/testframe.h"

struct Fixture
{
    TestFrame frame;
    IListBox list;

    explicit Fixture(const IListBox::Style& more = IListBox::noStyle)
        : list(1, &frame, &frame, {10, 10, 150, 200}, IListBox::defaultStyle() | more)
    {
        // "Banana" alone has a capital, which lets the search test tell apart whether letter case
        // counts.
        static const char* const fruit[] = {"apple", "Banana", "cherry", "date"};
        list.add(0, fruit, 4);
        frame.show();
        CHECK(testRun());
    }
    PelPoint placeOf(int row) const
    {
        // Finds the middle of a row, counted from the lower edge of the window. In a list 190 high
        // with rows of 16, row 1 is at 190 - 8 - 16 = 166. Row 0 is the top row in sight, so it is
        // item 0 only while the list is not scrolled.
        const long height = list.font().maxCharHeight();
        PelPoint place{20, static_cast<int32_t>(list.size().height() - height / 2 - row * height)};
        WinMapWindowPoints(list.handle(), WINDOW_DESKTOP, &place, 1);
        return place;
    }
};

static std::string textsIn(const IListBox& list,
                           IListBox::Cursor::FilterType filter = IListBox::Cursor::allItems)
{
    // A space follows each text, the last one too, so the expected strings end with a space.
    std::string texts;
    IListBox::Cursor cursor(list, filter);
    for (cursor.setToFirst(); cursor.isValid(); cursor.setToNext())
        texts += std::string(list.elementAt(cursor)) + " ";
    return texts;
}

TEST("the user selects and chooses, and observers and handlers hear of it")
{
    struct Choices : ISelectHandler
    {
        Boolean selected(IControlEvent&) override { return heard += "selected ", true; }
        Boolean enter(IControlEvent&) override { return heard += "enter ", true; }
        std::string heard;
    } choices;
    Fixture f;
    choices.handleEventsFor(&f.frame);
    Listener listener(f.list);
    // The click selects item 1, Down moves on to item 2, and Return chooses that one: two times
    // "selected", then "enter".
    click(f.placeOf(1));
    CHECK(f.list.selection() == 1 && f.list.isSelected(1) && !f.list.isSelected(0));
    testStroke("Down");
    testStroke("Return");
    CHECK(testRun());
    CHECK(f.list.selection() == 2 && f.list.numberOfSelections() == 1);
    CHECK_EQUAL(choices.heard, "selected selected enter ");
    CHECK(listener.hasHeard("IBaseListBox::select") && listener.hasHeard("IBaseListBox::enter"));
    // This list allows a single selection, so selectAll() is refused. Item 4 does not exist, as
    // the indexes run from 0 to 3.
    CHECK_THROWS(IInvalidRequest, f.list.selectAll());
    CHECK_THROWS(IAccessError, f.list.select(4));
}

TEST("items are added where they are wanted")
{
    Fixture f;
    Listener listener(f.list);
    // An index past the end appends, and the result is the place where the item really went.
    CHECK_EQUAL(f.list.add(1000, "end"), 4);
    CHECK(f.list.addAsFirst("start") == 0 && f.list.addAsLast("last") == 6);
    CHECK_EQUAL(textsIn(f.list), "start apple Banana cherry date end last ");
    CHECK_EQUAL(listener.heard, "IListBox::add;IListBox::add;IListBox::add;");

    static const char* const more[] = {"x", "y"};
    // -1 appends as well. For several items the result is the index of the first: x is at 7 and y
    // at 8. Removing item 0 leaves 8 items and moves y to 7.
    CHECK_EQUAL(f.list.add(-1, more, 2), 7);
    CHECK(f.list.remove(0) == 8 && f.list.itemText(7) == "y");
    CHECK(f.list.removeAll().isEmpty() && f.list.selection() == -1);
    CHECK_THROWS(IInvalidParameter, f.list.add(0, more, 0));
    CHECK_THROWS(IInvalidParameter, f.list.add(0, nullptr, 2));

    for (const char* text : {"b", "C", "a"})
        f.list.addAscending(text);
    // The order does not heed letter case; by character codes "C" would come before "a".
    CHECK_EQUAL(textsIn(f.list), "a b C ");
    f.list.setFocus();
    testStroke("Down");
    CHECK(testRun() && f.list.selection() == 0);
    // The new item moves the selected "a" from 0 to 1. Down then reaches 2, which shows that the
    // selection stays with its item and not with its index.
    f.list.addAsFirst("0");
    testStroke("Down");
    CHECK(testRun() && f.list.selection() == 2);
    f.list.removeAll();
    for (const char* text : {"b", "C", "a"})
        f.list.addDescending(text);
    CHECK_EQUAL(textsIn(f.list), "C b a ");
}

TEST("a cursor adds and removes where it stands, and is invalid after any other change")
{
    Fixture f;
    IListBox::Cursor cursor(f.list, IListBox::Cursor::allItems), other = cursor;
    // A new cursor stands nowhere until it is set. Index 4 is one past the last of the four items.
    CHECK(!cursor.isValid() && !cursor.setToNext() && !cursor.setToIndex(4));
    CHECK_THROWS(IInvalidRequest, f.list.elementAt(cursor));
    CHECK_THROWS(IInvalidRequest, f.list.removeAt(cursor));

    CHECK(cursor.setToLast() && other.setToFirst() && !other.setToPrevious());
    // Puts the cursor on an item whatever the failed step back has left, so that the adding below
    // is what makes it invalid.
    other.setToFirst();
    // The cursor that is passed moves to the new item, here index 4; any other one on the list
    // loses its place.
    f.list.addAsNext("fig", cursor);
    CHECK(cursor.asIndex() == 4 && !other.isValid());
    // The item goes in at the cursor, before "fig", and the cursor stands on it. That is why "egg"
    // replaces "elder" and its removal leads to "fig".
    f.list.add("elder", cursor);
    CHECK_EQUAL(textsIn(f.list), "apple Banana cherry date elder fig ");
    f.list.replaceAt("egg", cursor).removeAt(cursor);
    CHECK_EQUAL(f.list.elementAt(cursor), "fig");
    // "fig" was the last item, so nothing moves up for the cursor to stand on.
    CHECK(!f.list.removeAt(cursor).isEmpty() && !cursor.isValid());
    // The cursor may be invalid here: adding the item sets it on index 0.
    f.list.addAsFirst("ananas", cursor);
    CHECK(cursor.setToNext() && f.list.elementAt(cursor) == "apple" && cursor.setToPrevious());
}

TEST("a cursor walks back over selected items, near and far, as it came")
{
    Fixture f(IListBox::multipleSelect);
    f.list.removeAll();
    constexpr unsigned long count = 70;
    for (unsigned long index = 0; index < count; ++index)
        f.list.addAsLast("item");
    IListBox::Cursor cursor(f.list, IListBox::Cursor::selectedItems);
    // With nothing selected there is no last item to find.
    CHECK(!cursor.setToLast());
    // The sets mix neighbours such as 1, 2, 3 with wide gaps such as 0 to 69, and take in both
    // ends of the list.
    for (const std::vector<unsigned long>& selected :
         {std::vector<unsigned long>{0, 69}, {1, 2, 3, 40, 41, 68}, {5}, {0, 1, 33, 34, 66}}) {
        f.list.deselectAll();
        for (const unsigned long index : selected)
            f.list.select(index);
        std::vector<unsigned long> back;
        // The walk goes from the last selected item to the first. Each index is put in front, so
        // the result is in ascending order and can be compared directly.
        for (bool more = cursor.setToLast(); more; more = cursor.setToPrevious())
            back.insert(back.begin(), cursor.asIndex());
        CHECK(back == selected);
    }
}

TEST("several items are selected, if the list box allows it")
{
    Fixture f(IListBox::extendedSelect);
    click(f.placeOf(0));
    // With Control held, the click adds row 2 to the selection instead of replacing row 0.
    testKey("Control_L", true);
    click(f.placeOf(2));
    testKey("Control_L", false);
    CHECK_EQUAL(textsIn(f.list, IListBox::Cursor::selectedItems), "apple cherry ");
    IListBox::Cursor cursor(f.list, IListBox::Cursor::selectedItems);
    CHECK(cursor.setToLast() && cursor.asIndex() == 2);
    CHECK(cursor.setToPrevious() && cursor.asIndex() == 0 && !cursor.setToPrevious());
    cursor.setToFirst();
    // For a cursor over selected items a changed selection is a changed list, so it must be set
    // again. The first selected item is then 2.
    f.list.deselect(0);
    CHECK(!cursor.isValid() && cursor.setToFirst() && cursor.asIndex() == 2);

    CHECK_EQUAL(f.list.selectAll().numberOfSelections(), 4);
    // Extended selection stays on beneath the multiple one, so the four selected items survive the
    // switch.
    CHECK_EQUAL(f.list.enableMultipleSelect().disableMultipleSelect().numberOfSelections(), 4);
    CHECK(f.list.deselectAll().selection() == -1 && f.list.isExtendedSelect());
    // Without either style at most one item can be selected, and the change drops the whole
    // selection.
    CHECK_EQUAL(f.list.selectAll().disableExtendedSelect().numberOfSelections(), 0);
    CHECK_EQUAL(f.list.select(1).select(2).selection(), 2);
    // Turning off a style that is already off clears the selection, too.
    CHECK_EQUAL(f.list.disableMultipleSelect().selection(), -1);
    CHECK_EQUAL(f.list.select(1).disableExtendedSelect().selection(), -1);

    // A range begins at its item, wherever that has gone.
    f.list.enableExtendedSelect();
    click(f.placeOf(1));
    // Banana moves from row 1 to row 2. The range to row 3 is then Banana and cherry; if it still
    // began at row 1, apple would be in it.
    f.list.addAsFirst("ananas");
    testKey("Shift_L", true);
    click(f.placeOf(3));
    testKey("Shift_L", false);
    CHECK_EQUAL(textsIn(f.list, IListBox::Cursor::selectedItems), "Banana cherry ");
}

TEST("texts are found and changed, and items keep what the program gives them")
{
    Fixture f;
    // With isExact letter case counts. The search begins behind the item "after", -1 meaning the
    // start: "e" is found in apple at 0, but behind 0 first in cherry at 2, as Banana has none. A
    // result of -1 means not found.
    const struct
    {
        const char* text;
        bool isExact;
        IListBox::SearchType type;
        long after, found;
    } cases[] = {
        {"banana", false, IListBox::exactMatch, -1, 1},
        {"banana", true, IListBox::exactMatch, -1, -1},
        {"ch", true, IListBox::prefix, -1, 2},
        {"e", true, IListBox::substring, -1, 0},
        {"e", true, IListBox::substring, 0, 2},
        {"e", true, IListBox::exactMatch, -1, -1},
    };
    for (const auto& one : cases)
        CHECK_EQUAL(f.list.locateText(one.text, one.isExact, one.type, one.after), one.found);
    CHECK_THROWS(IAccessError, f.list.locateText(nullptr));

    IListBox::Cursor cursor(f.list, IListBox::Cursor::allItems);
    cursor.setToFirst();
    // A new text leaves cursors valid, unlike adding or removing. The handle needs more than 32
    // bits, so a shortened one would show.
    f.list.setItemText(0, "").setItemText(1, "new").setItemHandle(1, 0x123456789AUL);
    CHECK(cursor.isValid() && f.list.itemText(0) == "" && f.list.itemText(1) == "new");
    // The handle moves with its item from index 1 to 0. The items that were given none answer 0.
    f.list.remove(0);
    CHECK(f.list.itemHandle(0) == 0x123456789AUL && f.list.itemHandle(1) == 0);
    // Three items are left, so 3 is one too many. Reading raises another exception than changing
    // does.
    CHECK_THROWS(IInvalidParameter, f.list.itemText(3));
    CHECK_THROWS(IAccessError, f.list.setItemText(3, "none"));
    CHECK_THROWS(IAccessError, f.list.setItemHandle(3, 1));
    try {
        f.list.select(3);
    } catch (const IException& refusal) {
        CHECK_EQUAL(refusal.text(), "LM_SELECTITEM:There is no such item.");
    }
}

TEST("a list box has room for some rows, and shows those that it is told to")
{
    Fixture f;
    const IFont font(&f.list);
    const ISize before = f.list.minimumSize();
    f.list.setMinimumRows(10).setMinimumCharacters(30);
    // Comparing differences leaves the borders out. Growing by 5 characters and 6 rows to 30 and
    // 10 means that the list starts with 25 characters and 4 rows.
    CHECK(f.list.minimumSize() ==
          before + ISize(5 * font.avgCharWidth(), 6 * font.maxCharHeight()));
    const long height = f.list.minimumSize().height();
    f.list.setItemHeight(84);
    // Each of the ten rows changes by the difference between 84 and the letters' height.
    CHECK_EQUAL(f.list.minimumSize().height(),
                height + 10 * (84 - static_cast<long>(font.maxCharHeight())));
    for (int item = 0; item < 50; ++item)
        f.list.addAsLast("more");
    CHECK_EQUAL(f.list.setTop(20).top(), 20);
    f.list.removeAll();
    // An empty list has no top row, and asking for it is an error instead of 0.
    CHECK_THROWS(IAccessError, f.list.top());

    CHECK(f.list.backgroundColor() == IGUIColor(IColor::listBackground));
    f.list.setColor(IListBox::background, IColor::cyan);
    CHECK(f.list.backgroundColor() == IColor::cyan);
}

TEST("the frame's pointer shows over the scroll bar, too")
{
    Fixture f;
    for (int i = 0; i < 50; ++i)
        f.list.addAsLast("more");
    const ISystemPointerHandle wait(ISystemPointerHandle::wait);
    f.frame.setMousePointer(wait);
    for (const int32_t x : {20, 134}) { // the rows, the bar
        const PelPoint row = f.placeOf(5);
        // placeOf() gives a point 20 from the left edge, so 134 moves it 114 to the right, near
        // the edge of the list, which is 140 wide.
        testPointerTo(row.x + x - 20, row.y);
        CHECK(testRun());
        CHECK_EQUAL(testPointerShape(), wait.value());
    }
}

TEST("the owner is asked for the height of the items it draws")
{
    struct Measure : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            // Every other event is passed on, so the frame works as usual.
            if (event.eventId() != WM_MEASUREITEM)
                return false;
            event.setResult(30);
            // The count is at least 1 here and so also answers that the event was handled.
            return ++asked;
        }
        int asked = 0;
    } measure;
    Fixture f;
    measure.handleEventsFor(&f.frame);
    CHECK(f.list.enableDrawItem().hasOwnerDrawStyle() && measure.asked == 1);
    // The style is already on, so enabling it again does not ask the owner anew, and disabling it
    // does not ask either.
    CHECK(!f.list.enableDrawItem().disableDrawItem().hasOwnerDrawStyle() && measure.asked == 1);
    CHECK_THROWS(IAccessError, f.list.setItemHeight(0));
}
