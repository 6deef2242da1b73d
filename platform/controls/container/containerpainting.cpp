// How containers look.
#include "platform/controls/container/containerparts.h"
#include "platform/graphics/graphics.h"
#include "platform/graphics/pictures/pointer.h"
#include "platform/graphics/pictures/systempictures.h"
#include <algorithm>

namespace container {

namespace {

// The colors are read once when a painting begins and handed by reference to all that draws, so
// one pass keeps one look even if an owner changes colors or moves the focus in between. The order
// counts: ground comes first, ink and mark are chosen against it, and line falls back to a mixture
// of both.
struct Colors
{
    int32_t ground, ink, accent, accentInk;
    int32_t mark; // where something is dropped, and of the mouse's selection
    int32_t line; // between columns, and below what is above the records
    bool isFocused;

    explicit Colors(WindowHandle window)
        : ground(fadedGround(window, windowColor(window, PP_BACKGROUND, SYSCLR_FIELD_BACKGROUND))),
          isFocused(WinQueryFocus(WINDOW_DESKTOP) == window)
    {
        ink = textColor(window, SYSCLR_WINDOW_TEXT, ground);
        mark = accentOf(window, ground);
        uint32_t border;
        // The query answers the length of what it found, so zero means that no border color is
        // set. Only the branch with a length reads border, which nothing else fills.
        line = WinQueryPresParam(window, PP_BORDER, 0, nullptr, sizeof border, &border, 0)
                   ? static_cast<int32_t>(border)
                   : mixColors(ground, ink, 15);
        accent = windowColor(window, PP_HILITE_BACKGROUND, SYSCLR_HILITE_BACKGROUND);
        accentInk = windowColor(window, PP_HILITE_FOREGROUND, SYSCLR_HILITE_TEXT);
        // Without the focus a selected item keeps the normal ink on a quieter plate, so
        // textColor() gives the same for selected and unselected items then.
        if (!isFocused) {
            accent = quietAccent(ground, accent);
            accentInk = ink;
        }
    }
    int32_t inUse() const { return mixColors(ground, ink, 12); }
};

// Asks the owner synchronously and answers whether it drew the part. The owner's code may end the
// window, the record or the field meanwhile, so callers have to look them up again before they use
// them, also when the answer is false.
bool drawByOwner(WindowHandle window, SpaceHandle space, const PelRect& place, int32_t item,
                 OwnedPart part, uint32_t attributes)
{
    // Old and new state are the same, so the owner sees no change of emphasis to treat apart and
    // draws the part as a whole. The record and part lie on the stack: their addresses are good
    // only until WinSendMsg returns.
    const OwnerItem record{.window = window,
                           .space = space,
                           .state = attributes,
                           .attribute = attributes,
                           .oldState = attributes,
                           .oldAttribute = attributes,
                           .rectangle = place,
                           .item = item,
                           .handle = reinterpret_cast<MessageWord>(&part)};
    const bool isDrawn =
        WinSendMsg(WinQueryWindow(window, QW_OWNER), WM_DRAWITEM,
                   WinQueryWindowUShort(window, QWS_ID), reinterpret_cast<MessageWord>(&record));
    // Needed also after a refusal, since the owner may have changed the table before it declined.
    // All colors here are RGB values and would come out wrong with an indexed table.
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr); // it may have another one
    return isDrawn;
}

// By handlers of the container or by its owner.
bool isGroundPainted(WindowHandle window, WindowHandle part, uint32_t id, SpaceHandle space,
                     const PelRect& place)
{
    if (!containerOf(window).has(VIEW_OWNERBACKGROUND))
        return false;
    // The message goes to the container even when a strip is painted; the part tells which window
    // the space belongs to.
    const GroundPaint record{part, space, place, id};
    const bool isPainted =
        WinSendMsg(window, CM_PAINTBACKGROUND, reinterpret_cast<MessageWord>(&record), 0);
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    return isPainted;
}

// Inside this unnamed namespace the name hides the Label of the shared header; behind its end the
// bare name would be ambiguous. The text is a copy, because the label is drawn after owners have
// had a chance to free or change the record's string.
struct Label
{
    PelRect place;
    std::string text;
    int32_t color;
    uint32_t flags;

    void draw(SpaceHandle space) const { drawLabel(space, place, text.c_str(), color, flags); }
};

// Only the height is aligned by place: the line is as wide as the cell, so no spare width is left
// to shift. In a cell of 100 by 40 with lines of 16 the size is 100 by 16, and left, center or
// right is up to the text flags. Right wins when both bits are set.
Label alignedLabel(WindowHandle window, const PelRect& cell, std::string text, int32_t color,
                   uint32_t attributes)
{
    const PelSize line{widthOf(cell), layoutOf(window).lineHeight};
    return {aligned(cell, line, attributes), std::move(text), color,
            attributes & FIELD_RIGHT    ? TEXT_RIGHT
            : attributes & FIELD_CENTER ? TEXT_CENTER
                                        : 0u};
}

// One record, in the window's coordinates. Anything that the owner does may end it. Its texts are
// left to be drawn when all grounds are there, since letters may reach into the rows beside theirs.
class ItemPainter
{
public:
    // The record must be in the container, since the result of find is used without a check;
    // drawHalf looks it up just before. The attributes are copied, so all parts of an item show
    // the same state whatever the owner changes between them.
    ItemPainter(WindowHandle window, SpaceHandle space, const Colors& colors, RecordCore* record,
                std::vector<Label>& labels)
        : window(window), space(space), colors(colors), record(record), labels(labels),
          attributes(containerOf(window).records.find(record)->attributes)
    {}

    void drawWithPlaces();
    void drawRow(bool isRight);

private:
    bool isAlive() const
    {
        // The window comes first, because its records can be searched only while it exists.
        return WinIsWindow(0, window) && containerOf(window).records.find(record);
    }
    // False means either that owners don't draw here or that the owner declined. In the second
    // case its code has run, which is why callers ask isAlive() before they draw the part
    // themselves.
    bool ownerDraws(const PelRect& place, int32_t item) const
    {
        return containerOf(window).has(VIEW_OWNERDRAW) &&
               drawByOwner(window, space, place, item, {record, nullptr}, attributes);
    }
    bool isSelected() const { return attributes & RECORD_SELECTED; }
    // Where the keyboard is. An item that is the only one selected tells that by itself.
    bool showsCursor() const
    {
        // With one selected item that also has the cursor there is no frame; with three selected,
        // the one with the cursor gets it. An unselected item with the cursor shows it whenever
        // the window has the focus.
        return attributes & RECORD_CURSORED && colors.isFocused &&
               (!isSelected() || containerOf(window).records.selectedCount() > 1);
    }
    int32_t textColor() const { return isSelected() ? colors.accentInk : colors.ink; }
    void drawSelection(const PelRect& place, int32_t radius) const;
    void drawMarks(const PelRect& place, int32_t radius) const;
    void drawSource(const PelRect& place, int32_t radius) const;
    void addText(const PelRect& place) const;
    void drawTreeLines(const Node& node, const ItemPlaces& places) const;
    void drawExpander(const PelRect& place) const;
    void drawCell(const PelRect& place, FieldInfo& field, bool isRight) const;

    const WindowHandle window;
    const SpaceHandle space;
    const Colors& colors;
    RecordCore* const record;
    std::vector<Label>& labels;
    const uint32_t attributes;
};

void ItemPainter::drawSelection(const PelRect& place, int32_t radius) const
{
    if (isSelected())
        drawPlate(space, place, radius, colors.accent);
}

// Frames, which lie over what the owner draws.
void ItemPainter::drawMarks(const PelRect& place, int32_t radius) const
{
    // On a selected item the frame moves inward, so that a rim of the accent stays visible around
    // it, and its color is mixed against the accent instead of the ground.
    if (showsCursor())
        drawPlate(space, inset(place, isSelected() ? scaled(1) : 0), radius, NO_COLOR,
                  isSelected() ? mixColors(colors.accent, colors.accentInk, 60)
                               : mixColors(colors.ground, colors.ink, 40));
    // Comes after the cursor's frame and has the same place, so an item that is both shows the
    // target.
    if (attributes & RECORD_TARGET)
        drawPlate(space, inset(place, isSelected() ? scaled(1) : 0), radius, NO_COLOR,
                  isSelected() ? colors.accentInk : colors.mark);
}

// While it is dragged or has its menu open.
void ItemPainter::drawSource(const PelRect& place, int32_t radius) const
{
    if (attributes & RECORD_SOURCE)
        drawPlate(space, place, radius, NO_COLOR, mixColors(colors.ground, colors.ink, 70));
}

void ItemPainter::drawExpander(const PelRect& place) const
{
    const ContainerInfo& info = containerOf(window).info;
    const bool isOpen = attributes & RECORD_EXPANDED;
    const auto icon = static_cast<PointerHandle>(isOpen ? info.collapseIcon : info.expandIcon);
    // The glyph of the system stands in when drawIcon answers that the program's icon wasn't
    // drawn.
    if (!drawIcon(space, place, icon))
        drawGlyph(space, place, isOpen ? SYSBITMAP_DOWN : SYSBITMAP_RIGHT,
                  mixColors(colors.ground, colors.ink, 70));
}

// From each level to the siblings that follow there, and to the item itself.
void ItemPainter::drawTreeLines(const Node& node, const ItemPlaces& places) const
{
    const Container& container = containerOf(window);
    // The default of -1, and zero as well, mean a thin line that follows the screen's scale.
    const int32_t width = container.info.treeLine > 0 ? container.info.treeLine : scaled(1);
    const PelRect row = inWindow(window, places.whole),
                  expander = inWindow(window, places.expander);
    const int32_t middle = (row.bottom + row.top) / 2;
    const bool hasExpander = places.expander.left < places.expander.right;
    const auto line = [&](const PelRect& place) { WinFillRect(space, &place, colors.line); };
    // Climbs from the item to level 1; level 0 has no lines. Take a row from 100 to 120 with its
    // middle at 110. Without an expander the item's own line runs from 110 up to 120, and from 100
    // to 110 if a sibling follows. With an expander from 106 to 114 the pieces are 114 to 120 and
    // 100 to 106. An ancestor's line fills the whole height, or is absent when no sibling follows
    // it.
    for (const Node* each = &node; levelOf(*each) > 0; each = each->parent) {
        const int32_t x = row.left + indentOfLevel(container, levelOf(*each)) + scaled(8);
        // Siblings that a filter hides don't count, or the line would lead down to nothing.
        const Node* const follower = unhiddenFrom(each->next);
        if (each == &node)
            line({x, hasExpander ? expander.top : middle, x + width, row.top});
        // The short branch to the item. An expander sits in its place otherwise.
        if (each == &node && !hasExpander)
            line({x, middle, x + scaled(8), middle + width});
        if (follower)
            line({x, row.bottom, x + width,
                  each != &node ? row.top
                  : hasExpander ? expander.bottom
                                : middle});
    }
}

void ItemPainter::addText(const PelRect& place) const
{
    const char* const text = labelOf(*record);
    // Only free icons break their text into lines; elsewhere it is one line that begins a little
    // inside its box.
    if (!containerOf(window).hasFreeIcons()) {
        labels.push_back(
            {{place.left + scaled(4), place.bottom, place.right, place.top}, text, textColor(), 0});
        return;
    }
    const Layout& layout = layoutOf(window);
    const IconText lines(space, text, roomForIconText(layout));
    // The bottom is filled in by the loop, which goes downward. With a top of 60, a scale of 1 and
    // lines of 14, the first lies from 45 to 59 and the second from 31 to 45.
    PelRect line{place.left + scaled(4), 0, place.right - scaled(4), place.top - scaled(1)};
    for (int32_t index = 0; index < lines.count(); ++index) {
        line.bottom = line.top - layout.lineHeight;
        labels.push_back({line, lines.lines[index], textColor(), TEXT_CENTER});
        line.top = line.bottom;
    }
}

// Large ones are drawn as small as the cell. Without a size they have their own, which grows with
// the scale of the screen as the room for them does.
void drawAlignedIcon(SpaceHandle space, const PelRect& cell, MessageWord icon, uint32_t attributes,
                     PelSize wanted = {}, int32_t ground = NO_COLOR)
{
    const auto pointer = static_cast<PointerHandle>(icon);
    PelSize own;
    // No icon, or a handle whose size can't be read, leaves the cell as it is, without the plate
    // too.
    if (!icon || !queryPointerSize(pointer, own))
        return;
    // The width alone decides: a wanted size with a width of zero is replaced as a whole, whatever
    // its height.
    if (!wanted.cx)
        wanted = {scaled(own.cx), scaled(own.cy)};
    // A wanted 40 by 40 in a cell of 100 by 20 leaves a room of 40 by 20, into which largestIn
    // then fits the icon's own size.
    const PelSize room{std::min(wanted.cx, widthOf(cell)), std::min(wanted.cy, heightOf(cell))};
    const PelRect place = aligned(cell, largestIn(room, own), attributes);
    // The plate reaches beyond the icon on each side and has to come first, or it would cover it.
    if (ground != NO_COLOR)
        drawPlate(space, inset(place, -scaled(2)), scaled(3), ground);
    drawIcon(space, place, pointer, IconSize::largest);
}

// Draws an item of the views without columns from back to front: tree lines, selection, icon,
// expander, text, frames. The node is used only before the owner is first asked; after that the
// copied places serve, since the node may be gone.
void ItemPainter::drawWithPlaces()
{
    const Node& node = *containerOf(window).records.find(record);
    const ItemPlaces places = placesOf(window, space, node);
    const auto there = [this](const PelRect& place) { return inWindow(window, place); };
    const bool isFree = containerOf(window).hasFreeIcons();
    const bool isPlain = isFree || containerOf(window).isTree();
    const PelRect text = there(places.text);
    // Free icons and trees mark just the text, other views the whole item. Where rows are whole
    // the mark goes on to the right edge of the area, unless the item is wider still.
    PelRect marked = isPlain ? text : there(places.whole);
    if (!isPlain && hasWholeRows(window))
        marked.right = std::max(marked.right, layoutOf(window).areas[0].right);
    if (containerOf(window).isTree() && containerOf(window).has(VIEW_TREELINE))
        drawTreeLines(node, places);
    const int32_t radius = isPlain ? scaled(3) : 0, margin = scaled(2);
    drawSelection(marked, radius);
    if (places.icon.left < places.icon.right) {
        const PelRect icon = there(places.icon);
        if (attributes & RECORD_INUSE)
            drawPlate(space, inset(icon, -margin), scaled(3), colors.inUse());
        // Two nested frames make a thick one: at a scale of 1 they lie 2 and 1 pels outside the
        // icon.
        if (isSelected() && isFree)
            for (const int32_t distance : {margin, margin - scaled(1)})
                drawPlate(space, inset(icon, -distance), radius, NO_COLOR, colors.accent);
        if (!ownerDraws(icon, ITEM_ICON) && isAlive())
            drawAlignedIcon(space, icon, record->icon, FIELD_CENTER | FIELD_VCENTER,
                            containerOf(window).iconSize());
        // Asked again, because the owner may have drawn the icon and ended the record in the same
        // call.
        if (!isAlive())
            return;
    }
    // An empty rectangle means that the item has no expander, so the owner isn't asked for one.
    if (places.expander.left < places.expander.right) {
        const PelRect expander = there(places.expander);
        if (!ownerDraws(expander, ITEM_EXPANDER) && isAlive())
            drawExpander(expander);
        if (!isAlive())
            return;
    }
    if (!ownerDraws(text, ITEM_TEXT) && isAlive())
        addText(text);
    drawMarks(marked, radius);
    // For a free icon the mark covers only the text, so the frame of a source is put around icon
    // and text together.
    drawSource(isFree ? inset(there(places.whole), -margin) : marked, radius);
}

void ItemPainter::drawCell(const PelRect& place, FieldInfo& field, bool isRight) const
{
    // A single column can be left to the owner by its own flag, even if the container as a whole
    // is not.
    const bool isOwned = field.data & FIELD_OWNER || containerOf(window).has(VIEW_OWNERDRAW);
    if (isOwned && drawByOwner(window, space, place, isRight ? CID_RIGHTDETAILS : CID_LEFTDETAILS,
                               {record, &field}, attributes))
        return;
    // The field is compared by address only, so this holds also when the owner has removed and
    // freed it. Nothing may be read from record or field before this line once the owner has been
    // asked.
    if (!isAlive() || !hasField(containerOf(window), &field))
        return;
    // Only the column that shows the record's own icon gets the plate for use; other icon columns
    // stay plain.
    const bool isOwnIcon = field.offset == offsetof(RecordCore, icon);
    // The offset leads from the start of the record to the value, which for an icon is a handle as
    // wide as a MessageWord. A program's offset has to point at such a member.
    if (field.data & FIELD_ICON)
        drawAlignedIcon(space, place,
                        *reinterpret_cast<const MessageWord*>(
                            reinterpret_cast<const char*>(record) + field.offset),
                        field.data, containerOf(window).iconSize(),
                        isOwnIcon && attributes & RECORD_INUSE ? colors.inUse() : NO_COLOR);
    else
        labels.push_back(
            alignedLabel(window, place, cellText(*record, field), textColor(), field.data));
}

void ItemPainter::drawRow(bool isRight)
{
    const Layout& layout = layoutOf(window);
    const Node& node = *containerOf(window).records.find(record);
    const PelRect area = layout.areas[isRight];
    // Rows go down from the workspace's zero: with rows of 20, index 3 has its top at -60 there.
    // Only the top of the converted rectangle is used, so its other sides may be zero.
    const int32_t top = inWindow(window, {0, 0, 0, -node.index * layout.cell.cy}).top;
    const PelRect row{area.left, top - layout.cell.cy, area.right, top};
    drawSelection(row, 0);
    // A copy, because an owner that draws a cell may change the columns and with them the layout's
    // vector during the loop.
    const std::vector<Column> columns = layout.columns;
    for (const Column& column : columns) {
        // The copied entry may name a field that is gone by now, so it is looked up before it is
        // followed.
        if (column.isRight != isRight || !hasField(containerOf(window), column.field))
            continue;
        PelRect cell =
            inWindow(window, {column.content, 0, column.content + column.width(), 0}, isRight);
        // The conversion served the horizontal edges only; the height is that of the row.
        cell.bottom = row.bottom;
        cell.top = row.top;
        // Columns scrolled out of sight cost neither a message to the owner nor a label. One that
        // merely touches the edge of the area counts as out of sight.
        if (cell.right > area.left && cell.left < area.right)
            drawCell(cell, *column.field, isRight);
        if (!isAlive())
            return;
    }
    drawMarks(row, 0);
    drawSource(row, 0);
}

void drawHalf(WindowHandle window, SpaceHandle space, const Colors& colors, const PelRect& update,
              bool isRight)
{
    const PelRect area = layoutOf(window).areas[isRight];
    // The update is widened by a line, since letters of a row beside it may reach into it and must
    // be drawn again. redrawItem() widens by the same amount.
    const PelRect wanted = intersect(area, withReach(update, layoutOf(window).lineHeight));
    if (isEmpty(wanted))
        return;
    // Records are kept instead of nodes, because owners may remove items while others are drawn.
    // Each address is looked up again before use, and one that is no longer found is skipped.
    std::vector<RecordCore*> records;
    for (const Node* node : itemsIn(window, inWorkspace(window, wanted, isRight)))
        records.push_back(node->record);

    const Clip clip(space, area);
    // In the details view each half has an id of its own, by which a handler can tell them apart;
    // otherwise it is the window's id.
    const uint32_t part = !containerOf(window).isDetails() ? WinQueryWindowUShort(window, QWS_ID)
                          : isRight                        ? uint16_t{CID_RIGHTDETAILS}
                                                           : uint16_t{CID_LEFTDETAILS};
    isGroundPainted(window, window, part, space, area);
    std::vector<Label> labels;
    for (RecordCore* record : records) {
        if (!WinIsWindow(0, window))
            return;
        const Node* const node = containerOf(window).records.find(record);
        layoutOf(window); // the owner may have changed it
        // Drawing an earlier item may have removed this one, closed its branch or had it filtered
        // out.
        if (!node || !isShown(*node))
            continue;
        // The boxes that owners draw reach a pel into the row above.
        const PelRect row = containerOf(window).hasFreeIcons()
                                ? area
                                : inWindow(window, cellOf(window, *node), isRight);
        // Keeps what an owner draws within its own row. Free icons have no rows and get the whole
        // area.
        const Clip rowClip(space, {area.left, row.bottom, area.right, row.top});
        ItemPainter item(window, space, colors, record, labels);
        containerOf(window).isDetails() ? item.drawRow(isRight) : item.drawWithPlaces();
    }
    // The loop looks before each item, so the end of the window during the last one is noticed
    // only here.
    if (!WinIsWindow(0, window))
        return;
    // The clips of the rows are gone by now, so letters may reach into neighboring rows; the area
    // still bounds them.
    for (const Label& label : labels)
        label.draw(space);
    // After the rows, so that the lines also run across selected ones. The line is the last pel of
    // its column: one that ends at 120 in the window has it from 119 to 120.
    for (const Column& column : layoutOf(window).columns)
        if (column.isRight == isRight && column.field->data & FIELD_SEPARATOR) {
            const int32_t x = inWindow(window, {0, 0, column.right, 0}, isRight).right;
            const PelRect line{x - 1, area.bottom, x, area.top};
            WinFillRect(space, &line, colors.line);
        }
}

void drawSplitBar(WindowHandle window, SpaceHandle space, const Colors& colors)
{
    const Layout& layout = layoutOf(window);
    // Reaches up to the top of the headings, so that the bar parts these as well as the data.
    const PelRect bar{layout.areas[0].right, layout.data.bottom, layout.areas[1].left,
                      layout.headings.top};
    if (containerOf(window).isSplit())
        WinFillRect(space, &bar, mixColors(colors.ground, colors.ink, 30));
}

// Where a drop would put something. The ground around the line parts it from a selected row.
void drawDropLine(WindowHandle window, SpaceHandle space, const Colors& colors)
{
    const Container& container = containerOf(window);
    const Layout& layout = layoutOf(window);
    // Null for CONTAINER_FIRST, which is no record. The empty rectangle below then stands for the
    // workspace's zero, and the line appears above the first item.
    const Node* const before =
        containerOf(window).records.find(reinterpret_cast<const void*>(container.dropAfter));
    if (!container.dropAfter)
        return;
    const PelRect cell = inWindow(window, before ? cellOf(window, *before) : PelRect{});
    // In flowed columns the line is as wide as one item, since another column may stand beside it.
    // Elsewhere it crosses both halves.
    const int32_t right =
        container.isFlowed() ? cell.right : std::max(layout.areas[0].right, layout.areas[1].right);
    // Both straddle the lower edge of the item. With an edge at 100 and a scale of 1 the ground
    // goes from 98 to 102 and the line from 99 to 101, which leaves a pel of ground on either
    // side.
    const PelRect around{cell.left, cell.bottom - scaled(2), right, cell.bottom + scaled(2)};
    const PelRect line{cell.left, cell.bottom - scaled(1), right, cell.bottom + scaled(1)};
    WinFillRect(space, &around, colors.ground);
    WinFillRect(space, &line, colors.mark);
}

void drawBand(WindowHandle window, SpaceHandle space, const Colors& colors)
{
    const Container& container = containerOf(window);
    const bool showsRows = hasWholeRows(window); // which tell by themselves what it has caught
    // While pressedAt is set the pointer hasn't gone far enough to make a band, so there is none
    // to show yet.
    if (container.gesture != Gesture::band || container.pressedAt || showsRows)
        return;
    const Clip clip(space, layoutOf(window).areas[0]);
    drawPlate(space, inWindow(window, bandOf(container)), 0, NO_COLOR, colors.mark);
}

void showBars(WindowHandle window)
{
    const Container& container = containerOf(window);
    const Layout& layout = layoutOf(window);
    const PelRect data = layout.data;
    const auto& areas = layout.areas;
    // The vertical bar takes what the areas leave at the right of the data. If they reach its edge
    // there is no room, and the bar is hidden.
    const int32_t right = std::max(areas[0].right, areas[1].right);
    putScrollBar(container.vertical, {right, areas[0].bottom, data.right, data.top},
                 right < data.right);
    verticalScrolling(window).show(container.vertical);
    for (const int32_t half : {0, 1}) {
        const WindowHandle bar = container.horizontal[half];
        const PelRect& area = areas[half];
        // Each bar lies below its half, between the bottom of the data and that of the area: 0 and
        // 16 give a bar 16 high. An empty half gets none, even if the other needs one.
        putScrollBar(bar, {area.left, data.bottom, area.right, area.bottom},
                     data.bottom < area.bottom && area.left < area.right);
        sidewaysScrolling(window, half).show(bar);
    }
}

void paintTitle(WindowHandle window, SpaceHandle space, const PelRect& place, const Colors& colors)
{
    const Container& container = containerOf(window);
    // An owner that draws the title draws all of it: the separator below is left out then, too.
    if (container.has(VIEW_OWNERDRAW) && drawByOwner(window, space, place, ITEM_TITLE, {}, 0))
        return;
    if (!WinIsWindow(0, window))
        return;
    alignedLabel(window, {place.left + scaled(6), place.bottom, place.right - scaled(6), place.top},
                 container.info.title ? container.info.title : "", colors.ink,
                 container.titleAlignment())
        .draw(space);
    const PelRect line{place.left, place.bottom, place.right, place.bottom + scaled(1)};
    if (container.has(VIEW_TITLESEPARATOR))
        WinFillRect(space, &line, colors.line);
}

void paintHeadings(WindowHandle window, SpaceHandle space, const PelRect& place,
                   const Colors& colors, bool isRight)
{
    // Turns the workspace's horizontal positions into those of the strip: content at 130 with the
    // half scrolled by 100 begins at 30.
    const int32_t shift = containerOf(window).lefts[isRight];
    const std::vector<Column> columns = layoutOf(window).columns;
    for (const Column& column : columns) {
        if (column.isRight != isRight || !hasField(containerOf(window), column.field))
            continue;
        FieldInfo& field = *column.field;
        const PelRect cell{column.content - shift, place.bottom,
                           column.content + column.width() - shift, place.top};
        const bool isOwned = containerOf(window).has(VIEW_OWNERDRAW);
        const int32_t part = isRight ? CID_RIGHTHEADINGS : CID_LEFTHEADINGS;
        // A heading that the owner has drawn gets no separators from here either.
        if (isOwned && drawByOwner(window, space, cell, part, {nullptr, &field}, 0))
            continue;
        if (!WinIsWindow(0, window) || !hasField(containerOf(window), &field))
            return;
        // The title of a field is a handle or a string, and this bit of the heading tells which.
        // It must not be read as the other.
        if (field.heading & FIELD_ICON)
            drawAlignedIcon(space, cell, field.title, field.heading);
        else if (field.title)
            alignedLabel(window, cell, reinterpret_cast<const char*>(field.title),
                         mixColors(colors.ink, colors.ground, 25), field.heading)
                .draw(space);
        const int32_t x = column.right - shift;
        const PelRect separator{x - 1, place.bottom + scaled(4), x, place.top - scaled(4)};
        if (field.data & FIELD_SEPARATOR)
            WinFillRect(space, &separator, colors.line);
        // Starts at the column's left edge and not at its content, so the lines of neighboring
        // columns meet without a gap.
        const PelRect below{column.left - shift, place.bottom, x, place.bottom + scaled(1)};
        if (field.data & FIELD_HORZSEPARATOR)
            WinFillRect(space, &below, colors.line);
    }
}

}

// Paints the title or a row of headings, which are child windows; colors, layout and flags come
// from the container, their parent. Handlers are offered the ground first, and it is filled here
// only if none takes it.
void paintStrip(WindowHandle strip)
{
    const WindowHandle window = WinQueryWindow(strip, QW_PARENT);
    const Painting painting(strip);
    const Colors colors(window);
    const PelRect place = placeOf(strip);
    if (!isGroundPainted(window, strip, WinQueryWindowUShort(strip, QWS_ID), painting, place))
        WinFillRect(painting, &place, colors.ground);
    if (!WinIsWindow(0, window))
        return;
    // What is not the title is a row of headings, and all but the right one count as the left.
    if (strip == containerOf(window).title)
        paintTitle(window, painting, place, colors);
    else
        paintHeadings(window, painting, place, colors, strip == containerOf(window).headings[1]);
}

// What titles and scroll bars leave.
static PelRect placeOfObjects(WindowHandle window)
{
    // Bottom and top are taken from the left half; the right edge is that of whichever half
    // reaches further.
    const auto& [left, right] = layoutOf(window).areas;
    return {left.left, left.bottom, std::max(left.right, right.right), left.top};
}

// Everything that can move things comes first: the layout, the edit field, the bars and the
// strips. Then the frame and both halves are drawn, and at last what lies over the items: split
// bar, drop line, band and the frame of a dragged container.
void paint(WindowHandle window)
{
    if (!containerOf(window).isLaidOut)
        changeLayout(window); // all of it, whatever asked for this
    followEditedText(window);
    // Following the text may end the edit, and the window may be gone afterwards.
    if (!WinIsWindow(0, window))
        return;
    layoutOf(window);
    showBars(window);
    placeStrips(window);
    const Painting painting(window);
    const Colors colors(window);
    drawFrame(window, painting, colors.ground);
    // Asked before each half, since an owner that draws in the left one may end the window.
    for (const bool isRight : {false, true})
        if (WinIsWindow(0, window))
            drawHalf(window, painting, colors, painting.area, isRight);
    if (!WinIsWindow(0, window))
        return;
    drawSplitBar(window, painting, colors);
    drawDropLine(window, painting, colors);
    drawBand(window, painting, colors);
    if (containerOf(window).isSource)
        drawPlate(painting, inset(placeOfObjects(window), scaled(1)), scaled(3), NO_COLOR,
                  mixColors(colors.ground, colors.ink, 40));
}

void redrawItem(WindowHandle window, const Node& node)
{
    const Container& container = containerOf(window);
    // Without a valid layout there is no place to tell, and paint() makes a new layout before it
    // draws.
    if (!container.isLaidOut || !isShown(node))
        return;
    // In lists, trees and tables the mark of an item may go far beyond its cell, and a table shows
    // it in both halves. So the whole width of the window is redrawn, and only the height comes
    // from the cell.
    const bool isWide = !container.hasFreeIcons() && !container.isFlowed();
    PelRect place = inWindow(window, cellOf(window, node));
    if (isWide) {
        place.left = 0;
        place.right = windowSize(window).cx;
    }
    place = withReach(place, container.layout.lineHeight);
    // Items scrolled out of sight cause no painting. The last argument leaves child windows such
    // as strips and scroll bars out of it.
    if (touches(place, container.layout.data))
        WinInvalidateRect(window, &place, false);
}

}
