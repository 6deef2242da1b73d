// Letters in every language.
#pragma once
#include "platform/kernel/characters.h"

namespace graphics {

bool isLetter(char32_t character);
bool hasCase(char32_t character); // is a small or a capital letter
char32_t lowerCase(char32_t character);
std::string lowerCase(std::string_view text);

// An accent or the like that stands behind its letter, as in names of files from some systems, a
// dot of a Hebrew letter, or the later strokes of a Korean syllable.
inline bool isMark(char32_t character)
{
    return (character >= 0x300 && character < 0x370) || (character >= 0x5B9 && character < 0x5C3) ||
           (character >= 0x1161 && character < 0x11C3) || character == 0x3099 ||
           character == 0x309A;
}
// What only tells how its neighbours are to look or where a word may part, as soft hyphens in books
// do: joiners, variants, directions, flags, and the skins of emoji, which are drawn in their usual
// ones.
inline bool isUnseen(char32_t character)
{
    return character == 0xAD || character == 0x34F || character == 0x61C || character == 0xFEFF ||
           (character >= 0x200B && character < 0x2010) ||
           (character >= 0x202A && character < 0x202F) ||
           (character >= 0x2060 && character < 0x2070) ||
           (character >= 0xFE00 && character < 0xFE10) ||
           (character >= 0x1F3FB && character < 0x1F400) ||
           (character >= 0xE0000 && character < 0xE1000);
}
// Behind a sign that is a letter else, such as a heart, the mark asks for the one in colours.
// Drawn, the two are one character with this bit.
constexpr char32_t EMOJI_MARK = 0xFE0F, AS_EMOJI = 0x200000;
bool isSign(char32_t character); // any that belongs to the letter before it, as vowel signs do
char32_t withMark(char32_t letter, char32_t mark); // as one letter; 0: there is none
char32_t plainDigit(char32_t character);           // 0 to 9 for a digit of any script; others stay
// Whether a row may end between two characters without a blank there, as in Japanese and Chinese.
// What closes a sentence or a bracket stays with the one before.
bool mayPart(char32_t before, char32_t behind);
// As users search: in small letters, whose accents may be missing.
bool beginsWith(std::string_view text, std::string_view typed);

}
