// The look of the system: its colours, measures and fonts, all in one place.
#pragma once
#include "platform/graphics/records.h"

// Colour of a SystemColorIndex as the look has it, before a program changed it.
int32_t lookColor(int32_t index);
// A SystemMetric in pels at the scale in force; -1 for one that is no part of the look.
int32_t lookMetric(int32_t metric);
// The font of windows without a font parameter, as a font parameter's text.
const char* lookFont();

// How many pels stand for one of a usual screen, in percent. ORVIK_SCALE sets it; else the host's
// resolution decides.
int32_t lookScale();
void setLookScale(int32_t percent);
inline int32_t scaled(int32_t pels) { return (pels * lookScale() + 50) / 100; }
