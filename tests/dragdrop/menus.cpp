/*
 * Drags items out of an open menu onto a window and checks what arrives there and what becomes of
 * the menu. The drop side wraps each offered item in a Command, which appends the item's text and
 * id to a shared string, so the tests compare that string. Desk builds the menu and the target; a
 * test has to open the submenu before it can drag from it, because the items are pointed at in the
 * submenu's own window.
 */
#include "check.h"
#include "icmdhdr.hpp"
#include "idmhndlr.hpp"
#include "idmimage.hpp"
#include "idmprov.hpp"
#include "idmtgtop.hpp"
#include "imenubar.hpp"
#include "imenuhdr.hpp"
#include "imle.hpp"
#include "tests/frame/testframe.h"
#include "tests/platform/window/user.h"

static std::string heard;

class Command : public IDMItem
{
public:
    using IDMItem::IDMItem;
    Boolean targetDrop(IDMTargetDropEvent&) override
    {
        // The object of a menu's item is its id and not an address, so it is written as a number:
        // "Close12".
        heard += contents() + IString(reinterpret_cast<unsigned long>(object()));
        return true;
    }
};

struct Commands : IDMItemProvider
{
    IDMItem::Handle targetItemFor(const IDMItem::Handle& item) override
    {
        // The Command is made from the offered item and so has the same contents and object.
        return new Command(item);
    }
};

// The holder must be the window that shows the item, the bar or a submenu, because the rectangle
// is relative to it.
static PelPoint middleOfItem(const IMenu& menu, const IWindowHandle& holder, unsigned long id)
{
    PelPoint middle = menu.itemRect(id).center().asPOINTL();
    WinMapWindowPoints(holder, WINDOW_DESKTOP, &middle, 1);
    return middle;
}

// A menu with two items, and a window that takes them.
struct Desk
{
    TestFrame frame;
    IMenuHandler handler;
    IMenuBar bar{&frame};
    // Covers the desktop point (650, 50), where the tests drop. (10, 10) lies outside it.
    TestWindow target{nullptr, {600, 0, 800, 100}};
    Commands commands;

    Desk()
    {
        handler.handleEventsFor(&frame);
        // The submenu must be there before its items are added to it by the number 1.
        bar.addText(1, "File").addSubmenu(1).addText(11, "Open", 1).addText(12, "Close", 1);
        IDMHandler::enableDragFrom(&bar);
        IDMItemProvider::setProviderFor(&target, &commands);
        IDMHandler::enableDropOn(&target);
        frame.show();
        CHECK(testRun());
    }
    IWindowHandle submenu() const { return bar.submenuHandle(1).value(); }
    void open() const { click(middleOfItem(bar, bar.handle(), 1)); }
};

TEST("an item is dragged out of an open menu, which closes when it was dropped")
{
    const Desk desk;
    const IMenuBar& bar = desk.bar;
    const IWindowHandle submenu = desk.submenu();
    desk.open();
    CHECK(WinIsWindowShowing(submenu));
    const PelPoint from = middleOfItem(bar, submenu, 12);
    bool isOpen = false;
    // The second step runs while the button is still down: the submenu must be showing then, and
    // the operation must be a link, without a key being pressed.
    BusyUser::drags(from, {BusyUser::to({650, 50}), [&] {
                               isOpen = WinIsWindowShowing(submenu);
                               const auto operation = IDMTargetOperation::targetOperation();
                               CHECK(operation && operation->operation() == IDMOperation::link);
                           }});
    CHECK_EQUAL(heard, "Close12");
    // isNoDismiss must not remain set after the drag, or a later click on the item would leave the
    // menu open.
    CHECK(isOpen && !WinIsWindowShowing(submenu) && !bar.menuItem(12).isNoDismiss());

    // Also without a drop.
    desk.open();
    BusyUser::drags(from, PelPoint{10, 10});
    CHECK(!WinIsWindowShowing(submenu) && !bar.menuItem(12).isNoDismiss());
    desk.open();
    CHECK(WinIsWindowShowing(submenu));
}

TEST("items of a submenu that comes later are dragged, too")
{
    Desk desk;
    desk.bar.addText(2, "Edit").addSubmenu(2).addText(21, "Cut", 2);
    // Called again because the second submenu didn't exist when Desk enabled the bar.
    IDMHandler::enableDragFrom(&desk.bar);
    heard.clear();
    // The tens give the menu: 11 / 10 is 1 and 21 / 10 is 2. For the ids 1 and 2 the bar holds the
    // item and the submenu of that number.
    for (const unsigned long id : {11, 21}) {
        click(middleOfItem(desk.bar, desk.bar.handle(), id / 10));
        BusyUser::drags(middleOfItem(desk.bar, desk.bar.submenuHandle(id / 10).value(), id),
                        PelPoint{650, 50});
    }
    CHECK_EQUAL(heard, "Open11Cut21");
}

TEST("a field doesn't take the text of a menu item")
{
    Desk desk;
    // The field fills the target window, so the drop at (650, 50) meets the field and not the
    // window that takes commands.
    IMultiLineEdit field(2, &desk.target, &desk.target, {0, 0, 200, 100});
    IDMHandler::enableDragDropFor(&field);
    desk.open();
    BusyUser::drags(middleOfItem(desk.bar, desk.submenu(), 12), PelPoint{650, 50});
    CHECK_EQUAL(field.text(), IString());
}

TEST("an item may be deleted while it is dragged, and its menu may go")
{
    // The ways to lose the dragged item: it alone is deleted, or the window that shows it is
    // destroyed. Each is tried over the target and away from it, with the loss coming after the
    // move and before the button is released.
    const std::function<void(Desk&)> losses[] = {
        [](Desk& desk) { desk.bar.deleteItem(12); },
        [](Desk& desk) { WinDestroyWindow(desk.submenu()); },
    };
    for (const auto& lose : losses)
        for (const PelPoint place : {PelPoint{650, 50}, PelPoint{10, 10}}) {
            Desk desk;
            desk.open();
            BusyUser::drags(middleOfItem(desk.bar, desk.submenu(), 12),
                            {BusyUser::to(place), [&] { lose(desk); }});
            // The operation must have ended in each case, even though its source was lost on the
            // way.
            CHECK(!IDMTargetOperation::targetOperation());
        }
}
