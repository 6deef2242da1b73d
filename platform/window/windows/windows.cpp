/*
 * Makes windows and takes them down again with what they own and contain. WinCreateWindow fills in
 * a Window, links it into the tree under coreMutex and sends WM_CREATE, and finishCreation then
 * shows it if it is visible. Going down, destroy marks a window and lets it hear WM_DESTROY,
 * finishDestruction does the same for what belongs to it, and remove unlinks it last, so messages
 * go from the outside in and removal from the inside out. Procedures may destroy windows at any
 * moment, so handles are looked up anew after such calls. Exceptions wait in a PendingException
 * until the work is done.
 */
#include "platform/window/windows/windows.h"
#include "platform/graphics/errors.h"
#include "platform/services/clipboard.h"
#include "platform/window/frames.h"
#include "platform/window/menus/menumode.h"
#include "platform/window/messages/timers.h"
#include "platform/window/painting/painting.h"
#include "platform/window/painting/spaces.h"
#include "platform/window/windows/classes.h"
#include "platform/window/windows/focus.h"
#include "platform/window/windows/positions.h"
#include <algorithm>
#include <utility>

// The class has made the window; from now on it shows and paints.
static WindowHandle finishCreation(WindowHandle handle)
{
    CoreLock lock(coreMutex);
    Window* window = findWindow(handle);
    // WM_CREATE may have been accepted and the window destroyed all the same, by its own
    // procedure.
    if (!window)
        return fail(WINERR_CREATION_REFUSED);
    window->creating = false;
    // The style is read from the window, not from the caller's parameter, so a change made during
    // WM_CREATE counts.
    if (window->has(WS_VISIBLE)) {
        showOnHost(*window);
        invalidateAll(*window);
        placeSpaces();
    }
    return handle;
}

WindowHandle WinCreateWindow(WindowHandle parent, const char* className, const char* text,
                             uint32_t style, int32_t x, int32_t y, int32_t cx, int32_t cy,
                             WindowHandle owner, WindowHandle behind, uint32_t id,
                             const void* controlData, const void* presParams)
{
    const WindowClass* kind = findClass(className);
    if (!kind)
        return fail(WINERR_INVALID_CLASS);
    // A queue that is ending gets no new windows, or destroyOwnWindows would miss those made after
    // it took its list.
    if (!ownQueue || ownQueue->ending)
        return fail(WINERR_NO_QUEUE);
    if (parent == WINDOW_DESKTOP || !parent)
        renewScreen();

    // No lock is needed while the object is filled in, since no other thread can find it before
    // enterWindow. If a check below fails, the pointer frees it.
    auto made = std::make_unique<Window>(0);
    made->queue = ownQueue;
    made->kind = kind;
    made->procedure = kind->procedure;
    made->style = style | kind->addedStyle;
    made->id = static_cast<uint16_t>(id);
    made->owner = owner;
    made->at = {inLimits(x), inLimits(y)};
    made->size = {std::max(inLimits(cx), 0), std::max(inLimits(cy), 0)};
    made->text = text ? text : "";
    // There is room for one pointer even if the class asks for less: with extraBytes of 0, a
    // 64-bit program gets 8 bytes, and WinSetWindowPtr works at index 0.
    made->words.resize(std::max<size_t>(kind->extraBytes, sizeof(void*)));
    if (kind->makeData)
        made->data = kind->makeData();

    WindowHandle window;
    {
        // Parent and owner are looked up under the same lock that links the window, so neither can
        // vanish in between.
        CoreLock lock(coreMutex);
        Window* around = findWindow(parent ? parent : WINDOW_DESKTOP);
        Window* itsOwner = findWindow(owner);
        if (!around || (owner && !itsOwner))
            return fail(WINERR_INVALID_WINDOW);
        // Spares nextToDestroy the walk through the desktop's windows for a window that never
        // owned one.
        if (itsOwner)
            itsOwner->isOwner = true;
        // The reference is taken first because the pointer is empty after the move.
        Window& entered = *made;
        window = enterWindow(std::move(made));
        link(entered, *around, siblingInFront(*around, behind));
    }

    // Lives on this stack, so a handler can use it during WM_CREATE but can't keep its address.
    const Creation creation{text, presParams};
    try {
        const MessageWord refusal =
            WinSendMsg(window, WM_CREATE, reinterpret_cast<MessageWord>(controlData),
                       reinterpret_cast<MessageWord>(&creation));
        // A result from WINERR_INVALID_WINDOW upwards is passed on as the error itself, a smaller
        // one becomes WINERR_CREATION_REFUSED. The error is set after the destruction, so that it
        // is the last one set.
        if (refusal) {
            WinDestroyWindow(window);
            return fail(refusal >= WINERR_INVALID_WINDOW ? static_cast<WindowError>(refusal)
                                                         : WINERR_CREATION_REFUSED);
        }
    } catch (...) {
        // The window is in the tree already and would stay there half made.
        WinDestroyWindow(window);
        throw;
    }
    return finishCreation(window);
}

// ---- Destroying. Every window hears of it while it and all inside it are still whole.

static void remove(WindowHandle handle)
{
    CoreLock lock(coreMutex);
    Window* found = findWindow(handle);
    if (!found)
        return;
    Window& window = *found;
    // Fetched before the unlinking, because it is needed after it.
    Window& parent = *window.parent;

    // Only those whose own destruction is under way further up are left inside.
    while (Window* child = window.topChild) {
        // Under the object root their parent stays valid when this window is freed. Their own call
        // of remove, still to come, takes them from there.
        unlink(*child);
        link(*child, objectRoot(), nullptr);
    }
    forgetInput(window);
    dropTimers(window);
    // Messages still waiting would otherwise be dispatched to a handle that no longer exists.
    auto isForIt = [=](const QueueMessage& message) { return message.window == handle; };
    std::erase_if(window.queue->posted, isForIt);
    std::erase_if(window.queue->ready, isForIt);

    unlink(window);
    removeWindow(window);
    // A parent that is going too needs no repainting.
    if (window.has(WS_VISIBLE) && !parent.destroying)
        uncover(parent, window.inParent());
    window.host.reset();
    placeSpaces();
    // With calls still counted the object stays behind, marked dead, and isn't freed here. The
    // lock is released first, so the destructor runs without it.
    window.dead = true;
    lock.unlock();
    if (!window.calls)
        delete &window;
}

// A title bar, a menu bar or the like.
static bool isFramePart(const Window& child)
{
    // FID_CLIENT itself is outside the range, so the client window goes with the ordinary
    // children.
    return child.parent->kind->number == CLASS_FRAME && child.id >= FID_SYSMENU &&
           child.id < FID_CLIENT;
}

// What goes with the window: the pop-up menus, fly-over texts and other top-level windows of its
// thread that it owns, which may still speak to its children, and then these. A frame's own parts
// come last, since who hears of the others' end may set the title. 0 when no more is left.
static WindowHandle nextToDestroy(WindowHandle handle)
{
    CoreLock lock(coreMutex);
    const Window* found = findWindow(handle);
    if (!found)
        return 0;
    const Window& window = *found;
    for (const Window* top = window.isOwner ? desktop().topChild : nullptr; top; top = top->below)
        if (top->owner == handle && top->queue == window.queue && !top->destroying)
            return top->handle;
    WindowHandle part = 0;
    // The walk starts afresh on each call, since destroying one window may change the list.
    // Children under destruction are skipped, or the caller's loop would not end. With title bar,
    // client and menu bar from the top down, the client goes first, then the menu bar, then the
    // title bar.
    for (const Window* child = window.topChild; child; child = child->below) {
        if (child->destroying)
            continue;
        if (!isFramePart(*child))
            return child->handle;
        part = child->handle;
    }
    return part;
}

// A frame that goes with its owner may still ask the user. The owner hears nothing any more, so a
// press on it leads to that frame.
static void yieldTo(WindowHandle handle, WindowHandle next)
{
    {
        CoreLock lock(coreMutex);
        const Window* window = findWindow(next);
        if (!window || window->owner != handle || window->kind->number != CLASS_FRAME ||
            !isShowing(*window))
            return;
    }
    blockInput(handle, next);
}

// Needed early because destroy and finishDestruction call each other, one level deeper for each
// window inside or owned.
static void destroy(WindowHandle handle, PendingException& exception);

// After WM_DESTROY.
static void finishDestruction(WindowHandle handle, PendingException& exception)
{
    {
        CoreLock lock(coreMutex);
        if (Window* window = findWindow(handle)) {
            // Not before WM_DESTROY has been handled, which is the last that the window is to
            // hear.
            window->silent = true;
            forgetUpdates(*window);
        }
    }
    while (WindowHandle next = nextToDestroy(handle)) {
        yieldTo(handle, next);
        destroy(next, exception);
    }
    remove(handle);
}

namespace {
// The windows that a thread is destroying, the innermost first.
struct Destruction
{
    static __thread Destruction* innermost;

    Destruction() = default;
    Destruction(const Destruction&) = delete;
    Destruction& operator=(const Destruction&) = delete;
    ~Destruction()
    {
        innermost = outer;
        if (quitsAfterwards)
            WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
    }

    // Puts this object at the head of the thread's chain, and the destructor takes it off again.
    // That works because these objects live on the stack and end in reverse order.
    Destruction* const outer = std::exchange(innermost, this);
    bool quitsAfterwards = false;
};
__thread Destruction* Destruction::innermost;
}

// WM_QUIT asked for during WM_DESTROY waits until that window and its children are gone. Posted at
// once, it could end a message loop that a child or an owned frame runs on its way out.
void quitAfterDestruction()
{
    if (Destruction* destruction = Destruction::innermost)
        destruction->quitsAfterwards = true;
    else
        WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
}

static void destroy(WindowHandle handle, PendingException& exception)
{
    exception.run([=] { leaveMenu(handle); }); // while its owner still hears of it
    exception.run([=] { leaveClipboard(handle); });
    CoreLock lock(coreMutex);
    Window* window = findWindow(handle);
    // Looked up after the two calls above, which may have led to its end. A second call for the
    // same window stops here too.
    if (!window || window->destroying)
        return;
    // The procedure has to run in the thread that owns the window, so another thread can merely
    // ask for it.
    if (window->queue != ownQueue) {
        exception.run([&] { requestFromOwner(lock, *window, REQUEST_DESTROY); });
        return;
    }
    // Set before WM_DESTROY, so that a handler that destroys the same window again does nothing
    // twice.
    window->destroying = true;
    Destruction destruction;
    exception.run([&] { callProcedure(lock, *window, WM_DESTROY, 0, 0); });
    finishDestruction(handle, exception);
}

bool WinDestroyWindow(WindowHandle window)
{
    WindowHandle heir = 0;
    bool holdsFocus;
    {
        CoreLock lock(coreMutex);
        Window* target = findWindow(window);
        if (!target || !target->queue)
            return fail(WINERR_INVALID_WINDOW);
        if (target->destroying)
            return true;
        // The heir has to be found while the window is still in the tree. It is needed when the
        // focus is on the window or inside it.
        const Window* focus = findWindow(inputFocus.focus);
        holdsFocus = focus && contains(*target, *focus);
        if (holdsFocus)
            heir = heirOf(*target);
        else
            leaveEnded(*target);
    }
    PendingException exception;
    destroy(window, exception);
    // A handler may have given the focus to another window meanwhile, or ended the heir.
    if (holdsFocus && !WinQueryFocus(WINDOW_DESKTOP) && WinIsWindow(0, heir))
        exception.run([&] { moveFocus(heir); });
    exception.run(paintAtOnce);
    // Comes last, so that what a handler threw can't cut the destruction or the painting short.
    exception.raise();
    return true;
}

void destroyQuietly(WindowHandle window) noexcept
{
    // Meant for destructors and the like, where an exception would end the program.
    try {
        if (WinIsWindow(0, window))
            WinDestroyWindow(window);
    } catch (...) {
    }
}

void destroyOwnWindows(PendingException& exception)
{
    std::vector<WindowHandle> windows;
    {
        CoreLock lock(coreMutex);
        ownQueue->ending = true;
        windows = windowsOf(*ownQueue);
    }
    // A parent takes its children along, so going by age leaves many later handles invalid, and
    // the test below skips them.
    std::sort(windows.begin(), windows.end()); // most parents are older than their children
    for (WindowHandle window : windows)
        if (WinIsWindow(0, window))
            exception.run([=] { WinDestroyWindow(window); });
    // Left are those in whose own WM_DESTROY this happens.
    for (WindowHandle window : windows)
        finishDestruction(window, exception);
}
