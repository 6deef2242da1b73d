// How window objects are found by their windows. Each thread has a set of those of its windows.
#include "iexcept.hpp"
#include "ithread_data.h"
#include "iwindow_data.h"
#include "tablelock.h"
#include <atomic>

// Keeps a set of windows for each thread, from handle to object, and finds objects by handle, by
// id under a parent, by owner or by their own address. A lookup by handle works out the owning
// thread first and then asks that thread's set; the other searches walk the sets entry by entry.
// addToWindowSet and removeFromWindowSet change the sets and then call forgetFoundWindows, so that
// dispatching drops what it remembers. Whoever reads or changes a set holds windowLock(). This
// flag adds a pointer in the window's own word and widens lookups by handle to other threads.
static constinit std::atomic<bool> usesWindowWords = false;

IPrivateResource& windowLock()
{
    // Never deleted, so objects that are destroyed while the program ends can still take the lock.
    static IPrivateResource& lock = *new ITableLock;
    return lock;
}

namespace {
// The desktop and the parent of hidden windows. They are in no window set and never deleted.
class ISystemWindow : public IWindow
{
public:
    explicit ISystemWindow(const IWindowHandle& window) : window(window) {}
    // These objects never pass through addToWindowSet, which is what fills in windowHandle, so
    // they answer with a handle of their own.
    IWindowHandle handle() const override { return window; }

private:
    IWindowHandle window;
};
}

// 0 for a window that is gone or belongs to another process.
static unsigned long threadOf(WindowHandle window)
{
    uint32_t process, thread;
    ThreadInfo* threadInfo;
    ProcessInfo* own;
    DosGetInfoBlocks(&threadInfo, &own);
    // The process id is compared only after the query has succeeded, since process and thread are
    // not set before it.
    return WinQueryWindowProcess(window, &process, &thread) && process == own->id ? thread : 0;
}

void IWindow::addToWindowSet(IWindow* window, const IWindowHandle& handle)
{
    static const char function[] = "IWindow::addToWindowSet(IWindow*,const IWindowHandle&)";
    if (!window || !handle.isValid())
        IException::assertParameter("window!=0 && windowHandle.isValid()",
                                    IExceptionLocation::in("iwindow2", function, 1578));
    const unsigned long thread = threadOf(handle);
    {
        // The lock covers only the change to the set; the thread was asked for before it, and the
        // window's word is written after it.
        IResourceLock lock(windowLock());
        const IReference<IStartedThread> owner = IStartedThread::locate(thread);
        // A handle can stand in a set only once, so a second object for the same window ends in
        // the assertion.
        if (!owner->windows().add({handle, window}))
            IException::assertState("pwinlist->locateOrAddElementWithKey(window) == false",
                                    IExceptionLocation::in("iwindow2", function, 1594));
    }
    window->windowHandle = handle;
    // A running IHandlerWalk watches this flag: once it is cleared, the handlers that are left
    // don't hear of the event.
    window->data->set(IWindowData::inWindowSet);
    forgetFoundWindows();
    // A word that is already in use stays as it is.
    if (usesWindowWords && !WinQueryWindowPtr(handle, QWL_USER))
        WinSetWindowPtr(handle, QWL_USER, &window->data->word);
}

void IWindow::removeFromWindowSet(IWindow* window)
{
    if (!window)
        IException::assertParameter(
            "window!=0",
            IExceptionLocation::in("iwindow2", "IWindow::removeFromWindowSet(IWindow*)", 1625));
    if (!window->data->has(IWindowData::inWindowSet))
        return;
    const WindowHandle handle = window->windowHandle;
    // Cleared only if it still points to this object's data, because the word may hold somebody
    // else's pointer.
    if (WinQueryWindowPtr(handle, QWL_USER) == &window->data->word)
        WinSetWindowPtr(handle, QWL_USER, nullptr);
    const unsigned long thread = threadOf(handle);
    {
        IResourceLock lock(windowLock());
        // The system no longer knows the thread of a window that is gone. The set of the current
        // thread is searched then.
        if (IWindowSet* windows = IStartedThread::windowsOf(thread ? thread : currentThreadId()))
            windows->removeElementWithKey(handle);
    }
    window->data->set(IWindowData::inWindowSet, false);
    // Comes after the change to the set. If the count rose first, a lookup in between could
    // remember the old answer under the new count.
    forgetFoundWindows();
}

// The window is gone or going. The last primary window of a thread ends its message loop.
void IWindow::windowDestroyed()
{
    // A second call finds the flag cleared and returns, so the loops are not ended twice for one
    // window.
    if (!data->has(IWindowData::inWindowSet))
        return;
    removeFromWindowSet(this);
    unsigned long thread = threadOf(windowHandle);
    if (!thread)
        thread = currentThreadId();
    // The order of the tests matters: endLoops acts on the thread, so it is reached only for a
    // primary window that leaves no other behind.
    if (!isPrimaryWindow() || IStartedThread::hasPrimaryWindow(thread) ||
        !IStartedThread::endLoops(thread))
        return;
    if (thread == currentThreadId())
        quitAfterDestruction();
    else
        messageQueue().postEvent(WM_QUIT);
}

IWindow* IWindow::windowWithHandle(const IWindowHandle& handle, Boolean allThreads)
{
    // Without allThreads and window words the system isn't asked at all, and a window of another
    // thread is simply not found.
    const unsigned long thread =
        allThreads || usesWindowWords ? threadOf(handle) : currentThreadId();
    if (!thread)
        return nullptr;
    IResourceLock lock(windowLock());
    const IWindowSet* windows = IStartedThread::windowsOf(thread);
    if (!windows)
        return nullptr;
    IWindowSet::Cursor cursor(*windows);
    return windows->locateElementWithKey(handle, cursor) ? cursor.element().window : nullptr;
}

IWindow* IWindow::windowWithParent(unsigned long id, const IWindow* parent, Boolean allThreads)
{
    if (!parent)
        IException::assertParameter(
            "parent != 0",
            IExceptionLocation::in(
                "iwindow0",
                "IWindow::windowWithParent(unsigned long,const IWindow*,IBase::Boolean)", 320));
    return windowWithHandle(handleWithParent(id, parent->handle()), allThreads);
}

static std::vector<const IWindowSet*> windowSets(bool ofAllThreads)
{
    if (ofAllThreads)
        return IStartedThread::allWindows();
    const IWindowSet* own = IStartedThread::windowsOf(currentThreadId());
    // A thread without a set gives an empty list, so callers can loop without a test for null.
    return own ? std::vector{own} : std::vector<const IWindowSet*>();
}

template <class Predicate>
static IWindow* findWindowObject(bool allThreads, const Predicate& isSought)
{
    // Held during the whole search, so isSought runs under the lock and should stay short.
    IResourceLock lock(windowLock());
    for (const IWindowSet* windows : windowSets(allThreads))
        for (const IWindowEntry& entry : *windows)
            if (isSought(*entry.window))
                return entry.window;
    return nullptr;
}

IWindow* IWindow::windowWithOwner(unsigned long id, const IWindow* owner, Boolean allThreads)
{
    return findWindowObject(allThreads, [=](const IWindow& window) {
        return window.isValid() && window.id() == id && window.owner() == owner;
    });
}

IBase::Boolean IWindow::isWindowObject(const IWindow* sought)
{
    // The pointer is only compared, not followed, so it may belong to an object that has been
    // deleted.
    return findWindowObject(true, [=](const IWindow& window) { return &window == sought; });
}

IWindowHandle IWindow::handleWithParent(unsigned long id, const IWindowHandle& parent)
{
    if (!parent)
        IException::assertParameter(
            "parent!=0",
            IExceptionLocation::in(
                "iwindow2", "IWindow::handleWithParent(unsigned long,const IWindowHandle&)", 2007));
    return WinWindowFromID(parent, id);
}

IWindow* IWindow::desktopWindow()
{
    static IWindow& desktop = *new ISystemWindow(WINDOW_DESKTOP);
    return &desktop;
}

IWindow* IWindow::objectWindow()
{
    static IWindow& root = *new ISystemWindow(WINDOW_OBJECT);
    return &root;
}

// Windows that are already in a set don't get a word when this is turned on; only those added
// later do.
void IWindow::setWindowWordLookup(Boolean on) { usesWindowWords = on; }
IBase::Boolean IWindow::isWindowWordLookup() { return usesWindowWords; }
