// A program of another kind on the same X server. It does what a test tells it, in that order.
#pragma once
#include <array>
#include <chrono>
#include <stdlib.h>
#include <string.h>
#include <string>
#include <thread>
#include <xcb/xcb.h>

// Everything runs in the calling thread, and next(), giveOnly(), fetch() and hear() block until
// their event comes. Since next() drops whatever else it meets on the way, a test has to wait for
// events in the order in which they arrive. Requests that need no reply are flushed by hand, or
// they would stay in the buffer while the test waits for their effect.
class XPeer
{
public:
    explicit XPeer(xcb_rectangle_t place = {0, 0, 1, 1})
    {
        // A window for input has neither depth nor border, so both must be 0. It is not mapped,
        // yet it can own selections and receive messages. The request leaves with the next flush
        // or awaited reply.
        xcb_create_window(connection, 0, window, root(), place.x, place.y, place.width,
                          place.height, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, 0,
                          nullptr);
    }
    // With the connection the server also drops the window and its selections. A copy would
    // disconnect a second time, hence none is allowed.
    ~XPeer() { xcb_disconnect(connection); }
    XPeer(const XPeer&) = delete;

    xcb_window_t root() const
    {
        return xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    }
    xcb_atom_t atom(const std::string& name) const
    {
        // The 0 asks the server to create the atom if it does not exist, so a name may be used
        // here before the other program knows it. The reply belongs to the caller and is freed.
        xcb_intern_atom_reply_t* reply = xcb_intern_atom_reply(
            connection,
            xcb_intern_atom(connection, 0, static_cast<uint16_t>(name.size()), name.data()),
            nullptr);
        const xcb_atom_t atom = reply->atom;
        free(reply);
        return atom;
    }
    template <class Event>
    Event next(uint8_t type) const
    {
        for (;;) {
            xcb_generic_event_t* event = xcb_wait_for_event(connection);
            // The top bit marks events that a client sent rather than the server. Without it 0x9F,
            // a sent selection notification, becomes 0x1F, which is XCB_SELECTION_NOTIFY.
            const bool isWanted = (event->response_type & 0x7F) == type;
            const Event copy = *reinterpret_cast<const Event*>(event);
            free(event);
            if (isWanted)
                return copy;
        }
    }

    // ---- Selections

    void own(const char* selection) const
    {
        xcb_set_selection_owner(connection, window, atom(selection), XCB_CURRENT_TIME);
        xcb_flush(connection);
    }
    // To who asks for anything else it says nothing but no. Making the data takes its time.
    void giveOnly(const std::string& format, const std::string& data,
                  std::chrono::milliseconds work = {}) const
    {
        // Requests are refused one after another until one asks for the format, which ends the
        // call. A program that first asks for the list of formats thus gets a refusal and has to
        // ask again. Requests after the one served wait for another call. The selection must
        // already be owned, see own().
        for (bool isGiven = false; !isGiven;) {
            auto request = next<xcb_selection_request_event_t>(XCB_SELECTION_REQUEST);
            isGiven = request.target == atom(format);
            if (isGiven)
                std::this_thread::sleep_for(work);
            // The data has to be in the property before answer() tells the requestor to read it.
            // The 8 makes the length count bytes.
            if (isGiven)
                xcb_change_property(connection, XCB_PROP_MODE_REPLACE, request.requestor,
                                    request.property, request.target, 8,
                                    static_cast<uint32_t>(data.size()), data.data());
            else
                request.property = XCB_NONE;
            // A notification whose property is XCB_NONE is how the protocol says that the
            // conversion failed.
            answer(request);
        }
    }
    void answer(const xcb_selection_request_event_t& request) const
    {
        const xcb_selection_notify_event_t done{.response_type = XCB_SELECTION_NOTIFY,
                                                .requestor = request.requestor,
                                                .selection = request.selection,
                                                .target = request.target,
                                                .property = request.property};
        // With an empty event mask the event goes to the client that created the window, whatever
        // events it has selected.
        xcb_send_event(connection, 0, request.requestor, 0, reinterpret_cast<const char*>(&done));
        xcb_flush(connection);
    }
    std::string fetch(const char* selection, const char* format) const
    {
        // The owner writes the data into the property FETCHED of this window and then notifies it,
        // so reading must wait for that event.
        xcb_convert_selection(connection, window, atom(selection), atom(format), atom("FETCHED"),
                              XCB_CURRENT_TIME);
        xcb_flush(connection);
        next<xcb_selection_notify_event_t>(XCB_SELECTION_NOTIFY);
        // The 1 deletes the property once it is read to its end, so the next fetch() cannot find
        // old data. The length counts units of four bytes, which allows 4000 bytes. After a
        // refusal the property does not exist and the result is empty.
        xcb_get_property_reply_t* fetched = xcb_get_property_reply(
            connection, xcb_get_property(connection, 1, window, atom("FETCHED"), 0, 0, 1000),
            nullptr);
        const std::string bytes(static_cast<const char*>(xcb_get_property_value(fetched)),
                                xcb_get_property_value_length(fetched));
        free(fetched);
        return bytes;
    }

    // ---- Messages

    using Words = std::array<uint32_t, 5>;
    void tell(xcb_window_t other, const char* message, const Words& words) const
    {
        send(other, 0, other, message, words);
    }
    // The event goes to the root window, to those who listen there for redirected requests, which
    // is the window manager. The window that is meant stands in the event itself.
    void tellManager(xcb_window_t about, const char* message, const Words& words) const
    {
        send(root(), XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT, about, message, words);
    }
    Words hear(const char* message) const
    {
        for (;;) {
            const auto event = next<xcb_client_message_event_t>(XCB_CLIENT_MESSAGE);
            Words words;
            memcpy(words.data(), event.data.data32, sizeof words);
            // Messages of other types are dropped, like other events in next().
            if (event.type == atom(message))
                return words;
        }
    }

    // Without a name the display comes from the DISPLAY variable. This has to stay above window,
    // as members are initialized in the order of their declaration and the id comes from the
    // connection.
    xcb_connection_t* const connection = xcb_connect(nullptr, nullptr);
    const xcb_window_t window = xcb_generate_id(connection);

private:
    void send(xcb_window_t to, uint32_t listeners, xcb_window_t about, const char* message,
              const Words& words) const
    {
        // Format 32 makes the data five words of 32 bits, which the server can swap for a client
        // of other byte order.
        xcb_client_message_event_t event{.response_type = XCB_CLIENT_MESSAGE,
                                         .format = 32,
                                         .window = about,
                                         .type = atom(message)};
        memcpy(event.data.data32, words.data(), sizeof words);
        xcb_send_event(connection, 0, to, listeners, reinterpret_cast<const char*>(&event));
        xcb_flush(connection);
    }
};
