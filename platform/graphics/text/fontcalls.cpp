// The list of fonts, and the set ids under which a space keeps those it uses.
#include "platform/graphics/errors.h"
#include "platform/graphics/fonts/font.h"
#include "platform/graphics/spaces/space.h"
#include "platform/kernel/characters.h"
#include <algorithm>
#include <string.h>

using namespace graphics;

namespace {

// The sizes in points that a face is listed with, then 0 for its scalable font.
std::span<const uint8_t> sizesOf(const std::string& face)
{
    static constexpr uint8_t usual[] = {6,  7,  8,  9,  10, 11, 12, 13, 14, 16, 18,
                                        20, 22, 24, 28, 32, 36, 40, 48, 60, 72, 0};
    static constexpr uint8_t few[] = {8, 10, 12, 14, 18, 24, 0};
    return face == "Tms Rmn" ? std::span<const uint8_t>(few) : usual;
}

// Of all faces without a name.
std::vector<FontRequest> listFonts(const char* face)
{
    std::lock_guard guard(fontLock);
    const int32_t only = face ? findFace(face) : -1;
    if (face && only < 0)
        return {};
    std::vector<FontRequest> fonts;
    for (int32_t i = face ? only : 0, end = face ? only + 1 : faceCount(); i < end; ++i)
        for (uint8_t points : sizesOf(faceName(i)))
            fonts.push_back(requestFont(i, points, 0));
    return fonts;
}

FontMetrics metricsOf(const FontRequest& request, bool isMeasured)
{
    if (isMeasured)
        return Font::find(request)->metrics();
    std::lock_guard guard(fontLock);
    return Font::describe(request);
}

}

int32_t GpiQueryFonts(SpaceHandle, uint32_t, const char* face, int32_t* count, int32_t recordSize,
                      FontMetrics* metrics)
{
    if (!count || *count < 0 || (*count && (!metrics || recordSize <= 0)))
        return fail(GPIERR_INVALID_PARAMETER, -1);
    const std::vector<FontRequest> fonts = listFonts(face);
    const size_t filled = std::min(static_cast<size_t>(*count), fonts.size());
    const auto stride = static_cast<size_t>(recordSize);
    for (size_t i = 0; i < filled; ++i) {
        // Measuring all fonts of the machine would take long, and nobody reads that.
        const FontMetrics record = metricsOf(fonts[i], face != nullptr);
        memcpy(reinterpret_cast<char*>(metrics) + i * stride, &record,
               std::min(stride, sizeof record));
    }
    *count = static_cast<int32_t>(filled);
    return static_cast<int32_t>(fonts.size() - filled);
}

bool hasFontFor(const char* name, uint16_t selection)
{
    const bool bold = selection & FONT_BOLD, italic = selection & FONT_ITALIC;
    std::lock_guard guard(fontLock);
    const int32_t face = findFace(name);
    if (face < 0)
        return false;
    const FaceFile file = openFace(face, bold, italic);
    return (file.isBold || !bold) && (file.isItalic || !italic);
}

void queryFontInSize(const char* face, uint32_t points, FontMetrics* metrics)
{
    std::unique_lock guard(fontLock);
    const FontRequest request = requestFont(findFace(face), strikeSize(points), 0);
    guard.unlock();
    *metrics = Font::find(request)->metrics();
}

int32_t GpiCreateLogFont(SpaceHandle handle, const char*, int32_t id,
                         const FontAttributes* attributes)
{
    Space* space = findSpace(handle);
    if (!space)
        return 0;
    if (!attributes || attributes->usRecordLength != sizeof *attributes)
        return fail(GPIERR_INVALID_PARAMETER, 0);
    constexpr int32_t defaultFont = 1, matchedFont = 2;
    if (!space->keepSet({id, *attributes, nullptr}))
        return 0;
    return attributes->lMatch ? matchedFont : defaultFont;
}

bool GpiSetCharSet(SpaceHandle handle, int32_t id)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    if (id && !space->findSet(id))
        return fail(GPIERR_INVALID_FONT);
    space->attributes.fontId = id;
    space->forgetFont();
    return true;
}

int32_t GpiQueryCharSet(SpaceHandle handle)
{
    const Space* space = findSpace(handle);
    return space ? space->attributes.fontId : -1;
}

bool GpiQueryFontMetrics(SpaceHandle handle, int32_t size, FontMetrics* metrics)
{
    if (size < 0 || !metrics)
        return fail(GPIERR_INVALID_PARAMETER);
    memcpy(metrics, &spaceOrScreen(handle).font().metrics(),
           std::min(static_cast<size_t>(size), sizeof *metrics));
    return true;
}

// The table can't tell the width of a character of several bytes: the first one stands for all.
bool GpiQueryWidthTable(SpaceHandle handle, int32_t first, int32_t count, int32_t* widths)
{
    constexpr int32_t end = 0x100;
    if (first < 0 || count < 0 || first > end - count || (count && !widths))
        return fail(GPIERR_INVALID_PARAMETER);
    const Font& font = spaceOrScreen(handle).font();
    for (int32_t byte = first; byte < first + count; ++byte) {
        const char letter = static_cast<char>(byte);
        std::string_view text(&letter, 1);
        const char32_t character = takeCharacter(text);
        const bool isFollowing = (byte & 0xC0) == 0x80;
        *widths++ = character != UNKNOWN_CHARACTER ? font.glyph(character).advance
                    : isFollowing                  ? 0
                                                   : font.metrics().lAveCharWidth;
    }
    return true;
}

int32_t GpiQueryNumberSetIds(SpaceHandle handle)
{
    const Space* space = findSpace(handle);
    return space ? static_cast<int32_t>(space->sets.size()) : 0;
}

bool GpiQuerySetIds(SpaceHandle handle, int32_t count, int32_t* types, char (*names)[8],
                    int32_t* ids)
{
    const Space* space = findSpace(handle);
    if (!space)
        return false;
    if (count < 0 || (count && (!types || !names || !ids)))
        return fail(GPIERR_INVALID_PARAMETER);
    enum { fontType = 6, bitmapType = 7 };
    const size_t filled = std::min(static_cast<size_t>(count), space->sets.size());
    for (size_t i = 0; i < filled; ++i) {
        types[i] = space->sets[i].picture ? bitmapType : fontType;
        names[i][0] = '\0';
        ids[i] = space->sets[i].id;
    }
    return true;
}

bool GpiDeleteSetId(SpaceHandle handle, int32_t id)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    std::erase_if(space->sets, [id](const SetEntry& entry) { return entry.id == id; });
    space->forgetFont();
    return true;
}
