#include "check.h"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "ilistbox.hpp"
#include "imenubar.hpp"
#include "imnidraw.hpp"
#include "testframe.h"

// Draws blocks of a colour.
class Painter : public IMenuDrawItemHandler
{
public:
    DrawFlag draws;
    std::string heard;

protected:
    Boolean setSize(IMenuDrawItemEvent&, ISize& size) override
    {
        size = ISize(80, 50);
        return true;
    }
    Boolean draw(IMenuDrawItemEvent& event, DrawFlag& drawn) override
    {
        heard += event.isChecked() ? "checked " : "plain ";
        fill(event, IColor(0, 128, 0));
        drawn = draws;
        return true;
    }
    Boolean highlight(IMenuDrawItemEvent& event) override { return fill(event, IColor(0, 0, 200)); }
    Boolean unhighlight(IMenuDrawItemEvent& event) override
    {
        return fill(event, IColor(200, 0, 0));
    }

private:
    static Boolean fill(IMenuDrawItemEvent& event, const IColor& color)
    {
        IGraphicContext context(event.itemPresSpaceHandle());
        context.setFillColor(color).setPenColor(color).draw(IGRectangle(event.itemRect()));
        return true;
    }
};

TEST("a program draws its menu items and follows their highlight")
{
    TestFrame frame;
    Painter painter;
    painter.handleEventsFor(&frame);
    IMenuBar bar(&frame);
    bar.addItem(IMenuItem(1).setDrawItem().setChecked());
    bar.addText(2, "Other");
    IListBox list(3, &frame, &frame, {}, IListBox::drawItem | IListBox::defaultStyle());
    list.addAsLast("none of the menu's");
    frame.setFocus().show();
    testRun();
    const IRectangle place = bar.itemRect(1);
    CHECK(place.width() >= 80 && place.height() >= 50);
    PelPoint corner{static_cast<int32_t>(place.right() - 6), static_cast<int32_t>(place.top() - 6)};
    WinMapWindowPoints(bar.menuHandle(), WINDOW_DESKTOP, &corner, 1);
    const auto shows = [&] { return testPixel(corner.x, corner.y); };
    CHECK(painter.heard.starts_with("checked ") && shows() == 0x008000);

    testStroke("F10");
    testRun();
    CHECK_EQUAL(shows(), 0x0000C8);
    testStroke("Right");
    testRun();
    CHECK_EQUAL(shows(), 0xC80000);
    painter.stopHandlingEventsFor(&frame);
}

TEST("boxes that a program draws as menu items leave the menu's edge and each other's highlight")
{
    TestFrame frame;
    Painter painter;
    painter.handleEventsFor(&frame);
    IMenuBar bar(&frame);
    bar.addText(10, "~Colors").addSubmenu(10);
    for (const int id : {11, 12})
        bar.addItem(IMenuItem(id).setDrawItem(), 10);
    frame.setFocus().show();
    CHECK(testRun());
    testStroke("F10");
    testStroke("Down");
    CHECK(testRun());
    const IWindow menu(IWindowHandle(bar.submenuHandle(10).value()));
    const auto shows = [&](long x, long y) {
        PelPoint point{static_cast<int32_t>(x), static_cast<int32_t>(y)};
        WinMapWindowPoints(menu.handle(), WINDOW_DESKTOP, &point, 1);
        return testPixel(point.x, point.y);
    };
    const ISize size = menu.size();
    CHECK_EQUAL(shows(size.width() - 1, size.height() / 2), shows(0, size.height() / 2));
    const IRectangle first = bar.itemRect(11);
    CHECK_EQUAL(shows(size.width() / 2, first.bottom()), shows(size.width() / 2, first.top() - 1));
    painter.stopHandlingEventsFor(&frame);
}

TEST("a frame may be deleted by whoever is asked for the size of its menu's items")
{
    struct Deleter : IMenuDrawItemHandler
    {
        Boolean setSize(IMenuDrawItemEvent&, ISize&) override
        {
            delete std::exchange(frame, nullptr);
            return true;
        }
        IFrameWindow* frame = nullptr;
    } deleter;
    auto* const frame = new TestFrame;
    {
        IMenuBar bar(frame);
        bar.setAutoDestroyWindow(false);
        bar.addItem(IMenuItem(1).setDrawItem());
    }
    deleter.handleEventsFor(frame);
    deleter.frame = frame;
    frame->sizeTo(ISize(300, 200));
    CHECK(!IWindow::isWindowObject(frame));
}
