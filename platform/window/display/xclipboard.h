// The clipboard as X programs share it: the owner of a selection answers whoever asks. An invisible
// window speaks for the program.
#pragma once
#include "platform/window/core/hostclipboard.h"
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <xcb/xcb.h>

class XHost;

class XClipboard final : public HostClipboard
{
public:
    explicit XClipboard(XHost& host) : host(host) {}
    void start() { window = makeWindow(); }
    xcb_window_t speaker() const { return window; }

    void offer() override;
    bool isOffered() const override { return offered; }
    std::vector<std::string> formats() override;
    std::optional<std::string> data(const std::string& format) override;
    void leave() override;
    // Of any selection. Nothing from programs that refuse, that hang or that are gone.
    std::optional<std::string> transfer(xcb_atom_t selection, xcb_atom_t target,
                                        xcb_timestamp_t time);

    // What the hidden thread hears.
    void serve(const xcb_selection_request_event_t& request);
    void lose();
    void receive(const xcb_selection_notify_event_t& answer);
    void sendPart(const xcb_property_notify_event_t& taken);
    void forget(xcb_window_t receiver); // that is gone
    void receivePart(const xcb_property_notify_event_t& event);

private:
    xcb_window_t makeWindow();
    xcb_atom_t takeProperty();
    void answerAll();
    void answer(const xcb_selection_request_event_t& request, bool isRefused = false);
    bool deliver(const xcb_selection_request_event_t& request, xcb_atom_t property);
    void deliverInParts(const xcb_selection_request_event_t& request, xcb_atom_t property,
                        std::string data);
    std::string nameOf(xcb_atom_t atom);
    xcb_window_t ownerOf(xcb_atom_t selection);

    XHost& host;
    xcb_window_t window = 0;
    std::mutex ownership; // while it changes hands
    std::atomic<bool> offered = false;
    std::atomic<xcb_timestamp_t> offerTime = XCB_CURRENT_TIME;

    std::mutex serving;
    std::deque<xcb_selection_request_event_t> requests;
    int servants = 0; // threads that answer them

    // Data on their way in parts.
    struct Parcel
    {
        xcb_window_t receiver;
        xcb_atom_t property, type;
        std::string data;
        size_t sent = 0;
    };
    std::mutex sending;
    std::deque<Parcel> parcels;

    // One transfer at a time. Large ones come in parts.
    enum State { IDLE, ASKED, GROWING, DONE, REFUSED };
    std::mutex turn;
    std::mutex lock; // for what follows
    std::condition_variable progress;
    State state = IDLE;
    xcb_window_t receiver = 0; // for one transfer: what comes late finds it gone
    std::string received;
    xcb_window_t endlessOwner = 0; // sent for as long as it may: that happens only once
};
