// Dials: a knob that the user turns, with the value on it and two buttons beside it.
#pragma once
#include "platform/window/namedbits.h"
#include "platform/window/window.h"

// A dial without these shows all there is.
enum DialStyle : uint32_t {
    DLS_NOTITLE = 0x1,
    DLS_NOBUTTONS = 0x2,
    DLS_NOVALUE = 0x4,
};

// Which styles of the class can set. 0x1F8 has no effect.
constexpr uint32_t DLS_OPTIONS = namedBits<DialStyle> | 0x1F8;

constexpr uint32_t operator|(WindowStyle one, DialStyle other) { return uint32_t{one} | other; }

// The second parameter is the value; of DLN_SETFOCUS, whether the dial has the focus now.
enum DialNotification : uint16_t { DLN_SETFOCUS = 0x548, DLN_CHANGED, DLN_TRACKING };

// Of CSM_SETBITMAPNDATA. 0 leaves a picture as it is.
struct DialPictures
{
    BitmapHandle minus, minusPressed, plus, plusPressed;
};
