// The hidden thread that reads what the X server tells.
#include "platform/graphics/fonts/characters.h"
#include "platform/window/core/peers.h"
#include "platform/window/display/xreply.h"
#include "platform/window/display/xwindow.h"
#include "platform/window/painting/systemvalues.h"
#include <algorithm>
#include <chrono>
#include <poll.h>
#include <unistd.h>

static uint16_t modifiersIn(uint32_t state)
{
    return static_cast<uint16_t>((state & XCB_MOD_MASK_SHIFT ? KEY_SHIFT : 0) |
                                 (state & XCB_MOD_MASK_CONTROL ? KEY_CTRL : 0) |
                                 (state & XCB_MOD_MASK_1 ? KEY_ALT : 0));
}

void XHost::run()
{
    openKeyboard(); // slow, and nobody waits for it
    for (;;) {
        while (auto event = reply(xcb_poll_for_event(connection)))
            handle(*event);
        if (xcb_connection_has_error(connection))
            return loseScreen();
        settle(moved, &XHost::learnPlace);
        settle(restated, &XHost::learnState);
        settleFocus();
        inputMethod.follow(textCursor());
        if (auto event = reply(xcb_poll_for_queued_event(connection))) // came with an answer
            handle(*event);
        else
            waitForNews();
    }
}

// Programs show what they drew when they wait for messages. For one that is busy longer than this,
// the hidden thread does.
void XHost::waitForNews()
{
    constexpr int patience = 20; // milliseconds
    pollfd sources[] = {{xcb_get_file_descriptor(connection), POLLIN, 0},
                        {news, POLLIN, 0},
                        {peerSocket, POLLIN, 0}};
    const bool waits = presentsSoon || !moved.empty() || !restated.empty() || focusLost;
    if (poll(sources, std::size(sources), waits ? patience : -1) == 0 &&
        presentsSoon.exchange(false))
        presentAll();
    if (sources[2].revents)
        servePeers();
    uint64_t count;
    while (read(news, &count, sizeof count) > 0)
        ;
}

void XHost::presentAll()
{
    CoreLock lock(coreMutex);
    for (const auto& [id, window] : windows)
        window->present();
}

XWindow* XHost::find(xcb_window_t id) const
{
    auto found = windows.find(id);
    return found == windows.end() ? nullptr : found->second;
}

WindowHandle XHost::handleOf(xcb_window_t id) const
{
    CoreLock lock(coreMutex);
    const XWindow* window = find(id);
    return window ? window->window : 0;
}

template <class Event>
static const Event& as(const xcb_generic_event_t& event)
{
    return reinterpret_cast<const Event&>(event);
}

void XHost::handle(xcb_generic_event_t& event)
{
    if (inputMethod.hear(event))
        return;
    const uint8_t kind = event.response_type & 0x7F;
    if (kind == keyboardEvents)
        keymapChanged = true; // often several times for one change
    switch (kind) {
    case XCB_BUTTON_PRESS:
        return handleButton(as<xcb_button_press_event_t>(event), true);
    case XCB_BUTTON_RELEASE:
        return handleButton(as<xcb_button_press_event_t>(event), false);
    case XCB_MOTION_NOTIFY:
        return handleMotion(as<xcb_motion_notify_event_t>(event));
    case XCB_KEY_PRESS:
    case XCB_KEY_RELEASE:
        return handleKey(as<xcb_key_press_event_t>(event));
    case XCB_FOCUS_IN:
        return handleFocus(as<xcb_focus_in_event_t>(event), true);
    case XCB_FOCUS_OUT:
        return handleFocus(as<xcb_focus_in_event_t>(event), false);
    case XCB_EXPOSE:
        return handleExpose(as<xcb_expose_event_t>(event));
    case XCB_CONFIGURE_NOTIFY:
        return handlePlace(as<xcb_configure_notify_event_t>(event));
    case XCB_PROPERTY_NOTIFY:
        return handleProperty(as<xcb_property_notify_event_t>(event));
    case XCB_CLIENT_MESSAGE:
        return handleMessage(as<xcb_client_message_event_t>(event));
    case XCB_DESTROY_NOTIFY:
        return handleEnd(as<xcb_destroy_notify_event_t>(event).window);
    case XCB_SELECTION_REQUEST:
        return selection.serve(as<xcb_selection_request_event_t>(event));
    case XCB_SELECTION_CLEAR:
        if (as<xcb_selection_clear_event_t>(event).selection == atoms[XA_CLIPBOARD])
            selection.lose();
        return;
    case XCB_SELECTION_NOTIFY:
        return selection.receive(as<xcb_selection_notify_event_t>(event));
    }
}

void XHost::handleMotion(const xcb_motion_notify_event_t& event)
{
    lastTime = event.time;
    WindowHandle window;
    {
        CoreLock lock(coreMutex);
        underPointer = find(event.event);
        window = underPointer ? underPointer->window : 0;
    }
    queueInput({.kind = InputEvent::moved,
                .time = event.time,
                .position = {event.root_x, toHost(event.root_y + 1)},
                .topLevel = window,
                .modifiers = modifiersIn(event.state)});
}

void XHost::handleButton(const xcb_button_press_event_t& event, bool down)
{
    lastTime = event.time;
    InputEvent input{.kind = InputEvent::button,
                     .time = event.time,
                     .position = {event.root_x, toHost(event.root_y + 1)},
                     .topLevel = handleOf(event.event),
                     .modifiers = modifiersIn(event.state),
                     .down = down};
    enum { LEFT = 1, MIDDLE, RIGHT, WHEEL_UP, WHEEL_DOWN, WHEEL_LEFT, WHEEL_RIGHT };
    switch (event.detail) {
    case LEFT:
        input.number = 1;
        break;
    case RIGHT:
        input.number = 2;
        break;
    case MIDDLE:
        input.number = 3;
        break;
    case WHEEL_UP:
    case WHEEL_DOWN:
    case WHEEL_LEFT:
    case WHEEL_RIGHT:
        if (!down)
            return;
        input.kind = InputEvent::wheel;
        input.number = event.detail == WHEEL_UP || event.detail == WHEEL_LEFT ? 1 : -1;
        input.sideways = event.detail >= WHEEL_LEFT;
        break;
    default:
        return;
    }
    queueInput(input);
}

// Where the user types into a text.
std::optional<XInputMethod::Place> XHost::textCursor() const
{
    CoreLock lock(coreMutex);
    Window* edited = findWindow(inputFocus.focus);
    if (!edited || inputFocus.edited != edited->handle || edited->queue->keyTarget)
        return {};
    const auto* around = static_cast<const XWindow*>(topLevelAround(*edited).host.get());
    if (!around)
        return {};
    const PelPoint origin = originOnDesktop(*edited);
    const PelRect& cursor = inputFocus.textCursor;
    return XInputMethod::Place{edited->handle, around->id,
                               static_cast<int16_t>(origin.x + cursor.left - around->where.left),
                               static_cast<int16_t>(around->where.top - origin.y - cursor.bottom)};
}

void XHost::handleKey(const xcb_key_press_event_t& event)
{
    lastTime = event.time;
    inputMethod.follow(textCursor());
    if (!inputMethod.take(event))
        useKey(event);
}

void XHost::useText(std::string_view utf8)
{
    const std::string text = graphics::inProcessCodePage(utf8);
    for (std::string_view rest = text; !rest.empty();) {
        InputEvent input = Keyboard::typed(graphics::takeCharacter(rest));
        input.time = lastTime;
        input.topLevel = handleOf(focused);
        queueInput(input);
    }
}

void XHost::useKey(const xcb_key_press_event_t& event)
{
    if (keymapChanged)
        learnKeyboard();
    if (!keyboard)
        return;
    const uint32_t layout = event.state >> 13 & 3;
    xkb_state_update_mask(keyboard->state, event.state & 0xFF, 0, 0, 0, 0, layout);
    const bool down = (event.response_type & 0x7F) == XCB_KEY_PRESS;
    InputEvent input = keyboard->key(event.detail, down);
    input.time = event.time;
    input.topLevel = handleOf(event.event);
    input.position = {event.root_x, toHost(event.root_y + 1)};
    queueInput(input);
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

void XHost::handleExpose(const xcb_expose_event_t& event)
{
    CoreLock lock(coreMutex);
    XWindow* window = find(event.window);
    if (!window)
        return;
    Surface& surface = *window->surface;
    {
        std::lock_guard drawing(surface.lock);
        const int32_t top = surface.height - event.y;
        const Area part(PelRect{event.x, top - event.height, event.x + event.width, top});
        pixman_region32_union(&surface.damage, &surface.damage, part.get());
    }
    if (event.count == 0)
        window->present();
}

void XHost::handlePlace(const xcb_configure_notify_event_t& event)
{
    if (event.window != root->root) {
        moved.insert(event.window);
        return;
    }
    {
        CoreLock lock(coreMutex);
        extent = {event.width, event.height};
    }
    updateWorkAreas();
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

void XHost::updateWorkAreas()
{
    std::vector<PelRect> areas = askWorkAreas();
    {
        CoreLock lock(coreMutex);
        workAreas = std::move(areas);
    }
    for (const WindowHandle window : spreadMaximized())
        queueInput({.kind = InputEvent::placed, .topLevel = window});
}

// Maximized windows fill the room that there is now.
std::vector<WindowHandle> XHost::spreadMaximized()
{
    std::vector<WindowHandle> changed;
    CoreLock lock(coreMutex);
    for (const auto& [id, window] : windows) {
        const Window* frame = findWindow(window->window);
        const PelRect room = workArea(window->where);
        if (frame && frame->has(WS_MAXIMIZED) && !window->isAt(room)) {
            window->place(room);
            changed.push_back(window->window);
        }
    }
    return changed;
}

void XHost::handleProperty(const xcb_property_notify_event_t& event)
{
    if (event.state == XCB_PROPERTY_DELETE)
        selection.sendPart(event);
    if (event.atom == atoms[XA_ORVIK_TRANSFER])
        return selection.receivePart(event);
    if (event.atom == atoms[XA_NET_SUPPORTING_WM_CHECK])
        return learnManager();
    if (event.atom == atoms[XA_NET_WORKAREA])
        return updateWorkAreas();
    if (event.atom == atoms[XA_ORVIK_COLORS]) {
        if (useSharedColors(property(root->root, event.atom, XCB_ATOM_CARDINAL)))
            tellOfSystemColors();
        return;
    }
    if (event.atom == atoms[XA_WM_STATE] || event.atom == atoms[XA_NET_WM_STATE])
        restated.insert(event.window);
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

void XHost::handleEnd(xcb_window_t gone)
{
    selection.forget(gone);
    dragSource.forget(gone);
    dragTarget.forget(gone);
}

void XHost::handleMessage(const xcb_client_message_event_t& event)
{
    if (event.type == atoms[XA_WM_PROTOCOLS] && event.data.data32[0] == atoms[XA_WM_DELETE_WINDOW])
        return requestClose(handleOf(event.window));
    const auto is = [&](std::initializer_list<XAtom> messages) {
        return std::ranges::any_of(messages, [&](XAtom name) { return atoms[name] == event.type; });
    };
    if (is({XA_XDND_ENTER, XA_XDND_POSITION, XA_XDND_LEAVE, XA_XDND_DROP}))
        dragTarget.hear(event);
    else if (is({XA_XDND_STATUS, XA_XDND_FINISHED}))
        dragSource.hear(event);
}
