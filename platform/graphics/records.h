// Numbers, handles and answers of the drawing calls.
#pragma once
#include "platform/graphics/pelrecords.h"

// A signed number with 16 binary places.
using Fixed = int32_t;
constexpr Fixed FIXED_ONE = 0x10000;

// Handles. 0 is none.
using SpaceHandle = uint32_t; // a presentation space: a place to draw, and how
using DeviceHandle = uint32_t;
using BitmapHandle = uint32_t;
using RegionHandle = uint32_t;
using PointerHandle = uint32_t; // a mouse pointer or an icon

// What drawing calls answer.
enum DrawAnswer : int32_t { DRAW_ERROR, DRAW_OK, DRAW_HIT };
