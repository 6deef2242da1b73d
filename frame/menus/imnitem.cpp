/*
 * Holds a menu item as a plain value; nothing here touches a window. Text, bitmap, separator and
 * owner drawing exclude each other, so their setters drop the data of the other kinds and swap the
 * style bits in one step through replaceStyle. Command type, layout and selectability are groups
 * of bits in the same style word, read back by testing them. The setters return the item, so that
 * calls can be chained.
 */
#include "imnitem.hpp"
#include "defaultstyle.h"
#include "platform/window/menus.h"
#include "styleflags.h"
#include <atomic>

DEFAULT_STYLE(IMenuItem)

static constinit std::atomic<IMenuItem::Attribute> currentAttribute =
    IMenuItem::classDefaultAttribute;

// What an item shows.
static constexpr IMenuItem::Style contents =
    IMenuItem::text | IMenuItem::bitmap | IMenuItem::separator | IMenuItem::drawItem;

// The default is shared by the whole program and atomic, so threads read and write it as one
// value. Items already made keep their own attribute.
IMenuItem::Attribute IMenuItem::defaultAttribute() { return currentAttribute; }
void IMenuItem::setDefaultAttribute(const Attribute& attribute) { currentAttribute = attribute; }

IMenuItem::IMenuItem(unsigned long id, const Style& style, const Attribute& attribute)
    : itemId(id), styleBits(style), attributeBits(attribute.windowBits(), 0)
{
    // The item's bits must equal the platform's; a constant that differs stops the build here.
    static_assert(text == MIS_TEXT && bitmap == MIS_BITMAP && separator == MIS_SEPARATOR &&
                  drawItem == MIS_OWNERDRAW && submenu == MIS_SUBMENU &&
                  systemCommand == MIS_SYSCOMMAND && helpCommand == MIS_HELP &&
                  staticItem == MIS_STATIC && buttonSeparator == MIS_BUTTONSEPARATOR &&
                  split == MIS_BREAK && splitWithSeparator == MIS_BREAKSEPARATOR &&
                  noDismiss == MIA_NODISMISS && framed == MIA_FRAMED && checked == MIA_CHECKED &&
                  disabled == MIA_DISABLED && highlighted == MIA_HILITED);
}

IMenuItem& IMenuItem::replaceStyle(const Style& off, const Style& on)
{
    // Bits are cleared before others are set, so a bit in both arguments ends up set. Bits outside
    // "off" survive: an item with split and text, 0x0401, that gets a bitmap loses 0x000F, gains
    // 0x0002 and becomes 0x0402.
    styleBits = Style((styleBits.windowBits() & ~off.windowBits()) | on.windowBits(),
                      styleBits.extendedBits());
    return *this;
}

IMenuItem& IMenuItem::setAttribute(const Attribute& bits, bool on)
{
    // With checked and disabled set, 0x6000, switching checked off leaves 0x4000.
    const std::uint32_t others = attributeBits.windowBits() & ~bits.windowBits();
    attributeBits = Attribute(on ? others | bits.windowBits() : others, 0);
    return *this;
}

IMenuItem& IMenuItem::setPosition(long position)
{
    place = position;
    return *this;
}

IMenuItem& IMenuItem::setText(const char* newText)
{
    label = newText;
    picture = {};
    return replaceStyle(contents, text);
}
IMenuItem& IMenuItem::setText(const IResourceId& newText)
{
    return setText(newText.resourceLibrary().loadString(newText));
}

IMenuItem& IMenuItem::setBitmap(const IBitmapHandle& newBitmap)
{
    label = {};
    picture = newBitmap;
    return replaceStyle(contents, bitmap);
}
IMenuItem& IMenuItem::setBitmap(const IResourceId& newBitmap)
{
    return setBitmap(newBitmap.resourceLibrary().loadBitmap(newBitmap));
}
IMenuItem& IMenuItem::setBitmap(unsigned long newBitmap)
{
    return setBitmap(IResourceId(newBitmap));
}

IMenuItem& IMenuItem::setSeparator()
{
    label = {};
    picture = {};
    return replaceStyle(contents, separator);
}

IMenuItem& IMenuItem::setDrawItem(Boolean on)
{
    // Switching off clears this one bit. A text or bitmap dropped when it was switched on doesn't
    // come back.
    if (!on)
        return replaceStyle(drawItem, noStyle);
    label = {};
    picture = {};
    return replaceStyle(contents, drawItem);
}

IMenuItem& IMenuItem::setSubmenuHandle(const IMenuHandle& menu)
{
    submenuWindow = menu;
    // An empty handle takes the style bit away again, so isSubmenu() follows the handle.
    return replaceStyle(submenu, menu ? submenu : noStyle);
}

ICommand::ActionType IMenuItem::commandType() const
{
    // Where both bits are set, as setStyle allows, the system command wins.
    if (has(systemCommand))
        return ICommand::kSystemCommand;
    return has(helpCommand) ? ICommand::kHelp : ICommand::kCommand;
}

IMenuItem& IMenuItem::setCommandType(ICommand::ActionType type)
{
    return replaceStyle(systemCommand | helpCommand, type == ICommand::kSystemCommand
                                                         ? systemCommand
                                                     : type == ICommand::kHelp ? helpCommand
                                                                               : noStyle);
}

// layoutType() takes the first match, so the order here decides when several of the bits are set.
static constexpr struct
{
    IMenuItem::LayoutType type;
    IMenuItem::Style style;
} layouts[] = {{IMenuItem::splitLayout, IMenuItem::split},
               {IMenuItem::splitWithSeparatorLayout, IMenuItem::splitWithSeparator},
               {IMenuItem::buttonSeparatorLayout, IMenuItem::buttonSeparator}};

IMenuItem::LayoutType IMenuItem::layoutType() const
{
    for (const auto& layout : layouts)
        if (has(layout.style))
            return layout.type;
    return normalLayout;
}

IMenuItem& IMenuItem::setLayoutType(LayoutType type)
{
    // Each pass clears one layout's bit and sets it again only for the wanted type. normalLayout
    // isn't in the table, so it clears all three.
    for (const auto& layout : layouts)
        replaceStyle(layout.style, layout.type == type ? layout.style : noStyle);
    return *this;
}

IMenuItem& IMenuItem::setSelectable(Boolean selectable)
{
    return replaceStyle(staticItem, selectable ? noStyle : staticItem);
}

IMenuItem& IMenuItem::setStyle(const Style& style)
{
    // Replaces the content bits too but leaves label and picture alone; the caller has to keep
    // them in step.
    styleBits = style;
    return *this;
}

IMenuItem& IMenuItem::setAttribute(const Attribute& attribute)
{
    attributeBits = attribute;
    return *this;
}

IMenuItem& IMenuItem::setUserData(unsigned long value)
{
    data = value;
    return *this;
}
