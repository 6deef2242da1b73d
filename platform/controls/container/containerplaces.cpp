// Where the parts of an item are, and which items are at a place.
#include "platform/controls/container/containerparts.h"
#include "platform/kernel/characters.h"
#include <algorithm>

namespace container {

// Turns a container's layout into rectangles and back: from an item's index or free position to
// its cell and parts, and from a point or rectangle to the items there. In the workspace y grows
// upward and the first row hangs just below zero, so rows lie at negative y; shiftOf ties this to
// the window for inWindow and inWorkspace. placesOf refines the cell that cellOf gives, itemsIn
// runs the arithmetic of cellOf backwards, and itemAt tests the candidates of itemsIn against
// placesOf, so a change to the cell arithmetic must reach all of them.
static int32_t expanderSize() { return scaled(16); }

bool isShown(const Node& node) { return node.index >= 0; }

Node* shownCursor(WindowHandle window)
{
    // Called for its effect alone: the index that isShown reads belongs to a layout, so the layout
    // comes first.
    layoutOf(window);
    Node* const cursor = containerOf(window).records.find(containerOf(window).cursor);
    return cursor && isShown(*cursor) ? cursor : nullptr;
}

int32_t levelOf(const Node& node)
{
    // The walk counts the node itself and the root above the outermost records, hence -2: an
    // outermost record makes two steps and gets 0, its child three and gets 1.
    int32_t level = -2;
    for (const Node* outer = &node; outer; outer = outer->parent)
        ++level;
    return level;
}

int32_t indentOfLevel(const Container& container, int32_t level)
{
    // A negative treeIndent stands for the default; zero is a valid indent and keeps all levels
    // flush.
    return level * (container.info.treeIndent >= 0 ? container.info.treeIndent : scaled(20));
}

static int32_t indentOf(const Container& container, const Node& node)
{
    // Room for the expander is part of every indent in a tree, even of items without one, so that
    // texts of one level line up.
    return container.isTree() ? indentOfLevel(container, levelOf(node)) + expanderSize() : 0;
}

int32_t contentWidth(const Container& container, SpaceHandle space, Node& node)
{
    // A negative width means not yet measured. The result is kept in the node, so whoever changes
    // the text must reset it, as hasRoom does.
    if (node.textWidth < 0)
        node.textWidth = widthOf(space, labelOf(*node.record), node.label);
    const int32_t icon = container.layout.icon.cx ? container.layout.icon.cx + gap() : 0;
    const int32_t apart = container.isFlowed() ? 3 * gap() : 0; // from the next column's text
    // Must add up to what placesOf lays out: indent, a gap and the icon if there is one, then the
    // text with a gap on either side.
    return indentOf(container, node) + icon + node.textWidth + 2 * gap() + apart;
}

// Columns as wide as the record made them are too wide when it needs less.
static bool fitsColumns(const Container& container, SpaceHandle space, Node& node)
{
    return std::ranges::all_of(container.layout.columns, [&](const Column& column) {
        if (column.field->width)
            return true;
        const int32_t width = cellWidth(container, space, node, *column.field);
        // With a column 80 wide, a cell of 80 fits and one of 90 does not. One of 60 fits only if
        // another record set the 80; if this record did, the column has to shrink.
        return width == column.width() ||
               (width < column.width() && column.widest.record != node.record);
    });
}

bool hasRoom(WindowHandle window, Node& node)
{
    const Container& container = containerOf(window);
    // The text may have changed, so both measures are dropped before any return, also when there
    // is no layout to compare with.
    node.textWidth = -1;
    node.isMeasured = false;
    // Without a layout nothing can be said to fit. Icons that stand free have no neighbour to push
    // aside, so for them a layout is enough.
    if (!container.isLaidOut || container.hasFreeIcons())
        return container.isLaidOut;
    const WindowSpace space(window);
    if (container.isDetails())
        return node.isMeasured = fitsColumns(container, space, node);
    return contentWidth(container, space, node) <= container.layout.cell.cx;
}

// ---- Icons that stand free

PelRect iconCell(const Layout& layout, const Node& node)
{
    if (node.position.x == NOT_PLACED)
        return {};
    // The position is the lower left corner of the icon, and the cell is centred on it: with a
    // cell of 80 and an icon of 32, the cell starts 24 to the left.
    const int32_t left = node.position.x - (layout.cell.cx - layout.icon.cx) / 2;
    const int32_t top = node.position.y + layout.icon.cy + 2 * gap();
    return {left, top - layout.cell.cy, left + layout.cell.cx, top};
}

// Where a word that is too long for a line is parted, which is full after so many bytes: behind a
// hyphen or underscore, or before a full stop, if it has one there.
static size_t endOfPart(std::string_view word, size_t full)
{
    size_t end = full;
    char32_t last = 0;
    // Callers pass a full that is smaller than the word, so takeCharacter has something left each
    // time. The last break found wins: "my_long.name" with full 9 breaks at 3 behind the
    // underscore, then at 7 before the full stop, and gives 7.
    for (std::string_view rest = word; word.size() - rest.size() <= full;) {
        const size_t at = word.size() - rest.size();
        const char32_t next = takeCharacter(rest);
        // A full stop that begins the word is no break, as last is still 0 there; the part before
        // it would be empty.
        if (last == '-' || last == '_' || (last && next == '.'))
            end = at;
        last = next;
    }
    return end;
}

// How much of the text the first of its lines takes.
static size_t lengthOfLine(SpaceHandle space, std::string_view text, int32_t room)
{
    PelRect extent{0, 0, room, 0};
    const auto used =
        static_cast<size_t>(WinDrawText(space, static_cast<int32_t>(text.size()), text.data(),
                                        &extent, 0, 0, TEXT_MEASURE | TEXT_WORDBREAK));
    // The byte behind the used ones is looked at too: if it is a blank, the line ends between
    // words and needs no other break.
    const bool isWithinWord =
        used < text.size() && text.substr(0, used + 1).find_first_of(" \t\r\n") == text.npos;
    return isWithinWord ? endOfPart(text, used) : used;
}

IconText::IconText(SpaceHandle space, const char* text, int32_t room)
{
    std::string_view rest = text;
    for (std::string& line : lines) {
        const size_t used = lengthOfLine(space, rest, room);
        const bool isLast = &line == &lines[1];
        // The last line takes everything up to a line break, however wide, while the first takes
        // only what was measured to fit.
        line = rest.substr(0, isLast ? rest.find_first_of("\r\n") : used);
        // If only blanks are there, find_last_not_of gives npos, and npos + 1 is 0, which empties
        // the line.
        line.erase(line.find_last_not_of(" \r\n") + 1);
        // Only text that is left out earns the ellipsis; trailing blanks and line breaks do not.
        if (isLast && rest.find_first_not_of(" \r\n", line.size()) != rest.npos)
            line += textOfCharacter(U'\u2026');
        // The last line may be wider than the room, so its width is capped.
        width = std::max(width, std::min(labelSize(space, line.c_str()).cx, room));
        rest.remove_prefix(used);
    }
}

int32_t roomForIconText(const Layout& layout) { return layout.cell.cx - 3 * gap(); }

static ItemPlaces placesOfIcon(const Layout& layout, SpaceHandle space, const Node& node)
{
    const PelPoint at = node.position;
    if (at.x == NOT_PLACED)
        return {};
    const IconText text(space, labelOf(*node.record), roomForIconText(layout));
    const int32_t width = text.width + 2 * gap(), height = text.count() * layout.lineHeight;
    // The text is centred under the icon, a gap below it. If it is wider than the icon, left comes
    // to lie before at.x, which is why whole takes the minimum and maximum of both.
    const int32_t left = at.x + (layout.icon.cx - width) / 2, top = at.y - gap();
    ItemPlaces places{.icon = {at.x, at.y, at.x + layout.icon.cx, at.y + layout.icon.cy},
                      .text = {left, top - height - scaled(2), left + width, top}};
    places.whole = {std::min(at.x, left), places.text.bottom,
                    std::max(places.icon.right, places.text.right), places.icon.top};
    return places;
}

// ---- All items

PelRect cellOf(WindowHandle window, const Node& node)
{
    const Container& container = containerOf(window);
    const Layout& layout = layoutOf(window);
    if (!isShown(node))
        return {};
    if (container.hasFreeIcons())
        return iconCell(layout, node);
    // Items fill a column from top to bottom before the next one begins: with 3 rows, index 7 is
    // in column 2, row 1, and its top is one cell height below zero.
    const int32_t column = node.index / layout.rows, row = node.index % layout.rows;
    const int32_t left = column * layout.cell.cx, top = -row * layout.cell.cy;
    const int32_t width = container.isDetails() ? layout.widths[0] : layout.cell.cx;
    return {left, top - layout.cell.cy, left + width, top};
}

static PelRect centred(const PelRect& place, int32_t left, PelSize size)
{
    const int32_t bottom = place.bottom + (heightOf(place) - size.cy) / 2;
    return {left, bottom, left + size.cx, bottom + size.cy};
}

ItemPlaces placesOf(WindowHandle window, SpaceHandle space, const Node& node)
{
    const Container& container = containerOf(window);
    const Layout& layout = layoutOf(window);
    if (!isShown(node))
        return {};
    if (container.hasFreeIcons())
        return placesOfIcon(layout, space, node);

    ItemPlaces places{.whole = cellOf(window, node)};
    // Rows of the details view have no parts here; callers recognize this by the empty text place.
    if (container.isDetails())
        return places;
    int32_t x = places.whole.left + indentOf(container, node);
    // The indent already contains the expander, so it goes directly before x.
    if (container.isTree() && hasExpander(node))
        places.expander =
            centred(places.whole, x - expanderSize(), {expanderSize(), expanderSize()});
    if (layout.icon.cx) {
        places.icon = centred(places.whole, x + gap(), layout.icon);
        x = places.icon.right;
    }
    // The height is held to that of the cell, or the text would reach into the rows above and
    // below.
    places.text = centred(places.whole, x,
                          {labelSize(space, labelOf(*node.record)).cx + 2 * gap(),
                           std::min(layout.lineHeight + gap(), layout.cell.cy)});
    return places;
}

// ---- In the window and in the workspace

static PelPoint shiftOf(WindowHandle window, bool isRight)
{
    const Layout& layout = layoutOf(window);
    const Container& container = containerOf(window);
    // What is scrolled to lands on the upper left corner of its area: with an area top of 300 and
    // container.top at -40, the shift is 340 and y -40 shows at 300. Both halves share the
    // vertical scroll position, while each has its own horizontal one.
    return {layout.areas[isRight].left - container.lefts[isRight],
            layout.areas[isRight].top - container.top};
}

PelRect inWindow(WindowHandle window, const PelRect& place, bool isRight)
{
    return moved(place, shiftOf(window, isRight));
}

PelPoint inWorkspace(WindowHandle window, PelPoint point, bool isRight)
{
    const PelPoint shift = shiftOf(window, isRight);
    return {point.x - shift.x, point.y - shift.y};
}

PelRect inWorkspace(WindowHandle window, const PelRect& place, bool isRight)
{
    const PelPoint shift = shiftOf(window, isRight);
    return moved(place, {-shift.x, -shift.y});
}

std::vector<Node*> itemsIn(WindowHandle window, const PelRect& place)
{
    const Container& container = containerOf(window);
    const Layout& layout = layoutOf(window);
    std::vector<Node*> found;
    if (container.hasFreeIcons()) {
        // From the lowest upwards, so that later entries lie over earlier ones; itemAt relies on
        // this order.
        for (Node* node = container.records.lowest(); node; node = node->above)
            if (isShown(*node) && touches(iconCell(layout, *node), place))
                found.push_back(node);
        return found;
    }
    const auto count = static_cast<int32_t>(layout.items.size());
    if (count == 0 || place.bottom >= 0 || place.right <= 0)
        return {}; // cells may have no width without items; none lies beyond zero
    // The signs turn because rows grow downward. With cells 20 high, a place from -25 down to -45
    // gives rows 1 to 2; with its bottom at -40 the -1 keeps row 2 out, which only starts there.
    const int32_t first = std::max(-place.top / layout.cell.cy, 0);
    const int32_t last = std::min((-place.bottom - 1) / layout.cell.cy, layout.rows - 1);
    const int32_t column = container.isFlowed() ? std::max(place.left / layout.cell.cx, 0) : 0;
    const int32_t lastColumn = container.isFlowed() ? (place.right - 1) / layout.cell.cx : 0;
    // start is the index of the first item in each column. The last column may be partly filled,
    // so both loops also stop at count.
    for (int32_t start = column * layout.rows; start <= lastColumn * layout.rows && start < count;
         start += layout.rows)
        for (int32_t index = start + first; index <= std::min(start + last, count - 1); ++index)
            found.push_back(layout.items[static_cast<size_t>(index)]);
    return found;
}

bool hasWholeRows(WindowHandle window)
{
    const Container& container = containerOf(window);
    return container.isDetails() ||
           (modeOf(window) == SelectionMode::single && !container.hasFreeIcons() &&
            !container.isFlowed() && !container.isTree());
}

Node* itemAt(WindowHandle window, PelPoint point)
{
    const Layout& layout = layoutOf(window);
    const bool isRight = isInside(layout.areas[1], point);
    if (!isRight && !isInside(layout.areas[0], point))
        return nullptr;
    const PelPoint at = inWorkspace(window, point, isRight);
    const WindowSpace space(window);
    // A place of one pixel, since itemsIn finds nothing in an empty one among rows.
    const auto items = itemsIn(window, {at.x, at.y, at.x + 1, at.y + 1});
    const bool isRow = hasWholeRows(window);
    // Searched from the end, so that of overlapping icons the one in front is hit. Where whole
    // rows count, the cell is enough and the item's parts are not measured.
    const auto found = std::find_if(items.rbegin(), items.rend(), [&](const Node* node) {
        return isRow || isInside(placesOf(window, space, *node).whole, at);
    });
    return found == items.rend() ? nullptr : *found;
}

}
