// What is dragged over a container. The owner decides what a drop would do; the container shows
// where.
#include "platform/controls/container/containerparts.h"
#include "platform/services/drag.h"

using namespace container;

namespace {

// Follows a drag over the container, asks the owner about each place and marks the place if a drop
// is allowed. dragOver finds the target under the pointer, either a record or a gap between rows,
// and showTarget keeps it in dropTarget or dropAfter. Later messages don't look at the pointer
// again: help, leaving and dropping report what was last marked.
struct Target
{
    uint16_t code = CNN_DRAGOVER;
    MessageWord record = 0;
};

// What lies before the gap between rows that is nearest, also beside their texts.
MessageWord recordBeforeGap(WindowHandle window, PelPoint point)
{
    const Layout& layout = layoutOf(window);
    const auto count = static_cast<int32_t>(layout.items.size());
    if (!count)
        return CONTAINER_FIRST;
    const PelPoint at = inWorkspace(window, point);
    const int32_t lastColumn = (count - 1) / layout.rows;
    // With a single column x doesn't matter, and the width isn't divided by.
    const int32_t column = lastColumn ? std::clamp(at.x / layout.cell.cx, 0, lastColumn) : 0;
    // Rows run downwards from y = 0, and half a cell is added to round to the nearest gap. With
    // cells 20 high, y = -5 gives 15 / 20 = 0, above the first row, and y = -12 gives 22 / 20 = 1,
    // below it.
    const int32_t row = std::clamp((layout.cell.cy / 2 - at.y) / layout.cell.cy, 0, layout.rows);
    // The last column may be partly filled: of 10 items in rows of 4, column 2 and row 4 would
    // give 12, so the count limits it.
    const int32_t before = std::min(column * layout.rows + row, count);
    return before ? answer(layout.items[static_cast<size_t>(before) - 1]) : CONTAINER_FIRST;
}

// Between rows when drops are ordered, or near their edges when both kinds are possible.
Target targetAt(WindowHandle window, PelPoint point)
{
    const Container& container = containerOf(window);
    const Node* const node = itemAt(window, point);
    const bool hasRows = !container.isTree() && !container.hasFreeIcons();
    if (!hasRows || !container.has(VIEW_ORDEREDTARGET | VIEW_MIXEDTARGET))
        return {CNN_DRAGOVER, answer(node)};
    if (node && !container.has(VIEW_ORDEREDTARGET)) {
        const PelRect row = inWindow(window, cellOf(window, *node));
        // A quarter at either edge belongs to the gaps: in a row 20 high, offsets 5 to 14 from its
        // bottom mean the record itself.
        const int32_t edge = heightOf(row) / 4;
        if (point.y - row.bottom >= edge && row.top - point.y > edge)
            return {CNN_DRAGOVER, answer(node)};
    }
    return {CNN_DRAGAFTER, recordBeforeGap(window, point)};
}

void showTarget(WindowHandle window, Target target)
{
    Container& container = containerOf(window);
    const bool isBetween = target.code == CNN_DRAGAFTER;
    const auto* record = reinterpret_cast<const RecordCore*>(isBetween ? 0 : target.record);
    const MessageWord after = isBetween ? target.record : 0;
    // Looked up anew, as the record may have gone since it was marked. Clearing comes before
    // setting, so that an unchanged target keeps its mark.
    if (Node* const before = container.records.find(container.dropTarget))
        before->attributes &= ~RECORD_TARGET;
    if (Node* const node = container.records.find(record))
        node->attributes |= RECORD_TARGET;
    if (container.dropTarget != record || container.dropAfter != after)
        redraw(window);
    container.dropTarget = record;
    container.dropAfter = after;
}

Target shownTarget(const Container& container)
{
    if (container.dropAfter)
        return {CNN_DRAGAFTER, container.dropAfter};
    return {CNN_DRAGOVER, reinterpret_cast<MessageWord>(container.dropTarget)};
}

MessageWord dragOver(WindowHandle window, MessageWord drag, PelPoint point)
{
    WinMapWindowPoints(WINDOW_DESKTOP, window, &point, 1);
    const Target target = targetAt(window, point);
    const MessageWord answer = notify(window, target.code, RecordsDragged{drag, target.record});
    // The owner may have destroyed the window while it answered. Any answer but DROP_ALLOWED takes
    // the mark away.
    if (WinIsWindow(0, window))
        showTarget(window, lowHalf(answer) == DROP_ALLOWED ? target : Target{});
    return answer;
}

}

std::optional<MessageWord> container::useDragMessage(WindowHandle window, uint32_t message,
                                                     MessageWord p1, MessageWord p2)
{
    // Read before the switch, because showTarget clears the mark that the owner is still to be
    // told about.
    const RecordsDragged dragged{p1, shownTarget(containerOf(window)).record};
    switch (message) {
    case WM_DRAGOVER:
        return dragOver(window, p1, pointOf(p2));
    case WM_DROPHELP:
        return notify(window, CNN_DROPHELP, dragged);
    case WM_DRAGLEAVE:
    case WM_DROP:
        showTarget(window, {});
        return notify(window, message == WM_DROP ? CNN_DROP : CNN_DRAGLEAVE, dragged);
    }
    return {};
}
