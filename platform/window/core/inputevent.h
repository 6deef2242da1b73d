// What the user does, on its way from the host or a test to the window that is meant.
#pragma once
#include "platform/window/records.h"

struct InputEvent
{
    enum Kind : uint8_t {
        moved,
        button,
        wheel,
        key,
        entered, // the host made the top-level window active, or another program: 0
        placed,  // the host moved or sized the top-level window
        closed,  // the user wants the host to close it
        pinged,  // the host asks whether its thread still works
    };

    Kind kind;
    uint32_t time = 0;
    PelPoint position{};        // of the pointer, on the desktop
    WindowHandle topLevel = 0;  // the host knows it; 0: whichever shows there
    uint16_t modifiers = 0;     // KEY_SHIFT, KEY_CTRL, KEY_ALT
    bool down = false;          // button, key
    int32_t number = 0;         // button 1 to 3; wheel: lines up, or left when sideways
    bool sideways = false;      // wheel
    MessageWord p1 = 0, p2 = 0; // key: as WM_CHAR carries them
};

// A pressed mouse button, until the next press.
struct Press
{
    WindowHandle window = 0;
    int32_t button = 0;
    uint32_t time = 0;
    PelPoint position{};
    bool held = false;
    bool dragged = false;
    bool selects = false;  // and so begins no drag
    bool joined = false;   // by another button, and so no click
    bool carries = false;  // a drag holds the pointer, and the wheel is for what lies under it
    bool scrolled = false; // by the wheel, since a drag has looked what lies under the pointer
};
