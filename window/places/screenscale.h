// What is measured in pels follows the scale of the screen.
#pragma once
#include "ipair.hpp"
#include "platform/window/window.h"

inline long scaled(long usual)
{
    constexpr long usualIcon = 32;
    return usual * WinQuerySysValue(WINDOW_DESKTOP, SV_CXICON) / usualIcon;
}

inline ISize scaled(const ISize& usual) { return {scaled(usual.width()), scaled(usual.height())}; }
