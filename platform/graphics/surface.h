// What the window system hands to the drawing side: pictures, and where a window lies in one.
#pragma once
#include "platform/graphics/records.h"
#include <atomic>
#include <memory>
#include <mutex>
#include <pixman.h>

// The picture of one top-level window, or of the whole screen when there is no display. All windows
// inside it draw into it.
struct Surface
{
    std::mutex lock;            // for one drawing call; also while the picture is resized or shown
    uint32_t* pixels = nullptr; // xRGB, top row first
    int32_t width = 0, height = 0;
    int32_t stride = 0;       // pels from row to row
    pixman_region32_t damage; // drawn since it was last shown; y upwards like every region here
};

// Where a window lies in its surface. The window system changes it under the surface's lock and
// then raises the change count; a space looks at the count before it draws. Spaces may outlive the
// window.
struct WindowPlace
{
    std::atomic<uint32_t> changes{0};
    Surface* surface =
        nullptr;       // null while nothing of the window shows: drawing succeeds and goes nowhere
    PelPoint origin{}; // the window's lower left pel, from the surface's lower left
    PelSize size{};
    pixman_region32_t visible; // in the surface's coordinates
};

// A presentation space in its default state. The font is a window's font text ("10.Helv.Bold"), or
// null for the system font. The window system's WinGetPS, WinBeginPaint and their like stand on
// these.
uint32_t openSpace(std::shared_ptr<WindowPlace> place, const char* font);
bool closeSpace(uint32_t space);
