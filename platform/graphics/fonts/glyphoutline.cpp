#include "platform/graphics/fonts/glyphoutline.h"
#include "platform/graphics/rectangles.h"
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

// In either rendering. Crisp letters that are flattened are still seen as a line.
static PelRect placeOf(const FT_Outline& outline)
{
    if (outline.n_points == 0)
        return {};
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    const auto down = [](FT_Pos value) { return static_cast<int32_t>(value >> 6); };
    const int32_t left = down(box.xMin), bottom = down(box.yMin);
    return {left, bottom, std::max(down(box.xMax + 63), left + 1),
            std::max(down(box.yMax + 63), bottom + 1)};
}

static GlyphMask maskOf(const FT_Bitmap& bitmap, int32_t left, int32_t top)
{
    GlyphMask mask = {left, top, static_cast<int32_t>(bitmap.width),
                      static_cast<int32_t>(bitmap.rows),
                      std::make_unique<uint8_t[]>(size_t{bitmap.width} * bitmap.rows)};
    uint8_t* pel = mask.coverage.get();
    for (unsigned y = 0; y < bitmap.rows; ++y) {
        const uint8_t* row = bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch;
        for (unsigned x = 0; x < bitmap.width; ++x)
            *pel++ = bitmap.pixel_mode == FT_PIXEL_MODE_GRAY ? row[x]
                     : row[x / 8] & 0x80 >> x % 8            ? 0xFF
                                                             : 0;
    }
    return mask;
}

GlyphMask render(FT_GlyphSlot slot, Rendering rendering, const PelRect& view)
{
    const bool isSmooth = rendering == Rendering::smooth;
    if (!slot)
        return {};
    const PelRect place = placeOf(slot->outline);
    if (isEmpty(view))
        return {place.left, place.top, widthOf(place), heightOf(place)};
    constexpr int64_t many = 1 << 20;
    if (int64_t{widthOf(place)} * heightOf(place) <= many)
        return FT_Render_Glyph(slot, isSmooth ? FT_RENDER_MODE_NORMAL : FT_RENDER_MODE_MONO)
                   ? GlyphMask()
                   : maskOf(slot->bitmap, slot->bitmap_left, slot->bitmap_top);

    const PelRect part = intersect(place, view);
    if (isEmpty(part))
        return {};
    const auto width = static_cast<unsigned>(widthOf(part)),
               height = static_cast<unsigned>(heightOf(part));
    std::vector<uint8_t> pels(size_t{width} * height);
    const auto mode = isSmooth ? FT_PIXEL_MODE_GRAY : FT_PIXEL_MODE_MONO;
    const FT_Bitmap bitmap = {.rows = height,
                              .width = width,
                              .pitch = widthOf(part),
                              .buffer = pels.data(),
                              .num_grays = 256,
                              .pixel_mode = static_cast<uint8_t>(mode)};
    FT_Outline_Translate(&slot->outline, -64 * FT_Pos{part.left}, -64 * FT_Pos{part.bottom});
    return FT_Outline_Get_Bitmap(slot->library, &slot->outline, &bitmap)
               ? GlyphMask()
               : maskOf(bitmap, part.left, part.top);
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
    if (!solid.coverage)
        return mask;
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
