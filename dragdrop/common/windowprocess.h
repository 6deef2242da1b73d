// Whose window it is.
#pragma once
#include "iguihndl.hpp"
#include "platform/window/window.h"

// 0 when it has gone.
inline uint32_t processOf(const IWindowHandle& window)
{
    uint32_t process = 0;
    WinQueryWindowProcess(static_cast<WindowHandle>(window.value()), &process, nullptr);
    return process;
}
