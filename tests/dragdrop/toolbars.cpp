/*
 * A simulated user drags tool bar buttons, menu items and a picture file, and the tests read from
 * the tool bars what came of it. Each test builds its own Tools, a shown frame with two bars, and
 * after a drag compares the string that order() makes with the buttons expected. Places to drop at
 * are measured from the windows as they lie at that moment, so a point must be computed anew once
 * a drag has moved buttons.
 */
#include "check.h"
#include "icoordsy.hpp"
#include "idmhndlr.hpp"
#include "idmsrcop.hpp"
#include "idmtgtop.hpp"
#include "igbitmap.hpp"
#include "imenubar.hpp"
#include "itbarbut.hpp"
#include "platform/services/drag.h"
#include "tests/frame/testframe.h"
#include "tests/platform/window/user.h"
#include <fstream>

struct Tools
{
    TestFrame frame;
    ISetCanvas client{99, &frame, &frame};
    IToolBar bar{100, &frame, IToolBar::belowClient}, other{101, &frame, IToolBar::belowClient};
    IToolBarButton a{1, &bar, &bar}, b{2, &bar, &bar}, c{3, &bar, &bar}, d{4, &other, &other};

    Tools()
    {
        frame.setClient(&client);
        bar.addAsLast(&a).addAsLast(&b).addAsLast(&c);
        other.addAsLast(&d);
        frame.show();
        CHECK(testRun());
    }

    // "12|3 4": a group begins at 3, and 4 is in the other tool bar.
    std::string order() const { return orderIn(bar) + " " + orderIn(other); }
    static std::string orderIn(const IToolBar& bar)
    {
        std::string ids;
        IToolBar::WindowCursor cursor(bar);
        for (bool more = cursor.setToFirst(); more; more = cursor.setToNext()) {
            const IWindow* window = bar.windowAt(cursor);
            // A group that begins at the first button gets no sign, since it divides nothing
            // there.
            ids += std::string(window->isGroup() && !ids.empty() ? "|" : "") +
                   std::to_string(window->id());
        }
        return ids;
    }
};

// So far from the middle.
static PelPoint beside(const IWindow& window, int32_t distance, int32_t above = 0)
{
    const PelPoint middle = middleOf(window.handle());
    // Heights count upwards, so a negative value for above is a point in the lower half.
    return {middle.x + distance, middle.y + above};
}

// Where no button is.
static PelPoint edgeOf(const IToolBar& bar)
{
    const PelPoint middle = middleOf(bar.handle());
    // Three units above the lower edge: with the middle at 500 and a height of 40 this is 500 - 20
    // + 3 = 483.
    return {middle.x, middle.y - static_cast<int32_t>(bar.size().height()) / 2 + 3};
}

TEST("buttons are dragged to another place or another tool bar")
{
    Tools tools;
    CHECK_EQUAL(tools.order(), "123 4");
    const auto drag = [&](const IWindow& button, PelPoint to) {
        BusyUser::drags(middleOf(button.handle()), to);
        return tools.order();
    };
    // Each drag starts from the order that the one before left. Left of the middle of 3 means
    // before it, right of it means after it.
    CHECK_EQUAL(drag(tools.a, beside(tools.c, -5)), "213 4");
    CHECK_EQUAL(drag(tools.a, beside(tools.c, 5)), "231 4");
    CHECK_EQUAL(drag(tools.a, middleOf(tools.a.handle())), "231 4");
    CHECK_EQUAL(drag(tools.b, beside(tools.d, 5)), "31 42");
    // The edge has no button to go beside, so 3 goes to the end and begins a group. When 4 follows
    // from within the same bar it goes to the end, too, but joins that group.
    CHECK_EQUAL(drag(tools.c, edgeOf(tools.other)), "1 42|3");
    CHECK_EQUAL(drag(tools.d, edgeOf(tools.other)), "1 2|34");

    CHECK(tools.b.parent() == &tools.other && tools.b.owner() == &tools.other);
    tools.other.disableDragDrop();
    // The disabled bar neither takes a button from elsewhere nor lets its own go.
    CHECK_EQUAL(drag(tools.a, edgeOf(tools.other)), "1 2|34");
    CHECK_EQUAL(drag(tools.d, edgeOf(tools.bar)), "1 2|34");
}

TEST("beside the client the upper half of a button comes first, wherever positions are measured "
     "from")
{
    // The origin belongs to the whole application, so the usual one is kept and put back at the
    // end.
    const unsigned char usual = ICoordinateOrigin::applicationOrigin();
    for (const unsigned char origin : {usual, static_cast<unsigned char>(0)}) {
        // The origin is set before the windows are made, so that they are laid out under it.
        ICoordinateOrigin::setApplicationOrigin(origin);
        Tools tools;
        tools.bar.setLocation(IToolBar::leftOfClient);
        CHECK(testRun());
        // Five below the middle of 3 is its lower half, so 1 goes behind it; five above the middle
        // of 2 brings it back to the front.
        BusyUser::drags(middleOf(tools.a.handle()), beside(tools.c, 0, -5));
        CHECK_EQUAL(tools.order(), "231 4");
        BusyUser::drags(middleOf(tools.a.handle()), beside(tools.b, 0, 5));
        CHECK_EQUAL(tools.order(), "123 4");
    }
    ICoordinateOrigin::setApplicationOrigin(usual);
}

TEST("menu items become buttons, unless the tool bar has one for the command")
{
    Tools tools;
    IMenuBar menu(&tools.frame);
    menu.addText(50, "File").addSubmenu(50).addText(3, "Open", 50);
    menu.addText(60, "~Close\tAlt+F4", 50);
    IDMHandler::enableDragFrom(&menu);
    CHECK(testRun());
    const auto drag = [&](unsigned long id, PelPoint to) {
        // An item can be dragged only while its submenu is open, so the menu bar is clicked first.
        // Both points are measured within their menu and then mapped to the desktop, where the
        // mouse moves.
        PelPoint bar = menu.itemRect(50).center().asPOINTL();
        WinMapWindowPoints(menu.handle(), WINDOW_DESKTOP, &bar, 1);
        click(bar);
        PelPoint item = menu.itemRect(id).center().asPOINTL();
        WinMapWindowPoints(menu.submenuHandle(50), WINDOW_DESKTOP, &item, 1);
        BusyUser::drags(item, to);
        return tools.order();
    };
    // The digits are to be read as 1, 2, 3 and 60.
    CHECK_EQUAL(drag(60, beside(tools.c, 5)), "12360 4");
    CHECK_EQUAL(drag(60, beside(tools.a, 5)), "12360 4");
    const IWindow* const made = IWindow::windowWithParent(60, &tools.bar);
    // Of "~Close\tAlt+F4" the button takes neither the sign for the letter nor the key behind the
    // tab.
    CHECK_EQUAL(dynamic_cast<const IToolBarButton&>(*made).text(), "Close"); // no resource has one
    // The first bar has a button 3 already, but the question is asked of the bar under the
    // pointer, and the other one has none.
    CHECK_EQUAL(drag(3, edgeOf(tools.other)), "12360 4|3");
}

TEST("a button that is thrown away leaves its tool bar and is gone")
{
    Tools tools;
    const IWindowHandle button = tools.a.handle();
    BusyUser::drags(middleOf(button), {[&] {
                        // The drag information is there only while a drag is going on, so the
                        // message is sent from a step within it.
                        DragInfo* drag = IDMTargetOperation::targetOperation()->dragInfo();
                        button.sendEvent(WM_DISCARDOBJECT, drag);
                    }});
    CHECK_EQUAL(tools.order(), "23 4");
    CHECK(!button.isValid());
}

struct PictureFile : IDMItemProvider
{
    static constexpr const char *folder = "./", *name = "dragged.bmp";
    Boolean generateSourceItems(const IDMSourceOperation::Handle& operation) override
    {
        // The item offers the picture as a file. Folder and name are set apart, and together they
        // must give the path that the test writes to.
        const IDMItem::Handle item =
            new IDMItem(&*operation, IDM::bitmap, IDMItem::copyable | IDMItem::moveable, 0);
        item->setRMFs(IDMItem::rmfFrom(IDM::rmFile, IDM::rfText));
        item->setContainerName(folder);
        item->setSourceName(name);
        operation->addItem(item);
        return true;
    }
};

TEST("a picture file becomes the bitmap of the button that it is dropped on")
{
    Tools tools;
    const IString path = IString(PictureFile::folder) + PictureFile::name;
    IGBitmap(ISystemBitmapHandle(ISystemBitmapHandle::systemMenu)).writeToFile(path, IGBitmap::bmp);
    TestWindow files(nullptr, {600, 0, 700, 100});
    PictureFile provider;
    IDMItemProvider::setProviderFor(&files, &provider);
    IDMHandler::enableDragFrom(&files);
    // This button lies in the client, not in a tool bar, so dropping must be enabled for it by
    // itself.
    IToolBarButton alone(5, &tools.client, &tools.client, {10, 10, 40, 40});
    IDMHandler::enableDragDropFor(&alone);
    for (IToolBarButton* button : {&tools.a, &alone}) {
        const IBitmapHandle before = button->bitmap();
        BusyUser::drags({620, 50}, middleOf(button->handle()));
        CHECK(button->bitmap() && button->bitmap() != before);
    }
    const IBitmapHandle before = alone.bitmap();
    // The same file now holds text. It can't be loaded as a picture, and the button must keep the
    // bitmap it had.
    std::ofstream(path) << "no picture";
    BusyUser::drags({620, 50}, middleOf(alone.handle()));
    CHECK(alone.bitmap() == before);
    CHECK_EQUAL(tools.order(), "123 4");
    remove(path);
}
