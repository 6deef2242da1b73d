// Turns the host's keys into what WM_CHAR carries.
#pragma once
#include "platform/window/messages/input.h"
#include <bitset>
#include <span>
#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon.h>

class Keyboard
{
public:
    // Takes over the keymap and the state.
    Keyboard(xkb_keymap* keymap, xkb_state* state);
    ~Keyboard();
    Keyboard(const Keyboard&) = delete;
    Keyboard& operator=(const Keyboard&) = delete;

    // A usual keyboard without a host, by the US layout.
    static Keyboard* makeOwn();

    // From now on, in the midst of a stroke, too. Takes them over.
    void use(xkb_keymap* newKeymap, xkb_state* newState);

    InputEvent key(uint32_t keyCode, bool down);
    // The text behind the character of the latest key, in UTF-8. Few keys write any.
    const std::string& textBehind() const { return further; }
    // The keys that are down, one bit each from key 8 on. Others were let go in another program.
    void keepHeld(std::span<const uint8_t, 31> keys);
    // A mouse button is or was down meanwhile: the key that is down isn't pressed alone.
    void noteMouse() { lastPressed = 0; }
    // A character that comes without a key.
    static InputEvent typed(char32_t character);
    uint16_t modifiers() const;

    xkb_keymap* keymap;
    xkb_state* state;

private:
    struct Character
    {
        uint32_t codePoint;
        uint16_t flags;
    };
    Character characterOf(xkb_keysym_t symbol, bool down);
    char32_t takeComposed();
    char shortcutCharacter(uint32_t keyCode) const;

    xkb_compose_state* compose = nullptr; // null on hosts without tables
    std::string further;
    std::bitset<256> held;
    uint32_t lastPressed = 0;
};
