// The order in which keys lead through the items of a dialog.
#include "platform/graphics/errors.h"
#include "platform/window/core/core.h"
#include "platform/window/dialogs.h"

static const Window* childAround(const Window& dialog, const Window* item)
{
    while (item && item->parent != &dialog)
        item = item->parent;
    return item;
}

WindowHandle WinEnumDlgItem(WindowHandle dialog, WindowHandle item, uint32_t code)
{
    CoreLock lock(coreMutex);
    const Window* around = findWindow(dialog);
    if (!around || code > DLGITEM_PREVIOUS)
        return fail(around ? WINERR_INVALID_PARAMETER : WINERR_INVALID_WINDOW);

    // A group reaches from one item with the group bit to the next.
    const bool inGroup = code >= DLGITEM_FIRST;
    const Window* start = childAround(*around, findWindow(item));
    bool isStartSeen = !start;
    std::vector<const Window*> items;
    size_t countBefore = 0; // the start
    for (const Window* child = around->topChild; child; child = child->below) {
        if (inGroup && child->has(WS_GROUP)) {
            if (isStartSeen)
                break;
            items.clear();
        }
        if (child == start) {
            isStartSeen = true;
            countBefore = items.size();
        }
        if (child->has(WS_VISIBLE) && (inGroup || child->has(WS_TABSTOP)))
            items.push_back(child);
    }
    if (items.empty())
        return 0;

    switch (code) {
    case DLGITEM_FIRSTTAB:
    case DLGITEM_FIRST:
        return items.front()->handle;
    case DLGITEM_LASTTAB:
    case DLGITEM_LAST:
        return items.back()->handle;
    case DLGITEM_NEXTTAB:
    case DLGITEM_NEXT: {
        const bool isItem = countBefore < items.size() && items[countBefore] == start;
        return items[(countBefore + isItem) % items.size()]->handle;
    }
    default:
        return items[(countBefore + items.size() - 1) % items.size()]->handle;
    }
}
