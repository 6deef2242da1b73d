// Places and sizes as every drawing and window call takes them, in pels. y grows upwards. Programs
// get these records from points, sizes and rectangles, so they stand alone and are installed.
#pragma once
#include <stdint.h>

struct PelPoint
{
    int32_t x, y;
    bool operator==(const PelPoint&) const = default;
};

struct PelSize
{
    int32_t cx, cy;
    bool operator==(const PelSize&) const = default;
};

struct PelRect
{
    int32_t left, bottom, right, top; // right and top exclusive unless a call says otherwise
    bool operator==(const PelRect&) const = default;
};
