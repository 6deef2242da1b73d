// Where and how the host shows the program.
#include "platform/graphics/errors.h"
#include "platform/window/dialogs.h"
#include "platform/window/drawing.h"
#include "platform/window/painting/painting.h"
#include "platform/window/painting/spaces.h"
#include "platform/window/windows/positions.h"
#include <algorithm>

// Without a host, the desktop window's own inside stands for the screen.
PelRect screenArea()
{
    CoreLock lock(coreMutex);
    const Host* host = screen().host;
    return host ? host->area() : desktop().inside();
}

// Runs the call under the lock, so that moveInto can't drop the host window meanwhile. An unknown
// window, or one without a host window, is passed over silently.
template <class Call>
static void withHost(WindowHandle topLevel, Call&& call)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(topLevel);
    if (window && window->host)
        call(*window->host);
}

bool WinShowWindowParts(WindowHandle topLevel, uint32_t count, const PelRect* parts)
{
    CoreLock lock(coreMutex);
    Window* window = findWindow(topLevel);
    if (!window)
        return fail(WINERR_INVALID_WINDOW);
    // Kept in the window too, so the parts are remembered while it has no host window. A count of
    // 0 empties the list.
    window->shownParts.assign(parts, parts + count);
    if (window->host)
        window->host->showParts(window->shownParts);
    return true;
}

void setHostIcon(WindowHandle topLevel, PointerHandle icon)
{
    withHost(topLevel, [=](HostWindow& host) { host.setIcon(icon); });
}

// Some managers bring back all that belongs to a window that becomes active, or minimize that, too.
// So a frame that is minimized by itself belongs to none until it is back. What the host has
// minimized may have gone together with its owner, and comes back with it.
static void tellHostOfOwner(const Window& window)
{
    Window* owner = findWindow(window.owner);
    // The owner may be a child window, but the host knows only the top-level window around it.
    const Window* top = owner ? &topLevelAround(*owner) : nullptr;
    const bool isByHost = window.host->minimized;
    // There is a third outcome: a window that is minimized together with its owner, or by the
    // host, keeps the tie that the host has now.
    if (!top || !top->host || (isAwayAlone(window) && !top->minimized && !isByHost))
        window.host->leaveOwner();
    else if (!window.minimized)
        window.host->setOwner(*top->host);
}

void setHostMinimized(WindowHandle topLevel, bool minimized)
{
    {
        CoreLock lock(coreMutex);
        Window* window = findWindow(topLevel);
        if (!window || window->parent != &desktop())
            return;
        minimized = minimized || window->isPutAway; // also when its owner comes back
        if (window->minimized == minimized)
            return;
        // Set before the host is told, because tellHostOfOwner reads it. The tie to the owner is
        // settled before the host minimizes, or the owner could be taken along.
        window->minimized = minimized;
        if (window->host) {
            tellHostOfOwner(*window);
            window->host->setMinimized(minimized);
        }
        if (minimized) {
            forgetUpdates(*window);
            uncover(desktop(), window->inParent());
        } else {
            invalidateAll(*window);
        }
        placeSpaces();
    }
    paintAtOnce();
}

// Out of sight just because its former owner is.
static bool isLeftBehind(const Window& window)
{
    // An owner whose top-level window doesn't appear is reason enough to stay out of sight. One
    // that is gone or has no queue is not.
    Window* owner = findWindow(window.owner);
    const bool isWithOwner = owner && owner->queue && !topLevelAround(*owner).appears();
    return window.minimized && !isAwayAlone(window) && !isWithOwner;
}

void followOwner(WindowHandle topLevel)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(topLevel);
    if (window && isLeftBehind(*window)) {
        // setHostMinimized takes the lock itself and paints without it. The window may die in
        // between, so it is looked up again.
        lock.unlock();
        setHostMinimized(topLevel, false);
        lock.lock();
        window = findWindow(topLevel);
    }
    if (window && window->host)
        tellHostOfOwner(*window);
}

void putAway(WindowHandle topLevel, bool isAway)
{
    {
        CoreLock lock(coreMutex);
        Window* window = findWindow(topLevel);
        if (!window || window->isPutAway == isAway)
            return;
        // Must be set before setHostMinimized, which reads it: putting away a frame without
        // WS_MINIMIZED passes false there, yet minimizes it. On the way back the style alone
        // decides, so a frame that was minimized stays so.
        window->isPutAway = isAway;
        showOnHost(*window);
    }
    setHostMinimized(topLevel, windowStyle(topLevel) & WS_MINIMIZED);
}

void setHostMaximized(WindowHandle topLevel, bool maximized)
{
    withHost(topLevel, [=](HostWindow& host) { host.setMaximized(maximized); });
}

void setHostUrgent(WindowHandle topLevel, bool urgent)
{
    withHost(topLevel, [=](HostWindow& host) { host.setUrgent(urgent); });
}

void setHostSmallest(WindowHandle topLevel, PelSize size)
{
    withHost(topLevel, [=](HostWindow& host) { host.setSmallest(size); });
}

bool isBroughtBackByHost(WindowHandle topLevel)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(topLevel);
    // The two states differ only until the program has followed the host.
    return window && window->host && window->minimized && !window->host->minimized;
}

static bool isMaximizedByHost(const Window& window)
{
    return window.host && window.host->maximized && screen().host->maximizes();
}

bool isMaximizedByHost(WindowHandle topLevel)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(topLevel);
    return window && isMaximizedByHost(*window);
}

bool isRestoredByHost(WindowHandle topLevel)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(topLevel);
    // Not the plain opposite of isMaximizedByHost: both are false for a window without a host
    // window, and where the host doesn't maximize.
    return window && window->host && !window->host->maximized && screen().host->maximizes();
}

PelRect normalPlaceOf(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    if (!target)
        return {};
    // While the host maximizes the window, the place to go back to is the one the host window
    // keeps.
    return isMaximizedByHost(*target) ? target->host->normal : target->inParent();
}

static PelRect topLevelPlaceOf(WindowHandle window)
{
    CoreLock lock(coreMutex);
    Window* target = findWindow(window);
    return target ? topLevelAround(*target).inParent() : screen().monitor;
}

PelRect workAreaAt(const PelRect& place)
{
    CoreLock lock(coreMutex);
    Host* host = screen().host;
    return host ? host->workArea(place) : desktop().inside();
}

PelRect workAreaOf(WindowHandle window) { return workAreaAt(topLevelPlaceOf(window)); }

PelRect workAreaForDialog(WindowHandle dialog)
{
    // A dialog without an owner gives 0 here, and topLevelPlaceOf then falls back to the monitor.
    return workAreaOf(WinQueryWindow(dialog, QW_OWNER));
}

// Coordinates grow upwards, and place is the lower left corner. In a room from 0 to 100, x 90 with
// width 30 becomes 70. What is too large keeps its left and top edges inside: with height 120, y
// becomes -20, so the top lies at 100 and the bottom sticks out.
PelPoint placeInRoom(const PelRect& room, PelPoint place, PelSize size)
{
    return {std::max(std::min(place.x, room.right - size.cx), room.left),
            std::min(std::max(place.y, room.bottom), room.top - size.cy)};
}

// Places for frames: each a step to the right and down of the one before, two thirds of the
// monitor in size.

static constexpr int32_t DEFAULT_PLACES = 8;

// On a monitor of 1200 by 900 at 0, 0, with scaled(32) being 32, number 0 gives left 32, top 868,
// right 832 and bottom 268. Number 1 starts from 64 and 836.
static PelRect defaultPlace(int32_t number)
{
    const PelRect& monitor = screen().monitor;
    const int32_t step = scaled(32) * (1 + number);
    const int32_t left = monitor.left + step, top = monitor.top - step;
    return {left, top - heightOf(monitor) * 2 / 3, left + widthOf(monitor) * 2 / 3, top};
}

bool isDefaultPlace(const PelRect& where)
{
    // One matching edge, top or bottom, is enough beside the left one, so a window that took the
    // place but chose its own height is still recognized.
    for (int32_t i = 0; i < DEFAULT_PLACES; ++i)
        if (const PelRect place = defaultPlace(i);
            place.left == where.left && (place.bottom == where.bottom || place.top == where.top))
            return true;
    return false;
}

uint32_t WinQueryTaskSizePos(AnchorBlock, uint32_t, WindowPosition* position)
{
    if (!position) {
        fail(WINERR_INVALID_PARAMETER);
        return WINERR_INVALID_PARAMETER;
    }
    // Shared by all threads, hence atomic. The ninth call gets the first place again, and as 8
    // divides the counter's range, its overflow doesn't break the cycle.
    static std::atomic<uint32_t> given;
    *position = positionAt(defaultPlace(static_cast<int32_t>(given++ % DEFAULT_PLACES)), 0);
    return 0;
}
