#include "iacctbl.hpp"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "ithread.hpp"
#include "iwindow.hpp"
#include "platform/window/accelerators.h"
#include <vector>

IAcceleratorTable::IAcceleratorTable(const IWindow* window)
{
    if (!window)
        return;
    initialize(window->acceleratorHandle());
    this->window = window->handle();
}

IAcceleratorTable::IAcceleratorTable(const IResourceId& table)
{
    const IAccelTblHandle loaded = table.resourceLibrary().loadAccelTable(table);
    initialize(loaded);
    destroyHandle(loaded);
}

IAcceleratorTable::IAcceleratorTable(const IAccelTblHandle& table) { initialize(table); }

IAcceleratorTable::IAcceleratorTable(Boolean fromThread)
{
    if (!fromThread)
        return;
    IThread::current().initializeGUI();
    initialize(WinQueryAccelTable(IThread::current().anchorBlock(), WINDOW_NONE));
}

IAcceleratorTable& IAcceleratorTable::initialize(const IAccelTblHandle& table)
{
    keys.removeAll();
    if (!table)
        return *this;
    std::vector<std::uint16_t> buffer(WinCopyAccelTable(table, nullptr, 0) / 2);
    auto* copy = reinterpret_cast<AcceleratorTable*>(buffer.data());
    if (buffer.empty() || !WinCopyAccelTable(table, copy, 2 * buffer.size()))
        IException::throwGUIError("ICOPYACCELTABLE", IEXCEPTION_LOCATION());
    for (unsigned index = 0; index < copy->count; ++index)
        keys.add(IAcceleratorKey(copy->entries()[index]));
    return *this;
}

IAccelTblHandle IAcceleratorTable::handle() const
{
    if (keys.isEmpty())
        return {};
    const unsigned codePage = WinQueryCp(IThread::current().messageQueue());
    std::vector<std::uint16_t> buffer{static_cast<std::uint16_t>(numberOfKeys()),
                                      static_cast<std::uint16_t>(codePage)};
    for (const IAcceleratorKey& key : keys) {
        const Accelerator entry = key.platformEntry();
        buffer.insert(buffer.end(), {entry.flags, entry.key, entry.command});
    }
    return WinCreateAccelTable(IThread::current().anchorBlock(),
                               reinterpret_cast<const AcceleratorTable*>(buffer.data()));
}

IBase::Boolean IAcceleratorTable::destroyHandle(const IAccelTblHandle& table)
{
    return WinDestroyAccelTable(table);
}

// ---- Keys

IBase::Boolean IAcceleratorTable::containsKey(const IAcceleratorKey& key) const
{
    return keys.containsElementWithKey(key.compareKey());
}
IBase::Boolean IAcceleratorTable::locateKey(const IAcceleratorKey& key, Cursor& cursor) const
{
    return keys.locateElementWithKey(key.compareKey(), cursor.position);
}
IAcceleratorKey IAcceleratorTable::keyAt(const Cursor& cursor) const
{
    return keys.elementAt(cursor.position);
}

IAcceleratorTable& IAcceleratorTable::changed(Boolean updateWindow)
{
    if (!updateWindow || !window)
        return *this;
    if (!window.isValid())
        window = {};
    else if (IWindow* object = IWindow::windowWithHandle(window))
        object->setAcceleratorTable(this);
    return *this;
}

IAcceleratorTable& IAcceleratorTable::addKey(const IAcceleratorKey& key, Boolean updateWindow)
{
    keys.add(key);
    return changed(updateWindow);
}
IAcceleratorTable& IAcceleratorTable::addOrReplaceKey(const IAcceleratorKey& key,
                                                      Boolean updateWindow)
{
    keys.addOrReplaceElementWithKey(key);
    return changed(updateWindow);
}
IAcceleratorTable& IAcceleratorTable::removeKey(const IAcceleratorKey& key, Boolean updateWindow)
{
    keys.removeElementWithKey(key.compareKey());
    return changed(updateWindow);
}
IAcceleratorTable& IAcceleratorTable::replaceAt(const Cursor& cursor, const IAcceleratorKey& key,
                                                Boolean updateWindow)
{
    keys.replaceAt(cursor.position, key);
    return changed(updateWindow);
}
IAcceleratorTable& IAcceleratorTable::removeAt(Cursor& cursor, Boolean updateWindow)
{
    keys.removeAt(cursor.position);
    return changed(updateWindow);
}
IAcceleratorTable& IAcceleratorTable::removeAll(Boolean updateWindow)
{
    keys.removeAll();
    return changed(updateWindow);
}

// ---- What windows do with such tables

IWindow& IWindow::setAcceleratorTable(const IAcceleratorTable* table)
{
    return setAcceleratorHandle(table ? table->handle() : IAccelTblHandle());
}
IAcceleratorTable IWindow::acceleratorTable() const { return IAcceleratorTable(this); }
