/*
 * Drives containers of one-letter objects with simulated pointer, wheel and keys, and checks where
 * the objects end up. The usual fixture puts two containers side by side in one frame; a test
 * turns letters into desktop points, lets BusyUser drag between them with steps on the way, and
 * compares the contents of both sides as one string. Text fields, a button, item providers, a
 * handler and a renderer join in where the other end of a drag matters. A measured point belongs
 * to the layout of that moment, so a drop, a scroll or another view may make it stale.
 */
#include "check.h"
#include "idmcnrit.hpp"
#include "idmhndlr.hpp"
#include "idmtgth.hpp"
#include "ientryfd.hpp"
#include "imle.hpp"
#include "itbarbut.hpp"
#include "tests/container/testcontainer.h"
#include "tests/platform/window/user.h"
#include <memory>

// Starts with abc on the left and xy on the right. The frame is declared first because both
// containers are built in it. The destructor's body runs before the members go, so the letters are
// deleted while the containers still exist.
struct Containers
{
    TestFrame frame;
    TestContainer left, right;

    explicit Containers(const ICnrCtl::Attribute& view = ICnrCtl::defaultAttribute(),
                        const ICnrCtl::Style& style = IWindow::visible)
        : left(frame, ICnrCtl::extendedSelection | style, view, {10, 10, 190, 255}),
          right(frame, ICnrCtl::extendedSelection | style, view, {200, 10, 390, 255})
    {
        right.setId(2);
        left.add("abc");
        right.add("xy");
        IDMHandler::enableDragDropFor(&left);
        IDMHandler::enableDragDropFor(&right);
        frame.show();
        // Pending events are handled here, before a test asks where the objects lie.
        CHECK(testRun());
    }
    ~Containers() { Letter::deleteAll(); }
    // Children stand in parentheses behind their parent, so "ab(d)c xy" means that d belongs to b
    // on the left.
    std::string order() const { return left.tree() + " " + right.tree(); }
};

// Of the object's text, on the desktop.
static PelPoint placeOf(const TestContainer& container, char letter)
{
    PelPoint middle = container.textRectangle(container[letter]).center().asPOINTL();
    // The point is converted in place, from the container's own coordinates to those of the
    // desktop, in which the pointer is moved.
    WinMapWindowPoints(container.handle(), WINDOW_DESKTOP, &middle, 1);
    return middle;
}

static PelPoint groundOf(const TestContainer& container)
{
    // y grows upwards, so this is 20 above the lower edge, where the few objects of the fixture
    // don't reach.
    PelPoint ground{100, 20};
    WinMapWindowPoints(container.handle(), WINDOW_DESKTOP, &ground, 1);
    return ground;
}

// Runs in a child process, whose exit code is the returned value. Button 1 goes down beside the
// objects and is released on a; c must be selected as well, so the area between the two points
// counts and not just the object at its end.
CHILD(selectsOnFreeGround)
{
    Containers containers;
    const TestContainer& left = containers.left;
    const PelPoint first = placeOf(left, 'a'), ground = groundOf(left);
    testPointerTo(ground.x, ground.y);
    testButton(1, true);
    // Events are handled after each move, so the container sees the pointer travel while the
    // button is down.
    for (const PelPoint point : {PelPoint{ground.x, ground.y + 20}, first})
        testPointerTo(point.x, point.y), testRun();
    testButton(1, false);
    testRun();
    return left.isSelected(left['a']) && left.isSelected(left['c']) ? 0 : 2;
}

CHILD(selectsWhatIsNotDragged)
{
    // This container has no drag and drop enabled, so button 1 selects what it passes from a to b,
    // although the environment names it as the dragging button. c lies beyond the end and stays
    // unselected.
    TestFrame frame;
    TestContainer container(frame, ICnrCtl::extendedSelection | IWindow::visible,
                            ICnrCtl::textView);
    container.add("abc");
    frame.show();
    testRun();
    const PelPoint last = placeOf(container, 'b');
    BusyUser::drags(placeOf(container, 'a'), {BusyUser::to(last)}, 1);
    const bool isRight = container.isSelected(container['a']) &&
                         container.isSelected(container['b']) &&
                         !container.isSelected(container['c']);
    // Without the fixture nobody else deletes the letters, and it must happen while the container
    // is there.
    container.deleteAllObjects();
    return isRight ? 0 : 2;
}

TEST("the mouse also selects objects where the same button drags them")
{
    // The variable goes to the children alone, so the other tests keep their usual button. The
    // null pointer ends the list.
    const char* const variables[] = {"ORVIK_DRAG_BUTTON=1", nullptr};
    CHECK_EQUAL(check::run(selectsOnFreeGround, "", variables).exitCode, 0);
    CHECK_EQUAL(check::run(selectsWhatIsNotDragged, "", variables).exitCode, 0);
}

TEST("objects are moved or copied to another container, with all that are selected")
{
    // In icon view, a drop on free ground puts objects in front: b before xy, then the copy of x
    // before ac. In the third drag only c is gripped, but a is selected with it and goes along.
    Containers containers;
    auto& [frame, left, right] = containers;
    BusyUser::drags(placeOf(left, 'b'), groundOf(right));
    CHECK_EQUAL(containers.order(), "ac bxy");
    const PelPoint ground = groundOf(left);
    BusyUser::drags(placeOf(right, 'x'), {BusyUser::key("Control_L"), BusyUser::to(ground)});
    // The key must still be down when the button is released, as that decides between copy and
    // move, so it goes up only after the drag.
    testKey("Control_L", false);
    CHECK_EQUAL(containers.order(), "xac bxy");
    left.setSelected(left['a']).setSelected(left['c']);
    BusyUser::drags(placeOf(left, 'c'), groundOf(right));
    CHECK_EQUAL(containers.order(), "x acbxy");
    // Five letters at the start and one copy of x make six; the moves leave the number as it was.
    CHECK_EQUAL(Letter::count(), 6u);
}

TEST("only the button that drags an object drops it")
{
    Containers containers;
    auto& [frame, left, right] = containers;
    const auto button = [](bool down) { return [=] { testButton(1, down); }; };
    // Button 1 is still down when the dragging button is released, and that must not hinder the
    // drop.
    const BusyUser::Steps held = {button(true), BusyUser::to(groundOf(right))};
    BusyUser::drags(placeOf(left, 'b'), held);
    testButton(1, false);
    CHECK_EQUAL(containers.order(), "ac bxy");
    // Button 1 is pressed and released over the right container in the middle of the drag. Had
    // that dropped a, it would now be on the right; instead it comes back with the pointer and
    // lands in its own container.
    BusyUser::drags(placeOf(left, 'a'), {BusyUser::to(groundOf(right)), button(true), button(false),
                                         BusyUser::to(groundOf(left))});
    CHECK_EQUAL(containers.order(), "ac bxy");
}

TEST("the program may delete what is dragged, and what it is dragged over")
{
    // Four runs: moved or copied, and either the dragged b or the x under the pointer is deleted
    // before the button is released. Without x nothing is dropped and b stays, which gives "abc
    // y"; without b only ac and xy remain.
    for (const bool isCopied : {false, true})
        for (const bool isOver : {false, true}) {
            Containers containers(ICnrCtl::treeView | ICnrCtl::textView);
            auto& [frame, left, right] = containers;
            BusyUser::Steps steps = {
                BusyUser::to(placeOf(right, 'x')),
                [&] { delete (isOver ? containers.right['x'] : containers.left['b']); }};
            if (isCopied)
                steps.insert(steps.begin(), BusyUser::key("Control_L"));
            BusyUser::drags(placeOf(left, 'b'), steps);
            testKey("Control_L", false);
            CHECK_EQUAL(containers.order(), isOver ? "abc y" : "ac xy");
        }
}

TEST("an object that was deleted meanwhile isn't offered to a window with items of its own")
{
    // Static, because a member function of a local struct can't use automatic variables of the
    // function around it.
    static std::string seen;
    // Writes down when an item is made for the target and when it is dropped. Both go through the
    // source item to the dragged object and read its text, so an item made for a deleted object
    // would read memory that is gone.
    struct Reader : IDMItem
    {
        explicit Reader(const Handle& item) : IDMItem(item) { read(item, " over "); }
        Boolean targetDrop(IDMTargetDropEvent&) override
        {
            return read(Handle::sharing(this), " dropped"), true;
        }
        static void read(const Handle& item, const char* what)
        {
            const Handle source = sourceItemFor(item);
            // The cast relies on the source being a container, whose items carry an ICnrObj as
            // their object.
            seen += std::string(static_cast<ICnrObj*>(source->object())->iconText()) + what;
        }
    };
    static IDMItemProviderFor<Reader> provider;
    const auto drag = [](int stepsBefore) {
        Containers containers;
        auto& [frame, left, right] = containers;
        IDMItemProvider::setProviderFor(&right, &provider);
        seen.clear();
        BusyUser::Steps steps = {BusyUser::to(groundOf(left)), BusyUser::to(groundOf(right))};
        // The number tells how many moves come before b is deleted: 1 is after the left ground and
        // before the right container, 2 is when the pointer is already over the right one. With -1
        // nothing is deleted.
        if (stepsBefore >= 0)
            steps.insert(steps.begin() + stepsBefore, [&] { delete containers.left['b']; });
        BusyUser::drags(placeOf(left, 'b'), steps);
        return seen;
    };
    // One "over" for the whole stay shows that the item is made once and then kept until the drop.
    // After a deletion on the way no item is made at all; after a later one the item exists but
    // gets no drop.
    CHECK_EQUAL(drag(-1), "b over b dropped");
    CHECK_EQUAL(drag(1), "");
    CHECK_EQUAL(drag(2), "b over ");
}

TEST("an object that the program puts in the place of a dragged one isn't dropped for it")
{
    Containers containers(ICnrCtl::textView);
    auto& [frame, left, right] = containers;
    // An object's address alone can't tell whether it is still the dragged one, since d may have
    // taken over that of b. d was never gripped, so it has to stay on the left.
    BusyUser::drags(placeOf(left, 'b'), {BusyUser::to(placeOf(right, 'x')), [&] {
                                             delete containers.left['b'];
                                             containers.left.add("d"); // usually in the same memory
                                         }});
    CHECK_EQUAL(containers.order(), "acd xy");
}

TEST("an object may go when a drag over it begins")
{
    Containers containers(ICnrCtl::textView);
    auto& [frame, left, right] = containers;
    struct : IDMItemProviderFor<IDMCnrItem>
    {
        IDMItem::Handle targetItemFor(const IDMItem::Handle& item) override
        {
            // x goes at the very moment when the target is asked for an item, while the pointer is
            // on it. The exchange leaves null behind, so a further call deletes nothing.
            delete std::exchange(under, nullptr);
            return IDMItemProviderFor::targetItemFor(item);
        }
        ICnrObj* under = nullptr;
    } provider;
    provider.under = right['x'];
    IDMItemProvider::setProviderFor(&right, &provider);
    BusyUser::drags(placeOf(left, 'b'), {BusyUser::to(placeOf(right, 'x'))});
    // The drop was aimed at an object that no longer exists, so b stays where it was.
    CHECK_EQUAL(containers.order(), "abc y");
}

TEST("objects stay where they are when they can't be copied")
{
    // Has a member of its own but no code for copying, so a plain ICnrObj made from it would lack
    // the number.
    struct Unique : ICnrObj
    {
        using ICnrObj::ICnrObj;
        long number = 1;
    };
    Containers containers(ICnrCtl::textView);
    auto& [frame, left, right] = containers;
    // Declared after the containers, so it is deleted before they are. The test owns this object;
    // the container only shows it.
    const std::unique_ptr<Unique> unique(new Unique("u"));
    left.addObject(unique.get());
    CHECK(testRun());
    // placeOf looks objects up by their letter, so the point is mapped by hand here.
    PelPoint middle = left.textRectangle(unique.get()).center().asPOINTL();
    WinMapWindowPoints(left.handle(), WINDOW_DESKTOP, &middle, 1);
    BusyUser::drags(middle, {BusyUser::key("Control_L"), BusyUser::to(groundOf(right))});
    testKey("Control_L", false);
    CHECK(left.containsObject(unique.get()) && right.objectCount() == 2);
}

TEST("in its own container an icon only changes its place")
{
    Containers containers;
    TestContainer& left = containers.left;
    // The icon has to follow the pointer exactly, 30 to the right and 60 down, without a change in
    // the order.
    const PelPoint from = placeOf(left, 'b'), to{from.x + 30, from.y - 60};
    BusyUser::drags(from, to);
    CHECK_EQUAL(containers.order(), "abc xy");
    const PelPoint now = placeOf(left, 'b');
    CHECK(now.x == to.x && now.y == to.y);
    // d is selected together with its parent. It must travel inside b and not become an icon
    // beside it, so the order stays "ab(d)c".
    left.add("d", 'b').setSelected(left['b']).setSelected(left['d']); // a child is not shown
    BusyUser::drags(to, from);
    CHECK_EQUAL(containers.order(), "ab(d)c xy");
    CHECK_EQUAL(placeOf(left, 'b').x, from.x);
}

TEST("icons that are dragged together keep their places to each other")
{
    Containers containers;
    TestContainer& left = containers.left;
    // Differences of places don't depend on where the group lies, so they can be compared before
    // and after a move.
    const auto distance = [&](char one, char other) {
        const PelPoint from = placeOf(left, one), to = placeOf(left, other);
        return IPoint(to.x - from.x, to.y - from.y);
    };
    const IPoint step = distance('a', 'b');
    // -70000 doesn't fit into 16 bits, so a distance that was packed into a message on the way
    // would come out wrong for c.
    left.moveIconTo(left['c'], {20, -70000});
    const IPoint far = distance('a', 'c');
    left.setSelected(left['a']).setSelected(left['b']).setSelected(left['c']);
    const PelPoint a = placeOf(left, 'a'), b = placeOf(left, 'b');
    // The drop point lies on b, which is itself being dragged. a takes that place and b moves on
    // by the same step.
    BusyUser::drags(a, b); // where one of them is
    CHECK_EQUAL(placeOf(left, 'a').x, b.x);
    CHECK_EQUAL(placeOf(left, 'a').y, b.y);
    CHECK(distance('a', 'b') == step);
    CHECK(distance('a', 'c') == far);
    // A move this short ends on the gripped icon itself, and must still count as one.
    BusyUser::drags(b, {b.x + 9, b.y - 6}); // where it is itself
    CHECK_EQUAL(placeOf(left, 'a').x, b.x + 9);
    CHECK(distance('a', 'b') == step);
}

TEST("of several rows that are copied, the one under the pointer is, too")
{
    Containers containers(ICnrCtl::textView);
    TestContainer& left = containers.left;
    left.setSelected(left['a']).setSelected(left['b']);
    // 5 below the middle of b, which is itself one of the copied rows. The copies go behind it as
    // a pair: ab, then ab, then c.
    const PelPoint b = placeOf(left, 'b'), behind{b.x, b.y - 5};
    BusyUser::drags(placeOf(left, 'a'), {BusyUser::key("Control_L"), BusyUser::to(behind)});
    testKey("Control_L", false);
    CHECK_EQUAL(containers.order(), "ababc xy");
}

TEST("icons that are arranged make room where others are dropped")
{
    // With automatic arrangement a drop changes the order instead of the place. An icon dropped 9
    // to the right of another's middle goes behind that one, and a drop on free ground goes to the
    // end, so b and x make "ac" into "acbx".
    Containers icons(ICnrCtl::defaultAttribute(), IWindow::visible | ICnrCtl::autoPosition);
    auto& [frame, left, right] = icons;
    const auto behind = [](PelPoint icon) { return PelPoint{icon.x + 9, icon.y}; };
    BusyUser::drags(placeOf(left, 'b'), behind(placeOf(right, 'x')));
    CHECK_EQUAL(icons.order(), "ac xby");
    BusyUser::drags(placeOf(right, 'x'), behind(placeOf(right, 'b')));
    CHECK_EQUAL(icons.order(), "ac bxy");
    right.setSelected(right['b']).setSelected(right['x']);
    BusyUser::drags(placeOf(right, 'x'), groundOf(left));
    CHECK_EQUAL(icons.order(), "acbx y");
    // c is hidden but keeps its position in the order. a and b leave theirs and go behind x, so
    // "acbx" becomes "cxab".
    left.setSelected(left['a']).setSelected(left['b']).hideObject(left['c']);
    CHECK(testRun());
    BusyUser::drags(placeOf(left, 'a'), groundOf(left));
    CHECK_EQUAL(icons.order(), "cxab y");

    left.hide();
    right.add("defgh").moveSizeTo({10, 10, 390, 255}); // in rows now
    CHECK(testRun());
    // 16 below the name and still belonging to d, not to the row of icons underneath: h goes
    // directly behind d, and "ydefgh" becomes "ydhefg".
    const PelPoint name = placeOf(right, 'd'), belowName{name.x + 9, name.y - 16};
    BusyUser::drags(placeOf(right, 'h'), belowName);
    CHECK_EQUAL(icons.order(), "cxab ydhefg");
}

TEST("rows are dropped between others, and in a tree on others")
{
    Containers rows(ICnrCtl::textView | ICnrCtl::orderedTargetEmphasis);
    // A little below the middle of a row means the gap behind it, while the middle itself, used
    // for the trees further down, means the row as a parent.
    const auto below = [](PelPoint row) { return PelPoint{row.x, row.y - 3}; };
    BusyUser::drags(placeOf(rows.left, 'a'), below(placeOf(rows.left, 'b')));
    CHECK_EQUAL(rows.order(), "bac xy");
    BusyUser::drags(placeOf(rows.left, 'c'), below(placeOf(rows.right, 'x')));
    CHECK_EQUAL(rows.order(), "ba xcy");

    rows.left.add("defg");
    for (const char letter : std::string("ade"))
        rows.left.setSelected(rows.left[letter]).setCursor(rows.left[letter]);
    // a, d and e are selected throughout, so each drag takes all three, whichever is gripped. From
    // "badefg" the first leaves b, f and g and inserts ade behind f. The second aims at d, which
    // is dragged itself, and changes nothing. The third goes behind b, the fourth behind g.
    const struct
    {
        char gripped, under;
        const char* order;
    } moves[] = {{'d', 'f', "bfadeg xcy"}, // together they keep their order
                 {'a', 'd', "bfadeg xcy"},
                 {'e', 'b', "badefg xcy"},
                 {'e', 'g', "bfgade xcy"}};
    for (const auto& move : moves) {
        CHECK(testRun());
        BusyUser::drags(placeOf(rows.left, move.gripped), below(placeOf(rows.left, move.under)));
        CHECK_EQUAL(rows.order(), move.order);
        CHECK(rows.left.isCursored(rows.left['e']));
    }
    BusyUser::drags(placeOf(rows.left, 'd'), below(placeOf(rows.right, 'x')));
    CHECK_EQUAL(rows.order(), "bfg xadecy");

    Containers trees(ICnrCtl::treeView | ICnrCtl::textView);
    BusyUser::drags(placeOf(trees.left, 'a'), placeOf(trees.right, 'x'));
    CHECK_EQUAL(trees.order(), "bc x(a)y");
    trees.right['y']->disableDrop();
    BusyUser::drags(placeOf(trees.left, 'b'), placeOf(trees.right, 'y'));
    // a has to be shown before the pointer can be put on it. It is a child of x, so dropping x
    // there would put a parent into its own child.
    trees.right.expand(trees.right['x']);
    CHECK(testRun());
    BusyUser::drags(placeOf(trees.right, 'x'), placeOf(trees.right, 'a')); // is in it
    CHECK_EQUAL(trees.order(), "bc x(a)y");

    trees.left.add("def").showTextView();
    for (const char letter : std::string("bdf"))
        trees.left.setSelected(trees.left[letter]);
    CHECK(testRun());
    // New children go in front of those already there and keep their order: bdf before a, then the
    // copies of c and e before all of these.
    BusyUser::drags(placeOf(trees.left, 'd'), placeOf(trees.right, 'x'));
    CHECK_EQUAL(trees.order(), "ce x(bdfa)y");
    trees.left.setSelected(trees.left['c']).setSelected(trees.left['e']);
    CHECK(testRun());
    BusyUser::drags(placeOf(trees.left, 'e'),
                    {BusyUser::key("Control_L"), BusyUser::to(placeOf(trees.right, 'x'))});
    testKey("Control_L", false);
    CHECK_EQUAL(trees.order(), "ce x(cebdfa)y");
}

TEST("icons of what was dropped among rows are in sight, and keep their places when rows move")
{
    Containers containers(ICnrCtl::nameView | ICnrCtl::orderedTargetEmphasis);
    auto& [frame, left, right] = containers;
    BusyUser::drags(placeOf(left, 'b'), groundOf(right));
    CHECK_EQUAL(containers.order(), "ac xyb");
    // b was dropped among rows, where no icon place was pointed out for it. Its icon must
    // nevertheless lie inside the window, like the others.
    right.showIconView();
    const IRectangle area = right.windowRectangle();
    for (const char letter : std::string("bxy"))
        CHECK(area.contains(right.iconRectangle(right[letter], true)));

    // The place is set while icons are shown. Moving x behind y in the name view changes the order
    // only, so the icon is found at the same place afterwards.
    right.moveIconTo(right['x'], {120, 100});
    const IRectangle place = right.iconRectangle(right['x']);
    right.showNameView();
    CHECK(testRun());
    const PelPoint y = placeOf(right, 'y');
    BusyUser::drags(placeOf(right, 'x'), {y.x, y.y - 3});
    CHECK_EQUAL(containers.order(), "ac yxb");
    CHECK(right.showIconView().iconRectangle(right['x']) == place);
}

TEST("rows that are dropped together among icons lie side by side")
{
    Containers containers(ICnrCtl::textView);
    auto& [frame, left, right] = containers;
    right.showIconView();
    // The left has 24 rows now, with z as the last. Kept at their distance as rows, b and z would
    // be 22 rows apart.
    left.add("defghijklmnopqrstuvwz");
    for (const char letter : std::string("abz"))
        left.setSelected(left[letter]);
    CHECK(testRun());
    BusyUser::drags(placeOf(left, 'b'), placeOf(right, 'y'));
    // The binding is captured through an initializer, which C++17 allows where a plain capture of
    // it isn't.
    const auto place = [&right = right](char letter) {
        return right.iconRectangle(right[letter], true);
    };
    const IRectangle a = place('a'), b = place('b'), z = place('z');
    CHECK(!a.intersects(b) && !b.intersects(z) && !z.intersects(a));
    CHECK((a | b | z).height() < 4 * b.height()); // however far apart the rows were
}

TEST("a row goes to where the pointer is, also after the wheel has turned")
{
    Containers rows(ICnrCtl::textView | ICnrCtl::orderedTargetEmphasis);
    rows.left.add("defghijklmnopqrstuvwxyzABCDEF");
    CHECK(testRun());
    const PelPoint c = placeOf(rows.left, 'c');
    // One row's height, as b lies directly above c.
    const int32_t height = placeOf(rows.left, 'b').y - c.y;
    BusyUser::drags(
        placeOf(rows.left, 'a'),
        {BusyUser::to({c.x, c.y - 3}), [] { testButton(5, true); }, [] { testButton(5, false); }});
    // Without scrolling a would end at index 2, as in "bcad", so more than 3 shows that the wheel
    // had its effect before the drop.
    CHECK(rows.left.tree().find('a') > 3);
    CHECK_EQUAL(placeOf(rows.left, 'a').y, c.y - height); // behind the row that lies there
}

TEST("while something is dragged, the wheel scrolls what lies under the pointer")
{
    Containers rows(ICnrCtl::textView | ICnrCtl::orderedTargetEmphasis);
    rows.left.add("defghijklmnopqrstuvwzABCDEF");
    rows.right.add("0123456789GHIJKLMNOPQRSTUVW");
    // The long text makes the container wider than its window. Shift and the wheel could then mean
    // sideways, but during the drag the rows must still move up and down.
    rows.right['W']->setIconText(std::string(99, 'W').c_str()); // one may scroll sideways, too
    CHECK(testRun());
    const PelPoint b = placeOf(rows.left, 'b'), y = placeOf(rows.right, 'y');
    BusyUser::drags(placeOf(rows.left, 'a'),
                    {BusyUser::key("Shift_L"), // moves what is dragged
                     BusyUser::to({y.x, y.y - 3}), [] { testButton(5, true); },
                     [] { testButton(5, false); }});
    testKey("Shift_L", false);
    CHECK(rows.right.tree().find('a') > 3);
    // The left list must not have scrolled: c moves up by exactly one row, to where b was.
    CHECK_EQUAL(placeOf(rows.left, 'c').y, b.y); // a has gone above it
}

// Puts what is dropped in a row.
struct Sorter : IDMTargetHandler
{
    Boolean targetDrop(IDMTargetDropEvent& event, Boolean onContainer) override
    {
        // The placement must be set before the inherited method runs, because that one carries out
        // the drop.
        IDMTargetOperation::targetOperation()->setPlacement(IDMTargetOperation::afterObject);
        return IDMTargetHandler::targetDrop(event, onContainer);
    }
};

TEST("several objects may be put side by side, and below where there is no more room")
{
    Containers containers;
    auto& [frame, left, right] = containers;
    Sorter sorter;
    sorter.handleEventsFor(&right);
    left.add("de");
    for (const char letter : std::string("abcde"))
        left.setSelected(left[letter]);
    CHECK(testRun());
    BusyUser::drags(placeOf(left, 'a'), placeOf(right, 'x'));
    CHECK_EQUAL(right.objectCount(), 7u);

    const ISize step = right.iconRectangle(right['x'], true).size();
    const auto place = [&](char letter) {
        return containers.right.iconRectangle(containers.right[letter]).bottomLeft();
    };
    // The five are laid out from the last to the first: e, then d one step to its right, c, and b
    // three steps from e. There the row is full, so a begins the next one below, further left than
    // e.
    CHECK(place('d') - place('e') == IPoint(step.width(), 0));
    CHECK(place('b') - place('e') == IPoint(3 * step.width(), 0));
    CHECK(place('a').x() < place('e').x() && place('a').y() == place('e').y() - step.height());
}

TEST("fields take no objects, and containers nothing else")
{
    Containers containers;
    // The controls lie where the right container was; it is hidden but still counts in order().
    containers.right.hide();
    IEntryField field(3, &containers.frame, &containers.frame, {200, 10, 390, 100});
    IMultiLineEdit lines(4, &containers.frame, &containers.frame, {200, 110, 390, 200});
    IToolBarButton button(5, &containers.frame, &containers.frame, {200, 210, 230, 240});
    IDMHandler::enableDragDropFor(&field);
    IDMHandler::enableDragDropFor(&lines);
    IDMHandler::enableDragDropFor(&button);
    for (ITextControl* text :
         {static_cast<ITextControl*>(&field), static_cast<ITextControl*>(&lines)}) {
        text->setText("old");
        CHECK(testRun());
        // Three tries for each field: an object onto the text, the text onto free ground, and the
        // text onto an object. Neither side may change.
        BusyUser::drags(placeOf(containers.left, 'a'), middleOf(text->handle()));
        CHECK_EQUAL(text->text(), IString("old"));
        BusyUser::drags(middleOf(text->handle()), groundOf(containers.left));
        BusyUser::drags(middleOf(text->handle()), placeOf(containers.left, 'a'));
        CHECK_EQUAL(containers.order(), "abc xy");
    }
    BusyUser::drags(middleOf(button.handle()), groundOf(containers.left));
    CHECK_EQUAL(containers.order(), "abc xy");
}

// Takes texts, which the usual items of containers don't.
struct TextRenderer : IDMTargetRenderer
{
    unsigned char canRender(const IDMItem::Handle& item) override
    {
        // The item gets the way it will be rendered chosen here, before the type decides whether
        // it can be dropped at all.
        item->setSelectedRMF(IDMItem::rmfFrom(IDM::rmLibrary, IDM::rfText));
        return item->hasType(IDM::text) ? IDM::dropAllowed : IDM::neverDrop;
    }
    void targetRender(IDMTargetDropEvent&, const IDMItem::Handle& item) override
    {
        taken = item->sourceName();
        // The source learns here that the target has finished with the item.
        informSourceOfCompletion(item, IDM::targetSuccessful);
    }
    IString taken;
};

TEST("a program's own renderer takes a text that is dropped on a container")
{
    Containers containers;
    containers.right.hide();
    IEntryField field(3, &containers.frame, &containers.frame, {200, 10, 390, 100});
    field.setText("words");
    IDMHandler::enableDragFrom(&field);
    // Declared before the handler that it is added to, so it is destroyed after it.
    TextRenderer renderer;
    IDMTargetHandler handler;
    handler.addRenderer(renderer);
    handler.handleEventsFor(&containers.left);
    BusyUser::drags(middleOf(field.handle()),
                    {BusyUser::key("Control_L"), BusyUser::to(groundOf(containers.left))});
    testKey("Control_L", false);
    CHECK_EQUAL(renderer.taken, IString("words"));
}
