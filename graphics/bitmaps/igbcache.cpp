/*
 * Finds, adds and removes shared pictures, each time under the lock of IResourceLibrary. A search
 * by handle uses the hash key; one by id or name walks through all entries. The lock ends with the
 * call, so it does not protect the entry that is returned.
 */
#include "igbcache.hpp"
#include "ireslib.hpp"
#include "ireslock.hpp"

template <class Condition>
IGBitmapCache::Entry* IGBitmapCache::findWhere(Condition matches) const
{
    IResourceLock lock(IResourceLibrary::tableLock());
    for (Entry* entry : entries)
        if (matches(*entry))
            return entry;
    return nullptr;
}

IGBitmapCache::Entry* IGBitmapCache::find(unsigned long id, const IString& name,
                                          const ISize& size) const
{
    return findWhere([&](const Entry& entry) {
        return entry.id == id && entry.size == size && entry.name == name;
    });
}

IGBitmapCache::Entry* IGBitmapCache::findByHandle(unsigned long handle) const
{
    IResourceLock lock(IResourceLibrary::tableLock());
    Entries::Cursor cursor(entries);
    return entries.locateElementWithKey(handle, cursor) ? cursor.element() : nullptr;
}

IGBitmapCache::Entry* IGBitmapCache::findByName(const IString& name) const
{
    return findWhere([&](const Entry& entry) { return entry.name == name; });
}

void IGBitmapCache::add(Entry* entry)
{
    IResourceLock lock(IResourceLibrary::tableLock());
    entries.add(entry);
}

void IGBitmapCache::remove(const Entry& entry)
{
    IResourceLock lock(IResourceLibrary::tableLock());
    Entries::Cursor place(entries);
    entries.locateElementWithKey(entry.handle, place);
    // Several entries may have the same handle, so the search goes on to this very one. An entry
    // that is not in the table changes nothing, and the one removed is not deleted here.
    while (place.isValid() && place.element() != &entry)
        entries.locateNextElementWithKey(entry.handle, place);
    if (place.isValid())
        entries.removeAt(place);
}
