/*
 * Checks which view, titles, selection and columns a container has and what it paints. Settings
 * are changed through calls and clicks and then asked back, while painted results are checked by
 * reading pixels after testRun. A column reads its values from objects and has to be in a
 * container before it can be asked for them. Columns made with new are deleted by the container
 * after setDeleteColumnsOnClose, or by the test once they are in none. Icons on a scaled screen
 * are checked in a child run, which reports through its exit code.
 */
#include "check.h"
#include "icnrcol.hpp"
#include "idate.hpp"
#include "ifont.hpp"
#include "igbitmap.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "itime.hpp"
#include "platform/controls/container.h"
#include "testcontainer.h"
#include <cstddef>
#include <map>

using Column = IContainerColumn;

TEST("a container has one view at a time, and keeps small icons and titles")
{
    TestFrame frame;
    TestContainer container(frame);
    // Joins the words for the views that hold, in the order of the calls below, so a bit left over
    // from the view before shows up as an extra word.
    const auto state = [&] {
        std::string all;
        const auto add = [&](const char* name, bool holds) { all += holds ? name : ""; };
        add("text ", container.isTextView());
        add("name ", container.isNameView());
        add("icon ", container.isIconView());
        add("details ", container.isDetailsView());
        add("tree ", container.isTreeView());
        add("flowed ", container.isFlowed());
        return all;
    };
    CHECK_EQUAL(state(), "icon ");
    container.showMiniIcons().showTitle();
    // Flowed views are followed by others that aren't, so a container that forgot to end the flow
    // would fail at the next one: text flowed, then details.
    const struct
    {
        const char* name;
        ICnrCtl& (ICnrCtl::*show)();
    } cases[] = {
        {"text flowed ", &ICnrCtl::showFlowedTextView}, {"details ", &ICnrCtl::showDetailsView},
        {"name flowed ", &ICnrCtl::showFlowedNameView}, {"text ", &ICnrCtl::showTextView},
        {"text tree ", &ICnrCtl::showTreeTextView},     {"name ", &ICnrCtl::showNameView},
        {"name tree ", &ICnrCtl::showTreeNameView},     {"icon ", &ICnrCtl::showIconView},
        {"icon tree ", &ICnrCtl::showTreeIconView},
    };
    frame.show();
    container.show();
    for (const auto& one : cases) {
        (container.*one.show)();
        CHECK_EQUAL(state(), one.name);
        CHECK(testRun()); // without objects there is something to paint, too
    }
    // The loop ended in the icon tree. isIconView counts a tree as icon view unless its argument
    // is true. The small icons and the title were set before the loop and have outlived nine
    // changes of view.
    CHECK(container.isTreeIconView() && container.isIconView(false) && !container.isIconView(true));
    CHECK(container.isMiniIconView() && container.isTitleVisible());

    CHECK(container.isOrderedTargetEmphasis());
    container.setMixedTargetEmphasis();
    CHECK(container.isMixedTargetEmphasis() && !container.isOrderedTargetEmphasis());
    container.setNormalTargetEmphasis();
    CHECK(container.isNormalTargetEmphasis() && !container.isMixedTargetEmphasis());
}

TEST("titles, spacing and sizes can be set and asked, and observers hear of titles")
{
    TestFrame frame;
    TestContainer container(frame);
    Listener listener(container);
    container.setTitle("Fruit").showTitle().showTitle().showTitleSeparator();
    container.hideDetailsViewTitles().setTitleAlignment(ICnrCtl::right);
    CHECK(container.containerTitle() == "Fruit" && container.isTitleSeparatorVisible());
    // The second showTitle changes nothing and isn't heard, nor are the text, the separator and
    // the alignment.
    CHECK_EQUAL(listener.heard,
                "IContainerControl::titleVisible;IContainerControl::detailsViewTitles;");
    const IRectangle place = container.titleRectangle();
    CHECK(place.width() > 190 && place.height() > 0);
    CHECK(!container.isTitleWriteable() &&
          container.enableTitleUpdate().size() == container.size());
    CHECK(container.isTitleWriteable());

    container.setLineSpacing(-1).setIconSize({20, 30}).setDeltaValue(3);
    CHECK(container.lineSpacing() == -1 && container.iconSize() == ISize(20, 30));
    CHECK(container.isDeltaNotificationOn());
    container.disableDeltaNotification();
    CHECK(!container.isDeltaNotificationOn());

    const ICnrInfo info = container.containerInfo();
    CHECK(IString(info.title()) == "Fruit" && !info.nextField() && !info.lastFieldLeft());
    CHECK(info.windowAttributes() & ICnrCtl::titleRight.windowBits());
}

TEST("the user selects objects, and when only one may be it is the one with the cursor")
{
    TestFrame frame;
    TestContainer container(frame, ICnrCtl::multipleSelection | IWindow::visible,
                            ICnrCtl::textView);
    container.add("abc");
    frame.show();
    CHECK(testRun());
    // A row is the font's height and 2 more. With a font 16 high that is 18, and in a container
    // 250 high the points lie at 250 - 9 - 2 = 239, then 221 and 203, each near the middle of its
    // row.
    const long height = container.font().maxCharHeight() + 2;
    const IPoint start(4, container.size().height() - height / 2 - 2);
    for (long row = 0; row < 3; ++row) {
        const IPoint point = start - IPoint(0, row * height);
        CHECK_EQUAL(container.objectUnderPoint(point), container.objectAt(row));
        PelPoint place{static_cast<int32_t>(point.x()), static_cast<int32_t>(point.y())};
        WinMapWindowPoints(container.handle(), WINDOW_DESKTOP, &place, 1);
        click(place);
    }
    const ICnrCtl::ObjectCursor selected(container, ICnrCtl::ObjectCursor::selected);
    CHECK(forwards(selected) == "abc" && backwards(selected) == "cba");
    CHECK(container.isMultipleSelection() && container.isCursored(container['c']));
    container.setSingleSelection();
    // c was clicked last and has the cursor, so it alone stays selected.
    CHECK(forwards(selected) == "c" && container.isSingleSelection());
    container.deleteAllObjects();
}

struct Customer : ICnrObj
{
    Customer(const char* name, const char* town, unsigned orders)
        : ICnrObj(name), town(town), orders(orders)
    {}
    IString town;
    std::uint32_t orders;
    CellDate since{31, 12, 1999};
    CellTime at{23, 59, 58};
};

TEST("columns show what each object has, while they are in a container")
{
    TestFrame frame;
    TestContainer container(frame);
    auto* customer = new Customer("Ada", "York", 7);
    container.addObject(customer);
    Column name(Column::DataSource::text), icon(Column::DataSource::icon);
    Column town(&Customer::town), orders(&Customer::orders);
    Column since(&Customer::since), at(&Customer::at);
    CHECK(name.dataOffset() == Column::iconTextOffset() && icon.isIcon() && !icon.isString());
    // In no container yet, the column refuses to read from an object.
    CHECK_THROWS(IInvalidParameter, town.dataAsString(customer));

    for (Column* column : {&town, &orders, &since, &at, &icon})
        container.addColumn(column);
    // The second argument is the column to follow: town is at 0, so name comes to 1.
    container.addColumn(&name.setHeadingText("Name"), &town);
    CHECK(container.columnCount() == 6 && container.columnAt(1) == &name);
    CHECK(name.dataAsString(customer) == "Ada" && town.dataAsString(customer) == "York");
    CHECK_EQUAL(orders.dataAsNumber(customer), 7);
    // 1999 has 365 days, so its day 365 is the 31 December that since holds.
    CHECK(since.dataAsDate(customer) == IDate(1999, 365));
    CHECK(at.dataAsTime(customer) == ITime(23, 59, 58) && icon.dataAsIcon(customer) == 0);
    // town holds a string and can't be asked for a date, and a column that is in a container can't
    // be added again.
    CHECK_THROWS(IInvalidParameter, town.dataAsDate(customer));
    CHECK_THROWS(IInvalidParameter, container.addColumn(&name));

    Column copy(name);
    CHECK(!copy.container() && copy.headingText() == "Name");
    TestContainer other(frame);
    other.addColumn(&copy);
    // setContainer moves the column: name leaves the first container, whose count falls from 6 to
    // 5.
    CHECK(name.setContainer(&other).container() == &other && container.columnCount() == 5);
    other.addObject(customer);
    CHECK(name.dataAsString(customer) == "Ada" && copy.dataAsString(customer) == "Ada");
    delete customer;

    // Memory for one field comes from a message, whose result is the address. It then takes the
    // contents of name, heading included.
    const unsigned long record = ICnrCtl::allocationHandle().sendEvent(CM_ALLOCDETAILFIELDINFO, 1);
    auto* field = reinterpret_cast<FieldInfo*>(record);
    *field = *name.fieldInfo();
    // The field is refused while the column is in a container, hence setContainer(nullptr) before
    // the second try.
    CHECK_THROWS(IInvalidParameter, copy.setFieldInfo(field));
    CHECK(copy.setContainer(nullptr).setFieldInfo(field).headingText() == "Name");

    Column untitled(town);
    CHECK_EQUAL(untitled.headingText(), "");
    // The heading's data is now a handle, though its attributes say string. Read as text, the
    // handle 1 would be taken for an address.
    untitled.setHeadingIcon(IPointerHandle(1)).setHeadingAttributes(Column::string.windowBits());
    CHECK_EQUAL(untitled.headingText(), ""); // the icon is no text
}

struct Account : ICnrObj
{
    // number gets the same bits as balance: -5 becomes 4294967296 - 5 = 4294967291.
    Account(int balance, const char* text)
        : balance(balance), number(static_cast<unsigned>(balance)), text(text)
    {}
    int balance;
    unsigned number;
    IString text;
};

TEST("a column shows numbers below zero where its members can be so")
{
    // Compares the width of a number column with that of a column showing the expected text. Equal
    // widths stand for equal text, so signs and separators count too: -123 has no comma before its
    // digits, -1,234,567 has two.
    const auto showsText = [](int balance, const char* text, auto number) {
        TestFrame frame;
        TestContainer container(frame, ICnrCtl::defaultStyle(), ICnrCtl::detailsView);
        container.setDeleteObjectsOnClose().addObject(new Account(balance, text));
        Column numbers(number), texts(&Account::text);
        container.addColumn(&numbers).addColumn(&texts);
        return numbers.displayWidth() == texts.displayWidth();
    };
    CHECK(showsText(-5, "-5", &Account::balance));
    CHECK(showsText(-123, "-123", &Account::balance));
    CHECK(showsText(-1234567, "-1,234,567", &Account::balance));
    CHECK(showsText(-5, "4,294,967,291", &Account::number));
}

TEST("a column is as wide as what changed while its table was out of sight or not drawn")
{
    TestFrame frame;
    TestContainer table(frame, ICnrCtl::defaultStyle(), ICnrCtl::detailsView);
    Column letters(Column::DataSource::text);
    table.add("a").addColumn(&letters);
    ICnrObj& letter = *table['a'];
    frame.show();
    const unsigned long narrow = letters.displayWidth();

    frame.hide();
    letter.setIconText("a longer name");
    frame.show();
    CHECK(letters.displayWidth() > 3 * narrow);

    table.disableRefresh();
    letter.setIconText("a");
    table.enableRefresh();
    CHECK_EQUAL(letters.displayWidth(), narrow);
}

TEST("a container shows what came and went while refreshing was off, and what came from another")
{
    TestFrame frame;
    TestContainer left(frame, ICnrCtl::defaultStyle(), ICnrCtl::textView, {10, 10, 110, 260});
    TestContainer right(frame, ICnrCtl::defaultStyle(), ICnrCtl::textView, {120, 10, 220, 260});
    frame.show();
    // Takes the pixels, has the frame painted anew and takes them again. A difference means that
    // painting after a change has left something stale on the screen.
    const auto isAsRepainted = [&] {
        const auto look = [&] {
            CHECK(testRun());
            std::vector<int32_t> pels;
            for (int32_t y = 100; y < 400; ++y)
                for (int32_t x = 100; x < 400; ++x)
                    pels.push_back(testPixel(x, y));
            return pels;
        };
        const auto before = look();
        frame.refresh();
        return look() == before;
    };
    left.add("abc");
    CHECK(isAsRepainted());
    left.disableRefresh();
    left.add("def");
    // a is now in no container, so neither deleteAllObjects below reaches it; Letter::deleteAll
    // does.
    left.removeObject(left['a']);
    left.enableRefresh();
    CHECK(isAsRepainted());

    ICnrObj* const b = left['b'];
    left.setSelected(b).removeSelectedObjects();
    right.addObject(b);
    CHECK(isAsRepainted());

    left.setSelected(left['d']);
    CHECK(isAsRepainted());
    left.setExtendedSelection(); // which marks names only, not whole rows
    CHECK(isAsRepainted());
    left.deleteAllObjects();
    right.deleteAllObjects();
    Letter::deleteAll();
}

TEST("column cursors pass over hidden columns if they are to, and a bar parts the columns")
{
    TestFrame frame;
    TestContainer container(frame, ICnrCtl::defaultStyle(), ICnrCtl::detailsView);
    container.setDeleteColumnsOnClose();
    for (const char* heading : {"a", "b", "c", "d"})
        container.addColumn(&(new Column(Column::DataSource::text))->setHeadingText(heading));
    container.columnAt(0)->hide();
    container.columnAt(2)->hide();
    const auto headings = [](ICnrCtl::ColumnCursor cursor, bool isBackwards) {
        std::string all;
        while (Column* column = isBackwards ? cursor.previous() : cursor.next())
            all += column->headingText();
        return all;
    };
    CHECK_EQUAL(headings(ICnrCtl::ColumnCursor(container), false), "abcd");
    CHECK_EQUAL(headings(ICnrCtl::ColumnCursor(container, true), false), "bd");
    CHECK_EQUAL(headings(ICnrCtl::ColumnCursor(container, true), true), "db");

    Column *const b = container.columnAt(1), *const c = container.columnAt(2);
    container.setDetailsViewSplit(b, 60).hideDetailsViewSplit();
    CHECK(!container.detailsViewSplitColumn() && container.detailsViewSplitPosition() == 0);
    // Hiding the bar only puts its settings aside: asked while hidden they are null and 0, shown
    // again b and 60.
    container.showDetailsViewSplit();
    CHECK(container.detailsViewSplitColumn() == b && container.detailsViewSplitPosition() == 60);
    CHECK(container.isColumnRight(c) && !container.isColumnRight(b));

    ICnrCtl::ColumnCursor cursor(container);
    CHECK(cursor.setToFirst() && cursor.setToNext());
    // The cursor stands on b and moves on to c when b goes. The container no longer has b, so the
    // test deletes it.
    container.removeColumnAt(cursor);
    CHECK(container.columnAt(cursor) == c && !b->container());
    delete b;
    CHECK_EQUAL(container.columnCount(), 3);
    container.removeColumn(c);
    CHECK(!cursor.isValid());
    delete c;

    // The column before the one that goes is the last beside the bar, which goes with the first.
    Column *const a = container.columnAt(0), *const d = container.columnAt(1);
    // d was the last column left of the bar, so a, the one before it, takes that part even while
    // the bar is hidden. When a goes too, nothing is left to hold the bar, and adding d again
    // doesn't bring it back.
    container.setDetailsViewSplit(d, 60).hideDetailsViewSplit().removeColumn(d);
    CHECK(container.showDetailsViewSplit().detailsViewSplitColumn() == a);
    container.removeColumn(a).addColumn(d).showDetailsViewSplit();
    CHECK(container.detailsViewSplitPosition() == 0);
    delete a;

    // The bar may be set before its column comes, or for one that never does.
    Column *const late = new Column(Column::DataSource::text), *const never = new Column(*late);
    container.setDetailsViewSplit(late, 60).addColumn(late);
    CHECK(container.detailsViewSplitColumn() == late);
    // never is deleted without having been in the container, which must then give null and not the
    // dead pointer.
    container.setDetailsViewSplit(never, 60);
    delete never;
    CHECK(!container.hideDetailsViewSplit().showDetailsViewSplit().detailsViewSplitColumn());
}

TEST("objects may go when they are no longer selected")
{
    TestFrame frame;
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent&) override
        {
            // Deletes the objects in the middle of setSingleSelection, which has to end without
            // touching one that is gone.
            Letter::deleteAll();
            return *this;
        }
    } observer;
    TestContainer container(frame, ICnrCtl::multipleSelection | IWindow::visible);
    container.add("abc").setSelected(container['b']).setSelected(container['c']);
    // Notification is switched on only now; earlier, adding and selecting could have set off the
    // deletion.
    container.enableNotification().addObserver(observer);
    container.setSingleSelection();
    CHECK(container.isSingleSelection() && container.objectCount() == 0);
    container.removeObserver(observer);
}

// Pen and fill have the same red, so the icon is one colour up to its edge and its pixels can be
// counted.
static IPointerHandle redIcon(const ISize& size)
{
    IGraphicContext context(size);
    context.setPenColor(IColor(255, 0, 0)).setFillColor(IColor(255, 0, 0));
    context.draw(IGRectangle({{0, 0}, size}));
    return IGBitmap(context, {{0, 0}, size}).asPointerHandle();
}

TEST("an icon that is as large as those of its container is shown in that size, also in use")
{
    TestFrame frame;
    TestContainer container(frame);
    const ISize size(48, 30);
    ICnrObj* const object = container.add("a")['a'];
    object->setIcon(redIcon(size));
    IContainerColumn column(IContainerColumn::DataSource::icon);
    container.addColumn(&column).setIconSize(size);
    frame.show();
    for (const bool isInRow : {false, true}) {
        isInRow ? container.showDetailsView() : container.showIconView();
        std::map<int, long> pels[2]; // by their colours
        for (const bool isInUse : {false, true}) {
            object->setInUse(isInUse);
            CHECK(testRun());
            for (int x = 0; x < 400; ++x)
                for (int y = 0; y < 400; ++y)
                    ++pels[isInUse][testPixel(x, y)];
            // 48 * 30 = 1440 red pixels: the icon is neither scaled nor covered by the mark for
            // use.
            CHECK_EQUAL(pels[isInUse][0xFF0000], size.width() * size.height());
        }
        CHECK(pels[0] != pels[1]);
    }
    container.deleteAllObjects();
}

// The exit code counts the views that show it in another size.
CHILD(showsIconOnFineScreen)
{
    TestFrame frame;
    TestContainer container(frame);
    container.add("a")['a']->setIcon(redIcon({24, 24}));
    IContainerColumn column(IContainerColumn::DataSource::icon);
    container.addColumn(&column);
    frame.show();
    int others = 0;
    for (const auto showView : {&ICnrCtl::showIconView, &ICnrCtl::showNameView,
                                &ICnrCtl::showTreeIconView, &ICnrCtl::showDetailsView}) {
        (container.*showView)();
        int pels = 0;
        testRun();
        for (int x = 0; x < 400; ++x)
            for (int y = 0; y < 400; ++y)
                pels += testPixel(x, y) == 0xFF0000;
        // At a scale of 200 an icon of 24 by 24 covers 48 * 48 = 2304 pixels. Each view that shows
        // another count adds one, so 0 means that the four agree.
        others += pels != 48 * 48;
    }
    container.deleteAllObjects();
    return others;
}
TEST("icons of a program's own grow with the scale of the screen")
{
    // Goes to the child run as its variables; the list ends with null.
    const char* variables[] = {"ORVIK_SCALE=200", nullptr};
    CHECK_EQUAL(check::run(showsIconOnFineScreen, "", variables).exitCode, 0);
}
