// The life of a window object, and what it knows of its window.
#include "iwindow.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "iwcname.hpp"
#include "iwindow_data.h"
#include "librarymessages.h"
#include "styleflags.h"
#include "windowwatch.h"
#include <atomic>

// Atomic, since one thread may set it while another creates a window. constinit gives it its value
// before any constructor of a static object runs, so windows made that early find it set.
static constinit std::atomic<IWindow::SiblingOrder> ordering = IWindow::behindSiblings;

// The desktop as owner counts as none. The answer is kept as a flag, so whatever changes parent or
// owner has to ask again, as setParent() and setOwner() do.
static bool isPrimary(WindowHandle window)
{
    const WindowHandle owner = WinQueryWindow(window, QW_OWNER);
    return WinQueryWindow(window, QW_PARENT) == WINDOW_DESKTOP &&
           (owner == WINDOW_NONE || owner == WINDOW_DESKTOP);
}

// The data starts with one use, the object's own, which the destructor gives up.
IWindow::IWindow(Flags flags) : data(new IWindowData(*this, static_cast<std::uint32_t>(flags))) {}
IWindow::IWindow() : IWindow(Flags{IWindowData::autoDestroy | IWindowData::cachesMinimumSize}) {}

IWindow::IWindow(const IWindowHandle& handle) : IWindow(Flags{IWindowData::cachesMinimumSize})
{
    // The delegated constructor has finished here, so an exception from now on runs ~IWindow,
    // which gives up the data.
    if (!handle)
        IException::assertParameter(
            "handle!=0",
            IExceptionLocation::in("iwindow2", "IWindow::IWindow(const IWindowHandle&)", 198));
    startHandlingEventsFor(handle);
}

IWindow::IWindow(unsigned long id, IWindow* parent) : IWindow(Flags{IWindowData::cachesMinimumSize})
{
    startHandlingEventsFor(id, parent);
}

// Whatever fails, the rest of the destruction goes on.
template <class Step>
static void destroyStep(const Step& step)
{
    // An exception that left the destructor would end the program. One of the library's is logged;
    // any other is dropped.
    try {
        step();
    } catch (IException& exception) {
        exception.addLocation(IExceptionLocation::in("iwindow2", "IWindow::~IWindow()"))
            .logExceptionData();
    } catch (...) {
    }
}

IWindow::~IWindow()
{
    // Observers come first, while window, handlers and data are all still there. Parent and window
    // follow, as leaveParent() has to ask the window for its parent before releaseWindow() lets go
    // of it.
    destroyStep([this] {
        if (isEnabledForNotification())
            IWindow::notifyObservers(deleteId);
    });
    silenceHandlers();
    if (isValid())
        destroyStep([this] { leaveParent(); });
    if (isValid())
        destroyStep([this] { releaseWindow(); });
    destroyStep([this] { windowDestroyed(); });
    // A dispatch that holds a use of the data learns from the null that the object is gone.
    // removeUse() may delete the data, so nothing may touch it afterwards.
    data->object = nullptr;
    data->notification.reset();
    data->removeUse();
    forgetFoundWindows();
}

void IWindow::silenceHandlers()
{
    // Entries are marked and not taken out, since a walk may stand on one. A second call does no
    // harm: a derived destructor may have made the first.
    if (data->handlers)
        for (IHandlerEntry& entry : *data->handlers)
            entry.isRemoved = true;
}

void IWindow::leaveParent()
{
    IWindow* parent = this->parent();
    // A window that was only wrapped stays where it is, so its parent has nothing to forget.
    if (parent && isAutoDestroyWindow())
        parent->forgetChild(*this);
    IWindow::setLayoutChanged(windowDeleted);
}

// Destroys the window, or gives one that was only wrapped its old procedure back.
void IWindow::releaseWindow()
{
    if (isAutoDestroyWindow()) {
        if (!isWindowDestroyed()) {
            // Set before the call, because destroying a window sends it messages: code that runs
            // meanwhile sees that it is going. Where the flag is set already, no second
            // destruction is started.
            setWindowDestroyed();
            WinDestroyWindow(windowHandle);
        }
    } else if (data->savedProcedure && data->savedProcedure != libraryWindowProc) {
        // The saved procedure is cleared even if the call fails. The error gets no further than
        // destroyStep(), which logs it.
        if (!WinSubclassWindow(windowHandle, std::exchange(data->savedProcedure, nullptr)))
            IException::throwGUIError(
                "WinSubclassWindow",
                IExceptionLocation::in("iwindow2", "IWindow::~IWindow()", 295));
    }
}

IWindowHandle IWindow::create(unsigned long id, const char* text, unsigned long style,
                              const char* windowClass, const IWindowHandle& parent,
                              const IWindowHandle& owner, const IRectangle& initialRectangle,
                              const void* controlData, const void* presentationParameters,
                              SiblingOrder order)
{
    PelRect around{};
    WinQueryWindowRect(parent ? parent : desktopWindow()->handle(), &around);
    // A window's own rectangle starts at 0,0, so right and top are its width and height: a parent
    // of 640 by 480 gives ISize(640, 480). Without a parent the desktop is the measure.
    const IRectangle place =
        ICoordinateOrigin::toNative(initialRectangle, ISize(around.right, around.top));
    // With behindSiblings each new window goes to the bottom: of A and then B, A stays on top.
    const IWindowHandle created = WinCreateWindow(
        parent, windowClass, text, style, place.left(), place.bottom(), place.width(),
        place.height(), owner, order == behindSiblings ? WINDOW_BOTTOM : WINDOW_TOP, id,
        controlData, presentationParameters);
    if (!created) {
        // A predefined class is its number added to 0xFFFF0000, so the low 16 bits give it back:
        // 0xFFFF0003 becomes 3.
        const auto number = reinterpret_cast<std::uintptr_t>(windowClass) & 0xFFFF;
        IException::throwGUIError(
            "WinCreateWindow: Id=" + IString(id) +
                " Class=" + IString(static_cast<unsigned long>(number)),
            IExceptionLocation::in(
                "iwindow2",
                "IWindow::create(unsigned long,const char*,unsigned long,const char*,const "
                "IWindowHandle&,const IWindowHandle&,const IRectangle&,const void*,const "
                "void*,SiblingOrder)",
                1801));
    }
    return created;
}

IWindow& IWindow::startHandlingEventsFor(const IWindowHandle& window)
{
    static const char function[] = "IWindow::startHandlingEventsFor(const IWindowHandle&)";
    if (!window)
        IException::assertParameter("windowHandle!=0",
                                    IExceptionLocation::in("iwindow2", function, 1528));
    // The object is entered before the window gets the library's procedure, which needs to find it
    // from the first message on.
    addToWindowSet(this, window);
    data->set(IWindowData::primary, isPrimary(window));
    setLayoutChanged(sizeChanged | colorChanged | fontChanged);

    const WindowProcedure previous = WinSubclassWindow(window, libraryWindowProc);
    // If the library's procedure were there already, saving it as the previous one would lead
    // events back to the library instead of on to the window's own class.
    if (!previous || previous == libraryWindowProc)
        IException::assertState("previous != 0 && previous != libraryWindowProc",
                                IExceptionLocation::in("iwindow2", function, 1559));
    // releaseWindow() gives this back to a window that was only wrapped.
    data->savedProcedure = previous;
    return *this;
}

IWindow& IWindow::startHandlingEventsFor(unsigned long id, IWindow* parent)
{
    static const char function[] = "IWindow::startHandlingEventsFor(unsigned long,IWindow*)";
    if (!parent)
        IException::assertParameter("parent != 0",
                                    IExceptionLocation::in("iwindow0", function, 183));
    const IWindowHandle child = handleWithParent(id, parent->handle());
    if (!child)
        IException::throwLibraryError(LibraryMessage::noSuchChild,
                                      IExceptionLocation::in("iwindow0", function, 190));
    return startHandlingEventsFor(child);
}

void IWindow::wrapWindow(const IWindowHandle& window)
{
    // Cleared first: objects of derived classes start with autoDestroy, and if the next call
    // throws, ~IWindow would otherwise destroy a window that isn't the object's own.
    setAutoDestroyWindow(false);
    startHandlingEventsFor(window);
}

void IWindow::wrapWindow(unsigned long id, IWindow* parent)
{
    setAutoDestroyWindow(false);
    startHandlingEventsFor(id, parent);
}

IWindowHandle IWindow::handle() const
{
    if (!isValid())
        IException::throwLibraryError(
            LibraryMessage::windowClosed,
            IExceptionLocation::in("iwindow0", "IWindow::handle() const", 104));
    return windowHandle;
}

// Takes windowHandle itself and not handle(), which calls isValid() and so comes back here: the
// two would call each other without end.
IAnchorBlockHandle IWindow::anchorBlock() const { return WinQueryAnchorBlock(windowHandle); }
unsigned long IWindow::id() const { return WinQueryWindowUShort(handle(), QWS_ID); }

IWindow& IWindow::setId(unsigned long id)
{
    WinSetWindowUShort(handle(), QWS_ID, id);
    // A search by the old id may be remembered. After a change from 10 to 20, a search for 10 must
    // not find this window any more.
    forgetFoundWindows();
    return *this;
}

static IWindow* objectOf(WindowHandle window)
{
    // Desktop and object window are known by fixed values and have objects of their own. Others
    // are looked up in all threads, since a parent or owner may belong to another one.
    switch (window) {
    case WINDOW_NONE:
        return nullptr;
    case WINDOW_DESKTOP:
        return IWindow::desktopWindow();
    case WINDOW_OBJECT:
        return IWindow::objectWindow();
    default:
        return IWindow::windowWithHandle(window, true);
    }
}

IWindow* IWindow::parent() const { return objectOf(WinQueryWindow(handle(), QW_PARENT)); }
IWindow* IWindow::owner() const { return objectOf(WinQueryWindow(handle(), QW_OWNER)); }

IWindow& IWindow::setParent(const IWindow* newParent)
{
    if (!newParent)
        IException::assertParameter(
            "newParent != 0",
            IExceptionLocation::in("iwindow2", "IWindow::setParent(const IWindow*)", 1374));
    const IWindowHandle former = WinQueryWindow(handle(), QW_PARENT);
    // Setting the same parent again tells nobody to forget the child and starts no new layout.
    const bool isOther = former != newParent->handle();
    IWindow* around = isOther ? windowWithHandle(former, true) : nullptr;
    if (around)
        around->forgetChild(*this);
    // Changing the parent can run other code, which may delete this object. The watch lies outside
    // the object and can still tell.
    const IWindowWatch self(*this);
    WinSetParent(handle(), newParent->handle(), true);
    forgetFoundWindows();
    // The former parent may have gone meanwhile too, so it is looked up again by its handle, and
    // the old pointer is only compared until it proves to be the same.
    if (around && windowWithHandle(former, true) == around)
        around->setLayoutChanged(childDeleted);
    if (self.isGone())
        return *this;
    data->set(IWindowData::primary, ::isPrimary(handle()));
    if (isOther)
        IWindow::setLayoutChanged(sizeChanged);
    return *this;
}

IWindow& IWindow::setOwner(const IWindow* newOwner)
{
    WinSetOwner(handle(), newOwner ? newOwner->handle() : IWindowHandle());
    forgetFoundWindows();
    // A top-level window stops being primary when it gets an owner and is primary again when that
    // is taken away with null.
    data->set(IWindowData::primary, ::isPrimary(handle()));
    return *this;
}

IBase::Boolean IWindow::isFrameWindow() const
{
    // Goes by the class of the window and not by that of the object, so a frame wrapped in a plain
    // IWindow counts too.
    return IWindowClassName(handle()) == className(CLASS_FRAME);
}

IBase::Boolean IWindow::isPrimaryWindow() const { return data->has(IWindowData::primary); }

IWindow& IWindow::setAutoDeleteObject(Boolean on)
{
    data->set(IWindowData::autoDelete, on);
    return *this;
}
IBase::Boolean IWindow::isAutoDeleteObject() const { return data->has(IWindowData::autoDelete); }

IWindow& IWindow::setAutoDestroyWindow(Boolean on)
{
    data->set(IWindowData::autoDestroy, on);
    return *this;
}
IBase::Boolean IWindow::isAutoDestroyWindow() const { return data->has(IWindowData::autoDestroy); }

IWindow& IWindow::setWindowDestroyed(Boolean on)
{
    // Only notes the state. While it is set, releaseWindow() leaves out WinDestroyWindow.
    data->set(IWindowData::destroyed, on);
    return *this;
}
IBase::Boolean IWindow::isWindowDestroyed() const { return data->has(IWindowData::destroyed); }

void* IWindow::setDefaultProcedure(void* procedure)
{
    // What is set here is also what releaseWindow() gives back to a wrapped window; after a null
    // it leaves the window's procedure alone.
    return reinterpret_cast<void*>(
        std::exchange(data->savedProcedure, reinterpret_cast<WindowProcedure>(procedure)));
}

IWindow::SiblingOrder IWindow::defaultOrdering() { return ordering; }
// Reaches windows created later, as the default argument of create() is worked out anew at each
// call.
void IWindow::setDefaultOrdering(SiblingOrder order) { ordering = order; }

// For classes that keep something for each child. When called from leaveParent() the child is
// already in ~IWindow, so an override may use no more of it than its IWindow part.
void IWindow::forgetChild(IWindow&) {}

unsigned long IWindow::platformStyleBits(const Style& style, Boolean extendedOnly) const
{
    // The styles are the window system's own bits, so they can be passed on without translation.
    static_assert(visible == WS_VISIBLE && disabled == WS_DISABLED &&
                  clipChildren == WS_CLIPCHILDREN && clipSiblings == WS_CLIPSIBLINGS &&
                  parentClip == WS_PARENTCLIP && saveBits == WS_SAVEBITS &&
                  syncPaint == WS_SYNCPAINT);
    // The upper 16 bits mean the same for all windows, the lower ones belong to the window class:
    // 0x80000004 gives 0x80000000. With extendedOnly the style passed in is ignored, and the top 8
    // bits of the object's extended style count.
    return extendedOnly ? extendedStyle() & 0xFF000000 : style.windowBits() & 0xFFFF0000;
}

unsigned long IWindow::style() const { return WinQueryWindowULong(handle(), QWL_STYLE); }
IWindow& IWindow::setStyle(unsigned long style)
{
    // Replaces the whole word: to change one bit, start from style().
    WinSetWindowULong(handle(), QWL_STYLE, style);
    return *this;
}

unsigned long IWindow::extendedStyle() const { return data->extendedStyle; }
IWindow& IWindow::setExtendedStyle(unsigned long style)
{
    // Kept in the object alone; the window isn't told.
    data->extendedStyle = style;
    return *this;
}

static IString hexadecimal(std::uintptr_t value)
{
    // Zero becomes an empty text, so "IHandler()" in asDebugInfo() means that there is no handler
    // list.
    return value ? IString(static_cast<unsigned long>(value)).decimalToHex() : IString();
}

IString IWindow::asString() const
{
    // id() asks handle(), so this raises an error once the window is gone.
    return "IWindowHandle(" + hexadecimal(windowHandle) + "), Id(" + IString(id()) + ")";
}

IString IWindow::asDebugInfo() const
{
    return asString() + ", IHandler(" +
           hexadecimal(reinterpret_cast<std::uintptr_t>(data->handlers.get())) +
           "), SubclassProc(" +
           hexadecimal(reinterpret_cast<std::uintptr_t>(data->savedProcedure)) + ")";
}
