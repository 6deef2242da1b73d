// Multi-line edit fields. The text is a row of bytes, also zeros. A line end is one of them, LF,
// and leaves the field in the format that was chosen; it may come as CR and LF.
#pragma once
#include "platform/graphics/fonts.h"
#include "platform/window/namedbits.h"
#include "platform/window/window.h"

enum MultiLineStyle : uint32_t {
    MLS_WORDWRAP = 0x1,
    MLS_BORDER = 0x2,
    MLS_VSCROLL = 0x4,
    MLS_HSCROLL = 0x8,
    MLS_READONLY = 0x10,
    MLS_IGNORETAB = 0x20, // the key leads out of the field
    MLS_CENTER = 0x40,
    MLS_RIGHT = 0x80,
};

// Which styles of the class can set.
constexpr uint32_t MLS_OPTIONS = namedBits<MultiLineStyle> & ~MLS_RIGHT;

constexpr uint32_t operator|(WindowStyle one, MultiLineStyle other)
{
    return uint32_t{one} | other;
}
constexpr uint32_t operator|(MultiLineStyle one, MultiLineStyle other)
{
    return uint32_t{one} | +other;
}

enum MultiLineNotification : uint16_t { MLN_CHANGE = 7, MLN_SETFOCUS, MLN_KILLFOCUS };

// How line ends leave the field.
enum LineEndFormat : uint32_t { LINES_CRLF, LINES_LF, LINES_OWN };

// Of MLM_SETFORMATRECT.
enum FormatRectFlag : uint32_t { FORMAT_WIDTH = 1, FORMAT_HEIGHT = 2, FORMAT_MATCHWINDOW = 4 };

// Of MLM_QUERYSEL.
enum SelectionPart : uint32_t { SELECTION_START = 1, SELECTION_END = 2, SELECTION_CURSOR = 4 };
