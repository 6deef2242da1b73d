// A presentation space of the desktop, for the time of a scope: for measuring and for looking up
// what no window has a part in.
#pragma once
#include "platform/window/window.h"

class IDesktopSpace
{
public:
    IDesktopSpace() = default;
    IDesktopSpace(const IDesktopSpace&) = delete;
    ~IDesktopSpace() { WinReleasePS(space); }
    operator SpaceHandle() const { return space; }

private:
    const SpaceHandle space = WinGetPS(WINDOW_DESKTOP);
};
