#include "platform/window/drawing.h"
#include "platform/graphics/clusters.h"
#include "platform/graphics/pels/area.h"
#include "platform/graphics/pictures/bitmap.h"
#include "platform/graphics/pictures/pointer.h"
#include "platform/graphics/pictures/resourcepicture.h"
#include "platform/graphics/pictures/vectorart.h"
#include "platform/kernel/characters.h"
#include "platform/window/core/host.h"
#include "platform/window/window.h"
#include <algorithm>
#include <atomic>
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include <string>

// Alpha and colour as layers have them.
static uint32_t layerColor(int32_t color, uint32_t alpha = 0xFF)
{
    return color == NO_COLOR ? 0 : alpha << 24 | static_cast<uint32_t>(color);
}

static void drawOver(SpaceHandle space, const PelRect& place, const graphics::Layer& layer,
                     double scale = 1)
{
    if (isEmpty(place))
        return;
    graphics::Artwork artwork{.size = sizeOf(place)};
    graphics::drawLayers(artwork, std::span(&layer, 1), scale);
    graphics::drawArtwork(space, {place.left, place.bottom}, artwork);
}

// The quarter of a plate that has nothing but corners.
static void drawCorner(SpaceHandle space, PelPoint at, bool isRight, bool isLower, int32_t radius,
                       Corner corner, graphics::Layer layer)
{
    // In half pels, since the line is drawn along its middle.
    const auto width = static_cast<int32_t>(layer.width);
    const int32_t x = width - 2 * isRight * radius, y = width - 2 * isLower * radius;
    const int32_t middle = 2 * radius - width, size = 2 * middle;
    char path[200];
    if (corner == Corner::round)
        snprintf(path, sizeof path, "R %d %d %d %d %d", x, y, size, size, middle);
    else
        snprintf(path, sizeof path, "M %d %d L %d %d L %d %d L %d %d Z", x + middle, y, x + size,
                 y + middle, x + middle, y + size, x, y + middle);
    layer.path = path;
    layer.width *= 2;
    drawOver(space, {at.x, at.y, at.x + radius, at.y + radius}, layer, 0.5);
}

// Windows may be large: only the corners are drawings, the rest is filled.
void drawPlate(SpaceHandle space, const PelRect& place, int32_t radius, int32_t fill, int32_t line,
               Corner corner)
{
    if (isEmpty(place))
        return;
    const auto [left, bottom, right, top] = place;
    const int32_t width = line == NO_COLOR ? 0 : scaled(1);
    constexpr int32_t roundest = 1000; // which is more than anybody sees of a corner
    radius = std::clamp(radius, 0, std::min({(right - left) / 2, (top - bottom) / 2, roundest}));
    if (radius > 0)
        for (const bool isRight : {false, true})
            for (const bool isLower : {false, true})
                drawCorner(space,
                           {isRight ? right - radius : left, isLower ? bottom : top - radius},
                           isRight, isLower, radius, corner,
                           {nullptr, layerColor(fill), layerColor(line), double(width)});

    auto fillIn = [space](const PelRect& r, int32_t color) {
        if (color != NO_COLOR && !isEmpty(r))
            WinFillRect(space, &r, color);
    };
    const int32_t side = std::max(radius, width); // of a corner with the lines in it
    fillIn({left + width, bottom + side, right - width, top - side}, fill);
    fillIn({left + side, bottom + width, right - side, bottom + side}, fill);
    fillIn({left + side, top - side, right - side, top - width}, fill);
    fillIn({left + radius, bottom, right - radius, bottom + width}, line);
    fillIn({left + radius, top - width, right - radius, top}, line);
    fillIn({left, bottom + side, left + width, top - side}, line);
    fillIn({right - width, bottom + side, right, top - side}, line);
}

void drawVeil(SpaceHandle space, const PelRect& place, int32_t color)
{
    drawOver(space, place, {"R -1 -1 99999 99999 0", layerColor(color, 0x80), 0});
}

// Empty when there is no such bitmap.
static graphics::Artwork artworkOf(BitmapHandle bitmap, int32_t clear)
{
    constexpr uint32_t opaque = 0xFF000000;
    const auto picture = graphics::inOwnColors(graphics::pictureOf(bitmap));
    if (!picture)
        return {};
    graphics::Artwork artwork{.size = {picture->width, picture->height}};
    artwork.pels.assign(picture->pels.get(), picture->pels.get() + picture->pelCount());
    for (uint32_t& pel : artwork.pels) {
        pel |= opaque;
        if (clear != NO_COLOR && (pel == layerColor(clear) || pel == BARE_PAPER))
            pel = 0;
    }
    return artwork;
}

static void drawStretched(SpaceHandle space, const PelRect& place, const graphics::Artwork& artwork)
{
    if (!artwork.pels.empty() && !isEmpty(place))
        graphics::drawArtwork(space, {place.left, place.bottom}, resized(artwork, sizeOf(place)));
}

void drawStretched(SpaceHandle space, const PelRect& place, BitmapHandle bitmap, int32_t clear)
{
    drawStretched(space, place, artworkOf(bitmap, clear));
}

// As light as it was dark, in the same hue.
static uint32_t turnedOver(uint32_t pel)
{
    const auto [darkest, lightest] = std::minmax({pel >> 16 & 0xFF, pel >> 8 & 0xFF, pel & 0xFF});
    return pel + (0xFF - lightest - darkest) * 0x010101;
}

void drawLibraryPicture(SpaceHandle space, const PelRect& place, BitmapHandle bitmap)
{
    constexpr int32_t clear = 0xFF00FF;
    graphics::Artwork artwork = artworkOf(bitmap, clear);
    // Not at an edge, where a button that is down has its bar.
    const PelPoint middle{(place.left + place.right) / 2, (place.bottom + place.top) / 2};
    if (isDark(GpiQueryPel(space, &middle)))
        for (uint32_t& pel : artwork.pels)
            pel = pel ? turnedOver(pel) : 0;
    drawStretched(space, place, artwork);
}

int32_t lightnessOf(int32_t color)
{
    const int32_t red = color >> 16 & 0xFF, green = color >> 8 & 0xFF, blue = color & 0xFF;
    return (30 * red + 60 * green + 10 * blue) / 0xFF;
}

bool isDark(int32_t ground) { return lightnessOf(ground) < 50; }

bool isSeenOn(int32_t ground, int32_t letters)
{
    return std::abs(lightnessOf(letters) - lightnessOf(ground)) > 20;
}

bool isReadOn(int32_t ground, int32_t letters)
{
    return std::abs(lightnessOf(letters) - lightnessOf(ground)) > (isDark(ground) ? 20 : 40);
}

int32_t inkOn(int32_t ground)
{
    const int32_t usual = systemColor(SYSCLR_WINDOW_TEXT);
    if (isDark(ground) != isDark(usual))
        return usual;
    return isDark(ground) ? 0xFFFFFF : 0;
}

int32_t accentOn(int32_t ground, int32_t accent)
{
    if (!isDark(ground) || lightnessOf(accent) >= lightnessOf(ground) + 40)
        return accent;
    const int32_t red = accent >> 16 & 0xFF, green = accent >> 8 & 0xFF, blue = accent & 0xFF;
    const int32_t most = std::max({red, green, blue, 1});
    const auto raised = [=](int32_t part) { return part * 0xFF / most; };
    return raised(red) << 16 | raised(green) << 8 | raised(blue);
}

int32_t mixColors(int32_t one, int32_t other, int32_t percent)
{
    int32_t mixed = 0;
    for (int shift : {16, 8, 0}) {
        const int32_t a = one >> shift & 0xFF, b = other >> shift & 0xFF;
        mixed |= (a + (b - a) * percent / 100) << shift;
    }
    return mixed;
}

static void drawInMiddle(SpaceHandle space, const PelRect& place, const graphics::Artwork& artwork)
{
    const int32_t spareX = widthOf(place) - artwork.size.cx;
    const int32_t spareY = heightOf(place) - artwork.size.cy;
    graphics::drawArtwork(space, {place.left + spareX / 2, place.bottom + spareY / 2}, artwork);
}

void drawGlyph(SpaceHandle space, const PelRect& place, int32_t glyph, int32_t color, int32_t size)
{
    drawInMiddle(space, place, graphics::drawSystemGlyph(glyph, color, size));
}

PelSize largestIn(PelSize room, PelSize own)
{
    const double factor = std::min(double(room.cx) / own.cx, double(room.cy) / own.cy);
    return {std::max(static_cast<int32_t>(lround(own.cx * factor)), 1),
            std::max(static_cast<int32_t>(lround(own.cy * factor)), 1)};
}

bool drawIcon(SpaceHandle space, const PelRect& place, PointerHandle icon, IconSize wanted)
{
    PelSize size;
    if (!icon || !queryPointerSize(icon, size))
        return false;
    const PelSize room = sizeOf(place);
    const bool fits = size.cx <= room.cx && size.cy <= room.cy;
    if (room.cx > 0 && room.cy > 0 && (!fits || wanted == IconSize::largest))
        size = largestIn(room, size);
    graphics::Artwork artwork;
    if (!queryPointerArtwork(icon, artwork, size))
        return false;
    drawInMiddle(space, place, artwork);
    return true;
}

void drawPicture(SpaceHandle space, const PelRect& place, uint32_t picture)
{
    BitmapHeaderShort header{.length = sizeof header};
    if (drawIcon(space, place, picture) || !GpiQueryBitmapParameters(picture, &header))
        return;
    const int32_t width = header.width, height = header.height;
    const PelPoint at{place.left + (widthOf(place) - width) / 2,
                      place.bottom + (heightOf(place) - height) / 2};
    const PelPoint points[] = {at, {at.x + width - 1, at.y + height - 1}, {0, 0}, {width, height}};
    GpiWCBitBlt(space, picture, 4, points, ROP_SRCCOPY, SHRINK_IGNORE);
}

PelSize labelSize(SpaceHandle space, const char* text, uint32_t flags)
{
    constexpr int32_t wide = 1 << 20;
    PelRect extent{0, 0, wide, wide};
    WinDrawText(space, -1, text, &extent, 0, 0, TEXT_MEASURE | flags);
    return sizeOf(extent);
}

int32_t rowHeight(SpaceHandle space, bool needsHighRows)
{
    FontMetrics font{};
    GpiQueryFontMetrics(space, sizeof font, &font);
    return std::max({font.lMaxBaselineExt, needsHighRows ? font.lEmHeight * 8 / 5 : 0, 1});
}

int32_t rowHeightIn(SpaceHandle space, const char* text, int32_t room, int32_t rows)
{
    const int32_t usual = rowHeight(space, false);
    return rows > 1 && needsHighRows(text) ? std::clamp(room / rows, usual, rowHeight(space, true))
                                           : usual;
}

std::vector<LabelRow> rowsOfLabel(SpaceHandle space, std::string_view text, int32_t width,
                                  uint32_t flags)
{
    const uint32_t bidi = querySpaceBidi(space);
    std::vector<LabelRow> rows;
    for (std::string_view rest = text; !rest.empty();) {
        PelRect room{0, 0, width, 0};
        const int32_t used = WinDrawText(space, static_cast<int32_t>(rest.size()), rest.data(),
                                         &room, 0, 0, TEXT_MEASURE | TEXT_WORDBREAK | flags);
        if (used <= 0)
            break;
        const std::string_view row = rest.substr(0, static_cast<size_t>(used));
        const bool beginsLine = rows.empty() || rest.data()[-1] == '\n';
        rows.push_back({std::string(row.substr(0, row.find_last_not_of(" \t\r\n") + 1)),
                        beginsLine ? bidiOfRows(rest.data(), bidi) : rows.back().bidi});
        rest.remove_prefix(row.size());
    }
    return rows;
}

// As much of the beginning as there is room for, and dots; nothing where not even those fit.
static std::string shortened(SpaceHandle space, const std::string& text, int32_t width)
{
    auto upTo = [&](size_t length) {
        return text.substr(0, graphics::clusterStart(text, length)) + textOfCharacter(U'\u2026');
    };
    if (labelSize(space, upTo(0).c_str()).cx > width)
        return {};
    size_t fits = 0, tooLong = text.size();
    while (fits + 1 < tooLong) {
        const size_t middle = (fits + tooLong) / 2;
        (labelSize(space, upTo(middle).c_str()).cx <= width ? fits : tooLong) = middle;
    }
    return upTo(fits);
}

void drawLabel(SpaceHandle space, const PelRect& place, const char* text, int32_t color,
               uint32_t flags)
{
    PelRect where = place;
    const int32_t width = widthOf(place);
    const bool fits = labelSize(space, text, flags & TEXT_MNEMONIC).cx <= width;
    const std::string shown = fits ? text : shortened(space, text, width);
    WinDrawText(space, -1, shown.c_str(), &where, color, 0, TEXT_VCENTER | flags);
}

Clip::Clip(SpaceHandle space, const PelRect& place)
    : space(space), before(GpiQueryClipRegion(space)), region(GpiCreateRegion(space, 1, &place))
{
    if (before)
        GpiCombineRegion(space, region, region, before, COMBINE_AND);
    GpiSetClipRegion(space, region, nullptr);
}

Clip::~Clip()
{
    GpiSetClipRegion(space, before, nullptr);
    GpiDestroyRegion(space, region);
}
