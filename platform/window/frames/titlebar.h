// What all that lies in a frame's title bar has in common.
#pragma once
#include "platform/window/window.h"

// The colours in force, by the title bar's own parameters and whether the frame is active.
struct TitleColors
{
    explicit TitleColors(WindowHandle frame);
    int32_t ground, text, textGround;
    int32_t edge; // towards what lies below
};

// Higher than usual where the title's font needs it; all in the bar grows with it.
int32_t titleHeight(WindowHandle frame);
int32_t grownWithTitle(WindowHandle frame, int32_t pels);
// The title bar, and all that takes its colours from it.
void repaintTitle(WindowHandle frame);
void paintTitleGround(SpaceHandle space, PelSize size, const TitleColors& colors);
