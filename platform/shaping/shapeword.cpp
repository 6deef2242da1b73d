// Words as their font joins them, by HarfBuzz.
#include "platform/graphics/fonts/shaping.h"
#include "platform/kernel/calls.h"
#include <hb-ft.h>
#include <hb-ot.h>
#include <map>

using graphics::ShapedGlyph;

// Faces are never closed, so these aren't, either.
static hb_font_t* fontOf(FT_Face face)
{
    static auto& fonts = *new std::map<FT_Face, hb_font_t*>;
    hb_font_t*& font = fonts[face];
    // One font serves a face at all sizes, so the size isn't set here but at each call.
    if (!font) {
        font = hb_ft_font_create_referenced(face);
        hb_ot_font_set_funcs(font); // for places between pels
        // 0 means no pel size, so HarfBuzz makes no adjustments meant for a certain one.
        hb_font_set_ppem(font, 0, 0);
    }
    return font;
}

LAYER_CALLS_BEGIN
void shapeWord(FT_Face face, PelSize em, std::u32string_view word, const char* language,
               std::vector<ShapedGlyph>& shaped)
{
    // The buffer and the fonts' scales are shared between calls, so calls must not overlap.
    static hb_buffer_t* const buffer = hb_buffer_create();
    hb_font_t* const font = fontOf(face);
    // Gives places in 64ths of a pel: an em of 16 has a scale of 1024, and an advance of 640 is 10
    // pels.
    hb_font_set_scale(font, em.cx * 64, em.cy * 64);
    const auto length = static_cast<int>(word.size());
    // Also forgets the last word's script and direction, as the guess below fills in only what is
    // unset.
    hb_buffer_clear_contents(buffer);
    hb_buffer_set_flags(buffer, HB_BUFFER_FLAG_DO_NOT_INSERT_DOTTED_CIRCLE);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(word.data()), length, 0, length);
    hb_buffer_set_language(buffer, hb_language_from_string(language, -1));
    hb_buffer_guess_segment_properties(buffer); // script and direction
    hb_shape(font, buffer, nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* const glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* const places = hb_buffer_get_glyph_positions(buffer, &count);
    // Adds to what shaped already holds. A cluster is an index into word.
    for (unsigned i = 0; i < count; ++i)
        shaped.push_back({glyphs[i].codepoint, glyphs[i].cluster, places[i].x_advance,
                          places[i].x_offset, places[i].y_offset});
}
LAYER_CALLS_END
