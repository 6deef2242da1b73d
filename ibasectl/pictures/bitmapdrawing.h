// Bitmaps as the controls draw them: stretched over all of a window.
#pragma once
#include "ipair.hpp"
#include "platform/graphics/graphics.h"

class IWindow;

// 0 by 0 when there is no such bitmap.
ISize sizeOf(BitmapHandle bitmap);
// The picture on a disabled button fades into its face.
void fadeWithButton(const IWindow& picture, SpaceHandle space);
// The rows from the first one on, counted upwards.
void drawOver(const ISize& window, SpaceHandle space, BitmapHandle bitmap, long firstRow,
              const ISize& part, std::int32_t operation);
