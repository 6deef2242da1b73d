// What the mouse does in a container.
#include "platform/controls/container/containerparts.h"
#include "platform/services/drag.h"
#include <algorithm>
#include <utility>

namespace container {

namespace {

constexpr uint32_t EDIT_PAUSE = 500; // milliseconds

const Column* columnAt(WindowHandle window, int32_t x)
{
    for (const Column& column : layoutOf(window).columns) {
        // Only the sides matter, so the heights are 0. They are cut to the area of their half, or
        // a column scrolled under the split bar would be found in the other half. The pointer is
        // good until the next layout.
        const PelRect sides = inWindow(window, {column.left, 0, column.right, 0}, column.isRight);
        const PelRect area = layoutOf(window).areas[column.isRight];
        if (x >= std::max(sides.left, area.left) && x < std::min(sides.right, area.right))
            return &column;
    }
    return nullptr;
}

Label labelAt(WindowHandle window, PelPoint point)
{
    if (isInside(titleTextOf(window), point))
        return {nullptr, CID_TITLE};
    const Column* const column =
        isInside(layoutOf(window).headings, point) ? columnAt(window, point.x) : nullptr;
    if (!column)
        return {};
    return {column->field, column->isRight ? CID_RIGHTHEADINGS : CID_LEFTHEADINGS};
}

// Unless a second click follows at once.
void expectEdit(WindowHandle window) { WinStartTimer(0, window, EDIT_TIMER, EDIT_PAUSE); }

// A click on the text of the record that was chosen before asks to edit it.
void pressText(WindowHandle window, const Node& node, PelPoint point)
{
    Container& container = containerOf(window);
    const Column* const column = columnAt(window, point.x);
    const PelRect text = placesOf(window, WindowSpace(window), node).text;
    // In the details view the whole cell counts, elsewhere only the text itself. What is noted
    // here is used when the timer runs out, or dropped by endExpectedEdit when another press comes
    // first.
    if (container.isDetails() ? !column : !isInside(text, inWorkspace(window, point)))
        return;
    container.clicked = node.record;
    container.clickedField = column ? column->field : nullptr;
    expectEdit(window);
}

// Where the split bar can be taken.
bool isOnSplit(WindowHandle window, PelPoint point)
{
    const Layout& layout = layoutOf(window);
    // The bar itself is narrow, so some pixels on both sides count, too: with halves that end at
    // 200 and begin at 203 and a reach of 2, x from 198 to 204 is on it.
    const int32_t reach = scaled(2);
    return containerOf(window).isSplit() && point.x >= layout.areas[0].right - reach &&
           point.x < layout.areas[1].left + reach && point.y < layout.headings.top &&
           point.y >= layout.data.bottom;
}

void begin(WindowHandle window, Gesture gesture)
{
    containerOf(window).gesture = gesture;
    startDrag(window);
}

std::vector<const RecordCore*> selectedRecords(RecordTree& records)
{
    // Holds records, not nodes, because some may be removed while the band is drawn; stretchBand
    // looks each one up again. The walk ends as soon as the known number is found.
    std::vector<const RecordCore*> selected;
    for (const Node* node = records.firstSelected();
         node && selected.size() < records.selectedCount(); node = records.after(node))
        if (node->is(RECORD_SELECTED))
            selected.push_back(node->record);
    return selected;
}

// What it goes over is selected, together with what is now, if that is kept.
void beginBand(WindowHandle window, PelPoint point, bool keepsSelected)
{
    Container& container = containerOf(window);
    // Kept in coordinates of the contents, so that the start stays at its item while the view
    // scrolls.
    container.bandStart = container.bandEnd = inWorkspace(window, point);
    container.selectedBefore.clear();
    if (keepsSelected)
        container.selectedBefore = selectedRecords(container.records);
    PelPoint pointer{};
    WinQueryMsgPos(0, &pointer); // by now it may be where the user lets go
    container.pressedAt = pointer;
    begin(window, Gesture::band);
}

bool addsToSelection(WindowHandle window, MessageWord keys)
{
    return modeOf(window) == SelectionMode::multiple || keys & KEY_CTRL;
}

// The user may go on from an item to others.
void beginBandOnItem(WindowHandle window, PelPoint point, MessageWord keys)
{
    if (modeOf(window) != SelectionMode::single && !(keys & KEY_SHIFT))
        beginBand(window, point, addsToSelection(window, keys));
}

void pressGround(WindowHandle window, PelPoint point, MessageWord keys)
{
    if (modeOf(window) == SelectionMode::single || !isInside(layoutOf(window).data, point))
        return;
    if (!(keys & (KEY_CTRL | KEY_SHIFT)) && modeOf(window) == SelectionMode::extended)
        selectOnly(window, {});
    // Telling of the change above may have led the program to destroy the window. The selection is
    // kept in any case, since a plain click in extended mode has just emptied it.
    if (WinIsWindow(0, window) && isInside(layoutOf(window).areas[0], point))
        beginBand(window, point, true);
}

bool isOnExpander(WindowHandle window, const Node& node, PelPoint point)
{
    const PelRect expander = placesOf(window, WindowSpace(window), node).expander;
    return isInside(expander, inWorkspace(window, point));
}

void pressItem(WindowHandle window, Node& node, PelPoint point, MessageWord keys, bool hadFocus)
{
    Container& container = containerOf(window);
    if (container.hasFreeIcons())
        container.records.raise(node);
    const bool isPlain = !(keys & (KEY_CTRL | KEY_SHIFT)) && node.is(RECORD_SELECTED);
    // A click that takes the item out of the selection begins no band, which would select it
    // again.
    const bool isTakenOut = node.is(RECORD_SELECTED) && addsToSelection(window, keys);
    if (!isTakenOut && !isPressToDrag())
        beginBandOnItem(window, point, keys);
    if (isPlain && container.records.selectedCount() > 1 &&
        modeOf(window) == SelectionMode::extended) {
        // Choosing it now would drop the others, although the user may want to drag them all. It
        // waits for release, which chooses it only if no band was drawn.
        container.chosenAtRelease = node.record;
        return;
    }
    // Asked before choose, while the container still is as it was when the user clicked. A click
    // that only brings the focus doesn't ask for an edit.
    if (isPlain && hadFocus && node.is(RECORD_CURSORED))
        pressText(window, node, point);
    choose(window, node, keys, true);
}

// What a click selects may move the container.
bool isStillClick(Container& container)
{
    PelPoint pointer{};
    WinQueryMsgPos(0, &pointer);
    // Once the pointer has left the spot, coming back to it doesn't make this a click again.
    // Positions are those of the screen.
    if (container.pressedAt && !isSameSpot(*container.pressedAt, pointer))
        container.pressedAt.reset();
    return container.pressedAt.has_value();
}

void stretchBand(WindowHandle window, PelPoint point)
{
    Container& container = containerOf(window);
    if (isStillClick(container))
        return;
    endExpectedEdit(window, false);
    const PelRect area = layoutOf(window).areas[0];
    // 0 inside, otherwise the distance with its sign: for 0 to 100, -5 gives -5 and 108 gives 8.
    // The farther out the pointer is, the faster the view scrolls.
    const auto beyond = [](int32_t at, int32_t first, int32_t last) {
        return at < first ? at - first : std::max(at - last, 0);
    };
    const Sight before(window);
    scrollTo(window, verticalScrolling(window).position - beyond(point.y, area.bottom, area.top));
    if (!container.isDetails())
        scrollSidewaysTo(window, false,
                         sidewaysScrolling(window, false).position +
                             beyond(point.x, area.left, area.right));
    // Taken after the scrolling, so the band grows even when the pointer rests outside and only
    // the contents move.
    const PelPoint end = inWorkspace(window, point), last = std::exchange(container.bandEnd, end);
    if (end.x == last.x && end.y == last.y)
        return before.reportChange();
    redraw(window);

    const PelRect band = bandOf(container);
    const WindowSpace space(window);
    std::vector<Node*> caught = itemsIn(window, band);
    const bool isByRows = hasWholeRows(window);
    // Where items don't fill whole rows, itemsIn may also return some whose empty ground alone is
    // touched; these are dropped.
    std::erase_if(caught, [&](const Node* node) {
        return !isByRows && !touches(placesOf(window, space, *node).whole, band);
    });
    // The list is built anew each time, so a band that is drawn back lets go of what it had
    // caught, but not of what was selected before. Records that are gone by now are skipped.
    for (const RecordCore* record : container.selectedBefore)
        if (Node* const node = container.records.find(record))
            caught.push_back(node);
    std::ranges::sort(caught);
    selectOnly(window, caught);
    before.reportChange();
}

void moveSplit(WindowHandle window, PelPoint point)
{
    const Layout& layout = layoutOf(window);
    const auto& [left, right] = layout.areas;
    // The bar keeps its full width within the window: with halves from 0 to 200 and 203 to 500,
    // the farthest split is 497.
    const int32_t farthest = right.right - (right.left - left.right);
    const int32_t split = std::max(std::min(point.x, farthest), layout.data.left);
    if (std::exchange(containerOf(window).info.split, split) == split)
        return;
    // Moves the headings at once, while the rows follow with the next layout.
    placeStrips(window);
    changeLayout(window);
}

}

PelRect bandOf(const Container& container)
{
    const PelPoint one = container.bandStart, other = container.bandEnd;
    // The right and upper edges lie outside, hence 1 more: from (5, 9) to (2, 4) gives 2, 4, 6,
    // 10. Even a band of a single point has a size and can touch something.
    return {std::min(one.x, other.x), std::min(one.y, other.y), std::max(one.x, other.x) + 1,
            std::max(one.y, other.y) + 1};
}

void endExpectedEdit(WindowHandle window, bool begins)
{
    Container& container = containerOf(window);
    WinStopTimer(0, window, EDIT_TIMER);
    // Taken out before anything else is called, so one click leads to one edit at most, and a
    // cancelled one leaves nothing behind.
    RecordCore* const record = std::exchange(container.clicked, nullptr);
    const Label label = std::exchange(container.clickedLabel, {});
    if (!begins || WinQueryFocus(WINDOW_DESKTOP) != window)
        return;
    if (container.gesture == Gesture::band) // the button is still down
        release(window);
    // If the cursor has gone to another record in the meantime, the click no longer counts.
    if (record && container.cursor == record)
        editRecord(window, record, container.clickedField);
    else if (label.part)
        editLabel(window, label);
}

void press(WindowHandle window, PelPoint point, MessageWord keys, bool isSecond)
{
    // What the user saw there, wherever it is after the end of an edit, when programs sort anew.
    const Node* const seen = itemAt(window, point);
    // Only the record is kept over the calls that follow. They may run code of the program that
    // removes or sorts records, so the node is looked up again further down.
    const RecordCore* const record = recordOf(seen);
    const bool isExpander = seen && isOnExpander(window, *seen, point);
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    endExpectedEdit(window, false);
    closeEdit(window);
    // Where a click brings a window to the front, the focus comes just before it.
    PelPoint pointer{};
    WinQueryPointerPos(WINDOW_DESKTOP, &pointer);
    // A press at the spot where the focus has just come in counts as the one that brought it, so
    // it doesn't begin an edit.
    const std::optional<PelPoint> enteredAt = containerOf(window).enteredAt;
    const bool hadFocus =
        WinQueryFocus(WINDOW_DESKTOP) == window && !(enteredAt && isSameSpot(*enteredAt, pointer));
    if (!hadFocus && WinIsWindow(0, window))
        WinSetFocus(WINDOW_DESKTOP, window);
    // The change of focus may have ended the window; nothing of the container may be touched then.
    if (!WinIsWindow(0, window))
        return;
    containerOf(window).enteredAt.reset();
    if (isOnSplit(window, point))
        return begin(window, Gesture::split);
    Container& container = containerOf(window);
    // The first click on a title or heading only notes it. Another one on the same label, if it
    // isn't the second of a double click, starts the wait for an edit.
    const Label label = labelAt(window, point),
                before = std::exchange(container.chosenLabel, label);
    if (label.part && label == before && hadFocus && !isSecond) {
        container.clickedLabel = label;
        expectEdit(window);
    }
    Node* node = container.records.find(record);
    if (node && !isShown(*node))
        node = nullptr;
    // What only now came under the pointer isn't what the user opens.
    const bool isOther = node && container.cursor && container.cursor != record;
    if (node && isExpander)
        setExpanded(window, node, !node->is(RECORD_EXPANDED));
    else if (isSecond && !isOther)
        notify(window, CNN_ENTER, RecordEntered{window, false, recordOf(node)});
    else if (node)
        pressItem(window, *node, point, keys, hadFocus);
    else
        pressGround(window, point, keys);
}

void selectInsteadOfDrag(WindowHandle window, PelPoint point, MessageWord keys)
{
    // The user may have let go already, and a band without a pressed button would have no end.
    if (WinGetKeyState(WINDOW_DESKTOP, VK_BUTTON1))
        beginBandOnItem(window, point, keys);
}

bool drag(WindowHandle window, PelPoint point)
{
    const Gesture gesture = containerOf(window).gesture;
    // The button may have come up without this window hearing of it, so the gesture is ended here
    // at the next move.
    if (gesture != Gesture::none && !isStillPressed(window))
        release(window);
    else if (gesture == Gesture::band)
        stretchBand(window, point);
    else if (gesture == Gesture::split)
        moveSplit(window, point);
    // Selecting with the band tells the program, which may close the window.
    if (!WinIsWindow(0, window) || !isOnSplit(window, point))
        return false;
    showPointer(window, POINTER_SIZE_WE);
    return true;
}

// What the keys do next is meant for something that the band has caught.
static void moveCursorIntoBand(WindowHandle window)
{
    const Container& container = containerOf(window);
    const auto isSelected = [](const Node* node) { return node && node->is(RECORD_SELECTED); };
    // A cursor that is on a selected item stays there. Otherwise it goes to the first selected one
    // within the band, and a band that caught nothing leaves it alone.
    if (isSelected(containerOf(window).records.find(container.cursor)))
        return;
    const std::vector<Node*> items = itemsIn(window, bandOf(container));
    const auto caught = std::ranges::find_if(items, isSelected);
    if (caught != items.end())
        setEmphasis(window, **caught, RECORD_CURSORED, true);
}

void release(WindowHandle window)
{
    Container& container = containerOf(window);
    // Reset first, so that a call back into here during endDrag finds no gesture to end a second
    // time.
    const Gesture gesture = std::exchange(container.gesture, Gesture::none);
    // pressedAt is empty once the pointer has moved, so this tells a drawn band from a mere click.
    const bool hasSelected = gesture == Gesture::band && !container.pressedAt;
    if (gesture != Gesture::none)
        endDrag(window);
    if (gesture == Gesture::split || hasSelected)
        redraw(window);
    // Cleared in both cases, but only a click without a drawn band goes on to choose it. The
    // lookup covers a record that was removed while the button was down.
    const RecordCore* const record = std::exchange(container.chosenAtRelease, nullptr);
    if (hasSelected)
        return moveCursorIntoBand(window);
    if (Node* const node = container.records.find(record))
        choose(window, *node, 0, true);
}

}
