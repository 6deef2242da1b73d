#include "check.h"
#include "idmhndlr.hpp"
#include "platform/controls/container.h"
#include "tests/container/testcontainer.h"
#include "tests/platform/window/user.h"

struct Containers
{
    TestFrame frame;
    TestContainer left, right;

    explicit Containers(const ICnrCtl::Attribute& view = ICnrCtl::defaultAttribute())
        : left(frame, ICnrCtl::extendedSelection | IWindow::visible, view, {10, 10, 190, 255}),
          right(frame, ICnrCtl::extendedSelection | IWindow::visible, view, {200, 10, 390, 255})
    {
        right.setId(2);
        left.add("abc");
        right.add("xy");
        IDMHandler::enableDragDropFor(&left);
        IDMHandler::enableDragDropFor(&right);
        frame.show();
        CHECK(testRun());
    }
    std::string order() const { return left.tree() + " " + right.tree(); }
};

// Of the object's icon or text, on the desktop.
static PelPoint placeOf(const TestContainer& container, char letter)
{
    PelRect place{};
    const RecordRectQuery query{
        .size = sizeof query, .record = container[letter]->recordCore(), .parts = PART_TEXT};
    CHECK(container.sendEvent(CM_QUERYRECORDRECT, &place, &query).word());
    PelPoint middle{(place.left + place.right) / 2, (place.bottom + place.top) / 2};
    WinMapWindowPoints(container.handle(), WINDOW_DESKTOP, &middle, 1);
    return middle;
}

static PelPoint groundOf(const TestContainer& container)
{
    PelPoint ground{100, 20};
    WinMapWindowPoints(container.handle(), WINDOW_DESKTOP, &ground, 1);
    return ground;
}

TEST("objects are moved or copied to another container, with all that are selected")
{
    Containers containers;
    auto& [frame, left, right] = containers;
    BusyUser::drags(placeOf(left, 'b'), groundOf(right));
    CHECK_EQUAL(containers.order(), "ac bxy");
    const PelPoint ground = groundOf(left);
    BusyUser::drags(placeOf(right, 'x'), {BusyUser::key("Control_L"), BusyUser::to(ground)});
    testKey("Control_L", false);
    CHECK_EQUAL(containers.order(), "xac bxy");
    left.setSelected(left['a']).setSelected(left['c']);
    BusyUser::drags(placeOf(left, 'c'), groundOf(right));
    CHECK_EQUAL(containers.order(), "x cabxy");
    CHECK_EQUAL(Letter::count(), 6u);
}

TEST("in its own container an icon only changes its place")
{
    Containers containers;
    TestContainer& left = containers.left;
    const PelPoint from = placeOf(left, 'b'), to{from.x + 30, from.y - 60};
    BusyUser::drags(from, to);
    CHECK_EQUAL(containers.order(), "abc xy");
    const PelPoint now = placeOf(left, 'b');
    CHECK(now.x == to.x && now.y == to.y);
}

TEST("rows are dropped between others, and in a tree on others")
{
    Containers rows(ICnrCtl::textView | ICnrCtl::orderedTargetEmphasis);
    const auto below = [](PelPoint row) { return PelPoint{row.x, row.y - 3}; };
    BusyUser::drags(placeOf(rows.left, 'a'), below(placeOf(rows.left, 'b')));
    CHECK_EQUAL(rows.order(), "bac xy");
    BusyUser::drags(placeOf(rows.left, 'c'), below(placeOf(rows.right, 'x')));
    CHECK_EQUAL(rows.order(), "ba xcy");

    Containers trees(ICnrCtl::treeView | ICnrCtl::textView);
    BusyUser::drags(placeOf(trees.left, 'a'), placeOf(trees.right, 'x'));
    CHECK_EQUAL(trees.order(), "bc x(a)y");
    trees.right['y']->disableDrop();
    BusyUser::drags(placeOf(trees.left, 'b'), placeOf(trees.right, 'y'));
    trees.right.expand(trees.right['x']);
    CHECK(testRun());
    BusyUser::drags(placeOf(trees.right, 'x'), placeOf(trees.right, 'a')); // is in it
    CHECK_EQUAL(trees.order(), "bc x(a)y");
}
