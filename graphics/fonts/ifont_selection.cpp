// The fonts that the window system has, and which of them a wish is met with.
#include "ifont_data.h"
#include <cstring>

static std::vector<FontMetrics> listFonts(SpaceHandle space, const char* face)
{
    // A count of zero fetches nothing and makes the call return how many fonts there are. An error
    // comes back negative and is raised to zero, so the caller gets an empty list.
    int32_t none = 0;
    int32_t count = GpiQueryFonts(space, 3, face, &none, sizeof(FontMetrics), nullptr);
    std::vector<FontMetrics> fonts(std::max(count, 0));
    if (count > 0)
        GpiQueryFonts(space, 3, face, &count, sizeof(FontMetrics), fonts.data());
    return fonts;
}

static bool isOutlineFont(const FontMetrics& font) { return font.fsDefn & FONT_DEFN_OUTLINE; }
static bool fitsDevice(const FontMetrics& font, const PelSize& resolution)
{
    return font.sXDeviceRes == resolution.cx && font.sYDeviceRes == resolution.cy;
}

// Chooses the font of the window system that meets the wish best. A wish that no font of the face
// can meet goes to Courier.
void IFont::select(const IPresSpaceHandle& given)
{
    const IFontSpace space(given);
    const PelSize resolution = space.resolution();
    Data& data = change();

    const std::vector<FontMetrics> fonts = listFonts(space, data.attributes.szFacename);
    const FontMetrics* outline = nullptr;
    bool hasStrikes = false;
    for (const FontMetrics& font : fonts) {
        const bool isFixed = font.fsType & FONT_TYPE_FIXED;
        const bool isOther = isFixed != data.isFixed && isOutlineFont(font) != data.isScalable;
        if (isOther || (data.fixedOnly && !isFixed))
            continue;
        if (isOutlineFont(font))
            outline = &font;
        else
            hasStrikes |= fitsDevice(font, resolution);
    }

    FontAttributes& attributes = data.attributes;
    // The comparison of the name keeps a wish for Courier itself from starting over: if that face
    // has nothing to offer either, the method goes on with no font chosen.
    if (!outline && !hasStrikes && std::strcmp(attributes.szFacename, "Courier") != 0) {
        data.setFace("Courier");
        return select(given);
    }
    FontMetrics strike; // also in a size that the list leaves out, as windows show it
    // The strike is filled under the same condition under which chosen may point to it below, so
    // an unfilled one is not read.
    if (hasStrikes)
        queryFontInSize(attributes.szFacename, data.points, &strike);
    // An outline font alone does not serve a bitmap wish. Chosen is then null, lMatch becomes 0,
    // and metrics, registry and code page stay as they were.
    const FontMetrics* chosen = data.isScalable ? outline : hasStrikes ? &strike : nullptr;
    attributes.lMatch = chosen ? chosen->lMatch : 0;
    attributes.fsFontUse = FONT_USE_NOMIX | (data.isScalable ? FONT_USE_OUTLINE : 0);
    if (!chosen)
        return;
    data.metrics = *chosen;
    data.widths.clear();
    attributes.idRegistry = chosen->idRegistry;
    attributes.usCodePage = chosen->usCodePage;
    if (data.isScalable) {
        data.metrics.reset(); // those of the list are for another size
    } else {
        attributes.lMaxBaselineExt = chosen->lMaxBaselineExt;
        attributes.lAveCharWidth = chosen->lAveCharWidth;
    }
}

// Outline fonts pass at any resolution. A bitmap font passes only if it was made for exactly this
// one: a 96 by 96 strike is left out on a device of 120 by 120.
static bool isOfKind(const FontMetrics& font, IFont::FontKind kind, const PelSize& resolution)
{
    return (kind != IFont::bitmapFonts && isOutlineFont(font)) ||
           (kind != IFont::outlineFonts && !isOutlineFont(font) && fitsDevice(font, resolution));
}

IFont::FaceNameCursor::FaceNameCursor(FontKind kind, const IPresSpaceHandle& given)
{
    const IFontSpace space(given);
    const PelSize resolution = space.resolution();
    if (kind < bitmapFonts || kind > allFonts)
        return;
    // The list has an entry for each strike, so a face can come up several times; the search keeps
    // its first place only.
    for (const FontMetrics& font : listFonts(space, nullptr))
        if (isOfKind(font, kind, resolution) &&
            std::ranges::find(items, font.szFacename) == items.end())
            items.push_back(font.szFacename);
}

IFont::FontCursor::FontCursor(const char* faceName, const IPresSpaceHandle& given)
{
    const IFontSpace space(given);
    const PelSize resolution = space.resolution();
    // Nominal sizes are in tenths of a point, so 120 is listed as 12. Equal sizes are not merged.
    for (const FontMetrics& font : listFonts(space, faceName))
        if (isOfKind(font, allFonts, resolution))
            items.push_back(font.sNominalPointSize / 10);
}

IString IFont::FaceNameCursor::faceName() const { return isValid() ? items[index] : IString(); }
long IFont::FontCursor::pointSize() const { return isValid() ? items[index] : 0; }
