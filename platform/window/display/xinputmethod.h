// The desktop's input method, which makes texts of several keys, as in Japanese, Chinese and
// Korean. While the user edits a text, it gets the keys first and gives back those that it has no
// use for. What it is making shows at the text cursor. All of this happens on the hidden thread.
#pragma once
#include "platform/window/records.h"
#include <optional>
#include <xcb/xcb.h>

class XHost;
struct _xcb_xim_t;

class XInputMethod
{
public:
    struct Place // of a text cursor
    {
        WindowHandle edited;
        xcb_window_t window;
        int16_t x, y; // in it, from the top
        bool operator==(const Place&) const = default;
    };

    explicit XInputMethod(XHost& host) : host(host) {}

    // Nothing: the user edits no text. The first text makes it look for an input method, and later
    // ones are found as they come; nobody waits for them.
    void follow(const std::optional<Place>& now);
    // False: the key is the window's.
    bool take(const xcb_key_press_event_t& key);
    // True for events that are between the two.
    bool hear(xcb_generic_event_t& event);

private:
    void open();
    void makeContext();
    void tellPlace();

    XHost& host;
    std::optional<Place> place;
    _xcb_xim_t* method = nullptr;
    uint16_t context = 0; // 0: there is no input method
    uint32_t wanted = 0;  // XCB_EVENT_MASK_ bits of the keys
};
