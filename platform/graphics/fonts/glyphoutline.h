// Glyphs as the font file has them, in the style that was asked for, and the pels that they cover.
// All of it needs the fonts' lock.
#pragma once
#include "platform/graphics/fonts/font.h"

namespace graphics {

inline int32_t pelsOf(FT_Pos value) { return static_cast<int32_t>((value + 32) >> 6); }

bool setSize(FT_Face face, int32_t width, int32_t height);
// How much wider all strokes become, in 64ths of a pel.
FT_Pos thickeningOf(const FontRequest& request, const FaceFile& file);
// Null when there is none. What comes without an outline is no letter.
FT_GlyphSlot loadOutline(const FontRequest& request, const FaceFile& file, FT_UInt index,
                         int32_t width, FT_Int32 flags);
// Of a very large letter it has only what lies in the view. In an empty one it has no pels, and
// only tells the place.
inline constexpr PelRect everything = {-(1 << 15), -(1 << 15), 1 << 15, 1 << 15};
GlyphMask render(FT_GlyphSlot slot, Rendering rendering, const PelRect& view = everything);
GlyphMask hollow(const GlyphMask& solid); // leaves only the line around the letter

}
