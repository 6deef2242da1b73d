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

// Between the middles of four pels; beyond the edge there is nothing.
static uint32_t colorAt(const GlyphMask& picture, double column, double row)
{
    const double left = std::floor(column), top = std::floor(row);
    double sums[4]{};
    for (const auto& [x, y] :
         {Vector{left, top}, {left + 1, top}, {left, top + 1}, {left + 1, top + 1}}) {
        if (x < 0 || y < 0 || x >= picture.width || y >= picture.height)
            continue;
        const double share = (1 - std::abs(column - x)) * (1 - std::abs(row - y));
        const uint32_t pel =
            picture.colors[static_cast<size_t>(y) * picture.width + static_cast<size_t>(x)];
        for (int part = 0; part < 4; ++part)
            sums[part] += share * (pel >> part * 8 & 0xFF);
    }
    uint32_t color = 0;
    for (int part = 0; part < 4; ++part)
        color |= static_cast<uint32_t>(std::lround(sums[part])) << part * 8;
    return color;
}

static GlyphMask turned(const GlyphMask& picture, const Transform& turn)
{
    Vector low{HUGE_VAL, HUGE_VAL}, high{-HUGE_VAL, -HUGE_VAL};
    for (const int32_t x : {picture.left, picture.left + picture.width})
        for (const int32_t y : {picture.top, picture.top - picture.height}) {
            const Vector corner = turn.direction({double(x), double(y)});
            low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
            high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
        }
    GlyphMask mask;
    mask.left = static_cast<int32_t>(std::floor(low.x));
    mask.top = static_cast<int32_t>(std::ceil(high.y));
    mask.width = static_cast<int32_t>(std::ceil(high.x)) - mask.left;
    mask.height = mask.top - static_cast<int32_t>(std::floor(low.y));
    mask.colors.reserve(static_cast<size_t>(mask.width) * mask.height);

    constexpr double half = 0.5; // from a pel's edge to its middle
    const Transform back = turn.inverse();
    for (int32_t y = 0; y < mask.height; ++y)
        for (int32_t x = 0; x < mask.width; ++x) {
            const Vector from = back.direction({mask.left + x + half, mask.top - y - half});
            mask.colors.push_back(
                colorAt(picture, from.x - picture.left - half, picture.top - from.y - half));
        }
    return mask;
}

GlyphMask loadChangedPicture(FT_Face face, FT_UInt index, PelSize em, const Transform& change)
{
    const double across = std::hypot(change.a, change.b), up = std::hypot(change.c, change.d);
    if (std::abs(change.area()) <= 1e-6 * across * up)
        return {}; // nothing is seen from the side
    // One that no screen has room for gets no larger.
    const double fit = std::min(1.0, largestEm / std::max(em.cx * across, em.cy * up));
    const auto size = [fit](double pels) {
        return std::max(static_cast<int32_t>(std::lround(pels * fit)), 1);
    };
    GlyphMask upright = loadPicture(face, index, {size(em.cx * across), size(em.cy * up)}).mask;
    const Transform turn = {change.a / across, change.b / across, change.c / up, change.d / up};
    return turn.isIdentity() || upright.colors.empty() ? std::move(upright) : turned(upright, turn);
}

}
