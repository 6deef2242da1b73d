#include "platform/window/display/xdragtarget.h"
#include "platform/services/dragvisit.h"
#include "platform/services/fileuris.h"
#include "platform/window/display/xhost.h"
#include <algorithm>
#include <thread>

struct XDragTarget::Place
{
    xcb_window_t window; // of ours
    WindowHandle topLevel;
    PelPoint pointer;
    xcb_timestamp_t time;
    uint16_t operation;
};

class XDragTarget::Guest
{
public:
    enum State { HERE, LEFT, DROPPED };

    Guest(xcb_window_t source, std::vector<xcb_atom_t> formats)
        : source(source), formats(std::move(formats))
    {}
    const xcb_window_t source;
    const std::vector<xcb_atom_t> formats;

    void tell(const std::optional<Place>& place, State newState)
    {
        std::lock_guard guard(lock);
        next = place;
        state = newState;
        if (queue)
            WinPostQueueMsg(queue, WM_NULL, 0, 0);
    }

    // Its thread's.
    std::unique_ptr<DragVisit> visit; // once there are data
    xcb_window_t over = 0;
    void listen(QueueHandle own)
    {
        std::lock_guard guard(lock);
        queue = own;
    }
    std::optional<Place> takePlace()
    {
        std::lock_guard guard(lock);
        return std::exchange(next, {});
    }
    State whatNow()
    {
        std::lock_guard guard(lock);
        return state;
    }

private:
    std::mutex lock; // for what follows
    QueueHandle queue = 0;
    std::optional<Place> next; // where the source waits for an answer
    State state = HERE;
};

void XDragTarget::hear(const xcb_client_message_event_t& message)
{
    const uint32_t* const words = message.data.data32;
    if (message.type == host.atoms[XA_XDND_ENTER])
        return enter(message);
    if (!guest || words[0] != guest->source)
        return;
    if (message.type == host.atoms[XA_XDND_POSITION]) {
        const int32_t x = static_cast<int16_t>(words[2] >> 16), y = static_cast<int16_t>(words[2]);
        return guest->tell(Place{.window = message.window,
                                 .topLevel = host.handleOf(message.window),
                                 .pointer = {x, host.toHost(y + 1)},
                                 .time = words[3],
                                 .operation = host.operationOf(words[4])},
                           Guest::HERE);
    }
    const bool isDrop = message.type == host.atoms[XA_XDND_DROP];
    if (isDrop)
        host.takeInputOf(words[2]);
    guest->tell({}, isDrop ? Guest::DROPPED : Guest::LEFT);
    guest.reset();
}

void XDragTarget::forget(xcb_window_t gone)
{
    if (!guest || gone != guest->source)
        return;
    guest->tell({}, Guest::LEFT);
    guest.reset();
}

void XDragTarget::enter(const xcb_client_message_event_t& message)
{
    constexpr uint32_t oldest = 3, hasList = 1;
    constexpr int mostGuests = 10; // some may wait for an answer of the user
    const uint32_t* const words = message.data.data32;
    if (guest)
        forget(guest->source);
    if (words[1] >> 24 < oldest || guests == mostGuests || !host.watch(words[0]))
        return;
    guest = std::make_shared<Guest>(
        words[0], words[1] & hasList
                      ? host.property(words[0], host.atoms[XA_XDND_TYPE_LIST], XCB_ATOM_ATOM)
                      : std::vector<xcb_atom_t>(words + 2, words + 5));
    ++guests;
    std::thread([this, visitor = guest] {
        accompany(*visitor);
        --guests;
    }).detach();
}

// Files when there are some, else text of the best kind. Nobody waits twice for a source that
// hangs, nor for one that has left meanwhile.
std::unique_ptr<DragVisit> XDragTarget::fetch(Guest& guest, xcb_timestamp_t time)
{
    std::lock_guard next(fetching);
    bool isLost = guest.whatNow() == Guest::LEFT;
    const auto fetched = [&](std::initializer_list<XAtom> formats) {
        for (const XAtom format : formats)
            if (!isLost && std::ranges::count(guest.formats, host.atoms[format]))
                return receiver
                    .fetch(host.atoms[XA_XDND_SELECTION], host.atoms[format], time, &isLost)
                    .value_or("");
        return std::string();
    };
    const std::string uriList = fetched({XA_TEXT_URI_LIST});
    const bool isFiles = !filesOf(uriList).empty();
    return std::make_unique<DragVisit>(
        uriList, isFiles ? "" : fetched({XA_UTF8_STRING, XA_TEXT_PLAIN_UTF8, XA_TEXT_PLAIN}));
}

void XDragTarget::answer(Guest& guest, const Place& place)
{
    constexpr uint32_t accepts = 1, wantsAllPlaces = 2;
    guest.over = place.window;
    if (!guest.visit)
        guest.visit = fetch(guest, place.time);
    const uint16_t agreed = guest.visit->moveTo(place.topLevel, place.pointer, place.operation);
    const uint32_t said = agreed ? accepts | wantsAllPlaces : 0; // any bit is a yes to some
    host.tell(guest.source, XA_XDND_STATUS, {guest.over, said, 0, 0, host.actionFor(agreed)});
}

void XDragTarget::accompany(Guest& guest)
{
    const QueueHandle queue = WinCreateMsgQueue(WinInitialize(0), 0);
    guest.listen(queue);
    QueueMessage news;
    do {
        if (const auto place = guest.takePlace())
            answer(guest, *place);
    } while (guest.whatNow() == Guest::HERE && WinGetMsg(0, &news, 0, 0, 0));

    if (guest.whatNow() == Guest::DROPPED) {
        const uint16_t done = guest.visit ? guest.visit->drop() : uint16_t{0};
        // Some sources delete a text only when they are told to, unless they drag something else by
        // now. Files have been moved already.
        const xcb_atom_t dragged = host.atoms[XA_XDND_SELECTION];
        if (done == DRAG_MOVE && guest.visit->isText() && host.ownerOf(dragged) == guest.source)
            receiver.fetch(dragged, host.atoms[XA_DELETE], XCB_CURRENT_TIME);
        host.tell(guest.source, XA_XDND_FINISHED, {guest.over, done != 0, host.actionFor(done)});
    }
    guest.visit.reset();
    WinDestroyMsgQueue(queue);
}
