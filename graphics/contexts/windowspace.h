// A presentation space of a window for the time of a scope. The desktop's serves for measuring, and
// for what no window has a part in.
#pragma once
#include "platform/window/window.h"

class IWindowSpace
{
public:
    explicit IWindowSpace(WindowHandle window = WINDOW_DESKTOP) : space(WinGetPS(window)) {}
    IWindowSpace(const IWindowSpace&) = delete;
    ~IWindowSpace() { WinReleasePS(space); }
    operator SpaceHandle() const { return space; }

private:
    const SpaceHandle space;
};
