#include "platform/window/display/xdragsource.h"
#include "platform/kernel/threads.h"
#include "platform/window/display/xhost.h"
#include "platform/window/messages/delivery.h"
#include <algorithm>
#include <chrono>

void XDragSource::begin(std::shared_ptr<DragOffer> newOffer)
{
    finish(0); // a target that still has something of the last drag gets no more of it
    formats = host.atomsOf(newOffer->formats());
    std::vector<xcb_atom_t> actions;
    for (const uint16_t operation : {DRAG_COPY, DRAG_MOVE, DRAG_LINK})
        if (newOffer->allows(operation))
            actions.push_back(host.actionFor(operation));
    for (const auto& [name, atoms] :
         {std::pair(XA_XDND_TYPE_LIST, &formats), std::pair(XA_XDND_ACTION_LIST, &actions)})
        xcb_change_property(host.connection, XCB_PROP_MODE_REPLACE, host.speaker(),
                            host.atoms[name], XCB_ATOM_ATOM, 32,
                            static_cast<uint32_t>(atoms->size()), atoms->data());
    xcb_set_selection_owner(host.connection, host.speaker(), host.atoms[XA_XDND_SELECTION],
                            host.lastTime);
    host.flush();
    std::lock_guard guard(lock);
    offer = std::move(newOffer);
    queue = ownQueue->handle;
}

std::shared_ptr<DragOffer> XDragSource::offered()
{
    std::lock_guard guard(lock);
    return offer;
}

// The outermost window that knows the protocol.
XDragSource::Target XDragSource::findTarget()
{
    constexpr uint32_t oldest = 3, newest = 5;
    Target found;
    host.findUnderPointer([&](xcb_window_t window) {
        const auto version = host.property(window, host.atoms[XA_XDND_AWARE], XCB_ATOM_ATOM);
        if (!version.empty() && version[0] >= oldest)
            found = {.window = window, .version = std::min(version[0], newest)};
        return found.window != 0;
    });
    return found;
}

void XDragSource::moveTo(PelPoint pointer, uint16_t wanted)
{
    const uint16_t operation = offer->operationFor(wanted);
    const Target found = operation ? findTarget() : Target{};
    std::lock_guard guard(lock);
    if (found.window != target.window) {
        leaveTarget();
        enter(found);
    }
    if (target.isAsked)
        target.next = {pointer, operation};
    else
        ask({pointer, operation});
}

void XDragSource::enter(const Target& found)
{
    constexpr uint32_t hasList = 1;
    if (!found.window || !host.watch(found.window))
        return;
    target = found;
    const auto type = [&](size_t index) { return index < formats.size() ? formats[index] : 0; };
    host.tell(target.window, XA_XDND_ENTER,
              {host.speaker(), target.version << 24 | hasList, type(0), type(1), type(2)});
}

void XDragSource::ask(const Place& place)
{
    if (!target.window)
        return;
    const auto x = static_cast<uint32_t>(place.pointer.x);
    const auto y = static_cast<uint32_t>(host.toHost(place.pointer.y + 1));
    host.tell(target.window, XA_XDND_POSITION,
              {host.speaker(), 0, x << 16 | (y & 0xFFFF), host.lastTime,
               host.actionFor(place.operation)});
    target.isAsked = true;
    target.next.reset();
}

void XDragSource::leave()
{
    std::lock_guard guard(lock);
    if (!dropped)
        leaveTarget();
}

void XDragSource::leaveTarget()
{
    if (target.window)
        host.tell(target.window, XA_XDND_LEAVE, {host.speaker()});
    target = {};
}

uint16_t XDragSource::agreed()
{
    std::lock_guard guard(lock);
    return target.agreed;
}

bool XDragSource::isWaiting()
{
    std::lock_guard guard(lock);
    return target.isAsked;
}

// The last answer may still be on its way, and the target may want to see the data first.
uint16_t XDragSource::drop()
{
    using std::chrono::steady_clock;
    constexpr std::chrono::milliseconds patience(1000);
    constexpr uint32_t step = 50;
    const auto end = steady_clock::now() + patience;
    while (steady_clock::now() < end) {
        const uint32_t heard = bellCount();
        if (!isWaiting())
            break;
        serveSentMessages();
        awaitBell(heard, step);
    }
    std::lock_guard guard(lock);
    dropped = target.agreed && !target.isAsked;
    if (dropped)
        host.tell(target.window, XA_XDND_DROP, {host.speaker(), 0, host.lastTime});
    return dropped ? target.agreed : uint16_t{0};
}

void XDragSource::end()
{
    leave();
    std::lock_guard guard(lock);
    if (!dropped)
        offer.reset();
}

// The target has dealt with the drop, or never will.
void XDragSource::finish(uint16_t operation)
{
    std::shared_ptr<DragOffer> done;
    {
        std::lock_guard guard(lock);
        if (!std::exchange(dropped, false))
            return;
        done = std::exchange(offer, nullptr);
        target = {};
    }
    done->end(operation);
}

// ---- On the hidden thread

void XDragSource::hear(const xcb_client_message_event_t& answer)
{
    constexpr uint32_t accepted = 1, withResult = 5;
    const uint32_t* const words = answer.data.data32;
    std::unique_lock guard(lock);
    if (!target.window || words[0] != target.window)
        return;
    if (answer.type == host.atoms[XA_XDND_FINISHED]) {
        uint16_t done = target.agreed;
        if (target.version >= withResult && !(words[1] & accepted))
            done = 0;
        else if (target.version >= withResult && host.operationOf(words[2]) != done)
            done = DRAG_COPY; // in place of a move, maybe, but never the other way round
        guard.unlock();
        return finish(done);
    }
    if (dropped)
        return;
    const uint16_t operation = words[1] & accepted ? host.operationOf(words[4]) : uint16_t{0};
    target.agreed = operation && offer->allows(operation) ? operation : 0;
    target.isAsked = false;
    if (target.next)
        ask(*target.next);
    WinPostQueueMsg(queue, WM_NULL, 0, 0);
}

void XDragSource::forget(xcb_window_t gone)
{
    std::unique_lock guard(lock);
    if (gone != target.window)
        return;
    if (!dropped) {
        target = {};
        return;
    }
    guard.unlock();
    finish(0);
}
