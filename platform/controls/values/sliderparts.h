// What the files of the slider share.
#pragma once
#include "platform/controls/common/control.h"
#include "platform/controls/slider.h"
#include <map>
#include <optional>

namespace slider {

enum : int32_t { NO_TICK = -1, UNKNOWN = -1 };

struct Tick
{
    int32_t length = 0;
    std::string text;
};

struct Scale
{
    std::vector<Tick> ticks;
    int32_t spacing = 0;
    int32_t reach = UNKNOWN;             // across, from the arm to the end of the longest text
    int32_t firstText = 0, lastText = 0; // along, from the tick to the end of its text
};

// So many pels from home, while the arm could travel so far. It goes along with ticks that are
// spread over the shaft when that grows or shrinks.
struct Spot
{
    int32_t offset = 0, travel = 0; // 0: there was no size yet
};

struct Slider : ControlData
{
    Scale scales[2];
    int32_t tick = 0; // of the arm; NO_TICK: it stands at the spot
    Spot spot;
    std::map<uint32_t, Spot> detents; // where a dragged arm likes to stop
    uint32_t lastDetent = 0;
    PelSize armSize{}; // along and across the shaft; 0: usual
    int32_t shaftBreadth = 0;
    std::optional<PelPoint> shaftPlace;
    bool isDragging = false;
    int32_t grip = 0;   // where the arm is held, from its middle
    int32_t button = 0; // that is pressed: 1 leads away from home
};

inline Slider& sliderOf(WindowHandle window) { return dataOf<Slider>(window); }
Scale& primaryScale(WindowHandle window);
void changeScales(WindowHandle window); // after a change of their ticks or the font

// "Along" is to the right or upwards, "across" upwards or to the right.
struct Layout
{
    bool isVertical, isHomeLast;
    int32_t start, length; // of the shaft, along
    int32_t middle;        // of the shaft, across
    int32_t breadth;
    PelSize arm;
    int32_t travel;
    int32_t buttonSize, buttonStart;

    explicit Layout(WindowHandle window);

    PelRect rect(int32_t from, int32_t to, int32_t low, int32_t high) const;
    PelRect shaft() const;
    // Where the arm's middle is at an offset, and back.
    int32_t placeOf(int32_t offset) const;
    int32_t offsetAt(int32_t place) const;
    PelRect armAt(int32_t offset) const;
    // 1 leads away from home, -1 back.
    PelRect button(int32_t which) const;
    int32_t along(PelPoint point) const { return isVertical ? point.y : point.x; }
};

int32_t tickOffset(const Scale& scale, int32_t tick, const Layout& layout);
int32_t offsetOf(WindowHandle window, const Spot& spot, const Layout& layout);
int32_t armOffset(WindowHandle window, const Layout& layout);
int32_t nearestTick(WindowHandle window, int32_t offset, const Layout& layout);

void paint(WindowHandle window);

}
