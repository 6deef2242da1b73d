// Text as placed glyphs.
#pragma once
#include "platform/graphics/canvas.h"
#include "platform/graphics/font.h"
#include <string_view>

namespace graphics {

struct TextRange // in bytes
{
    size_t first = 0, length = 0;
};

// One line of text in one font. Its own coordinates start at the left end of the baseline, whose
// row holds the feet of the letters.
struct TextLine
{
    const Font& font;
    std::string_view text;
    int32_t direction = DIRECTION_DEFAULT;
    uint16_t strokes = 0; // FONT_UNDERSCORE, FONT_STRIKEOUT, beside the font's own
    TextRange underscored{};

    // All cells of the characters; an empty text still has its height.
    PelRect box() const;
    // Where following text would start.
    PelPoint end() const;
};

struct TextPaint
{
    Ink ink;
    uint32_t color = 0; // for shades, where the ink simply overpaints
    bool overpaints = false;
    bool isHalftone = false;
    Ink background = {PEL_BITS, 0};
    const PelRect* clip = nullptr; // in the space's pels
};

// The turn brings the line's own coordinates into the space's; only scalable fonts are turned.
int32_t drawText(Space& space, const TextLine& line, PelPoint start, const Transform& turn,
                 const TextPaint& paint);

}
