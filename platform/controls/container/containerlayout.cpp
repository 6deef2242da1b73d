// Gives all that a container shows its place.
#include "platform/controls/container/containerparts.h"
#include "platform/graphics/graphics.h"
#include <algorithm>
#include <unordered_set>
#include <utility>

namespace container {

// ---- Measures

static PelSize roomForIcon(const Container& container, PelSize wanted)
{
    // Each side falls back by itself: with a usual size of 32, {0, 20} becomes {32, 20}. Both
    // defaults come from the same metric, so an icon without a wanted size is square.
    const int32_t usual = lookMetric(SV_CXICON) / (container.has(VIEW_MINI) ? 2 : 1);
    return {wanted.cx > 0 ? wanted.cx : usual, wanted.cy > 0 ? wanted.cy : usual};
}

static bool hasIcons(const Container& container)
{
    // In the details view it is the visible columns that decide. Without an icon column the icon
    // size becomes {0, 0}, and rows are only as high as their text needs.
    if (container.isDetails())
        return std::ranges::any_of(container.fields, [](const FieldInfo* field) {
            return field->data & FIELD_ICON && !(field->data & FIELD_INVISIBLE);
        });
    return !container.has(VIEW_TEXT);
}

static void measure(WindowHandle window, SpaceHandle space)
{
    Container& container = containerOf(window);
    Layout& layout = container.layout;
    FontMetrics metrics;
    GpiQueryFontMetrics(space, sizeof metrics, &metrics);
    layout.characterWidth = metrics.lAveCharWidth;
    // At least 1, because cell heights are built on it and spread and rowsAbove divide by them.
    layout.lineHeight = std::max(labelSize(space, "").cy, 1);
    layout.icon =
        hasIcons(container) ? roomForIcon(container, container.iconSize()) : PelSize{0, 0};
}

// ---- Strips

static void makeStrips(WindowHandle window)
{
    const Container& container = containerOf(window);
    Layout& layout = containerOf(window).layout;
    const int32_t strip = layout.lineHeight + 2 * gap();
    PelRect rest = inset(placeOf(window), scaled(1) + 1);
    // Cuts a strip off the top of what is left. With strips of 20 and a rest from 0 to 100, the
    // title gets 80 to 100, the headings 60 to 80 and the data 0 to 60, so the order of the calls
    // is the order on the screen. A strip that isn't there comes out with no height, and one
    // without enough room stops at the bottom instead of turning over.
    const auto take = [&](bool isThere) {
        PelRect taken = rest;
        taken.bottom = rest.top = std::max(rest.top - (isThere ? strip : 0), rest.bottom);
        return taken;
    };
    layout.title = take(container.has(VIEW_TITLE));
    layout.headings = take(container.isDetails() && container.has(VIEW_HEADINGS));
    layout.data = rest;
}

static void put(WindowHandle part, const PelRect& place)
{
    WinSetWindowPos(part, 0, place.left, place.bottom, widthOf(place), heightOf(place),
                    POS_MOVE | POS_SIZE);
    // A strip that makeStrips left without height, or the right headings when nothing is split, is
    // hidden here instead of being handled by each caller.
    WinShowWindow(part, heightOf(place) > 0 && widthOf(place) > 0);
}

// Both sides of the split bar, which stays in sight.
static std::array<PelRect, 2> halvesOf(const Container& container, const PelRect& whole)
{
    // Split at 200, a place from 0 to 500 with a bar of 3 gives 0 to 200 and 203 to 500. A split
    // of 600 is held at 497, which leaves the right half empty. Without a split the first half is
    // the whole, and the second has no width at its right edge.
    std::array halves{whole, whole};
    const int32_t bar = scaled(3);
    if (container.isSplit())
        halves[0].right = std::max(std::min(container.info.split, whole.right - bar), whole.left);
    halves[1].left = std::min(halves[0].right + bar, whole.right);
    return halves;
}

// Renews the measures and strips in the present layout without going through layoutOf. Columns,
// items and areas stay as they were, so this is cheap enough for each step of a moving split bar,
// but it doesn't replace changeLayout.
void placeStrips(WindowHandle window)
{
    Container& container = containerOf(window);
    measure(window, WindowSpace(window));
    makeStrips(window);
    const PelRect title = container.layout.title;
    // Goes by whether the bar is visible now, since the areas aren't computed here. The headings
    // must end where the data ends, or their halves wouldn't stand above those of the rows.
    const int32_t bar = hasStyle(container.vertical, WS_VISIBLE) ? lookMetric(SV_CXVSCROLL) : 0;
    PelRect columns = container.layout.headings; // none is above the scroll bar
    columns.right = std::max(columns.right - bar, columns.left);
    const auto headings = halvesOf(container, columns);
    put(container.title, title);
    put(container.headings[0], headings[0]);
    put(container.headings[1], headings[1]);
}

PelRect aligned(const PelRect& cell, PelSize size, uint32_t attributes)
{
    // What doesn't fit is cut to the cell: the spare room is then 0 and the result is as wide or
    // high as the cell itself. In a cell of 100, a size of 60 leaves 40; if 20 of these go to the
    // left, the result is 20 to 80.
    const int32_t beside = std::max(widthOf(cell) - size.cx, 0);
    const int32_t above = std::max(heightOf(cell) - size.cy, 0);
    const int32_t left = roomAtLeft(beside, attributes);
    // The y axis points up, so all spare room goes below for FIELD_TOP. That flag wins if both are
    // set, and with neither the content is centred.
    const int32_t bottom = attributes & FIELD_TOP      ? above
                           : attributes & FIELD_BOTTOM ? 0
                                                       : above / 2;
    return {cell.left + left, cell.bottom + bottom, cell.right - beside + left,
            cell.top - above + bottom};
}

PelRect titleTextOf(WindowHandle window)
{
    const Container& container = containerOf(window);
    const PelRect title = layoutOf(window).title;
    // A missing title is measured as an empty text. The height handed to aligned is that of the
    // whole strip, so the alignment only moves the text sideways.
    const char* const text = container.info.title ? container.info.title : "";
    return aligned({title.left + scaled(6), title.bottom, title.right - scaled(6), title.top},
                   {labelSize(WindowSpace(window), text).cx, heightOf(title)},
                   container.titleAlignment());
}

// ---- Columns

int32_t widthOf(SpaceHandle space, const char* text, TextWidth& last)
{
    // Keeps a hash instead of the text, so an unchanged cell costs no measuring. The font isn't
    // part of what is compared: when that changes, measureAnew has to clear the cells, or old
    // widths would go on being used.
    const size_t hash = std::hash<std::string_view>()(text);
    if (last.width < 0 || last.hash != hash)
        last = {hash, labelSize(space, text).cx};
    return last.width;
}

int32_t cellWidth(const Container& container, SpaceHandle space, Node& node, const FieldInfo& field)
{
    if (field.data & FIELD_ICON)
        return container.layout.icon.cx;
    // Widths are kept by the position of the column, so the field must be one of the container's
    // own. The resize has to come before the access, as fields may have been added since. After a
    // change of their order the hash no longer fits, and the cell is measured again.
    const auto column = std::ranges::find(container.fields, &field) - container.fields.begin();
    node.cells.resize(container.fields.size());
    return widthOf(space, cellText(*node.record, field).c_str(),
                   node.cells[static_cast<size_t>(column)]);
}

static Widest headingWidth(SpaceHandle space, const Layout& layout, const FieldInfo& field)
{
    // A heading without a title is as wide as an icon, just like one that shows an icon. The null
    // record says that no row has set this width.
    const bool isText = !(field.heading & FIELD_ICON) && field.title;
    return {isText ? labelSize(space, reinterpret_cast<const char*>(field.title)).cx
                   : layout.icon.cx,
            nullptr};
}

// While the widest of the last layout is still there, only new cells need to be measured. One that
// a filter hides counts, too: columns don't jump while the user types what he looks for.
static Widest widestIn(Container& container, SpaceHandle space, const FieldInfo& field,
                       const std::vector<Column>& before)
{
    // A column is recognized by the address of its field. One that wasn't in the last layout has
    // nothing to go by, and all its cells are measured.
    const auto last = std::ranges::find(before, &field, &Column::field);
    Node* const widestThen =
        last == before.end() ? nullptr : container.records.find(last->widest.record);
    // The old width may be used when it hung on no record, or when its record is still there and
    // either measured or hidden by a filter. If the record was removed, or its branch closed, any
    // other row may now be the widest, and all have to be looked at.
    const bool isKnown =
        last != before.end() &&
        (!last->widest.record ||
         (widestThen && (widestThen->isMeasured || widestThen->is(RECORD_HIDDEN))));
    const Layout& layout = container.layout;
    Widest widest = headingWidth(space, layout, field);
    if (isKnown) {
        Widest known = last->widest;
        if (widestThen && !widestThen->isMeasured) // the font may be another one
            known.width = cellWidth(container, space, *widestThen, field);
        // If the heading has become wider than the known width, it wins, and the rows skipped
        // below can't matter: none of them was wider than the known one.
        if (known.width >= widest.width)
            widest = known;
    }
    // With a known width of 80 and new rows of 60 and 95, only these two are measured, and the
    // second becomes the widest. Its record is noted so that the next layout can tell whether it
    // is still there.
    for (Node* node : layout.items)
        if (!isKnown || !node->isMeasured)
            if (const int32_t width = cellWidth(container, space, *node, field);
                width > widest.width)
                widest = {width, node->record};
    return widest;
}

// Programs compute the same edges by themselves.
static void layColumns(Container& container, SpaceHandle space, const std::vector<Column>& before)
{
    Layout& layout = container.layout;
    const int32_t character = layout.characterWidth;
    // The odd pixel goes behind, so that both together are exactly three characters: 12 and 12 for
    // a character of 8, but 10 and 11 for one of 7.
    const int32_t inFront = 3 * character / 2, behind = 3 * character - inFront;
    bool isRight = false;
    for (FieldInfo* field : container.fields) {
        if (!(field->data & FIELD_INVISIBLE)) {
            int32_t& end = layout.widths[isRight];
            const Widest widest = field->width ? Widest{static_cast<int32_t>(field->width), nullptr}
                                               : widestIn(container, space, *field, before);
            // With a character of 8, a first column whose widest is 50 has its content at 8 and
            // ends at 70. The next, with 40, has its content at 82 and ends at 134. Each half
            // counts from 0 by itself, and its first column has a narrower margin.
            const int32_t content = end + (end ? inFront : character);
            layout.columns.push_back(
                {field, isRight, end, content + widest.width + behind, content, widest});
            end = layout.columns.back().right;
        }
        // Stands after the column was added, as the last left one itself belongs to the left, and
        // outside the test for FIELD_INVISIBLE, so that an invisible one still ends the left half.
        isRight |= container.isSplit() && field == container.info.lastLeft;
    }
    // The last column of each half has just one character behind it: 134 from the example above
    // becomes 130. A half without columns keeps its width of 0.
    for (const bool right : {false, true}) {
        const auto last =
            std::find_if(layout.columns.rbegin(), layout.columns.rend(),
                         [=](const Column& column) { return column.isRight == right; });
        if (last != layout.columns.rend())
            layout.widths[right] = last->right += character - behind;
    }
    // Not before all columns are done: widestIn skips measured rows, so a flag set after the first
    // column would hide new rows from the others.
    for (Node* node : layout.items)
        node->isMeasured = true;
}

// ---- Items

static void collectItems(Container& container)
{
    RecordTree& records = container.records;
    for (Node* node = records.after(nullptr); node; node = records.after(node)) {
        const Node* const parent = records.parentOf(*node);
        // Below the top level a record needs a tree view and a parent that is itself shown and
        // expanded. Closing a record thus takes out its whole branch, not only its children.
        const bool isReached =
            !parent || (container.isTree() && isShown(*parent) && parent->is(RECORD_EXPANDED));
        node->index = -1;
        if (!isReached || node->is(RECORD_HIDDEN)) {
            // While it is away nobody compares it with the widest of a column, so it has to be
            // measured when it comes back.
            node->isMeasured = false;
            continue;
        }
        node->index = static_cast<int32_t>(container.layout.items.size());
        container.layout.items.push_back(node);
    }
}

static int32_t freeCellWidth(const Container& container, PelSize icon)
{
    // The fixed minimum also keeps this above 0 for the divisions in the grid. The icon size is
    // handed in because iconInCell asks with the wanted size, not that of the layout.
    return std::max({scaled(96), container.iconTextWidth, icon.cx + 4 * gap()});
}

// Larger letters get wider cells, but only before the first icon has a place, or when all get new
// ones: names would run into each other where icons stay close together.
static void chooseIconTextWidth(Container& container)
{
    constexpr int32_t letters = 16;
    const Layout& layout = container.layout;
    const auto isWaiting = [](const Node* node) { return node->position.x == NOT_PLACED; };
    // An empty view passes this test as well, so the width already fits the font when the first
    // icon arrives. Letters of 8 give 128.
    if (hasStyle(container.window, CNS_AUTOPOSITION) ||
        std::ranges::all_of(layout.items, isWaiting))
        container.iconTextWidth = letters * layout.characterWidth;
}

static void sizeCells(Container& container, SpaceHandle space)
{
    Layout& layout = container.layout;
    const int32_t spacing = container.info.lineSpacing >= 0 ? container.info.lineSpacing : 2;
    if (container.hasFreeIcons()) {
        // Comes first, because freeCellWidth reads the width that is chosen here.
        chooseIconTextWidth(container);
        layout.cell = {freeCellWidth(container, layout.icon),
                       layout.icon.cy + 2 * layout.lineHeight + 4 * gap() + spacing};
        return;
    }
    layout.cell.cy = std::max(layout.lineHeight, layout.icon.cy + scaled(2)) + scaled(2) + spacing;
    // Here the widths come from layColumns. In the other views the widest item sets the width of
    // all cells, starting from the 0 of a new layout.
    if (container.isDetails())
        return;
    for (Node* node : layout.items)
        layout.cell.cx = std::max(layout.cell.cx, contentWidth(container, space, *node));
    layout.widths[0] = layout.cell.cx;
}

// ---- Icons

// Of the icon in a cell of the grid.
static PelPoint gridPoint(const Container& container, int32_t column, int32_t row)
{
    // The position of an icon is its lower left corner, and rows count downwards from the ceiling.
    // With a ceiling of 400, cells of 100 by 80, an icon of 32 and a gap of 2, column 1 in row 2
    // gives x = 100 + 34 = 134 and y = 400 - 160 - 4 - 32 = 204.
    const Layout& layout = container.layout;
    return {column * layout.cell.cx + (layout.cell.cx - layout.icon.cx) / 2,
            container.ceiling - row * layout.cell.cy - 2 * gap() - layout.icon.cy};
}

static uint64_t gridCell(int32_t column, int32_t row)
{
    // The casts to 32 bits keep a negative column, from an icon left of the grid, from spreading
    // its sign into the half of the row.
    return uint64_t{static_cast<uint32_t>(row)} << 32 | static_cast<uint32_t>(column);
}

// One that the user has put between cells takes all that its name may reach into.
static void takeGridCells(const Container& container, const Node& node,
                          std::unordered_set<uint64_t>& taken)
{
    const PelSize cell = container.layout.cell;
    const PelRect place = iconCell(container.layout, node);
    // An eighth on each side may overlap without taking the neighbour. With cells 80 wide, a place
    // from 85 to 165 takes column 1 only, while one from 100 to 180 takes columns 1 and 2. The
    // right and lower edges are counted with 1 less, because the right edge isn't part of the
    // place and rows count down.
    const int32_t beside = cell.cx / 8, above = cell.cy / 8; // free ground
    const int32_t lastColumn = (place.right - 1 - beside) / cell.cx;
    const int32_t lastRow = (container.ceiling - place.bottom - 1 - above) / cell.cy;
    for (int32_t row = (container.ceiling - place.top + above) / cell.cy; row <= lastRow; ++row)
        for (int32_t column = (place.left + beside) / cell.cx; column <= lastColumn; ++column)
            taken.insert(gridCell(column, row));
}

PelPoint iconInCell(const Container& container)
{
    // Only differences between two such points are used by keepInCells, so the gaps and the
    // ceiling of gridPoint are left out. In a cell of 96, going from an icon of 32 to one of 16
    // changes {32, -32} to {40, -16}: the icon stays centred and keeps its upper edge.
    const PelSize icon = roomForIcon(container, container.info.iconSize);
    return {(freeCellWidth(container, icon) - icon.cx) / 2, -icon.cy};
}

void keepInCells(Container& container, PelPoint before)
{
    // The point from before has to be taken with iconInCell before the size changes. Without a
    // ceiling no icon has been placed yet. The walk covers hidden records too, or they would come
    // back out of line.
    const PelPoint now = iconInCell(container);
    if (!container.ceiling || now == before)
        return;
    RecordTree& records = container.records;
    for (Node* node = records.after(nullptr); node; node = records.after(node))
        if (node->position.x != NOT_PLACED)
            node->position = {node->position.x + now.x - before.x,
                              node->position.y + now.y - before.y};
}

// Gives icons without a place the free cells of the grid, line by line. Those that a filter hides
// keep theirs.
static void placeIcons(Container& container, int32_t width, bool anew)
{
    const Layout& layout = container.layout;
    std::vector<Node*> waiting;
    for (Node* node : layout.items)
        if (anew || node->position.x == NOT_PLACED)
            waiting.push_back(node);
    if (waiting.empty())
        return;
    std::unordered_set<uint64_t> taken;
    // Goes through the records instead of the layout's items, since those leave out what a filter
    // hides. When all are placed anew, nothing counts as taken.
    for (const Node* node = container.records.root().first; node && !anew; node = node->next)
        if (node->position.x != NOT_PLACED)
            takeGridCells(container, *node, taken);
    const int32_t columns = std::max(width / layout.cell.cx, 1);
    // Only ever goes forward, so no cell is given twice, although those handed out here aren't
    // added to the taken ones. With 3 columns, cell 4 is column 1 in row 1.
    int32_t cell = 0;
    for (Node* node : waiting) {
        while (taken.contains(gridCell(cell % columns, cell / columns)))
            ++cell;
        node->position = gridPoint(container, cell % columns, cell / columns);
        ++cell;
    }
}

// ---- All of it

static void spread(WindowHandle window, SpaceHandle space, const PelRect& area)
{
    Container& container = containerOf(window);
    Layout& layout = container.layout;
    const auto count = static_cast<int32_t>(layout.items.size());
    if (container.hasFreeIcons()) {
        // The extent begins as the area itself and only grows, so a scroll bar comes only when
        // something reaches beyond it.
        const int32_t top = container.ceiling, bottom = top - heightOf(area);
        layout.extent = {0, bottom, widthOf(area), top};
        for (const Node* node : layout.items) {
            PelRect cell = iconCell(layout, *node);
            const int32_t foot = node->position.y, head = foot + layout.icon.cy;
            const bool isCut = foot < bottom || head > top; // the thousands below aren't measured
            if (cell.left < 0 || cell.right > widthOf(area) ||
                (!isCut && (cell.bottom < bottom || cell.top > top))) // by its free ground
                cell = placesOf(window, space, *node).whole;
            layout.extent = {std::min(layout.extent.left, cell.left),
                             std::min(layout.extent.bottom, cell.bottom),
                             std::max(layout.extent.right, cell.right),
                             std::max(layout.extent.top, cell.top)};
        }
        layout.widths[0] = widthOf(layout.extent);
        return;
    }
    // Lines that flow have as many rows as fit, and at least 1, since the count is divided by it.
    // 10 items in 4 rows need (10 + 3) / 4 = 3 columns. The extent goes from 0 down to negative
    // values.
    layout.rows =
        container.isFlowed() ? std::max(heightOf(area) / layout.cell.cy, 1) : std::max(count, 1);
    if (container.isFlowed())
        layout.widths[0] = (count + layout.rows - 1) / layout.rows * layout.cell.cx;
    layout.extent = {0, -std::min(layout.rows, count) * layout.cell.cy, layout.widths[0], 0};
}

// Takes room for scroll bars as far as they are of use.
static void makeAreas(WindowHandle window, SpaceHandle space)
{
    Container& container = containerOf(window);
    Layout& layout = container.layout;
    // A bar takes room, which may make the other one necessary or change the number of rows, so
    // everything is spread again with what is left. Bars are only added, never taken back: after
    // two additions at most the loop ends, where switching them off again could go on forever.
    bool hasVertical = false, hasHorizontal = false;
    for (bool isDone = false; !isDone;) {
        PelRect area = layout.data;
        area.right -= hasVertical ? lookMetric(SV_CXVSCROLL) : 0;
        area.bottom += hasHorizontal ? lookMetric(SV_CYHSCROLL) : 0;
        area.right = std::max(area.right, area.left);
        area.top = std::max(area.top, area.bottom);
        spread(window, space, area);
        const auto halves = halvesOf(container, area);
        layout.areas[0] = halves[0];
        layout.areas[1] = halves[1];
        const bool isHigher = heightOf(layout.extent) > heightOf(area);
        const bool isWider =
            layout.widths[0] > widthOf(halves[0]) || layout.widths[1] > widthOf(halves[1]);
        isDone = hasVertical >= isHigher && hasHorizontal >= isWider;
        hasVertical |= isHigher;
        hasHorizontal |= isWider;
    }
}

static void keepWithinContents(Container& container)
{
    const Layout& layout = container.layout;
    const int32_t height = heightOf(layout.areas[0]);
    // The upper edge has the last word. Contents of 100 in a view of 300 would give a lower limit
    // of 200, above the upper one of 0, and std::clamp isn't defined for limits that way round.
    // With contents of 1000 the top lies between -700 and 0.
    container.top =
        std::min(std::max(container.top, layout.extent.bottom + height), layout.extent.top);
    for (const int32_t half : {0, 1}) {
        const int32_t spare = layout.widths[half] - widthOf(layout.areas[half]);
        container.lefts[half] = std::clamp(container.lefts[half], layout.extent.left,
                                           layout.extent.left + std::max(spare, 0));
    }
}

// The same items in another size, or in lines of another length: the view goes on to where they are
// now. False when nothing of that happened.
static bool followItems(WindowHandle window, const Layout& before)
{
    Container& container = containerOf(window);
    const Layout& layout = container.layout;
    const bool isFlowed = container.isFlowed();
    // The position keeps its share of the whole: 600 of 2000 becomes 300 of 1000. The product is
    // formed in 64 bits, as two lengths of 100000 already go beyond 32. Icons that users put where
    // they like have no such order, and a different number of items is left to followTopRow.
    const int64_t size = isFlowed ? layout.widths[0] : heightOf(layout.extent);
    const int64_t last = isFlowed ? before.widths[0] : heightOf(before.extent);
    const bool areInLines = !container.hasFreeIcons() || hasStyle(window, CNS_AUTOPOSITION);
    if (!areInLines || size == last || !last || layout.items.size() != before.items.size())
        return false;
    const int64_t position =
        isFlowed ? container.lefts[0] : before.extent.top - int64_t{container.top};
    const auto now = static_cast<int32_t>(std::max(position * size / last, int64_t{0}));
    // A whole row comes first then.
    const bool areSmallerOrLarger = layout.cell.cy != before.cell.cy;
    if (isFlowed)
        container.lefts[0] = now;
    else
        container.top = layout.extent.top - now + (areSmallerOrLarger ? now % layout.cell.cy : 0);
    return true;
}

// Also the one that is cut.
static int32_t rowsAbove(const Container& container, const Layout& layout)
{
    // Rounded up: scrolled by 45 with rows of 20, three are above, and the fourth is the first
    // that is seen whole.
    return (layout.extent.top - container.top + layout.cell.cy - 1) / layout.cell.cy;
}

void noteTopRow(Container& container)
{
    const Layout& layout = container.layout;
    const bool isByRows = !container.hasFreeIcons() && !container.isFlowed();
    const auto above = static_cast<size_t>(isByRows ? rowsAbove(container, layout) : 0);
    const bool isHeld =
        container.holdsStart && (isByRows || (container.isFlowed() && container.lefts[0] <= 0));
    // At the very start no row is held unless holdsStart asks for it, so that rows added in front
    // come into sight. The record is kept, not its index, which the next layout gives out anew.
    container.topRow =
        (above || isHeld) && above < layout.items.size() ? layout.items[above]->record : nullptr;
}

// Since the last layout. Who adds a row and sorts again changes nothing for the others.
static bool hasOrderChanged(const Container& container)
{
    // Compares the new order with the indexes of the last layout, so it must run before
    // collectItems overwrites them. Old indexes 0, 1, 2 with new rows in between are still in
    // order; 0, 2, 1 are not.
    int32_t last = -1;
    const RecordTree& records = container.records;
    for (const Node* node = records.after(nullptr); node; node = records.after(node))
        if (isShown(*node) && std::exchange(last, node->index) > node->index)
            return true;
    return false;
}

// What the user reads stays in sight while rows come and go above it.
static void followTopRow(Container& container, const Layout& before)
{
    const Node* const row = container.records.find(container.topRow);
    if (!row || !isShown(*row) || before.cell.cy != container.layout.cell.cy)
        return;
    // With 4 rows, index 9 brings column 2 to the left edge. In a list the top moves by as many
    // rows as came or went: 3 above before and index 5 now means 2 rows further down, with the
    // first row cut as much as it was.
    if (container.isFlowed())
        container.lefts[0] = row->index / container.layout.rows * container.layout.cell.cx;
    else
        container.top -= (row->index - rowsAbove(container, before)) * before.cell.cy;
}

static const Node* cursorInSight(WindowHandle window)
{
    Container& container = containerOf(window);
    const Node* const cursor = container.records.find(container.cursor);
    // Nothing is in sight before the view begins, nor while it has no room for icons yet.
    if (!cursor || container.top == INT32_MAX || container.lefts[0] == INT32_MIN)
        return nullptr;
    const PelRect place = inWindow(window, cellOf(window, *cursor));
    return touches(place, container.layout.areas[0]) ? cursor : nullptr;
}

// What the user works with stays in sight when rows are sorted, and is seen again when no filter
// hides it any more. Whoever never chose a row sees the same part of the list.
static const Node* chosenItem(WindowHandle window, const Node* cursorInSight)
{
    Container& container = containerOf(window);
    const Node* const cursor = container.records.find(container.cursor);
    const bool isChosen =
        cursor && cursor->is(RECORD_SELECTED) && container.records.find(container.anchor);
    // Still tells of the last layout, since the items haven't been collected again when this is
    // asked.
    const bool wasHidden = isChosen && !isShown(*cursor) && container.top != INT32_MAX;
    return isChosen && (cursor == cursorInSight || wasHidden) ? cursor : nullptr;
}

// Lays out only when something was marked by changeLayout or the window has another size;
// otherwise it hands out what is there. The result refers to the container's own layout, so
// pointers to its columns don't outlast the next one.
const Layout& layoutOf(WindowHandle window)
{
    Container& container = containerOf(window);
    const PelSize size = windowSize(window);
    if (container.isLaidOut && container.laidOutFor == size)
        return container.layout;
    // Set before the work begins: whatever is called below and comes back here gets the layout as
    // it stands, instead of starting another.
    container.isLaidOut = true;
    container.laidOutFor = size;
    // These questions are about the last layout, so they have to be answered before it is taken
    // out below and the items get new indexes.
    const Node* const cursor = cursorInSight(window);
    const bool hasNewOrder = std::exchange(container.hasNewOrder, false);
    const Node* const chosen = hasNewOrder ? chosenItem(window, cursor) : nullptr;
    const bool isAnotherList = hasNewOrder && hasOrderChanged(container);
    Layout before = std::exchange(container.layout, {});
    if (std::exchange(container.hasNewTexts, false)) {
        // A column forgets its width, and so has all its cells looked at again, unless its widest
        // row is hidden. That one is kept and measured anew by widestIn.
        std::erase_if(before.columns, [&](const Column& column) {
            const Node* const widest = container.records.find(column.widest.record);
            return !widest || !widest->is(RECORD_HIDDEN);
        });
        for (Node* node = container.records.after(nullptr); node;
             node = container.records.after(node)) {
            node->textWidth = -1;
            node->isMeasured = false;
        }
    }
    const WindowSpace space(window);
    // Each step needs those before it: the strips take the line height, the cells the icon size
    // and the items, the columns the items as well.
    measure(window, space);
    makeStrips(window);
    collectItems(container);
    sizeCells(container, space);
    if (container.isDetails())
        layColumns(container, space, before.columns);
    const PelRect data = container.layout.data;
    if (container.hasFreeIcons() && heightOf(data) && widthOf(data)) {
        // The ceiling is set once and kept when the window changes its height, because the
        // positions of all icons are counted from it.
        if (!container.ceiling) // a view that had no room before begins now
            container.top = container.ceiling = heightOf(data);
        // Leaves out the scroll bar even if there is none yet, so that its coming doesn't cover
        // the last column.
        placeIcons(container, widthOf(data) - lookMetric(SV_CXVSCROLL),
                   hasStyle(window, CNS_AUTOPOSITION));
    }
    makeAreas(window, space);
    const bool hasMoved = followItems(window, before);
    // After sorting, the row that was at the top may be anywhere, and following it would throw the
    // view about. The position stays instead, unless a chosen item is shown below.
    if (!hasMoved && !isAnotherList)
        followTopRow(container, before);
    keepWithinContents(container);
    noteTopRow(container);
    if (hasMoved && cursor)
        showItem(window, *cursor);
    if (chosen)
        showItem(window, *chosen);
    return container.layout;
}

void readAnew(WindowHandle window)
{
    // Kept cell widths stay, as their hashes tell which texts are different. measureAnew drops
    // them as well, for when the same text has another size.
    containerOf(window).hasNewTexts = true;
    changeLayout(window);
}

void measureAnew(WindowHandle window)
{
    const RecordTree& records = containerOf(window).records;
    for (Node* node = records.after(nullptr); node; node = records.after(node)) {
        node->label = {};
        node->cells.clear();
    }
    readAnew(window);
}

void changeLayout(WindowHandle window)
{
    // Only marks it. The work waits for the next layoutOf, so many changes in a row cost one
    // layout. The whole window is painted again, with its children.
    containerOf(window).isLaidOut = false;
    WinInvalidateRect(window, nullptr, true);
}

}
