// Spin buttons: a field that arrows lead through a range of numbers or a row of texts.
#pragma once
#include "platform/window/namedbits.h"
#include "platform/window/window.h"

enum SpinStyle : uint32_t {
    SPBS_NUMERICONLY = 0x1, // else texts
    SPBS_READONLY = 0x2,
    SPBS_JUSTRIGHT = 0x4,
    SPBS_JUSTLEFT = 0x8,
    SPBS_JUSTCENTER = 0xC,
    SPBS_MASTER = 0x10, // has arrows, which also lead its servants
    SPBS_NOBORDER = 0x20,
    SPBS_PADWITHZEROS = 0x80,
    SPBS_FASTSPIN = 0x100, // faster the longer it lasts
};

// Which styles of the class can set.
constexpr uint32_t SPBS_OPTIONS = namedBits<SpinStyle>;

constexpr uint32_t operator|(WindowStyle one, SpinStyle other) { return uint32_t{one} | other; }
constexpr uint32_t operator|(SpinStyle one, SpinStyle other) { return uint32_t{one} | +other; }

constexpr uint32_t SPIN_FIELD = 1; // id of the entry field inside

// The second parameter is the spin button.
enum SpinNotification : uint16_t {
    SPBN_UPARROW = 0x20A,
    SPBN_DOWNARROW,
    SPBN_ENDSPIN,
    SPBN_CHANGE,
    SPBN_SETFOCUS,
    SPBN_KILLFOCUS,
};

// What SPBM_QUERYVALUE does to the field, in the high half of its second parameter.
enum SpinUpdate : uint16_t { SPIN_ALWAYSUPDATE = 1, SPIN_DONOTUPDATE = 3 };
