#include "platform/window/display/xclipboard.h"
#include "platform/window/display/xhost.h"
#include "platform/window/display/xreply.h"
#include <algorithm>
#include <string.h>
#include <thread>

static constexpr size_t largestPart = 200'000; // fits into one request of any server

void XClipboard::start() { window = host.makeInvisible(); }

std::string XClipboard::nameOf(xcb_atom_t atom)
{
    auto name = answerOf(xcb_get_atom_name_reply, host.connection,
                         xcb_get_atom_name(host.connection, atom));
    host.presentSoon();
    return name ? std::string(xcb_get_atom_name_name(name.get()),
                              xcb_get_atom_name_name_length(name.get()))
                : std::string();
}

// ---- Offering

// Waits for the server's word: a program may offer something and end at once. The change that
// changes nothing comes back with the time.
void XClipboard::offer()
{
    std::lock_guard guard(ownership);
    offered = true;
    {
        std::lock_guard guard(serving);
        handedOut.clear();
    }
    xcb_set_selection_owner(host.connection, window, host.atoms[XA_CLIPBOARD], XCB_CURRENT_TIME);
    xcb_change_property(host.connection, XCB_PROP_MODE_APPEND, window,
                        host.atoms[XA_ORVIK_TRANSFER], XCB_ATOM_INTEGER, 32, 0, nullptr);
    host.ownerOf(host.atoms[XA_CLIPBOARD]);
}

void XClipboard::setOwner(WindowHandle owner)
{
    host.tellHandle(window, owner);
    host.flush();
}

// The program may have taken it back since.
void XClipboard::lose()
{
    {
        std::lock_guard guard(ownership);
        if (host.ownerOf(host.atoms[XA_CLIPBOARD]) == window)
            return;
        offered = false;
    }
    news.notify_all();
    dropOffer();
}

// Somebody in the program may have to make the data first, while the hidden thread goes on.
void XClipboard::serve(const xcb_selection_request_event_t& request)
{
    constexpr size_t mostRequests = 100;
    constexpr int mostServants = 4;
    std::lock_guard guard(serving);
    if (requests.size() == mostRequests)
        return answer(request, true);
    requests.push_back(request);
    if (servants == mostServants)
        return;
    ++servants;
    std::thread([this] { answerAll(); }).detach();
}

void XClipboard::answerAll()
{
    std::unique_lock guard(serving);
    while (!requests.empty()) {
        const xcb_selection_request_event_t request = requests.front();
        requests.pop_front();
        guard.unlock();
        answer(request);
        guard.lock();
    }
    --servants;
    news.notify_all();
}

void XClipboard::answer(const xcb_selection_request_event_t& request, bool isRefused)
{
    const xcb_atom_t property = request.property ? request.property : request.target;
    xcb_selection_notify_event_t notice{};
    notice.response_type = XCB_SELECTION_NOTIFY;
    notice.time = request.time;
    notice.requestor = request.requestor;
    notice.selection = request.selection;
    notice.target = request.target;
    notice.property = !isRefused && deliver(request, property) ? property : XCB_NONE;
    host.send(request.requestor, 0, notice);
    host.flush();
    receiver.goOn(); // who keeps the data for later is at work
}

bool XClipboard::deliver(const xcb_selection_request_event_t& request, xcb_atom_t property)
{
    const auto put = [&](xcb_atom_t type, uint8_t bits, size_t count, const void* data) {
        xcb_change_property(host.connection, XCB_PROP_MODE_REPLACE, request.requestor, property,
                            type, bits, static_cast<uint32_t>(count), data);
        return true;
    };
    const bool isDrag = request.selection == host.atoms[XA_XDND_SELECTION];
    const std::shared_ptr<DragOffer> drag = isDrag ? host.dragged() : nullptr;
    if (isDrag && !drag)
        return false;
    if (request.target == host.atoms[XA_TARGETS]) {
        std::vector<xcb_atom_t> targets = host.atomsOf(isDrag ? drag->formats() : offeredFormats());
        // In front, since some programs that keep it all for later lose the first.
        targets.insert(targets.begin(),
                       {host.atoms[XA_TIMESTAMP], host.atoms[XA_TARGETS], host.atoms[XA_MULTIPLE]});
        return put(XCB_ATOM_ATOM, 32, targets.size(), targets.data());
    }
    if (request.target == host.atoms[XA_TIMESTAMP]) {
        const xcb_timestamp_t time = offerTime;
        return put(XCB_ATOM_INTEGER, 32, 1, &time);
    }
    if (request.target == host.atoms[XA_MULTIPLE]) {
        std::vector<uint32_t> pairs = host.property(request.requestor, property, XCB_ATOM_ANY);
        for (size_t i = 0; i + 1 < pairs.size(); i += 2) {
            xcb_selection_request_event_t one = request;
            one.target = pairs[i];
            if (one.target == request.target || !deliver(one, pairs[i + 1]))
                pairs[i + 1] = XCB_NONE;
        }
        return put(host.atoms[XA_ATOM_PAIR], 32, pairs.size(), pairs.data());
    }

    const std::string name = nameOf(request.target);
    auto data = isDrag ? drag->data(name) : offeredData(name);
    if (!data)
        return false;
    if (data->size() <= largestPart) {
        noteTaken(request.requestor, request.target);
        return put(request.target, 8, data->size(), data->data());
    }

    const uint32_t size = uint32_t(data->size());
    deliverInParts(request, property, std::move(*data));
    return put(host.atoms[XA_INCR], 32, 1, &size);
}

// Receivers that don't go on make room for others.
void XClipboard::deliverInParts(const xcb_selection_request_event_t& request, xcb_atom_t property,
                                std::string data)
{
    constexpr size_t mostParcels = 16;
    const xcb_window_t to = request.requestor;
    {
        std::lock_guard guard(sending);
        std::erase_if(parcels, [&](const Parcel& each) {
            return each.receiver == to && each.property == property;
        });
        if (parcels.size() == mostParcels)
            parcels.pop_front();
        parcels.push_back({to, property, request.target, std::move(data)});
    }
    if (!host.watch(to))
        forget(to);
}

void XClipboard::forget(xcb_window_t gone)
{
    std::lock_guard guard(sending);
    std::erase_if(parcels, [=](const Parcel& each) { return each.receiver == gone; });
}

// The receiver has taken what there was. An empty part is the last.
void XClipboard::sendPart(const xcb_property_notify_event_t& taken)
{
    std::lock_guard guard(sending);
    const auto parcel = std::ranges::find_if(parcels, [&](const Parcel& each) {
        return each.receiver == taken.window && each.property == taken.atom;
    });
    if (parcel == parcels.end())
        return;
    const size_t size = std::min(parcel->data.size() - parcel->sent, largestPart);
    xcb_change_property(host.connection, XCB_PROP_MODE_REPLACE, parcel->receiver, parcel->property,
                        parcel->type, 8, static_cast<uint32_t>(size),
                        parcel->data.data() + parcel->sent);
    host.flush();
    parcel->sent += size;
    if (!size) {
        noteTaken(parcel->receiver, parcel->type);
        parcels.erase(parcel);
        news.notify_all();
    }
    receiver.goOn();
}

// ---- Asking
//
// Some owners refuse whoever comes with a time before that of their own copy, and that is what the
// user's last action here has.

WindowHandle XClipboard::owner() { return host.toldHandle(host.ownerOf(host.atoms[XA_CLIPBOARD])); }

// Some old and some small programs don't say what they have. It is text, if anything. Those that
// hang would not give it.
std::vector<std::string> XClipboard::formats()
{
    constexpr size_t mostFormats = 500;
    if (!host.ownerOf(host.atoms[XA_CLIPBOARD]))
        return {};
    bool hangs = false;
    const auto targets =
        receiver.fetch(host.atoms[XA_CLIPBOARD], host.atoms[XA_TARGETS], XCB_CURRENT_TIME, &hangs);
    if (hangs)
        return {};
    if (!targets)
        return {"UTF8_STRING", "STRING"};
    std::vector<std::string> names;
    for (size_t at = 0; at + sizeof(xcb_atom_t) <= targets->size() && names.size() < mostFormats;
         at += sizeof(xcb_atom_t)) {
        xcb_atom_t atom;
        memcpy(&atom, &(*targets)[at], sizeof atom);
        names.push_back(nameOf(atom));
    }
    return names;
}

std::optional<std::string> XClipboard::data(const std::string& format)
{
    const std::vector<xcb_atom_t> target = host.atomsOf({format});
    return target.empty() ? std::nullopt
                          : receiver.fetch(host.atoms[XA_CLIPBOARD], target[0], XCB_CURRENT_TIME);
}

void XClipboard::noteTaken(xcb_window_t by, xcb_atom_t format)
{
    std::lock_guard guard(serving);
    handedOut.emplace(clientOf(by), format);
}

uint32_t XClipboard::clientOf(xcb_window_t window) const
{
    return window & ~xcb_get_setup(host.connection)->resource_id_mask;
}

// Some keepers never answer, but take the data whenever there are new ones. A large picture keeps
// them busy for a while.
void XClipboard::leave()
{
    const xcb_atom_t manager = host.atoms[XA_CLIPBOARD_MANAGER];
    const uint32_t keeper = clientOf(host.ownerOf(manager));
    bool isSilent = false;
    receiver.fetch(manager, host.atoms[XA_SAVE_TARGETS], XCB_CURRENT_TIME, &isSilent);
    if (!isSilent)
        return;
    const std::vector<xcb_atom_t> formats = host.atomsOf(offeredFormats());
    std::unique_lock guard(serving);
    const auto hasAll = [&] {
        return std::ranges::all_of(formats, [&](xcb_atom_t format) {
            return handedOut.contains({keeper, format});
        });
    };
    news.wait_for(guard, std::chrono::seconds(10),
                  [&] { return !offered || (!servants && hasAll()); });
    // When the program ends, the server forgets what it has not yet read of it. So wait for a word.
    host.ownerOf(manager);
}

void XClipboard::receivePart(const xcb_property_notify_event_t& event)
{
    if (event.window == window)
        offerTime = event.time;
    receiver.receivePart(event);
}
