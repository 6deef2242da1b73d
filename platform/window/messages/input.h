// What the user does, from the host or a test to the window that is meant.
#pragma once
#include "platform/window/messages.h"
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

// From any thread to the thread whose window is meant.
void queueInput(const InputEvent& event);
// The user closes a top-level window by the host's means.
void requestClose(WindowHandle topLevel);
// The host's screen is gone: every window is asked to close, from the top, and then the loops end.
void loseScreen();
// Finds the window for an event that has come to the calling thread, and the messages for it.
void resolveInput(const InputEvent& event);

// What a drag is over: the deepest window that shows there, if it takes input; 0 = none of ours.
// The host may know the top-level window.
WindowHandle targetAt(WindowHandle topLevel, PelPoint onDesktop);
// It is enabled, and no dialog keeps the user from it.
bool takesInput(WindowHandle window);

// A pressed mouse button, until the next press.
struct Press
{
    WindowHandle window = 0;
    int32_t button = 0;
    uint32_t time = 0;
    PelPoint position{};
    bool held = false;
    bool dragged = false;
};
// For who holds the pointer since then, when no release will come: it lets go, and has no click.
void endPress(WindowHandle holder);
