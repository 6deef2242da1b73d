// Presentation spaces of windows: where a window may draw.
#pragma once
#include "platform/window/core/core.h"

// All of these need the lock.

// The limit is in the window's coordinates; null: all of it.
SpaceHandle openWindowSpace(const Window& window, const Area* limit);
// After any change of what shows where: open spaces follow it.
void placeSpaces();
bool hasOpenSpaces();
// After the window's painting has begun or ended.
void tellSpacesOfPainting(const Window& window);
// Fills a part of the screen in memory that no window covers.
void paintDesktop(Area area);
