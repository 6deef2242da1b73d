// The keyboard: its layout, and what the user types.
#include "platform/kernel/characters.h"
#include "platform/window/display/xreply.h"
#include "platform/window/display/xwindow.h"
#define explicit explicit_ // a field of the header's is called so
#include <xcb/xkb.h>
#undef explicit
#include <xkbcommon/xkbcommon-x11.h>

static bool hasExtension(xcb_connection_t* connection, uint8_t& itsEvents)
{
    const std::lock_guard lock(answerMutex);
    return xkb_x11_setup_xkb_extension(
        connection, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
        XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, &itsEvents, nullptr);
}

void XHost::openKeyboard()
{
    if (!hasExtension(connection, keyboardEvents))
        return;
    constexpr uint16_t events =
        XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr uint16_t parts = XCB_XKB_MAP_PART_KEY_TYPES | XCB_XKB_MAP_PART_KEY_SYMS |
                               XCB_XKB_MAP_PART_MODIFIER_MAP | XCB_XKB_MAP_PART_VIRTUAL_MODS |
                               XCB_XKB_MAP_PART_VIRTUAL_MOD_MAP;
    xcb_xkb_select_events(connection, XCB_XKB_ID_USE_CORE_KBD, events, 0, events, parts, parts,
                          nullptr);
    // A key that is held down repeats its press alone.
    const uint32_t repeats = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
    xcb_discard_reply(connection, xcb_xkb_per_client_flags(connection, XCB_XKB_ID_USE_CORE_KBD,
                                                           repeats, repeats, 0, 0, 0)
                                      .sequence);
    learnKeyboard();
}

void XHost::learnKeyboard()
{
    keymapChanged = false;
    static xkb_context* const context = xkb_context_new(XKB_CONTEXT_NO_FLAGS);
    const std::lock_guard lock(answerMutex);
    const int32_t device = xkb_x11_get_core_keyboard_device_id(connection);
    if (device < 0) // the connection has ended
        return;
    xkb_keymap* keymap =
        xkb_x11_keymap_new_from_device(context, connection, device, XKB_KEYMAP_COMPILE_NO_FLAGS);
    if (!keymap)
        return;
    if (keyboard)
        keyboard->use(keymap, xkb_state_new(keymap));
    else
        keyboard = std::make_unique<Keyboard>(keymap, xkb_state_new(keymap));
}

void XHost::handleKey(const xcb_key_press_event_t& event)
{
    lastTime = event.time;
    if ((event.response_type & 0x7F) == XCB_KEY_PRESS)
        notePress(event.event, event.time, true);
    inputMethod.follow(textCursor());
    if (!inputMethod.take(event))
        useKey(event);
}

void XHost::handleHeldKeys(const xcb_keymap_notify_event_t& event)
{
    if (keyboard)
        keyboard->keepHeld(event.keys);
}

void XHost::useKey(const xcb_key_press_event_t& event)
{
    if (keymapChanged)
        learnKeyboard();
    if (!keyboard)
        return;
    const uint32_t layout = event.state >> 13 & 3;
    xkb_state_update_mask(keyboard->state, event.state & 0xFF, 0, 0, 0, 0, layout);
    if (event.state & (XCB_BUTTON_MASK_1 | XCB_BUTTON_MASK_2 | XCB_BUTTON_MASK_3))
        keyboard->noteMouse();
    const bool down = (event.response_type & 0x7F) == XCB_KEY_PRESS;
    InputEvent input = keyboard->key(event.detail, down);
    input.time = event.time;
    input.topLevel = handleOf(event.event);
    input.position = {event.root_x, toHost(event.root_y + 1)};
    queueInput(input);
    useText(keyboard->textBehind());
}

void XHost::useText(std::string_view utf8)
{
    const std::string text = inProcessCodePage(utf8);
    for (std::string_view rest = text; !rest.empty();) {
        InputEvent input = Keyboard::typed(takeCharacter(rest));
        input.time = lastTime;
        input.topLevel = handleOf(focused);
        queueInput(input);
    }
}

// Where the user types into a text.
std::optional<XInputMethod::Place> XHost::textCursor() const
{
    CoreLock lock(coreMutex);
    Window* edited = findWindow(inputFocus.focus);
    if (!edited || inputFocus.edited != edited->handle || edited->queue->keyTarget)
        return {};
    const auto* around = static_cast<const XWindow*>(topLevelAround(*edited).host.get());
    if (!around)
        return {};
    const PelPoint origin = originOnDesktop(*edited);
    const PelRect& cursor = inputFocus.textCursor;
    return XInputMethod::Place{edited->handle, around->id,
                               static_cast<int16_t>(origin.x + cursor.left - around->where.left),
                               static_cast<int16_t>(around->where.top - origin.y - cursor.bottom)};
}
