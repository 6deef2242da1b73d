// The list of this program's windows, from which the user brings one to the front.
#pragma once
#include "platform/window/records.h"

// At the frame's upper left corner.
void showWindowList(WindowHandle frame);
