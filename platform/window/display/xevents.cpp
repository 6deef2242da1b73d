// The hidden thread that reads what the X server tells.
#include "platform/graphics/look.h"
#include "platform/kernel/programs.h"
#include "platform/window/display/xreply.h"
#include "platform/window/display/xwindow.h"
#include "platform/window/messages/peers.h"
#include "platform/window/painting/painting.h"
#include "platform/window/painting/systemvalues.h"
#include <algorithm>
#include <poll.h>
#include <stdio.h>
#include <unistd.h>

static void leaveServer()
{
    fputs("The display is gone, and nobody sees the windows of this program any more.\n", stderr);
    markAsFailed(true);
    loseScreen();
}

void XHost::run()
{
    session.join();
    openKeyboard(); // slow, and nobody waits for it
    for (const auto& event : std::exchange(early, {}))
        handle(*event);
    for (;;) {
        while (auto event = reply(xcb_poll_for_event(connection)))
            handle(*event);
        if (isGone())
            return leaveServer();
        learnFollowing();
        settle(moved, &XHost::learnPlace);
        settle(restated, &XHost::learnState);
        settleFocus();
        followTracking();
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
    const short forServer = lags ? POLLIN | POLLOUT : POLLIN;
    pollfd sources[] = {{xcb_get_file_descriptor(connection), forServer, 0},
                        {news, POLLIN, 0},
                        {peerSocket, POLLIN, 0},
                        {session.file(), POLLIN, 0}};
    const bool waits =
        presentsSoon || !moved.empty() || !restated.empty() || focusLost || focusHeld || tracked;
    if (poll(sources, std::size(sources), waits ? patience : -1) == 0 && presentsSoon)
        presentLate();
    if (sources[0].revents & POLLIN) {
        // Who waits for an answer reads what has come. Until then the events can't be had, and
        // looking for them again and again would take a whole processor.
        const std::lock_guard untilRead(answerMutex);
    }
    if (sources[0].revents & POLLOUT) {
        lags = false;
        xcb_flush(connection);
        presentAll();
    }
    if (sources[2].revents)
        servePeers();
    if (sources[3].revents)
        session.hear();
    session.tellAnswer();
    uint64_t count;
    while (read(news, &count, sizeof count) > 0)
        ;
}

// What is being painted is left to become whole, unless that takes very long. So are windows where
// one control was painted before its neighbours, but not as long: it may tell how far the work is.
void XHost::presentLate()
{
    {
        CoreLock lock(coreMutex);
        const int mostDelays = isPainting() ? 25 : isPaintDue() ? 10 : 0;
        if (++delays < mostDelays)
            return;
        delays = 0;
    }
    if (presentsSoon.exchange(false))
        presentAll();
}

void XHost::notePresenting()
{
    presentsSoon = false;
    delays = 0;
}

void XHost::presentAll()
{
    CoreLock lock(coreMutex);
    for (const auto& [id, window] : windows)
        window->present();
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
        return handleMotion(as<xcb_button_press_event_t>(event));
    case XCB_ENTER_NOTIFY:
        return handleEnter(as<xcb_enter_notify_event_t>(event));
    case XCB_KEY_PRESS:
    case XCB_KEY_RELEASE:
        return handleKey(as<xcb_key_press_event_t>(event));
    case XCB_KEYMAP_NOTIFY: // follows when a window gets the focus
        return handleHeldKeys(as<xcb_keymap_notify_event_t>(event));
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
        selection.receive(as<xcb_selection_notify_event_t>(event));
        return dragTarget.receive(as<xcb_selection_notify_event_t>(event));
    }
}

void XHost::handleExpose(const xcb_expose_event_t& event)
{
    CoreLock lock(coreMutex);
    if (XWindow* window = find(event.window))
        window->repair({static_cast<int16_t>(event.x), static_cast<int16_t>(event.y), event.width,
                        event.height},
                       event.count == 0);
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

bool XHost::takeColors()
{
    const std::lock_guard lock(changedColorsMutex);
    return useChangedColors(property(root->root, atoms[XA_ORVIK_COLORS], XCB_ATOM_CARDINAL));
}

void XHost::handleProperty(const xcb_property_notify_event_t& event)
{
    noteNews(event.time);
    if (event.state == XCB_PROPERTY_DELETE)
        selection.sendPart(event);
    if (event.atom == atoms[XA_ORVIK_TRANSFER]) {
        selection.receivePart(event);
        return dragTarget.receivePart(event);
    }
    if (event.atom == atoms[XA_NET_SUPPORTING_WM_CHECK] || event.atom == atoms[XA_NET_SUPPORTED])
        return learnManager();
    if (event.atom == atoms[XA_NET_WORKAREA])
        return updateWorkAreas();
    if (event.atom == atoms[XA_ORVIK_COLORS] && takeColors())
        tellOfSystemColors();
    if (event.atom == atoms[XA_WM_STATE])
        tellOfOwned(event.window);
    if (event.atom == atoms[XA_WM_STATE] || event.atom == atoms[XA_NET_WM_STATE])
        restated.insert(event.window);
}

void XHost::handleEnd(xcb_window_t gone)
{
    selection.forget(gone);
    dragSource.forget(gone);
    dragTarget.forget(gone);
    const WindowHandle ours = handleOf(gone);
    if (!ours)
        return;
    fputs("Another program has destroyed a window of this one, which is asked to close.\n", stderr);
    WinPostMsg(ours, WM_SYSCOMMAND, SC_CLOSE, 0);
}

void XHost::handleMessage(const xcb_client_message_event_t& event)
{
    if (event.type == atoms[XA_WM_PROTOCOLS] && event.data.data32[0] == atoms[XA_WM_DELETE_WINDOW])
        return requestClose(handleOf(event.window));
    if (event.type == atoms[XA_WM_PROTOCOLS] && event.data.data32[0] == atoms[XA_NET_WM_PING])
        return queueInput({.kind = InputEvent::pinged,
                           .time = event.data.data32[1],
                           .topLevel = handleOf(event.window)});
    const auto is = [&](std::initializer_list<XAtom> messages) {
        return std::ranges::any_of(messages, [&](XAtom name) { return atoms[name] == event.type; });
    };
    if (is({XA_XDND_ENTER, XA_XDND_POSITION, XA_XDND_LEAVE, XA_XDND_DROP}))
        dragTarget.hear(event);
    else if (is({XA_XDND_STATUS, XA_XDND_FINISHED}))
        dragSource.hear(event);
}
