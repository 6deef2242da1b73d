/*
 * Answers who belongs to whom among windows, and gives a window another parent or owner. The
 * queries look handles up under coreMutex and hand out handles or ids, not pointers, so the
 * results outlive the lock. The setters refuse a link that would close a ring, change the tree
 * under the lock, and tell frames, move the focus and paint only once it is free. Enumerations
 * copy the child handles once and test each again before handing it out.
 */
#include "platform/graphics/errors.h"
#include "platform/kernel/threads.h"
#include "platform/kernel/windowprograms.h"
#include "platform/window/messages/peers.h"
#include "platform/window/painting/painting.h"
#include "platform/window/painting/spaces.h"
#include "platform/window/windows/focus.h"
#include "platform/window/windows/positions.h"
#include <unordered_map>

AnchorBlock WinQueryAnchorBlock(WindowHandle window)
{
    // Asked by error reports before anything else of the window system is up.
    if (window == WINDOW_DESKTOP || window == WINDOW_OBJECT)
        return currentThreadId();
    if (findRecentWindow(window))
        return ownQueue->thread;
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target ? target->queue->thread : 0;
}

bool WinIsWindow(AnchorBlock, WindowHandle window)
{
    if (isForeign(window))
        return isInPeer(window);
    CoreLock lock(coreMutex);
    return findWindow(window);
}

WindowHandle WinQueryDesktopWindow(AnchorBlock, DeviceHandle) { return WINDOW_DESKTOP; }
WindowHandle WinQueryObjectWindow(WindowHandle) { return WINDOW_OBJECT; }

WindowHandle WinQueryWindow(WindowHandle window, int32_t relation)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    if (!target)
        return fail(WINERR_INVALID_WINDOW);
    switch (relation) {
    case QW_OWNER:
        // The owner is kept as a handle and may have died since, so it counts only while it can
        // still be found.
        return findWindow(target->owner) ? target->owner : 0;
    case QW_PARENT:
        return target->parent ? target->parent->handle : 0;
    default:
        return fail(WINERR_INVALID_PARAMETER);
    }
}

// The caller holds the lock and has ruled out a ring. The old parent is remembered because link
// changes it, and what the window covered there is uncovered. The host window and the minimized
// and put-away states don't go along. Whether the window shows is asked only once it hangs in its
// new place.
static void moveInto(Window& window, Window& parent)
{
    Window& before = *window.parent;
    unlink(window);
    if (window.has(WS_VISIBLE) && !window.host)
        uncover(before, window.inParent());
    window.host.reset();
    window.minimized = window.isPutAway = false;
    link(window, parent, nullptr);

    if (isShowing(window)) {
        endPauses(window);
        showOnHost(window);
        invalidateAll(window);
    } else {
        forgetUpdates(window);
    }
    placeSpaces();
}

// Keys that nobody wants take this way up; it must not lead in a ring.
static bool leadsTo(const Window* from, const Window& window)
{
    // A null start gives false at once, and starting at the window itself gives true.
    while (from && from != &window)
        from = from->parent == &desktop() ? findWindow(from->owner) : from->parent;
    return from;
}

bool WinSetParent(WindowHandle window, WindowHandle parent, bool)
{
    // Taken before the move: afterwards the same focus may lie in another frame, and tellFrames
    // needs the old one.
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP), frame = frameOf(focus);
    {
        CoreLock lock(coreMutex);
        Window* target = findWindow(window);
        Window* around = findWindow(parent);
        if (!target || !target->queue || !around)
            return fail(WINERR_INVALID_WINDOW);
        // For a child of the desktop the way up goes through its owner, so the test starts there.
        // Putting a window into itself or its own child ends here.
        if (leadsTo(around == &desktop() ? findWindow(target->owner) : around, *target))
            return fail(WINERR_INVALID_PARAMETER);
        if (target->parent == around)
            return true;
        moveInto(*target, *around);
    }
    if (frameOf(focus) != frame)
        tellFrames(frame, focus);
    if (focus && WinIsChild(focus, window))
        followFocus();
    leaveHidden(window);
    paintAtOnce();
    return true;
}

static bool changeOwner(WindowHandle window, WindowHandle owner)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    Window* itsOwner = findWindow(owner);
    if (!target || !target->queue || (owner && !itsOwner))
        return fail(WINERR_INVALID_WINDOW);
    // With owner 0 there is nothing to walk, so letting go of an owner passes.
    if (leadsTo(itsOwner, *target))
        return fail(WINERR_INVALID_PARAMETER);
    target->owner = owner;
    if (itsOwner)
        itsOwner->isOwner = true;
    return true;
}

bool WinSetOwner(WindowHandle window, WindowHandle owner)
{
    if (!changeOwner(window, owner))
        return false;
    followOwner(window);
    return true;
}

// Looks at direct children only, from the top down, so of two with the same id the upper one is
// found. Just the low 16 bits of id count: 0x10005 finds child 5.
WindowHandle WinWindowFromID(WindowHandle parent, uint32_t id)
{
    CoreLock lock(coreMutex);
    const Window* around = findWindow(parent);
    if (!around)
        return fail(WINERR_INVALID_WINDOW);
    for (const Window* child = around->topChild; child; child = child->below)
        if (child->id == (id & 0xFFFF))
            return child->handle;
    return 0;
}

bool WinIsChild(WindowHandle window, WindowHandle ancestor)
{
    CoreLock lock(coreMutex);
    const Window* inner = findWindow(window);
    const Window* outer = findWindow(ancestor);
    return inner && outer && contains(*outer, *inner);
}

bool WinQueryWindowProcess(WindowHandle window, uint32_t* processId, uint32_t* threadId)
{
    ProcessInfo* own;
    DosGetInfoBlocks(nullptr, &own); // the host would have to be asked each time
    uint32_t process = own->id, thread = 0;
    if (isForeign(window)) {
        // The top byte of a foreign handle tells its program: 0x03000012 belongs to program 3.
        // Without a process, thread stays 0 and the query fails below.
        process = processOfWindowProgram(window >> 24);
        thread = process ? peerThreadOf(window) : 0;
    } else {
        CoreLock lock(coreMutex);
        const Window* target = findWindow(window);
        thread = target && target->queue ? target->queue->thread : 0;
    }
    if (!thread)
        return fail(WINERR_INVALID_WINDOW);
    if (processId)
        *processId = process;
    if (threadId)
        *threadId = thread;
    return true;
}

// ---- Enumerations. They are snapshots: their windows may move and die meanwhile.

namespace {

struct Enumeration
{
    std::vector<WindowHandle> windows;
    size_t next = 0;
};

struct Enumerations
{
    std::mutex lock;
    std::unordered_map<uint32_t, Enumeration> open;
    uint32_t last = 0;
};

}

static Enumerations& enumerations()
{
    static Enumerations& only = *new Enumerations;
    return only;
}

uint32_t WinBeginEnumWindows(WindowHandle parent)
{
    Enumeration enumeration;
    {
        CoreLock lock(coreMutex);
        const Window* around = findWindow(parent);
        if (!around)
            return fail(WINERR_INVALID_WINDOW);
        for (const Window* child = around->topChild; child; child = child->below)
            enumeration.windows.push_back(child->handle);
    }
    // The core lock is free again by now. WinGetNextWindow takes the core lock inside this one,
    // through WinIsWindow, so nesting them the other way here could deadlock.
    std::lock_guard guard(enumerations().lock);
    // Counted up first, so handles begin at 1 and 0 can mean failure.
    uint32_t handle = ++enumerations().last;
    enumerations().open[handle] = std::move(enumeration);
    return handle;
}

WindowHandle WinGetNextWindow(uint32_t handle)
{
    std::lock_guard guard(enumerations().lock);
    auto found = enumerations().open.find(handle);
    if (found == enumerations().open.end())
        return fail(WINERR_NOT_FOUND);
    Enumeration& enumeration = found->second;
    // Skips windows that died since the snapshot.
    while (enumeration.next < enumeration.windows.size()) {
        WindowHandle window = enumeration.windows[enumeration.next++];
        if (WinIsWindow(0, window))
            return window;
    }
    return 0;
}

bool WinEndEnumWindows(uint32_t handle)
{
    std::lock_guard guard(enumerations().lock);
    return enumerations().open.erase(handle) || fail(WINERR_NOT_FOUND);
}
