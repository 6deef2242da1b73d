// Leads the user on from a control that is full or disabled.
#pragma once
#include "ihandle.hpp"
#include "platform/window/window.h"

// As if the Tab key was pressed in it.
inline void pressTab(const IWindowHandle& control)
{
    control.sendEvent(WM_CHAR, KEY_VIRTUAL, IEventData(0, VK_TAB));
}
