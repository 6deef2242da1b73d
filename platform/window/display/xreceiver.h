// Fetches what other programs offer through a selection, one thing after the other. Large ones come
// in parts.
#pragma once
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <xcb/xcb.h>

class XHost;

class XReceiver
{
public:
    explicit XReceiver(XHost& host) : host(host) {}

    // Nothing from programs that refuse, that hang or that are gone.
    std::optional<std::string> fetch(xcb_atom_t selection, xcb_atom_t target, xcb_timestamp_t time,
                                     bool* hangs = nullptr);
    // The other program shows that it is at work.
    void goOn() { progress.notify_all(); }

    // What the hidden thread hears.
    void receive(const xcb_selection_notify_event_t& answer);
    void receivePart(const xcb_property_notify_event_t& event);

private:
    xcb_atom_t takeProperty();

    XHost& host;
    enum State { IDLE, ASKED, GROWING, DONE, REFUSED };
    std::mutex turn;
    std::mutex lock; // for what follows
    std::condition_variable progress;
    State state = IDLE;
    xcb_window_t window = 0; // for one thing: what comes late finds it gone
    std::string received;
    xcb_window_t lastOwner = 0;    // that was asked
    bool hasAnswered = false;      // that time
    xcb_window_t endlessOwner = 0; // sent for as long as it may: that happens only once
};
