// The order in which keys lead through the items of a dialog.
#include "platform/controls/button.h"
#include "platform/graphics/errors.h"
#include "platform/window/core/core.h"
#include "platform/window/dialogs.h"
#include <utility>

static const Window* childAround(const Window& dialog, const Window* item)
{
    while (item && item->parent != &dialog)
        item = item->parent;
    return item;
}

static bool isRadioButton(const Window& item)
{
    return item.kind->number == CLASS_BUTTON && isRadio(item.style & BS_KIND);
}

// Where one radio button of the group that begins here is a tab stop, the way leads to the one that
// is on, or to another one while that is disabled or hidden. Null: each goes by its own style.
static const Window* radioTabStop(const Window& first)
{
    const Window *stop = nullptr, *checked = nullptr, *other = nullptr;
    for (const Window* item = &first; item && (item == &first || !item->has(WS_GROUP));
         item = item->below) {
        if (!isRadioButton(*item))
            continue;
        if (item->has(WS_TABSTOP) && std::exchange(stop, item))
            return nullptr;
        if (!item->has(WS_VISIBLE) || item->has(WS_DISABLED))
            continue;
        if (item->data->isChecked())
            checked = item;
        if (!other || item == stop)
            other = item;
    }
    if (!stop || !other)
        return stop;
    return checked ? checked : other;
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
    const Window* radioStop = nullptr;
    const auto isTabStop = [&](const Window& child) {
        return radioStop && isRadioButton(child) ? &child == radioStop : child.has(WS_TABSTOP);
    };
    for (const Window* child = around->topChild; child; child = child->below) {
        if (child == around->topChild || child->has(WS_GROUP))
            radioStop = radioTabStop(*child);
        if (inGroup && child->has(WS_GROUP)) {
            if (isStartSeen)
                break;
            items.clear();
        }
        if (child == start) {
            isStartSeen = true;
            countBefore = items.size();
        }
        if (child->has(WS_VISIBLE) && (inGroup || isTabStop(*child)))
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
