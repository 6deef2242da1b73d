#include "platform/graphics/fonts/glyphoutline.h"
#include <algorithm>

#include FT_OUTLINE_H

namespace graphics {

// Setting the same size again would make the face prepare it again, which takes long.
bool setSize(FT_Face face, int32_t width, int32_t height)
{
    const FT_Size_Metrics& now = face->size->metrics;
    return (now.x_ppem == width && now.y_ppem == height) ||
           !FT_Set_Pixel_Sizes(face, static_cast<FT_UInt>(width), static_cast<FT_UInt>(height));
}

FT_Pos thickeningOf(const FontRequest& request, const FaceFile& file)
{
    const bool isThickened = request.selection & FONT_BOLD && !file.isBold;
    return isThickened ? std::max(64, request.em.cy * 64 / 20) : 0;
}

FT_GlyphSlot loadOutline(const FontRequest& request, const FaceFile& file, FT_UInt index,
                         int32_t width, FT_Int32 flags)
{
    if (!file.face || !setSize(file.face, width, request.em.cy) ||
        FT_Load_Glyph(file.face, index, flags | FT_LOAD_NO_BITMAP))
        return nullptr;

    FT_GlyphSlot slot = file.face->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE)
        return slot;
    if (const FT_Pos strength = thickeningOf(request, file))
        FT_Outline_EmboldenXY(&slot->outline, strength, 0);
    if (request.selection & FONT_ITALIC && !file.isItalic) {
        const FT_Matrix slanted = {0x10000, 0x3000, 0, 0x10000};
        FT_Outline_Transform(&slot->outline, &slanted);
    }
    return slot;
}

GlyphMask render(FT_GlyphSlot slot, Rendering rendering)
{
    GlyphMask mask;
    const bool smooth = rendering == Rendering::smooth;
    if (!slot || FT_Render_Glyph(slot, smooth ? FT_RENDER_MODE_NORMAL : FT_RENDER_MODE_MONO))
        return mask;
    const FT_Bitmap& bitmap = slot->bitmap;
    mask.left = slot->bitmap_left;
    mask.top = slot->bitmap_top;
    mask.width = static_cast<int32_t>(bitmap.width);
    mask.height = static_cast<int32_t>(bitmap.rows);
    mask.coverage = std::make_unique<uint8_t[]>(size_t{bitmap.width} * bitmap.rows);
    uint8_t* pel = mask.coverage.get();
    for (unsigned y = 0; y < bitmap.rows; ++y) {
        const uint8_t* row = bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch;
        for (unsigned x = 0; x < bitmap.width; ++x)
            *pel++ = smooth ? row[x] : row[x / 8] & 0x80 >> x % 8 ? 0xFF : 0;
    }
    return mask;
}

GlyphMask hollow(const GlyphMask& solid)
{
    if (solid.width == 0)
        return {};
    GlyphMask mask;
    mask.left = solid.left - 1;
    mask.top = solid.top + 1;
    mask.width = solid.width + 2;
    mask.height = solid.height + 2;
    mask.coverage = std::make_unique<uint8_t[]>(static_cast<size_t>(mask.width * mask.height));
    auto at = [&](int32_t x, int32_t y) -> uint8_t {
        bool inside = x >= 0 && y >= 0 && x < solid.width && y < solid.height;
        return inside ? solid.coverage[static_cast<size_t>(y * solid.width + x)] : 0;
    };
    uint8_t* pel = mask.coverage.get();
    for (int32_t y = -1; y <= solid.height; ++y)
        for (int32_t x = -1; x <= solid.width; ++x) {
            uint8_t around = std::max({at(x - 1, y), at(x + 1, y), at(x, y - 1), at(x, y + 1)});
            *pel++ = static_cast<uint8_t>(std::max(around - at(x, y), 0));
        }
    return mask;
}

}
