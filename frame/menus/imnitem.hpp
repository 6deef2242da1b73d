// One item of a menu, as a value: changes show when the menu is given the item.
//
//   #include <imenubar.hpp>
//   IMenuItem item(11);
//   item.setText("~Whole page").setChecked();
//   IMenuBar menu(&frame);
//   menu.addText(10, "~View").addSubmenu(10).addItem(item, 10);
#pragma once
#include "icommand.hpp"
#include "ireslib.hpp"
#include "istyle.hpp"

class IMenuItem : public IVBase
{
public:
    using Style = IStyleOf<IMenuItem>;
    static constexpr Style noStyle{0, 0};
    static constexpr Style text{0x0001, 0};
    static constexpr Style bitmap{0x0002, 0};
    static constexpr Style separator{0x0004, 0};
    static constexpr Style drawItem{0x0008, 0}; // by the menu's owner
    static constexpr Style submenu{0x0010, 0};
    static constexpr Style systemCommand{0x0040, 0};
    static constexpr Style helpCommand{0x0080, 0};
    static constexpr Style staticItem{0x0100, 0}; // can't be selected
    static constexpr Style buttonSeparator{0x0200, 0};
    static constexpr Style split{0x0400, 0}; // starts a row or column
    static constexpr Style splitWithSeparator{0x0800, 0};
    static constexpr Style classDefaultStyle = noStyle;
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    class Attribute : public IStyleBits
    {
    public:
        using IStyleBits::IStyleBits;
        constexpr Attribute(const IStyleBits& bits) : IStyleBits(bits) {}
    };
    static constexpr Attribute noAttribute{0, 0};
    static constexpr Attribute noDismiss{0x0020, 0}; // choosing it leaves the menu open
    static constexpr Attribute framed{0x1000, 0};
    static constexpr Attribute checked{0x2000, 0};
    static constexpr Attribute disabled{0x4000, 0};
    static constexpr Attribute highlighted{0x8000, 0};
    static constexpr Attribute classDefaultAttribute = noAttribute;
    static Attribute defaultAttribute();
    static void setDefaultAttribute(const Attribute& attribute);

    enum LayoutType { normalLayout, splitLayout, splitWithSeparatorLayout, buttonSeparatorLayout };
    static constexpr long endPosition = -1;

    explicit IMenuItem(unsigned long id, const Style& style = defaultStyle(),
                       const Attribute& attribute = defaultAttribute());

    unsigned long id() const { return itemId; }
    long position() const { return place; }
    IMenuItem& setPosition(long position);

    // An item shows a text or a bitmap, is a separator, or is drawn by the menu's owner.
    // In its text "~" stands before the letter that chooses it, and "~~" for the character itself,
    // as a file's name may have it. Behind a tab comes its key.
    IString itemText() const { return label; }
    IMenuItem& setText(const char* text);
    IMenuItem& setText(const IResourceId& text);
    IBitmapHandle itemBitmap() const { return picture; }
    IMenuItem& setBitmap(const IBitmapHandle& bitmap);
    IMenuItem& setBitmap(const IResourceId& bitmap);
    IMenuItem& setBitmap(unsigned long bitmap);
    IMenuItem& setSeparator();
    IMenuItem& setDrawItem(Boolean drawItem = true);
    Boolean isText() const { return has(text); }
    Boolean isBitmap() const { return has(bitmap); }
    Boolean isSeparator() const { return has(separator); }
    Boolean isDrawItem() const { return has(drawItem); }

    IMenuHandle submenuHandle() const { return submenuWindow; }
    IMenuItem& setSubmenuHandle(const IMenuHandle& submenu);
    Boolean isSubmenu() const { return has(submenu); }

    ICommand::ActionType commandType() const;
    IMenuItem& setCommandType(ICommand::ActionType type);
    LayoutType layoutType() const;
    IMenuItem& setLayoutType(LayoutType type);
    Boolean isSelectable() const { return !has(staticItem); }
    IMenuItem& setSelectable(Boolean selectable = true);

    Boolean isNoDismiss() const { return has(noDismiss); }
    Boolean isFramed() const { return has(framed); }
    Boolean isChecked() const { return has(checked); }
    Boolean isDisabled() const { return has(disabled); }
    Boolean isHighlighted() const { return has(highlighted); }
    IMenuItem& setNoDismiss(Boolean on = true) { return setAttribute(noDismiss, on); }
    IMenuItem& setFramed(Boolean on = true) { return setAttribute(framed, on); }
    IMenuItem& setChecked(Boolean on = true) { return setAttribute(checked, on); }
    IMenuItem& setDisabled(Boolean on = true) { return setAttribute(disabled, on); }
    IMenuItem& setHighlighted(Boolean on = true) { return setAttribute(highlighted, on); }

    Style style() const { return styleBits; }
    IMenuItem& setStyle(const Style& style);
    Attribute attribute() const { return attributeBits; }
    IMenuItem& setAttribute(const Attribute& attribute);

    // The program's own.
    unsigned long userData() const { return data; }
    IMenuItem& setUserData(unsigned long value);

private:
    bool has(const Style& bits) const { return bool(styleBits & bits); }
    bool has(const Attribute& bits) const { return bool(attributeBits & bits); }
    IMenuItem& replaceStyle(const Style& off, const Style& on);
    IMenuItem& setAttribute(const Attribute& bits, bool on);

    unsigned long itemId;
    Style styleBits;
    Attribute attributeBits;
    long place = endPosition;
    IString label;
    IMenuHandle submenuWindow;
    IBitmapHandle picture;
    unsigned long data = 0;
};
