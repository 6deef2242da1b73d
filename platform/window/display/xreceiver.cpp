#include "platform/window/display/xreceiver.h"
#include "platform/window/display/xhost.h"
#include "platform/window/display/xreply.h"
#include <chrono>

std::optional<std::string> XReceiver::fetch(xcb_atom_t selection, xcb_atom_t target,
                                            xcb_timestamp_t time, bool* hangs)
{
    using std::chrono::steady_clock, std::chrono::seconds, std::chrono::milliseconds;
    constexpr seconds patience(1), longest(10); // between signs of life; in all
    constexpr seconds work(5);                  // of a program that answers, to make its data
    constexpr milliseconds chance(100);         // for one that kept silent the last time
    const xcb_window_t owner = host.ownerOf(selection);
    if (!owner)
        return {};

    std::lock_guard next(turn);
    const milliseconds silence = owner != lastOwner ? patience : hasAnswered ? work : chance;
    lastOwner = owner;
    hasAnswered = true;
    std::unique_lock guard(lock);
    state = ASKED;
    window = host.makeInvisible();
    received.clear();
    xcb_convert_selection(host.connection, window, selection, target, host.atoms[XA_ORVIK_TRANSFER],
                          time);
    host.flush();
    const auto end = steady_clock::now() + (owner == endlessOwner ? patience : longest);
    while (state != DONE && state != REFUSED)
        if (progress.wait_until(guard, std::min(steady_clock::now() + silence, end)) ==
            std::cv_status::timeout) {
            state = REFUSED;
            hasAnswered = false;
            if (hangs)
                *hangs = true;
        }
    if (steady_clock::now() >= end)
        endlessOwner = owner;
    xcb_destroy_window(host.connection, window);
    host.flush();
    std::string data = std::exchange(received, {});
    return std::exchange(state, IDLE) == DONE ? std::optional(std::move(data)) : std::nullopt;
}

// Adds it to what was received. Taking it tells the sender of a large one to go on.
xcb_atom_t XReceiver::takeProperty()
{
    constexpr size_t most = 1 << 28;
    const auto found =
        answerOf(xcb_get_property_reply, host.connection,
                 xcb_get_property(host.connection, true, window, host.atoms[XA_ORVIK_TRANSFER],
                                  XCB_GET_PROPERTY_TYPE_ANY, 0, most / 4));
    if (!found)
        return XCB_NONE;
    received.append(static_cast<const char*>(xcb_get_property_value(found.get())),
                    xcb_get_property_value_length(found.get()));
    if (found->bytes_after || received.size() > most)
        state = REFUSED;
    return found->type;
}

void XReceiver::receive(const xcb_selection_notify_event_t& answer)
{
    std::lock_guard guard(lock);
    if (state != ASKED || answer.requestor != window)
        return;
    state = answer.property ? DONE : REFUSED;
    if (answer.property && takeProperty() == host.atoms[XA_INCR]) {
        received.clear();
        state = GROWING;
    }
    progress.notify_all();
}

void XReceiver::receivePart(const xcb_property_notify_event_t& event)
{
    std::lock_guard guard(lock);
    if (event.window != window || state != GROWING || event.state != XCB_PROPERTY_NEW_VALUE)
        return;
    const size_t before = received.size();
    if (takeProperty() && received.size() == before)
        state = DONE;
    progress.notify_all();
}
