// Scroll bars. The owner hears what the user wants with WM_VSCROLL or WM_HSCROLL and answers by
// moving the box; only while it is dragged the box follows the pointer by itself.
#pragma once
#include "platform/window/namedbits.h"
#include "platform/window/window.h"

enum ScrollBarStyle : uint32_t {
    SBS_HORZ,
    SBS_VERT,
    SBS_THUMBSIZE = 2,
    SBS_AUTOSIZE = 0x2000, // made without thickness, it takes the system's
};

// Which styles of the class can set. 0x4 has no effect.
constexpr uint32_t SBS_OPTIONS = namedBits<ScrollBarStyle> | 0x4;

constexpr uint32_t operator|(WindowStyle one, ScrollBarStyle other)
{
    return uint32_t{one} | other;
}

// Control data.
struct ScrollBarData
{
    uint16_t size = sizeof(ScrollBarData);
    uint16_t highlight = 0;
    uint16_t first = 0, last = 0; // where the box can stand
    uint16_t position = 0;
    uint16_t visible = 0, total = 0; // their ratio is the box's share of the bar; 0: a usual box
};
static_assert(sizeof(ScrollBarData) == 14);
