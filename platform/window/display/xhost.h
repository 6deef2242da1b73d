// The X server as the host: one connection, read by one hidden thread. Who else waits for an answer
// wakes that thread afterwards, since events may have come with it.
#pragma once
#include "platform/window/core/core.h"
#include "platform/window/display/xclipboard.h"
#include "platform/window/display/xcolors.h"
#include "platform/window/display/xcursors.h"
#include "platform/window/display/xdragsource.h"
#include "platform/window/display/xdragtarget.h"
#include "platform/window/display/xinputmethod.h"
#include "platform/window/messages/keyboard.h"
#include <array>
#include <chrono>
#include <functional>
#include <optional>
#include <set>
#include <unordered_map>
#include <xcb/shm.h>
#include <xcb/xcb.h>

enum XAtom {
    XA_WM_PROTOCOLS,
    XA_WM_DELETE_WINDOW,
    XA_WM_STATE,
    XA_WM_CHANGE_STATE,
    XA_UTF8_STRING,
    XA_MOTIF_WM_HINTS,
    XA_NET_WM_NAME,
    XA_NET_WM_ICON,
    XA_NET_WM_PID,
    XA_NET_WM_STATE,
    XA_NET_WM_STATE_MAXIMIZED_HORZ,
    XA_NET_WM_STATE_MAXIMIZED_VERT,
    XA_NET_WM_STATE_SKIP_TASKBAR,
    XA_NET_WM_STATE_DEMANDS_ATTENTION,
    XA_NET_WM_WINDOW_TYPE,
    XA_NET_WM_WINDOW_TYPE_NORMAL,
    XA_NET_WM_WINDOW_TYPE_POPUP_MENU,
    XA_NET_ACTIVE_WINDOW,
    XA_NET_SUPPORTING_WM_CHECK,
    XA_NET_WORKAREA,
    XA_CLIPBOARD,
    XA_CLIPBOARD_MANAGER,
    XA_SAVE_TARGETS,
    XA_TARGETS,
    XA_MULTIPLE,
    XA_TIMESTAMP,
    XA_ATOM_PAIR,
    XA_INCR,
    XA_TEXT_URI_LIST,
    XA_TEXT_PLAIN,
    XA_TEXT_PLAIN_UTF8,
    XA_XDND_AWARE,
    XA_XDND_ENTER,
    XA_XDND_POSITION,
    XA_XDND_STATUS,
    XA_XDND_LEAVE,
    XA_XDND_DROP,
    XA_XDND_FINISHED,
    XA_XDND_SELECTION,
    XA_XDND_TYPE_LIST,
    XA_XDND_ACTION_LIST,
    XA_XDND_ACTION_COPY,
    XA_XDND_ACTION_MOVE,
    XA_XDND_ACTION_LINK,
    XA_ORVIK_TRANSFER,
    XA_ORVIK_WINDOW,
    XA_ORVIK_COLORS,
    XA_COUNT
};

class XWindow;

class XHost final : public Host
{
public:
    // Null when there is no server, or none with true colours.
    static XHost* connect(Screen& screen);

    HostClipboard& clipboard() override { return selection; }
    HostDrag& drag() override { return dragSource; }
    PelPoint pointerPosition() override;
    WindowHandle windowUnderPointer() override;
    bool hasManager() const override { return managed; }
    void presentSoon() override;
    void shareColors(std::span<const uint32_t> shared) override;
    std::unique_ptr<HostWindow> makeWindow(WindowHandle window, const PelRect& where, bool managed,
                                           HostWindow* owner) override;
    void setPointer(PointerHandle pointer) override;
    void movePointer(PelPoint position) override;
    void capturePointer(HostWindow* window) override;
    PelRect workArea(const PelRect& where) override;

    // Requests go out soon.
    void flush();
    int32_t toHost(int32_t top) const { return height - top; } // y, either way
    void forget(const XWindow& window);
    xcb_window_t speaker() const { return selection.speaker(); } // an invisible window
    // On the hidden thread: what the user types.
    void useKey(const xcb_key_press_event_t& event);
    void useText(std::string_view utf8);
    // 32-bit values; empty when there is none of the type.
    std::vector<uint32_t> property(xcb_window_t window, xcb_atom_t name, xcb_atom_t type);
    std::vector<xcb_atom_t> atomsOf(const std::vector<std::string>& names);
    void tell(xcb_window_t window, XAtom message, const std::array<uint32_t, 5>& words);
    // Hears of changes to a window of another program, and of its end. False when it has none such.
    bool watch(xcb_window_t window);
    // From the outermost window under the pointer to the innermost, until one is it.
    void findUnderPointer(const std::function<bool(xcb_window_t)>& isIt);
    WindowHandle handleOf(xcb_window_t id) const;

    // Between programs of different toolkits, the desktop's words for what a drag does.
    xcb_atom_t actionFor(uint16_t operation) const; // 0 for none
    uint16_t operationOf(xcb_atom_t action) const;  // a copy, when it is unknown
    std::optional<std::string> fetchDragged(XAtom format, xcb_timestamp_t time);
    std::shared_ptr<DragOffer> dragged() { return dragSource.offered(); }

    xcb_connection_t* connection = nullptr;
    xcb_screen_t* root = nullptr;
    int rootNumber = 0;
    XColors colors;
    PelSize extent{}; // of the screen by now; under the core's lock
    xcb_gcontext_t graphics = 0;
    xcb_atom_t atoms[XA_COUNT]{};
    bool sharesMemory = false;
    std::atomic<xcb_timestamp_t> lastTime = XCB_CURRENT_TIME; // of the user's last action

private:
    void learnAtoms();
    void openKeyboard();
    void learnKeyboard();
    void learnManager();
    bool has(xcb_extension_t& extension) const;
    std::vector<PelRect> askMonitors();
    std::vector<PelRect> askWorkAreas();
    void tryToShareMemory();
    int32_t resolution();

    void run();
    void waitForNews();
    void handle(xcb_generic_event_t& event);
    void handleButton(const xcb_button_press_event_t& event, bool down);
    void handleMotion(const xcb_motion_notify_event_t& event);
    void handleKey(const xcb_key_press_event_t& event);
    std::optional<XInputMethod::Place> textCursor() const;
    void handleFocus(const xcb_focus_in_event_t& event, bool gained);
    void handleExpose(const xcb_expose_event_t& event);
    void handlePlace(const xcb_configure_notify_event_t& event);
    void handleProperty(const xcb_property_notify_event_t& event);
    void handleEnd(xcb_window_t gone);
    void handleMessage(const xcb_client_message_event_t& event);
    void settleFocus();
    bool isSettling(xcb_window_t id) const;
    void settle(std::set<xcb_window_t>& windows, void (XHost::*learn)(xcb_window_t));
    void learnPlace(xcb_window_t id);
    void learnState(xcb_window_t id);
    void followManager(xcb_window_t id, const PelRect& where);
    void updateWorkAreas();
    std::vector<WindowHandle> spreadMaximized();
    void presentAll();
    XWindow* find(xcb_window_t id) const; // under the core's lock

    XClipboard selection{*this};
    XDragSource dragSource{*this};
    XDragTarget dragTarget{*this};
    int32_t height = 0; // the origin of all positions, whatever becomes of the screen
    int news = -1;      // wakes the hidden thread
    std::atomic<bool> presentsSoon = false;
    std::atomic<bool> managed = false;

    // Under the core's lock.
    std::unordered_map<xcb_window_t, XWindow*> windows;
    std::vector<PelRect> workAreas;
    XWindow* underPointer = nullptr;
    XWindow* captor = nullptr; // its pointer shows wherever the pointer is
    XCursors cursors;

    // The hidden thread's.
    XInputMethod inputMethod{*this};
    std::unique_ptr<Keyboard> keyboard;
    uint8_t keyboardEvents = 0xFF; // their number, once there are any
    bool keymapChanged = false;
    xcb_window_t focused = 0;
    std::optional<std::chrono::steady_clock::time_point> focusLost;
    std::set<xcb_window_t> moved, restated; // by the manager
};
