#include "platform/graphics/fonts/font.h"
#include "platform/graphics/fonts/faces.h"
#include "platform/graphics/fonts/glyphoutline.h"
#include "platform/graphics/fonts/glyphpicture.h"
#include "platform/graphics/fonts/word.h"
#include "platform/graphics/letters.h"
#include "platform/graphics/look.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/language.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <string.h>
#include <string_view>
#include <tuple>

#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

namespace graphics {
namespace {

constexpr int32_t systemFace = 1, systemPoints = 10; // what stands for an unknown font
constexpr int32_t pointBits = 10;                    // of a match number, below the face

int32_t roundUp(FT_Pos value) { return static_cast<int32_t>((value + 63) >> 6); }

// Fonts are asked for by all that shapes them.
auto keyOf(const FontRequest& r)
{
    return std::tuple(r.face, r.points, r.em.cx, r.em.cy, r.selection);
}

// Needs the fonts' lock.
auto& keptFonts()
{
    static auto& fonts = *new std::map<decltype(keyOf(FontRequest())), std::shared_ptr<const Font>>;
    return fonts;
}

bool hasInk(char32_t character) { return character > ' ' && !isUnseen(character); }

struct GlyphInFile
{
    FaceFile file;
    FT_UInt index = 0;
};

// In the font's own file or another. An unknown character is an empty box: what files have for that
// themselves is nothing at all in some. Italic letters are the plain ones slanted: those of a file
// for italics have other advances.
GlyphInFile findGlyph(const FontRequest& request, char32_t character)
{
    constexpr char32_t emptyBox = U'□';
    const FaceFile own = openFace(request.face, request.selection & FONT_BOLD, false);
    if (!own.face)
        return {};
    if (character & AS_EMOJI) {
        character &= ~AS_EMOJI;
        if (FT_Face emoji = findEmojiFaceWith(character))
            return {{emoji, false, false}, FT_Get_Char_Index(emoji, character)};
    }
    if (const FT_UInt index = FT_Get_Char_Index(own.face, character))
        return {own, index};
    if (character != UNKNOWN_CHARACTER)
        if (FT_Face other = findFaceWith(character))
            return {{other, false, false}, FT_Get_Char_Index(other, character)};
    return {own, FT_Get_Char_Index(own.face, emptyBox)};
}

FT_GlyphSlot loadGlyph(const FontRequest& request, char32_t character, int32_t width,
                       FT_Int32 flags)
{
    const auto [file, index] = findGlyph(request, character);
    return loadOutline(request, file, index, width, flags);
}

// Makes a letter narrower that is wider than its room. An "l" gives up the gaps beside it first,
// down to a quarter of the room and a pel of the screen: its stroke would look thin among the
// others.
void fit(FT_GlyphSlot slot, double room, double pel)
{
    const double wanted = static_cast<double>(slot->advance.x);
    if (room <= 0 || wanted <= room)
        return;
    FT_BBox box;
    FT_Outline_Get_CBox(&slot->outline, &box);
    const double left = static_cast<double>(box.xMin);
    const double strokes = static_cast<double>(box.xMax - box.xMin), gaps = wanted - strokes;
    const double gapsLeft = std::max(room / 4, pel);
    const double even = room / wanted, width = std::min((room - gapsLeft) / strokes, 1.0);
    const FT_Matrix narrow = {std::lround(std::max(width, even) * 0x10000), 0, 0, 0x10000};
    FT_Outline_Transform(&slot->outline, &narrow);
    if (width > even) {
        const double newLeft = left * (room - strokes * width) / gaps;
        FT_Outline_Translate(&slot->outline, std::lround(newLeft - left * width), 0);
    }
}

// By a part of a pel. In text that is level or upright each letter's edge comes to lie at a whole
// pel, or "ill" would be a grey bar in small sizes.
void shift(FT_GlyphSlot slot, const Transform& change, double pel)
{
    FT_Pos x = std::lround(change.e * pel), y = std::lround(change.f * pel);
    if (change.keepsBoxes()) {
        FT_BBox box;
        FT_Outline_Get_CBox(&slot->outline, &box);
        const auto toWholePel = [](FT_Pos way, FT_Pos edge) {
            return FT_Pos{pelsOf(edge + way)} * 64 - edge;
        };
        const bool isLevel = change.b == 0;
        x = toWholePel(x, !isLevel ? 0 : change.a > 0 ? box.xMin : box.xMax);
        y = toWholePel(y, isLevel ? 0 : change.b > 0 ? box.yMin : box.yMax);
    }
    FT_Outline_Translate(&slot->outline, x, y);
}

// What has no outline.
GlyphPicture pictureOf(const FontRequest& request, char32_t character)
{
    const auto [file, index] = findGlyph(request, character);
    return loadPicture(file.face, index, request.em);
}

// Those that reach furthest up and down, also in the user's language.
std::u32string tallLetters()
{
    static constexpr std::pair<std::string_view, std::u32string_view> more[] = {
        {"vi", U"ẪỢ"}, {"th", U"\u0E4A\u0E39"}, {"lo", U"\u0ECA\u0EB9"}};
    std::u32string letters = U"ÅÉÇ";
    const std::string_view locale = usersLocale("LC_CTYPE");
    for (const auto& [language, its] : more)
        if (locale.substr(0, locale.find_first_of("_.@")) == language)
            letters += its;
    return letters;
}

}

int32_t fontResolution()
{
    constexpr int32_t usual = 96;
    return scaled(usual);
}

// Text that grows with its window comes in a new size each time.
std::shared_ptr<const Font> Font::find(const FontRequest& request)
{
    constexpr size_t many = 200;
    std::lock_guard guard(fontLock);
    auto& fonts = keptFonts();
    if (const auto known = fonts.find(keyOf(request)); known != fonts.end())
        return known->second;
    if (fonts.size() >= many)
        std::erase_if(fonts, [](const auto& entry) { return entry.second.use_count() == 1; });
    return fonts[keyOf(request)] = std::shared_ptr<const Font>(new Font(request));
}

FontMetrics Font::describe(const FontRequest& request)
{
    FontMetrics m{};
    const bool isScalable = request.points == 0;
    faceName(request.face).copy(m.szFacename, sizeof m.szFacename - 1);
    m.lEmHeight = request.em.cy;
    m.lEmInc = request.em.cx;
    m.sXDeviceRes = m.sYDeviceRes = static_cast<int16_t>(fontResolution());
    m.sNominalPointSize = static_cast<int16_t>(10 * (isScalable ? systemPoints : request.points));
    m.fsType = isFixedFace(request.face) ? FONT_TYPE_FIXED : 0;
    m.fsDefn = isScalable ? FONT_DEFN_OUTLINE : 0;
    m.fsSelection = request.selection;
    m.lMatch = matchOf(request.face, request.points);
    return m;
}

Font::Font(const FontRequest& request) : request(request), measures(describe(request))
{
    measure();
}

Glyph::Glyph() = default;
Glyph::~Glyph()
{
    for (const auto& mask : masks)
        delete mask.load();
}

Font::~Font()
{
    for (const auto& glyph : common)
        delete glyph.load();
    for (const auto& [character, glyph] : rare)
        delete glyph;
}

std::shared_ptr<const Font> Font::lowered(int32_t emHeight) const
{
    FontRequest lower = request;
    lower.em.cy = std::max(emHeight, 1);
    return find(lower);
}

// Whoever draws a word holds it, so those of all fonts can go when they take too much memory.
std::shared_ptr<const Glyph> Font::word(const std::u32string& letters) const
{
    constexpr size_t most = 1 << 23, forEach = 100;
    static size_t used = 0;
    ShapeWord* const shape = shapingServices();
    if (!shape)
        return nullptr;
    std::lock_guard guard(fontLock);
    if (const auto known = words.find(letters); known != words.end())
        return known->second;
    const int32_t pels = keepsMasks() ? request.em.cx * request.em.cy : 0;
    const size_t size = letters.size() * (forEach + static_cast<size_t>(pels));
    used += size;
    if (used > most) {
        for (const auto& [key, font] : keptFonts())
            font->words.clear();
        used = size;
    }
    return words[letters] = makeWord(request, letters, shape);
}

const Glyph& Font::makeGlyph(char32_t character) const
{
    std::lock_guard guard(fontLock);
    return enterGlyph(character);
}

const Glyph& Font::enterGlyph(char32_t character) const
{
    const bool isCommon = character < std::size(common);
    const Glyph* known = isCommon ? common[character].load() : rare[character];
    if (known)
        return *known;
    auto* glyph = new Glyph;
    glyph->character = character;
    measure(*glyph);
    if (isCommon)
        common[character].store(glyph, std::memory_order_release);
    else
        rare[character] = glyph;
    return *glyph;
}

static FontRequest withoutStyle(FontRequest request)
{
    request.selection = 0;
    return request;
}

// Styles keep the plain letters' advances: a text is as wide in bold as it was measured.
void Font::measure(Glyph& glyph) const
{
    if (!hasInk(glyph.character) && glyph.character != ' ' && glyph.character != '\t')
        return;
    const FontRequest plain = withoutStyle(request);
    const char32_t shown = std::max<char32_t>(glyph.character, ' ');
    FT_GlyphSlot slot = loadGlyph(plain, shown, request.em.cx, FT_LOAD_DEFAULT);
    if (!slot) {
        const int32_t advance = pictureOf(request, shown).advance;
        glyph.advance = advance ? advance : request.em.cx / 2;
        return;
    }
    glyph.advance = pelsOf(slot->advance.x);
    // Loading takes longer than drawing, and most letters are drawn so.
    if (glyph.character > ' ' && !request.selection && keepsMasks())
        glyph.masks[static_cast<int>(Rendering::smooth)] =
            new GlyphMask(render(slot, Rendering::smooth));
}

const GlyphMask& Font::makeMask(const Glyph& glyph, Rendering rendering) const
{
    std::lock_guard guard(fontLock);
    auto& place = glyph.masks[static_cast<int>(rendering)];
    if (const GlyphMask* known = place.load())
        return *known;
    auto* mask = new GlyphMask(drawMask(glyph, rendering, everything));
    place.store(mask, std::memory_order_release);
    return *mask;
}

GlyphMask Font::freshMask(const Glyph& glyph, Rendering rendering, const PelRect& view) const
{
    std::lock_guard guard(fontLock);
    return drawMask(glyph, rendering, view);
}

PelRect Font::inkOf(const Glyph& glyph) const
{
    return keepsMasks() ? placeOf(mask(glyph, Rendering::smooth))
                        : placeOf(freshMask(glyph, Rendering::smooth, {}));
}

GlyphMask Font::drawMask(const Glyph& glyph, Rendering rendering, const PelRect& view) const
{
    if (glyph.word)
        return drawWord(request, glyph, rendering, nullptr, view);
    if (!hasInk(glyph.character))
        return {};
    const FT_Int32 flags = rendering == Rendering::smooth ? FT_LOAD_DEFAULT : FT_LOAD_TARGET_MONO;
    FT_GlyphSlot slot = loadGlyph(request, glyph.character, request.em.cx, flags);
    if (!slot)
        return pictureOf(request, glyph.character).mask;
    // Bold letters are made narrower until they fit.
    const int32_t narrowest = request.selection & FONT_BOLD ? request.em.cx / 2 : request.em.cx;
    for (int32_t width = request.em.cx - 1;
         slot && pelsOf(slot->advance.x) > glyph.advance && width > narrowest; --width)
        slot = loadGlyph(request, glyph.character, width, flags);
    GlyphMask mask = render(slot, rendering, view);
    return request.selection & FONT_OUTLINE ? hollow(mask) : std::move(mask);
}

GlyphMask Font::transformed(const Glyph& glyph, const Transform& change, Rendering rendering,
                            const PelRect& view) const
{
    if (!hasInk(glyph.character))
        return {};
    std::lock_guard guard(fontLock);
    if (glyph.word)
        return drawWord(request, glyph, rendering, &change, view);
    FT_GlyphSlot slot = loadGlyph(request, glyph.character, request.em.cx, FT_LOAD_NO_HINTING);
    if (!slot) {
        const auto [file, index] = findGlyph(request, glyph.character);
        GlyphMask picture = loadChangedPicture(file.face, index, request.em, change);
        picture.left += static_cast<int32_t>(std::lround(change.e));
        picture.top += static_cast<int32_t>(std::lround(change.f));
        return picture;
    }
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE)
        return {};
    constexpr double pel = 64;
    fit(slot, glyph.advance * pel, pel / std::hypot(change.a, change.b));
    auto fixed = [](double value) { return static_cast<FT_Fixed>(std::lround(value * 0x10000)); };
    const FT_Matrix matrix = {fixed(change.a), fixed(change.c), fixed(change.b), fixed(change.d)};
    FT_Outline_Transform(&slot->outline, &matrix);
    shift(slot, change, pel);
    GlyphMask mask = render(slot, rendering, view);
    return request.selection & FONT_OUTLINE ? hollow(mask) : std::move(mask);
}

void Font::measure()
{
    FontMetrics& m = measures;
    // What holds without any font file, too.
    m.lMaxAscender = request.em.cy;
    m.lMaxDescender = request.em.cy / 4;
    FT_Face face = openFace(request.face, false, false).face;
    if (face && setSize(face, request.em.cx, request.em.cy)) {
        m.lMaxAscender = roundUp(face->size->metrics.ascender);
        m.lMaxDescender = roundUp(-face->size->metrics.descender);
    }
    // Letters that are fitted to whole pels can reach further than the file says.
    const FontRequest plain = withoutStyle(request);
    for (const char32_t character : tallLetters())
        if (FT_GlyphSlot slot = loadGlyph(plain, character, plain.em.cx, FT_LOAD_DEFAULT)) {
            const FT_Glyph_Metrics& box = slot->metrics;
            m.lMaxAscender = std::max(m.lMaxAscender, roundUp(box.horiBearingY));
            m.lMaxDescender = std::max(m.lMaxDescender, roundUp(box.height - box.horiBearingY));
        }
    m.lMaxBaselineExt = m.lMaxAscender + m.lMaxDescender;
    m.lInternalLeading = std::max(m.lMaxBaselineExt - m.lEmHeight, 0);
    measureLetters();
    measureSmallLetters(face);
}

void Font::measureLetters()
{
    FontMetrics& m = measures;
    constexpr char32_t firstSmall = 'a', lastSmall = 'z';
    int32_t sum = 0;
    for (char32_t c = firstSmall; c <= lastSmall; ++c)
        sum += enterGlyph(c).advance;
    constexpr int32_t count = lastSmall - firstSmall + 1;
    m.lAveCharWidth = std::max((sum + count / 2) / count, 1);
    m.lMaxCharInc = std::max({enterGlyph('W').advance, enterGlyph('M').advance,
                              enterGlyph('@').advance, m.lAveCharWidth});

    const FontRequest plain = withoutStyle(request);
    auto extent = [&](char32_t character, bool below) {
        FT_GlyphSlot slot = loadGlyph(plain, character, plain.em.cx, FT_LOAD_DEFAULT);
        if (!slot)
            return below ? 0 : plain.em.cy / 2;
        const FT_Glyph_Metrics& box = slot->metrics;
        return pelsOf(below ? box.height - box.horiBearingY : box.horiBearingY);
    };
    m.lXHeight = extent('x', false);
    m.lLowerCaseAscent = extent('d', false);
    m.lLowerCaseDescent = extent('g', true);
}

// Sizes and places of letters below and above the line, as the font's designer wants them.
void Font::measureSmallLetters(FT_Face face)
{
    FontMetrics& m = measures;
    const bool hasOutlines = face && face->units_per_EM; // else it is a font of pictures
    auto* table =
        hasOutlines ? static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2)) : nullptr;
    auto across = [&](int32_t units) { return units * request.em.cx / face->units_per_EM; };
    auto up = [&](int32_t units) { return units * request.em.cy / face->units_per_EM; };
    if (!table) {
        m.lSubscriptXSize = m.lSuperscriptXSize = request.em.cx * 2 / 3;
        m.lSubscriptYSize = m.lSuperscriptYSize = request.em.cy * 2 / 3;
        m.lSubscriptYOffset = request.em.cy / 6;
        m.lSuperscriptYOffset = request.em.cy / 2;
        return;
    }
    m.lSubscriptXSize = across(table->ySubscriptXSize);
    m.lSubscriptYSize = up(table->ySubscriptYSize);
    m.lSubscriptXOffset = across(table->ySubscriptXOffset);
    m.lSubscriptYOffset = up(table->ySubscriptYOffset);
    m.lSuperscriptXSize = across(table->ySuperscriptXSize);
    m.lSuperscriptYSize = up(table->ySuperscriptYSize);
    m.lSuperscriptXOffset = across(table->ySuperscriptXOffset);
    m.lSuperscriptYOffset = up(table->ySuperscriptYOffset);
}

static int32_t faceOrSystem(std::string_view name)
{
    int32_t face = findFace(name);
    return face < 0 ? systemFace : face;
}

int32_t matchOf(int32_t face, int32_t points) { return (face + 1) << pointBits | points; }

FontRequest requestFont(int32_t face, int32_t points, uint16_t selection)
{
    constexpr int32_t perInch = 72;
    int32_t shown = points ? points : systemPoints;
    int32_t em = std::clamp((shown * fontResolution() + perInch / 2) / perInch, 1, largestEm);
    return {face, points, {em, em}, selection};
}

int32_t strikeSize(int64_t points)
{
    return points > 0 ? static_cast<int32_t>(std::min<int64_t>(points, largestPoints))
                      : systemPoints;
}

FontRequest parseFontText(const char* text)
{
    static constexpr std::pair<std::string_view, uint16_t> styles[] = {
        {".Bold", FONT_BOLD},
        {".Italic", FONT_ITALIC},
        {".Outline", FONT_OUTLINE},
        {".Underscore", FONT_UNDERSCORE},
        {".Strikeout", FONT_STRIKEOUT}};

    int32_t points = 0;
    auto [end, error] = std::from_chars(text, text + strlen(text), points);
    std::string_view name = end;
    if (name.starts_with('.'))
        name.remove_prefix(1);

    // They stand in a fixed order behind the name.
    uint16_t selection = 0;
    for (size_t i = std::size(styles); i-- > 0;)
        if (name.ends_with(styles[i].first)) {
            name.remove_suffix(styles[i].first.size());
            selection |= styles[i].second;
        }

    std::lock_guard guard(fontLock);
    return requestFont(faceOrSystem(name), strikeSize(points), selection);
}

// Scalable fonts come in the size wanted, if one is.
static FontRequest scaled(FontRequest request, const FontAttributes& wanted)
{
    if (wanted.fsFontUse & FONT_USE_TRANSFORMABLE && wanted.lMaxBaselineExt > 0)
        request.em.cx = request.em.cy = std::min(wanted.lMaxBaselineExt, largestEm);
    return request;
}

FontRequest requestFont(const FontAttributes& wanted)
{
    constexpr uint16_t allStyles =
        FONT_BOLD | FONT_ITALIC | FONT_OUTLINE | FONT_UNDERSCORE | FONT_STRIKEOUT;
    const uint16_t selection = wanted.fsSelection & allStyles;

    std::unique_lock guard(fontLock);
    const int32_t matched = (wanted.lMatch >> pointBits) - 1;
    if (wanted.lMatch > 0 && matched >= 0 && matched < faceCount()) {
        const int32_t points = wanted.lMatch & ((1 << pointBits) - 1);
        const FontRequest request = requestFont(matched, points, selection);
        return request.points ? request : scaled(request, wanted);
    }

    std::string_view name(wanted.szFacename, strnlen(wanted.szFacename, sizeof wanted.szFacename));
    const int32_t face = faceOrSystem(name);
    guard.unlock();

    if (wanted.fsFontUse & FONT_USE_OUTLINE)
        return scaled(requestFont(face, 0, selection), wanted);
    const FontRequest request = requestFont(face, systemPoints, selection);
    if (wanted.lMaxBaselineExt <= 0)
        return request;
    // The strike whose lines are as high as was asked for.
    const int32_t usualHeight = Font::find(request)->height();
    const int32_t points = std::min(wanted.lMaxBaselineExt, largestEm) * systemPoints / usualHeight;
    return requestFont(face, std::clamp(points, 1, largestPoints), selection);
}
}
