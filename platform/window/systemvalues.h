// The system's measures and colours as they are in force.
#pragma once
#include <stdint.h>

// 0 for an index that does not exist.
int32_t systemColor(int32_t index);
