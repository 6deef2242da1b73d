// The focus among the children of canvases.
#pragma once
#include "ihandle.hpp"

// As the Tab key gives it. View ports around the window scroll until it shows.
void focusInSight(const IWindowHandle& window);
