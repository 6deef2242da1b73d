// What the user works with is to be in sight.
#pragma once
#include "ihandle.hpp"

// View ports around the window scroll until it shows.
void bringInSight(const IWindowHandle& window);
