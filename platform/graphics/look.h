// The look of the system: its colours, measures and font, all in one place. Colours are red << 16 |
// green << 8 | blue.
#pragma once
#include "platform/graphics/pelrecords.h"
#include "platform/graphics/systemnumbers.h"
#include <mutex>
#include <span>
#include <stdlib.h>
#include <vector>

constexpr int32_t NO_COLOR = -1;

constexpr bool isSystemColor(int32_t index)
{
    return index >= SYSCLR_FIRST && index <= SYSCLR_LAST;
}
// As it is in force; 0 for an index that does not exist.
int32_t systemColor(int32_t index);
// What programs changed for all on the screen, from the first index on; NO_COLOR leaves it to the
// look.
std::vector<uint32_t> changedColors();
// True when some were others before.
bool useChangedColors(std::span<const uint32_t> colors);
// Who changes them or takes them from the screen holds this from reading to using: else one thread
// puts back what the other has just replaced.
extern std::mutex changedColorsMutex;

// A SystemMetric in pels at the scale in force; -1 for one that is no part of the look.
int32_t lookMetric(int32_t metric);
// The font of windows without a font parameter, as a font parameter's text.
const char* lookFont();

// How many pels stand for one of a usual screen, in percent. ORVIK_SCALE sets it; else the host's
// resolution decides.
int32_t lookScale();
inline int32_t scaled(int32_t pels) { return (pels * lookScale() + 50) / 100; }

// The mouse isn't always quite still during a click.
inline bool isSameSpot(PelPoint a, PelPoint b, int32_t reach = 4)
{
    const int32_t radius = scaled(reach);
    return abs(a.x - b.x) <= radius && abs(a.y - b.y) <= radius;
}
