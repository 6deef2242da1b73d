// What the window system hands to the drawing side: pictures, and where a window lies in one.
#pragma once
#include "platform/graphics/records.h"
#include <atomic>
#include <memory>
#include <mutex>
#include <pixman.h>
#include <vector>

// The picture of one top-level window, or of the whole screen when there is no display. All windows
// inside it draw into it.
struct Surface
{
    std::mutex lock;            // for one drawing call; also while the picture is resized or shown
    uint32_t* pixels = nullptr; // xRGB, top row first
    int32_t width = 0, height = 0;
    int32_t stride = 0;         // pels from row to row
    pixman_region32_t damage{}; // drawn since it was last shown; y upwards like every region here

    Surface() { pixman_region32_init(&damage); }
    ~Surface() { pixman_region32_fini(&damage); }
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;
};

// Where a window lies in its surface. The window system changes it under the locks of its surface
// and its own, taken in this order, and raises the change count before it lets go of them; a space
// looks at the count before it draws. Spaces may outlive the window.
struct WindowPlace
{
    std::atomic<uint32_t> changes{0};
    std::atomic<bool> isPainted{false}; // the window is being painted, so all is drawn anew
    std::mutex lock;                    // for the members below
    std::shared_ptr<Surface> surface;   // null while nothing of the window shows: drawing succeeds
                                        // and goes nowhere
    PelPoint origin{};           // the window's lower left pel, from the surface's lower left
    pixman_region32_t visible{}; // in the surface's coordinates

    PelSize size{}; // of the window, set before the space is opened: letters stay inside it

    // The whole screen, where each window has a surface of its own, is the places of these windows
    // seen from the screen's corner, the lowest first. Set before the space is opened.
    std::vector<std::shared_ptr<WindowPlace>> parts;

    WindowPlace() { pixman_region32_init(&visible); }
    ~WindowPlace() { pixman_region32_fini(&visible); }
    WindowPlace(const WindowPlace&) = delete;
    WindowPlace& operator=(const WindowPlace&) = delete;
};

// A presentation space in its default state. The font is a window's font text ("10.Helv.Bold"), or
// null for the system font. Without a place the space measures and looks up colours, and drawing
// goes nowhere. A limit, in the window's coordinates, is copied and clips whatever the program
// selects. The window system's WinGetPS, WinBeginPaint and their like stand on these.
SpaceHandle openSpace(std::shared_ptr<WindowPlace> place, const char* font,
                      const pixman_region32_t* limit = nullptr);
// False when the space is not open. Bitmaps and memory spaces are not closed by this.
bool closeSpace(SpaceHandle space);

// For calls that fill a program's region, as WinQueryUpdateRegion does. False when it is gone.
bool setRegionShape(RegionHandle region, const pixman_region32_t* shape);
