/*
 * Connects the layer's windows to an X server through xcb. XHost::connect asks the server for what
 * the layer must know and starts a hidden thread, which turns X events into input for queueInput.
 * After each batch of events that thread settles moved windows and a lost focus, then sleeps until
 * the server or the program has news. Requests come from the program's threads, and flush both
 * sends them and has the hidden thread present what was drawn. Both sides share the map of
 * windows, guarded by coreMutex. X counts y downwards and the layer upwards, so toHost converts at
 * the border.
 */
#include "platform/window/xhost.h"
#include "platform/window/xreply.h"
#include "platform/window/xwindow.h"
#include <algorithm>
#include <poll.h>
#include <signal.h>
#include <stdlib.h>
#include <string.h>
#include <sys/eventfd.h>
#include <sys/mman.h>
#include <thread>
#include <unistd.h>
#include <xcb/randr.h>
#define explicit explicit_ // a field of the header's is called so
#include <xcb/xkb.h>
#undef explicit
#include <xkbcommon/xkbcommon-x11.h>

namespace {

// The order has to match the X_ATOM constants, since learnAtoms stores each atom under the index
// of its name. A name put in the middle here alone would shift those after it.
constexpr const char* atomNames[X_ATOM_COUNT] = {"WM_PROTOCOLS",
                                                 "WM_DELETE_WINDOW",
                                                 "WM_STATE",
                                                 "WM_CHANGE_STATE",
                                                 "UTF8_STRING",
                                                 "_MOTIF_WM_HINTS",
                                                 "_NET_WM_NAME",
                                                 "_NET_WM_ICON",
                                                 "_NET_WM_PID",
                                                 "_NET_WM_STATE",
                                                 "_NET_WM_STATE_SKIP_TASKBAR",
                                                 "_NET_WM_WINDOW_TYPE",
                                                 "_NET_WM_WINDOW_TYPE_NORMAL",
                                                 "_NET_WM_WINDOW_TYPE_POPUP_MENU",
                                                 "_NET_ACTIVE_WINDOW",
                                                 "_NET_SUPPORTING_WM_CHECK",
                                                 "_NET_WORKAREA"};

// Alt is taken to be the first modifier. Caps Lock and the rest are dropped.
uint16_t modifiersIn(uint32_t state)
{
    return static_cast<uint16_t>((state & XCB_MOD_MASK_SHIFT ? KEY_SHIFT : 0) |
                                 (state & XCB_MOD_MASK_CONTROL ? KEY_CTRL : 0) |
                                 (state & XCB_MOD_MASK_1 ? KEY_ALT : 0));
}

// Stops at the last screen, so the result is valid for too high a number as well: asked for number
// 3 of two screens, it gives the second.
xcb_screen_t* screenNumber(xcb_connection_t* connection, int number)
{
    xcb_screen_iterator_t screens = xcb_setup_roots_iterator(xcb_get_setup(connection));
    while (number-- > 0 && screens.rem > 1)
        xcb_screen_next(&screens);
    return screens.data;
}

// Pictures in memory have a byte for each colour, red highest.
bool showsOurPictures(const xcb_screen_t& screen)
{
    // The root's visual is known by its number alone, so its colour masks have to be searched for
    // among all depths. A screen with another layout is refused, as pictures would come out in
    // wrong colours.
    for (auto depth = xcb_screen_allowed_depths_iterator(&screen); depth.rem;
         xcb_depth_next(&depth))
        for (auto visual = xcb_depth_visuals_iterator(depth.data); visual.rem;
             xcb_visualtype_next(&visual))
            if (visual.data->visual_id == screen.root_visual)
                return visual.data->red_mask == 0xFF0000 && visual.data->blue_mask == 0xFF;
    return false;
}

}

// Setting up.

XHost* XHost::connect(Screen& screen)
{
    int number = 0;
    if (!getenv("DISPLAY"))
        return nullptr;
    xcb_connection_t* connection = xcb_connect(nullptr, &number);
    // xcb_connect gives an object even when it fails, and that has to be disconnected too. The
    // screen is looked at only if the connection is good.
    if (xcb_connection_has_error(connection) ||
        !showsOurPictures(*screenNumber(connection, number))) {
        xcb_disconnect(connection);
        return nullptr;
    }

    // Nothing here deletes it, because the detached thread goes on using it.
    XHost& host = *new XHost;
    host.connection = connection;
    host.root = screenNumber(connection, number);
    host.height = host.root->height_in_pixels;
    // Must not block, since waitForNews reads until nothing is left.
    host.news = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    host.graphics = xcb_generate_id(connection);
    xcb_create_gc(connection, host.graphics, host.root->root, 0, nullptr);
    // Asked for before the first values are read, so that no change can slip in between unnoticed.
    const uint32_t rootEvents = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(connection, host.root->root, XCB_CW_EVENT_MASK, &rootEvents);
    // The atoms come first because learnManager and askWorkAreas look properties up by them.
    host.learnAtoms();
    host.learnKeyboard();
    host.learnManager();
    host.workAreas = host.askWorkAreas();
    host.tryToShareMemory();
    host.cursors.open(connection, host.root);

    screen.size = {host.root->width_in_pixels, host.root->height_in_pixels};
    screen.dotsPerInch = host.resolution();
    screen.host = &host;

    // Signals are for the program's own threads.
    sigset_t all, before;
    sigfillset(&all);
    // A thread inherits the mask of its maker. Blocking signals here rather than inside the new
    // thread leaves no moment in which it could receive one.
    pthread_sigmask(SIG_SETMASK, &all, &before);
    std::thread([&host] { host.run(); }).detach();
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return &host;
}

bool connectHost(Screen& screen) { return XHost::connect(screen); }

void XHost::learnAtoms()
{
    xcb_intern_atom_cookie_t asked[X_ATOM_COUNT];
    // All questions go out before the first answer is awaited, which costs one trip to the server
    // instead of one for each name.
    for (int i = 0; i < X_ATOM_COUNT; ++i)
        asked[i] = xcb_intern_atom(connection, false, static_cast<uint16_t>(strlen(atomNames[i])),
                                   atomNames[i]);
    for (int i = 0; i < X_ATOM_COUNT; ++i)
        if (auto atom = reply(xcb_intern_atom_reply(connection, asked[i], nullptr)))
            atoms[i] = atom->atom;
}

// Gives an empty list for a missing property, another type or a window that is gone, so callers
// need just one test. The limit counts units of four bytes: 0x10000 of them are 256 KB.
std::vector<uint32_t> XHost::property(xcb_window_t window, xcb_atom_t name, xcb_atom_t type)
{
    constexpr uint32_t longest = 0x10000;
    auto found = reply(xcb_get_property_reply(
        connection, xcb_get_property(connection, false, window, name, type, 0, longest), nullptr));
    if (!found || found->format != 32)
        return {};
    const auto* values = static_cast<const uint32_t*>(xcb_get_property_value(found.get()));
    return {values, values + found->value_len};
}

void XHost::learnKeyboard()
{
    // The context is made once, as this runs again whenever the keyboard mapping changes.
    static xkb_context* const context = xkb_context_new(XKB_CONTEXT_NO_FLAGS);
    // On failure the keyboard stays what it was: none at the start, and then handleKey drops keys,
    // or the former one later.
    if (!xkb_x11_setup_xkb_extension(
            connection, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
            XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, nullptr, nullptr))
        return;
    const int32_t device = xkb_x11_get_core_keyboard_device_id(connection);
    xkb_keymap* keymap =
        xkb_x11_keymap_new_from_device(context, connection, device, XKB_KEYMAP_COMPILE_NO_FLAGS);
    if (!keymap)
        return;
    keyboard = std::make_unique<Keyboard>(
        keymap, xkb_x11_state_new_from_device(keymap, connection, device));
    // A key that is held down repeats its press alone.
    const uint32_t repeats = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
    // The answer isn't needed, and discarding it saves waiting.
    xcb_discard_reply(connection, xcb_xkb_per_client_flags(connection, XCB_XKB_ID_USE_CORE_KBD,
                                                           repeats, repeats, 0, 0, 0)
                                      .sequence);
}

void XHost::learnManager()
{
    const auto check = property(root->root, atoms[NET_SUPPORTING_WM_CHECK], XCB_ATOM_WINDOW);
    // The window that the root names has to carry the property itself. After a manager has
    // crashed, the root may still name a window that is gone, and that second look fails.
    managed = !check.empty() &&
              !property(check[0], atoms[NET_SUPPORTING_WM_CHECK], XCB_ATOM_WINDOW).empty();
}

std::vector<PelRect> XHost::askWorkAreas()
{
    std::vector<PelRect> areas;
    auto monitors = reply(xcb_randr_get_monitors_reply(
        connection, xcb_randr_get_monitors(connection, root->root, true), nullptr));
    if (monitors)
        for (auto m = xcb_randr_get_monitors_monitors_iterator(monitors.get()); m.rem;
             xcb_randr_monitor_info_next(&m))
            areas.push_back({m.data->x, toHost(m.data->y + m.data->height),
                             m.data->x + m.data->width, toHost(m.data->y)});
    // The list is never empty, which workArea relies on when it falls back to the first entry.
    if (areas.empty())
        areas.push_back({0, 0, root->width_in_pixels, root->height_in_pixels});

    // Panels leave this much of all monitors together.
    const auto free = property(root->root, atoms[NET_WORKAREA], XCB_ATOM_CARDINAL);
    // The property has four values for each virtual desktop, and the first four are used. On a
    // screen 1080 high with a panel of 40 at the bottom they give a height of 1040, and each
    // monitor's area loses what lies below that.
    if (free.size() >= 4) {
        const int32_t x = free[0], y = free[1], width = free[2], height = free[3];
        for (PelRect& area : areas)
            area = graphics::intersect(area, {x, toHost(y + height), x + width, toHost(y)});
    }
    return areas;
}

int32_t XHost::resolution()
{
    constexpr uint32_t longest = 0x4000;
    constexpr int32_t usual = 96;
    auto found = reply(xcb_get_property_reply(connection,
                                              xcb_get_property(connection, false, root->root,
                                                               XCB_ATOM_RESOURCE_MANAGER,
                                                               XCB_ATOM_STRING, 0, longest),
                                              nullptr));
    if (!found)
        return usual;
    // The property has no terminating zero, so its length is passed along.
    const std::string settings(static_cast<char*>(xcb_get_property_value(found.get())),
                               static_cast<size_t>(xcb_get_property_value_length(found.get())));
    constexpr char name[] = "Xft.dpi:";
    const size_t at = settings.find(name);
    // The size of the name includes its terminating zero, so one less leads just past the colon.
    // In "Xft.dpi: 144" atoi skips the blank and gives 144. A missing or unreadable number gives 0
    // and so the usual 96.
    const int32_t dots = at == std::string::npos ? 0 : atoi(&settings[at + sizeof name - 1]);
    return dots > 0 ? dots : usual;
}

// A server elsewhere can't see our memory.
void XHost::tryToShareMemory()
{
    const xcb_query_extension_reply_t* extension = xcb_get_extension_data(connection, &xcb_shm_id);
    if (!extension || !extension->present)
        return;
    auto version =
        reply(xcb_shm_query_version_reply(connection, xcb_shm_query_version(connection), nullptr));
    // Passing memory as a file descriptor came with version 1.2 of the extension.
    if (!version || (version->major_version == 1 && version->minor_version < 2))
        return;
    const int file = memfd_create("trial", MFD_CLOEXEC);
    if (file < 0 || ftruncate(file, 4096))
        return;
    const xcb_shm_seg_t segment = xcb_generate_id(connection);
    // Tried out with a page of memory, because a server may have the extension and still not be
    // able to take our descriptor. The checked request waits for the verdict, and no error means
    // success. xcb closes the descriptor after sending it.
    auto error = reply(
        xcb_request_check(connection, xcb_shm_attach_fd_checked(connection, segment, file, true)));
    sharesMemory = !error;
    if (sharesMemory)
        xcb_shm_detach(connection, segment);
}

// What the window system asks for.

std::unique_ptr<HostWindow> XHost::makeWindow(WindowHandle window, const PelRect& where,
                                              bool isManaged, HostWindow* owner)
{
    auto made =
        std::make_unique<XWindow>(*this, window, where, isManaged, static_cast<XWindow*>(owner));
    // The map just borrows the window, which belongs to the caller. The entry has to go through
    // forget before the window does, or find would hand out a dangling pointer.
    windows[made->id] = made.get();
    return made;
}

void XHost::forget(const XWindow& window)
{
    windows.erase(window.id);
    // setPointer would otherwise go on using the window.
    if (underPointer == &window)
        underPointer = nullptr;
}

void XHost::flush()
{
    xcb_flush(connection);
    presentSoon();
}

// Wakes the hidden thread once for many requests. It then also finds events that were read while
// somebody wrote.
void XHost::presentSoon()
{
    // The first request since the last presentation writes, and those after it find the flag set
    // and return.
    if (presentsSoon.exchange(true))
        return;
    const uint64_t one = 1;
    // With the flag left set and nobody woken, later requests would never write again.
    if (write(news, &one, sizeof one) < 0)
        presentsSoon = false;
}

void XHost::movePointer(PelPoint position)
{
    // X names a pixel by its upper edge and the layer by its lower one, so the edge one higher is
    // converted. Events are converted the other way in the same manner.
    xcb_warp_pointer(connection, XCB_NONE, root->root, 0, 0, 0, 0, static_cast<int16_t>(position.x),
                     static_cast<int16_t>(toHost(position.y + 1)));
    flush();
}

void XHost::capturePointer(HostWindow* window)
{
    if (window) {
        constexpr uint16_t events = XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                    XCB_EVENT_MASK_POINTER_MOTION;
        // Our own windows still get their events as usual during the grab, and what happens
        // outside them goes to this window. The answer is discarded, so a grab that the server
        // refuses goes unnoticed.
        const xcb_grab_pointer_cookie_t grab = xcb_grab_pointer(
            connection, true, static_cast<XWindow*>(window)->id, events, XCB_GRAB_MODE_ASYNC,
            XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
        xcb_discard_reply(connection, grab.sequence);
    } else {
        xcb_ungrab_pointer(connection, XCB_CURRENT_TIME);
    }
    flush();
}

PelRect XHost::workArea(const PelRect& where)
{
    // The middle decides for a window that spans monitors: from 1800 to 2200 it is 2000, on the
    // second of two that are 1920 wide. Left and bottom edges belong to an area, right and top
    // don't, so a point on a shared edge isn't in both.
    const PelPoint middle{(where.left + where.right) / 2, (where.bottom + where.top) / 2};
    for (const PelRect& area : workAreas)
        if (middle.x >= area.left && middle.x < area.right && middle.y >= area.bottom &&
            middle.y < area.top)
            return area;
    return workAreas.front();
}

void XHost::setPointer(PointerHandle pointer)
{
    // Remembering the pointer for each window saves a request when the same one is set again.
    if (!underPointer || underPointer->pointer == pointer)
        return;
    underPointer->pointer = pointer;
    const xcb_cursor_t cursor = cursors.find(pointer);
    xcb_change_window_attributes(connection, underPointer->id, XCB_CW_CURSOR, &cursor);
    flush();
}

// The hidden thread.

void XHost::run()
{
    for (;;) {
        // Takes what has arrived without waiting, so that settling comes once after many events.
        // The result is also null when the connection is broken, which the next test tells apart.
        while (auto event = reply(xcb_poll_for_event(connection)))
            handle(*event);
        if (xcb_connection_has_error(connection))
            return loseScreen();
        settlePlaces();
        settleFocus();
        waitForNews();
    }
}

// Programs show what they drew when they wait for messages. For one that is busy longer than this,
// the hidden thread does.
void XHost::waitForNews()
{
    constexpr int patience = 20; // milliseconds
    pollfd sources[] = {{xcb_get_file_descriptor(connection), POLLIN, 0}, {news, POLLIN, 0}};
    // There is a time limit just while something is pending, a picture to present or a moved
    // window to settle. Otherwise the thread sleeps until it is woken.
    const bool waits = presentsSoon || !moved.empty();
    // The first request wakes the thread, which goes round once and waits again, now for 20
    // milliseconds. It presents if that time passes without any news, so a steady flow of events
    // puts it off.
    if (poll(sources, 2, waits ? patience : -1) == 0 && presentsSoon.exchange(false))
        presentAll();
    uint64_t count;
    // Reading sets the counter back to zero. Left alone, it would make poll return at once for
    // ever.
    while (read(news, &count, sizeof count) > 0)
        ;
}

void XHost::presentAll()
{
    // Keeps the windows from going away during the walk.
    CoreLock lock(coreMutex);
    for (const auto& [id, window] : windows)
        window->present();
}

// The caller holds coreMutex if another thread may change the map, and uses the result no longer
// than that.
XWindow* XHost::find(xcb_window_t id) const
{
    auto found = windows.find(id);
    return found == windows.end() ? nullptr : found->second;
}

// Copies the handle out under the lock, so that callers can queue input without holding it. An
// unknown window gives 0.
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

void XHost::handle(const xcb_generic_event_t& event)
{
    // The highest bit merely marks events that another client sent. Errors have type 0 and match
    // no case.
    switch (event.response_type & 0x7F) {
    case XCB_BUTTON_PRESS:
        return handleButton(as<xcb_button_press_event_t>(event), true);
    case XCB_BUTTON_RELEASE:
        return handleButton(as<xcb_button_press_event_t>(event), false);
    case XCB_MOTION_NOTIFY:
        return handleMotion(as<xcb_motion_notify_event_t>(event));
    case XCB_KEY_PRESS:
        return handleKey(as<xcb_key_press_event_t>(event), true);
    case XCB_KEY_RELEASE:
        return handleKey(as<xcb_key_press_event_t>(event), false);
    case XCB_FOCUS_IN:
        return handleFocus(as<xcb_focus_in_event_t>(event), true);
    case XCB_FOCUS_OUT:
        return handleFocus(as<xcb_focus_in_event_t>(event), false);
    case XCB_EXPOSE:
        return handleExpose(as<xcb_expose_event_t>(event));
    case XCB_CONFIGURE_NOTIFY:
        return handlePlace(as<xcb_configure_notify_event_t>(event).window);
    case XCB_PROPERTY_NOTIFY:
        return handleProperty(as<xcb_property_notify_event_t>(event));
    case XCB_CLIENT_MESSAGE:
        return handleMessage(as<xcb_client_message_event_t>(event));
    case XCB_MAPPING_NOTIFY:
        return learnKeyboard();
    }
}

void XHost::handleMotion(const xcb_motion_notify_event_t& event)
{
    lastTime = event.time;
    WindowHandle window;
    {
        CoreLock lock(coreMutex);
        // Under the lock because forget clears it and setPointer reads it for the program.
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
    // X reports the wheel as buttons 4 to 7. The order matters, as the test for sideways compares
    // with WHEEL_LEFT.
    enum { LEFT = 1, MIDDLE, RIGHT, WHEEL_UP, WHEEL_DOWN, WHEEL_LEFT, WHEEL_RIGHT };
    switch (event.detail) {
    case LEFT:
        input.number = 1;
        break;
    case RIGHT:
        input.number = 2;
        break;
    // X counts the middle button second, the layer counts it third.
    case MIDDLE:
        input.number = 3;
        break;
    case WHEEL_UP:
    case WHEEL_DOWN:
    case WHEEL_LEFT:
    case WHEEL_RIGHT:
        // A notch comes as press and release, and one event is enough.
        if (!down)
            return;
        input.kind = InputEvent::wheel;
        // Button 5 gives -1, and button 6 gives 1 with sideways set.
        input.number = event.detail == WHEEL_UP || event.detail == WHEEL_LEFT ? 1 : -1;
        input.sideways = event.detail >= WHEEL_LEFT;
        break;
    default:
        return;
    }
    queueInput(input);
}

void XHost::handleKey(const xcb_key_press_event_t& event, bool down)
{
    lastTime = event.time;
    if (!keyboard)
        return;
    // Bits 13 and 14 of the state hold the keyboard layout, so 0x2000 means layout 1.
    const uint32_t layout = event.state >> 13 & 3;
    // The modifiers are set from each event before the key is looked up, so a release that another
    // program received can't leave one stuck.
    xkb_state_update_mask(keyboard->state, event.state & 0xFF, 0, 0, 0, 0, layout);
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
        // Queued at once, while a loss merely sets a flag that settleFocus looks at after the
        // batch.
        queueInput({.kind = InputEvent::entered, .topLevel = handleOf(focused)});
    } else if (focused == event.event) {
        // A loss told for a window that isn't the focused one is out of date and changes nothing.
        focused = 0;
        focusLost = true;
    }
}

// One window loses the focus before the next gains it. Only when the server says that none of ours
// is to have it, another program has become active.
void XHost::settleFocus()
{
    // If one of our windows has gained the focus within the same batch, it just moved between them
    // and there is nothing to report.
    if (!std::exchange(focusLost, false) || focused)
        return;
    auto answer =
        reply(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    // Without a top-level window the event means that none of ours is active. A server that
    // doesn't answer counts the same.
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
        // The surface counts rows from the bottom: with a height of 300, a part 30 high at y 20
        // reaches from 250 to 280.
        const int32_t top = surface.height - event.y;
        const Area part(PelRect{event.x, top - event.height, event.x + event.width, top});
        pixman_region32_union(&surface.damage, &surface.damage, part.get());
    }
    // The count tells how many more parts follow, so the window is presented once, after the last.
    // The surface's lock is free again by then.
    if (event.count == 0)
        window->present();
}

void XHost::handlePlace(xcb_window_t id)
{
    // A change of the root is one of the screen itself. Other windows go into a set, where many
    // events for the same window leave one entry.
    if (id == root->root)
        updateWorkAreas();
    else
        moved.insert(id);
}

// For a moment after the program placed a window, the manager may still tell of the place before.
bool XHost::isSettling(xcb_window_t id) const
{
    constexpr auto moment = std::chrono::milliseconds(100);
    CoreLock lock(coreMutex);
    const XWindow* window = find(id);
    return window && std::chrono::steady_clock::now() - window->placed < moment;
}

// The events don't always tell the place on the screen, so the server is asked once for many.
void XHost::settlePlaces()
{
    for (auto next = moved.begin(); next != moved.end();) {
        // It stays in the set, and waitForNews then wakes within 20 milliseconds to look again.
        if (isSettling(*next)) {
            ++next;
            continue;
        }
        const xcb_window_t id = *next;
        // The number is copied first because erasing ends the iterator, and the loop goes on with
        // the one that erase returns.
        next = moved.erase(next);
        // Both questions are sent before either answer is awaited. Without an answer the window is
        // gone, and its entry is dropped.
        const auto sizeAsked = xcb_get_geometry(connection, id);
        const auto placeAsked = xcb_translate_coordinates(connection, id, root->root, 0, 0);
        auto size = reply(xcb_get_geometry_reply(connection, sizeAsked, nullptr));
        auto place = reply(xcb_translate_coordinates_reply(connection, placeAsked, nullptr));
        if (!size || !place)
            continue;
        const int32_t top = toHost(place->dst_y);
        followManager(id, {place->dst_x, top - size->height, place->dst_x + size->width, top});
    }
}

void XHost::followManager(xcb_window_t id, const PelRect& where)
{
    WindowHandle changed = 0;
    {
        CoreLock lock(coreMutex);
        XWindow* window = find(id);
        // A place that we know already isn't reported, so the program doesn't hear of moves it
        // made itself.
        if (!window || window->isAt(where))
            return;
        window->where = where;
        changed = window->window;
    }
    queueInput({.kind = InputEvent::placed, .topLevel = changed});
}

void XHost::updateWorkAreas()
{
    // Asked before the lock is taken, so that the program's threads don't wait for the server.
    std::vector<PelRect> areas = askWorkAreas();
    CoreLock lock(coreMutex);
    workAreas = std::move(areas);
}

void XHost::handleProperty(const xcb_property_notify_event_t& event)
{
    if (event.atom == atoms[NET_SUPPORTING_WM_CHECK])
        return learnManager();
    if (event.atom == atoms[NET_WORKAREA])
        return updateWorkAreas();
    if (event.atom == atoms[WM_STATE])
        return handleState(event.window);
}

// The user minimized or restored the window by the host's means; the frame is to follow.
void XHost::handleState(xcb_window_t id)
{
    constexpr uint32_t normal = 1, iconic = 3;
    const auto state = property(id, atoms[WM_STATE], atoms[WM_STATE]);
    // Withdrawn windows and unknown states are left alone.
    if (state.empty() || (state[0] != normal && state[0] != iconic))
        return;
    const bool minimized = state[0] == iconic;
    WindowHandle changed = 0;
    {
        CoreLock lock(coreMutex);
        XWindow* window = find(id);
        // The exchange lets through real changes alone, as the manager may write the same state
        // again.
        if (window && std::exchange(window->minimized, minimized) != minimized)
            changed = window->window;
    }
    if (changed)
        WinPostMsg(changed, WM_SYSCOMMAND, minimized ? SC_MINIMIZE : SC_RESTORE, 0);
}

void XHost::handleMessage(const xcb_client_message_event_t& event)
{
    // The manager merely asks. The window stays until the program itself closes it.
    if (event.type == atoms[WM_PROTOCOLS] && event.data.data32[0] == atoms[WM_DELETE_WINDOW])
        requestClose(handleOf(event.window));
}
