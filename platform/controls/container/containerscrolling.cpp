// What part of a container is in sight.
#include "platform/controls/container/containerparts.h"
#include <algorithm>
#include <utility>

namespace container {

// Turns scroll positions into the edges of what is seen, and back. A position counts from 0 at the
// start of the contents, while the container keeps the edge itself: top falls as the view goes
// down, lefts grow to the right. Requests from keys, messages and bars end in scrollTo or
// scrollSidewaysTo, which limit the position and redraw but tell the owner nothing. Telling is
// left to reportScrolling, which compares with a Scrolling taken before the move, so callers must
// take that first. The owner may destroy the window in a notification, hence the repeated checks.
Scrolling verticalScrolling(WindowHandle window)
{
    const Layout& layout = layoutOf(window);
    const int32_t height = heightOf(layout.areas[0]);
    const int32_t line = layout.cell.cy / (containerOf(window).hasFreeIcons() ? 3 : 1);
    return {layout.extent.top - containerOf(window).top,
            std::max(heightOf(layout.extent) - height, 0), height, std::max(line, 1)};
}

Scrolling sidewaysScrolling(WindowHandle window, bool isRight)
{
    const Layout& layout = layoutOf(window);
    const int32_t width = widthOf(layout.areas[isRight]);
    return {containerOf(window).lefts[isRight] - layout.extent.left,
            std::max(layout.widths[isRight] - width, 0), width, scaled(16)};
}

void scrollTo(WindowHandle window, int32_t position)
{
    const Scrolling scrolling = verticalScrolling(window);
    Container& container = containerOf(window);
    const int32_t before = container.top;
    // Positions out of range are limited here, so callers may add freely: with last 300, a request
    // for 500 gives 300 and one for -20 gives 0.
    container.top = container.layout.extent.top - std::clamp(position, 0, scrolling.last);
    if (container.top == before)
        return;
    noteTopRow(container);
    redraw(window);
}

void scrollSidewaysTo(WindowHandle window, bool isRight, int32_t position)
{
    const Scrolling scrolling = sidewaysScrolling(window, isRight);
    Container& container = containerOf(window);
    const int32_t before = container.lefts[isRight];
    container.lefts[isRight] =
        container.layout.extent.left + std::clamp(position, 0, scrolling.last);
    if (container.lefts[isRight] == before)
        return;
    // The headings are a window of their own and must move along with their half.
    redraw(window);
    redraw(container.headings[isRight]);
}

// How far to move a stretch so that it lies within another; its start counts more.
static int32_t distanceInto(int32_t from, int32_t to, int32_t first, int32_t last)
{
    // For a view from 0 to 20, a stretch from 15 to 30 gives 10, which brings its end in. One from
    // 15 to 50 is too long, so the smaller distance, 15, puts its start at the edge. One that
    // begins at -5 gives -5.
    return from < first ? from - first : to > last ? std::min(to - last, from - first) : 0;
}

void showItem(WindowHandle window, const Node& node)
{
    const Layout& layout = layoutOf(window);
    if (!isShown(node))
        return;
    const Container& container = containerOf(window);
    PelRect place = inWindow(window, cellOf(window, node));
    const PelRect area = layout.areas[0];
    // Heights grow upwards but positions downwards, so the edges are negated to make the top the
    // start. With the area from 200 down to 40 and an item from 50 to 30, the position grows by
    // 10.
    scrollTo(window, verticalScrolling(window).position +
                         distanceInto(-place.top, -place.bottom, -area.top, -area.bottom));
    if (container.isDetails())
        return;
    if (container.isTree()) { // where deep branches begin far from the edge
        place.left += indentOfLevel(container, levelOf(node));
        // Only the text has to be seen, not the whole width of the cell.
        place.right = inWindow(window, placesOf(window, WindowSpace(window), node).text).right;
    }
    scrollSidewaysTo(window, false,
                     sidewaysScrolling(window, false).position +
                         distanceInto(place.left, place.right, area.left, area.right));
}

void showNextItem(WindowHandle window, const Node& node)
{
    const int32_t before = verticalScrolling(window).position;
    showItem(window, node);
    const Scrolling now = verticalScrolling(window);
    // After a move down the position is rounded up to whole lines: with lines of 20, 45 becomes
    // 60. Moves up stay as they are. The line is at least 1, so the division holds.
    if (now.position > before && !containerOf(window).hasFreeIcons())
        scrollTo(window, (now.position + now.line - 1) / now.line * now.line);
}

void showColumn(WindowHandle window, const Column& column)
{
    const bool isRight = column.isRight;
    const PelRect area = layoutOf(window).areas[isRight];
    // Only left and right count here; the heights are mere fillers.
    const PelRect place = inWindow(window, {column.left, 0, column.right, 0}, isRight);
    scrollSidewaysTo(window, isRight,
                     sidewaysScrolling(window, isRight).position +
                         distanceInto(place.left, place.right, area.left, area.right));
}

namespace {

// Who edits goes on, as while rows come to a log, unless the program leads him to something else.
bool scrollBy(WindowHandle window, MessageWord direction, int32_t amount)
{
    Container& container = containerOf(window);
    const Node* const edited = container.records.find(container.edit.record);
    if (!edited || !edited->is(RECORD_SELECTED))
        closeEdit(window);
    // Closing the edit field may have led to the end of the window.
    if (!WinIsWindow(0, window))
        return false;
    // Sideways, this message moves the left half; the right one has a message of its own.
    if (direction & SCROLL_VERTICAL)
        scrollTo(window, verticalScrolling(window).position + amount);
    else
        scrollSidewaysTo(window, false, sidewaysScrolling(window, false).position + amount);
    return true;
}

bool scrollHalfBy(WindowHandle window, MessageWord half, int32_t amount)
{
    const bool isRight = half == SCROLLED_RIGHT;
    scrollSidewaysTo(window, isRight, sidewaysScrolling(window, isRight).position + amount);
    return true;
}

// What is in sight at the list's start stays there while rows come in front of it.
class StartHeld
{
public:
    StartHeld(WindowHandle window, bool holds) : window(window) { hold(holds); }
    ~StartHeld()
    {
        // The owner may have destroyed the window while it was told.
        if (WinIsWindow(0, window))
            hold(false);
    }
    StartHeld(const StartHeld&) = delete;
    StartHeld& operator=(const StartHeld&) = delete;

private:
    void hold(bool holds) const
    {
        // This must come before the flag changes: at the end of the hold, rows that came meanwhile
        // are laid out while the start is still held.
        layoutOf(window); // with the rows that have come
        containerOf(window).holdsStart = holds;
        noteTopRow(containerOf(window));
    }
    const WindowHandle window;
};

void reportDelta(WindowHandle window, const Scrolling& before, const Scrolling& now)
{
    const Container& container = containerOf(window);
    const Layout& layout = layoutOf(window);
    const int64_t delta = container.info.delta;
    // The delta is a count of records. In columns of 10 rows, each 100 wide, 50 records make 500;
    // one below another at a height of 20 they make 1000.
    const int64_t distance =
        container.isFlowed() ? delta * layout.cell.cx / layout.rows : delta * layout.cell.cy;
    // True only on the move that crosses the threshold: with 1000, from 1200 to 900 but not from
    // 900 to 800.
    const auto passes = [=](int32_t from, int32_t to) { return from >= distance && to < distance; };
    // The first match wins, so contents that fit entirely, with position and last both 0, count as
    // at home.
    const uint32_t end = now.position == 0                       ? DELTA_HOME
                         : now.position == now.last              ? DELTA_END
                         : passes(before.position, now.position) ? DELTA_TOP
                         : passes(before.last - before.position, now.last - now.position)
                             ? DELTA_BOTTOM
                             : 0u;
    if (!delta || !end)
        return;
    const StartHeld whileRowsCome(window, end == DELTA_HOME);
    notify(window, CNN_DELTA, DeltaReached{window, end});
}

}

void reportScrolling(WindowHandle window, uint32_t direction, const Scrolling& before)
{
    const bool isVertical = direction & SCROLL_VERTICAL;
    const Scrolling now = isVertical ? verticalScrolling(window)
                                     : sidewaysScrolling(window, direction & SCROLLED_RIGHT);
    if (now.position == before.position)
        return;
    notify(window, CNN_SCROLL,
           ContainerScrolled{window, now.position - before.position, direction});
    // The delta concerns only the direction in which records follow each other: sideways in flowed
    // columns, otherwise down.
    if (WinIsWindow(0, window) && isVertical != containerOf(window).isFlowed())
        reportDelta(window, before, now);
}

// Create it before anything that may scroll, and call reportChange afterwards; a direction that
// hasn't moved is not reported.
Sight::Sight(WindowHandle window)
    : window(window), down(verticalScrolling(window)), sideways{sidewaysScrolling(window, false),
                                                                sidewaysScrolling(window, true)}
{}

void Sight::reportChange() const
{
    if (WinIsWindow(0, window))
        reportScrolling(window, SCROLL_VERTICAL, down);
    if (WinIsWindow(0, window))
        reportScrolling(window, SCROLL_HORIZONTAL | SCROLLED_LEFT, sideways[0]);
    if (WinIsWindow(0, window))
        reportScrolling(window, SCROLL_HORIZONTAL | SCROLLED_RIGHT, sideways[1]);
}

void scrollByUser(WindowHandle window, bool isVertical, bool isRight, MessageWord p2)
{
    endExpectedEdit(window, false);
    closeEdit(window);
    if (!WinIsWindow(0, window))
        return;
    const Scrolling before =
        isVertical ? verticalScrolling(window) : sidewaysScrolling(window, isRight);
    Container& container = containerOf(window);
    const uint32_t code = highHalf(p2), reported = lowHalf(p2);
    // Taken out by whatever scroll action comes next, so a tracked position serves only the one
    // directly after it.
    const auto boxAt = std::exchange(container.boxAt, {});
    // Dragging to 400 and letting go there sends 400 twice. Going there again would undo the shift
    // made for new rows, so only the bar is set right.
    if (code == SCROLL_POSITION && boxAt == reported) {
        // The view is there already, or farther on with the rows that have come above it.
        return before.show(isVertical ? container.vertical : container.horizontal[isRight]);
    }
    if (code == SCROLL_TRACK)
        container.boxAt = reported;
    const int32_t position = before.after(code, reported);
    if (isVertical) {
        scrollTo(window, position);
        return reportScrolling(window, SCROLL_VERTICAL, before);
    }
    scrollSidewaysTo(window, isRight, position);
    reportScrolling(window, SCROLL_HORIZONTAL | (isRight ? SCROLLED_RIGHT : SCROLLED_LEFT), before);
}

std::optional<MessageWord> useScrollMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                            MessageWord p2)
{
    switch (message) {
    case CM_SCROLLWINDOW:
        return scrollBy(window, p1, static_cast<int32_t>(p2));
    case CM_HORZSCROLLSPLITWINDOW:
        return scrollHalfBy(window, p1, static_cast<int32_t>(p2));
    }
    // Empty means that the message isn't one of these; a false result still counts as an answer.
    return {};
}

}
