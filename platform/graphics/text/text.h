// Text as placed glyphs.
#pragma once
#include "platform/graphics/bidi.h"
#include "platform/graphics/fonts/font.h"
#include "platform/graphics/spaces/canvas.h"
#include <optional>
#include <string_view>

namespace graphics {

struct CharacterPlace
{
    size_t position; // in the text
    int32_t left, right;
    bool isFromRight;
};

// One line of text in one font. Its own coordinates start at the left end of the baseline, whose
// row holds the feet of the letters.
struct TextLine
{
    const Font& font;
    std::string_view text;
    uint32_t bidi = BIDI_STANDARD;
    int32_t direction = DIRECTION_DEFAULT;
    uint16_t strokes = 0;           // FONT_UNDERSCORE, FONT_STRIKEOUT, beside the font's own
    size_t underscored = text.npos; // the character there
    bool isOrdered = needsOrder(text, bidi);

    TextLine in(const Font& other) const
    {
        return {other, text, bidi, direction, strokes, underscored, isOrdered};
    }
    // All cells of the characters; an empty text still has its height.
    PelRect box() const;
    // Where its letters have pels.
    PelRect ink() const;
    // Where following text would start.
    PelPoint end() const;
    // Of horizontal text, in the order of reading.
    std::vector<CharacterPlace> places() const;
};

struct TextPaint
{
    Ink ink;
    uint32_t color = 0; // for shades, where the ink simply overpaints
    bool overpaints = false;
    bool isHalftone = false;
    Ink background = {PEL_BITS, 0};
    // Disjoint, in the space's pels. None: all of the text.
    std::optional<std::span<const PelRect>> clip;
};

// Of a line as the space shows it.
std::vector<CharacterPlace> placesOf(SpaceHandle space, std::string_view text);

// The pels of a box that the transform brings to its place; an upright one is only moved.
Pels pelsOf(const PelRect& box, const Transform& place, bool isUpright);

// The turn brings the line's own coordinates into the space's; only scalable fonts are turned.
int32_t drawText(Space& space, const TextLine& line, PelPoint start, const Transform& turn,
                 const TextPaint& paint);

}
