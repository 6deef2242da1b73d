// Some windows only name the bitmaps that they show.
#pragma once
#include "iguihndl.hpp"
#include "ireshndl.hpp"

// The bitmap stays loaded for as long as the window lasts, whatever becomes of objects for it.
void keepWithWindow(const IWindowHandle& window, const IBitmapHandle& bitmap);
