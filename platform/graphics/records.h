// Points, sizes and rectangles as every drawing and window call takes them. y grows upwards.
#pragma once
#include <stdint.h>

struct PelPoint
{
    int32_t x, y;
};

struct PelSize
{
    int32_t cx, cy;
};

struct PelRect
{
    int32_t left, bottom, right, top; // right and top exclusive unless a call says otherwise
};
