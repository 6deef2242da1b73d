// Characters that a font file has as pictures in a few sizes, as emoji are.
#pragma once
#include "platform/graphics/fonts/font.h"

namespace graphics {

struct GlyphPicture
{
    int32_t advance = 0;
    GlyphMask mask{};
};

// In the size wanted. Empty when the file has none. Needs the fonts' lock.
GlyphPicture loadPicture(FT_Face face, FT_UInt index, PelSize em);
// As the letters beside it are turned, stretched or slanted.
GlyphMask loadChangedPicture(FT_Face face, FT_UInt index, PelSize em, const Transform& change);

}
