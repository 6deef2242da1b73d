// Fonts as pels: a face at one size and style, with its glyphs kept ready.
#pragma once
#include "platform/graphics/fonts.h"
#include "platform/graphics/fonts/faces.h"
#include "platform/graphics/pels/transform.h"
#include <atomic>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

namespace graphics {

int32_t fontResolution(); // dots per inch, both ways

// How much of each pel a glyph covers, top row first.
struct GlyphMask
{
    int32_t left = 0, top = 0; // of the first pel; the top counts up from the baseline
    int32_t width = 0, height = 0;
    std::unique_ptr<uint8_t[]> coverage;
    std::vector<uint32_t> colors; // instead of the coverage: as those of an Artwork
};

inline PelRect placeOf(const GlyphMask& mask)
{
    return {mask.left, mask.top - mask.height, mask.left + mask.width, mask.top};
}

enum class Rendering { crisp, smooth }; // black and white, or shades of grey

struct Word;

struct Glyph
{
    Glyph();
    ~Glyph();

    char32_t character = 0;
    int32_t advance = 0;
    std::unique_ptr<const Word> word;                 // else it is the character alone
    mutable std::atomic<const GlyphMask*> masks[2]{}; // by Rendering, made on first use
};

struct FontRequest
{
    int32_t face = 0;       // its place in the list of faces
    int32_t points = 0;     // of a strike; 0 for a scalable font
    PelSize em{};           // in pels
    uint16_t selection = 0; // FontSelection
};

class Font
{
public:
    // Fonts are kept for those that ask next. When there are many, those that nobody uses go.
    static std::shared_ptr<const Font> find(const FontRequest& request);
    // What is known of a font without measuring it: name, kind, size and number.
    static FontMetrics describe(const FontRequest& request);
    // With letters as wide as these, and less high.
    std::shared_ptr<const Font> lowered(int32_t emHeight) const;

    ~Font();
    Font(const Font&) = delete;

    const FontMetrics& metrics() const { return measures; }
    bool isScalable() const { return request.points == 0; }
    uint16_t selection() const { return request.selection; }
    int32_t ascent() const { return measures.lMaxAscender; }
    int32_t descent() const { return measures.lMaxDescender; }
    int32_t height() const { return measures.lMaxBaselineExt; }

    const Glyph& glyph(char32_t character) const
    {
        const Glyph* known = character < std::size(common)
                                 ? common[character].load(std::memory_order_acquire)
                                 : nullptr;
        return known ? *known : makeGlyph(character);
    }
    // Several characters that are drawn as a whole, or null where they have to be drawn one by one.
    std::shared_ptr<const Glyph> word(const std::u32string& letters) const;
    const GlyphMask& mask(const Glyph& glyph, Rendering rendering) const
    {
        const GlyphMask* known =
            glyph.masks[static_cast<int>(rendering)].load(std::memory_order_acquire);
        return known ? *known : makeMask(glyph, rendering);
    }
    // Large letters are drawn anew each time: to keep them at all sizes as a text grows would take
    // much memory.
    bool keepsMasks() const { return request.em.cx <= largestKept && request.em.cy <= largestKept; }
    // Of what is large it has only what lies in the view, which counts from the glyph's origin. In
    // an empty one it has no pels, and only tells the place.
    GlyphMask freshMask(const Glyph& glyph, Rendering rendering, const PelRect& view) const;
    // Where its mask has pels.
    PelRect inkOf(const Glyph& glyph) const;
    // For turned and slanted text; nobody keeps these. The change may shift by a part of a pel.
    GlyphMask transformed(const Glyph& glyph, const Transform& change, Rendering rendering,
                          const PelRect& view) const;

private:
    static constexpr int32_t largestKept = 128; // in pels

    explicit Font(const FontRequest& request);
    const Glyph& makeGlyph(char32_t character) const;
    const GlyphMask& makeMask(const Glyph& glyph, Rendering rendering) const;
    const Glyph& enterGlyph(char32_t character) const; // needs the fonts' lock, as the next one
    GlyphMask drawMask(const Glyph& glyph, Rendering rendering, const PelRect& view) const;
    void measure(Glyph& glyph) const;
    void measure();
    void measureLetters();
    void measureSmallLetters(FT_Face face);

    const FontRequest request;
    FontMetrics measures{};
    mutable std::atomic<const Glyph*> common[0x250]{};
    mutable std::unordered_map<char32_t, const Glyph*> rare;
    mutable std::unordered_map<std::u32string, std::shared_ptr<const Glyph>> words;
};

inline constexpr int32_t largestEm = 2000;
inline constexpr int32_t largestPoints = 999;

// The number by which programs pick exactly this font from the list.
int32_t matchOf(int32_t face, int32_t points);
// A strike or, with 0 points, the scalable font of a face.
FontRequest requestFont(int32_t face, int32_t points, uint16_t selection);
// In which size a strike comes that a program wants in so many points; 0 means the usual one.
int32_t strikeSize(int64_t points);
// What a font parameter's text means: the size in points, the face, styles as in
// "12.Helv.Bold.Italic". What is missing or unknown is as in the system font.
FontRequest parseFontText(const char* text);
// What a program asked for when it made a logical font.
FontRequest requestFont(const FontAttributes& attributes);

}
