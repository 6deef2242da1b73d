#include "platform/window/display/xwindow.h"
#include "platform/graphics/look.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/files.h"
#include "platform/window/dialogs.h"
#include "platform/window/windows/focus.h"
#include "platform/window/windows/positions.h"
#include <algorithm>
#include <errno.h>
#include <limits.h>
#include <stdlib.h>
#include <string.h>
#include <sys/mman.h>
#include <unistd.h>
#include <xcb/shape.h>

namespace {

enum : int32_t { LARGEST_SIDE = 16384, ROOM_STEP = 256 };
enum : uint32_t { COLOR = 0xFFFFFF, NOT_SENT = 0xFFFFFFFF };

// In the X server's coordinates.
struct XRect
{
    int16_t x, y;
    uint16_t width, height;
};

XRect rectOnHost(const XHost& host, const PelRect& r)
{
    auto position = [](int32_t value) {
        return static_cast<int16_t>(std::clamp(value, -32768, 32767));
    };
    auto side = [](int32_t value) {
        return static_cast<uint16_t>(std::clamp<int32_t>(value, 1, LARGEST_SIDE));
    };
    return {position(r.left), position(host.toHost(r.top)), side(widthOf(r)), side(heightOf(r))};
}

}

XWindow::XWindow(XHost& host, WindowHandle window, const PelRect& where, HostRole role,
                 XWindow* owner)
    : window(window), id(xcb_generate_id(host.connection)), role(role),
      managed(role != HostRole::popup), host(host), isPlaced(!isDefaultPlace(where))
{
    this->where = where;
    surface = std::make_shared<Surface>();
    resizePicture();

    const XRect r = rectOnHost(host, where);
    const uint32_t values[] = {XCB_GRAVITY_NORTH_WEST, !managed,
                               XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY |
                                   XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_FOCUS_CHANGE |
                                   XCB_EVENT_MASK_ENTER_WINDOW | XCB_EVENT_MASK_POINTER_MOTION |
                                   XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                   XCB_EVENT_MASK_OWNER_GRAB_BUTTON | XCB_EVENT_MASK_KEY_PRESS |
                                   XCB_EVENT_MASK_KEY_RELEASE | XCB_EVENT_MASK_KEYMAP_STATE,
                               host.colors.map()};
    xcb_create_window(host.connection, XCB_COPY_FROM_PARENT, id, host.root->root, r.x, r.y, r.width,
                      r.height, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, host.colors.visual(),
                      XCB_CW_BIT_GRAVITY | XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK |
                          XCB_CW_COLORMAP,
                      values);
    describeToManager();
    if (owner)
        setOwner(*owner);
}

XWindow::~XWindow()
{
    host.forget(*this);
    xcb_destroy_window(host.connection, id);
    {
        std::lock_guard drawing(surface->lock); // spaces may still know it
        surface->pixels = nullptr;
        surface->width = surface->height = 0;
        freeRoom();
    }
    host.flush();
}

template <class Item>
void XWindow::setProperty(XAtom name, xcb_atom_t type, const Item* items, size_t count)
{
    xcb_change_property(host.connection, XCB_PROP_MODE_REPLACE, id, host.atoms[name], type,
                        8 * sizeof(Item), static_cast<uint32_t>(count), items);
}

void XWindow::writeRole(HostRole role)
{
    constexpr XAtom types[] = {XA_NET_WM_WINDOW_TYPE_POPUP_MENU, XA_NET_WM_WINDOW_TYPE_NORMAL,
                               XA_NET_WM_WINDOW_TYPE_DIALOG};
    const xcb_atom_t type = host.atoms[types[static_cast<int>(role)]];
    setProperty(XA_NET_WM_WINDOW_TYPE, XCB_ATOM_ATOM, &type, 1);
}

// Undecorated, since frames draw their own borders and title bars.
void XWindow::describeToManager()
{
    const uint32_t undecorated[] = {2, 0, 0, 0, 0};
    setProperty(XA_MOTIF_WM_HINTS, host.atoms[XA_MOTIF_WM_HINTS], undecorated, 5);
    // Managers keep a dialog without an owner in front of all other windows of the program.
    writeRole(role == HostRole::dialog ? HostRole::frame : role);
    const xcb_atom_t protocols[] = {host.atoms[XA_WM_DELETE_WINDOW], host.atoms[XA_NET_WM_PING]};
    setProperty(XA_WM_PROTOCOLS, XCB_ATOM_ATOM, protocols, std::size(protocols));
    const uint32_t process = getpid();
    setProperty(XA_NET_WM_PID, XCB_ATOM_CARDINAL, &process, 1);
    char machine[HOST_NAME_MAX + 1] = "";
    gethostname(machine, sizeof machine - 1);
    setProperty(XA_WM_CLIENT_MACHINE, XCB_ATOM_STRING, machine, strlen(machine));
    host.tellHandle(id, window);
    constexpr uint32_t dragVersion = 5;
    setProperty(XA_XDND_AWARE, XCB_ATOM_ATOM, &dragVersion, 1);

    const std::string program = program_invocation_short_name;
    const std::string names = program + '\0' + program + '\0';
    xcb_change_property(host.connection, XCB_PROP_MODE_REPLACE, id, XCB_ATOM_WM_CLASS,
                        XCB_ATOM_STRING, 8, static_cast<uint32_t>(names.size()), names.data());
    writeSizeHints();
}

void XWindow::setOwner(HostWindow& owner)
{
    owned = true;
    writeRole(modal ? HostRole::dialog : role);
    xcb_change_property(host.connection, XCB_PROP_MODE_REPLACE, id, XCB_ATOM_WM_TRANSIENT_FOR,
                        XCB_ATOM_WINDOW, 32, 1, &static_cast<XWindow&>(owner).id);
    host.flush();
}

void XWindow::leaveOwner()
{
    if (!std::exchange(owned, false))
        return;
    xcb_delete_property(host.connection, id, XCB_ATOM_WM_TRANSIENT_FOR);
    host.flush();
}

// More memory, with room to spare, so that few sizes need it while the user pulls at an edge. Rows
// keep their place: what was drawn stays until it is painted anew. False when there is none.
bool XWindow::makeRoom(PelSize size)
{
    auto roomFor = [](int32_t side) { return (side / ROOM_STEP + 1) * ROOM_STEP; };
    const PelSize larger{std::max(roomFor(size.cx), room.cx), std::max(roomFor(size.cy), room.cy)};
    const size_t count = size_t{1} * larger.cx * larger.cy, bytes = 4 * count;
    const int file =
        host.sharesMemory && mayMakeFile(bytes) ? memfd_create("picture", MFD_CLOEXEC) : -1;
    const bool isShared = file >= 0;
    void* made = isShared && ftruncate(file, static_cast<off_t>(bytes))
                     ? MAP_FAILED
                     : mmap(nullptr, bytes, PROT_READ | PROT_WRITE,
                            isShared ? MAP_SHARED : MAP_PRIVATE | MAP_ANONYMOUS, file, 0);
    if (made == MAP_FAILED) {
        if (isShared)
            close(file);
        return false;
    }
    uint32_t* pels = static_cast<uint32_t*>(made);
    for (size_t y = 0; y < static_cast<size_t>(surface->height); ++y)
        std::copy_n(memory + y * room.cx, surface->width, pels + y * larger.cx);
    freeRoom();
    memory = pels;
    room = larger;

    if (isShared) {
        shared = xcb_generate_id(host.connection);
        xcb_shm_attach_fd(host.connection, shared, file, true); // closes the file
    } else {
        shared = 0;
        sent.assign(count, NOT_SENT);
    }
    return true;
}

void XWindow::freeRoom()
{
    if (shared)
        xcb_shm_detach(host.connection, shared);
    if (memory)
        munmap(memory, size_t{4} * room.cx * room.cy);
}

// What the picture gains looks like an empty window until it is painted. The server has lost what
// it showed there when the picture was larger before.
void XWindow::clearGained(PelSize size)
{
    for (int32_t y = 0; y < size.cy; ++y) {
        const int32_t known = y < surface->height ? std::min(surface->width, size.cx) : 0;
        const size_t start = size_t{1} * y * room.cx + known;
        std::fill_n(memory + start, size.cx - known, systemColor(SYSCLR_WINDOW));
        if (!shared)
            std::fill_n(sent.begin() + start, size.cx - known, NOT_SENT);
    }
}

void XWindow::resizePicture()
{
    const XRect r = rectOnHost(host, where);
    // Nobody sees more. A long menu shows all its columns as it moves, so it may be wider.
    const PelSize screen = host.extent;
    const int32_t height = std::min<int32_t>(r.height, 2 * screen.cy);
    const PelSize size{std::min<int32_t>(r.width, 4 * screen.cx * screen.cy / height), height};
    if (size.cx == surface->width && size.cy == surface->height)
        return;

    std::lock_guard drawing(surface->lock);
    if ((size.cx > room.cx || size.cy > room.cy) && !makeRoom(size))
        return; // the picture stays smaller than the window
    clearGained(size);
    surface->pixels = memory;
    surface->stride = room.cx;
    surface->width = size.cx;
    surface->height = size.cy;
}

bool XWindow::isAt(const PelRect& r) const
{
    const XRect mine = rectOnHost(host, where), other = rectOnHost(host, r);
    return !memcmp(&mine, &other, sizeof mine);
}

void XWindow::place(const PelRect& to)
{
    // A manager that maximizes the window places it; asked for the same, it may go further and give
    // it the whole screen.
    const bool known = isAt(to) || (maximized && host.maximizes() && to == host.workArea(to));
    where = to;
    resizePicture();
    writeSizeHints();
    if (shown && full != isFull()) {
        full = !full;
        tellState(full, XA_NET_WM_STATE_FULLSCREEN, XA_NET_WM_STATE_FULLSCREEN);
    }
    if (!known)
        configure(to);
}

void XWindow::configure(const PelRect& to)
{
    const XRect r = rectOnHost(host, to);
    const uint32_t values[] = {static_cast<uint32_t>(r.x), static_cast<uint32_t>(r.y), r.width,
                               r.height};
    xcb_configure_window(host.connection, id,
                         XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y | XCB_CONFIG_WINDOW_WIDTH |
                             XCB_CONFIG_WINDOW_HEIGHT,
                         values);
    changed = std::chrono::steady_clock::now();
    host.flush();
}

// How the window is to come up, whether it takes the keyboard, whether it calls for the user, and
// that it belongs to the program's others: a manager lets the first window of a program have the
// keyboard, but not any other that comes up while the user types elsewhere.
void XWindow::writeHints()
{
    constexpr uint32_t inputHint = 1 << 0, stateHint = 1 << 1, groupHint = 1 << 6,
                       urgencyHint = 1 << 8;
    constexpr uint32_t normal = 1, iconic = 3;
    uint32_t hints[9] = {inputHint | stateHint | groupHint | (urgent ? urgencyHint : 0), enabled,
                         minimized ? iconic : normal};
    hints[8] = host.speaker(); // stands for the program
    xcb_change_property(host.connection, XCB_PROP_MODE_REPLACE, id, XCB_ATOM_WM_HINTS,
                        XCB_ATOM_WM_HINTS, 32, 9, hints);
}

// A manager that is to maximize a new window takes the place where it finds it for the one to go
// back to, when the user restores the window by the manager's means.
void XWindow::showNormalPlace()
{
    const Window* frame = findWindow(window);
    PelRect place = frame ? restorePlaceOf(*frame) : PelRect{};
    if (!maximized || !managed || !host.maximizes() || isEmpty(place))
        return;
    const PelRect screen = host.area();
    const bool isTooLarge = widthOf(place) > widthOf(screen) || heightOf(place) > heightOf(screen);
    if (isTooLarge || isEmpty(intersect(place, where))) { // its monitor may have gone
        const PelSize size{std::min(widthOf(place), widthOf(where)),
                           std::min(heightOf(place), heightOf(where))};
        const PelPoint at = placeInRoom(where, {place.left, place.bottom}, size);
        place = {at.x, at.y, at.x + size.cx, at.y + size.cy};
    }
    configure(place);
}

// Quietly, it leaves the keyboard where it is.
void XWindow::appear(bool quietly)
{
    showNormalPlace();
    quietly = quietly || host.hasUserGoneOn();
    if (!isPlaced && !isDefaultPlace(where)) { // it comes back to where the user knows it
        isPlaced = true;
        hinted = {-1, -1};
        writeSizeHints();
    }
    writeHints();
    // Some managers give a modal window the keyboard whatever it says, or bring it in front of
    // where the user works.
    const bool isModal = modal || becomesModal;
    modal = isModal && !quietly;
    becomesModal = isModal && quietly;
    full = isFull();
    writeState(); // a manager forgets it as the window hides
    if (const xcb_timestamp_t time = quietly ? 0 : host.pressTime.load(); time || quietly)
        setProperty(XA_NET_WM_USER_TIME, XCB_ATOM_CARDINAL, &time, 1);
    if (!minimized || (host.hasManager() && listed)) // for the task bar
        map();
    if (managed && isPlaced && host.hasManager() && !host.maximizes())
        configure(where); // tiling ones leave room for a title bar of theirs that never comes
    if (managed)
        host.endStartup();
    if (managed && !minimized && !quietly && host.isUserElsewhere())
        host.expectFocus(id); // if the manager thinks that the user wants it
}

// The server asks for what it shows as the window comes into sight, so a picture that is slow to
// send waits for that.
void XWindow::map()
{
    awaitsSight = !shared;
    xcb_map_window(host.connection, id);
}

bool XWindow::show(bool visible)
{
    if (shown == visible)
        return false;
    shown = visible;
    if (visible) {
        appear(false);
    } else {
        host.noteGone(id);
        xcb_unmap_window(host.connection, id);
        // What the manager waits for before it lets go of the window.
        xcb_unmap_notify_event_t event{};
        event.response_type = XCB_UNMAP_NOTIFY;
        event.event = host.root->root;
        event.window = id;
        sendToManager(event);
    }
    host.flush();
    return true;
}

void XWindow::moveToEnd(uint32_t end)
{
    xcb_configure_window(host.connection, id, XCB_CONFIG_WINDOW_STACK_MODE, &end);
    host.flush();
}

void XWindow::moveToTop() { moveToEnd(XCB_STACK_MODE_ABOVE); }
void XWindow::moveToBottom()
{
    host.isAskedAgain = true; // that would bring it forward
    moveToEnd(XCB_STACK_MODE_BELOW);
}

// Where a manager has put each window into a frame of its own, the server knows no order between
// them and refuses; then the manager does it.
void XWindow::moveBehind(HostWindow& front)
{
    host.isAskedAgain = true;
    constexpr uint16_t parts = XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE;
    const uint32_t below[] = {static_cast<XWindow&>(front).id, XCB_STACK_MODE_BELOW};
    xcb_configure_window(host.connection, id, parts, below);
    xcb_configure_request_event_t request{};
    request.response_type = XCB_CONFIGURE_REQUEST;
    request.stack_mode = XCB_STACK_MODE_BELOW;
    request.parent = host.root->root;
    request.window = id;
    request.sibling = below[0];
    request.value_mask = parts;
    sendToManager(request);
    host.flush();
}

template <class Event>
void XWindow::sendToManager(const Event& event)
{
    host.send(host.root->root,
              XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT, event);
}

void XWindow::tellManager(xcb_atom_t message, const std::array<uint32_t, 5>& words)
{
    sendToManager(clientMessage(id, message, words));
}

void XWindow::answerHost(uint32_t time)
{
    sendToManager(clientMessage(host.root->root, host.atoms[XA_WM_PROTOCOLS],
                                {host.atoms[XA_NET_WM_PING], time, id}));
    host.flush();
}

bool XWindow::requestFocus()
{
    if (!managed || !shown)
        return false;
    if (host.hasUserGoneOn()) { // he sees in the task bar that the program wants him
        tellState(true, XA_NET_WM_STATE_DEMANDS_ATTENTION, XA_NET_WM_STATE_DEMANDS_ATTENTION);
        return true;
    }
    // Managers take a second request for the user's.
    if (host.hasManager() && host.isUserElsewhere() && host.expectsFocus(id))
        return true;
    host.expectFocus(id);
    askForFocus(false);
    return true;
}

bool XWindow::ownsActive() const
{
    const Window* active = findWindow(inputFocus.active);
    Window* owner = active ? findWindow(active->owner) : nullptr;
    return owner && topLevelAround(*owner).handle == window;
}

void XWindow::askForFocus(bool forUser)
{
    constexpr uint32_t fromProgram = 1, fromUser = 2;
    // A manager takes its time, and what the user types as a dialog closes would be lost meanwhile.
    // The server refuses it when he has gone on elsewhere.
    if (host.hasManager() && !forUser && !inputFocus.elsewhere && ownsActive())
        xcb_set_input_focus(host.connection, XCB_INPUT_FOCUS_POINTER_ROOT, id, host.pressTime);
    if (host.hasManager())
        tellManager(host.atoms[XA_NET_ACTIVE_WINDOW],
                    {forUser ? fromUser : fromProgram, host.pressTime});
    else
        xcb_set_input_focus(host.connection, XCB_INPUT_FOCUS_POINTER_ROOT, id, XCB_CURRENT_TIME);
    host.flush();
}

// Managers take their time over each title: of many in a row they get the first few and the last.
void XWindow::setTitle(const std::string& text)
{
    constexpr int mostAtOnce = 4;
    newTitle = inUtf8(text);
    if (++titlesInARow <= mostAtOnce)
        writeTitle();
    host.presentSoon();
}

void XWindow::writeTitle()
{
    if (!newTitle)
        return;
    const std::string title = *std::exchange(newTitle, std::nullopt);
    setProperty(XA_NET_WM_NAME, host.atoms[XA_UTF8_STRING], title.data(), title.size());
    xcb_change_property(host.connection, XCB_PROP_MODE_REPLACE, id, XCB_ATOM_WM_NAME,
                        host.atoms[XA_UTF8_STRING], 8, static_cast<uint32_t>(title.size()),
                        title.data()); // for those who don't know the other one
    host.flush();
}

void XWindow::setIcon(PointerHandle icon)
{
    graphics::Artwork picture;
    if (!queryPictureForServer(host.connection, icon, picture))
        return;
    std::vector<uint32_t> data{static_cast<uint32_t>(picture.size.cx),
                               static_cast<uint32_t>(picture.size.cy)};
    for (uint32_t pel : picture.pels) { // the manager wants colours without the alpha in them
        const uint32_t alpha = pel >> 24;
        uint32_t plain = alpha << 24;
        for (int shift : {16, 8, 0})
            plain |= alpha ? std::min((pel >> shift & 0xFF) * 255 / alpha, 255u) << shift : 0;
        data.push_back(plain);
    }
    setProperty(XA_NET_WM_ICON, XCB_ATOM_CARDINAL, data.data(), data.size());
    host.flush();
}

// With which the manager minimizes this one, too.
XWindow* XWindow::minimizedOwner() const
{
    const Window* frame = owned ? findWindow(window) : nullptr;
    Window* owner = frame ? findWindow(frame->owner) : nullptr;
    auto* its = owner ? static_cast<XWindow*>(topLevelAround(*owner).host.get()) : nullptr;
    return its && its->shown && its->minimized ? its : nullptr;
}

void XWindow::askToMinimize()
{
    constexpr uint32_t iconic = 3;
    isAway = false;
    changed = std::chrono::steady_clock::now();
    tellManager(host.atoms[XA_WM_CHANGE_STATE], {iconic});
    host.flush();
}

void XWindow::setMinimized(bool wanted)
{
    if (minimized == wanted)
        return;
    minimized = wanted;
    changed = std::chrono::steady_clock::now();
    isFollowing = false;
    if (minimized)
        host.noteGone(id);
    if (!shown)
        return;
    if (!wanted && host.hasManager() && !std::exchange(isAway, false)) {
        show(false); // the manager may still be about to minimize it, and would do so afterwards
        shown = true;
        appear(owned && !listed); // then it only follows its owner
    } else if (!wanted)
        map();
    else if (!host.hasManager())
        xcb_unmap_window(host.connection, id);
    else if (const XWindow* its = minimizedOwner())
        host.awaitFollowing(*this, *its);
    else
        askToMinimize();
    host.flush();
}

// A program fills the monitor with a window that has nothing to take hold of.
bool XWindow::isFull() const
{
    const Window* frame = findWindow(window);
    return managed && !maximized && host.isMonitor(where) && frame && !hasTitleBar(*frame);
}

void XWindow::writeState()
{
    std::vector<xcb_atom_t> state;
    if (maximized)
        state = {host.atoms[XA_NET_WM_STATE_MAXIMIZED_HORZ],
                 host.atoms[XA_NET_WM_STATE_MAXIMIZED_VERT]};
    if (full)
        state.push_back(host.atoms[XA_NET_WM_STATE_FULLSCREEN]);
    if (!listed)
        state.push_back(host.atoms[XA_NET_WM_STATE_SKIP_TASKBAR]);
    if (urgent)
        state.push_back(host.atoms[XA_NET_WM_STATE_DEMANDS_ATTENTION]);
    if (modal)
        state.push_back(host.atoms[XA_NET_WM_STATE_MODAL]);
    setProperty(XA_NET_WM_STATE, XCB_ATOM_ATOM, state.data(), state.size());
}

// A window that doesn't show yet carries its state, later the manager keeps it.
void XWindow::tellState(bool on, XAtom first, XAtom second)
{
    if (shown && host.hasManager())
        tellManager(host.atoms[XA_NET_WM_STATE], {on, host.atoms[first], host.atoms[second]});
    else
        writeState();
    host.flush();
}

void XWindow::setMaximized(bool wanted)
{
    if (maximized == wanted)
        return;
    maximized = wanted;
    changed = std::chrono::steady_clock::now();
    tellState(wanted, XA_NET_WM_STATE_MAXIMIZED_HORZ, XA_NET_WM_STATE_MAXIMIZED_VERT);
}

void XWindow::noteNormalPlace()
{
    constexpr auto moment = std::chrono::milliseconds(300);
    const auto now = std::chrono::steady_clock::now();
    if (!maximized && now - followed > moment)
        normal = where;
    followed = now;
}

void XWindow::setListed(bool wanted)
{
    if (listed == wanted)
        return;
    listed = wanted;
    tellState(!listed, XA_NET_WM_STATE_SKIP_TASKBAR, XA_NET_WM_STATE_SKIP_TASKBAR);
}

void XWindow::setUrgent(bool wanted)
{
    if (urgent == wanted)
        return;
    urgent = wanted;
    writeHints();
    tellState(urgent, XA_NET_WM_STATE_DEMANDS_ATTENTION, XA_NET_WM_STATE_DEMANDS_ATTENTION);
}

// Managers ask for the role as the window shows.
void XWindow::setModal(bool wanted)
{
    if (becomesModal)
        becomesModal = wanted;
    if (modal == wanted || becomesModal)
        return;
    modal = wanted;
    if (modal)
        writeRole(HostRole::dialog);
    tellState(modal, XA_NET_WM_STATE_MODAL, XA_NET_WM_STATE_MODAL);
}

void XWindow::noteFocus()
{
    if (std::exchange(becomesModal, false))
        setModal(true);
}

void XWindow::setEnabled(bool wanted)
{
    if (enabled == wanted)
        return;
    enabled = wanted;
    writeHints();
    host.flush();
}

void XWindow::setSmallest(PelSize size)
{
    smallest = size;
    writeSizeHints();
    host.flush();
}

// A position that is nobody's wish is the manager's to choose: it knows the other programs. All
// others are the window's own, also for managers that put a frame around every window. The program
// may make the window smaller than the user can.
void XWindow::writeSizeHints()
{
    constexpr uint32_t userPosition = 1 << 0, programPosition = 1 << 2, leastSize = 1 << 4,
                       givesGravity = 1 << 9;
    const PelSize least{std::min(smallest.cx, widthOf(where)),
                        std::min(smallest.cy, heightOf(where))};
    if (least == hinted)
        return;
    hinted = least;
    uint32_t hints[18] = {leastSize | givesGravity};
    if (isPlaced)
        hints[0] |= userPosition | programPosition;
    hints[5] = static_cast<uint32_t>(least.cx);
    hints[6] = static_cast<uint32_t>(least.cy);
    hints[17] = XCB_GRAVITY_STATIC;
    xcb_change_property(host.connection, XCB_PROP_MODE_REPLACE, id, XCB_ATOM_WM_NORMAL_HINTS,
                        XCB_ATOM_WM_SIZE_HINTS, 32, 18, hints);
}

// As managers count them; a move comes after all edges.
static uint32_t directionOf(uint32_t edges)
{
    constexpr uint32_t directions[] = {
        TF_LEFT | TF_TOP,     TF_TOP,    TF_RIGHT | TF_TOP,   TF_RIGHT,
        TF_RIGHT | TF_BOTTOM, TF_BOTTOM, TF_LEFT | TF_BOTTOM, TF_LEFT};
    return static_cast<uint32_t>(std::ranges::find(directions, edges) - directions);
}

bool XWindow::letUserTrack(uint32_t edges, PelPoint pressedAt)
{
    constexpr uint32_t button = 1, fromProgram = 1;
    if (!host.tracks || !managed || !shown || !host.heldSince)
        return false;
    host.letPointerGo();
    tellManager(host.atoms[XA_NET_WM_MOVERESIZE],
                {static_cast<uint32_t>(pressedAt.x),
                 static_cast<uint32_t>(host.toHost(pressedAt.y + 1)), directionOf(edges), button,
                 fromProgram});
    host.tracked = id;
    host.flush();
    return true;
}

// A manager that took the pointer only after the release would go on.
void XWindow::endTracking()
{
    constexpr uint32_t end = 11;
    tellManager(host.atoms[XA_NET_WM_MOVERESIZE], {0, 0, end});
    host.flush();
}

// Some hosts that put the screen together from the windows' pictures show all of each. What lies
// beside the parts looks like the owner there, or like an empty window.
void XWindow::hideRest(const std::vector<xcb_rectangle_t>& parts)
{
    const Window* const self = findWindow(window);
    Window* const owner = self ? findWindow(self->owner) : nullptr;
    const auto* const behind =
        owner ? static_cast<const XWindow*>(topLevelAround(*owner).host.get()) : nullptr;
    const XRect here = rectOnHost(host, where);
    const xcb_rectangle_t all{0, 0, here.width, here.height};
    const uint32_t ground = systemColor(SYSCLR_WINDOW);
    uint32_t color = 0;
    host.colors.convert(&ground, 1, reinterpret_cast<uint8_t*>(&color));

    xcb_shape_mask(host.connection, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, id, 0, 0, XCB_NONE);
    xcb_shape_rectangles(host.connection, XCB_SHAPE_SO_SUBTRACT, XCB_SHAPE_SK_BOUNDING,
                         XCB_CLIP_ORDERING_UNSORTED, id, 0, 0, static_cast<uint32_t>(parts.size()),
                         parts.data());
    xcb_change_gc(host.connection, host.graphics, XCB_GC_FOREGROUND, &color);
    xcb_poly_fill_rectangle(host.connection, id, host.graphics, 1, &all);
    if (behind) {
        const XRect its = rectOnHost(host, behind->where);
        xcb_copy_area(host.connection, behind->id, id, host.graphics,
                      static_cast<int16_t>(here.x - its.x), static_cast<int16_t>(here.y - its.y), 0,
                      0, here.width, here.height);
    }
}

void XWindow::showParts(std::span<const PelRect> parts)
{
    if (!xcb_get_extension_data(host.connection, &xcb_shape_id)->present)
        return;
    std::vector<xcb_rectangle_t> shape;
    for (const PelRect& part : parts)
        shape.push_back(
            {static_cast<int16_t>(part.left), static_cast<int16_t>(surface->height - part.top),
             static_cast<uint16_t>(widthOf(part)), static_cast<uint16_t>(heightOf(part))});
    if (host.isComposed)
        hideRest(shape);
    xcb_shape_rectangles(host.connection, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING,
                         XCB_CLIP_ORDERING_UNSORTED, id, 0, 0, static_cast<uint32_t>(shape.size()),
                         shape.data());
    host.flush();
}

// Rows from the top, as the server counts. Without shared memory in strips that fit a request.
void XWindow::putPicture(const PelRect& part)
{
    const int32_t x = part.left, y = surface->height - part.top;
    const int32_t width = widthOf(part), height = heightOf(part);
    const uint8_t depth = host.colors.depth();
    if (shared) {
        xcb_shm_put_image(
            host.connection, id, host.graphics, static_cast<uint16_t>(room.cx),
            static_cast<uint16_t>(room.cy), static_cast<uint16_t>(x), static_cast<uint16_t>(y),
            static_cast<uint16_t>(width), static_cast<uint16_t>(height), static_cast<int16_t>(x),
            static_cast<int16_t>(y), depth, XCB_IMAGE_FORMAT_Z_PIXMAP, false, shared, 0);
        return;
    }
    constexpr int32_t mostBytes = 16000;
    const size_t rowSize = host.colors.rowSize(width);
    const int32_t rows = std::max(mostBytes / static_cast<int32_t>(rowSize), 1);
    std::vector<uint8_t> strip(rowSize * std::min(rows, height) + XColors::SPARE);
    for (int32_t done = 0; done < height; done += rows) {
        if (!host.takesMore())
            return sendAgain({part.left, part.bottom, part.right, part.top - done});
        const int32_t count = std::min(rows, height - done);
        for (int32_t row = 0; row < count; ++row)
            host.colors.convert(memory + size_t{1} * (y + done + row) * room.cx + x, width,
                                &strip[row * rowSize]);
        xcb_put_image(host.connection, XCB_IMAGE_FORMAT_Z_PIXMAP, id, host.graphics,
                      static_cast<uint16_t>(width), static_cast<uint16_t>(count),
                      static_cast<int16_t>(x), static_cast<int16_t>(y + done), 0, depth,
                      static_cast<uint32_t>(rowSize * count), strip.data());
    }
}

// Where a row differs from what the server has, which counts as sent then.
PelRect XWindow::takeChanges(PelRect row)
{
    const size_t start = size_t{1} * (surface->height - row.top) * room.cx;
    const auto differs = [&](int32_t x) { return sent[start + x] != (memory[start + x] & COLOR); };
    while (row.left < row.right && !differs(row.left))
        ++row.left;
    while (row.left < row.right && !differs(row.right - 1))
        --row.right;
    for (int32_t x = row.left; x < row.right; ++x)
        sent[start + x] = memory[start + x] & COLOR;
    return row;
}

// In fields, as little may have changed at either end of a row, such as a frame around a list.
void XWindow::putChanges(const PelRect& part)
{
    constexpr int32_t width = 256, height = 64;
    for (int32_t top = part.top; top > part.bottom; top -= height)
        for (int32_t left = part.left; left < part.right; left += width)
            putRows({left, std::max(top - height, part.bottom), std::min(left + width, part.right),
                     top});
}

// Those that have changed one below the other go together.
void XWindow::putRows(const PelRect& part)
{
    PelRect band{};
    for (int32_t top = part.top; top > part.bottom; --top) {
        const PelRect row = takeChanges({part.left, top - 1, part.right, top});
        if (isEmpty(row) && !isEmpty(band))
            putPicture(std::exchange(band, {}));
        else
            band = around(band, row);
    }
    if (!isEmpty(band))
        putPicture(band);
}

void XWindow::repair(const xcb_rectangle_t& place, bool isLast)
{
    std::lock_guard drawing(surface->lock);
    const int32_t top = surface->height - place.y;
    const PelRect part = intersect({place.x, top - place.height, place.x + place.width, top},
                                   {0, 0, surface->width, surface->height});
    if (!isEmpty(part))
        sendAgain(part);
    if (isLast && std::exchange(awaitsSight, false))
        host.presentSoon(); // the program is about to paint it
    else
        presentPart(Area(part));
}

void XWindow::sendAgain(const PelRect& part)
{
    pixman_region32_union(&surface->damage, &surface->damage, Area(part).get());
    if (shared)
        return;
    for (int32_t y = surface->height - part.top; y < surface->height - part.bottom; ++y)
        std::fill_n(&sent[size_t{1} * y * room.cx + part.left], widthOf(part), NOT_SENT);
}

void XWindow::present()
{
    titlesInARow = 0;
    writeTitle();
    std::lock_guard drawing(surface->lock);
    presentPart(Area(PelRect{0, 0, surface->width, surface->height}));
}

void XWindow::presentPart(Area damage)
{
    constexpr size_t manyParts = 16;
    if (awaitsSight || !pixman_region32_not_empty(&surface->damage) || !host.takesMore())
        return;
    pixman_region32_intersect(damage.get(), damage.get(), &surface->damage);
    pixman_region32_subtract(&surface->damage, &surface->damage, damage.get());
    if (damage.empty())
        return;
    if (damage.rectangles().size() > manyParts)
        damage = Area(damage.bounds());
    for (const PelRect& part : damage.rectangles())
        shared ? putPicture(part) : putChanges(part);
    if (host.takesMore())
        xcb_flush(host.connection);
}
