// What is measured in pels follows the scale of the screen.
#pragma once
#include "ipair.hpp"
#include "platform/window/window.h"
#include <algorithm>

inline long scaled(long usual)
{
    constexpr long usualIcon = 32;
    return usual * WinQuerySysValue(WINDOW_DESKTOP, SV_CXICON) / usualIcon;
}

// Pictures only grow by whole pels: anything else would blur or bend their lines.
inline ISize scaledPicture(const ISize& usual) { return usual * IPair(std::max(scaled(1), 1L)); }
