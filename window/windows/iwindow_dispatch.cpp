// The road of a message: from the window procedure to the handlers and back.
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "imsgtext.hpp"
#include "irecohdr.hpp"
#include "ireslock.hpp"
#include "ithread_data.h"
#include "iwindow_data.h"
#include "iwinnhdr.hpp"
#include "librarymessages.h"
#include "notificationcode.h"
#include <atomic>
#include <utility>

static constinit std::atomic<IWindowExceptionHook*> hook = nullptr;

// Rises whenever a window gets or loses its object. What a thread remembers is good for one count.
static constinit std::atomic<unsigned long> objectChanges = 1;
void forgetFoundWindows() { ++objectChanges; }

namespace {
// The object that a message concerns, as the window sets had it.
struct FoundWindow
{
    static constexpr long noControl = -1;
    WindowHandle window;
    long control;    // id of a control that reports to the window, or noControl
    IWindow* object; // of the control, else of the window
    unsigned long changes;
};
}
// The latest window, and the latest control.
static constinit thread_local FoundWindow latest[2]{};

static IWindow* findControl(WindowHandle window, long control)
{
    if (IWindowHandle handle = IWindow::handleWithParent(control, window))
        return IWindow::windowWithHandle(handle);
    IWindow* owner = IWindow::windowWithHandle(window);
    return owner ? IWindow::windowWithOwner(control, owner) : nullptr;
}

static IWindow* findObject(WindowHandle window, long control = FoundWindow::noControl)
{
    const bool isControl = control != FoundWindow::noControl;
    const unsigned long changes = objectChanges.load(std::memory_order_relaxed);
    FoundWindow& found = latest[isControl];
    if (found.window != window || found.control != control || found.changes != changes)
        found = {window, control,
                 isControl ? findControl(window, control) : IWindow::windowWithHandle(window),
                 changes};
    return found.object;
}

static MessageWord processByDefault(IEvent& event)
{
    // Looked up again: a handler may have destroyed the window, and its object with it.
    if (IWindow* object = findObject(event.handle())) {
        object->defaultProcedure(event);
        return event.result();
    }
    return WinDefWindowProc(event.handle(), event.eventId(), event.parameter1(),
                            event.parameter2());
}

static bool isControlMessage(uint32_t id)
{
    return id == WM_CONTROL || id == WM_DRAWITEM || id == WM_MEASUREITEM || id == WM_CONTROLPOINTER;
}

static void moveChildrenWithTop(const IEvent& event)
{
    IEvent ahead(event.handle(), IRecoordHandler::sizeMessage, event.parameter1(),
                 event.parameter2());
    if (IWindow* object = findObject(event.handle()))
        object->dispatch(ahead);
}

static bool asksToSave(uint32_t id, MessageWord p1)
{
    return id == WM_CLOSE || id == WM_SAVEAPPLICATION ||
           (id == WM_SYSCOMMAND && static_cast<uint16_t>(p1) == SC_CLOSE);
}

// What the user is typing in a container inside the window.
static void acceptEditedText(WindowHandle window)
{
    const WindowHandle container = WinQueryWindow(WinQueryFocus(WINDOW_DESKTOP), QW_PARENT);
    if (classOf(container) == CLASS_CONTAINER && WinIsChild(container, window))
        WinSendMsg(container, CM_CLOSEEDIT, 0, 0);
}

// A control's messages go to its own object first, then to the window that it reports to.
MessageWord libraryWindowProc(WindowHandle window, uint32_t id, MessageWord p1, MessageWord p2)
{
    IEvent event(IWindowHandle(window), id, p1, p2);
    if (isControlMessage(id))
        if (IWindow* control = findObject(window, event.parameter1().lowHalf())) {
            event.setDispatchingHandle(control->handle());
            if (control->dispatch(event))
                return event.result();
            event.setDispatchingHandle(event.handle());
        }
    if (id == WM_WINDOWPOSCHANGED && ICoordinateOrigin::isConversionNeeded())
        moveChildrenWithTop(event);
    if (asksToSave(id, p1))
        acceptEditedText(window);
    IWindow* object = findObject(window);
    if (object && object->dispatch(event))
        return event.result();
    return processByDefault(event);
}

IHandlerWalk::IHandlerWalk(IWindowData& window)
    : window(window), position(window.handlers->begin()),
      hadWindow(window.has(IWindowData::inWindowSet))
{}

IHandlerWalk::IHandlerWalk(IWindowData& window, const IHandlerWalk& running)
    : window(window), position(running.position), hadWindow(running.hadWindow)
{
    ++position;
}

namespace {
// Lets an event know the walk that it is on.
struct OnItsWay
{
    OnItsWay(const IHandlerWalk*& place, const IHandlerWalk* walk)
        : place(place), outer(std::exchange(place, walk))
    {}
    ~OnItsWay() { place = outer; }
    const IHandlerWalk*& place;
    const IHandlerWalk* outer;
};
}

bool IHandlerWalk::offer(IEvent& event, const IExceptionLocation& failure,
                         const IExceptionLocation& destroyed)
{
    const OnItsWay onItsWay(event.walk, this);
    for (;; ++position)
        try {
            return callHandlers(event);
        } catch (IException& exception) {
            if (!isConsumed(exception, event, position->handler ? failure : destroyed))
                throw;
            if (event.eventId() == WM_COMMAND && position->handler && !position->isRemoved)
                failed = dynamic_cast<const void*>(position->handler);
        }
}

// Handlers count on a window: when one has destroyed it, those behind don't hear of the event. A
// window that handles both its commands and its frame has one function for the commands of both:
// what has failed is not done again.
bool IHandlerWalk::callHandlers(IEvent& event)
{
    for (const IWindowHandlerList::Iterator end; position != end; ++position) {
        IHandler* handler = position->handler;
        if (hadWindow && !window.has(IWindowData::inWindowSet))
            return false;
        if (position->isRemoved)
            continue;
        if (!handler) {
            window.markRemoved(*position); // one report is enough
            throw IInvalidRequest(IBase::messageText(LibraryMessage::handlerInUse),
                                  LibraryMessage::handlerInUse, IException::recoverable);
        }
        if (failed && dynamic_cast<const void*>(handler) == failed)
            continue;
        if (handler->enabled && handler->dispatchHandlerEvent(event))
            return true;
    }
    return false;
}

bool IHandlerWalk::isConsumed(IException& exception, IEvent& event,
                              const IExceptionLocation& location)
{
    if (window.object && window.object->handleException(exception, event))
        return true;
    exception.addLocation(location).logExceptionData();
    return false;
}

// Marks a window as dispatching. The outermost dispatch drops the handlers that were removed
// meanwhile, and deletes the object when its window was destroyed.
class IDispatchScope
{
public:
    explicit IDispatchScope(IWindowData& window)
        : window(window), isOutermost(!window.has(IWindowData::dispatching))
    {
        window.addUse();
        window.set(IWindowData::dispatching);
    }
    ~IDispatchScope()
    {
        if (isOutermost) {
            window.set(IWindowData::dispatching, false);
            if (window.hasRemovedHandlers)
                window.dropRemovedHandlers();
            if (window.has(IWindowData::deleteAfterDispatch)) {
                window.set(IWindowData::deleteAfterDispatch | IWindowData::autoDelete, false);
                delete window.object;
            }
        }
        window.removeUse();
    }

private:
    IWindowData& window;
    const bool isOutermost;
};

void IWindowData::dropRemovedHandlers()
{
    IResourceLock lock(windowLock());
    handlers->removeAll([](const IHandlerEntry& entry) { return entry.isRemoved; });
    hasRemovedHandlers = false;
}

static unsigned long layoutChangeBy(const IEvent& event)
{
    static constexpr unsigned long reserved = 17, firstUserDefined = 0x8000;
    if (event.eventId() == WM_SIZE)
        return IWindow::sizeChanged;
    if (event.eventId() == WM_SYSCOLORCHANGE)
        return IWindow::colorChanged;
    if (event.eventId() != WM_PRESPARAMCHANGED)
        return 0;
    switch (event.parameter1()) {
    case PP_FONT:
    case PP_FONTHANDLE:
        return IWindow::fontChanged;
    case reserved:
    case firstUserDefined:
        return 0;
    default:
        return IWindow::colorChanged;
    }
}

// The window gets its old procedure back, which has the last word on the message.
void IWindow::finishWindow(IEvent& event)
{
    const WindowProcedure saved = std::exchange(data->savedProcedure, nullptr);
    const bool isOurs = !saved || saved == libraryWindowProc;
    if (!isOurs && !WinSubclassWindow(windowHandle, saved))
        IException::throwGUIError(
            "WinSubclassWindow",
            IExceptionLocation::in("iwindow2", "IWindow::dispatch(IEvent&)", 496));
    if (!isWindowDestroyed())
        leaveParent(); // which nobody finds any more when the object goes later than the window
    windowDestroyed();
    if (!isWindowDestroyed() && isAutoDeleteObject())
        data->set(IWindowData::destroyed | IWindowData::deleteAfterDispatch);
    const WindowProcedure last = isOurs ? WinDefWindowProc : saved;
    event.setResult(last(event.handle(), event.eventId(), event.parameter1(), event.parameter2()));
}

// A handler may delete this object; then only the data, which the scope keeps, is still there.
[[gnu::flatten]] IBase::Boolean IWindow::dispatch(IEvent& event)
{
    IWindowData& data = *this->data;
    IDispatchScope scope(data);
    return event.eventId() == WM_DESTROY ? tellLast(data, event) : tell(data, event);
}

// The handlers, and the observers after them.
bool IWindow::tell(IWindowData& data, IEvent& event)
{
    static constexpr IExceptionLocation failure =
        IExceptionLocation::in("iwindow2", "IWindow::dispatch(IEvent&)", 418);
    static constexpr IExceptionLocation destroyed =
        IExceptionLocation::in("iwindow2", "IWindow::dispatch(IEvent&)", 428);
    bool isHandled = false;
    if (data.handlers && !data.handlers->isEmpty())
        isHandled = IHandlerWalk(data).offer(event, failure, destroyed);
    const unsigned long change = layoutChangeBy(event);
    if (change && data.object && isValid()) // its window may have gone alone
        setLayoutChanged(change);
    if (event.eventId() != WM_MOUSEMOVE && data.notification && isEnabledForNotification())
        if (IWindowNotifyHandler* handler = data.notification->handler)
            handler->dispatchHandlerEvent(event);
    return isHandled;
}

// The window goes whatever its handlers do.
bool IWindow::tellLast(IWindowData& data, IEvent& event)
{
    try {
        tell(data, event);
    } catch (...) {
        if (data.object)
            finishWindow(event);
        throw;
    }
    if (data.object)
        finishWindow(event);
    return true;
}

IBase::Boolean IWindow::dispatchRemainingHandlers(IEvent& event, Boolean callDefault)
{
    static const char function[] = "IWindow::dispatchRemainingHandlers(IEvent&,IBase::Boolean)";
    IDispatchScope scope(*data);
    if (event.walk && IHandlerWalk(*data, *event.walk)
                          .offer(event, IExceptionLocation::in("iwindow2", function, 660),
                                 IExceptionLocation::in("iwindow2", function, 673)))
        return true;
    if (callDefault)
        if (IWindow* window = event.window())
            window->defaultProcedure(event);
    return callDefault;
}

void IWindow::defaultProcedure(IEvent& event)
{
    const WindowProcedure procedure =
        data->savedProcedure ? data->savedProcedure : WinDefWindowProc;
    event.setResult(
        procedure(event.handle(), event.eventId(), event.parameter1(), event.parameter2()));
}

IBase::Boolean IWindow::handleException(IException& exception, IEvent& event)
{
    IWindowExceptionHook* current = hook;
    return current && current->handleException(exception, event);
}

IWindowExceptionHook* IWindow::setExceptionHook(IWindowExceptionHook* newHook)
{
    return hook.exchange(newHook);
}
IWindowExceptionHook* IWindow::exceptionHook() { return hook; }

IWindow& IWindow::addHandler(IHandler* handler)
{
    if (!handler)
        IException::assertParameter(
            "pshNew != 0",
            IExceptionLocation::in("iwindow2", "IWindow::addHandler(IHandler*)", 1816));
    IResourceLock lock(windowLock());
    if (!data->handlers)
        data->handlers = std::make_unique<IWindowHandlerList>();
    // A removed one that came from the same address was another handler, unless this one is marked.
    if (handler->windowCount != 0 || handler->wasMarked)
        for (IHandlerEntry& entry : *data->handlers)
            if (entry.handler == handler && (!entry.isRemoved || handler->wasMarked)) {
                handler->windowCount += entry.isRemoved;
                entry.isRemoved = false;
                return *this;
            }
    data->handlers->addAsFirst({handler, false});
    ++handler->windowCount;
    return *this;
}

IWindow& IWindow::removeHandler(IHandler* handler)
{
    if (!data->handlers)
        return *this;
    IResourceLock lock(windowLock());
    IWindowHandlerList::Cursor cursor(*data->handlers);
    for (bool more = cursor.setToFirst(); more; more = cursor.setToNext()) {
        IHandlerEntry& entry = cursor.element();
        if (entry.handler != handler)
            continue;
        if (entry.isRemoved)
            break;
        --handler->windowCount;
        if (data->has(IWindowData::dispatching)) {
            data->markRemoved(entry);
            handler->wasMarked = true;
        } else {
            data->handlers->removeAt(cursor);
        }
        break;
    }
    return *this;
}

void IWindow::removeFromAllWindows(IHandler* handler)
{
    IResourceLock lock(windowLock());
    if (IWindowSet* windows = IStartedThread::windowsOf(IThread::currentId()))
        windows->allElementsDo([handler](const IWindowEntry& entry) {
            entry.window->removeHandler(handler);
            return handler->windowCount != 0;
        });
}

// Called for a handler that windows of other threads still hold. Their next event finds it missing.
void IWindow::forgetHandler(IHandler* handler)
{
    IResourceLock lock(windowLock());
    for (const IWindowSet* windows : IStartedThread::allWindows())
        for (const IWindowEntry& entry : *windows)
            if (entry.window->data->handlers)
                for (IHandlerEntry& held : *entry.window->data->handlers)
                    if (held.handler == handler)
                        held.handler = nullptr;
}
