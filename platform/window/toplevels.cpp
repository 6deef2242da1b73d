// The pointer, and what else the host shows of the program.
#include "platform/window/errors.h"
#include "platform/window/painting.h"
#include "platform/window/positions.h"
#include "platform/window/spaces.h"
#include <algorithm>

bool WinQueryPointerPos(WindowHandle, PelPoint* point)
{
    if (!point)
        return fail(WINERR_INVALID_PARAMETER);
    // The host is asked for the present position; without one, the last position recorded in
    // inputFocus is the answer.
    if (Host* host = screen().host) {
        *point = host->pointerPosition(); // it may be outside our windows
        return true;
    }
    CoreLock lock(coreMutex);
    *point = inputFocus.pointer;
    return true;
}

bool WinSetPointerPos(WindowHandle, int32_t x, int32_t y)
{
    const PelSize size = screen().size;
    // Kept on the screen: with a width of 640, an x of 700 becomes 639 and one of -5 becomes 0.
    const PelPoint to{std::clamp(x, 0, size.cx - 1), std::clamp(y, 0, size.cy - 1)};
    if (Host* host = screen().host) {
        // The record changes along with the host's pointer under one lock. Without a host, the
        // move is queued as input instead.
        CoreLock lock(coreMutex);
        inputFocus.pointer = to;
        host->movePointer(to);
    } else {
        queueInput({.kind = InputEvent::moved, .position = to});
    }
    return true;
}

bool WinSetPointer(WindowHandle, PointerHandle pointer)
{
    CoreLock lock(coreMutex);
    // Recorded even when there is no host to show it.
    inputFocus.shape = pointer;
    if (Host* host = screen().host)
        host->setPointer(pointer);
    return true;
}

// Runs the call on the host's window for a top-level window, with the lock held throughout so that
// the window found stays valid. An unknown handle or a window without a host window is passed over
// silently.
template <class Call>
static void withHost(WindowHandle topLevel, Call&& call)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(topLevel);
    if (window && window->host)
        call(*window->host);
}

void setHostTitle(WindowHandle topLevel, const char* title)
{
    withHost(topLevel, [=](HostWindow& host) { host.setTitle(title); });
}

void setHostIcon(WindowHandle topLevel, PointerHandle icon)
{
    withHost(topLevel, [=](HostWindow& host) { host.setIcon(icon); });
}

void setHostMinimized(WindowHandle topLevel, bool minimized)
{
    {
        CoreLock lock(coreMutex);
        Window* window = findWindow(topLevel);
        // Only direct children of the desktop can be minimized, and asking for the state a window
        // already has neither calls the host nor repaints.
        if (!window || window->parent != &desktop() || window->minimized == minimized)
            return;
        window->minimized = minimized;
        if (window->host)
            window->host->setMinimized(minimized);
        // A minimized window needs no painting, so its pending updates are dropped and the area it
        // took up is uncovered for what lies beneath. On its return all of it has to be painted
        // again.
        if (minimized) {
            forgetUpdates(*window);
            uncover(desktop(), window->inParent());
        } else {
            invalidateAll(*window);
        }
        // Needed in both cases, since what shows has changed, and done while the lock is still
        // held, as placeSpaces demands.
        placeSpaces();
    }
    // Comes after the block so that painting does not begin under the lock taken there.
    paintAtOnce();
}

PelRect workAreaOf(WindowHandle topLevel)
{
    CoreLock lock(coreMutex);
    const Window* window = findWindow(topLevel);
    Host* host = screen().host;
    // Without a host, or for an unknown window, the whole desktop counts as work area.
    return host && window ? host->workArea(window->inParent()) : desktop().inside();
}
