#include "platform/window/display/xhost.h"
#include "platform/kernel/exceptions.h"
#include "platform/window/core/peers.h"
#include "platform/window/display/xreply.h"
#include "platform/window/display/xwindow.h"
#include "platform/window/painting/systemvalues.h"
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

constexpr const char* atomNames[XA_COUNT] = {"WM_PROTOCOLS",
                                             "WM_DELETE_WINDOW",
                                             "WM_STATE",
                                             "WM_CHANGE_STATE",
                                             "UTF8_STRING",
                                             "_MOTIF_WM_HINTS",
                                             "_NET_WM_NAME",
                                             "_NET_WM_ICON",
                                             "_NET_WM_PID",
                                             "_NET_WM_STATE",
                                             "_NET_WM_STATE_MAXIMIZED_HORZ",
                                             "_NET_WM_STATE_MAXIMIZED_VERT",
                                             "_NET_WM_STATE_SKIP_TASKBAR",
                                             "_NET_WM_STATE_DEMANDS_ATTENTION",
                                             "_NET_WM_WINDOW_TYPE",
                                             "_NET_WM_WINDOW_TYPE_NORMAL",
                                             "_NET_WM_WINDOW_TYPE_POPUP_MENU",
                                             "_NET_ACTIVE_WINDOW",
                                             "_NET_SUPPORTING_WM_CHECK",
                                             "_NET_WORKAREA",
                                             "CLIPBOARD",
                                             "CLIPBOARD_MANAGER",
                                             "SAVE_TARGETS",
                                             "TARGETS",
                                             "MULTIPLE",
                                             "TIMESTAMP",
                                             "ATOM_PAIR",
                                             "INCR",
                                             "text/uri-list",
                                             "text/plain",
                                             "text/plain;charset=utf-8",
                                             "XdndAware",
                                             "XdndEnter",
                                             "XdndPosition",
                                             "XdndStatus",
                                             "XdndLeave",
                                             "XdndDrop",
                                             "XdndFinished",
                                             "XdndSelection",
                                             "XdndTypeList",
                                             "XdndActionList",
                                             "XdndActionCopy",
                                             "XdndActionMove",
                                             "XdndActionLink",
                                             "_ORVIK_TRANSFER",
                                             "_ORVIK_WINDOW",
                                             "_ORVIK_COLORS"};

xcb_screen_t* screenNumber(xcb_connection_t* connection, int number)
{
    xcb_screen_iterator_t screens = xcb_setup_roots_iterator(xcb_get_setup(connection));
    while (number-- > 0 && screens.rem > 1)
        xcb_screen_next(&screens);
    return screens.data;
}

}

// Setting up.

XHost* XHost::connect(Screen& screen)
{
    int number = 0;
    if (!getenv("DISPLAY"))
        return nullptr;
    xcb_connection_t* connection = xcb_connect(nullptr, &number);
    XColors colors;
    if (xcb_connection_has_error(connection) ||
        !colors.use(connection, *screenNumber(connection, number))) {
        xcb_disconnect(connection);
        return nullptr;
    }

    endureClosedPipes(); // the server may go at any time
    XHost& host = *new XHost;
    host.connection = connection;
    host.colors = colors;
    host.root = screenNumber(connection, number);
    host.rootNumber = number;
    host.height = host.root->height_in_pixels;
    host.extent = {host.root->width_in_pixels, host.height};
    host.news = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    host.graphics = xcb_generate_id(connection);
    xcb_create_gc(connection, host.graphics, host.root->root, 0, nullptr);
    const uint32_t rootEvents = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    xcb_change_window_attributes(connection, host.root->root, XCB_CW_EVENT_MASK, &rootEvents);
    host.learnAtoms();
    host.learnManager();
    host.workAreas = host.askWorkAreas();
    useSharedColors(host.property(host.root->root, host.atoms[XA_ORVIK_COLORS], XCB_ATOM_CARDINAL));
    host.tryToShareMemory();
    host.cursors.use(connection, host.root);
    host.selection.start();

    screen.size = {host.root->width_in_pixels, host.root->height_in_pixels};
    screen.colorBits = colors.depth();
    screen.dotsPerInch = host.resolution();
    screen.host = &host;
    openPeers();

    // Signals are for the program's own threads.
    sigset_t all, before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    std::thread([&host] { host.run(); }).detach();
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return &host;
}

bool connectHost(Screen& screen) { return XHost::connect(screen); }

void XHost::learnAtoms()
{
    xcb_intern_atom_cookie_t asked[XA_COUNT];
    for (int i = 0; i < XA_COUNT; ++i)
        asked[i] = xcb_intern_atom(connection, false, static_cast<uint16_t>(strlen(atomNames[i])),
                                   atomNames[i]);
    for (int i = 0; i < XA_COUNT; ++i)
        if (auto atom = reply(xcb_intern_atom_reply(connection, asked[i], nullptr)))
            atoms[i] = atom->atom;
}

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

std::vector<xcb_atom_t> XHost::atomsOf(const std::vector<std::string>& names)
{
    std::vector<xcb_intern_atom_cookie_t> asked;
    for (const std::string& name : names)
        asked.push_back(
            xcb_intern_atom(connection, false, static_cast<uint16_t>(name.size()), name.data()));
    std::vector<xcb_atom_t> found;
    for (const xcb_intern_atom_cookie_t& cookie : asked)
        if (auto atom = reply(xcb_intern_atom_reply(connection, cookie, nullptr)))
            found.push_back(atom->atom);
    presentSoon(); // events may have come with the answers
    return found;
}

void XHost::tell(xcb_window_t window, XAtom message, const std::array<uint32_t, 5>& words)
{
    xcb_client_message_event_t event{};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = window;
    event.type = atoms[message];
    std::ranges::copy(words, event.data.data32);
    xcb_send_event(connection, false, window, 0, reinterpret_cast<const char*>(&event));
    flush();
}

// What others say may be a window of ours, or the root, whose events we need as they are.
bool XHost::watch(xcb_window_t window)
{
    const xcb_setup_t& setup = *xcb_get_setup(connection);
    if ((window & ~setup.resource_id_mask) == setup.resource_id_base || window == root->root)
        return false;
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    return !reply(xcb_request_check(
        connection,
        xcb_change_window_attributes_checked(connection, window, XCB_CW_EVENT_MASK, &events)));
}

void XHost::openKeyboard()
{
    if (!xkb_x11_setup_xkb_extension(
            connection, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
            XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, &keyboardEvents, nullptr))
        return;
    constexpr uint16_t events =
        XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr uint16_t parts = XCB_XKB_MAP_PART_KEY_TYPES | XCB_XKB_MAP_PART_KEY_SYMS |
                               XCB_XKB_MAP_PART_MODIFIER_MAP | XCB_XKB_MAP_PART_VIRTUAL_MODS |
                               XCB_XKB_MAP_PART_VIRTUAL_MOD_MAP;
    xcb_xkb_select_events(connection, XCB_XKB_ID_USE_CORE_KBD, events, 0, events, parts, parts,
                          nullptr);
    // A key that is held down repeats its press alone.
    const uint32_t repeats = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
    xcb_discard_reply(connection, xcb_xkb_per_client_flags(connection, XCB_XKB_ID_USE_CORE_KBD,
                                                           repeats, repeats, 0, 0, 0)
                                      .sequence);
    learnKeyboard();
}

void XHost::learnKeyboard()
{
    keymapChanged = false;
    static xkb_context* const context = xkb_context_new(XKB_CONTEXT_NO_FLAGS);
    const int32_t device = xkb_x11_get_core_keyboard_device_id(connection);
    xkb_keymap* keymap =
        xkb_x11_keymap_new_from_device(context, connection, device, XKB_KEYMAP_COMPILE_NO_FLAGS);
    if (!keymap)
        return;
    if (keyboard)
        keyboard->use(keymap, xkb_state_new(keymap));
    else
        keyboard = std::make_unique<Keyboard>(keymap, xkb_state_new(keymap));
}

void XHost::learnManager()
{
    const auto check = property(root->root, atoms[XA_NET_SUPPORTING_WM_CHECK], XCB_ATOM_WINDOW);
    managed = !check.empty() &&
              !property(check[0], atoms[XA_NET_SUPPORTING_WM_CHECK], XCB_ATOM_WINDOW).empty();
}

bool XHost::has(xcb_extension_t& extension) const
{
    const xcb_query_extension_reply_t* found = xcb_get_extension_data(connection, &extension);
    return found && found->present;
}

std::vector<PelRect> XHost::askMonitors()
{
    std::vector<PelRect> areas;
    if (!has(xcb_randr_id))
        return areas;
    auto monitors = reply(xcb_randr_get_monitors_reply(
        connection, xcb_randr_get_monitors(connection, root->root, true), nullptr));
    if (!monitors)
        return areas;
    for (auto m = xcb_randr_get_monitors_monitors_iterator(monitors.get()); m.rem;
         xcb_randr_monitor_info_next(&m))
        areas.push_back({m.data->x, toHost(m.data->y + m.data->height), m.data->x + m.data->width,
                         toHost(m.data->y)});
    return areas;
}

std::vector<PelRect> XHost::askWorkAreas()
{
    std::vector<PelRect> areas = askMonitors();
    if (areas.empty()) {
        auto whole = reply(
            xcb_get_geometry_reply(connection, xcb_get_geometry(connection, root->root), nullptr));
        const int32_t width = whole ? whole->width : root->width_in_pixels;
        const int32_t itsHeight = whole ? whole->height : root->height_in_pixels;
        areas.push_back({0, toHost(itsHeight), width, toHost(0)});
    }

    // Panels leave this much of all monitors together.
    const auto free = property(root->root, atoms[XA_NET_WORKAREA], XCB_ATOM_CARDINAL);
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
    const std::string settings(static_cast<char*>(xcb_get_property_value(found.get())),
                               static_cast<size_t>(xcb_get_property_value_length(found.get())));
    constexpr char name[] = "Xft.dpi:";
    const size_t at = settings.find(name);
    const int32_t dots = at == std::string::npos ? 0 : atoi(&settings[at + sizeof name - 1]);
    return dots > 0 ? dots : usual;
}

// A server elsewhere can't see our memory, and one with other colours can't use it.
void XHost::tryToShareMemory()
{
    if (!colors.areOurs() || !has(xcb_shm_id))
        return;
    auto version =
        reply(xcb_shm_query_version_reply(connection, xcb_shm_query_version(connection), nullptr));
    if (!version || (version->major_version == 1 && version->minor_version < 2))
        return;
    const int file = memfd_create("trial", MFD_CLOEXEC);
    if (file < 0 || ftruncate(file, 4096))
        return;
    const xcb_shm_seg_t segment = xcb_generate_id(connection);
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
    windows[made->id] = made.get();
    return made;
}

void XHost::forget(const XWindow& window)
{
    windows.erase(window.id);
    for (XWindow** kept : {&underPointer, &captor})
        if (*kept == &window)
            *kept = nullptr;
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
    if (presentsSoon.exchange(true))
        return;
    const uint64_t one = 1;
    if (write(news, &one, sizeof one) < 0)
        presentsSoon = false;
}

void XHost::shareColors(std::span<const uint32_t> shared)
{
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, root->root, atoms[XA_ORVIK_COLORS],
                        XCB_ATOM_CARDINAL, 32, static_cast<uint32_t>(shared.size()), shared.data());
    flush();
}

PelPoint XHost::pointerPosition()
{
    const auto asked = xcb_query_pointer(connection, root->root);
    if (!asked.sequence) // the server is gone, and who waits for nothing waits for ever
        return {};
    auto pointer = reply(xcb_query_pointer_reply(connection, asked, nullptr));
    presentSoon(); // events may have come with the answer
    return pointer ? PelPoint{pointer->root_x, toHost(pointer->root_y + 1)} : PelPoint{};
}

void XHost::findUnderPointer(const std::function<bool(xcb_window_t)>& isIt)
{
    xcb_window_t window = root->root;
    do {
        const auto asked = xcb_query_pointer(connection, window);
        const auto pointer =
            asked.sequence ? reply(xcb_query_pointer_reply(connection, asked, nullptr)) : nullptr;
        window = pointer ? pointer->child : XCB_NONE;
    } while (window != XCB_NONE && !isIt(window));
    presentSoon(); // events may have come with the answers
}

// Window managers put frames around windows, so it may be a few steps down from the root.
WindowHandle XHost::windowUnderPointer()
{
    WindowHandle found = 0;
    findUnderPointer([&](xcb_window_t window) {
        found = handleOf(window);
        if (!found) {
            const auto foreign = property(window, atoms[XA_ORVIK_WINDOW], XCB_ATOM_CARDINAL);
            found = foreign.empty() ? 0 : foreign[0];
        }
        return found != 0;
    });
    return found;
}

void XHost::movePointer(PelPoint position)
{
    xcb_warp_pointer(connection, XCB_NONE, root->root, 0, 0, 0, 0, static_cast<int16_t>(position.x),
                     static_cast<int16_t>(toHost(position.y + 1)));
    flush();
}

void XHost::capturePointer(HostWindow* window)
{
    captor = static_cast<XWindow*>(window);
    if (captor) {
        constexpr uint16_t events = XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                    XCB_EVENT_MASK_POINTER_MOTION;
        const xcb_grab_pointer_cookie_t grab =
            xcb_grab_pointer(connection, true, captor->id, events, XCB_GRAB_MODE_ASYNC,
                             XCB_GRAB_MODE_ASYNC, XCB_NONE, XCB_NONE, XCB_CURRENT_TIME);
        xcb_discard_reply(connection, grab.sequence);
    } else {
        xcb_ungrab_pointer(connection, XCB_CURRENT_TIME);
    }
    flush();
}

PelRect XHost::workArea(const PelRect& where)
{
    const PelPoint middle{(where.left + where.right) / 2, (where.bottom + where.top) / 2};
    for (const PelRect& area : workAreas)
        if (middle.x >= area.left && middle.x < area.right && middle.y >= area.bottom &&
            middle.y < area.top)
            return area;
    return workAreas.front();
}

void XHost::setPointer(PointerHandle pointer)
{
    XWindow* shows = captor ? captor : underPointer;
    if (!shows || shows->pointer == pointer)
        return;
    shows->pointer = pointer;
    const xcb_cursor_t cursor = cursors.find(pointer);
    xcb_change_window_attributes(connection, shows->id, XCB_CW_CURSOR, &cursor);
    flush();
}

// Drags between programs of different toolkits.

namespace {

struct Action
{
    uint16_t operation;
    XAtom name;
};
constexpr Action actions[] = {
    {DRAG_COPY, XA_XDND_ACTION_COPY},
    {DRAG_MOVE, XA_XDND_ACTION_MOVE},
    {DRAG_LINK, XA_XDND_ACTION_LINK},
};

}

xcb_atom_t XHost::actionFor(uint16_t operation) const
{
    const auto* found = std::ranges::find(actions, operation, &Action::operation);
    return found == std::end(actions) ? XCB_NONE : atoms[found->name];
}

uint16_t XHost::operationOf(xcb_atom_t action) const
{
    for (const auto& [operation, name] : actions)
        if (atoms[name] == action)
            return operation;
    return DRAG_COPY;
}

std::optional<std::string> XHost::fetchDragged(XAtom format, xcb_timestamp_t time)
{
    return selection.transfer(atoms[XA_XDND_SELECTION], atoms[format], time);
}
