// Accents and vowel signs that have no letter in common with theirs.
#pragma once
#include "platform/graphics/fonts/font.h"
#include <vector>

namespace graphics {

struct PlacedGlyph
{
    const Glyph* glyph;
    PelPoint at; // of its origin
};

// Puts signs on their letter, since fonts leave their places open. Those above it stand one over the
// other, as high as the line allows.
std::vector<PlacedGlyph> placeSigns(const Font& font, const PlacedGlyph& letter,
                                    const std::vector<const Glyph*>& signs);

}
