// Buttons: push buttons, check boxes, radio buttons, three-state boxes and those that their owner
// paints. A push button posts a command, the others report to the owner with WM_CONTROL.
#pragma once
#include "platform/window/namedbits.h"
#include "platform/window/window.h"

enum ButtonStyle : uint32_t {
    // The low four bits.
    BS_PUSHBUTTON,
    BS_CHECKBOX,
    BS_AUTOCHECKBOX,
    BS_RADIOBUTTON,
    BS_AUTORADIOBUTTON,
    BS_3STATE,
    BS_AUTO3STATE,
    BS_USERBUTTON,
    BS_KIND = 0xF,

    // What a push button shows instead of its text: the picture of its control data.
    BS_BITMAP = 0x0040,
    BS_ICON = 0x0080,
    // What it posts instead of WM_COMMAND.
    BS_HELP = 0x0100,
    BS_SYSCOMMAND = 0x0200,

    BS_DEFAULT = 0x0400,
    BS_NOPOINTERFOCUS = 0x0800,
    BS_NOBORDER = 0x1000,
    BS_NOCURSORSELECT = 0x2000, // a radio button is not chosen by the arrow keys alone
};

// Which styles of the class can set.
constexpr uint32_t BS_OPTIONS = namedBits<ButtonStyle> & ~BS_KIND;

constexpr uint32_t operator|(WindowStyle one, ButtonStyle other) { return uint32_t{one} | other; }

constexpr bool isRadio(uint32_t kind)
{
    return kind == BS_RADIOBUTTON || kind == BS_AUTORADIOBUTTON;
}

// How large the box or circle beside large letters is; beside small ones it has its usual size.
constexpr int32_t markFor(int32_t lineHeight) { return lineHeight * 2 / 3; }

enum ButtonNotification : uint16_t {
    BN_CLICKED = 1,
    BN_DBLCLICKED,
    BN_PAINT, // UserButton; non-zero: the owner painted
};

enum CheckState : uint16_t { CHECK_OFF, CHECK_ON, CHECK_INDETERMINATE };

// Control data.
struct __attribute__((packed)) ButtonData
{
    uint16_t size = sizeof(ButtonData);
    uint16_t checkState = CHECK_OFF;
    uint16_t isHighlighted = false;
    uint32_t picture = 0; // bitmap or icon
};
static_assert(sizeof(ButtonData) == 10);

enum UserButtonState : uint32_t {
    UBS_HIGHLIGHTED = 0x100,
    UBS_DISABLED = 0x200,
    UBS_DEFAULT = 0x400
};

struct UserButton
{
    WindowHandle window;
    SpaceHandle space;
    uint32_t state, oldState; // UserButtonState bits
    bool isHot;               // under the pointer
};
