#include "check.h"
#include "icmdhdr.hpp"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "igbcache.hpp"
#include "igbitmap.hpp"
#include "igrafctx.hpp"
#include "imenubar.hpp"
#include "imenuhdr.hpp"
#include "ipopmenu.hpp"
#include "ipushbut.hpp"
#include "isysmenu.hpp"
#include "ivport.hpp"
#include "testframe.h"
#include <vector>

static constexpr unsigned long menuId = 300, otherMenuId = 301;

// The ids of a menu's items, or of a submenu's.
static std::string idsOf(const IMenu& menu, unsigned long submenuId = 0)
{
    std::string ids;
    IMenu::Cursor cursor(menu, submenuId);
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
        ids += std::to_string(menu.menuItemId(cursor)) + " ";
    return ids;
}

static PelPoint middleOfItem(const IMenu& menu, unsigned long id)
{
    const IRectangle place = menu.itemRect(id);
    PelPoint middle{static_cast<int32_t>(place.center().x()),
                    static_cast<int32_t>(place.center().y())};
    WindowHandle holder = menu.menuHandle();
    for (unsigned long submenu : {10, 20})
        if (idsOf(menu, submenu).find(std::to_string(id) + " ") != std::string::npos)
            holder = menu.submenuHandle(submenu);
    WinMapWindowPoints(holder, WINDOW_DESKTOP, &middle, 1);
    return middle;
}

TEST("items are added, changed and deleted, wherever they are in the menu")
{
    TestFrame frame;
    IMenuBar bar(&frame);
    CHECK(!IMenu::Cursor(bar).setToFirst());
    bar.addText(1, "~File").addText(2, "~Edit").addSubmenu(1);
    bar.addText(11, "~Open", 1).addText(12, "", 1).addSeparator(13, 1);
    CHECK_EQUAL(idsOf(bar), "1 2 ");
    CHECK_EQUAL(idsOf(bar, 1), "11 12 13 ");

    IMenuItem item = bar.menuItem(11);
    CHECK_EQUAL(item.itemText(), "~Open");
    CHECK(item.position() == 0 && item.isText() && !item.isSubmenu());
    CHECK(bar.menuItem(1).isSubmenu() && bar.menuItem(13).isSeparator());
    bar.setItem(item.setText("~Close").setChecked());
    CHECK_EQUAL(bar.menuItem(11).itemText(), "~Close");
    CHECK(bar.isItemChecked(11) && bar.isItemEnabled(11));
    bar.uncheckItem(11).disableItem(11).disableItem(11).setText(12, "More");
    CHECK(!bar.isItemChecked(11) && !bar.isItemEnabled(11));
    CHECK_EQUAL(bar.menuItem(12).itemText(), "More");

    IMenu::Cursor cursor = bar.cursor(12, 1);
    IMenuItem next(14);
    bar.addAsNext(next.setText("Next"), cursor);
    CHECK_EQUAL(bar.menuItemId(cursor), 14);
    bar.deleteAt(cursor);
    CHECK_EQUAL(bar.menuItemId(cursor), 12);
    CHECK_EQUAL(idsOf(bar, 1), "11 12 13 ");
    IMenu::Cursor first(bar);
    bar.deleteAt(first);
    CHECK_EQUAL(bar.menuItemId(first), 2);
    bar.deleteAt(first);
    CHECK(!first.isValid());
}

TEST("items with the same id keep their own texts")
{
    TestFrame frame;
    IMenuBar bar(&frame);
    bar.addText(1, "One").addText(2, "Two").addSubmenu(1).addSubmenu(2);
    bar.addText(5, "First", 1).addText(5, "Second", 2);
    CHECK_EQUAL(ISubmenu(bar.submenuHandle(1)).menuItem(5).itemText(), "First");
    CHECK_EQUAL(ISubmenu(bar.submenuHandle(2)).menuItem(5).itemText(), "Second");
}

TEST("an item shows a bitmap as long as the menu is there")
{
    TestFrame frame;
    IMenuBar bar(IResourceId(menuId), &frame);
    bar.setBitmap(200, 500).addBitmap(210, IResourceId(500), 20);
    const unsigned long bitmap = bar.menuItem(200).itemBitmap();
    CHECK(bitmap && bar.menuItem(210).itemBitmap() == bitmap);
}

TEST("submenus are made, loaded, replaced and taken away")
{
    TestFrame frame;
    IMenuBar bar(IResourceId(menuId), &frame);
    CHECK_EQUAL(idsOf(bar, 10), "100 101 0 102 ");
    bar.addSubmenu(100, IResourceId(otherMenuId));
    CHECK_EQUAL(idsOf(bar, 100), "110 111 ");
    CHECK_EQUAL(idsOf(bar), "10 20 ");
    bar.setSubmenu(20, IResourceId(otherMenuId));
    CHECK_EQUAL(idsOf(bar, 20), "110 111 ");
    bar.removeSubmenu(100).removeSubmenu(100);
    CHECK(!bar.submenuHandle(100));

    bar.setConditionalCascade(20, 111);
    CHECK(bar.isItemChecked(111));
    bar.removeConditionalCascade(20);
    CHECK(!bar.isItemChecked(111));

    CHECK_THROWS(IInvalidRequest, bar.addSubmenu(20));
    CHECK_THROWS(IInvalidRequest, bar.addSubmenu(FID_MENU));
    CHECK_THROWS(IInvalidRequest, bar.addSubmenu(999));
    CHECK_THROWS(IInvalidRequest, bar.setConditionalCascade(101, 111));
    CHECK_THROWS(IInvalidRequest, bar.deleteItem(999));
    CHECK_THROWS(IInvalidRequest, bar.addText(5, "Lost", 101));
    IMenuItem withoutBitmap(5, IMenuItem::bitmap);
    CHECK_THROWS(IInvalidRequest, bar.addItem(withoutBitmap));
    CHECK_EQUAL(idsOf(bar), "10 20 5 ");
}

TEST("a frame has one menu bar, which others replace")
{
    TestFrame frame;
    CHECK_THROWS(IInvalidRequest, IMenuBar(&frame, IMenuBar::wrapExisting));
    CHECK_THROWS(IInvalidRequest, IMenuBar(&frame, IMenuBar::newMenuBar | IMenuBar::wrapExisting));
    {
        IMenuBar bar(IResourceId(menuId), &frame);
        const IWindowHandle before = bar.handle();
        bar.setMenu(IResourceId(otherMenuId));
        CHECK(!before.isValid() && bar.isValid());
        CHECK_EQUAL(idsOf(bar), "110 111 ");
        CHECK(frame.frameControlHandle(IFrameWindow::menuBar) == bar.handle());
        frame.show();
        CHECK(testRun());
        CHECK(bar.size().height() > 10);
        IMenuBar next(&frame);
        CHECK(!bar.isValid());
        CHECK_EQUAL(IMenuBar(&frame, IMenuBar::newMenuBar).numberOfItems(), 0);
        CHECK(!next.isValid());
    }
    CHECK(!frame.frameControlHandle(IFrameWindow::menuBar));
    CHECK(ISystemMenu(&frame).isItemEnabled(ISystemMenu::idClose));
    CHECK(frame.frameControlHandle(IFrameWindow::systemMenu));
}

TEST("the items of a menu bar stay in one row when the frame reckons how large another client "
     "makes it")
{
    TestFrame frame;
    IMenuBar bar(&frame);
    for (const unsigned long id : {1, 2, 3})
        bar.addText(id, "Quite a long text");
    frame.show();
    const IRectangle place = bar.itemRect(3);
    CHECK(frame.frameRectFor({0, 0, 10, 10}).height() > 3 * place.height());
    CHECK(bar.itemRect(3) == place);
}

TEST("an item keeps one kind of contents")
{
    IMenuItem item(1);
    item.setText("a").setDrawItem();
    CHECK(item.isDrawItem() && !item.isText() && item.itemText().length() == 0);
    item.setSeparator().setBitmap(IBitmapHandle(77));
    CHECK(item.isBitmap() && !item.isSeparator());
    item.setLayoutType(IMenuItem::splitLayout).setLayoutType(IMenuItem::buttonSeparatorLayout);
    CHECK(item.style() == (IMenuItem::bitmap | IMenuItem::buttonSeparator));
    item.setCommandType(ICommand::kSystemCommand).setCommandType(ICommand::kHelp);
    CHECK(item.commandType() == ICommand::kHelp);
    item.setUserData(5);
    CHECK_EQUAL(IMenuItem(item).userData(), 5);
}

TEST("what the program disables in the system menu stays so when the menu opens")
{
    TestFrame frame;
    frame.show();
    CHECK(testRun());
    ISystemMenu menu(&frame);
    menu.disableItem(ISystemMenu::idMove);
    frame.postEvent(WM_SYSCOMMAND, ISystemMenu::idSystemMenu);
    CHECK(testRun());
    CHECK(!menu.isItemEnabled(ISystemMenu::idMove));
    CHECK(!menu.isItemEnabled(ISystemMenu::idRestore)); // as long as it is open
    testStroke("F10");
    CHECK(testRun());
    CHECK(!menu.isItemEnabled(ISystemMenu::idMove));
    CHECK(menu.isItemEnabled(ISystemMenu::idRestore));
}

// Writes down what it hears of a frame's menus, and changes the submenu with id 10 as it opens.
class MenuWatcher : public IMenuHandler
{
public:
    std::string heard;
    IMenuHandle changed;

protected:
    Boolean menuShowing(IMenuEvent& event, ISubmenu& submenu) override
    {
        note("open", event);
        if (event.menuItemId() != 10)
            return false;
        submenu.addText(150, "Recent")
            .disableItem(100)
            .setText(100, "None")
            .setText(100, "Nothing");
        submenu.setText(150, "Late").deleteItem(101);
        changed = submenu.menuHandle();
        return true;
    }
    Boolean menuSelected(IMenuEvent& event) override { return note("select", event); }
    Boolean menuEnded(IMenuEvent& event) override { return note("close", event); }

private:
    bool note(const char* what, const IMenuEvent& event)
    {
        heard += std::string(what) + " " + std::to_string(event.menuItemId()) + ";";
        return false;
    }
};

class CommandLog : public ICommandHandler
{
public:
    std::string heard;

protected:
    Boolean command(ICommandEvent& event) override
    {
        heard += std::to_string(event.commandId()) + ";";
        return true;
    }
};

TEST("the user chooses with the mouse and with keys; changes last until the menu closes")
{
    TestFrame frame;
    IMenuBar bar(IResourceId(menuId), &frame);
    MenuWatcher watcher;
    watcher.handleEventsFor(&frame);
    CommandLog commands;
    commands.handleEventsFor(&frame);
    frame.show();
    CHECK(testRun());

    click(middleOfItem(bar, 10));
    CHECK_EQUAL(idsOf(bar, 10), "100 0 102 150 ");
    CHECK_EQUAL(bar.menuItem(100).itemText(), "Nothing");
    CHECK_EQUAL(bar.menuItem(150).itemText(), "Late");
    click(middleOfItem(bar, 102));
    CHECK_EQUAL(commands.heard, "102;");
    CHECK_EQUAL(idsOf(bar, 10), "100 101 0 102 ");
    CHECK_EQUAL(bar.menuItem(100).itemText(), "~Open");
    CHECK(bar.isItemEnabled(100));
    CHECK(watcher.heard.starts_with("open 32773;select 10;open 10;"));
    CHECK(watcher.heard.ends_with("select 102;close 10;close 32773;"));

    commands.heard.clear();
    testStroke("Alt+v");
    testStroke("c");
    CHECK(testRun());
    CHECK_EQUAL(commands.heard, "201;");
    bar.selectItem(200);
    CHECK(testRun());
    CHECK_EQUAL(commands.heard, "201;200;");
}

TEST("what a handler changes before it throws doesn't stay in the menu")
{
    struct : IMenuHandler
    {
        Boolean menuShowing(IMenuEvent&, ISubmenu& submenu) override
        {
            submenu.addText(150, "Recent");
            throw IInvalidRequest("No list of recent files");
        }
    } failing;
    struct : IWindowExceptionHook
    {
        Boolean handleException(IException&, IEvent&) override { return true; }
    } hook;
    IWindow::setExceptionHook(&hook);
    TestFrame frame;
    IMenuBar bar(IResourceId(menuId), &frame);
    failing.handleEventsFor(&frame);
    frame.show();
    CHECK(testRun());
    click(middleOfItem(bar, 10));
    testStroke("Escape");
    CHECK(testRun());
    CHECK_EQUAL(idsOf(bar, 10), "100 101 0 102 ");
    IWindow::setExceptionHook(nullptr);
}

TEST("a picture stays in the menu that it was given through an object for the while")
{
    unsigned long picture;
    {
        TestFrame frame;
        IMenuBar(&frame).setAutoDestroyWindow(false);
        IMenuBar(&frame, IMenuBar::wrapExisting)
            .addBitmap(300, IGBitmap(IGraphicContext(ISize(8, 8)), {0, 0, 8, 8}).handle());
        IMenuBar bar(&frame, IMenuBar::wrapExisting);
        picture = bar.menuItem(300).itemBitmap();
        CHECK(IResourceLibrary::bitmapRefTable().findByHandle(picture));
    }
    CHECK(!IResourceLibrary::bitmapRefTable().findByHandle(picture));
}

// Brings up a pop-up menu that goes by itself.
class PopUpMaker : public IMenuHandler
{
public:
    IPopUpMenu* menu = nullptr;

protected:
    Boolean popUpMenuRequested(IMenuEvent& event) override
    {
        menu = new IPopUpMenu(event.window(), 77);
        menu->addText(1, "One").addText(2, "Two").setAutoDeleteObject();
        menu->show(event.mousePosition());
        return true;
    }
};

TEST("a pop-up menu comes up at the pointer, or by the key, and goes with its object")
{
    TestFrame frame;
    CommandLog commands;
    commands.handleEventsFor(&frame);
    PopUpMaker maker;
    maker.handleEventsFor(&frame);
    frame.show();
    frame.setFocus();
    CHECK(testRun());

    const PelPoint middle = middleOf(frame.handle());
    for (bool byKey : {false, true}) {
        check::Case label(byKey);
        byKey ? testPointerTo(5, 5) : testPointerTo(middle.x, middle.y);
        byKey ? testStroke("Shift+F10") : testClick(middle.x, middle.y, 3);
        CHECK(testRun());
        CHECK(maker.menu && maker.menu->isVisible());
        CHECK(maker.menu->rect().left() == middle.x);
        const IWindowHandle window = maker.menu->handle();
        testStroke("Down");
        testStroke("Return");
        CHECK(testRun());
        CHECK(!window.isValid() && !IWindow::isWindowObject(maker.menu));
        maker.menu = nullptr;
    }
    CHECK(commands.heard.size() == 4);
}

TEST("the key brings up a menu in the middle of what can be seen of a large window")
{
    TestFrame frame;
    IViewPort port(1, &frame, &frame);
    IPushButton large(2, &port, &port, IRectangle(5000, 4000));
    frame.setClient(&port);
    PopUpMaker maker;
    maker.handleEventsFor(&frame);
    frame.show();
    large.setFocus();
    CHECK(testRun());
    testStroke("Shift+F10");
    CHECK(testRun());
    const IPoint middle = IWindow::mapPoint(port.visibleRectangle().center(), large.handle(),
                                            IWindow::desktopWindow()->handle());
    CHECK(maker.menu && maker.menu->rect().left() == middle.x());
}

TEST("a menu that is wider than the screen moves to the item that a key chooses, and at the edge")
{
    TestFrame frame;
    frame.show();
    IPopUpMenu menu(&frame, 77);
    for (unsigned long id = 1; id <= 300; ++id)
        menu.addText(id, IString(id) + ". item");
    menu.show(IPoint(9, 9));
    const auto places = [&](unsigned long id) {
        const PelPoint middle = middleOfItem(menu, id);
        return middle.x > 0 && middle.x < 800;
    };
    CHECK(places(1) && !places(300));
    testStroke("Up");
    CHECK(testRun() && places(300) && !places(1));
    testPointerTo(0, 300);
    while (!places(1))
        testRun();
    CHECK(!places(300));
    testStroke("Escape");
    CHECK(testRun());
}

TEST("a menu may be deleted by a handler that hears of its new size")
{
    TestHandler deleter(WM_SIZE, [](IEvent& event) {
        delete event.window();
        return false;
    });
    TestFrame frame;
    void (*const changes[])(IPopUpMenu&) = {
        [](IPopUpMenu& menu) { menu.show(IPoint(9, 9)); },
        [](IPopUpMenu& menu) { menu.setItem(IMenuItem(10).setText("Another text")); },
        [](IPopUpMenu& menu) { menu.setSubmenu(10, otherMenuId); },
        [](IPopUpMenu& menu) {
            IMenu::Cursor cursor(menu);
            menu.deleteAt(cursor);
        },
        [](IPopUpMenu& menu) {
            IMenu::Cursor cursor(menu);
            IMenuItem item(5);
            menu.addAsNext(item.setText("New"), cursor);
        },
    };
    for (const auto change : changes) {
        auto* menu = new IPopUpMenu(menuId, &frame);
        deleter.handleEventsFor(menu);
        change(*menu);
        CHECK(!IWindow::isWindowObject(menu));
    }
}

TEST("a submenu's own cursor does not move; those of other menus don't serve it")
{
    TestFrame frame;
    IMenuBar bar(IResourceId(menuId), &frame);
    ISubmenu submenu(bar.submenuHandle(20));
    ISubmenu::Cursor cursor = submenu.cursor(200);
    IMenuItem item(250);
    submenu.addAsNext(item.setText("x"), cursor);
    CHECK_EQUAL(submenu.menuItemId(cursor), 200);
    submenu.deleteAt(cursor);
    CHECK_EQUAL(idsOf(bar, 20), "250 201 ");
    IMenu::Cursor other(bar);
    CHECK_THROWS(IInvalidRequest, submenu.elementAt(other));
    CHECK_THROWS(IInvalidRequest, submenu.addAt(item, other));
    cursor = submenu.cursor(201);
    IMenuItem last(251);
    submenu.addNextAt(last.setText("y"), cursor);
    CHECK_EQUAL(idsOf(bar, 20), "250 201 251 ");
    submenu.addText(252, "z").disableItem(201).undo();
    CHECK_EQUAL(idsOf(bar, 20), "200 201 ");
    CHECK(bar.isItemEnabled(201));

    // Separators share an id.
    bar.addSeparator(20).addText(202, "Last", 20).addSeparator(10);
    submenu.addSeparator();
    submenu.addText(253, "w").addText(254, "v").deleteItem(253);
    CHECK_EQUAL(idsOf(bar, 20), "200 201 0 202 0 254 ");
    bar.deleteItem(254);
    submenu.undo();
    CHECK_EQUAL(idsOf(bar, 20), "200 201 0 202 ");
    submenu.addSeparator();
    bar.deleteItem(200);
    ISubmenu::Cursor added = submenu.cursor(202);
    added.setToNext();
    CHECK(submenu.elementAt(added).position() == 3);
    submenu.deleteAt(added);
    CHECK_EQUAL(idsOf(bar, 20), "201 0 202 ");
    submenu.undo();
    CHECK_EQUAL(idsOf(bar, 20), "201 0 202 ");
    IMenu::Cursor separator = bar.cursor(202, 20);
    separator.setToPrevious();
    bar.deleteAt(separator);
    CHECK_EQUAL(idsOf(bar, 20), "201 202 ");
    bar.addText(202, "Its twin", 20);
    IMenu::Cursor twin(bar, 20);
    twin.setToLast();
    CHECK_EQUAL(bar.elementAt(twin).itemText(), "Its twin");
    bar.deleteAt(twin);
    bar.addText(200, "New", 20);

    bar.addSubmenu(200).addText(260, "Own", 200);
    ISubmenu inner(bar.submenuHandle(20));
    inner.setSubmenu(200, IResourceId(otherMenuId));
    CHECK_EQUAL(idsOf(bar, 200), "110 111 ");
    inner.undo();
    CHECK_EQUAL(idsOf(bar, 200), "260 ");

    submenu.deleteItem(200);
    bar.deleteItem(20); // and with it the submenu
    submenu.undo();
}

TEST("colours of a menu are its own")
{
    TestFrame frame;
    IMenuBar bar(&frame);
    Listener listener(bar);
    CHECK(bar.backgroundColor() == IGUIColor(IColor::menuBackground));
    bar.setBackgroundColor(IColor::yellow);
    CHECK(bar.backgroundColor() == IColor::yellow);
    CHECK(testRun());
    CHECK(listener.hasHeard(IWindow::backgroundColorId));
    bar.resetBackgroundColor();
    CHECK(bar.backgroundColor() == IGUIColor(IColor::menuBackground));
    bar.setItemData(5, 55).setItemData(5, 56);
    CHECK_EQUAL(bar.itemData(5), 56);
    CHECK_EQUAL(bar.itemData(6), 0);
}
