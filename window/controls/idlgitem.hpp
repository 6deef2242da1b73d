// Walks through the items of a dialog or canvas, as the tab and cursor keys do.
#pragma once
#include "iguihndl.hpp"

// The code is a DialogItemCode of the window system. Tab items that can't take the focus are passed
// over: disabled ones, windows without an object, canvases with nothing to stop at. 0: no item.
IWindowHandle enumDialogItem(const IWindowHandle& dialog, const IWindowHandle& item,
                             unsigned long code);
