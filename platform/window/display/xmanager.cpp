// What the window manager does with our windows: their places, their states and the focus.
#include "platform/window/display/xreply.h"
#include "platform/window/display/xwindow.h"
#include <algorithm>

void XHost::learnManager()
{
    const auto check = property(root->root, atoms[XA_NET_SUPPORTING_WM_CHECK], XCB_ATOM_WINDOW);
    managed = !check.empty() &&
              !property(check[0], atoms[XA_NET_SUPPORTING_WM_CHECK], XCB_ATOM_WINDOW).empty();
}

// For a moment after the program placed a window, the manager may still tell of the place before.
// The same goes for its state.
static bool wasJustChanged(const XWindow& window)
{
    constexpr auto moment = std::chrono::milliseconds(100);
    return std::chrono::steady_clock::now() - window.changed < moment;
}

bool XHost::isSettling(xcb_window_t id) const
{
    CoreLock lock(coreMutex);
    const XWindow* window = find(id);
    return window && wasJustChanged(*window);
}

void XHost::settle(std::set<xcb_window_t>& windows, void (XHost::*learn)(xcb_window_t))
{
    for (auto next = windows.begin(); next != windows.end();) {
        if (isSettling(*next)) {
            ++next;
            continue;
        }
        const xcb_window_t id = *next;
        next = windows.erase(next);
        (this->*learn)(id);
    }
}

// The events don't always tell the place on the screen, so the server is asked once for many.
void XHost::learnPlace(xcb_window_t id)
{
    const auto sizeAsked = xcb_get_geometry(connection, id);
    const auto placeAsked = xcb_translate_coordinates(connection, id, root->root, 0, 0);
    auto size = reply(xcb_get_geometry_reply(connection, sizeAsked, nullptr));
    auto place = reply(xcb_translate_coordinates_reply(connection, placeAsked, nullptr));
    if (!size || !place)
        return;
    const int32_t top = toHost(place->dst_y);
    followManager(id, {place->dst_x, top - size->height, place->dst_x + size->width, top});
}

void XHost::followManager(xcb_window_t id, const PelRect& where)
{
    WindowHandle changed = 0;
    {
        CoreLock lock(coreMutex);
        XWindow* window = find(id);
        if (!window || window->isAt(where))
            return;
        if (wasJustChanged(*window)) { // while the server was asked
            moved.insert(id);
            return;
        }
        window->noteNormalPlace();
        window->where = where;
        changed = window->window;
    }
    queueInput({.kind = InputEvent::placed, .topLevel = changed});
}

// The user minimized, maximized or restored the window by the host's means; the frame is to follow.
void XHost::learnState(xcb_window_t id)
{
    constexpr uint32_t normal = 1, iconic = 3;
    const auto state = property(id, atoms[XA_WM_STATE], atoms[XA_WM_STATE]);
    if (state.empty() || (state[0] != normal && state[0] != iconic))
        return;
    const auto details = property(id, atoms[XA_NET_WM_STATE], XCB_ATOM_ATOM);
    const auto has = [&](XAtom detail) { return std::ranges::count(details, atoms[detail]) > 0; };
    const bool minimized = state[0] == iconic;
    const bool maximized =
        has(XA_NET_WM_STATE_MAXIMIZED_HORZ) && has(XA_NET_WM_STATE_MAXIMIZED_VERT);
    WindowHandle changed = 0;
    {
        CoreLock lock(coreMutex);
        XWindow* window = find(id);
        if (!window || !window->shown ||
            (window->minimized == minimized && window->maximized == maximized))
            return;
        if (wasJustChanged(*window)) { // while the server was asked
            restated.insert(id);
            return;
        }
        window->noteNormalPlace();
        window->minimized = minimized;
        window->maximized = maximized;
        changed = window->window;
    }
    WinPostMsg(changed, WM_SYSCOMMAND,
               minimized   ? SC_MINIMIZE
               : maximized ? SC_MAXIMIZE
                           : SC_RESTORE,
               0);
}

void XHost::handleFocus(const xcb_focus_in_event_t& event, bool gained)
{
    // Grabs and the pointer's comings and goings don't make a window active.
    if (event.mode == XCB_NOTIFY_MODE_GRAB || event.mode == XCB_NOTIFY_MODE_UNGRAB ||
        event.detail == XCB_NOTIFY_DETAIL_POINTER)
        return;
    if (gained) {
        focused = event.event;
        queueInput({.kind = InputEvent::entered, .topLevel = handleOf(focused)});
    } else if (focused == event.event) {
        focused = 0;
        focusLost = std::chrono::steady_clock::now();
    }
}

// One window loses the focus before the next gains it, and for a moment nobody has it when a window
// goes. Only when none of ours gets it after that, another program has become active.
void XHost::settleFocus()
{
    constexpr auto moment = std::chrono::milliseconds(60);
    if (focused)
        focusLost.reset();
    if (!focusLost || std::chrono::steady_clock::now() - *focusLost < moment)
        return;
    focusLost.reset();
    auto answer =
        reply(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    if (!answer || !handleOf(answer->focus))
        queueInput({.kind = InputEvent::entered});
}
