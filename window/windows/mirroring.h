// What is asked of every window, so without the services for text that runs from right to left.
#pragma once
#include "iwindow.hpp"
#include "platform/graphics/bidi.h"
#include "platform/window/window.h"

// Whether the first child lies on the right.
inline bool isMirrored(const IWindow& window)
{
    return WinQueryWindowULong(window.handle(), QWL_BIDI) & BIDI_MIRRORED;
}
inline bool hasBidiSettings(const IWindow& window)
{
    return WinQueryWindowULong(window.handle(), QWL_BIDI) != BIDI_STANDARD;
}
