// How fonts join the letters of a word. A module does it, which is loaded with the first such word.
#pragma once
#include "platform/graphics/fonts/faces.h"
#include "platform/graphics/pelrecords.h"
#include <vector>

namespace graphics {

struct ShapedGlyph
{
    FT_UInt index;        // in the font file
    uint32_t character;   // the first one that it stands for
    FT_Pos advance, x, y; // in 64ths of a pel
};

// What the module offers, as "shapeWord": the glyphs of a word from left to right. Needs the fonts'
// lock. The language is the user's, as "ur_PK.UTF-8": some fonts have other letters for it.
using ShapeWord = void(FT_Face face, PelSize em, std::u32string_view word, const char* language,
                       std::vector<ShapedGlyph>& shaped);
ShapeWord* shapingServices(); // null where the module is missing

}
