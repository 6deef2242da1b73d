// The pointer: where it is and how it looks, and what the user does with its buttons.
#include "platform/window/display/xreply.h"
#include "platform/window/display/xwindow.h"

static uint16_t modifiersIn(uint32_t state)
{
    return static_cast<uint16_t>((state & XCB_MOD_MASK_SHIFT ? KEY_SHIFT : 0) |
                                 (state & XCB_MOD_MASK_CONTROL ? KEY_CTRL : 0) |
                                 (state & XCB_MOD_MASK_1 ? KEY_ALT : 0));
}

// A manager may have moved the window without a word: what the user sees in it counts, and its
// place is asked for. While the program moves a window that holds the pointer, only the screen
// stands still.
PelPoint XHost::pointerIn(const xcb_button_press_event_t& event)
{
    const PelPoint onScreen{event.root_x, toHost(event.root_y + 1)};
    CoreLock lock(coreMutex);
    const XWindow* window = captor ? nullptr : find(event.event);
    if (!window)
        return onScreen;
    const PelPoint inWindow{window->where.left + event.event_x,
                            window->where.top - event.event_y - 1};
    if (inWindow != onScreen)
        moved.insert(event.event);
    return inWindow;
}

void XHost::handleMotion(const xcb_button_press_event_t& event)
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
                .position = pointerIn(event),
                .topLevel = window,
                .modifiers = modifiersIn(event.state)});
}

// Without a move, as when the window goes that lay in front of this one. The program may have set
// the pointer by then, and be busy. A new window keeps the host's own until the mouse moves.
void XHost::handleEnter(const xcb_enter_notify_event_t& event)
{
    if (event.mode == XCB_NOTIFY_MODE_GRAB)
        return; // as if it were there
    CoreLock lock(coreMutex);
    underPointer = find(event.event);
    if (underPointer && underPointer->pointer)
        setPointer(inputFocus.shape);
}

void XHost::handleButton(const xcb_button_press_event_t& event, bool down)
{
    lastTime = event.time;
    heldSince = down ? event.time : XCB_CURRENT_TIME;
    if (down)
        notePress(event.event, event.time, false);
    else
        endTracking();
    if (keyboard)
        keyboard->noteMouse();
    InputEvent input{.kind = InputEvent::button,
                     .time = event.time,
                     .position = pointerIn(event),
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

PelPoint XHost::pointerPosition()
{
    auto pointer =
        answerOf(xcb_query_pointer_reply, connection, xcb_query_pointer(connection, root->root));
    presentSoon(); // events may have come with the answer
    if (!pointer)
        return {};
    // A server inside a Wayland session doesn't see the pointer elsewhere. It goes on telling the
    // last place in our window then, but names no window there. Beside the screen there is none.
    const PelPoint told{pointer->root_x, toHost(pointer->root_y + 1)};
    CoreLock lock(coreMutex);
    const bool isElsewhere = !pointer->child && underPointer && underPointer->shown &&
                             isInside(underPointer->where, told);
    return isElsewhere ? PelPoint{-1, told.y} : told;
}

void XHost::findUnderPointer(const std::function<bool(xcb_window_t)>& isIt)
{
    xcb_window_t window = root->root;
    do {
        const auto pointer =
            answerOf(xcb_query_pointer_reply, connection, xcb_query_pointer(connection, window));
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
        if (!found)
            found = toldHandle(window);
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
        const xcb_grab_pointer_cookie_t grab = xcb_grab_pointer(
            connection, true, captor->id, events, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC,
            XCB_NONE, XCB_NONE, heldSince); // not later than the manager's
        xcb_discard_reply(connection, grab.sequence);
    } else {
        xcb_ungrab_pointer(connection, XCB_CURRENT_TIME);
    }
    flush();
}

void XHost::letPointerGo()
{
    captor = nullptr;
    xcb_ungrab_pointer(connection, XCB_CURRENT_TIME);
}

// The manager keeps the release of the button for itself.
void XHost::followTracking()
{
    const xcb_window_t window = tracked;
    if (!window)
        return;
    const auto pointer =
        answerOf(xcb_query_pointer_reply, connection, xcb_query_pointer(connection, root->root));
    if (!pointer || pointer->mask & XCB_BUTTON_MASK_1)
        return;
    heldSince = XCB_CURRENT_TIME;
    InputEvent release{.kind = InputEvent::button,
                       .time = lastTime,
                       .position = {pointer->root_x, toHost(pointer->root_y + 1)},
                       .topLevel = handleOf(window),
                       .number = 1};
    endTracking();
    queueInput(release);
}

// Also when the release has come here: the manager may take the pointer only now.
void XHost::endTracking()
{
    CoreLock lock(coreMutex);
    if (XWindow* const moved = find(tracked.exchange(0)))
        moved->endTracking();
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
