// Static controls: text, pictures, frames and group boxes. They let the mouse through.
#pragma once
#include "platform/window/namedbits.h"
#include "platform/window/window.h"

// The low four bits of the style word. The text kinds also take DrawTextFlag bits.
enum StaticStyle : uint32_t {
    SS_IMAGE, // of whatever kind the handle is
    SS_TEXT,
    SS_GROUPBOX,
    SS_ICON,
    SS_BITMAP,
    SS_BACKGROUND = 7, // a rectangle in the background colour
    SS_FOREGROUNDFRAME,
    SS_HALFTONEFRAME,
    SS_BACKGROUNDFRAME,
    SS_KIND = 0xF,
    SS_FILLED = 0x8000, // a text has a background of its own
};

// Which styles of the class can set. 0x7F80 are DrawTextFlag bits.
constexpr uint32_t SS_OPTIONS = (namedBits<StaticStyle> & ~SS_KIND) | 0x7F80;

constexpr uint32_t operator|(WindowStyle one, StaticStyle other) { return uint32_t{one} | other; }
constexpr uint32_t operator|(StaticStyle one, DrawTextFlag other) { return uint32_t{one} | other; }
