#include "platform/window/drawing.h"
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
#include <stdio.h>
#include <stdlib.h>
#include <string>

namespace {

struct Color
{
    int32_t index;
    int32_t rgb;
};

// Light greys with a touch of blue, near-black text, one blue accent.
enum Palette : int32_t {
    PAPER = 0xFFFFFF,
    GROUND = 0xF3F4F6,  // windows and dialogs
    FACE = 0xE9EBEE,    // buttons, menus, tool bars
    LINE = 0xB4BAC3,    // edges of what can be pressed or typed into
    OUTLINE = 0x8B93A0, // edges of windows
    INK = 0x1D2229,
    FADED = 0x8A919C, // what can't be used now
    ACCENT = 0x2867B2,
};

constexpr Color colors[] = {
    {SYSCLR_FIELD_BACKGROUND, PAPER},
    {SYSCLR_MENU_DISABLED, FADED},
    {SYSCLR_MENU_HILITE, PAPER},
    {SYSCLR_MENU_HILITE_BACKGROUND, ACCENT},
    {SYSCLR_PAGE, GROUND},
    {SYSCLR_FIELD_DECORATION, 0xC9CED6},
    {SYSCLR_BUTTON_LIGHT, PAPER},
    {SYSCLR_BUTTON_FACE, FACE},
    {SYSCLR_BUTTON_DARK, LINE},
    {SYSCLR_BUTTON_DEFAULT, ACCENT},
    {SYSCLR_TITLE_BOTTOM, 0xD3D7DD},
    {SYSCLR_SHADOW, 0x9AA2AE},
    {SYSCLR_DIALOG, GROUND},
    {SYSCLR_HILITE_TEXT, PAPER},
    {SYSCLR_HILITE_BACKGROUND, ACCENT},
    {SYSCLR_INACTIVE_TITLE_TEXT_BACKGROUND, GROUND},
    {SYSCLR_ACTIVE_TITLE_TEXT_BACKGROUND, 0xDCE3EC},
    {SYSCLR_INACTIVE_TITLE_TEXT, FADED},
    {SYSCLR_ACTIVE_TITLE_TEXT, INK},
    {SYSCLR_OUTPUT_TEXT, 0x39414D},
    {SYSCLR_STATIC_TEXT, INK},
    {SYSCLR_DESKTOP, 0x5B7084},
    {SYSCLR_HALFTONE_FRAME, LINE},
    {SYSCLR_ACTIVE_TITLE, 0xDCE3EC},
    {SYSCLR_INACTIVE_TITLE, GROUND},
    {SYSCLR_MENU, FACE},
    {SYSCLR_WINDOW, GROUND},
    {SYSCLR_FRAME, OUTLINE},
    {SYSCLR_MENU_TEXT, INK},
    {SYSCLR_WINDOW_TEXT, INK},
    {SYSCLR_ACTIVE, ACCENT},
    {SYSCLR_INACTIVE, LINE},
};

struct Metric
{
    int32_t number;
    int32_t pels; // at 100 percent
};

constexpr Metric metrics[] = {
    {SV_CXSIZEBORDER, 4},    {SV_CXVSCROLL, 16}, {SV_CYHSCROLL, 16}, {SV_CYVSCROLLARROW, 16},
    {SV_CXHSCROLLARROW, 16}, {SV_CXBORDER, 1},   {SV_CYBORDER, 1},   {SV_CYTITLEBAR, 28},
    {SV_CYVSLIDER, 24},      {SV_CXHSLIDER, 24}, {SV_CXICON, 32},    {SV_CYICON, 32},
    {SV_CXPOINTER, 32},      {SV_CYPOINTER, 32},
};

}

int32_t lookColor(int32_t index)
{
    for (const Color& color : colors)
        if (color.index == index)
            return color.rgb;
    return GROUND;
}

int32_t lookMetric(int32_t number)
{
    for (const Metric& metric : metrics)
        if (metric.number == number)
            return scaled(metric.pels);
    return -1;
}

const char* lookFont() { return "10.Helv"; }

static std::atomic<int32_t> scale; // 0 = not known yet

void setLookScale(int32_t percent) { scale = std::clamp(percent, 100, 400); }

// Steps of a quarter keep lines crisp.
static int32_t scaleOfHost()
{
    constexpr int32_t usualResolution = 96, step = 25;
    const int32_t percent = screen().dotsPerInch * 100 / usualResolution;
    return (percent + step / 2) / step * step;
}

int32_t lookScale()
{
    if (!scale) {
        const char* wanted = getenv("ORVIK_SCALE");
        const int32_t percent = wanted ? atoi(wanted) : 0;
        setLookScale(percent ? percent : scaleOfHost());
    }
    return scale;
}

// Alpha and colour as layers have them.
static uint32_t layerColor(int32_t color, uint32_t alpha = 0xFF)
{
    return color == NO_COLOR ? 0 : alpha << 24 | static_cast<uint32_t>(color);
}

static void drawOver(SpaceHandle space, const PelRect& place, const graphics::Layer& layer,
                     double scale = 1)
{
    if (graphics::isEmpty(place))
        return;
    graphics::Artwork artwork{.size = {place.right - place.left, place.top - place.bottom}};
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
    if (graphics::isEmpty(place))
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
        if (color != NO_COLOR && !graphics::isEmpty(r))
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

void drawStretched(SpaceHandle space, const PelRect& place, BitmapHandle bitmap, int32_t clear)
{
    constexpr uint32_t opaque = 0xFF000000;
    const auto picture = graphics::pictureOf(bitmap);
    if (!picture || graphics::isEmpty(place))
        return;
    graphics::Artwork artwork{.size = {picture->width, picture->height}};
    artwork.pels.assign(picture->pels.get(), picture->pels.get() + picture->pelCount());
    for (uint32_t& pel : artwork.pels) {
        pel |= opaque;
        if (clear != NO_COLOR && (pel == layerColor(clear) || pel == BARE_PAPER))
            pel = 0;
    }
    graphics::drawArtwork(space, {place.left, place.bottom},
                          resized(artwork, {place.right - place.left, place.top - place.bottom}));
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
    const int32_t spareX = place.right - place.left - artwork.size.cx;
    const int32_t spareY = place.top - place.bottom - artwork.size.cy;
    graphics::drawArtwork(space, {place.left + spareX / 2, place.bottom + spareY / 2}, artwork);
}

void drawGlyph(SpaceHandle space, const PelRect& place, int32_t glyph, int32_t color, int32_t size)
{
    drawInMiddle(space, place, graphics::drawSystemGlyph(glyph, color, size));
}

bool drawIcon(SpaceHandle space, const PelRect& place, PointerHandle icon, IconSize wanted)
{
    graphics::Artwork artwork;
    if (!icon || !queryPointerArtwork(icon, artwork))
        return false;
    const int32_t room = std::min(place.right - place.left, place.top - place.bottom);
    const int32_t largest = std::max(artwork.size.cx, artwork.size.cy);
    if (room > 0 && (largest > room || wanted == IconSize::largest))
        artwork = resized(artwork, {std::max(artwork.size.cx * room / largest, 1),
                                    std::max(artwork.size.cy * room / largest, 1)});
    drawInMiddle(space, place, artwork);
    return true;
}

PelSize labelSize(SpaceHandle space, const char* text, uint32_t flags)
{
    constexpr int32_t wide = 1 << 20;
    PelRect extent{0, 0, wide, wide};
    WinDrawText(space, -1, text, &extent, 0, 0, TEXT_MEASURE | flags);
    return {extent.right - extent.left, extent.top - extent.bottom};
}

// As much of the beginning as there is room for, and dots; nothing where not even those fit.
static std::string shortened(SpaceHandle space, const std::string& text, int32_t width)
{
    auto upTo = [&](size_t length) {
        return text.substr(0, wholeCharacters(text.c_str(), length)) + textOfCharacter(U'\u2026');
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
    const int32_t width = place.right - place.left;
    const bool fits = labelSize(space, text, flags & TEXT_MNEMONIC).cx <= width;
    const std::string shown = fits ? text : shortened(space, text, width);
    WinDrawText(space, -1, shown.c_str(), &where, color, 0, TEXT_VCENTER | flags);
}
