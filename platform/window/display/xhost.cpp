#include "platform/window/display/xhost.h"
#include "platform/graphics/look.h"
#include "platform/kernel/exceptions.h"
#include "platform/kernel/files.h"
#include "platform/kernel/windowprograms.h"
#include "platform/window/display/xreply.h"
#include "platform/window/display/xwindow.h"
#include "platform/window/messages/peers.h"
#include <algorithm>
#include <poll.h>
#include <signal.h>
#include <stdlib.h>
#include <string.h>
#include <sys/eventfd.h>
#include <sys/mman.h>
#include <thread>
#include <unistd.h>

static xcb_screen_t* screenNumber(xcb_connection_t* connection, int number)
{
    xcb_screen_iterator_t screens = xcb_setup_roots_iterator(xcb_get_setup(connection));
    while (number-- > 0 && screens.rem > 1)
        xcb_screen_next(&screens);
    return screens.data;
}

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
    host.takeStartupId();
    host.learnManager();
    host.monitors = host.askMonitors();
    host.workAreas = host.leavePanels(host.monitors);
    host.takeColors();
    host.tryToShareMemory();
    host.cursors.use(connection, host.root);
    host.selection.start();

    screen.size = {host.root->width_in_pixels, host.root->height_in_pixels};
    screen.monitor = host.monitors.front();
    screen.colorBits = colors.depth();
    screen.dotsPerInch = host.resolution();
    screen.host = &host;
    openPeers();
    host.learnTime();

    // Signals are for the program's own threads.
    sigset_t all, before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    std::thread([&host] { host.run(); }).detach();
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    return &host;
}

[[gnu::constructor]] static void offerHost()
{
    setHostConnector([](Screen& screen) { return XHost::connect(screen) != nullptr; });
}

void XHost::learnAtoms()
{
    xcb_intern_atom_cookie_t asked[XA_COUNT];
    for (int i = 0; i < XA_COUNT; ++i)
        asked[i] = xcb_intern_atom(connection, false, static_cast<uint16_t>(strlen(atomNames[i])),
                                   atomNames[i]);
    for (int i = 0; i < XA_COUNT; ++i)
        if (auto atom = answerOf(xcb_intern_atom_reply, connection, asked[i]))
            atoms[i] = atom->atom;
}

std::vector<uint32_t> XHost::property(xcb_window_t window, xcb_atom_t name, xcb_atom_t type)
{
    constexpr uint32_t longest = 0x10000;
    auto found = answerOf(xcb_get_property_reply, connection,
                          xcb_get_property(connection, false, window, name, type, 0, longest));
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
        if (auto atom = answerOf(xcb_intern_atom_reply, connection, cookie))
            found.push_back(atom->atom);
    presentSoon(); // events may have come with the answers
    return found;
}

xcb_client_message_event_t clientMessage(xcb_window_t window, xcb_atom_t type,
                                         const std::array<uint32_t, 5>& words)
{
    xcb_client_message_event_t event{};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = window;
    event.type = type;
    std::ranges::copy(words, event.data.data32);
    return event;
}

void XHost::tell(xcb_window_t window, XAtom message, const std::array<uint32_t, 5>& words)
{
    send(window, 0, clientMessage(window, atoms[message], words));
    flush();
}

// What others say may be a window of ours, or the root, whose events we need as they are.
bool XHost::watch(xcb_window_t window)
{
    const xcb_setup_t& setup = *xcb_get_setup(connection);
    if ((window & ~setup.resource_id_mask) == setup.resource_id_base || window == root->root)
        return false;
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    return !errorOf(connection, xcb_change_window_attributes_checked(connection, window,
                                                                     XCB_CW_EVENT_MASK, &events));
}

bool XHost::has(xcb_extension_t& extension) const
{
    const xcb_query_extension_reply_t* found = xcb_get_extension_data(connection, &extension);
    return found && found->present;
}

// A server elsewhere can't see our memory, and one with other colours can't use it.
void XHost::tryToShareMemory()
{
    constexpr int TRIAL = 4096;
    if (!colors.areOurs() || !has(xcb_shm_id) || !mayMakeFile(TRIAL))
        return;
    auto version =
        answerOf(xcb_shm_query_version_reply, connection, xcb_shm_query_version(connection));
    if (!version || (version->major_version == 1 && version->minor_version < 2))
        return;
    const int file = memfd_create("trial", MFD_CLOEXEC);
    if (file < 0 || ftruncate(file, TRIAL))
        return;
    const xcb_shm_seg_t segment = xcb_generate_id(connection);
    auto error = errorOf(connection, xcb_shm_attach_fd_checked(connection, segment, file, true));
    sharesMemory = !error;
    if (sharesMemory)
        xcb_shm_detach(connection, segment);
}

// ---- Windows

std::unique_ptr<HostWindow> XHost::makeWindow(WindowHandle window, const PelRect& where,
                                              HostRole role, HostWindow* owner)
{
    auto made = std::make_unique<XWindow>(*this, window, where, role, static_cast<XWindow*>(owner));
    windows[made->id] = made.get();
    return made;
}

void XHost::forget(const XWindow& window)
{
    windows.erase(window.id);
    noteGone(window.id);
    for (XWindow** kept : {&underPointer, &captor})
        if (*kept == &window)
            *kept = nullptr;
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

// Programs of other users, or in other containers, may use the same numbers. Only half of the key
// is told, as it lets whoever knows it speak to the program.
static uint32_t markOf(WindowHandle window)
{
    return static_cast<uint32_t>(keyOfWindowProgram(programOf(window)));
}

void XHost::tellHandle(xcb_window_t own, WindowHandle window)
{
    const uint32_t told[] = {window, markOf(window)};
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, own, atoms[XA_ORVIK_WINDOW],
                        XCB_ATOM_CARDINAL, 32, std::size(told), told);
}

WindowHandle XHost::toldHandle(xcb_window_t foreign)
{
    const auto told = property(foreign, atoms[XA_ORVIK_WINDOW], XCB_ATOM_CARDINAL);
    const bool isShared = told.size() == 2 && told[1] && markOf(told[0]) == told[1];
    return isShared ? told[0] : 0;
}

// ---- Requests

void XHost::flush()
{
    if (takesMore())
        xcb_flush(connection);
    presentSoon();
}

bool XHost::takesMore()
{
    pollfd server{xcb_get_file_descriptor(connection), POLLOUT, 0};
    if (poll(&server, 1, 0) != 0)
        return true;
    if (!lags.exchange(true))
        presentSoon(); // the hidden thread learns what to wait for
    return false;
}

// Wakes the hidden thread once for many requests. It then also finds events that were read while
// somebody wrote.
void XHost::presentSoon()
{
    if (!presentsSoon.exchange(true) && !wake())
        presentsSoon = false;
}

bool XHost::wake()
{
    const uint64_t one = 1;
    return write(news, &one, sizeof one) > 0;
}

// The server copies from shared memory when it comes to it. The hidden thread finds the events that
// came with the answer.
void XHost::awaitPresented()
{
    if (!sharesMemory)
        return;
    answerOf(xcb_get_input_focus_reply, connection, xcb_get_input_focus(connection));
    wake();
}

// The server may forget what a program that ends has just asked for.
void XHost::shareColors(std::span<const uint32_t> shared)
{
    const auto asked = xcb_change_property_checked(
        connection, XCB_PROP_MODE_REPLACE, root->root, atoms[XA_ORVIK_COLORS], XCB_ATOM_CARDINAL,
        32, static_cast<uint32_t>(shared.size()), shared.data());
    errorOf(connection, asked);
    presentSoon(); // events may have come with the answer
}

// ---- Drags between programs of different toolkits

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

// ---- Selections

xcb_window_t XHost::makeInvisible()
{
    const xcb_window_t made = xcb_generate_id(connection);
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_create_window(connection, 0, made, root->root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                      XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
    return made;
}

xcb_window_t XHost::ownerOf(xcb_atom_t selection)
{
    auto answer = answerOf(xcb_get_selection_owner_reply, connection,
                           xcb_get_selection_owner(connection, selection));
    presentSoon();
    return answer ? answer->owner : 0;
}
