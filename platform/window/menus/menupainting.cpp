// What a menu shows.
#include "platform/graphics/bitmaps.h"
#include "platform/graphics/fonts.h"
#include "platform/graphics/pels/area.h"
#include "platform/window/drawing.h"
#include "platform/window/menus/menulook.h"
#include <optional>

namespace {

// Paints a menu from its ground up to its edge and lets owners draw their items in between.
// paintMenu builds a MenuPainter with the colours and margins of the moment, paints the ground and
// then the items that touch the invalid area. For items that an owner draws, askOwner sends the
// request and the painter adds what the owner left undone. showHighlight takes the same way to the
// owner when a highlight changes, and otherwise has the item repainted. As an owner may change or
// destroy the menu during a message, the menu is looked up again after such calls.
struct Colors
{
    int32_t text, ground, highText, highGround, faded, fadedGround;

    explicit Colors(WindowHandle menu)
        : text(windowColor(menu, PP_MENU_FOREGROUND, SYSCLR_MENU_TEXT)),
          ground(windowColor(menu, PP_MENU_BACKGROUND, SYSCLR_MENU)),
          highText(windowColor(menu, PP_MENU_HILITE_FOREGROUND, SYSCLR_MENU_HILITE)),
          highGround(windowColor(menu, PP_MENU_HILITE_BACKGROUND, SYSCLR_MENU_HILITE_BACKGROUND)),
          faded(windowColor(menu, PP_MENU_DISABLED_FOREGROUND, SYSCLR_MENU_DISABLED)),
          fadedGround(ground)
    {
        int32_t own;
        // Without a colour set for the window, this ground stays equal to the menu's, which
        // paintItem takes as a sign to fill nothing.
        if (WinQueryPresParam(menu, PP_MENU_DISABLED_BACKGROUND, 0, nullptr, sizeof own, &own, 0))
            fadedGround = own;
    }
};

// The menu must exist when the painter is built, because its margins are read from the items. They
// and the colours then stay fixed for the whole painting, even if an owner changes the menu in
// between. The space is borrowed and must outlive the painter.
class MenuPainter
{
public:
    MenuPainter(WindowHandle window, SpaceHandle space)
        : window(window), space(space), bar(isBar(window)), margins(*Menu::of(window)),
          colors(window)
    {}

    void paintGround(const Menu& menu, PelSize size) const;
    void paintItem(const Menu::Item& item, bool isHot) const;
    void paintEdge(PelSize size) const;

private:
    PelRect plateOf(const Menu::Item& item) const;
    void paintSeparator(const Menu::Item& item) const;
    void paintBreak(const Menu::Item& item, PelSize size) const;
    void paintContent(const Menu::Item& item, int32_t color) const;
    void paintBitmap(PelRect place, BitmapHandle bitmap) const;
    void paintMarks(const Menu::Item& item, int32_t color) const;
    void paintOutline(const PelRect& plate) const;

    const WindowHandle window;
    const SpaceHandle space;
    const bool bar;
    const ContentMargins margins;
    const Colors colors;
};

// The lines between rows and columns are part of the ground, so the items are painted over them.
void MenuPainter::paintGround(const Menu& menu, PelSize size) const
{
    const PelRect all{0, 0, size.cx, size.cy};
    WinFillRect(space, &all, colors.ground);
    for (const Menu::Item& item : menu.items)
        if (item.has(MIS_BREAKSEPARATOR))
            paintBreak(item, size);
}

void MenuPainter::paintEdge(PelSize size) const
{
    const PelRect all{0, 0, size.cx, size.cy};
    // Only menus outside of a bar have a frame. It has no ground, or it would cover the items that
    // are painted before it.
    if (!bar)
        drawPlate(space, all, 0, NO_COLOR, WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_FRAME, 0));
}

// Where the highlight lies.
PelRect MenuPainter::plateOf(const Menu::Item& item) const
{
    // In a bar the highlight fills the item's whole place. In other menus, at 100 percent, a place
    // from 1 to 121 gets a highlight from 5 to 117.
    const int32_t margin = bar ? 0 : scaled(MenuLook::margin);
    return {item.place.left + margin, item.place.bottom, item.place.right - margin, item.place.top};
}

void MenuPainter::paintSeparator(const Menu::Item& item) const
{
    const PelRect plate = plateOf(item);
    const int32_t middle = (plate.bottom + plate.top) / 2, line = scaled(MenuLook::line);
    const PelRect where{plate.left, middle, plate.right, middle + line};
    WinFillRect(space, &where, mixColors(colors.ground, colors.text, 18));
}

void MenuPainter::paintBitmap(PelRect place, BitmapHandle bitmap) const
{
    BitmapHeaderShort header{.length = sizeof header};
    GpiQueryBitmapParameters(bitmap, &header);
    // The picture keeps its own width from the left margin on, whatever the width of the column.
    place.right = place.left + header.width;
    drawPicture(space, place, bitmap);
}

// Between two columns or rows.
void MenuPainter::paintBreak(const Menu::Item& item, PelSize size) const
{
    const int32_t margin = scaled(MenuLook::line) + scaled(MenuLook::margin);
    const int32_t line = scaled(MenuLook::line);
    // In a bar the line runs across the window at the top of the item that begins the row;
    // otherwise it runs down the left side of the item that begins the column.
    const PelRect where =
        bar ? PelRect{margin, item.place.top, size.cx - margin, item.place.top + line}
            : PelRect{item.place.left, margin, item.place.left + line, size.cy - margin};
    WinFillRect(space, &where, mixColors(colors.ground, colors.text, 18));
}

void MenuPainter::paintContent(const Menu::Item& item, int32_t color) const
{
    PelRect place = item.place;
    // These margins must match those of the layout, or texts would be cut off or leave their
    // columns.
    place.left += bar ? scaled(MenuLook::barPadding) : margins.left;
    place.right -= bar ? scaled(MenuLook::barPadding) : margins.right;
    if (item.has(MIS_BITMAP))
        return paintBitmap(place, static_cast<BitmapHandle>(item.handle));
    const MenuText text(item.text);
    if (!bar && !text.key.empty()) {
        drawLabel(space, place, text.key.c_str(), mixColors(color, colors.ground, 25), TEXT_RIGHT);
        // The key has been drawn at the right, and the label gets what is left. In an item from 0
        // to 204 at 100 percent, a key of 40 lies from 138 to 178, and the label has 30 to 110.
        place.right -= labelSize(space, text.key.c_str()).cx + scaled(MenuLook::keyGap);
    }
    drawLabel(space, place, text.label.c_str(), color, TEXT_MNEMONIC);
}

void MenuPainter::paintMarks(const Menu::Item& item, int32_t color) const
{
    if (bar)
        return;
    PelRect place = item.place;
    // The mark takes the column that ContentMargins keeps free at the left, even in a menu of
    // pictures, as soon as one item is checked.
    if (item.is(MIA_CHECKED)) {
        place.right = place.left + scaled(MenuLook::markColumn);
        drawGlyph(space, place, SYSBITMAP_MENU_CHECK, color);
        place = item.place;
    }
    const WindowHandle submenu = submenuOf(item);
    if (!submenu)
        return;
    // The same width as in isOnArrow, so that the pointer opens a conditional submenu exactly
    // where the arrow is shown.
    place.left = place.right - scaled(MenuLook::arrowColumn);
    drawGlyph(space, place, SYSBITMAP_MENU_CASCADE, color);
    if (windowStyle(submenu) & MS_CONDITIONALCASCADE) { // the arrow is a button of its own
        const int32_t inset = scaled(MenuLook::itemPadding);
        const PelRect line{place.left, place.bottom + inset, place.left + scaled(MenuLook::line),
                           place.top - inset};
        WinFillRect(space, &line, mixColors(color, colors.ground, 60));
    }
}

// Two lines, one dark and one light, of which the user sees one on any ground.
void MenuPainter::paintOutline(const PelRect& plate) const
{
    const int32_t radius = scaled(MenuLook::radius), line = scaled(MenuLook::line);
    drawPlate(space, plate, radius, NO_COLOR, colors.highGround);
    // The inner line lies one line width further in, with a radius smaller by as much, so that the
    // corners run parallel.
    drawPlate(space, inset(plate, line), radius - line, NO_COLOR, colors.highText);
}

void MenuPainter::paintItem(const Menu::Item& item, bool isHot) const
{
    if (item.has(MIS_SEPARATOR))
        return paintSeparator(item);

    // The owner says by the attributes what it left to the menu.
    Menu::Item left = item;
    bool byOwner = false;
    if (item.has(MIS_OWNERDRAW)) {
        OwnerItem drawing{.attribute = item.attribute, .oldAttribute = item.attribute};
        // An answer of 0 means that the owner didn't draw, and the painter then draws the states
        // itself.
        byOwner = askOwner(window, item, WM_DRAWITEM, drawing);
        left.attribute = static_cast<uint16_t>(drawing.attribute);
    }
    // Read from what the owner handed back: an attribute that it cleared is already shown and
    // isn't painted again.
    const bool isFaded = left.is(MIA_DISABLED), isHigh = left.is(MIA_HILITED);
    const PelRect plate = plateOf(item);
    const int32_t radius = scaled(MenuLook::radius);
    // Over the owner's drawing come only the veil, an outline instead of a filled highlight, and
    // the marks, since a filled plate would hide the drawing.
    if (byOwner) {
        if (isFaded)
            drawVeil(space, item.place, colors.fadedGround);
        if (isHigh)
            paintOutline(plate);
        return paintMarks(left, isFaded ? colors.faded : colors.text);
    }

    if (isFaded && colors.fadedGround != colors.ground)
        WinFillRect(space, &item.place, colors.fadedGround);
    if (item.has(MIS_BUTTONSEPARATOR) || item.is(MIA_FRAMED))
        drawPlate(space, plate, radius, NO_COLOR, mixColors(colors.ground, colors.text, 30));
    // A disabled item that is highlighted gets only the faint plate that otherwise shows the
    // pointer over an item. So the keys can rest on it without it looking ready to be chosen.
    if (isHigh && !isFaded)
        drawPlate(space, plate, radius, colors.highGround);
    else if (isHigh || (isHot && !isFaded))
        drawPlate(space, plate, radius, mixColors(colors.ground, colors.text, 8));
    const int32_t color = isFaded ? colors.faded : isHigh ? colors.highText : colors.text;
    if (!item.has(MIS_OWNERDRAW))
        paintContent(item, color);
    // A picture can't take the faded text colour, so a veil goes over it after it is drawn.
    if (isFaded && item.has(MIS_BITMAP))
        drawVeil(space, item.place, colors.fadedGround);
    paintMarks(item, color);
}

}

// Serves for measuring, drawing and changes of the highlight. The caller sets the attributes, and
// the rest is filled in here. The message is sent and not posted, so the record may lie on the
// caller's stack, and the owner's changes are in it on return.
MessageWord askOwner(WindowHandle menu, const Menu::Item& item, uint32_t message, OwnerItem& record)
{
    const WindowSpace space(menu);
    GpiCreateLogColorTable(space, 0, 0, 0, 0, nullptr); // as programs get theirs
    record.window = menu;
    record.space = space;
    // For measuring, the rectangle starts out empty, so an owner that doesn't answer leaves a size
    // of 0.
    record.rectangle = message == WM_DRAWITEM ? item.place : PelRect{};
    record.item = item.id;
    record.handle = item.handle;
    std::optional<Clip> clip;
    // Differing attributes mean that only the highlight changes. The clip then ends at the item's
    // right and top edges, because no neighbour or edge is painted afterwards to cover what
    // reaches beyond.
    if (record.attribute != record.oldAttribute) // what is around it isn't painted afterwards
        clip.emplace(space, PelRect{0, 0, item.place.right, item.place.top});
    // Submenus too ask the owner of the root, under the root's id, so one window answers for the
    // whole chain.
    const WindowHandle root = rootOf(menu);
    return WinSendMsg(WinQueryWindow(root, QW_OWNER), message, WinQueryWindowUShort(root, QWS_ID),
                      reinterpret_cast<MessageWord>(&record));
}

void paintMenu(WindowHandle window)
{
    const Painting painting(window);
    if (const auto paintInTitle = Menu::of(window)->paintInTitle)
        return paintInTitle(window, painting);
    const MenuPainter painter(window, painting);
    painter.paintGround(*Menu::of(window), windowSize(window));
    // Upwards, and the edge last: boxes that owners draw reach a pel further up and to the right.
    for (size_t i = Menu::of(window)->items.size(); i-- > 0;) {
        const Menu* menu = Menu::of(window); // owners that draw may change it
        if (!menu)
            return;
        if (i >= menu->items.size())
            continue;
        // A copy, since the owner may change the list while the item is being painted.
        const Menu::Item item = menu->items[i];
        if (!isEmpty(intersect(item.place, painting.area)))
            painter.paintItem(item, menu->hot == static_cast<int32_t>(i));
    }
    // The last owner asked may have destroyed the menu.
    if (Menu::of(window))
        painter.paintEdge(windowSize(window));
}

void showHighlight(WindowHandle window, size_t position)
{
    const Menu* menu = Menu::of(window);
    if (!menu || !WinIsWindowVisible(window))
        return;
    // The position must be valid, as it isn't checked here. The copy outlasts the message to the
    // owner.
    const Menu::Item item = menu->items[position];
    if (item.has(MIS_OWNERDRAW)) {
        // The old attributes are the present ones with the highlight flipped, so the owner sees
        // exactly this one change, in either direction.
        OwnerItem change{.attribute = item.attribute,
                         .oldAttribute = item.attribute ^ uint32_t{MIA_HILITED}};
        const MessageWord answer = askOwner(window, item, WM_DRAWITEM, change);
        // An owner that showed the change itself answers with other than 0 and clears the
        // highlight in both attributes. In all other cases the item is repainted, and paintItem
        // shows the highlight.
        if (answer && !((change.attribute | change.oldAttribute) & MIA_HILITED))
            return;
    }
    WinInvalidateRect(window, &item.place, false);
}
