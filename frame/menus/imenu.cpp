#include "imenu.hpp"
#include "classnotification.h"
#include "colorareas.h"
#include "defaultstyle.h"
#include "icolor.hpp"
#include "iexcept.hpp"
#include "iframe_data.h"
#include "keptbitmaps.h"
#include "librarymessages.h"
#include "parametercolors.h"
#include "platform/window/menus.h"
#include "platform/window/namedbits.h"
#include <algorithm>

DEFAULT_STYLE(IMenu)

// The bits that a menu has for its place; a submenu has none of them.
static constexpr uint32_t placeBits = MS_ACTIONBAR | MS_VERTICALFLIP | MS_CONDITIONALCASCADE;

unsigned long IMenu::platformStyleBits(const IWindow::Style& style, Boolean extendedOnly) const
{
    const unsigned long bits = IWindow::platformStyleBits(style, extendedOnly);
    return extendedOnly ? bits : bits | (style.windowBits() & placeBits);
}

IMenu::IMenu(const IMenuHandle& menu)
{
    if (!menu)
        IException::assertParameter("menuHandle!=0", IEXCEPTION_LOCATION());
    wrapWindow(IWindowHandle(menu));
}

IMenu::~IMenu()
{
    if (isValid())
        leaveBitmapsTo(handle());
}

IMenuHandle IMenu::menuHandle() const { return handle().value(); }

// The item wherever it is in the menu and its submenus.
static IEventParameter1 anywhere(unsigned long id)
{
    static constexpr unsigned short withSubmenus = 1;
    return {static_cast<unsigned short>(id), withSubmenus};
}

static IWindowHandle windowOf(const IMenuHandle& menu) { return menu.value(); }

static void require(bool done, unsigned long messageNumber, const IExceptionLocation& location)
{
    if (!done)
        IException::throwLibraryError(messageNumber, location);
}

static MenuItem queryItem(const IWindowHandle& menu, const IEventParameter1& place,
                          std::string* text = nullptr)
{
    MenuItem record{.text = text};
    require(menu.sendEvent(MM_QUERYITEM, place, &record), LibraryMessage::noSuchMenuItem,
            IExceptionLocation::in("imenu", "queryItem(const IWindowHandle&,unsigned long)"));
    return record;
}
static MenuItem queryItem(const IMenu& menu, unsigned long id)
{
    return queryItem(menu.handle(), anywhere(id));
}

static MenuItem recordOf(const IMenuItem& item)
{
    return {.position = static_cast<int16_t>(item.position()),
            .style = static_cast<uint16_t>(item.style().windowBits() & namedBits<MenuItemStyle>),
            .attribute = static_cast<uint16_t>(item.attribute().windowBits()),
            .id = static_cast<uint16_t>(item.id()),
            .submenu = static_cast<WindowHandle>(item.submenuHandle()),
            .handle = item.itemBitmap()};
}

IWindowHandle IMenu::targetOf(unsigned long submenuId) const
{
    return windowOf(submenuId ? submenuHandle(submenuId) : menuHandle());
}

// ---- Items

void IMenu::insertItem(IMenuItem& item, unsigned long submenuId)
{
    const MenuItem record = recordOf(item);
    const IString text = item.itemText();
    const IWindowHandle target = targetOf(submenuId);
    require(target, LibraryMessage::noSubmenu, IEXCEPTION_LOCATION());
    keepBitmap(item);
    const auto position = static_cast<std::int16_t>(
        target.sendEvent(MM_INSERTITEM, &record, static_cast<const char*>(text)).word());
    if (position < 0)
        IException::throwGUIError("MM_INSERTITEM", IEXCEPTION_LOCATION());
    item.setPosition(position);
}

IMenu& IMenu::addItem(IMenuItem& item, unsigned long submenuId)
{
    insertItem(item, submenuId);
    requireBitmap(item, IEXCEPTION_LOCATION());
    return *this;
}

IMenu& IMenu::setItem(const IMenuItem& item)
{
    const MenuItem record = recordOf(item);
    const IWindowHandle menu = handle();
    keepBitmap(item);
    require(menu.sendEvent(MM_SETITEM, anywhere(0), &record), LibraryMessage::menuItemNotChanged,
            IEXCEPTION_LOCATION());
    if (item.isText())
        menu.sendEvent(MM_SETITEMTEXT, item.id(), static_cast<const char*>(item.itemText()));
    requireBitmap(item, IEXCEPTION_LOCATION());
    return *this;
}

// The window only names its bitmaps; this object keeps them. It does so before the menu changes,
// as it may be deleted by whoever hears of the menu's new size.
void IMenu::keepBitmap(const IMenuItem& item)
{
    const IBitmapHandle bitmap = item.itemBitmap();
    if (bitmap && std::find(bitmaps.begin(), bitmaps.end(), bitmap) == bitmaps.end())
        bitmaps.push_back(bitmap);
}

void IMenu::leaveBitmapsTo(const IWindowHandle& menu) const
{
    for (const IBitmapHandle& bitmap : bitmaps)
        keepWithWindow(menu, bitmap);
}

// An item without its bitmap is in the menu all the same.
void IMenu::requireBitmap(const IMenuItem& item, const IExceptionLocation& location)
{
    require(!item.isBitmap() || item.itemBitmap(), LibraryMessage::noMenuBitmap, location);
}

static IMenuItem itemAt(const IWindowHandle& menu, const IEventParameter1& place)
{
    std::string text;
    const MenuItem record = queryItem(menu, place, &text);
    IMenuItem item(record.id);
    if (record.style & MIS_TEXT) {
        item.setText(text.c_str());
    } else if (record.style & MIS_BITMAP) {
        item.setBitmap(IBitmapHandle(record.handle));
    }
    item.setStyle({record.style, item.style().extendedBits()});
    item.setAttribute({record.attribute, 0});
    item.setPosition(record.position);
    item.setSubmenuHandle(record.submenu);
    return item;
}

IMenuItem IMenu::menuItem(unsigned long id) const { return itemAt(handle(), anywhere(id)); }
IMenuItem IMenu::elementAt(const Cursor& cursor) const
{
    menuItemId(cursor); // refuses one that stands nowhere
    return itemAt(cursor.menu->targetOf(cursor.submenuId), placeOf(cursor));
}

IMenu& IMenu::addText(unsigned long id, const char* text, unsigned long submenuId)
{
    IMenuItem item(id);
    return addItem(item.setText(text), submenuId);
}
IMenu& IMenu::addText(unsigned long id, const IResourceId& text, unsigned long submenuId)
{
    return addText(id, text.resourceLibrary().loadString(text), submenuId);
}

IMenu& IMenu::addBitmap(unsigned long id, const IBitmapHandle& bitmap, unsigned long submenuId)
{
    IMenuItem item(id);
    return addItem(item.setBitmap(bitmap), submenuId);
}
IMenu& IMenu::addBitmap(unsigned long id, const IResourceId& bitmap, unsigned long submenuId)
{
    return addBitmap(id, bitmap.resourceLibrary().loadBitmap(bitmap), submenuId);
}
IMenu& IMenu::addBitmap(unsigned long id, unsigned long bitmap, unsigned long submenuId)
{
    return addBitmap(id, IResourceId(bitmap), submenuId);
}

IMenu& IMenu::addSeparator(unsigned long id, unsigned long submenuId)
{
    IMenuItem item(id, IMenuItem::separator);
    return addItem(item, submenuId);
}
IMenu& IMenu::addSeparator(unsigned long submenuId) { return addSeparator(0, submenuId); }

IMenu& IMenu::setText(unsigned long id, const char* text)
{
    require(sendEvent(MM_SETITEMTEXT, id, text), LibraryMessage::menuItemNotChanged,
            IEXCEPTION_LOCATION());
    return *this;
}
IMenu& IMenu::setText(unsigned long id, const IResourceId& text)
{
    return setText(id, text.resourceLibrary().loadString(text));
}

IMenu& IMenu::setBitmap(unsigned long id, const IBitmapHandle& bitmap)
{
    return setItem(menuItem(id).setBitmap(bitmap));
}
IMenu& IMenu::setBitmap(unsigned long id, const IResourceId& bitmap)
{
    return setBitmap(id, bitmap.resourceLibrary().loadBitmap(bitmap));
}
IMenu& IMenu::setBitmap(unsigned long id, unsigned long bitmap)
{
    return setBitmap(id, IResourceId(bitmap));
}

IMenu& IMenu::deleteItem(unsigned long id)
{
    queryItem(*this, id);
    sendEvent(MM_DELETEITEM, anywhere(id));
    return *this;
}

unsigned long IMenu::numberOfItems(unsigned long submenuId) const
{
    return targetOf(submenuId).sendEvent(MM_QUERYITEMCOUNT);
}

IRectangle IMenu::itemRect(unsigned long id) const
{
    queryItem(*this, id);
    PelRect rectangle{};
    sendEvent(MM_QUERYITEMRECT, anywhere(id), &rectangle);
    return rectangle;
}

// ---- Attributes

void IMenu::setAttribute(unsigned long id, unsigned short attribute, bool on)
{
    const uint16_t before = queryItem(*this, id).attribute;
    const auto after = static_cast<uint16_t>(on ? before | attribute : before & ~attribute);
    if (after != before)
        require(sendEvent(MM_SETITEMATTR, anywhere(id), IEventParameter2(attribute, after)),
                LibraryMessage::menuItemNotChanged, IEXCEPTION_LOCATION());
}

IMenu& IMenu::checkItem(unsigned long id, Boolean check)
{
    setAttribute(id, MIA_CHECKED, check);
    return *this;
}
IMenu& IMenu::uncheckItem(unsigned long id) { return checkItem(id, false); }
IBase::Boolean IMenu::isItemChecked(unsigned long id) const
{
    return queryItem(*this, id).attribute & MIA_CHECKED;
}

IMenu& IMenu::enableItem(unsigned long id, Boolean enable)
{
    setAttribute(id, MIA_DISABLED, !enable);
    return *this;
}
IMenu& IMenu::disableItem(unsigned long id) { return enableItem(id, false); }
IBase::Boolean IMenu::isItemEnabled(unsigned long id) const
{
    return !(queryItem(*this, id).attribute & MIA_DISABLED);
}

IMenu& IMenu::selectItem(unsigned long id)
{
    const bool closes = !(queryItem(*this, id).attribute & MIA_NODISMISS);
    sendEvent(
        MM_SELECTITEM, anywhere(id),
        IEventParameter2(static_cast<unsigned short>(0), static_cast<unsigned short>(closes)));
    return *this;
}

// ---- Submenus

IMenuHandle IMenu::submenuHandle(unsigned long id) const { return queryItem(*this, id).submenu; }

IMenu& IMenu::hang(IMenuItem& item, const IMenuHandle& submenu)
{
    WinSetWindowUShort(submenu, QWS_ID, item.id());
    WinSetWindowULong(submenu, QWL_STYLE, WinQueryWindowULong(submenu, QWL_STYLE) & ~placeBits);
    return setItem(item.setSubmenuHandle(submenu));
}

IMenu& IMenu::addSubmenu(unsigned long id)
{
    if (id == FID_MENU)
        IException::assertState("itemId != FID_MENU", IEXCEPTION_LOCATION());
    IMenuItem item = menuItem(id);
    require(!item.submenuHandle(), LibraryMessage::hasSubmenu, IEXCEPTION_LOCATION());
    return hang(item, create(id, nullptr, WS_CLIPSIBLINGS, className(CLASS_MENU), WINDOW_OBJECT,
                             handle(), {})
                          .value());
}

// Menus are loaded for a window object; that of a submenu may have none.
IMenuHandle IMenu::loadSubmenu(const IResourceId& submenu) const
{
    WindowHandle owner = WinQueryWindow(menuHandle(), QW_OWNER);
    while (owner && !windowWithHandle(owner, true))
        owner = WinQueryWindow(owner, QW_OWNER);
    return submenu.resourceLibrary().loadMenu(submenu, windowWithHandle(owner, true));
}

IMenu& IMenu::addSubmenu(unsigned long id, const IResourceId& submenu)
{
    if (id == FID_MENU)
        IException::assertParameter("itemId != FID_MENU", IEXCEPTION_LOCATION());
    IMenuItem item = menuItem(id);
    require(!item.submenuHandle(), LibraryMessage::hasSubmenu, IEXCEPTION_LOCATION());
    return hang(item, loadSubmenu(submenu));
}

IMenu& IMenu::setSubmenu(unsigned long id, const IResourceId& submenu)
{
    if (id == FID_MENU)
        IException::assertParameter("itemId != FID_MENU", IEXCEPTION_LOCATION());
    IMenuItem item = menuItem(id);
    const IMenuHandle loaded = loadSubmenu(submenu);
    if (item.submenuHandle())
        WinDestroyWindow(item.submenuHandle());
    return hang(item, loaded);
}

IMenu& IMenu::removeSubmenu(unsigned long id)
{
    IMenuItem item = menuItem(id);
    return item.submenuHandle() ? setItem(item.setSubmenuHandle({})) : *this;
}

static void setCascade(WindowHandle submenu, bool on)
{
    const uint32_t style = WinQueryWindowULong(submenu, QWL_STYLE) & ~MS_CONDITIONALCASCADE;
    WinSetWindowULong(submenu, QWL_STYLE, on ? style | MS_CONDITIONALCASCADE : style);
}

IMenu& IMenu::setConditionalCascade(unsigned long id, unsigned long defaultItemId)
{
    queryItem(*this, defaultItemId);
    const IMenuHandle submenu = submenuHandle(id);
    require(submenu, LibraryMessage::noSubmenu, IEXCEPTION_LOCATION());
    setCascade(submenu, true);
    windowOf(submenu).sendEvent(MM_SETDEFAULTITEMID, defaultItemId);
    return *this;
}

IMenu& IMenu::removeConditionalCascade(unsigned long id)
{
    const IMenuHandle submenu = submenuHandle(id);
    require(submenu, LibraryMessage::noSubmenu, IEXCEPTION_LOCATION());
    const auto defaultItem =
        static_cast<std::int16_t>(windowOf(submenu).sendEvent(MM_QUERYDEFAULTITEMID).word());
    if (defaultItem != 0 && defaultItem != -1)
        uncheckItem(static_cast<unsigned short>(defaultItem));
    setCascade(submenu, false);
    return *this;
}

// ---- Values that programs keep with items

IMenu& IMenu::setItemData(unsigned long id, unsigned long value)
{
    if (const auto* frame = dynamic_cast<IFrameWindow*>(owner()))
        IFrameWindowData::of(*frame).keyedValues[id] = value;
    return *this;
}

unsigned long IMenu::itemData(unsigned long id) const
{
    const auto* frame = dynamic_cast<IFrameWindow*>(owner());
    if (!frame)
        return 0;
    const auto& values = IFrameWindowData::of(*frame).keyedValues;
    const auto found = values.find(id);
    return found == values.end() ? 0 : found->second;
}

// ---- Colours

PARAMETER_COLOR(IMenu, foreground, Foreground, PP_MENU_FOREGROUND, menuText)
PARAMETER_COLOR(IMenu, background, Background, PP_MENU_BACKGROUND, menuBackground)
PARAMETER_COLOR(IMenu, disabledForeground, DisabledForeground, PP_MENU_DISABLED_FOREGROUND,
                disabledMenuText)
PARAMETER_COLOR(IMenu, disabledBackground, DisabledBackground, PP_MENU_DISABLED_BACKGROUND,
                menuBackground)
PARAMETER_COLOR(IMenu, hiliteForeground, HiliteForeground, PP_MENU_HILITE_FOREGROUND,
                hiliteMenuText)
PARAMETER_COLOR(IMenu, hiliteBackground, HiliteBackground, PP_MENU_HILITE_BACKGROUND,
                hiliteMenuBackground)

static constexpr AreaColor colorAreas[] = {foregroundArea,
                                           backgroundArea,
                                           disabledForegroundArea,
                                           disabledBackgroundArea,
                                           hiliteForegroundArea,
                                           hiliteBackgroundArea,
                                           borderArea};

IColor IMenu::color(ColorArea area) const
{
    return colorOf(*this, area, colorAreas, "IMenu::color(ColorArea) const", "ibappobs",
                   IException::invalidRequest);
}
IMenu& IMenu::setColor(ColorArea area, const IColor& color)
{
    setColorOf(*this, area, colorAreas, color, "IMenu::setColor(ColorArea,const IColor&)",
               "ibappobs", IException::invalidRequest);
    return *this;
}

IMenu& IMenu::enableNotification(Boolean enable) { return enableNotificationOf(*this, enable); }
