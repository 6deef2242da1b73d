// What programs of other toolkits drag over our windows, by the protocol that X programs share
// (XDND). Each such drag has a thread, which waits for the source's data and for our windows.
#pragma once
#include "platform/window/display/xreceiver.h"
#include "platform/window/window.h"
#include <atomic>
#include <memory>

class DragVisit;
class XHost;

class XDragTarget
{
public:
    explicit XDragTarget(XHost& host) : host(host) {}

    // On the hidden thread.
    void hear(const xcb_client_message_event_t& message);
    void forget(xcb_window_t gone);
    void receive(const xcb_selection_notify_event_t& answer) { receiver.receive(answer); }
    void receivePart(const xcb_property_notify_event_t& event) { receiver.receivePart(event); }

private:
    struct Place;
    class Guest;
    void enter(const xcb_client_message_event_t& message);
    void accompany(Guest& guest);
    void answer(Guest& guest, const Place& place);
    std::unique_ptr<DragVisit> fetch(Guest& guest, xcb_timestamp_t time);

    XHost& host;
    XReceiver receiver{host}; // of its own: who pastes doesn't wait for a source that hangs
    std::mutex fetching;
    std::shared_ptr<Guest> guest; // the last one
    std::atomic<int> guests = 0;
};
