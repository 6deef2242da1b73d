// Letters that a font draws as a whole, since they take their form and place from each other, and
// pictures that stand for several characters, as flags do. All of it needs the fonts' lock.
#pragma once
#include "platform/graphics/fonts/font.h"
#include "platform/graphics/fonts/shaping.h"

namespace graphics {

// Parts stand where the font wants them, also between pels. Only the word begins and ends at a
// whole one.
struct Word
{
    struct Part
    {
        FT_UInt index; // in the file
        double x, y;   // in pels
    };
    struct Place
    {
        int32_t left, right;
    };

    FaceFile file;
    std::vector<Part> parts;
    std::vector<Place> places; // of the characters
};

// Null where no font has all of it.
std::unique_ptr<const Glyph> makeWord(const FontRequest& request, std::u32string_view letters,
                                      ShapeWord* shape);

// What lies in the view, which counts from the word's origin, as the mask does. In an empty one the
// mask has no pels: it only tells the word's place.
GlyphMask drawWord(const FontRequest& request, const Glyph& glyph, Rendering rendering,
                   const Transform* change, const PelRect& view);

}
