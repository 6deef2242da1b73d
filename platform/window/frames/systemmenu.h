// The menu at the left end of a title bar, with what can be done to the frame.
#pragma once
#include "platform/window/window.h"

// 0 when it can't be made.
WindowHandle makeSystemMenu(WindowHandle frame);
// Until it closes, the items that don't apply now can't be chosen. Close is the program's matter.
void greySystemMenu(WindowHandle frame, WindowHandle menu);
void ungreySystemMenu(WindowHandle menu);
// Does the menu have its Close item enabled? True for a frame without one.
bool canCloseFrame(WindowHandle frame);
