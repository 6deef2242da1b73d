// Which characters of a text a font draws as a whole.
#pragma once
#include <stdint.h>
#include <string_view>
#include <vector>

namespace graphics {

// Whether a character may be drawn as a whole with those beside it.
bool joinsOthers(char32_t character);

// A number for each character: those with the same are drawn as a whole, those with 0 alone.
// Without words each syllable is drawn by itself, but for those of Arabic.
std::vector<uint32_t> wordsOf(std::u32string_view text, bool joinsArabic, bool hasWords);

}
