// Pictures that the library shares, and their uses. An equal load finds the one that is there; the
// handle classes (ireshndl.hpp) count, and the last one ends the picture. There is a table of the
// bitmaps and one of the pointers; both are IResourceLibrary's.
#pragma once
#include "ihshkb.hpp"
#include "ipair.hpp"
#include "istring.hpp"

class IGBitmapCache
{
public:
    // The id of a picture that comes from no resource, or was changed.
    static constexpr unsigned long noResource = 999;

    struct Entry
    {
        Entry(unsigned long id, unsigned long handle, const IString& name, const ISize& size = {})
            : id(id), handle(handle), name(name), size(size), isFromResource(id != noResource)
        {}

        unsigned long id; // of the resource
        unsigned long handle;
        IString name;        // of the library or picture file that it came from, if any
        ISize size;          // that was asked for, if any
        bool isFromResource; // also a changed picture
        unsigned long useCount = 0;
    };

    // The first that matches, or null.
    Entry* find(unsigned long id, const IString& name, const ISize& size = {}) const;
    Entry* findByHandle(unsigned long handle) const;
    Entry* findByName(const IString& name) const;

    // Entries belong to who adds them, until IResourceLibrary::removeRef deletes them.
    void add(Entry* entry);
    void remove(const Entry& entry);

private:
    using Entries = IHashKeyBag<Entry*, &Entry::handle>;

    template <class Condition>
    Entry* findWhere(Condition matches) const;

    Entries entries{100};
};
