/*
 * Supplies the colours, measures, font and scale of the window system. systemColor() prefers a
 * colour that a program has changed and falls back to the built-in table, while changedColors()
 * and useChangedColors() hand the whole set of changes out and in. Measures are stored for 100
 * percent and scaled as they are asked for. The scale is settled at its first use and then stays
 * the same.
 */
#include "platform/graphics/look.h"
#include "platform/graphics/screen.h"
#include <algorithm>
#include <atomic>
#include <stdlib.h>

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

static int32_t lookColor(int32_t index)
{
    for (const Color& color : colors)
        if (color.index == index)
            return color.rgb;
    // An index without an entry in the table gets the colour of windows.
    return GROUND;
}

// ---- What programs changed

namespace {

struct ChangedColors
{
    static constexpr size_t COUNT = SYSCLR_LAST - SYSCLR_FIRST + 1;
    // Atomic, so that systemColor() can read one without a lock. That covers single colours only:
    // a reader may meet a set that is half replaced.
    std::atomic<int32_t> colors[COUNT];
    ChangedColors()
    {
        for (auto& color : colors)
            color = NO_COLOR;
    }
};

}

std::mutex changedColorsMutex;

static ChangedColors& changed()
{
    // Never deleted, so colours can still be asked for while the program's static objects are
    // being destroyed.
    static ChangedColors& only = *new ChangedColors;
    return only;
}

int32_t systemColor(int32_t index)
{
    if (!isSystemColor(index))
        return 0;
    const int32_t color = changed().colors[index - SYSCLR_FIRST];
    // A negative entry means that no program has changed this colour.
    return color < 0 ? lookColor(index) : color;
}

std::vector<uint32_t> changedColors()
{
    // Has one entry for each index, unchanged ones included, which is the length that
    // useChangedColors() insists on.
    return {std::begin(changed().colors), std::end(changed().colors)};
}

// Returns whether any colour differs from before. A set of the wrong length is refused before
// anything is changed, also with false.
bool useChangedColors(std::span<const uint32_t> colors)
{
    if (colors.size() != ChangedColors::COUNT)
        return false;
    bool isNew = false;
    for (size_t i = 0; i < colors.size(); ++i) {
        const auto given = static_cast<int32_t>(colors[i]);
        // A set top bit makes the number negative and brings the built-in colour back; otherwise
        // the top byte is dropped, so that a stored colour can't look like an unchanged one.
        const int32_t color = given < 0 ? NO_COLOR : given & 0xFFFFFF;
        isNew |= changed().colors[i].exchange(color) != color;
    }
    return isNew;
}

// ---- Measures

int32_t lookMetric(int32_t number)
{
    for (const Metric& metric : metrics)
        if (metric.number == number)
            return scaled(metric.pels);
    // No measure in the table is negative, so -1 tells the caller that the number is unknown here.
    return -1;
}

const char* lookFont() { return "10.Helv"; }

// Steps of a quarter keep lines crisp.
static int32_t scaleOfHost()
{
    constexpr int32_t usualResolution = 96, step = 25;
    const int32_t percent = screen().dotsPerInch * 100 / usualResolution;
    // Adding half a step rounds to the nearest one: 110 dots per inch are 114 percent, and (114 +
    // 12) / 25 * 25 makes 125.
    return (percent + step / 2) / step * step;
}

int32_t lookScale()
{
    static std::atomic<int32_t> scale; // 0 = not known yet
    if (!scale) {
        const char* wanted = getenv("ORVIK_SCALE");
        const int32_t percent = wanted ? atoi(wanted) : 0;
        // A missing, zero or unreadable wish leaves the choice to the host, and only then is the
        // screen needed. A wish isn't rounded to quarters, but the limits hold for both, so 50
        // becomes 100. They also keep the result from being 0, which would mean not known.
        scale = std::clamp(percent ? percent : scaleOfHost(), 100, 400);
    }
    return scale;
}
