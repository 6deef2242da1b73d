// The system's measures and colours as they are in force.
#pragma once
#include <span>
#include <stdint.h>

// 0 for an index that does not exist.
int32_t systemColor(int32_t index);
// Takes the colours that programs on the same screen changed. True when some were others before.
bool useSharedColors(std::span<const uint32_t> colors);
void tellOfSystemColors();
