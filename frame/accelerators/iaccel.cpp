#include "iaccel.hpp"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "ithread.hpp"
#include "iwindow.hpp"
#include "platform/window/accelerators.h"

IAccelerator::IAccelerator(IWindow* window) : window(window ? window->handle() : IWindowHandle())
{
    IThread::current().initializeGUI();
    initial = handle();
}
IAccelerator::IAccelerator(const IAccelTblHandle& table, IWindow* window) : IAccelerator(window)
{
    set(table);
}
IAccelerator::IAccelerator(const IResourceId& table, IWindow* window) : IAccelerator(window)
{
    set(table);
}
IAccelerator::IAccelerator(unsigned long table, IWindow* window)
    : IAccelerator(IResourceId(table), window)
{}

IAccelerator::~IAccelerator()
{
    try {
        if (!window || window.isValid())
            putInForce(initial);
        for (const IAccelTblHandle& table :
             {current, previous == current ? IAccelTblHandle() : previous})
            if (table && table != initial && !WinDestroyAccelTable(table))
                IException::throwGUIError("WinDestroyAccelTable", IEXCEPTION_LOCATION());
    } catch (IException&) {
        // It is in the log.
    }
}

IAccelTblHandle IAccelerator::handle() const
{
    return WinQueryAccelTable(IThread::current().anchorBlock(), window);
}

void IAccelerator::putInForce(const IAccelTblHandle& table) const
{
    if (!WinSetAccelTable(IThread::current().anchorBlock(), table, window))
        IException::throwGUIError("ISETACCELTABLE", IEXCEPTION_LOCATION());
}

IAccelerator& IAccelerator::set(const IAccelTblHandle& table)
{
    if (!table)
        return *this;
    putInForce(table);
    hasTable = true;
    if (current) {
        if (previous && previous != initial && previous != current && previous != table)
            WinDestroyAccelTable(previous);
        previous = current;
    }
    current = table;
    return *this;
}
IAccelerator& IAccelerator::set(const IResourceId& table)
{
    return set(table.resourceLibrary().loadAccelTable(table));
}
IAccelerator& IAccelerator::set(unsigned long table) { return set(IResourceId(table)); }

IAccelerator& IAccelerator::restorePrevious()
{
    if (!current)
        return *this;
    if (current != initial && current != previous)
        WinDestroyAccelTable(current);
    current = std::exchange(previous, {});
    const bool hadPrevious = current;
    set(hadPrevious ? current : initial);
    hasTable = hadPrevious;
    return *this;
}

IAccelerator& IAccelerator::remove()
{
    if (current && current != previous && current != initial)
        WinDestroyAccelTable(std::exchange(current, {}));
    putInForce({});
    hasTable = false;
    return *this;
}
