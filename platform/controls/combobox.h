// Combo boxes: an entry field with a list to choose its text from, always in sight or dropping
// down. All messages of entry fields and lists may be sent to the combo box.
#pragma once
#include "platform/window/window.h"

// Taken when the combo box is made. Some EntryStyle bits count, too: ES_READONLY, ES_UNREADABLE,
// ES_SBCS, ES_DBCS.
enum ComboStyle : uint32_t {
    CBS_SIMPLE = 0x1,
    CBS_DROPDOWN = 0x2,
    CBS_DROPDOWNLIST = 0x4, // only what is in the list
    CBS_COMPATIBLE = 0x8,
};

constexpr uint32_t operator|(WindowStyle one, ComboStyle other) { return uint32_t{one} | other; }

// To itself: its field has got the focus or lost it, which the combo box itself never keeps.
constexpr uint32_t CBM_FOCUSMOVED = 0x173;

enum ComboPart : uint16_t { CBID_LIST = 0x29A, CBID_EDIT };

enum ComboNotification : uint16_t {
    CBN_EFCHANGE = 1,
    CBN_LBSELECT = 4,
    CBN_SHOWLIST = 6,
    CBN_ENTER,
};
