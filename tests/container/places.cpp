/*
 * Puts objects into containers, changes order, filter, position, view or window size, and compares
 * what the container then tells about its objects and columns with what is expected. Outside the
 * test of the origins y grows upwards, so a row further down has smaller values. The letters come
 * from the heap and outlive a container that is closed, so each test deletes them through the
 * container that holds them last. Checks on scrolling depend on the order of calls, as an object
 * in sight proves nothing if it was there before.
 */
#include "check.h"
#include "icnrcol.hpp"
#include "icoordsy.hpp"
#include "ifont.hpp"
#include "isizehdr.hpp"
#include "testcontainer.h"
#include <memory>

using Column = IContainerColumn;

TEST("objects are sorted by their texts or as a program wants, and filters hide some")
{
    TestFrame frame;
    TestContainer container(frame);
    container.filter();
    // Builds b(zy)ac: the first call makes b, a and c at the top, the second puts z and y below b.
    container.add("bac").add("zy", 'b');
    CHECK_EQUAL(container.sortByIconText(false).objectAt(0)->iconText(), "c");
    CHECK_EQUAL(container.tree(), "cb(zy)a");
    container.sortByIconText();
    CHECK_EQUAL(container.tree(), "ab(yz)c");
    IString counted;
    // Positions count children right after their parent: a is 0, b 1, y 2, z 3 and c 4. Position 5
    // is past the end and gives null.
    for (unsigned long position = 0; position < container.objectCount(); ++position)
        counted += container.objectAt(position)->iconText();
    CHECK_EQUAL(counted, "abyzc");
    CHECK(!container.objectAt(5));

    struct Last : ICnrCtl::CompareFn
    {
        int compare(ICnrObj* one, ICnrObj* other, ICnrCtl*) const override
        {
            // Positive when one is a, negative when the other is, otherwise 0. With a and b it is
            // 1 - 0 = 1, so a goes behind b; with b and c it is 0, and they keep their order.
            return (one->iconText() == "a") - (other->iconText() == "a");
        }
    };
    container.sort(Last());
    CHECK_EQUAL(container.tree(), "b(yz)ca");

    struct Without : ICnrCtl::FilterFn
    {
        explicit Without(const char* text) : text(text) {}
        Boolean isMemberOf(ICnrObj* object, ICnrCtl* container) const override
        {
            // Asking isVisible first makes filters add up, since an object that an earlier filter
            // has hidden is refused here again. Comparing the text alone would bring c back when y
            // is filtered out.
            return container->isVisible(object) && object->iconText() != text;
        }
        const char* text;
    };
    container.filter(Without("c")).filter(Without("y")).filter(ICnrCtl::notFilteredFilter());
    CHECK(!container.isVisible(container['c']) && !container.isVisible(container['y']));
    CHECK(container.isVisible(container['b']) && container.objectCount() == 5);
    container.filter();
    CHECK(container.isVisible(container['c']));
    CHECK(ICnrCtl::compareText("b", nullptr) == 1 && ICnrCtl::compareText("a", "b") == -1);
    container.deleteAllObjects();
}

TEST("what a filter has hidden ends with its container, unlike what the program hid")
{
    TestFrame frame;
    auto first = std::make_unique<TestContainer>(frame);
    first->add("abcd").hideObject((*first)['b']);
    struct Nothing : ICnrCtl::FilterFn
    {
        Boolean isMemberOf(ICnrObj*, ICnrCtl*) const override { return false; }
    };
    // c is shown and hidden by the program while the filter hides everything. That leaves c hidden
    // by the program, like b, and only a and d by the filter alone.
    first->filter(Nothing()).showObject((*first)['c']).hideObject((*first)['c']);
    const auto shown = [](const TestContainer& container) {
        std::string letters;
        for (const char letter : std::string("abcd"))
            if (container.isVisible(container[letter]))
                letters += letter;
        return letters;
    };
    CHECK_EQUAL(shown(*first), "");
    ICnrObj* const d = (*first)['d'];
    first->removeObject(d).addObject(d); // as programs do that bring a list up to date
    CHECK_EQUAL(shown(*first), "");

    const IContainerObjectList objects = first->objectList();
    TestContainer copies(frame);
    for (ICnrObj* object : objects)
        first->copyObjectTo(object, nullptr, &copies);
    // The copies keep what the program hid, b and c, but not what the filter hid.
    CHECK_EQUAL(shown(copies), "ad");
    copies.deleteAllObjects();

    first.reset();
    TestContainer second(frame);
    for (ICnrObj* object : objects)
        second.addObject(object);
    CHECK_EQUAL(shown(second), "ad");
    second.deleteAllObjects();
}

TEST("icons are where they were moved to, from whichever corner positions count")
{
    for (const unsigned char origin :
         {ICoordinateOrigin::nativeOrigin(), static_cast<unsigned char>(0)}) {
        check::Case name(origin);
        // The origin holds for the whole program, so it is set before the frame is made and set
        // back after the loop; otherwise later tests would count from the other corner.
        ICoordinateOrigin::setApplicationOrigin(origin);
        TestFrame frame;
        TestContainer container(frame);
        frame.show();
        container.add("ab");
        ICnrObj *const a = container['a'], *const b = container['b'];
        container.moveIconTo(a, {50, 60}).moveIconTo(b, {50, 160});
        const IRectangle place = container.iconRectangle(a), other = container.iconRectangle(b);
        CHECK(place.area() > 0 && other.bottom() - place.bottom() == 100);
        // moveIconTo takes workspace positions while iconRectangle answers in window ones. The
        // corner that lands on the position is the lower left one for a nonzero origin and the
        // upper left one for 0.
        const IRectangle inWorkspace = container.windowToWorkspace(place);
        CHECK(inWorkspace.left() == 50 &&
              (origin ? inWorkspace.bottom() : inWorkspace.top()) == 60);
        CHECK_EQUAL(container.objectUnderPoint(place.center()), a);
        CHECK(container.iconRectangle(a, true).contains(container.textRectangle(a)));
        CHECK_THROWS(IInvalidRequest, container.textRectangle(nullptr));

        TestContainer goal(frame);
        container.moveObjectTo(a, nullptr, &goal);
        container.moveObjectTo(b, nullptr, &goal);
        // The test doesn't move the icons in the goal, so this checks the places they get on
        // arrival: in sight and not over each other.
        const IRectangle area = goal.windowRectangle(), moved = goal.iconRectangle(a);
        CHECK(area.contains(moved) && area.contains(goal.iconRectangle(b)) &&
              !moved.intersects(goal.iconRectangle(b)));
        goal.deleteAllObjects();
    }
    ICoordinateOrigin::setApplicationOrigin(ICoordinateOrigin::nativeOrigin());
}

TEST("columns lie side by side as wide as they are, also beside a bar")
{
    TestFrame frame;
    TestContainer container(frame, ICnrCtl::defaultStyle(), ICnrCtl::detailsView);
    container.setDeleteColumnsOnClose();
    frame.show();
    container.add("abcdefghijklmnopqrstuvwxyz");
    for (const unsigned long width : {50, 80, 90})
        container.addColumn(&(new Column(Column::DataSource::text))->setDisplayWidth(width));
    Column *const one = container.columnAt(0), *const two = container.columnAt(1),
                  *const three = container.columnAt(2);
    const ICnrObj* const a = container['a'];
    const long character = container.font().avgCharWidth(),
               start = container.windowRectangle().left();
    const IRectangle first = container.detailsObjectRectangle(a, one);
    const IRectangle second = container.detailsObjectRectangle(a, two);
    CHECK(first.left() == start && second.left() == first.right());
    // A column takes its display width and three average characters more: with characters 6 wide,
    // 80 + 18 = 98.
    CHECK(second.width() == 80 + 3 * character && first.height() > 0);
    CHECK_EQUAL(container.columnUnderPoint(first.rightCenter()), one);
    CHECK_EQUAL(container.columnUnderPoint(second.center()), two);
    CHECK(container.detailsObjectRectangle(a, &two->hide()).width() == 0);
    two->show();

    // A program that sorts by clicks on headings asks for the column at any place of theirs.
    container.showDetailsViewTitles();
    CHECK(testRun());
    const IRectangle headings = container.detailsViewTitleRectangle();
    CHECK(headings.width() && headings.width() == container.windowRectangle().width());
    // The columns are at least 50 + 80 + 90 = 220 wide and the container 200, so the right end of
    // the headings is above the third one.
    CHECK_EQUAL(container.columnUnderPoint(headings.rightCenter()), three);

    container.scrollToObject(container['z'], three);
    CHECK(container.windowRectangle().contains(
        container.detailsObjectRectangle(container['z'], three)));
    CHECK_EQUAL(
        container.objectUnderPoint(container.detailsObjectRectangle(container['z']).center()),
        container['z']);
    container.scroll(-10000, -10000).scrollToObject(container['k'], nullptr, true);
    // Scrolling far beyond the start stops there, and the argument true then puts k at the top,
    // where 4 are left free above it.
    CHECK_EQUAL(container.detailsObjectRectangle(container['k']).top(),
                container.windowRectangle().top() - 4);

    // The bar parts the view after column one, and true scrolls the part to its right. Column two
    // then reaches from -30 to 50 and three characters there, which covers the middle of a part
    // that is at most 200 - 90 = 110 wide.
    container.setDetailsViewSplit(one, 90).scrollHorizontally(30, true);
    CHECK_EQUAL(container.detailsObjectRectangle(container['k'], two).left(),
                container.windowRectangle(true).left() - 30);
    CHECK_EQUAL(container.columnUnderPoint(container.windowRectangle(true).center()), two);
    container.deleteAllObjects();
}

TEST("the object under a point is the one that a click there selects, and none is under headings")
{
    TestFrame frame;
    TestContainer container(frame, ICnrCtl::defaultStyle(),
                            ICnrCtl::detailsView | ICnrCtl::detailsViewTitles);
    container.setDeleteColumnsOnClose().addColumn(new Column(Column::DataSource::text));
    frame.show();
    // Scrolled by 100, the list has rows that would lie behind the headings; a point there still
    // finds none.
    container.add("abcdefghijklmnopqrstuvwxyz").scrollVertically(100);
    const IRectangle area = container.windowRectangle();
    for (long y = area.bottom() - 3; y < area.top() + 3; ++y) {
        const check::Case label(y);
        const IPoint point(area.left(), y);
        ICnrObj* const found = container.objectUnderPoint(point);
        CHECK_EQUAL(found != nullptr, area.contains(point));
        PelPoint place{static_cast<int32_t>(point.x()), static_cast<int32_t>(point.y())};
        WinMapWindowPoints(container.handle(), WINDOW_DESKTOP, &place, 1);
        click(place);
        CHECK(!found || container.cursoredObject() == found);
    }
    // No room is kept for a bar that isn't there.
    CHECK_EQUAL(container.showTextView().windowRectangle().bottom(), area.bottom());
    container.deleteAllObjects();
}

TEST("an object out of sight is brought into it, wherever it is in the view")
{
    TestFrame frame;
    TestContainer container(frame);
    frame.show();
    container.add("abcdefghijklmnopqrstuvwxyz");
    ICnrObj* const z = container['z'];
    // In the icon view this puts z far to the right and down, so that it takes scrolling both ways
    // to reach it.
    container.moveIconTo(z, {900, -900});
    for (const auto showView :
         {&ICnrCtl::showIconView, &ICnrCtl::showFlowedNameView, &ICnrCtl::showNameView}) {
        (container.*showView)().scroll(-10000, -10000);
        CHECK(!container.windowRectangle().contains(container.iconRectangle(z)));
        container.scrollToObject(z);
        CHECK(container.windowRectangle().contains(container.iconRectangle(z)));

        // Scrolling to a hidden object leaves the view alone. The icon of a serves as the measure:
        // had the view moved, its rectangle would differ.
        container.hideObject(z).scroll(-10000, -10000);
        const IRectangle before = container.iconRectangle(container['a']);
        container.scrollToObject(z).scrollToObject(z, nullptr, true).scrollToIcon(z);
        CHECK_EQUAL(container.iconRectangle(container['a']), before);
        container.showObject(z);
    }
    container.deleteAllObjects();
}

TEST("what a program scrolls to before its window is laid out is in sight with what fits above it")
{
    struct Case
    {
        char sought;
        bool isInFirstView;
    };
    for (const auto& [sought, isInFirstView] : {Case{'c', true}, Case{'t', false}}) {
        TestFrame frame;
        // The empty rectangle gives the container no room, so the wish to scroll has to wait until
        // moveSizeTo brings 200 by 150.
        TestContainer container(frame, ICnrCtl::defaultStyle(), ICnrCtl::textView, {});
        frame.show();
        container.add("abcdefghijklmnopqrstuvwxyz").scrollToObject(container[sought]);
        container.moveSizeTo({10, 10, 210, 160});
        const auto isInSight = [&](char letter) {
            return container.windowRectangle().contains(
                container.detailsObjectRectangle(container[letter]));
        };
        // sought - 2 is the letter two rows up: a for c, r for t. So the sought row isn't simply
        // put first in the view.
        CHECK(isInSight(sought) && isInSight(sought - 2));
        CHECK_EQUAL(isInSight('a'), isInFirstView);

        // It may be gone by then.
        container.sizeTo({200, 0});
        container.scrollToObject(container['z']);
        // The wish for z is still waiting here, as the height is 0. The next sizeTo comes when z
        // is deleted and must not follow a pointer to it.
        delete container['z'];
        container.sizeTo({200, 150});
        container.deleteAllObjects();
    }
}

TEST("what a program scrolls to before its window is shown stays in sight as that gets its size")
{
    TestFrame frame;
    frame.hide();
    TestContainer container(frame, ICnrCtl::defaultStyle(), ICnrCtl::textView, {10, 10, 210, 310});
    container.add("abcdefghijklmnopqrstuvwxyz").scrollToObject(container['z']);
    const auto isInSight = [&] {
        return container.windowRectangle().contains(
            container.detailsObjectRectangle(container['z']));
    };
    container.sizeTo({200, 150});
    frame.show();
    container.sizeTo({200, 100}); // as it is laid out before it is painted
    CHECK(isInSight());

    // Afterwards the user's own view counts.
    container.IWindow::refresh(IWindow::paintAllImmediate);
    // Once painted, the container no longer follows z, the last row, which falls out of sight when
    // the height shrinks from 100 to 50.
    container.sizeTo({200, 50});
    CHECK(!isInSight());
    container.deleteAllObjects();
}

TEST("what the user reads stays where it is while rows come and go above it")
{
    using Change = void (*)(TestContainer&);
    const Change changes[] = {
        [](TestContainer& rows) { rows.addObjectAfter(new Letter('A'), nullptr); },
        [](TestContainer& rows) { delete rows['b']; },
        [](TestContainer& rows) { rows.hideObject(rows['c']); },
        [](TestContainer& rows) { rows.moveObjectTo(rows['z']); },
        [](TestContainer& rows) {
            // Rows a, f and l go and B comes above m, so two rows fewer lie above it; C at the end
            // moves nothing.
            for (const char letter : std::string("afl"))
                delete rows[letter];
            rows.addObjectAfter(new Letter('B'), nullptr).addObject(new Letter('C'));
        },
        [](TestContainer& rows) { rows.addObject(new Letter('b')).sortByIconText(); },
    };
    for (const auto showView :
         {&ICnrCtl::showTextView, &ICnrCtl::showDetailsView, &ICnrCtl::showTreeTextView})
        for (const Change& change : changes) {
            const check::Case label(&change - changes);
            TestFrame frame;
            TestContainer rows(frame);
            (rows.*showView)();
            rows.setDeleteColumnsOnClose().addColumn(new Column(Column::DataSource::text));
            rows.add("abcdefghijklmnopqrstuvwxyz");
            frame.show();
            // With m at the top, a to l are out of sight above it, where rows come and go, and o
            // is two rows below, in sight.
            rows.scrollToObject(rows['m'], nullptr, true);
            const auto placeOf = [&](char letter) {
                return rows.detailsObjectRectangle(rows[letter]);
            };
            const IRectangle before = placeOf('o');
            change(rows);
            CHECK_EQUAL(placeOf('o'), before);

            // At its start the list shows what comes first.
            rows.scrollVertically(-10000);
            rows.addObjectAfter(new Letter('D'), nullptr);
            CHECK(rows.windowRectangle().contains(placeOf('D')));
            rows.deleteAllObjects();
        }
}

TEST("who hears of a container's new size finds its objects where they are then")
{
    TestFrame frame;
    TestContainer container(frame, ICnrCtl::defaultStyle(), ICnrCtl::detailsView);
    frame.show();
    container.setDeleteColumnsOnClose().addColumn(new Column(Column::DataSource::text));
    container.add("abcdef");
    // Asks for the places during the resize event and keeps the answers, which the test compares
    // with those given after sizeTo.
    struct Room : IResizeHandler
    {
        Boolean windowResize(IResizeEvent& event) override
        {
            const auto* const container = static_cast<const ICnrCtl*>(event.window());
            area = container->windowRectangle();
            row = container->detailsObjectRectangle(container->objectAt(0));
            return false;
        }
        IRectangle area, row;
    } room;
    room.handleEventsFor(&container);
    for (const ISize& size : {ISize(300, 200), ISize(90, 80)}) { // without a scroll bar and with it
        container.sizeTo(size);
        CHECK_EQUAL(room.area, container.windowRectangle());
        CHECK_EQUAL(room.row, container.detailsObjectRectangle(container['a']));
    }
    // room is destroyed before the container, as it was declared after it, so it has to be taken
    // off first.
    room.stopHandlingEventsFor(&container);
    container.deleteAllObjects();
}
