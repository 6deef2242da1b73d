// Where the items of a menu lie.
#include "platform/graphics/bitmaps.h"
#include "platform/window/drawing.h"
#include "platform/window/menus/menulook.h"
#include <algorithm>

namespace {

// An item that its owner draws may change the menu when it is asked.
void askForSizes(WindowHandle window)
{
    // The menu is looked up anew in each round and once more after the question, because the owner
    // may remove items or the whole menu while it answers. A pointer or reference kept across
    // askOwner could dangle.
    for (size_t i = 0;; ++i) {
        Menu* menu = Menu::of(window);
        if (!menu || i >= menu->items.size())
            return;
        const Menu::Item& item = menu->items[i];
        if (!item.has(MIS_OWNERDRAW))
            continue;
        // Equal attributes tell askOwner that no highlight changes, so it sets no clip.
        OwnerItem question{.attribute = item.attribute, .oldAttribute = item.attribute};
        askOwner(window, item, WM_MEASUREITEM, question);
        menu = Menu::of(window);
        // The owner leaves its answer in the rectangle, the width in right and the height in top.
        // Negative values become 0, and a height of 0 makes extentOf take the height of a line.
        if (menu && i < menu->items.size())
            menu->items[i].drawn = {std::max(question.rectangle.right, 0),
                                    std::max(question.rectangle.top, 0)};
    }
}

// What an item needs for itself.
struct Extent
{
    PelSize content; // beside the text of its key
    int32_t key;
};

// The key's width is kept apart from the content so that layOutColumns can line up all keys of a
// column. Layout in a bar reads the content alone.
Extent extentOf(SpaceHandle space, const Menu::Item& item)
{
    const int32_t lineHeight = labelSize(space, "").cy;
    if (item.has(MIS_OWNERDRAW))
        return {{item.drawn.cx, item.drawn.cy ? item.drawn.cy : lineHeight}, 0};
    BitmapHeaderShort header{.length = sizeof header};
    // If the bitmap can't be queried, the item is measured by its text instead.
    if (item.has(MIS_BITMAP) &&
        GpiQueryBitmapParameters(static_cast<BitmapHandle>(item.handle), &header))
        return {{header.width, std::max<int32_t>(header.height, lineHeight)}, 0};
    const MenuText text(item.text);
    return {{labelSize(space, text.label.c_str(), TEXT_MNEMONIC).cx, lineHeight},
            text.key.empty() ? 0 : labelSize(space, text.key.c_str()).cx};
}

// Turns places that grow downwards from the top into the window's.
void hangFromTop(Menu& menu, int32_t height)
{
    for (Menu::Item& item : menu.items) {
        // Both edges are computed from the old ones, hence the copy. With a height of 100, a place
        // from 5 down to 25 gets its top at 95 and its bottom at 75.
        const PelRect down = item.place;
        item.place.top = height - down.bottom;
        item.place.bottom = height - down.top;
    }
}

// Where there is no room for all rows, the first ones show.
PelSize layOutBar(Menu& menu, SpaceHandle space, int32_t width, int32_t room)
{
    const int32_t margin = scaled(MenuLook::barMargin), padding = scaled(MenuLook::barPadding);
    // While a row grows, cx is where its next item begins and cy the height of its tallest item so
    // far.
    PelSize row{margin, 0};
    int32_t y = margin, widest = 0;
    size_t firstInRow = 0, firstApart = menu.items.size();

    // Items that are set apart go to the far end of their row.
    auto endRow = [&](size_t end) {
        for (size_t i = firstInRow; i < end; ++i) {
            PelRect& place = menu.items[i].place;
            // Only now is the tallest item known, and all items of the row are stretched to it.
            place.top = y + row.cy;
            // A width of 0 or an overfull row leaves nothing to shift. With a width of 400, a
            // margin of 2 and a row that ends at 300, the shift is 98 and the last item ends at
            // 398.
            if (i >= firstApart && width > row.cx + margin) {
                place.left += width - margin - row.cx;
                place.right += width - margin - row.cx;
            }
        }
        widest = std::max(widest, row.cx + margin);
        y += row.cy;
        row = {margin, 0};
        firstInRow = end;
        firstApart = menu.items.size();
    };
    for (size_t i = 0; i < menu.items.size(); ++i) {
        Menu::Item& item = menu.items[i];
        const Extent extent = extentOf(space, item);
        const int32_t cx = extent.content.cx + 2 * padding;
        const int32_t cy = extent.content.cy + 2 * scaled(MenuLook::itemPadding);
        // The first item of a row stays there even if it is too wide, or the rows would never end.
        // A width of 0 means that nothing wraps.
        const bool isFull = width > 0 && i > firstInRow && row.cx + cx + margin > width;
        if (isFull || item.has(MIS_BREAK | MIS_BREAKSEPARATOR))
            endRow(i);
        // This comes after endRow, which forgets the mark of the row before.
        if (item.has(MIS_BUTTONSEPARATOR))
            firstApart = std::min(firstApart, i);
        item.place = {row.cx, y, row.cx + cx, y + cy};
        row = {row.cx + cx, std::max(row.cy, cy)};
    }
    endRow(menu.items.size());
    const int32_t height = y + margin;
    // Hung from the smaller height, the first row stays at the window's top and the surplus rows
    // get places below 0. The full height is still returned.
    hangFromTop(menu, room > 0 ? std::min(height, room) : height);
    return {std::max(width, widest), height};
}

// Columns are as wide as their widest item, and no wider than the screen.
PelSize layOutColumns(Menu& menu, SpaceHandle space, PelSize room)
{
    if (menu.items.empty())
        return {};
    const int32_t edge = scaled(MenuLook::line) + scaled(MenuLook::margin);
    const int32_t separator = scaled(MenuLook::separator);
    const ContentMargins margins(menu);
    const int32_t least = margins.hasOnlyPictures ? 0 : scaled(MenuLook::narrowest);
    int32_t x = scaled(MenuLook::line), y = edge, label = 0, key = 0, highest = edge;
    size_t firstInColumn = 0;

    auto endColumn = [&](size_t end) {
        const int32_t keyColumn = key ? scaled(MenuLook::keyGap) + key : 0;
        // At 100 percent, a label of 80 and a key of 40 need 30 + 80 + 28 + 40 + 26 = 204 pels. A
        // label of 50 without a key comes to 106 and is widened to 120.
        const int32_t needed = std::max(margins.left + label + keyColumn + margins.right, least);
        const int32_t width = std::min(needed, room.cx - 2 * scaled(MenuLook::line));
        for (size_t i = firstInColumn; i < end; ++i) {
            menu.items[i].place.left = x;
            menu.items[i].place.right = x + width;
        }
        x += width;
        highest = std::max(highest, y);
        y = edge;
        label = key = 0;
        firstInColumn = end;
    };
    for (size_t i = 0; i < menu.items.size(); ++i) {
        Menu::Item& item = menu.items[i];
        const Extent extent = extentOf(space, item);
        const int32_t height = item.has(MIS_SEPARATOR)
                                   ? separator
                                   : extent.content.cy + 2 * scaled(MenuLook::itemPadding);
        const bool isFull = y + height + edge > room.cy;
        // A column takes at least one item, however low the screen is. The gap before an item that
        // is set apart is left out at the head of a column.
        if (i > firstInColumn && (isFull || item.has(MIS_BREAK | MIS_BREAKSEPARATOR)))
            endColumn(i);
        else if (i > firstInColumn && item.has(MIS_BUTTONSEPARATOR))
            y += separator;
        label = std::max(label, extent.content.cx);
        key = std::max(key, extent.key);
        // Left and right stay 0 until endColumn knows the width of the column.
        item.place = {0, y, 0, y + height};
        y += height;
    }
    endColumn(menu.items.size());
    const PelSize size{x + scaled(MenuLook::line), highest + edge};
    hangFromTop(menu, size.cy);
    return size;
}

}

// Layout and painting each build these margins from the items, so both must see the same items for
// the texts to fit. An item with a submenu rules out the narrow margins, because its arrow needs
// the column at the right.
ContentMargins::ContentMargins(const Menu& menu)
    : left(scaled(MenuLook::markColumn)), right(scaled(MenuLook::arrowColumn)),
      hasOnlyPictures(std::ranges::all_of(menu.items, [](const Menu::Item& item) {
          return item.has(MIS_BITMAP | MIS_SEPARATOR) && !submenuOf(item);
      }))
{
    if (!hasOnlyPictures)
        return;
    right = scaled(MenuLook::barPadding);
    if (std::ranges::none_of(menu.items,
                             [](const Menu::Item& item) { return item.is(MIA_CHECKED); }))
        left = right;
}

MenuText::MenuText(const std::string& text)
{
    // Only the first tab divides, later ones stay in the key. Without a tab, substr gets npos and
    // the label is the whole text.
    const size_t tab = text.find('\t');
    label = text.substr(0, tab);
    if (tab != std::string::npos)
        key = text.substr(tab + 1);
}

PelSize layOutMenu(WindowHandle window, PelSize room)
{
    // The owner is asked before the menu is fetched and the space is opened, as it may destroy the
    // menu meanwhile.
    askForSizes(window);
    Menu* menu = Menu::of(window);
    if (!menu)
        return {};
    if (menu->paintInTitle) {
        for (Menu::Item& item : menu->items)
            item.place = placeOf(window);
        return windowSize(window);
    }
    const WindowSpace space(window);
    // A bar wraps at the width on offer but hangs from the height its window has now; columns are
    // bounded by the room in both directions.
    return isBar(window) ? layOutBar(*menu, space, room.cx, windowSize(window).cy)
                         : layOutColumns(*menu, space, room);
}
