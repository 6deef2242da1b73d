// What the window manager does with our windows: their places, their states and the focus.
#include "platform/window/display/xreply.h"
#include "platform/window/display/xwindow.h"
#include "platform/window/windows/positions.h"
#include <algorithm>
#include <stdlib.h>
#include <string.h>

static xcb_timestamp_t ownTime()
{
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return static_cast<xcb_timestamp_t>(
        std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}

// What the server told last may have reached us late.
static constexpr uint32_t longestWay = 3'600'000;

// Nothing has happened later than this. The server begins to count anew after 49 days, so only from
// here can be seen which of two times was the first.
xcb_timestamp_t XHost::latestTime() const { return ownTime() + clockLead + longestWay; }

bool XHost::isLater(xcb_timestamp_t time, xcb_timestamp_t other) const
{
    const xcb_timestamp_t latest = latestTime();
    return latest - time < latest - other;
}

// A terminal may hand on what it was started with itself, long ago. Before the first event, the
// server is taken to count as we do; one on another machine may not, but then the time of that
// event serves as well.
bool XHost::isOld(xcb_timestamp_t time) const
{
    constexpr uint32_t longestStart = 60'000;
    return latestTime() - time > longestWay + longestStart;
}

// Whoever started the program tells when the user asked for it. Not meant for the programs that
// this one starts.
void XHost::takeStartupId()
{
    constexpr std::string_view mark = "_TIME";
    const char* const id = getenv("DESKTOP_STARTUP_ID");
    startupId = id ? id : "";
    unsetenv("DESKTOP_STARTUP_ID");
    if (const size_t at = startupId.rfind(mark); at != std::string::npos)
        pressTime =
            static_cast<xcb_timestamp_t>(strtoul(&startupId[at + mark.size()], nullptr, 10));
    if (isOld(pressTime))
        pressTime = XCB_CURRENT_TIME;
}

// Managers weigh by it who gets the keyboard. A request without it counts as of this very moment,
// so that a dialog that comes up next would seem older. The change that changes nothing tells it.
void XHost::learnTime()
{
    xcb_change_property(connection, XCB_PROP_MODE_APPEND, speaker(), atoms[XA_ORVIK_TRANSFER],
                        XCB_ATOM_INTEGER, 32, 0, nullptr);
    xcb_flush(connection);
    while (pressTime == XCB_CURRENT_TIME) {
        auto event = reply(xcb_wait_for_event(connection));
        if (!event)
            return;
        if ((event->response_type & 0x7F) == XCB_PROPERTY_NOTIFY)
            noteNews(reinterpret_cast<const xcb_property_notify_event_t&>(*event).time);
        early.push_back(std::move(event));
    }
}

void XHost::noteNews(xcb_timestamp_t time)
{
    newsTime = time;
    clockLead = time - ownTime();
    if (pressTime == XCB_CURRENT_TIME) // nothing yet: the user has only just started the program
        pressTime = time;
}

// The text goes to all who listen, in pieces.
void XHost::endStartup()
{
    if (startupId.empty())
        return;
    std::string text = "remove: ID=\"";
    for (const char c : std::exchange(startupId, {}))
        text.append(c == '"' || c == '\\' ? "\\" : "").push_back(c);
    text += '"';
    xcb_client_message_event_t event{};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 8;
    event.window = speaker();
    event.type = atoms[XA_NET_STARTUP_INFO_BEGIN];
    for (size_t sent = 0; sent <= text.size(); sent += sizeof event.data) { // with the 0 at its end
        memset(&event.data, 0, sizeof event.data);
        text.copy(reinterpret_cast<char*>(event.data.data8), sizeof event.data, sent);
        send(root->root, XCB_EVENT_MASK_PROPERTY_CHANGE, event);
        event.type = atoms[XA_NET_STARTUP_INFO];
    }
}

// The manager leaves windows behind that come up by themselves while the user works elsewhere.
void XHost::notePress(xcb_window_t window, xcb_timestamp_t time, bool isKey)
{
    pressTime = time;
    const xcb_timestamp_t passed = time - 1; // managers take this very millisecond for the future
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, atoms[XA_NET_WM_USER_TIME],
                        XCB_ATOM_CARDINAL, 32, 1, &passed);
    xcb_flush(connection);
    {
        CoreLock lock(coreMutex);
        if (isKey && !inputFocus.elsewhere) // he types on while the program gives the keyboard back
            return;
        expected = 0; // the user decides
    }
    tellFocus();
}

void XHost::takeInputOf(uint32_t time)
{
    if (time == XCB_CURRENT_TIME)
        return;
    pressTime = time;
    CoreLock lock(coreMutex);
    inputTaken = std::chrono::steady_clock::now();
}

uint32_t XHost::startTime()
{
    CoreLock lock(coreMutex);
    return windows.empty() && !isOld(pressTime) ? pressTime.load() : XCB_CURRENT_TIME;
}

void XHost::takeStartOf(uint32_t time)
{
    if (!isLater(time, pressTime))
        return; // he has done something here since
    pressTime = time;
    CoreLock lock(coreMutex);
    startTaken = std::chrono::steady_clock::now();
}

static bool wasJustNow(std::chrono::steady_clock::time_point time)
{
    constexpr auto moment = std::chrono::seconds(1);
    return std::chrono::steady_clock::now() - time <= moment;
}

bool XHost::isUserElsewhere() const { return inputFocus.elsewhere && !wasJustNow(inputTaken); }

void XHost::noteGone(xcb_window_t window) { lastFocused.compare_exchange_strong(window, 0); }

// The active window tells when the user has worked there; terminals don't. Some managers look only
// at the last second, and then give the keyboard to whatever comes up while he thinks. Where the
// active window is only the one that was left when ours closed, they decide.
bool XHost::hasUserGoneOn()
{
    if (!managed || !isUserElsewhere())
        return false;
    const auto first = [this](xcb_window_t window, XAtom name, xcb_atom_t type) {
        const auto values = property(window, atoms[name], type);
        return values.empty() ? 0 : values[0];
    };
    const xcb_window_t active = first(root->root, XA_NET_ACTIVE_WINDOW, XCB_ATOM_WINDOW);
    if (!active) // the manager took the keyboard then, and gives it for nothing older
        pressTime = newsTime.load();
    const xcb_window_t speaker = first(active, XA_NET_WM_USER_TIME_WINDOW, XCB_ATOM_WINDOW);
    const xcb_timestamp_t time =
        first(speaker ? speaker : active, XA_NET_WM_USER_TIME, XCB_ATOM_CARDINAL);
    presentSoon(); // events may have come with the answers
    if (!time)
        return active && lastFocused && !wasJustNow(startTaken);
    return pressTime && isLater(time, pressTime);
}

void XHost::learnManager()
{
    const auto check = property(root->root, atoms[XA_NET_SUPPORTING_WM_CHECK], XCB_ATOM_WINDOW);
    managed = !check.empty() &&
              !property(check[0], atoms[XA_NET_SUPPORTING_WM_CHECK], XCB_ATOM_WINDOW).empty();
    const auto known = property(root->root, atoms[XA_NET_SUPPORTED], XCB_ATOM_ATOM);
    tracks = managed && std::ranges::count(known, atoms[XA_NET_WM_MOVERESIZE]);
    canMaximize = managed && std::ranges::count(known, atoms[XA_NET_WM_STATE_MAXIMIZED_HORZ]);
    tellsHidden = std::ranges::count(known, atoms[XA_NET_WM_STATE_HIDDEN]);
    isComposed = ownerOf(atoms[XA_NET_WM_CM_S0]) != 0;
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
    auto size = answerOf(xcb_get_geometry_reply, connection, sizeAsked);
    auto place = answerOf(xcb_translate_coordinates_reply, connection, placeAsked);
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
        window->full = window->full && isMonitor(where);
        changed = window->window;
    }
    queueInput({.kind = InputEvent::placed, .topLevel = changed});
}

enum WindowState : uint32_t { UNMANAGED, NORMAL, ICONIC = 3 };

uint32_t XHost::stateOf(xcb_window_t id)
{
    const auto state = property(id, atoms[XA_WM_STATE], atoms[XA_WM_STATE]);
    return state.empty() ? +UNMANAGED : state[0];
}

std::vector<xcb_atom_t> XHost::detailsOf(xcb_window_t id)
{
    return property(id, atoms[XA_NET_WM_STATE], XCB_ATOM_ATOM);
}

// Some managers call a window iconic, too, while the user is on another workspace.
bool XHost::isMinimized(uint32_t state, const std::vector<xcb_atom_t>& details) const
{
    return state == ICONIC &&
           (!tellsHidden || std::ranges::count(details, atoms[XA_NET_WM_STATE_HIDDEN]));
}

// Managers minimize what a window owns together with it.
bool XHost::isOwnerMinimized(xcb_window_t id)
{
    const auto owner = property(id, XCB_ATOM_WM_TRANSIENT_FOR, XCB_ATOM_WINDOW);
    return !owner.empty() && isMinimized(stateOf(owner[0]), detailsOf(owner[0]));
}

// A manager that was asked to minimize a dialog by itself wouldn't give it the keyboard when the
// user fetches its owner back. So it is only asked for what it leaves in sight.
void XHost::awaitFollowing(XWindow& window, const XWindow& owner)
{
    window.isFollowing = true;
    window.isAway = owner.isAway;
    following.insert(window.id);
}

void XHost::learnFollowing()
{
    CoreLock lock(coreMutex);
    restated.insert(following.begin(), following.end());
    following.clear();
}

// Some managers bring back only what the user has chosen in the task bar, and give the keyboard to
// its owner when that comes, too. False: the owner may be about to come by itself.
bool XHost::fetchOwnerOf(XWindow& window)
{
    XWindow* const owner = window.minimizedOwner();
    if (!owner)
        return true;
    if (std::exchange(window.isAway, false)) {
        window.changed = std::chrono::steady_clock::now();
        restated.insert(window.id);
        return false;
    }
    owner->map();
    expectFocus(window.id);
    flush();
    return true;
}

// The user minimized, maximized or restored the window by the host's means; the frame is to follow.
void XHost::learnState(xcb_window_t id)
{
    const uint32_t state = stateOf(id);
    if (state != NORMAL && state != ICONIC)
        return;
    const auto details = detailsOf(id);
    const auto has = [&](XAtom detail) { return std::ranges::count(details, atoms[detail]) > 0; };
    const bool minimized = isMinimized(state, details);
    const bool isOwnerAway = isOwnerMinimized(id), isWithOwner = minimized && isOwnerAway;
    bool maximized = has(XA_NET_WM_STATE_MAXIMIZED_HORZ) && has(XA_NET_WM_STATE_MAXIMIZED_VERT);
    if (has(XA_NET_WM_STATE_DEMANDS_ATTENTION))
        learnRefusal(id);
    WindowHandle changed = 0;
    {
        CoreLock lock(coreMutex);
        XWindow* window = find(id);
        if (!window || !window->shown)
            return;
        if (minimized)
            window->isFollowing = false;
        if (!canMaximize)
            maximized = window->maximized;
        if (window->minimized == minimized && window->maximized == maximized) {
            window->isAway = minimized;
            return;
        }
        if (wasJustChanged(*window)) { // while the server was asked
            restated.insert(id);
            return;
        }
        if (std::exchange(window->isFollowing, false) && isOwnerAway)
            return window->askToMinimize();
        if (isOwnerAway && !minimized && !fetchOwnerOf(*window))
            return;
        window->noteNormalPlace();
        const bool follows =
            window->minimized != minimized && (isWithOwner || (window->owned && !window->listed));
        window->minimized = window->isAway = minimized;
        if (minimized)
            noteGone(id);
        if (follows) // its owner, whose frame will tell it
            return;
        window->maximized = maximized;
        changed = window->window;
    }
    WinPostMsg(changed, WM_SYSCOMMAND,
               minimized   ? SC_MINIMIZE
               : maximized ? SC_MAXIMIZE
                           : SC_RESTORE,
               0);
}

// The manager may have got to know the window only now.
void XHost::tellOfOwned(xcb_window_t id)
{
    if (stateOf(id) != NORMAL)
        return;
    CoreLock lock(coreMutex);
    const XWindow* window = find(id);
    Window* owner = window && window->shown ? findWindow(window->window) : nullptr;
    if (owner && !window->minimized)
        tellHostOfOwned(*owner);
}

void XHost::expectFocus(xcb_window_t window)
{
    expected = window;
    isAskedAgain = false;
    expectedSince = std::chrono::steady_clock::now();
}

// That long a manager may take to give the keyboard to the window that the program wants.
static constexpr std::chrono::milliseconds longestFocusing{1000};

// What the program has asked for since the manager chose this window comes first, if it comes.
void XHost::tellFocus()
{
    constexpr std::chrono::milliseconds patience{100};
    if (!focused || !focusHeld)
        return;
    {
        CoreLock lock(coreMutex);
        const auto passed = std::chrono::steady_clock::now() - expectedSince;
        XWindow* window = find(expected); // it may be gone by now
        if (window && expected != focused && passed < longestFocusing) {
            // Some managers give a new window the keyboard after they have heard of the request.
            if (!inputFocus.elsewhere && window->shown && !window->minimized && passed > patience &&
                !std::exchange(isAskedAgain, true))
                window->askForFocus(true);
            return;
        }
        expected = 0;
    }
    focusHeld = false;
    queueInput({.kind = InputEvent::entered, .topLevel = handleOf(focused)});
}

// The manager only calls for the user where it was asked for the keyboard, as on another workspace.
// So that stays where he types.
void XHost::learnRefusal(xcb_window_t id)
{
    {
        CoreLock lock(coreMutex);
        const XWindow* window = find(id);
        if (expected != id || !focused || focused == id || !window || window->urgent)
            return;
        expected = 0;
    }
    focusHeld = true;
    tellFocus();
}

void XHost::handleFocus(const xcb_focus_in_event_t& event, bool gained)
{
    // Grabs and the pointer's comings and goings don't make a window active.
    if (event.mode == XCB_NOTIFY_MODE_GRAB || event.mode == XCB_NOTIFY_MODE_UNGRAB ||
        event.detail == XCB_NOTIFY_DETAIL_POINTER)
        return;
    if (gained) {
        focused = event.event;
        focusHeld = true;
        {
            CoreLock lock(coreMutex);
            XWindow* window = find(focused); // it may have gone meanwhile
            lastFocused = window && window->shown ? focused : 0;
            if (window)
                window->noteFocus();
        }
        tellFocus();
    } else if (focused == event.event) {
        focused = 0;
        focusLost = std::chrono::steady_clock::now();
        CoreLock lock(coreMutex);
        if (expected == event.event && *focusLost - expectedSince > longestFocusing)
            expected = 0; // it has had the focus, so the next request is a new one
    }
}

// One window loses the focus before the next gains it, and for a moment nobody has it when a window
// goes. Only when none of ours gets it after that, another program has become active.
void XHost::settleFocus()
{
    constexpr auto moment = std::chrono::milliseconds(60);
    if (focused)
        focusLost.reset();
    tellFocus();
    if (!focusLost || std::chrono::steady_clock::now() - *focusLost < moment)
        return;
    focusLost.reset();
    auto answer = answerOf(xcb_get_input_focus_reply, connection, xcb_get_input_focus(connection));
    if (!answer || !handleOf(answer->focus))
        queueInput({.kind = InputEvent::entered});
}
