/*
 * Builds the menu that a frame carries in its title and keeps its commands in step with the
 * frame's state. makeSystemMenu creates a bar with a single item, hangs the list of commands below
 * it as a submenu and sets paintInTitle as the bar's painter. greySystemMenu disables what doesn't
 * apply and marks the items it touched; ungreySystemMenu undoes just those.
 */
#include "platform/window/frames/systemmenu.h"
#include "platform/window/drawing.h"
#include "platform/window/frames.h"
#include "platform/window/frames/framebuttons.h"
#include "platform/window/frames/titlebar.h"
#include "platform/window/menus/menu.h"
#include "platform/window/words.h"
#include <utility>

// In the order in which they appear in the list. A command of 0 makes a separator.
static constexpr struct
{
    uint16_t command;
    const char* text;
} commands[] = {
    {SC_RESTORE, "~Restore"},
    {SC_MOVE, "~Move"},
    {SC_SIZE, "~Size"},
    {SC_MINIMIZE, "Mi~nimize"},
    {SC_MAXIMIZE, "Ma~ximize"},
    {SC_HIDE, "~Hide"},
    {0, ""},
    {SC_CLOSE, "~Close\tAlt+F4"},
    {0, ""},
    {SC_WINDOWLIST, "~Window list"},
};

static bool addItem(WindowHandle menu, const MenuItem& item, const char* text)
{
    const MessageWord answer = WinSendMsg(menu, MM_INSERTITEM, reinterpret_cast<MessageWord>(&item),
                                          reinterpret_cast<MessageWord>(text));
    return answer != signedWord(-1);
}

static WindowHandle makeMenu(WindowHandle parent, WindowHandle owner, uint32_t style, uint32_t id)
{
    return WinCreateWindow(parent, className(CLASS_MENU), "", style, 0, 0, 0, 0, owner, WINDOW_TOP,
                           id, nullptr, nullptr);
}

// The item shows the frame's icon.
static void paintInTitle(WindowHandle window, SpaceHandle space)
{
    const WindowHandle frame = WinQueryWindow(window, QW_PARENT);
    const TitleColors colors(frame);
    const PelSize size = windowSize(window);
    const PelRect all{0, scaled(1), size.cx, size.cy};
    paintTitleGround(space, size, colors);

    const Menu* menu = Menu::of(window);
    if (!menu || menu->items.empty())
        return;
    // A copy, so that the code below still has the same item if the owner changes the menu while
    // it is asked to draw.
    const Menu::Item item = menu->items.front();
    if (item.has(MIS_OWNERDRAW)) {
        OwnerItem drawing{.attribute = item.attribute, .oldAttribute = item.attribute};
        if (askOwner(window, item, WM_DRAWITEM, drawing))
            return;
    }
    if (item.is(MIA_HILITED) || menu->hot == 0)
        WinFillRect(space, &all, mixColors(colors.ground, colors.text, 12));
    // The margin centres the picture in the height: with a height of 24 and a glyph of 16 it is 4,
    // and the picture reaches from 4 to 20.
    const int32_t glyphSize = grownWithTitle(frame, scaled(16)), margin = (size.cy - glyphSize) / 2;
    const PelRect picture{margin, margin, size.cx - margin, size.cy - margin};
    const auto icon = static_cast<PointerHandle>(WinSendMsg(frame, WM_QUERYICON, 0, 0));
    if (!drawIcon(space, picture, icon))
        drawGlyph(space, all, SYSBITMAP_SYSTEM_MENU, colors.text, glyphSize);
}

WindowHandle makeSystemMenu(WindowHandle frame)
{
    const WindowHandle menu = makeMenu(frame, frame, WS_VISIBLE | MS_ACTIONBAR, FID_SYSMENU);
    if (Menu* made = Menu::of(menu))
        made->paintInTitle = paintInTitle;
    // The list belongs to no frame on the screen yet; the item inserted at the end ties it to the
    // bar.
    const WindowHandle list = makeMenu(WINDOW_OBJECT, menu, 0, SC_SYSMENU);
    for (const auto& [command, text] : commands) {
        const uint16_t style = command ? MIS_TEXT | MIS_SYSCOMMAND : MIS_SEPARATOR;
        addItem(list, {.position = -1, .style = style, .id = command},
                inUsersLanguage(text).c_str());
    }
    const bool done = addItem(
        menu, {.position = -1, .style = MIS_SUBMENU, .id = SC_SYSMENU, .submenu = list}, nullptr);
    return done ? menu : 0;
}

void ungreySystemMenu(WindowHandle window)
{
    // Only items with the isGreyed mark are enabled again, and the mark is cleared with it. Those
    // that the program disabled itself stay disabled.
    Menu* menu = Menu::of(window);
    if (!menu)
        return;
    for (Menu::Item& item : menu->items)
        if (std::exchange(item.isGreyed, false))
            item.attribute &= ~MIA_DISABLED;
}

void greySystemMenu(WindowHandle frame, WindowHandle window)
{
    Menu* menu = Menu::of(window);
    if (!menu)
        return;
    // Starts from the program's own state, so that a second call without a close in between
    // doesn't keep items grey that apply by now.
    ungreySystemMenu(window);
    const uint32_t style = windowStyle(frame);
    const bool isSmall = style & WS_MINIMIZED, isLarge = style & WS_MAXIMIZED;
    const bool isSizable = style & FS_SIZEBORDER;
    // For a maximized frame Restore applies, but Move, Size and Maximize don't. For a minimized
    // one Restore and Move do, but Size and Minimize don't.
    const struct
    {
        uint16_t command;
        bool applies;
    } states[] = {
        {SC_RESTORE, isSmall || isLarge},
        {SC_MOVE, !isLarge},
        {SC_SIZE, isSizable && !isSmall && !isLarge},
        {SC_MINIMIZE, canMinimizeFrame(frame) && !isSmall},
        {SC_MAXIMIZE, canMaximizeFrame(frame) && !isLarge},
        {SC_HIDE, canHideFrame(frame)},
    };
    for (const auto& [command, applies] : states)
        for (Menu::Item& item : menu->items)
            if (item.id == command && !applies && !item.is(MIA_DISABLED)) {
                // Reached only for items that were still enabled; marking one that the program had
                // disabled would make ungreySystemMenu enable it.
                item.attribute |= MIA_DISABLED;
                item.isGreyed = true;
            }
}

bool canCloseFrame(WindowHandle frame)
{
    // Close sits in the submenu, not in the bar itself, so the 1 asks for submenus to be searched
    // too.
    const WindowHandle menu = WinWindowFromID(frame, FID_SYSMENU);
    return !WinSendMsg(menu, MM_QUERYITEMATTR, halves(SC_CLOSE, 1), MIA_DISABLED);
}
