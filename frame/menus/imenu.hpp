// A menu. Items are named by their ids, also those of its submenus. Menus are made by the derived
// classes: IMenuBar, IPopUpMenu, ISystemMenu.
#pragma once
#include "imnitem.hpp"
#include "irect.hpp"
#include "iwindow.hpp"
#include <vector>

class IExceptionLocation;

// Calls that change the menu return it, so that they can be chained. Where items are added, the
// last argument picks the menu they go to, by the id of the item that the submenu hangs on.
class IMenu : public IWindow
{
public:
    using Style = IStyleOf<IMenu>;
    static constexpr Style noStyle{0, 0};
    static constexpr Style classDefaultStyle{0, 0}, initialStyle = classDefaultStyle;
    static Style defaultStyle();
    static void setDefaultStyle(const Style& style);

    // Stands on an item of a menu, or of the submenu of one of its items.
    class Cursor : public IVBase
    {
    public:
        // A new cursor stands at position 0 at once, without a look at the number of items. On an
        // empty menu isValid() is therefore true until the cursor is moved, while menuItemId()
        // already refuses it.
        explicit Cursor(const IMenu& menu, unsigned long submenuId = 0);
        // The four moves answer whether the cursor stands on an item afterwards. Running off
        // either end makes it invalid, and only setToFirst() or setToLast() bring it back, not a
        // step the other way.
        virtual Boolean setToFirst();
        virtual Boolean setToNext();
        virtual Boolean setToPrevious();
        virtual Boolean setToLast();
        // Looks at the sign alone. When items have been deleted through another path, the position
        // may lie past the end although this still says true; menuItemId() compares it with the
        // count.
        virtual Boolean isValid() const { return position >= 0; }
        virtual void invalidate() { position = -1; }

    private:
        // IMenu reads and moves the position itself in cursor(), deleteAt() and addAsNext().
        friend IMenu;
        Boolean setTo(long position);
        long count() const;

        // Not owned: the menu object must outlive its cursors.
        const IMenu* menu;
        unsigned long submenuId;
        // Counted from 0; a negative value means that the cursor stands nowhere.
        long position = 0;
    };

    // Wraps a menu that exists.
    explicit IMenu(const IMenuHandle& menu);
    ~IMenu() override;

    // The position goes into the item. Submenu 0 stands for the menu itself.
    virtual IMenu& addItem(IMenuItem& item, unsigned long submenuId = 0);
    virtual IMenu& addText(unsigned long id, const char* text, unsigned long submenuId = 0);
    virtual IMenu& addText(unsigned long id, const IResourceId& text, unsigned long submenuId = 0);
    virtual IMenu& addBitmap(unsigned long id, const IBitmapHandle& bitmap,
                             unsigned long submenuId = 0);
    virtual IMenu& addBitmap(unsigned long id, const IResourceId& bitmap,
                             unsigned long submenuId = 0);
    virtual IMenu& addBitmap(unsigned long id, unsigned long bitmap, unsigned long submenuId = 0);
    // With two arguments the separator's own id comes first. With one argument, that number is the
    // submenu: addSeparator(10) adds to submenu 10 and does not make a separator with the id 10.
    virtual IMenu& addSeparator(unsigned long id, unsigned long submenuId);
    virtual IMenu& addSeparator(unsigned long submenuId = 0);

    virtual IMenu& setItem(const IMenuItem& item);
    virtual IMenu& setText(unsigned long id, const char* text);
    virtual IMenu& setText(unsigned long id, const IResourceId& text);
    virtual IMenu& setBitmap(unsigned long id, const IBitmapHandle& bitmap);
    virtual IMenu& setBitmap(unsigned long id, const IResourceId& bitmap);
    virtual IMenu& setBitmap(unsigned long id, unsigned long bitmap);
    virtual IMenu& deleteItem(unsigned long id);

    IMenuItem menuItem(unsigned long id) const;
    // The cursor takes its upper limit from here on each move.
    unsigned long numberOfItems(unsigned long submenuId = 0) const;
    IRectangle itemRect(unsigned long id) const;

    virtual IMenu& checkItem(unsigned long id, Boolean check = true);
    virtual IMenu& uncheckItem(unsigned long id);
    Boolean isItemChecked(unsigned long id) const;
    virtual IMenu& enableItem(unsigned long id, Boolean enable = true);
    virtual IMenu& disableItem(unsigned long id);
    Boolean isItemEnabled(unsigned long id) const;
    // Derived from isItemEnabled(), so the two answers cannot contradict each other.
    Boolean isItemDisabled(unsigned long id) const { return !isItemEnabled(id); }
    // As if the user had chosen it.
    virtual IMenu& selectItem(unsigned long id);

    // An empty submenu, or one from a resource. Only setSubmenu replaces one that is there.
    virtual IMenu& addSubmenu(unsigned long id);
    virtual IMenu& addSubmenu(unsigned long id, const IResourceId& submenu);
    virtual IMenu& setSubmenu(unsigned long id, const IResourceId& submenu);
    virtual IMenu& removeSubmenu(unsigned long id);
    IMenuHandle submenuHandle(unsigned long id) const;
    // A click on the item chooses the default item of its submenu.
    virtual IMenu& setConditionalCascade(unsigned long id, unsigned long defaultItemId);
    virtual IMenu& removeConditionalCascade(unsigned long id);

    // The program's own values, kept by the frame that owns the menu.
    IMenu& setItemData(unsigned long id, unsigned long value);
    unsigned long itemData(unsigned long id) const;

    // Throws noSuchMenuItem when the id is not found in that menu, so a cursor that comes back
    // stands on an item.
    Cursor cursor(unsigned long id, unsigned long submenuId = 0) const;
    // Throws for a cursor that stands nowhere and for one past the last item. Other cursor calls
    // use it as their check, too.
    unsigned long menuItemId(const Cursor& cursor) const;
    virtual IMenuItem elementAt(const Cursor& cursor) const;
    // Moves the cursor along, so that it does not point past the end after the last item has gone.
    virtual IMenu& deleteAt(Cursor& cursor);
    virtual IMenu& removeSubmenuAt(Cursor& cursor);
    // The new item takes the cursor's position, and the cursor keeps its number. addAsNext() puts
    // the item one further and moves a valid cursor onto it.
    virtual IMenu& add(IMenuItem& item, Cursor& cursor);
    virtual IMenu& addAsNext(IMenuItem& item, Cursor& cursor);
    // These forward to add() and addAsNext(), which are virtual. An override of add() is thus
    // reached by addAt() as well, but an override of addAt() is not reached by add().
    virtual IMenu& addAt(IMenuItem& item, Cursor& cursor); // the older names
    virtual IMenu& addNextAt(IMenuItem& item, Cursor& cursor);

    // A cursor can be made only while this handle is valid.
    virtual IMenuHandle menuHandle() const;

    IColor foregroundColor() const override;
    IColor backgroundColor() const override;
    IColor disabledForegroundColor() const override;
    IColor disabledBackgroundColor() const override;
    IColor hiliteForegroundColor() const override;
    IColor hiliteBackgroundColor() const override;
    IMenu& setForegroundColor(const IColor& color) override;
    IMenu& setBackgroundColor(const IColor& color) override;
    IMenu& setDisabledForegroundColor(const IColor& color) override;
    IMenu& setDisabledBackgroundColor(const IColor& color) override;
    IMenu& setHiliteForegroundColor(const IColor& color) override;
    IMenu& setHiliteBackgroundColor(const IColor& color) override;
    IMenu& resetForegroundColor() override;
    IMenu& resetBackgroundColor() override;
    IMenu& resetDisabledForegroundColor() override;
    IMenu& resetDisabledBackgroundColor() override;
    IMenu& resetHiliteForegroundColor() override;
    IMenu& resetHiliteBackgroundColor() override;

    enum ColorArea {
        foreground,
        background,
        disabledForeground,
        disabledBackground,
        hiliteForeground,
        hiliteBackground,
        border
    };
    using IWindow::color, IWindow::setColor;
    // The using declaration above keeps the overloads of IWindow visible, which the two functions
    // here would hide otherwise.
    IColor color(ColorArea area) const;
    IMenu& setColor(ColorArea area, const IColor& color);
    IMenu& enableNotification(Boolean enable = true) override;
    static IWindowNotifyHandler& notifyHandler();

    // IMenuBar adds bits of its own only when extendedOnly is set, and passes this answer on
    // unchanged when it is not.
    unsigned long platformStyleBits(const IWindow::Style& style,
                                    Boolean extendedOnly = false) const override;

protected:
    // For derived classes that get their window later in their own constructor, as IMenuBar does
    // with startHandlingEventsFor() or wrapWindow(). Until then there is no menu to send messages
    // to.
    IMenu() = default;
    // Friendship with Cursor is not inherited, so derived classes read the position through this.
    static long positionOf(const Cursor& cursor) { return cursor.position; }
    // Names an item by its place instead of its id, for messages where an id could mean several
    // items.
    static IEventParameter1 placeOf(const Cursor& cursor);
    void insertItem(IMenuItem& item, unsigned long submenuId = 0);
    static void requireBitmap(const IMenuItem& item, const IExceptionLocation& location);
    // To the window, which lasts longer than this object.
    void leaveBitmapsTo(const IWindowHandle& menu) const;

private:
    // Finds the window that gets the messages for a submenu id, so that the callers need not tell
    // the menu itself from its submenus.
    IWindowHandle targetOf(unsigned long submenuId) const;
    void setAttribute(unsigned long id, unsigned short attribute, bool on);
    IMenuHandle loadSubmenu(const IResourceId& submenu) const;
    void keepBitmap(const IMenuItem& item);
    IMenu& hang(IMenuItem& item, const IMenuHandle& submenu);

    std::vector<IBitmapHandle> bitmaps; // stay loaded as long as the menu
};
