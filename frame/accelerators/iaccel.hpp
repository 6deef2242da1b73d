// The accelerator table that is in force in a window, or in all windows of the thread. The one that
// was there comes back when the object goes. Tables that are set belong to the object.
//
// The thread's table sends its commands to the active window. A message box leaves them to its
// owner, and so do the dialogs for files and fonts; the help window leaves them to the one where
// the user was. The ICommandHandler of a program's own dialog has to pass on what it doesn't know,
// by owner()->sendEvent(event). An open menu closes for function keys and for keys with Ctrl, which
// then give their commands. Other keys choose in the menu.
//
// The thread has a table from the start, with F1, Alt+F4 and Alt+Space. One that takes its place
// has to hold these, too:
//
//   #include <iacctbl.hpp>
//   IAcceleratorTable keys(true);
//   keys.addKey(IAcceleratorKey(IKey::kF5, IKey::kNoModifier, ICommand::kCommand, 11));
//   IAccelerator forAllWindows(keys.handle());
#pragma once
#include "iguihndl.hpp"

class IResourceId;
class IWindow;

class IAccelerator : public IBase
{
public:
    // Without a window for the whole thread.
    explicit IAccelerator(const IAccelTblHandle& table, IWindow* window = nullptr);
    explicit IAccelerator(const IResourceId& table, IWindow* window = nullptr);
    explicit IAccelerator(unsigned long table, IWindow* window = nullptr);
    ~IAccelerator();
    IAccelerator(const IAccelerator&) = delete;
    IAccelerator& operator=(const IAccelerator&) = delete;

    IAccelerator& set(const IAccelTblHandle& table);
    IAccelerator& set(const IResourceId& table);
    IAccelerator& set(unsigned long table); // a resource of the program
    // One step back.
    IAccelerator& restorePrevious();
    // No table at all.
    IAccelerator& remove();
    Boolean isSet() const { return hasTable; }
    IWindowHandle windowHandle() const { return window; } // 0 for the whole thread
    // The one in force, whoever set it.
    IAccelTblHandle handle() const;

private:
    explicit IAccelerator(IWindow* window);
    void putInForce(const IAccelTblHandle& table) const;

    IWindowHandle window;
    IAccelTblHandle current, previous, initial;
    bool hasTable = false;
};
