#include "platform/graphics/fonts/word.h"
#include "platform/graphics/bidi.h"
#include "platform/graphics/clusters.h"
#include "platform/graphics/fonts/glyphoutline.h"
#include "platform/graphics/fonts/glyphpicture.h"
#include "platform/graphics/fonts/scripts.h"
#include "platform/graphics/letters.h"
#include "platform/graphics/rectangles.h"
#include "platform/kernel/language.h"
#include <algorithm>
#include <cmath>

#include FT_OUTLINE_H

namespace graphics {
namespace {

bool hasAll(FT_Face face, std::u32string_view letters)
{
    return face && FT_IS_SFNT(face) && std::ranges::all_of(letters, [&](char32_t letter) {
               return isUnseen(letter) || FT_Get_Char_Index(face, letter);
           });
}

// The font's own file comes first. Bold letters are made from the plain ones, whose widths they
// keep.
FaceFile fileWith(const FontRequest& request, std::u32string_view letters)
{
    if (!isJoined(letters[0])) {
        FT_Face emoji = findEmojiFaceWith(letters[0]);
        return {hasAll(emoji, letters) ? emoji : nullptr};
    }
    if (const FaceFile own = openFace(request.face, false, false); hasAll(own.face, letters))
        return own;
    FT_Face other = findFaceWith(letters[0]);
    return {hasAll(other, letters) ? other : nullptr};
}

// What a font draws as one thing is shared by the characters that users see in it. Signs have no
// room of their own.
std::vector<Word::Place> placesIn(std::u32string_view letters,
                                  const std::vector<ShapedGlyph>& shaped)
{
    struct Letter
    {
        bool beginsCluster, isDrawn = false;
        FT_Pos width = 0;
    };
    std::vector<Letter> all;
    ClusterReader reader;
    for (const char32_t letter : letters)
        all.push_back({reader.beginsWith(letter)});
    FT_Pos total = 0;
    for (const ShapedGlyph& glyph : shaped) {
        all[glyph.character].isDrawn = true;
        all[glyph.character].width += glyph.advance;
        total += glyph.advance;
    }

    std::vector<Word::Place> places;
    FT_Pos start = 0;
    for (size_t i = 0; i < all.size();) {
        size_t end = i;
        FT_Pos width = 0, count = 0;
        do {
            width += all[end].width;
            count += all[end].beginsCluster;
        } while (++end < all.size() && !(all[end].isDrawn && all[end].beginsCluster));
        for (FT_Pos done = 0; i < end; ++i) {
            const int32_t from = pelsOf(start + width * done / count);
            done += all[i].beginsCluster;
            const int32_t to = pelsOf(start + width * done / count);
            places.push_back(isFromRight(letters[0])
                                 ? Word::Place{pelsOf(total) - to, pelsOf(total) - from}
                                 : Word::Place{from, to});
        }
        start += width;
    }
    return places;
}

GlyphMask drawPart(const FontRequest& request, const FaceFile& file, FT_UInt index,
                   Rendering rendering, const Transform* change, const Transform& whole,
                   const PelRect& view)
{
    const FT_Int32 flags = change                           ? FT_LOAD_NO_HINTING
                           : rendering == Rendering::smooth ? FT_LOAD_DEFAULT
                                                            : FT_LOAD_TARGET_MONO;
    FT_GlyphSlot slot = loadOutline(request, file, index, request.em.cx, flags);
    if (!slot || slot->format != FT_GLYPH_FORMAT_OUTLINE) {
        GlyphMask picture = change ? loadChangedPicture(file.face, index, request.em, *change)
                                   : loadPicture(file.face, index, request.em).mask;
        picture.left += static_cast<int32_t>(std::lround(whole.e));
        picture.top += static_cast<int32_t>(std::lround(whole.f));
        return picture;
    }
    const auto fixed = [](double value) { return std::lround(value * 0x10000); };
    const FT_Matrix matrix = {fixed(whole.a), fixed(whole.c), fixed(whole.b), fixed(whole.d)};
    FT_Outline_Transform(&slot->outline, &matrix);
    FT_Outline_Translate(&slot->outline, std::lround(whole.e * 64), std::lround(whole.f * 64));
    return render(slot, rendering, view);
}

// Where letters join, each covers a part of a pel.
void add(GlyphMask& whole, const GlyphMask& part)
{
    const PelRect shared = intersect(placeOf(whole), placeOf(part));
    for (int32_t y = shared.bottom; y < shared.top; ++y)
        for (int32_t x = shared.left; x < shared.right; ++x) {
            const auto at = [x, y](const GlyphMask& mask) {
                return static_cast<size_t>(mask.top - 1 - y) * static_cast<size_t>(mask.width) +
                       static_cast<size_t>(x - mask.left);
            };
            if (!whole.colors.empty())
                whole.colors[at(whole)] = part.colors[at(part)];
            else
                whole.coverage[at(whole)] = static_cast<uint8_t>(
                    std::min(whole.coverage[at(whole)] + part.coverage[at(part)], 0xFF));
        }
}

}

std::unique_ptr<const Glyph> makeWord(const FontRequest& request, std::u32string_view letters,
                                      ShapeWord* shape)
{
    const FaceFile file = fileWith(request, letters);
    if (!file.face)
        return nullptr;
    std::vector<ShapedGlyph> shaped;
    shape(file.face, request.em, letters, usersLocale("LC_CTYPE"), shaped);

    auto word = std::make_unique<Word>();
    word->file = file;
    FT_Pos pen = 0;
    for (const ShapedGlyph& glyph : shaped) {
        constexpr double pel = 64;
        word->parts.push_back({glyph.index, static_cast<double>(pen + glyph.x) / pel,
                               static_cast<double>(glyph.y) / pel});
        pen += glyph.advance;
    }
    word->places = placesIn(letters, shaped);
    auto glyph = std::make_unique<Glyph>();
    glyph->character = letters[0];
    glyph->advance = pelsOf(pen);
    glyph->word = std::move(word);
    return glyph;
}

GlyphMask drawWord(const FontRequest& request, const Glyph& glyph, Rendering rendering,
                   const Transform* change, const PelRect& view)
{
    // Bold ones become narrower, as single letters do, until they fit.
    const double room = std::max(glyph.advance * 64, 1);
    const double narrow =
        room / (room + static_cast<double>(thickeningOf(request, glyph.word->file)));
    std::vector<GlyphMask> masks;
    PelRect box{};
    for (const Word::Part& part : glyph.word->parts) {
        Transform whole = {narrow, 0, 0, 1, part.x * narrow, part.y};
        if (change)
            whole = whole.then(*change);
        else if (rendering == Rendering::crisp)
            whole = {narrow, 0, 0, 1, std::round(whole.e), std::round(whole.f)};
        GlyphMask mask =
            drawPart(request, glyph.word->file, part.index, rendering, change, whole, view);
        box = around(box, placeOf(mask));
        if (!isEmpty(intersect(placeOf(mask), view)))
            masks.push_back(std::move(mask));
    }
    if (!isEmpty(view))
        box = intersect(box, view);
    if (isEmpty(box))
        return {};
    GlyphMask mask = {box.left, box.top, widthOf(box), heightOf(box)};
    const size_t size = static_cast<size_t>(mask.width) * static_cast<size_t>(mask.height);
    if (std::ranges::any_of(masks, [](const GlyphMask& part) { return !part.colors.empty(); }))
        mask.colors.resize(size);
    else if (!isEmpty(view))
        mask.coverage = std::make_unique<uint8_t[]>(size);
    for (const GlyphMask& part : masks)
        if (part.colors.empty() == mask.colors.empty())
            add(mask, part);
    const bool isHollow = request.selection & FONT_OUTLINE && mask.colors.empty();
    return isHollow ? hollow(mask) : std::move(mask);
}

}
