// What the files of the list box share.
#pragma once
#include "platform/controls/common/scrolling.h"
#include "platform/controls/common/typedname.h"
#include "platform/controls/listbox.h"
#include <algorithm>
#include <utility>

namespace list {

struct Item
{
    std::string text;
    MessageWord handle = 0;
    bool isSelected = false;
    int32_t width = -1; // not measured yet
};

struct ListBox : ControlData
{
    ~ListBox() override { removeAll(); }

    std::vector<Item*> items; // its own. Sorted ones come in anywhere, so that many have to move
    int32_t top = 0;
    int32_t cursor = 0, anchor = 0; // of the keys, and where a range begins
    bool isCursorSought = false;    // to be in sight at the first painting
    int32_t itemHeight = 0;         // 0: the font's
    int32_t fontHeight = 0;         // 0: not measured yet
    bool needsHighRows = false;
    int32_t shift = 0; // of the texts to the left
    WindowHandle vertical = 0, horizontal = 0;
    bool isDragging = false; // with the mouse, since a press
    bool isHeld = false;     // the selection, which may be dragged away
    TypedName typed;

    int32_t count() const { return static_cast<int32_t>(items.size()); }
    Item* find(int32_t index)
    {
        return index >= 0 && index < count() ? items[static_cast<size_t>(index)] : nullptr;
    }
    void noteLetters(const std::string& text)
    {
        if (!needsHighRows && ::needsHighRows(text)) {
            needsHighRows = true;
            fontHeight = 0;
        }
    }
    bool hasSelection() const { return std::ranges::any_of(items, &Item::isSelected); }
    void removeAll()
    {
        for (Item* item : std::exchange(items, {}))
            delete item;
        if (std::exchange(needsHighRows, false))
            fontHeight = 0;
    }
};

inline int32_t edge() { return scaled(1) + 1; } // the frame and some room
int32_t rowHeight(WindowHandle window);

struct Rows
{
    PelRect area; // without the scroll bars
    int32_t height, top;

    explicit Rows(WindowHandle window);

    int32_t whole() const { return std::max(heightOf(area) / height, 0); }
    int32_t lastTop(int32_t count) const { return std::max(count - std::max(whole(), 1), 0); }
    PelRect place(int32_t index) const
    {
        const int32_t upper = area.top - (index - top) * height;
        return {area.left, upper - height, area.right, upper};
    }
    bool isVisible(int32_t index) const
    {
        return index >= top && place(index).top > area.bottom && area.left < area.right;
    }
    // Beside the area, the row that would come next.
    int32_t rowAt(int32_t y) const
    {
        return top + (y >= area.top ? -1 : std::min((area.top - 1 - y) / height, whole()));
    }
    // What a click means, also one on the frame.
    int32_t nearestRow(int32_t y) const
    {
        return rowAt(std::max(std::min(y, area.top - 1), area.bottom));
    }
};

int32_t widest(WindowHandle window); // of the items, with the room beside them
Scrolling scrollingOf(WindowHandle window);
Scrolling sidewaysScrollingOf(WindowHandle window);
// Puts the scroll bars where and how they belong now. Each is there when it is of use.
void arrange(WindowHandle window);

// The list of a composite control is used while another part has the focus.
bool isInUse(WindowHandle window);

struct OwnerAnswer
{
    bool isDrawn, showsSelection;
};
OwnerAnswer askOwner(WindowHandle window, SpaceHandle space, int32_t index, bool wasSelected);

void paint(WindowHandle window);
void redrawItem(WindowHandle window, int32_t index);

}
