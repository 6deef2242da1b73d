// A submenu while it shows, as IMenuHandler::menuShowing gets it. What is changed through this
// object is changed back when the menu closes. It neither owns the menu nor receives its events. An
// item's key goes by what IMenuBar has made of the item.
//
//   #include <imenuhdr.hpp>
//   struct LetterMenu : IMenuHandler
//   {
//       Boolean menuShowing(IMenuEvent& event, ISubmenu& menu) override
//       {
//           return event.menuItemId() == 10 && (menu.checkItem(11), true);
//       }
//   } letterMenu;
//   letterMenu.handleEventsFor(&frame);
#pragma once
#include "imenu.hpp"

class ISubmenu : public IMenu
{
public:
    class Cursor : public IMenu::Cursor
    {
    public:
        explicit Cursor(const ISubmenu& menu) : IMenu::Cursor(menu) {}

    private:
        friend ISubmenu;
        explicit Cursor(const IMenu::Cursor& cursor) : IMenu::Cursor(cursor) {}
    };

    explicit ISubmenu(const IMenuHandle& menu) : menu(menu) {}
    ~ISubmenu() override;
    IWindowHandle handle() const override { return menu.value(); }
    IMenuHandle menuHandle() const override { return menu; }

    // Items always go into this very menu.
    ISubmenu& addItem(IMenuItem& item, unsigned long = 0) override;
    ISubmenu& addText(unsigned long id, const char* text, unsigned long = 0) override;
    ISubmenu& addText(unsigned long id, const IResourceId& text, unsigned long = 0) override;
    ISubmenu& addBitmap(unsigned long id, const IBitmapHandle& bitmap, unsigned long = 0) override;
    ISubmenu& addBitmap(unsigned long id, const IResourceId& bitmap, unsigned long = 0) override;
    ISubmenu& addBitmap(unsigned long id, unsigned long bitmap, unsigned long = 0) override;
    ISubmenu& addSeparator(unsigned long id, unsigned long) override;
    ISubmenu& addSeparator(unsigned long id = 0) override;
    ISubmenu& setItem(const IMenuItem& item) override;
    ISubmenu& setText(unsigned long id, const char* text) override;
    ISubmenu& setText(unsigned long id, const IResourceId& text) override;
    ISubmenu& setBitmap(unsigned long id, const IBitmapHandle& bitmap) override;
    ISubmenu& setBitmap(unsigned long id, const IResourceId& bitmap) override;
    ISubmenu& setBitmap(unsigned long id, unsigned long bitmap) override;
    ISubmenu& deleteItem(unsigned long id) override;
    ISubmenu& setSubmenu(unsigned long id, const IResourceId& submenu) override;
    ISubmenu& removeSubmenu(unsigned long id) override;
    ISubmenu& checkItem(unsigned long id, Boolean check = true) override;
    ISubmenu& uncheckItem(unsigned long id) override;
    ISubmenu& enableItem(unsigned long id, Boolean enable = true) override;
    ISubmenu& disableItem(unsigned long id) override;

    virtual ISubmenu& undo();

    // Changes leave the cursor where it is.
    Cursor cursor(unsigned long id) const { return Cursor(IMenu::cursor(id)); }
    virtual IMenuItem elementAt(const Cursor& cursor) const;
    virtual ISubmenu& deleteAt(Cursor& cursor);
    virtual ISubmenu& removeSubmenuAt(Cursor& cursor);
    virtual ISubmenu& add(IMenuItem& item, Cursor& cursor);
    virtual ISubmenu& addAsNext(IMenuItem& item, Cursor& cursor);
    virtual ISubmenu& addAt(IMenuItem& item, Cursor& cursor); // the older names
    virtual ISubmenu& addNextAt(IMenuItem& item, Cursor& cursor);
    // The cursors of other menus don't serve here: these throw.
    IMenuItem elementAt(const IMenu::Cursor& cursor) const override;
    ISubmenu& deleteAt(IMenu::Cursor& cursor) override;
    ISubmenu& removeSubmenuAt(IMenu::Cursor& cursor) override;
    ISubmenu& add(IMenuItem& item, IMenu::Cursor& cursor) override;
    ISubmenu& addAsNext(IMenuItem& item, IMenu::Cursor& cursor) override;
    ISubmenu& addAt(IMenuItem& item, IMenu::Cursor& cursor) override;
    ISubmenu& addNextAt(IMenuItem& item, IMenu::Cursor& cursor) override;

private:
    enum ChangeKind { removed, added, changed };
    struct Change
    {
        ChangeKind kind;
        IMenuItem item;           // as it was
        std::uint32_t number = 0; // the menu's own for the item: ids may be the same
    };
    void noteChange(const IMenuItem& before);
    void takeOut(const Cursor& cursor);
    void deleteNumber(std::uint32_t number);
    bool hasItem(unsigned long id) const;

    IMenuHandle menu;
    std::vector<Change> changes;
};
