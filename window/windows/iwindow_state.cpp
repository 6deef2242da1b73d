// Messages, focus, state, painting and the children of a window.
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "ithread.hpp"
#include "iwindow_data.h"
#include "librarymessages.h"
#include "platform/graphics/errors.h"
#include "platform/window/accelerators.h"
#include "platform/window/dialogs.h"
#include "windowwatch.h"
#include <utility>

// Carries out an IWindow's dealings with the window system: events, focus, pointer capture,
// visibility, painting, window words, accelerators and the walk over its children. Overloads lead
// into one another until a single one makes the system call; an event type first becomes a message
// id here, with 0 for a type that has no case. Some calls turn a refusal into an exception, others
// ignore the outcome. The accelerator table and help id are kept in data, while a ChildCursor
// keeps an open enumeration between its calls and ends it when destroyed.
static unsigned long messageFor(IWindow::EventType type)
{
    switch (type) {
    case IWindow::command:
        return WM_COMMAND;
    case IWindow::systemCommand:
        return WM_SYSCOMMAND;
    case IWindow::control:
        return WM_CONTROL;
    case IWindow::help:
        return WM_HELP;
    case IWindow::character:
        return WM_CHAR;
    default:
        return 0;
    }
}

void IWindow::postEvent(unsigned long eventId, const IEventParameter1& parameter1,
                        const IEventParameter2& parameter2) const
{
    handle().postEvent(eventId, parameter1, parameter2);
}
void IWindow::postEvent(const IEvent& event) const
{
    postEvent(event.eventId(), event.parameter1(), event.parameter2());
}
void IWindow::postEvent(EventType type, const IEventParameter1& parameter1,
                        const IEventParameter2& parameter2) const
{
    postEvent(messageFor(type), parameter1, parameter2);
}

IEventResult IWindow::sendEvent(unsigned long eventId, const IEventParameter1& parameter1,
                                const IEventParameter2& parameter2) const
{
    return handle().sendEvent(eventId, parameter1, parameter2);
}
IEventResult IWindow::sendEvent(const IEvent& event) const
{
    return sendEvent(event.eventId(), event.parameter1(), event.parameter2());
}
IEventResult IWindow::sendEvent(EventType type, const IEventParameter1& parameter1,
                                const IEventParameter2& parameter2) const
{
    return sendEvent(messageFor(type), parameter1, parameter2);
}

IWindow& IWindow::setFocus()
{
    setInterruption({}); // the program decides where the user goes on
    WinSetFocus(WINDOW_DESKTOP, handle());
    return *this;
}
IBase::Boolean IWindow::hasFocus() const { return WinQueryFocus(WINDOW_DESKTOP) == handle(); }

// Capture is refused while any window holds the pointer, this one included, so a second
// capturePointer(true) without a release throws. Releasing does nothing unless this window is the
// holder, which keeps it from taking the pointer away from another window.
IWindow& IWindow::capturePointer(Boolean capture)
{
    if (capture) {
        const bool isCaptured =
            pointerCapture() ? fail(WINERR_POINTER_TAKEN) : WinSetCapture(WINDOW_DESKTOP, handle());
        if (!isCaptured)
            IException::throwGUIError(
                "WinSetCapture", IExceptionLocation::in(
                                     "iwindow2", "IWindow::capturePointer(IBase::Boolean)", 2517));
    } else if (hasPointerCaptured()) {
        WinSetCapture(WINDOW_DESKTOP, 0);
    }
    return *this;
}
IWindow& IWindow::releasePointer() { return capturePointer(false); }
IBase::Boolean IWindow::hasPointerCaptured() const { return pointerCapture() == handle(); }
IWindowHandle IWindow::pointerCapture() { return WinQueryCapture(WINDOW_DESKTOP); }

IWindow& IWindow::show(Boolean show)
{
    WinShowWindow(handle(), show);
    return *this;
}
IWindow& IWindow::hide() { return show(false); }
IBase::Boolean IWindow::isVisible() const { return WinIsWindowVisible(handle()); }
// A visible window can still be wholly covered by others; isShowing() asks whether some part can
// really be seen.
IBase::Boolean IWindow::isShowing() const { return WinIsWindowShowing(handle()); }

// A window that is disabled hands the focus to its owner, or to its parent.
IWindow& IWindow::enable(Boolean enable)
{
    // The watch has to note the handle before the call, while this object surely exists.
    const IWindowWatch self(*this);
    // Asked before disabling, since the answer must describe the focus as it was before the call.
    const bool givesFocus = !enable && hasFocus();
    WinEnableWindow(handle(), enable);
    // From here on members are used again, so a deleted object has to leave first.
    if (!givesFocus || self.isGone())
        return *this;
    const Interruption interruption = lastInterruption();
    // The owner comes first and the parent only stands in: with no owner, or one that is no longer
    // valid, the parent gets the focus. If neither is valid, the focus is left as it is.
    for (IWindow* heir : {owner(), parent()})
        if (heir && heir->isValid()) {
            heir->setFocus();
            // setFocus() has just cleared the interruption. Putting the saved one back keeps this
            // handover from counting as a choice of the program.
            setInterruption(interruption);
            break;
        }
    return *this;
}
IWindow& IWindow::disable() { return enable(false); }
IBase::Boolean IWindow::isEnabled() const { return WinIsWindowEnabled(handle()); }

IWindow& IWindow::enableUpdate(Boolean enable)
{
    WinEnableWindowUpdate(handle(), enable);
    return *this;
}
IWindow& IWindow::disableUpdate() { return enableUpdate(false); }

IBase::Boolean IWindow::isGroup() const { return style() & WS_GROUP; }
IBase::Boolean IWindow::isTabStop() const { return style() & WS_TABSTOP; }

IWindow& IWindow::refresh(RefreshType type)
{
    const IWindowHandle window = handle(); // painting may delete this object
    // Two tests cover three cases: immediate only updates, paintAll only invalidates, and any
    // other type does both. With immediate alone, just the area that was already invalid gets
    // painted.
    if (type != immediate)
        WinInvalidateRect(window, nullptr, true);
    if (type != paintAll)
        WinUpdateWindow(window);
    return *this;
}

IWindow& IWindow::refresh(const IRectangle& rectangle, Boolean immediate)
{
    const IWindowHandle window = handle();
    // The system wants the rectangle in its native coordinates, and the conversion depends on the
    // present size of the window.
    const PelRect area = ICoordinateOrigin::toNative(rectangle, size()).asRECTL();
    WinInvalidateRect(window, &area, true);
    // Here the parameter hides the enumerator of the same name. The area has been invalidated in
    // either case; the flag only decides whether painting waits.
    if (immediate)
        WinUpdateWindow(window);
    return *this;
}

IWindow& IWindow::refresh(Boolean isImmediate)
{
    // True thus paints what is already invalid without adding to it, and false marks the whole
    // window for later painting.
    return refresh(isImmediate ? immediate : paintAll);
}

void IWindow::showEmphasis(unsigned long) {}
void IWindow::hideEmphasis() {}

IPresSpaceHandle IWindow::presSpace() const
{
    // The caller has to hand the space back through releasePresSpace(). A null one is thrown as an
    // error, so callers needn't test the result.
    const IPresSpaceHandle space = WinGetPS(handle());
    if (!space)
        IException::throwGUIError(
            "WinGetPS", IExceptionLocation::in("iwindow2", "IWindow::presSpace() const", 1146));
    return space;
}

void IWindow::releasePresSpace(const IPresSpaceHandle& space) const
{
    if (!WinReleasePS(space))
        IException::throwLibraryError(
            LibraryMessage::spaceNotReleased,
            IExceptionLocation::in(
                "iwindow2", "IWindow::releasePresSpace(const IPresSpaceHandle&) const", 1172));
}

IRectangle IWindow::defaultEmptyRectangle() const { return {}; }

IWindowHandle IWindow::defaultPushButton() const
{
    if (!isFrameWindow())
        return {};
    // The cursor asks for a window that isn't const but reads just its handle. Being local, it
    // also ends the enumeration when the loop returns early.
    ChildCursor cursor(const_cast<IWindow&>(*this));
    // Direct children are asked in turn for their dialog code, and the first that reports itself
    // as the default wins. If none does, the result is a null handle.
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
        if (childAt(cursor).sendEvent(WM_QUERYDLGCODE) & DLGC_DEFAULT)
            return childAt(cursor);
    return {};
}

IWindowHandle IWindow::matchForMnemonic(unsigned short) const { return {}; }

unsigned long IWindow::windowULong(long index) const
{
    if (index == QWL_USER) // has room for an address
        return reinterpret_cast<unsigned long>(WinQueryWindowPtr(handle(), index));
    return WinQueryWindowULong(handle(), index);
}
unsigned short IWindow::windowUShort(long index) const
{
    return WinQueryWindowUShort(handle(), index);
}
IMessageQueueHandle IWindow::messageQueue() const { return windowULong(QWL_QUEUE); }

IWindow& IWindow::setWindowData(long index, unsigned long value)
{
    // The choice has to match the one in windowULong(), so that a value stored under QWL_USER is
    // read back by the same kind of call.
    const bool isSet = index == QWL_USER
                           ? WinSetWindowPtr(handle(), index, reinterpret_cast<void*>(value))
                           : WinSetWindowULong(handle(), index, value);
    if (!isSet)
        IException::throwGUIError(
            "WinSetWindowULong",
            IExceptionLocation::in("iwindow2", "IWindow::setWindowData(long,unsigned long)", 2397));
    return *this;
}

// The type of the value picks the width: an unsigned short comes here and writes 16 bits, an
// unsigned long goes to the overload above.
IWindow& IWindow::setWindowData(long index, unsigned short value)
{
    if (!WinSetWindowUShort(handle(), index, value))
        IException::throwGUIError(
            "WinSetWindowUShort",
            IExceptionLocation::in("iwindow2", "IWindow::setWindowData(long,unsigned short)",
                                   2382));
    return *this;
}

IWindow& IWindow::setAcceleratorHandle(const IAccelTblHandle& table)
{
    // The window owns the table it is given, so the former one is destroyed unless the same table
    // is set again. The member changes first and keeps the new table even if the call below fails
    // and throws.
    const IAccelTblHandle old = std::exchange(data->accelerators, table);
    if (old && old != table)
        WinDestroyAccelTable(old);
    if (!WinSetAccelTable(IThread::current().anchorBlock(), table, handle()))
        IException::throwGUIError(
            "ISETACCELTABLE",
            IExceptionLocation::in("iwindow2",
                                   "IWindow::setAcceleratorHandle(const IAccelTblHandle&)", 2632));
    return *this;
}

// The window takes over a table that somebody else has set. The one before stays, as an
// IAccelerator may have put it aside only for a while.
IAccelTblHandle IWindow::acceleratorHandle() const
{
    // Asking has an effect: the table stored here is the one that the next setAcceleratorHandle()
    // destroys when it sets a different one.
    return data->accelerators = WinQueryAccelTable(IThread::current().anchorBlock(), handle());
}

IWindow& IWindow::setHelpId(unsigned long helpId)
{
    data->helpId = helpId;
    return *this;
}
unsigned long IWindow::helpId() const { return data->helpId; }

// Just the handle is kept; no enumeration is open until setToFirst().
IWindow::ChildCursor::ChildCursor(IWindow& window) : parent(window.handle()) {}

IWindow::ChildCursor::~ChildCursor()
{
    try {
        // An exception must not leave a destructor. Naming the class fixes which invalidate()
        // runs.
        ChildCursor::invalidate();
    } catch (IException&) { // logged when it was thrown
    }
}

// After the end of a walk this stays at the end; invalidate() starts anew.
IBase::Boolean IWindow::ChildCursor::setToFirst()
{
    // An open enumeration without a current child means that the walk has run out.
    if (enumeration && !current)
        return setToNext();
    // Called in the middle of a walk, this ends the open enumeration before its handle is
    // overwritten below.
    invalidate();
    enumeration = WinBeginEnumWindows(parent);
    if (!enumeration)
        IException::throwGUIError(
            "WinBeginEnumWindows",
            IExceptionLocation::in("iwindow3", "IWindow::ChildCursor::setToFirst()", 445));
    return setToNext();
}

IBase::Boolean IWindow::ChildCursor::setToNext()
{
    // Without an open enumeration nothing is fetched, so setToNext() doesn't start a walk by
    // itself.
    if (enumeration)
        current = WinGetNextWindow(enumeration);
    return isValid();
}

IBase::Boolean IWindow::ChildCursor::isValid() const { return current != 0; }

void IWindow::ChildCursor::invalidate()
{
    if (enumeration && !WinEndEnumWindows(enumeration))
        IException::throwGUIError(
            "WinEndEnumWindows",
            IExceptionLocation::in("iwindow3", "IWindow::ChildCursor::invalidate()", 497));
    // Reached only when the enumeration has ended or there was none; after a failure both members
    // keep their values.
    enumeration = 0;
    current = {};
}

// Null before the first child and after the last.
IWindowHandle IWindow::childAt(const ChildCursor& cursor) { return cursor.current; }
