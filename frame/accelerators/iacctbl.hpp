// A table of accelerator keys to work on. Made from a window, it gives its changes to the window as
// they are made, unless they are told not to.
//
//   IAcceleratorTable keys(&frame);
//   keys.addKey(IAcceleratorKey("p", IKey::kCtrl, ICommand::kCommand, 11));
#pragma once
#include "iacckey.hpp"
#include "iguihndl.hpp"
#include "ikeysset.hpp"
#include "ireslib.hpp"

class IWindow;

class IAcceleratorTable : public IBase
{
    using KeySet = IKeySortedSet<IAcceleratorKey, &IAcceleratorKey::compareKey>;

public:
    class Cursor : public IVBase
    {
    public:
        explicit Cursor(const IAcceleratorTable& table) : position(table.keys) {}
        virtual Boolean setToFirst() { return position.setToFirst(); }
        virtual Boolean setToNext() { return position.setToNext(); }
        virtual Boolean isValid() const { return position.isValid(); }
        virtual void invalidate() { position.invalidate(); }

    private:
        friend IAcceleratorTable;
        KeySet::Cursor position;
    };

    explicit IAcceleratorTable(const IWindow* window);
    explicit IAcceleratorTable(const IResourceId& table);
    template <IResourceNumber Id>
    explicit IAcceleratorTable(Id table) // 0 for an empty one
    {
        if (table)
            *this = IAcceleratorTable(IResourceId(table));
    }
    explicit IAcceleratorTable(const IAccelTblHandle& table);
    // Empty, or with the keys of the thread.
    explicit IAcceleratorTable(Boolean fromThread = false);

    IAcceleratorTable& initialize(const IAccelTblHandle& table);
    // A new table of the window system, the caller's to destroy; none without keys.
    IAccelTblHandle handle() const;
    static Boolean destroyHandle(const IAccelTblHandle& table);

    unsigned long numberOfKeys() const { return keys.numberOfElements(); }
    Boolean containsKey(const IAcceleratorKey& key) const;
    Boolean locateKey(const IAcceleratorKey& key, Cursor& cursor) const;
    IAcceleratorKey keyAt(const Cursor& cursor) const;

    // A key that is there already stays as it is.
    IAcceleratorTable& addKey(const IAcceleratorKey& key, Boolean updateWindow = true);
    IAcceleratorTable& addOrReplaceKey(const IAcceleratorKey& key, Boolean updateWindow = true);
    IAcceleratorTable& removeKey(const IAcceleratorKey& key, Boolean updateWindow = true);
    // The same key, with another command.
    IAcceleratorTable& replaceAt(const Cursor& cursor, const IAcceleratorKey& key,
                                 Boolean updateWindow = true);
    IAcceleratorTable& removeAt(Cursor& cursor, Boolean updateWindow = true);
    IAcceleratorTable& removeAll(Boolean updateWindow = true);

private:
    IAcceleratorTable& changed(Boolean updateWindow);

    IWindowHandle window;
    KeySet keys;
};
