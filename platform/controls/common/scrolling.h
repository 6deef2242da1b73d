// The scroll bars that a control has inside.
#pragma once
#include "platform/controls/common/control.h"
#include "platform/window/scrolling.h"

// The control hears of them directly and, when the wheel turns, by message.
WindowHandle makeScrollBar(WindowHandle control, bool isVertical, PartReport report);
void putScrollBar(WindowHandle bar, const PelRect& place, bool isShown);
