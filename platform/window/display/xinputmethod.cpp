#include "platform/window/display/xinputmethod.h"
#include "platform/window/display/xhost.h"
#include "platform/window/display/xreply.h"
#include <utility>
#include <xcb-imdkit/encoding.h>
#include <xcb-imdkit/imclient.h>

void XInputMethod::follow(const std::optional<Place>& now)
{
    if (now == place)
        return;
    const bool isSame = now && place && now->edited == place->edited;
    if (context && place && !isSame)
        xcb_xim_unset_ic_focus(method, context);
    place = now;
    if (!method)
        open();
    if (context && place)
        tellPlace();
    if (context && place && !isSame)
        xcb_xim_set_ic_focus(method, context);
    xcb_flush(host.connection);
}

static XInputMethod& self(void* data) { return *static_cast<XInputMethod*>(data); }

void XInputMethod::open()
{
    xcb_compound_text_init();
    method = xcb_xim_create(host.connection, host.rootNumber, nullptr);
    xcb_xim_set_use_compound_text(method, true);
    xcb_xim_set_use_utf8_string(method, true);

    xcb_xim_im_callback calls{};
    calls.set_event_mask = [](xcb_xim_t*, xcb_xic_t, uint32_t events, uint32_t, void* data) {
        self(data).wanted = events;
    };
    calls.forward_event = [](xcb_xim_t*, xcb_xic_t, xcb_key_press_event_t* key, void* data) {
        self(data).host.useKey(*key);
    };
    calls.commit_string = [](xcb_xim_t* method, xcb_xic_t, uint32_t, char* text, uint32_t length,
                             uint32_t*, size_t, void* data) {
        if (xcb_xim_get_encoding(method) == XCB_XIM_UTF8_STRING)
            return self(data).host.useText({text, length});
        size_t size = 0;
        if (const auto inUtf8 = reply(xcb_compound_text_to_utf8(text, length, &size)))
            self(data).host.useText({inUtf8.get(), size});
    };
    calls.disconnected = [](xcb_xim_t*, void* data) { self(data).context = 0; };
    xcb_xim_set_im_callback(method, &calls, this);
    const std::lock_guard lock(answerMutex); // it asks who is there
    xcb_xim_open(
        method, [](xcb_xim_t*, void* data) { self(data).makeContext(); }, true, this);
}

// One for all windows, so that the script that the user chose holds for all.
void XInputMethod::makeContext()
{
    uint32_t style = XCB_IM_PreeditPosition | XCB_IM_StatusNothing;
    xcb_window_t window = host.speaker();
    const auto made = [](xcb_xim_t*, xcb_xic_t context, void* data) {
        XInputMethod& method = self(data);
        method.context = context;
        method.follow(std::exchange(method.place, std::nullopt));
    };
    xcb_xim_create_ic(method, made, this, XCB_XIM_XNInputStyle, &style, XCB_XIM_XNClientWindow,
                      &window, nullptr);
}

void XInputMethod::tellPlace()
{
    xcb_point_t spot{place->x, place->y};
    const xcb_xim_nested_list where =
        xcb_xim_create_nested_list(method, XCB_XIM_XNSpotLocation, &spot, nullptr);
    const auto data = reply(where.data);
    xcb_xim_set_ic_values(method, context, nullptr, nullptr, XCB_XIM_XNFocusWindow, &place->window,
                          XCB_XIM_XNPreeditAttributes, &where, nullptr);
}

bool XInputMethod::take(const xcb_key_press_event_t& key)
{
    const bool isPress = (key.response_type & 0x7F) == XCB_KEY_PRESS;
    const uint32_t event = isPress ? XCB_EVENT_MASK_KEY_PRESS : XCB_EVENT_MASK_KEY_RELEASE;
    if (!context || !place || !(wanted & event))
        return false;
    xcb_key_press_event_t copy = key;
    const bool isSent = xcb_xim_forward_event(method, context, &copy);
    xcb_flush(host.connection);
    return isSent;
}

bool XInputMethod::hear(xcb_generic_event_t& event)
{
    return method && xcb_xim_filter_event(method, &event);
}
