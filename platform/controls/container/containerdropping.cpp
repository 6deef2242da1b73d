// What is dragged over a container. The owner decides what a drop would do; the container shows
// where.
#include "platform/controls/container/containerparts.h"

using namespace container;

namespace {

struct Target
{
    uint16_t code = CNN_DRAGOVER;
    MessageWord record = 0;
};

// Between rows when drops are ordered, or near their edges when both kinds are possible.
Target targetAt(WindowHandle window, PelPoint point)
{
    const Container& container = containerOf(window);
    const Node* const node = itemAt(window, point);
    const bool hasRows = !container.isTree() && !container.hasFreeIcons();
    if (!hasRows || !container.has(VIEW_ORDEREDTARGET | VIEW_MIXEDTARGET))
        return {CNN_DRAGOVER, answer(node)};
    const auto& items = layoutOf(window).items;
    if (!node)
        return {CNN_DRAGAFTER, items.empty() ? uintptr_t{CONTAINER_FIRST} : answer(items.back())};

    const PelRect row = inWindow(window, cellOf(window, *node));
    const int32_t height = row.top - row.bottom;
    const int32_t reach = container.has(VIEW_ORDEREDTARGET) ? height / 2 + 1 : height / 4;
    const size_t index = static_cast<size_t>(node->index);
    if (point.y - row.bottom < reach)
        return {CNN_DRAGAFTER, answer(node)};
    if (row.top - point.y <= reach)
        return {CNN_DRAGAFTER, index ? answer(items[index - 1]) : uintptr_t{CONTAINER_FIRST}};
    return {CNN_DRAGOVER, answer(node)};
}

void showTarget(WindowHandle window, Target target)
{
    Container& container = containerOf(window);
    const bool isBetween = target.code == CNN_DRAGAFTER;
    const auto* record = reinterpret_cast<const RecordCore*>(isBetween ? 0 : target.record);
    const MessageWord after = isBetween ? target.record : 0;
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
    if (WinIsWindow(0, window))
        showTarget(window, target);
    return answer;
}

}

std::optional<MessageWord> container::useDragMessage(WindowHandle window, uint32_t message,
                                                     MessageWord p1, MessageWord p2)
{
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
