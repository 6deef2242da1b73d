// The X server as the host: one connection, read by one hidden thread. Who else waits for an answer
// wakes that thread afterwards, since events may have come with it.
#pragma once
#include "platform/window/core/core.h"
#include "platform/window/display/xatoms.h"
#include "platform/window/display/xclipboard.h"
#include "platform/window/display/xcolors.h"
#include "platform/window/display/xcursors.h"
#include "platform/window/display/xdragsource.h"
#include "platform/window/display/xdragtarget.h"
#include "platform/window/display/xinputmethod.h"
#include "platform/window/display/xreply.h"
#include "platform/window/display/xsession.h"
#include "platform/window/messages/keyboard.h"
#include <array>
#include <chrono>
#include <functional>
#include <optional>
#include <set>
#include <string.h>
#include <unordered_map>
#include <xcb/shm.h>
#include <xcb/xcb.h>

class XWindow;

// What programs and the window manager tell each other about a window.
xcb_client_message_event_t clientMessage(xcb_window_t window, xcb_atom_t type,
                                         const std::array<uint32_t, 5>& words);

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
    bool maximizes() const override { return canMaximize; }
    bool isGone() const override { return xcb_connection_has_error(connection); }
    uint32_t lastInput() const override { return lastTime; }
    void takeInputOf(uint32_t time) override;
    uint32_t startTime() override;
    void takeStartOf(uint32_t time) override;
    void presentSoon() override;
    void notePresenting() override;
    void awaitPresented() override;
    void shareColors(std::span<const uint32_t> shared) override;
    std::unique_ptr<HostWindow> makeWindow(WindowHandle window, const PelRect& where, HostRole role,
                                           HostWindow* owner) override;
    void setPointer(PointerHandle pointer) override;
    void movePointer(PelPoint position) override;
    void capturePointer(HostWindow* window) override;
    PelRect workArea(const PelRect& where) override;
    PelRect area() const override { return {0, toHost(extent.cy), extent.cx, toHost(0)}; }
    bool isMonitor(const PelRect& place) const; // all of one, panels and all

    // Requests go out soon.
    void flush();
    // Some 16 KB go out without waiting for the server. When they don't, the hidden thread shows
    // the rest later.
    bool takesMore();
    int32_t toHost(int32_t top) const { return height - top; } // y, either way
    void forget(const XWindow& window);
    void noteGone(xcb_window_t window);                          // from the screen
    xcb_window_t speaker() const { return selection.speaker(); } // an invisible window
    // On the hidden thread: what the user types.
    void useKey(const xcb_key_press_event_t& event);
    void useText(std::string_view utf8);
    // 32-bit values; empty when there is none of the type.
    std::vector<uint32_t> property(xcb_window_t window, xcb_atom_t name, xcb_atom_t type);
    std::vector<xcb_atom_t> atomsOf(const std::vector<std::string>& names);
    void tell(xcb_window_t window, XAtom message, const std::array<uint32_t, 5>& words);
    // An event takes 32 bytes on its way, though some records have fewer.
    template <class Event>
    void send(xcb_window_t window, uint32_t mask, const Event& event) const
    {
        std::array<char, 32> bytes{};
        static_assert(sizeof event <= sizeof bytes);
        memcpy(bytes.data(), &event, sizeof event);
        xcb_send_event(connection, false, window, mask, bytes.data());
    }
    // Hears of changes to a window of another program, and of its end. False when it has none such.
    bool watch(xcb_window_t window);
    // From the outermost window under the pointer to the innermost, until one is it.
    void findUnderPointer(const std::function<bool(xcb_window_t)>& isIt);
    WindowHandle handleOf(xcb_window_t id) const;
    // By which programs that share our memory know a window. The others' are like those of another
    // toolkit: 0.
    void tellHandle(xcb_window_t own, WindowHandle window);
    WindowHandle toldHandle(xcb_window_t foreign);
    // For what goes through selections: a window whose properties are watched.
    xcb_window_t makeInvisible();
    xcb_window_t ownerOf(xcb_atom_t selection); // 0: nobody

    // Between programs of different toolkits, the desktop's words for what a drag does.
    xcb_atom_t actionFor(uint16_t operation) const; // 0 for none
    uint16_t operationOf(xcb_atom_t action) const;  // a copy, when it is unknown
    std::shared_ptr<DragOffer> dragged() { return dragSource.offered(); }

    xcb_connection_t* connection = nullptr;
    xcb_screen_t* root = nullptr;
    int rootNumber = 0;
    XColors colors;
    PelSize extent{}; // of the screen by now; under the core's lock
    xcb_gcontext_t graphics = 0;
    xcb_atom_t atoms[XA_COUNT]{};
    bool sharesMemory = false;
    std::atomic<bool> isComposed = false; // the screen, from pictures of all windows
    std::atomic<xcb_timestamp_t> lastTime = XCB_CURRENT_TIME;  // of the user's last action
    std::atomic<xcb_timestamp_t> pressTime = XCB_CURRENT_TIME; // of the last key, button or drop
    std::atomic<xcb_timestamp_t> newsTime = XCB_CURRENT_TIME;  // of what the manager last told
    // Under the core's lock: the program has asked for the keyboard there.
    void expectFocus(xcb_window_t window);
    bool expectsFocus(xcb_window_t window) const { return expected == window; }
    bool isAskedAgain = false;    // the manager, for the focus there
    bool isUserElsewhere() const; // and has not just sent something here
    bool hasUserGoneOn();         // to another program, and works there
    // Under the core's lock: the window is to be minimized with its owner.
    void awaitFollowing(XWindow& window, const XWindow& owner);
    // The program's first window shows.
    void endStartup();
    // Of the mouse button that is held; XCB_CURRENT_TIME: none is.
    std::atomic<xcb_timestamp_t> heldSince = XCB_CURRENT_TIME;
    // The manager moves or sizes windows for the user.
    std::atomic<bool> tracks = false;
    std::atomic<xcb_window_t> tracked = 0; // that one, until the button is up
    void letPointerGo();                   // for the manager to take

private:
    void learnAtoms();
    bool has(xcb_extension_t& extension) const;
    void tryToShareMemory();
    XWindow* find(xcb_window_t id) const; // under the core's lock

    void run();
    void waitForNews();
    bool wake(); // the hidden thread
    void presentLate();
    void presentAll();
    void handle(xcb_generic_event_t& event);
    void handleExpose(const xcb_expose_event_t& event);
    void handlePlace(const xcb_configure_notify_event_t& event);
    void handleProperty(const xcb_property_notify_event_t& event);
    void handleEnd(xcb_window_t gone);
    void handleMessage(const xcb_client_message_event_t& event);

    void openKeyboard();
    void learnKeyboard();
    void handleKey(const xcb_key_press_event_t& event);
    void handleHeldKeys(const xcb_keymap_notify_event_t& event);
    std::optional<XInputMethod::Place> textCursor() const;

    void handleMotion(const xcb_button_press_event_t& event); // of the same layout
    void handleEnter(const xcb_enter_notify_event_t& event);
    PelPoint pointerIn(const xcb_button_press_event_t& event);
    void handleButton(const xcb_button_press_event_t& event, bool down);

    std::vector<PelRect> askMonitors();
    std::vector<PelRect> leavePanels(std::vector<PelRect> areas);
    bool takeColors(); // true when some were others before
    void updateWorkAreas();
    std::vector<WindowHandle> spreadMaximized();
    int32_t resolution();

    void learnManager();
    bool isSettling(xcb_window_t id) const;
    void settle(std::set<xcb_window_t>& windows, void (XHost::*learn)(xcb_window_t));
    void learnPlace(xcb_window_t id);
    void followManager(xcb_window_t id, const PelRect& where);
    uint32_t stateOf(xcb_window_t id); // WindowState
    std::vector<xcb_atom_t> detailsOf(xcb_window_t window);
    bool isMinimized(uint32_t state, const std::vector<xcb_atom_t>& details) const;
    bool isOwnerMinimized(xcb_window_t window);
    void learnState(xcb_window_t id);
    void learnFollowing();
    bool fetchOwnerOf(XWindow& window);
    void tellOfOwned(xcb_window_t id);
    xcb_timestamp_t latestTime() const;
    bool isLater(xcb_timestamp_t time, xcb_timestamp_t other) const;
    bool isOld(xcb_timestamp_t time) const;
    void takeStartupId();
    void learnTime();
    void noteNews(xcb_timestamp_t time);
    void notePress(xcb_window_t window, xcb_timestamp_t time, bool isKey);
    void handleFocus(const xcb_focus_in_event_t& event, bool gained);
    void tellFocus();
    void learnRefusal(xcb_window_t id);
    void settleFocus();
    void followTracking();
    void endTracking();

    XClipboard selection{*this};
    XDragSource dragSource{*this};
    XDragTarget dragTarget{*this};
    int32_t height = 0; // the origin of all positions, whatever becomes of the screen
    int news = -1;      // wakes the hidden thread
    std::atomic<bool> presentsSoon = false;
    int delays = 0;                 // in a row, of what is to be presented, under coreMutex
    std::atomic<bool> lags = false; // there is more to send than the server has taken
    std::atomic<bool> managed = false, canMaximize = false;
    bool tellsHidden = false; // the manager, of what is minimized
    // How far the server's is before ours.
    std::atomic<uint32_t> clockLead = 0;

    // Under the core's lock.
    std::unordered_map<xcb_window_t, XWindow*> windows;
    std::vector<PelRect> monitors, workAreas;
    XWindow* underPointer = nullptr;
    XWindow* captor = nullptr; // its pointer shows wherever the pointer is
    xcb_window_t expected = 0; // to get the focus
    // Are to go out of sight with their owners. The hidden thread looks whether they do.
    std::set<xcb_window_t> following;
    std::chrono::steady_clock::time_point expectedSince, inputTaken, startTaken;
    std::string startupId; // by which the user's desktop knows that the program starts
    XCursors cursors;

    // What came while the program connected. To handle it may need the screen, which isn't there
    // before, or a lock that another thread holds while it waits for the screen.
    std::vector<std::unique_ptr<xcb_generic_event_t, FreeReply>> early;

    // The hidden thread's.
    XInputMethod inputMethod{*this};
    XSession session{*this};
    std::unique_ptr<Keyboard> keyboard;
    uint8_t keyboardEvents = 0xFF; // their number, once there are any
    bool keymapChanged = false;
    xcb_window_t focused = 0;
    std::atomic<xcb_window_t> lastFocused = 0; // 0 also when that has gone, not the user
    bool focusHeld = false;                    // nobody has been told of it yet
    std::optional<std::chrono::steady_clock::time_point> focusLost;
    std::set<xcb_window_t> moved, restated; // by the manager
};
