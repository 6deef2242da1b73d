// The scroll bars that a control has inside, and drawing in what they leave free.
#pragma once
#include "platform/controls/common/control.h"
#include "platform/graphics/regions.h"
#include "platform/window/scrolling.h"

// The control hears of them directly and, when the wheel turns, by message.
WindowHandle makeScrollBar(WindowHandle control, bool isVertical, PartReport report);
void putScrollBar(WindowHandle bar, const PelRect& place, bool isShown);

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
