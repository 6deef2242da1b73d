// Our drag over windows of other toolkits, by the protocol that X programs share (XDND). The target
// fetches the data through a selection.
#pragma once
#include "platform/services/hostdrag.h"
#include <mutex>
#include <xcb/xcb.h>

class XHost;

class XDragSource final : public HostDrag
{
public:
    explicit XDragSource(XHost& host) : host(host) {}

    void begin(std::shared_ptr<DragOffer> offer) override;
    void moveTo(PelPoint pointer, uint16_t wanted) override;
    void leave() override;
    uint16_t agreed() override;
    uint16_t drop() override;
    void end() override;

    std::shared_ptr<DragOffer> offered(); // null: nothing

    // What the hidden thread hears.
    void hear(const xcb_client_message_event_t& answer);
    void forget(xcb_window_t gone);

private:
    struct Place
    {
        PelPoint pointer;
        uint16_t operation;
    };
    struct Target
    {
        xcb_window_t window = 0;
        uint32_t version = 0;
        bool isAsked = false;      // and has not answered yet
        std::optional<Place> next; // to ask about then
        uint16_t agreed = 0;
    };
    Target findTarget();
    void enter(const Target& found);
    void ask(const Place& place);
    void leaveTarget();
    bool isWaiting();
    void finish(uint16_t operation);

    XHost& host;
    std::vector<xcb_atom_t> formats;
    std::mutex lock; // for what follows
    std::shared_ptr<DragOffer> offer;
    QueueHandle queue = 0; // of the thread that drags
    Target target;
    bool dropped = false;
};
