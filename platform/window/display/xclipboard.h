// The clipboard as X programs share it: the owner of a selection answers whoever asks. An invisible
// window speaks for the program.
#pragma once
#include "platform/services/hostclipboard.h"
#include "platform/window/display/xreceiver.h"
#include <atomic>
#include <deque>
#include <set>

class XHost;

class XClipboard final : public HostClipboard
{
public:
    explicit XClipboard(XHost& host) : host(host) {}
    void start();
    xcb_window_t speaker() const { return window; }

    void offer() override;
    bool isOffered() const override { return offered; }
    void setOwner(WindowHandle owner) override;
    WindowHandle owner() override;
    std::vector<std::string> formats() override;
    std::optional<std::string> data(const std::string& format) override;
    void leave() override;

    // What the hidden thread hears.
    void serve(const xcb_selection_request_event_t& request);
    void lose();
    void receive(const xcb_selection_notify_event_t& answer) { receiver.receive(answer); }
    void sendPart(const xcb_property_notify_event_t& taken);
    void forget(xcb_window_t receiver); // that is gone
    void receivePart(const xcb_property_notify_event_t& event);

private:
    void answerAll();
    void answer(const xcb_selection_request_event_t& request, bool isRefused = false);
    bool deliver(const xcb_selection_request_event_t& request, xcb_atom_t property);
    void deliverInParts(const xcb_selection_request_event_t& request, xcb_atom_t property,
                        std::string data);
    std::string nameOf(xcb_atom_t atom);
    uint32_t clientOf(xcb_window_t window) const;
    void noteTaken(xcb_window_t by, xcb_atom_t format);

    XHost& host;
    XReceiver receiver{host};
    xcb_window_t window = 0;
    std::mutex ownership; // while it changes hands
    std::atomic<bool> offered = false;
    std::atomic<xcb_timestamp_t> offerTime = XCB_CURRENT_TIME;

    std::mutex serving;
    std::deque<xcb_selection_request_event_t> requests;
    int servants = 0;                                    // threads that answer them
    std::set<std::pair<uint32_t, xcb_atom_t>> handedOut; // to which client, since the last offer
    std::condition_variable news;                        // of these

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
};
