// Entry fields: one line of text for the user to change. Positions and limits count bytes.
#pragma once
#include "platform/window/namedbits.h"
#include "platform/window/window.h"
#include <string>

enum EntryStyle : uint32_t {
    ES_LEFT,
    ES_CENTER,
    ES_RIGHT,
    ES_AUTOSCROLL = 0x4, // sideways, so that the cursor stays in sight
    ES_MARGIN = 0x8,     // a frame around the text
    ES_READONLY = 0x20,
    ES_COMMAND = 0x40,
    ES_UNREADABLE = 0x80,
    ES_NUMBERS = 0x100, // only a whole number can be typed or pasted
    ES_SBCS = 0x1000,   // characters of one byte, in a classic code page
    ES_DBCS = 0x2000,   // of two
    ES_MIXED = 0x3000,
};

// Which styles of the class can set. 0x210 has no effect.
constexpr uint32_t ES_OPTIONS = (namedBits<EntryStyle> & ~ES_NUMBERS) | 0x210;

constexpr uint32_t operator|(WindowStyle one, EntryStyle other) { return uint32_t{one} | other; }

enum EntryNotification : uint16_t {
    EN_SETFOCUS = 1,
    EN_KILLFOCUS,
    EN_CHANGE = 4,
    EN_INSERTMODETOGGLE = 0x40,
};

// Control data.
struct EntryData
{
    uint16_t size = sizeof(EntryData);
    uint16_t limit = 255;
    uint16_t selectionStart = 0, selectionEnd = 0;
    uint32_t reserved = 0;
};
static_assert(sizeof(EntryData) == 12);

// As much of a text as the field's limit lets in.
std::string textWithinLimit(WindowHandle field, const std::string& text);
// The user has chosen the text of a field with the focus: what he types next takes its place. A
// long one shows its beginning.
void offerReplacement(WindowHandle field);
