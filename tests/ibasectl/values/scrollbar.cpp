/*
 * Checks a scroll bar's arithmetic, then the way from a scroll event through handler callbacks to
 * the new box position and the observers. The handler is attached to the bar's owner, which
 * receives the scroll events; it notes each callback and passes it to the base class, which moves
 * the box. Positions run from the lower bound to the upper bound less the visible count plus one,
 * and movements are cut to that range.
 */
#include "check.h"
#include "iobservr.hpp"
#include "iscrlhdr.hpp"
#include "iscrobar.hpp"
#include "tests/window/testwindow.h"
#include <string>

// Collects the position carried by each notification, so that missing and surplus ones both show
// in the string.
class Observer : public IObserver
{
public:
    IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
    {
        positions += IString(event.eventData().word()) + " ";
        return *this;
    }
    IString positions;
};

// Writes down what it hears and lets the box move.
class Recorder : public IScrollHandler
{
public:
    std::string heard;

protected:
// Defines one override per callback. The name is turned into text, so the record shows which
// callback was chosen, and the call to the base class is what moves the box; without it the
// position checks would fail.
#define HEARS(callback)                                                                            \
    Boolean callback(IScrollEvent& event) override                                                 \
    {                                                                                              \
        heard += #callback " " + std::to_string(event.scrollAmount()) + "; ";                      \
        return IScrollHandler::callback(event);                                                    \
    }
    HEARS(lineUp)
    HEARS(lineDown)
    HEARS(pageUp)
    HEARS(pageDown)
    HEARS(lineLeft)
    HEARS(lineRight)
    HEARS(pageLeft)
    HEARS(pageRight)
    HEARS(scrollBoxTrack)
    HEARS(scrollBoxPosition)
    HEARS(endScroll)
#undef HEARS
};

TEST("a scroll bar keeps its range, what is visible of it, and its steps")
{
    TestWindow parent;
    IScrollBar bar(5, &parent, &parent);
    auto state = [&] {
        return bar.scrollBoxRange().asString() + bar.scrollRange().asString() + " " +
               IString(bar.visibleCount()) + " " + IString(bar.scrollBoxPosition());
    };
    // Of 100 positions 25 are visible, so the box can go up to 100 - 25 + 1 = 76. A page is one
    // less than the visible count, 24.
    CHECK(bar.isVertical() && state() == "(1,100)(1,76) 25 1");
    CHECK(bar.minScrollIncrement() == 1 && bar.pageScrollIncrement() == 24);
    // The bounds may come in either order. With 10 of 50 visible the last position is 41, which is
    // where a move to 99 stops.
    bar.setScrollBar({50, 1}, 10).moveScrollBoxTo(99);
    CHECK_EQUAL(state(), "(1,50)(1,41) 10 41");
    // More visible than there is leaves a single position. The page step is never below the line
    // step here: 79 gives way to 90.
    bar.setVisibleCount(80).setMinScrollIncrement(90);
    CHECK(state() == "(1,50)(1,1) 80 1" && bar.pageScrollIncrement() == 90);
    CHECK_EQUAL(bar.setPageScrollIncrement(7).pageScrollIncrement(), 7);
    bar.setScrollBoxRange({0, 200});
    CHECK_THROWS(IInvalidParameter, bar.setScrollBar({0, 100000}, 10));
    // The refused call has changed nothing, neither range nor visible count.
    CHECK_EQUAL(state(), "(0,200)(0,121) 80 1");

    // An upper bound one below the lower means an empty range and isn't swapped as {50, 1} was.
    // The bar is disabled until a range with content is set.
    const long noLines = 0;
    bar.setScrollBar({0, noLines - 1}, 20).setVisibleCount(30);
    CHECK(!bar.isEnabled() && state() == "(0,-1)(0,0) 30 0");
    CHECK(bar.setScrollBoxRange({0, 9}).isEnabled());

    const IScrollBar flat(6, &parent, &parent, {0, 9}, 3, 4, {0, 0, 90, 50},
                          IScrollBar::horizontal | IScrollBar::autoSize | IWindow::visible);
    CHECK(flat.isHorizontal() && flat.scrollBoxPosition() == 4);
    // autoSize replaces the given height of 50 by the system's measure and keeps the width of 90.
    CHECK(flat.size() == ISize(90, IScrollBar::systemScrollBarWidth(false)));
    CHECK(flat.minimumSize().width() == bar.minimumSize().height());
    CHECK_THROWS(IInvalidParameter, IScrollBar(7, nullptr, nullptr));
}

TEST("the user scrolls, a handler moves the box, and observers hear where it is")
{
    Observer observer;
    TestWindow parent(nullptr, {0, 0, 300, 300});
    IScrollBar bar(5, &parent, &parent, {0, 100}, 1, 95, {0, 0, 20, 300});
    Recorder handler;
    handler.handleEventsFor(&parent);
    bar.addObserver(observer).enableNotification();
    bar.setMinScrollIncrement(10);

    // Coordinates count from the bottom, so a click at height 3 hits the button for scrolling
    // down. The step of 10 from 95 is cut to 5 at the end of the range.
    testClick(10, 3, 1);
    testRun();
    CHECK_EQUAL(handler.heard, "lineDown 5; endScroll 0; ");
    CHECK(bar.scrollBoxPosition() == 100 && observer.positions == "100 ");
}

TEST("every way to scroll has its callback, and the range limits each step")
{
    TestWindow parent;
    IScrollBar bar(5, &parent, &parent, {0, 100}, 10, 45);
    bar.setMinScrollIncrement(2);
    TestWindow owner(&parent);
    // Same parent, different owner: its events go to the owner, and the bar has to be found from
    // there by its id.
    IScrollBar owned(8, &parent, &owner, {0, 100}, 10, 45);
    Recorder handler;
    handler.handleEventsFor(&parent);
    handler.handleEventsFor(&owner);

    // Whether a callback is called up or left depends on the message, not on the bar, which is the
    // same in all rows. Ten visible with a line step of 2 make a page of 8, a whole number of line
    // steps. Position 200 is cut to 91, hence the amount 46. The last two codes match no callback
    // and move nothing.
    const struct
    {
        unsigned long eventId, code, position;
        const char* heard;
        unsigned long newPosition;
    } cases[] = {
        {WM_VSCROLL, SCROLL_LINEUP, 0, "lineUp -2; ", 43},
        {WM_VSCROLL, SCROLL_LINEDOWN, 0, "lineDown 2; ", 47},
        {WM_VSCROLL, SCROLL_PAGEUP, 0, "pageUp -8; ", 37},
        {WM_VSCROLL, SCROLL_PAGEDOWN, 0, "pageDown 8; ", 53},
        {WM_HSCROLL, SCROLL_LINEUP, 0, "lineLeft -2; ", 43},
        {WM_HSCROLL, SCROLL_LINEDOWN, 0, "lineRight 2; ", 47},
        {WM_HSCROLL, SCROLL_PAGEUP, 0, "pageLeft -8; ", 37},
        {WM_HSCROLL, SCROLL_PAGEDOWN, 0, "pageRight 8; ", 53},
        {WM_VSCROLL, SCROLL_TRACK, 60, "scrollBoxTrack 15; ", 60},
        {WM_HSCROLL, SCROLL_POSITION, 200, "scrollBoxPosition 46; ", 91},
        {WM_HSCROLL, SCROLL_END, 0, "endScroll 0; ", 45},
        {WM_VSCROLL, 0, 0, "", 45},
        {WM_VSCROLL, 8, 0, "", 45},
    };
    for (const auto& one : cases) {
        check::Case name(one.heard);
        // Each row starts from 45 again, as its amounts are relative to that.
        bar.moveScrollBoxTo(45);
        handler.heard.clear();
        parent.sendEvent(one.eventId, 5, IEventData(one.position, one.code));
        CHECK_EQUAL(handler.heard, one.heard);
        CHECK_EQUAL(bar.scrollBoxPosition(), one.newPosition);
    }
    owner.sendEvent(WM_VSCROLL, 8, IEventData(0, SCROLL_LINEDOWN));
    CHECK_EQUAL(owned.scrollBoxPosition(), 46);

    handler.heard.clear();
    // No bar has the id 99; the callback still comes, with an amount of 0.
    parent.sendEvent(WM_VSCROLL, 99, IEventData(0, SCROLL_LINEDOWN));
    CHECK_EQUAL(handler.heard, "lineDown 0; ");
    const IScrollEvent step(IEvent(&parent, WM_VSCROLL, 5, IEventData(7, SCROLL_LINEUP)));
    // A line step has no new position to ask for, even though the event data holds a 7.
    CHECK_THROWS(IInvalidRequest, step.newScrollBoxPosition());
    const IScrollEvent unknown(IEvent(&parent, WM_VSCROLL, 5, IEventData(7, 9)));
    CHECK_THROWS(IInvalidRequest, unknown.scrollAmount());
}
