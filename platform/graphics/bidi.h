// Text with letters that run from right to left: Hebrew, Arabic and others. It is kept in the order
// in which it is read and put into the order of the screen as it is drawn. Accents that stand
// behind their letters become one with them on the way.
#pragma once
#include "platform/graphics/graphics.h"
#include <string.h>
#include <string_view>
#include <vector>

// How a window or a space shows such text.
enum BidiAttribute : uint32_t {
    BIDI_ORIENTATION = 0x17, // of a line; but for these two the first letter decides
    BIDI_FROM_RIGHT = 0x01,
    BIDI_FROM_LEFT = 0x10,
    BIDI_SYMMETRIC_SWAPPING = 0x100, // brackets open where they are read first
    BIDI_WORD_BREAK = 0x200,
    BIDI_NUMERALS = 0x3000, // none: digits as they are written
    BIDI_EUROPEAN_NUMERALS = 0x1000,
    BIDI_ARABIC_NUMERALS = 0x2000,
    BIDI_TEXT_SHAPE = 0x30000,
    BIDI_JOINED = 0x10000,
    BIDI_UNJOINED = 0x20000,
    BIDI_MIRRORED = 0x100000, // the window's children, the first one on the right
    BIDI_AS_READ = 0x1000000, // else the text is in the order of the screen already
    BIDI_STANDARD = BIDI_AS_READ | BIDI_SYMMETRIC_SWAPPING, // what windows and spaces begin with
};

LAYER_CALLS_BEGIN
uint32_t querySpaceBidi(SpaceHandle space);
bool setSpaceBidi(SpaceHandle space, uint32_t attributes);
// For all rows of a line that is too long for one: they have its direction, whatever letter they
// begin with.
uint32_t bidiOfRows(const char* line, uint32_t attributes);
// Whether the text has letters so high that its rows need more room than plain ones.
bool needsHighRows(std::string_view text);
LAYER_CALLS_END

namespace graphics {

struct DrawnCharacter
{
    char32_t character; // 0: takes no room; some with AS_EMOJI
    uint32_t position;  // in the text, in characters or bytes
    bool isFromRight;
    bool isOnLetter = false; // an accent or vowel sign: on the letter before it
    uint32_t word = 0;       // those with the same number are drawn as a whole, if a font can
};

// What the services offer for this, as "orderCharacters". The result has the length of the text.
using OrderCharacters = void(const char32_t* text, uint32_t length, uint32_t attributes,
                             DrawnCharacter* drawn);

inline bool isFromRight(char32_t character)
{
    return character >= 0x590 &&
           (character < 0x900 || (character >= 0xFB1D && character < 0xFE00) ||
            (character >= 0xFE70 && character < 0xFF00) ||
            (character >= 0x10800 && character < 0x11000) ||
            (character >= 0x1E800 && character < 0x1F000));
}
// Whether there are letters from right to left or such that join, or marks for the letter before
// them.
bool hasLettersBeyondAscii(std::string_view text);
inline bool hasLettersToArrange(std::string_view text)
{
    uint64_t all = 0, bytes;
    size_t at = 0;
    for (; at + sizeof bytes <= text.size(); at += sizeof bytes) {
        memcpy(&bytes, &text[at], sizeof bytes);
        all |= bytes;
    }
    for (; at < text.size(); ++at)
        all |= static_cast<unsigned char>(text[at]);
    return all & 0x8080808080808080 && hasLettersBeyondAscii(text);
}
// Whether the text may look other than its characters one after the other.
inline bool needsOrder(std::string_view text, uint32_t attributes)
{
    const bool isChanged =
        attributes & BIDI_NUMERALS || (attributes & BIDI_ORIENTATION) == BIDI_FROM_RIGHT;
    return (attributes & BIDI_AS_READ && isChanged) || hasLettersToArrange(text);
}
// Whether the line as a whole is read from the right.
bool beginsAtRight(std::string_view line);

// From left to right, with positions in bytes. Text that runs in another direction, as
// CharDirection has it, keeps the order of reading.
std::vector<DrawnCharacter> inDrawnOrder(std::string_view text, uint32_t attributes,
                                         int32_t direction);

}
