// The scroll bars that a control has inside, and drawing in what they leave free.
#pragma once
#include "platform/controls/common/control.h"
#include "platform/graphics/regions.h"

// The control hears of them directly and, when the wheel turns, by message.
WindowHandle makeScrollBar(WindowHandle control, bool isVertical, PartReport report);
void putScrollBar(WindowHandle bar, const PelRect& place, bool isShown);

// A range from 0 on. Bars count to 65535; longer ranges go in larger steps.
struct Scrolling
{
    int32_t position, last;
    int32_t visible; // at once
    int32_t line = 1;

    void show(WindowHandle bar) const;
    // The position that a report of the bar asks for.
    int32_t after(uint32_t code, int32_t reported) const;

private:
    int32_t unit() const { return last / 0xFFFF + 1; }
};

// What is drawn during its life stays in the place, and in that of a clip around it.
class Clip
{
public:
    Clip(SpaceHandle space, const PelRect& place);
    ~Clip();
    Clip(const Clip&) = delete;
    Clip& operator=(const Clip&) = delete;

private:
    const SpaceHandle space;
    const RegionHandle before, region;
};
