#include "platform/graphics/text/signs.h"
#include "platform/graphics/rectangles.h"
#include <algorithm>

namespace graphics {

std::vector<PlacedGlyph> placeSigns(const Font& font, const PlacedGlyph& letter,
                                    const std::vector<const Glyph*>& signs)
{
    constexpr char32_t holam = 0x5B9; // stands at the left
    const PelRect body = moved(font.inkOf(*letter.glyph), letter.at);
    std::vector<PlacedGlyph> placed;
    std::vector<size_t> above;
    const int32_t gap = std::max(font.height() / 20, 1);
    int32_t top = body.top;
    for (const Glyph* sign : signs) {
        const PelRect ink = font.inkOf(*sign);
        const int32_t room = body.right - body.left - (ink.right - ink.left);
        PelPoint at = {body.left - ink.left + (sign->character == holam ? 0 : room / 2), 0};
        const bool isSmallLetter = sign->character >= 0x363 && sign->character < 0x370;
        if (ink.bottom > body.top / 2 || isSmallLetter) {
            at.y = std::max(top + gap - ink.bottom, 0);
            top = ink.top + at.y;
            above.push_back(placed.size());
        }
        placed.push_back({sign, at});
    }
    const int32_t tooHigh = std::max(top - font.ascent(), 0);
    for (const size_t i : above)
        placed[i].at.y -= tooHigh;
    return placed;
}

}
