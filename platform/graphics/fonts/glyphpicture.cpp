#include "platform/graphics/fonts/glyphpicture.h"
#include "platform/graphics/pels/artwork.h"
#include <algorithm>
#include <cmath>
#include <string.h>

namespace graphics {

// The smallest that is large enough.
static bool selectSize(FT_Face face, int32_t height)
{
    FT_Int size = 0;
    while (size + 1 < face->num_fixed_sizes && face->available_sizes[size].y_ppem < height * 64)
        ++size;
    return face->num_fixed_sizes && !FT_Select_Size(face, size);
}

static Artwork artworkOf(const FT_Bitmap& bitmap)
{
    Artwork artwork{{static_cast<int32_t>(bitmap.width), static_cast<int32_t>(bitmap.rows)}};
    artwork.pels.resize(size_t{bitmap.width} * bitmap.rows);
    for (unsigned y = 0; y < bitmap.rows; ++y)
        memcpy(&artwork.pels[size_t{y} * bitmap.width],
               bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch,
               size_t{bitmap.width} * sizeof(uint32_t));
    return artwork;
}

GlyphPicture loadPicture(FT_Face face, FT_UInt index, PelSize em)
{
    if (!face || !selectSize(face, em.cy) || FT_Load_Glyph(face, index, FT_LOAD_COLOR))
        return {};
    const FT_GlyphSlot slot = face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA || !bitmap.width || !bitmap.rows)
        return {};

    const FT_Size_Metrics& size = face->size->metrics;
    const auto across = [&](double pels) {
        return static_cast<int32_t>(std::lround(pels * em.cx / size.x_ppem));
    };
    const auto up = [&](double pels) {
        return static_cast<int32_t>(std::lround(pels * em.cy / size.y_ppem));
    };
    Artwork artwork = resized(artworkOf(bitmap),
                              {std::max(across(bitmap.width), 1), std::max(up(bitmap.rows), 1)});
    GlyphPicture picture{across(static_cast<double>(slot->advance.x) / 64)};
    picture.mask.left = across(slot->bitmap_left);
    picture.mask.top = up(slot->bitmap_top);
    picture.mask.width = artwork.size.cx;
    picture.mask.height = artwork.size.cy;
    picture.mask.colors = std::move(artwork.pels);
    return picture;
}

}
