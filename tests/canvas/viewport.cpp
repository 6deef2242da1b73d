/*
 * Checks how an IViewPort lays out, scrolls and reports on its view window, using real windows and
 * real input. Some tests build a TestPort, others their own frame with controls in the port; they
 * then change sizes, scroll, send strokes or messages, and read back the bars, the offset or the
 * view origin. Pending events have to run through testRun() before a result that depends on them
 * is read. Scroll box positions count from 1 and offsets from 0, so offset 100 is position 101.
 * Points count from the lower left unless a test switches the origin, so viewOrigin().y() falls as
 * the offset grows.
 */
#include "check.h"
#include "ibidiset.hpp"
#include "icheckbx.hpp"
#include "icmdhdr.hpp"
#include "icolor.hpp"
#include "icombobx.hpp"
#include "icoordsy.hpp"
#include "ictlhdr.hpp"
#include "ientryfd.hpp"
#include "ikeyhdr.hpp"
#include "imcelcv.hpp"
#include "imle.hpp"
#include "imoushdr.hpp"
#include "inotebk.hpp"
#include "iscrobar.hpp"
#include "isetcv.hpp"
#include "istattxt.hpp"
#include "ivport.hpp"
#include "tests/frame/testframe.h"
#include <memory>

namespace {
// A view port whose bars leave 200 by 100 pels when both show.
struct TestPort
{
    // The frame is shown and the port focused here, so a test can send strokes right away. Events
    // are not run yet: bars(), offset() and stroke() do that, which leaves a test free to change
    // more settings first.
    explicit TestPort(const ISize& viewSize,
                      const IViewPort::Style& style = IViewPort::defaultStyle())
        : port(1, &frame, &frame, {0, 0, 210, 110}, style),
          view(2, &port, &port, IRectangle(viewSize))
    {
        // A fixed thickness of 10 keeps the expected numbers independent of the system's own bar
        // size: 210 - 10 = 200 across and 110 - 10 = 100 down.
        port.horizontalScrollBar().sizeTo({0, 10});
        port.verticalScrollBar().sizeTo({10, 0});
        frame.show();
        port.setFocus();
    }
    // "H 300/200@1 V 150/100@1 ": range, visible count and position of the bars that show.
    std::string bars()
    {
        // Changes still waiting in events must take effect before the bars are read. An empty
        // result means that neither bar shows.
        CHECK(testRun());
        std::string text;
        for (const IScrollBar* bar : {&port.horizontalScrollBar(), &port.verticalScrollBar()})
            if (bar->isVisible())
                text += (bar->isVertical() ? "V " : "H ") +
                        std::to_string(bar->scrollBoxRange().upperBound()) + "/" +
                        std::to_string(bar->visibleCount()) + "@" +
                        std::to_string(bar->scrollBoxPosition()) + " ";
        return text;
    }
    // "100,50": how far the view window's upper left corner lies beyond that of the port.
    std::string offset()
    {
        CHECK(testRun());
        // The upper left corner is at y = height, as y counts upwards. Scrolled by 100 and 20, a
        // view of 300 by 150 has this corner at (-100, 130) in a port 110 high, which gives
        // "100,20".
        const IPoint corner =
            IWindow::mapPoint({0, view.size().height()}, view.handle(), port.handle());
        return std::to_string(-corner.x()) + "," +
               std::to_string(corner.y() - port.size().height());
    }
    void stroke(const char* key)
    {
        testStroke(key);
        CHECK(testRun());
    }

    // The order matters: each window is the parent of the next one, so it must be built before it
    // and destroyed after it.
    TestFrame frame;
    IViewPort port;
    IStaticText view;
};
}

TEST("scroll bars show when the view window is larger, or as the style says")
{
    using P = IViewPort;
    static constexpr P::Style visible = IWindow::visible;
    // One bar can make the other necessary. A view of 210 by 111 is too high by one pel; the
    // vertical bar then leaves 200 across, too few for 210, so both show. At 300 by 100 the
    // horizontal bar leaves just the 100 needed, so it stays alone and 210 pels are visible. With
    // neither bar style set, no bar shows whatever the size.
    const struct
    {
        ISize view;
        P::Style style;
        const char* bars;
    } cases[] = {
        {{210, 110}, P::classDefaultStyle, ""},
        {{300, 150}, P::classDefaultStyle, "H 300/200@1 V 150/100@1 "},
        {{300, 100}, P::classDefaultStyle, "H 300/210@1 "},
        {{210, 111}, P::classDefaultStyle, "H 210/200@1 V 111/100@1 "},
        {{211, 110}, P::classDefaultStyle, "H 211/200@1 V 110/100@1 "},
        {{300, 150},
         visible | P::noHorizontalScrollBar | P::asNeededVerticalScrollBar,
         "V 150/110@1 "},
        {{50, 50},
         visible | P::alwaysHorizontalScrollBar | P::alwaysVerticalScrollBar,
         "H 50/200@1 V 50/100@1 "},
        {{300, 150}, visible, ""},
    };
    for (const auto& one : cases) {
        check::Case name(&one - cases);
        CHECK_EQUAL(TestPort(one.view, one.style).bars(), one.bars);
    }
    TestFrame frame;
    // Two styles that contradict each other for the same bar are refused by the constructor.
    CHECK_THROWS(IInvalidParameter,
                 P(1, &frame, &frame, {}, P::asNeededVerticalScrollBar | P::noVerticalScrollBar));
}

TEST("the bars follow when the program sizes the view window")
{
    TestPort port({100, 50});
    CHECK_EQUAL(port.bars(), "");
    port.view.sizeTo({300, 150});
    CHECK_EQUAL(port.bars(), "H 300/200@1 V 150/100@1 ");
    // A height of 50 fits again, so the vertical bar goes and its 10 pels return to the view: 210
    // visible instead of 200.
    port.view.sizeTo({300, 50});
    CHECK_EQUAL(port.bars(), "H 300/210@1 ");
}

TEST("the program scrolls as far as there is something to see")
{
    TestPort f({300, 150});
    CHECK_EQUAL(f.offset(), "0,0");
    // Offsets past the end are cut to view size less visible size: 300 - 200 = 100 for the 1000
    // asked for.
    f.port.scrollHorizontalTo(1000).scrollVerticalTo(20);
    CHECK_EQUAL(f.offset(), "100,20");
    CHECK_EQUAL(f.bars(), "H 300/200@101 V 150/100@21 ");
    // An offset of 20 from the top puts the upper edge at 150 - 20 = 130 and the lower one 100
    // pels below, at 30. The view origin is the upper left corner of this rectangle.
    CHECK(f.port.visibleRectangle() == IRectangle(100, 30, 300, 130));
    CHECK(f.port.viewOrigin() == IPoint(100, 130));

    // With 250 pels visible the last offset is 300 - 250 = 50, so the old 100 is drawn back. The
    // vertical offset of 20 is still in range and stays.
    f.port.sizeTo({260, 110});
    CHECK_EQUAL(f.offset(), "50,20");
    f.port.sizeTo({310, 170});
    CHECK(f.offset() == "0,0" && f.bars().empty());
    f.view.sizeTo({500, 100});
    f.port.setLayoutChanged(IWindow::layoutNeeded | IWindow::layoutWhenVisible);
    CHECK_EQUAL(f.bars(), "H 500/310@1 ");
}

TEST("the user scrolls with keys and with the bars")
{
    TestPort f({1000, 1000});
    CHECK_EQUAL(f.offset(), "0,0");
    // Different steps for the two bars show in the result which of them a key has moved.
    f.port.horizontalScrollBar().setMinScrollIncrement(3);
    f.port.verticalScrollBar().setMinScrollIncrement(7);
    // The strokes build on one another. A page is the visible size less one step: Next goes from 7
    // to 7 + (100 - 7) = 100, Ctrl+Next from 3 to 3 + (200 - 3) = 200. Shift+Next and Ctrl+Down
    // must leave the view alone.
    const struct
    {
        const char *stroke, *offset;
    } cases[] = {{"Down", "0,7"},          {"Right", "3,7"},          {"Next", "3,100"},
                 {"Ctrl+Next", "200,100"}, {"Shift+Next", "200,100"}, {"Ctrl+Down", "200,100"},
                 {"Left", "197,100"},      {"Ctrl+Prior", "0,100"},   {"Up", "0,93"},
                 {"Prior", "0,0"}};
    for (const auto& one : cases) {
        check::Case name(one.stroke);
        f.stroke(one.stroke);
        CHECK_EQUAL(f.offset(), one.offset);
    }

    // With 100 of 1000 pels visible the box fills about the top tenth of the bar, so the middle
    // lies below it and a click there pages down by 93.
    const PelPoint box = middleOf(f.port.verticalScrollBar().handle());
    click(box); // below the box
    CHECK_EQUAL(f.offset(), "0,93");
    IScrollBar& bar = f.port.verticalScrollBar();
    f.port.sendEvent(WM_VSCROLL, bar.id(), IEventData(501, SCROLL_TRACK));
    CHECK_EQUAL(f.offset(), "0,500");
    // No bar of the port has this id, so the message must not scroll.
    f.port.sendEvent(WM_VSCROLL, 99, IEventData(1, SCROLL_TRACK));
    CHECK_EQUAL(f.offset(), "0,500");
}

TEST("Ctrl with the page keys turns a notebook's pages around a page that is long but not wide")
{
    TestFrame frame;
    INotebook book(1, &frame, &frame, {0, 0, 400, 300});
    IViewPort port(2, &book, &book);
    IStaticText view(3, &port, &port);
    using Settings = INotebook::PageSettings;
    const IPageHandle page = book.addLastPage(Settings("Long", nullptr, Settings::autoPageSize),
                                              &port),
                      next = book.addLastPage(Settings("Next", nullptr, Settings::autoPageSize));
    frame.show();
    // A view 50 wide has nothing to scroll sideways, so the port leaves Ctrl+Next to the notebook,
    // which turns to the next page. At 2000 wide the port needs the stroke itself and the page
    // stays.
    for (const bool isWide : {false, true}) {
        port.setViewWindowSize({isWide ? 2000 : 50, 2000});
        book.turnToPage(page);
        port.setFocus();
        testStroke("Ctrl+Next");
        CHECK(testRun());
        CHECK_EQUAL(book.topPage() == next, !isWide);
    }
}

TEST("the view follows the tab key")
{
    TestFrame frame;
    IViewPort port(1, &frame, &frame, {0, 0, 200, 100});
    ICanvas view(2, &port, &port, {0, 0, 600, 300});
    const IStyleBits tabStop = IWindow::visible | IControl::tabStop;
    const ICheckBox first(1, &view, &view, {0, 280, 50, 300}, tabStop),
        second(2, &view, &view, {10, 250, 60, 270}, tabStop),
        last(3, &view, &view, {500, 0, 600, 20}, tabStop);
    frame.show();
    // Focus given to the port goes on to the first tab stop inside the view.
    port.setFocus();
    CHECK(testRun() && first.hasFocus());
    const auto originAfter = [&](const char* key) {
        testStroke(key);
        CHECK(testRun());
        return port.viewOrigin();
    };
    // The second box, 250 to 270 high, already lies within the part in sight, so nothing moves.
    CHECK(originAfter("Tab") == IPoint(0, 300) && second.hasFocus());
    // The bars have their system thickness here and leave 184 by 84 pels. The view moves just far
    // enough for the whole box: 600 - 184 = 416 across, and 0 + 84 = 84 for the upper edge.
    CHECK(originAfter("Tab") == IPoint(416, 84) && last.hasFocus());
    CHECK(originAfter("Tab") == IPoint(0, 300));
    CHECK(originAfter("Shift+Tab") == IPoint(416, 84));
    // Coming from the lower right, the view stops as soon as the left edge 10 and the upper edge
    // 270 of the second box are in sight; it doesn't go back to the corner.
    CHECK(originAfter("Shift+Tab") == IPoint(10, 270));
}

TEST("a control comes back into sight when the user works in it by keys")
{
    TestFrame frame;
    IViewPort port(1, &frame, &frame, {0, 0, 200, 100});
    ICanvas view(2, &port, &port, {0, 0, 180, 900});
    IEntryField name(1, &view, &view, {0, 860, 150, 880});
    ICheckBox married(2, &view, &view, {0, 820, 150, 840});
    IComboBox town(3, &view, &view, {0, 600, 150, 800},
                   IComboBox::defaultStyle() | IComboBox::dropDownType);
    IMultiLineEdit letter(4, &view, &view, {0, 300, 150, 500});
    town.addAsLast("Turin");
    frame.show();

    // Scrolls to 700, where y from 100 to 200 is in sight and none of the four controls is, then
    // sends the key. The result is the offset from the top: 900 less the view origin's y.
    const auto offsetAfter = [&](IWindow& control, const char* key) {
        control.setFocus();
        port.scrollVerticalTo(700);
        testStroke(key);
        CHECK(testRun());
        return 900 - port.viewOrigin().y();
    };
    // The upper edge of the field is at 880, so 900 - 880 = 20 is the least scrolling back that
    // shows it whole.
    CHECK_EQUAL(offsetAfter(name, "x"), 20);
    CHECK_EQUAL(offsetAfter(married, "space"), 60);
    CHECK_EQUAL(offsetAfter(town, "Down"), 100);
    // The field is 200 high and the port 100, so it can't show whole; its upper edge at 500 is
    // brought to the top, offset 400.
    CHECK_EQUAL(offsetAfter(letter, "x"), 400);
    CHECK_EQUAL(offsetAfter(letter, "Return"), 400);
    // Here the field fills the whole port, from 350 to 450, and typing must not jump back to its
    // upper edge.
    port.scrollVerticalTo(450); // a part of a field that has no room
    testStroke("x");
    CHECK(testRun());
    CHECK_EQUAL(port.viewOrigin().y(), 450);

    CHECK(offsetAfter(town, "Alt+Down") == 100 && town.isListShowing());
    // The box reaches up to 800 and the top of the port is now at 795, so 5 pels of it are cut
    // off. That would normally call for scrolling, which must wait while the list is open.
    port.scrollVerticalTo(105); // a part of the box
    town.showList();
    testStroke("Down");
    CHECK(testRun() && town.isListShowing()); // it would close if the box moved
    town.hideList();

    // Scrolls from within the select and edit events that the keys cause. The port must then keep
    // the place the program chose and not bring the control back. Both return false, so the events
    // go on to other handlers.
    struct Guide : ISelectHandler, IEditHandler
    {
        explicit Guide(IViewPort& port) : port(port) {}
        Boolean selected(IControlEvent&) override { return port.scrollVerticalTo(300), false; }
        Boolean edit(IControlEvent&) override { return port.scrollVerticalTo(400), false; }
        IViewPort& port;
    } guide(port);
    guide.ISelectHandler::handleEventsFor(&married);
    guide.IEditHandler::handleEventsFor(&name);
    CHECK_EQUAL(offsetAfter(married, "space"), 300);
    CHECK_EQUAL(offsetAfter(name, "x"), 400);
    // The guide is declared after the fields and so is destroyed before them; it must be detached
    // while it still exists.
    guide.IEditHandler::stopHandlingEventsFor(&name);
    guide.ISelectHandler::stopHandlingEventsFor(&married);

    const long end = offsetAfter(name, "Next"); // the field has no use for it
    CHECK(end > 700);
    // A new text set by the program is no work by the user, so it must not bring the field back
    // into sight.
    name.setText("Ada");
    CHECK(testRun());
    CHECK_EQUAL(900 - port.viewOrigin().y(), end);
}

TEST("a control comes into sight when a key or a command leads to it from another one on the page")
{
    // A page that moves the focus between its two fields itself, on the enter key and on commands.
    // The fields lie at opposite ends of a view 900 high, so they can't both be in sight in a port
    // of 100.
    struct Form : ICanvas, IKeyboardHandler, ICommandHandler
    {
        explicit Form(IViewPort& port)
            : ICanvas(2, &port, &port, {0, 0, 180, 900}), first(1, this, this, {0, 860, 150, 880}),
              last(2, this, this, {0, 0, 150, 20})
        {
            IKeyboardHandler::handleEventsFor(&first);
            ICommandHandler::handleEventsFor(this);
        }
        Boolean virtualKeyPress(IKeyboardEvent& event) override
        {
            // The focus moves only for the new line key, as && skips the rest otherwise; the
            // result then also tells that the key is used up.
            return event.virtualKey() == IKeyboardEvent::newLine && (last.setFocus(), true);
        }
        Boolean command(ICommandEvent& event) override
        {
            return (event.commandId() == 11 ? first : last).setFocus(), true;
        }
        IEntryField first, last;
    };
    TestFrame frame;
    IEntryField outside(1, &frame, &frame, {0, 200, 150, 220});
    IViewPort port(2, &frame, &frame, {0, 0, 200, 100});
    Form form(port);
    frame.show();
    form.first.setFocus();
    testStroke("Return");
    CHECK(testRun() && form.last.hasFocus());
    // The last field lies at the bottom, from 0 to 20, so the view ends there and the upper edge
    // in sight is 0 + 100.
    CHECK_EQUAL(port.viewOrigin().y(), 100);
    form.postEvent(IWindow::command, 11);
    CHECK(testRun() && form.first.hasFocus());
    CHECK_EQUAL(port.viewOrigin().y(), 880);

    outside.setFocus(); // as by a page that comes up
    form.postEvent(IWindow::command, 12);
    CHECK(testRun() && form.last.hasFocus());
    // The last field has the focus but stays out of sight, because the focus came from outside the
    // port and not from another control on the page.
    CHECK_EQUAL(port.viewOrigin().y(), 880);
}

TEST("a large control stays where the user has scrolled it, also by the arrow keys")
{
    // A canvas that takes the focus itself, so that the tab key can lead to the view window as a
    // whole.
    struct Sheet : ICanvas
    {
        using ICanvas::ICanvas;
        Boolean isTabStop() const override { return true; }
    };
    TestFrame frame;
    ICheckBox tool(1, &frame, &frame, {0, 100, 50, 120}, IWindow::visible | IControl::tabStop);
    IViewPort port(2, &frame, &frame, {0, 0, 200, 100});
    Sheet sheet(3, &port, &port, {0, 0, 600, 300});
    frame.show();
    CHECK(testRun());
    port.scrollHorizontalTo(100).scrollVerticalTo(50);
    tool.setFocus();
    testStroke("Tab");
    CHECK(testRun() && sheet.hasFocus());
    // The sheet is larger than the port and partly in sight, so receiving the focus must not move
    // it: x is 100 and y is 300 - 50 = 250.
    CHECK(port.viewOrigin() == IPoint(100, 250));

    port.horizontalScrollBar().setMinScrollIncrement(3);
    port.verticalScrollBar().setMinScrollIncrement(7);
    for (const char* key : {"Right", "Down", "Down"})
        testStroke(key);
    CHECK(testRun() && sheet.hasFocus());
    // One step right makes 100 + 3 = 103, two steps down make 250 - 2 * 7 = 236.
    CHECK(port.viewOrigin() == IPoint(103, 236));
}

TEST("a page that comes up shows its beginning, wherever its first control is")
{
    TestFrame frame;
    IViewPort port(FID_CLIENT, &frame, &frame);
    ICanvas view(2, &port, &port, {0, 0, 900, 900});
    const ICheckBox only(1, &view, &view, {800, 0, 900, 20}, IWindow::visible | IControl::tabStop);
    frame.setClient(&port).show();
    CHECK(testRun() && only.hasFocus());
    // The box that gets the focus is in the lower right corner, yet the upper left corner of the
    // view stays in sight.
    CHECK(port.viewOrigin() == IPoint(0, 900));
}

TEST("on large view windows each step of a bar is several pels")
{
    TestPort f({300, 150});
    Listener listener(f.port);
    IScrollBar& bar = f.port.horizontalScrollBar();
    bar.setMinScrollIncrement(5);
    // The same size is set twice, but only the change may be notified, so the listener hears one
    // event. A width of 100000 is more than a 16-bit scroll position can hold, so one position
    // stands for 4 pels: 100000 / 4 = 25000, and 210 / 4 gives 52 visible.
    f.port.setViewWindowSize({100000, 100}).setViewWindowSize({100000, 100});
    CHECK_EQUAL(listener.heard, "IViewPort::viewWindowSize;");
    CHECK_EQUAL(f.bars(), "H 25000/52@1 ");
    CHECK_EQUAL(bar.pageScrollIncrement(), 205);
    // Line and page steps still count in pels: 5, then 5 + 205 = 210. The box is at offset / 4 +
    // 1, rounded down, so 210 gives 53. Tracking to 24949 asks for 24948 * 4 = 99792, which is cut
    // to the last offset 100000 - 210 = 99790; the box then reads 24948.
    const struct
    {
        ScrollCode command;
        unsigned short position;
        long offset;
        unsigned long box;
    } cases[] = {{SCROLL_LINEDOWN, 0, 5, 2},
                 {SCROLL_PAGEDOWN, 0, 210, 53},
                 {SCROLL_TRACK, 24949, 99790, 24948},
                 {SCROLL_LINEUP, 0, 99785, 24947}};
    for (const auto& one : cases) {
        check::Case name(&one - cases);
        f.port.sendEvent(WM_HSCROLL, bar.id(), IEventData(one.position, one.command));
        CHECK_EQUAL(f.port.viewOrigin().x(), one.offset);
        CHECK_EQUAL(bar.scrollBoxPosition(), one.box);
    }
    // A page step set by the program replaces the computed one: 99785 - 85 = 99700.
    bar.setPageScrollIncrement(85);
    f.port.sendEvent(WM_HSCROLL, bar.id(), IEventData(0, SCROLL_PAGEUP));
    CHECK_EQUAL(f.port.viewOrigin().x(), 99700);
}

TEST("one window is the view window")
{
    TestPort f({});
    // The view starts empty and takes its size from its minimum size, without a call to size it.
    f.view.setMinimumSize({400, 50});
    CHECK_EQUAL(f.bars(), "H 400/210@1 ");
    CHECK(f.port.viewWindow() == f.view.handle() && f.view.size() == ISize(400, 50));
    f.view.setMinimumSize({100, 300});
    CHECK_EQUAL(f.bars(), "V 300/110@1 ");
    CHECK(f.port.minimumSize() > ISize(20, 20));
    // With a second child the port can't tell which one is the view window, so asking for it
    // throws.
    const IStaticText second(3, &f.port, &f.port);
    CHECK_THROWS(IInvalidRequest, f.port.viewWindow());
}

TEST("a view window may move to another view port")
{
    TestPort f({300, 150});
    CHECK_EQUAL(f.bars(), "H 300/200@1 V 150/100@1 ");
    IViewPort other(3, &f.frame, &f.frame, {0, 200, 100, 300});
    // The old port must forget the view and its size, and the new one must take the size over and
    // lay out its own bars.
    f.view.setParent(&other);
    CHECK(f.bars().empty() && f.port.viewWindowSize() == ISize());
    CHECK(other.viewWindowSize() == ISize(300, 150) && other.horizontalScrollBar().isVisible());
}

TEST("a view port learns what a canvas needs that is out of sight")
{
    TestFrame frame;
    IViewPort port(1, &frame, &frame, {0, 0, 200, 100});
    IMultiCellCanvas view(2, &port, &port);
    ISetCanvas inner(3, &view, &view);
    IStaticText text(4, &inner, &inner);
    text.setMinimumSize({10, 20});
    // The first row of 500 pels pushes the inner canvas below the 100 pels in sight, yet a change
    // of its text must still reach the port.
    view.addToCell(&inner, 1, 2).setRowHeight(1, 500);
    frame.show();
    CHECK(testRun());
    const ISize before = port.viewWindowSize();
    text.setMinimumSize({10, 50});
    CHECK(testRun());
    CHECK(view.size() == before + ISize(0, 30));
    auto higher = std::make_unique<IStaticText>(5, &inner, &inner);
    higher->setMinimumSize({10, 80});
    CHECK(testRun());
    // The inner canvas puts its texts side by side, so the highest one counts: 80 - 20 = 60 more
    // than at first. The width changes too and is left out.
    CHECK_EQUAL(view.size().height(), before.height() + 60);
    higher.reset();
    CHECK(testRun());
    CHECK(view.size() == before + ISize(0, 30));
}

TEST("the program scrolls to lines that it has just added, also deep in the view window")
{
    TestFrame frame;
    IViewPort port(1, &frame, &frame, {0, 0, 200, 100});
    ISetCanvas view(2, &port, &port);
    IMultiCellCanvas list(3, &view, &view);
    IStaticText first(4, &list, &list);
    first.setMinimumSize({10, 150});
    list.addToCell(&first, 1, 1);
    frame.show();
    CHECK(testRun());
    IStaticText last(5, &list, &list);
    last.setMinimumSize({10, 80});
    list.addToCell(&last, 1, 2);
    // No events have run since the text was added, so the port must bring the sizes up to date
    // within this call; otherwise the old height would limit the scrolling. The offset asked for
    // is past the end and is cut to it.
    port.scrollVerticalTo(port.viewWindowSize().height());
    const auto place = [&] { return IWindow::mapPoint({}, last.handle(), port.handle()); };
    const IPoint atOnce = place();
    // A lower left corner at y 0 or above means that the new text is in sight down to its end.
    // Running the events afterwards must not shift it.
    CHECK(last.size().height() == 80 && atOnce.y() >= 0);
    CHECK(testRun());
    CHECK(place() == atOnce);
}

TEST("a view port may be the view window of one that shows already")
{
    TestFrame frame;
    frame.show();
    IViewPort outer(1, &frame, &frame), inner(2, &outer, &outer);
    CHECK(testRun());
    CHECK(inner.size() == inner.minimumSize() && inner.size() != ISize());
}

TEST("a view window may fill the view port, and what it covers is not painted")
{
    TestPort f({}, IViewPort::classDefaultStyle | IViewPort::expandableViewWindow |
                       IViewPort::noViewWindowFill);
    f.view.setMinimumSize({50, 150}).setBackgroundColor(IColor::cyan);
    f.port.setColor(IViewPort::fillBackground, IColor::pink);
    CHECK_EQUAL(f.bars(), "V 150/110@1 ");
    // The width grows from 50 to the 200 beside the bar; the height keeps the 150 needed, which is
    // more than the port has.
    CHECK(f.view.size() == ISize(200, 150));
    f.port.sizeTo({310, 210});
    CHECK(f.bars().empty() && f.view.size() == ISize(310, 210));

    f.view.sizeTo({250, 90}); // a size by the program is the least then, as its minimum size
    CHECK(f.bars().empty() && f.view.size() == ISize(310, 210));
    f.port.sizeTo({210, 110});
    // The larger of program size and minimum size counts in each direction: 250 from the call, but
    // 150 and not 90 for the height.
    CHECK_EQUAL(f.bars(), "H 250/200@1 V 150/100@1 ");

    // One without an object keeps its size, and lies at the top.
    IViewPort other(3, &f.frame, &f.frame, {0, 0, 200, 200},
                    IViewPort::classDefaultStyle | IViewPort::expandableViewWindow);
    const WindowHandle plain = WinCreateWindow(other.handle(), className(CLASS_STATIC), "",
                                               WS_VISIBLE, 0, 0, 50, 60, 0, WINDOW_TOP, 1, 0, 0);
    CHECK(testRun());
    CHECK(other.viewWindowSize() == ISize(50, 60));
    WindowPosition place;
    WinQueryWindowPos(plain, &place);
    // The window keeps its height of 60 and ends at the top of the port: 200 - 60 = 140.
    CHECK_EQUAL(place.y, 140);
}

TEST("the mouse tells its place in a view window of any length")
{
    struct Place : IMouseHandler
    {
        Boolean mouseMoved(IMouseEvent& event) override
        {
            return last = event.mousePosition(), false;
        }
        IPoint last;
    } mouse;
    TestFrame frame;
    IViewPort port(1, &frame, &frame, {0, 0, 200, 100});
    ICanvas view(2, &port, &port, {0, 0, 100, 250000});
    frame.show();
    CHECK(testRun());
    mouse.handleEventsFor(&view);
    // Mouse messages carry each coordinate in 16 bits, too few for most of this height. At 217200
    // the pointer is at y 32750 and the part in sight runs from 32700 to 32800, across 32768,
    // where a signed 16-bit number turns negative.
    for (const long offset : {0, 100000, 217200, 249900}) {
        check::Case label(offset);
        port.scrollVerticalTo(offset);
        const IPoint pointer(10, 250000 - offset - 50);
        PelPoint onDesktop = pointer.asPOINTL();
        WinMapWindowPoints(view.handle(), WINDOW_DESKTOP, &onDesktop, 1);
        testPointerTo(onDesktop.x, onDesktop.y);
        CHECK(testRun() && mouse.last == pointer);
    }
    // A program that sends the message itself may make one signed number of the place.
    view.sendEvent(WM_MOUSEMOVE, -5 * 0x10000 + 7);
    CHECK(mouse.last == IPoint(7, -5));
}

TEST("programs may count from the upper left corner")
{
    // The origin is a static setting that applies beyond this test, so the last line has to put it
    // back.
    ICoordinateOrigin::setApplicationOrigin(0);
    TestPort f({300, 150});
    CHECK_EQUAL(f.bars(), "H 300/200@1 V 150/100@1 ");
    f.port.scrollHorizontalTo(5).scrollVerticalTo(20);
    CHECK(f.port.visibleRectangle() == IRectangle(5, 20, 205, 120));
    // With y counting downwards the view origin is the offsets themselves, and the view's position
    // is their negative.
    CHECK(f.port.viewOrigin() == IPoint(5, 20) && f.view.position() == IPoint(-5, -20));
    f.port.setViewOrigin({7, 9}).setLayoutChanged(IWindow::layoutNeeded);
    CHECK(f.port.viewWindowSize() == ISize(300, 150) && f.view.position() == IPoint(-7, -9));
    ICoordinateOrigin::setApplicationOrigin(ICoordinateOrigin::nativeOrigin());
}

TEST("where text runs from right to left, the view keeps to its right edge")
{
    TestPort f({300, 150});
    const auto turn = [&](unsigned char option) {
        f.port.setBidiSettings(IWindow::BidiSettings(f.port).setShapeOption(option));
    };
    CHECK_EQUAL(f.bars(), "H 300/200@1 V 150/100@1 ");
    f.port.scrollHorizontalTo(30);
    turn(1);
    // The 30 pels scrolled from the left edge now count from the right one: 300 - 200 - 30 = 70,
    // so position 71. The vertical bar moves to the left side.
    CHECK_EQUAL(f.bars(), "H 300/200@71 V 150/100@1 ");
    CHECK_EQUAL(f.port.verticalScrollBar().position().x(), 0);
    f.port.sizeTo({260, 110});
    // The distance of 30 from the right edge is kept as the port widens: 300 - 250 - 30 = 20,
    // position 21.
    CHECK_EQUAL(f.bars(), "H 300/250@21 V 150/100@1 ");
    f.port.sizeTo({410, 210});
    CHECK(f.bars().empty() && f.view.rect().right() == 410);
    f.port.sizeTo({210, 110});
    // Once the whole view has fitted, the old distance is gone, and the view starts at its right
    // edge: 300 - 200 = 100, position 101.
    CHECK_EQUAL(f.bars(), "H 300/200@101 V 150/100@1 ");
    turn(0);
    CHECK_EQUAL(f.bars(), "H 300/200@1 V 150/100@1 ");

    TestPort fresh({300, 150});
    fresh.port.setBidiSettings(IWindow::BidiSettings(f.port).setShapeOption(1));
    CHECK_EQUAL(fresh.bars(), "H 300/200@101 V 150/100@1 ");
}

TEST("a view port may go when its view window hears that it is scrolled")
{
    TestFrame frame;
    auto port = std::make_unique<IViewPort>(1, &frame, &frame, IRectangle(0, 0, 100, 100));
    IStaticText view(2, port.get(), port.get(), {0, 0, 300, 300});
    frame.show();
    CHECK(testRun());
    // Attached only after the first events have run, so that the moves of the first layout can't
    // end the port early.
    TestHandler ender(WM_WINDOWPOSCHANGED, [&](IEvent&) {
        port.reset();
        return false;
    });
    ender.handleEventsFor(&view);
    // The port is destroyed inside this call, when the view hears of its move, so the call must
    // not touch the port's members on its way out.
    port->scrollVerticalTo(10);
    CHECK(!port);
}
