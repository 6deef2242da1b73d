// The buttons at the right end of a title bar.
#pragma once
#include "platform/window/window.h"

enum FrameButton : uint32_t {
    BUTTON_HIDE = 1,
    BUTTON_MINIMIZE = 2,
    BUTTON_MAXIMIZE = 4, // restores when there is something to restore
    BUTTON_CLOSE = 8,
};

// It has the button for it or a border that can be dragged.
bool canMaximizeFrame(WindowHandle frame);
// It has the button for it. A dialog without one would leave its owner locked.
bool canMinimizeFrame(WindowHandle frame);
// The same. Desktops don't show hidden windows anywhere, so the user could not get back one whose
// program doesn't see to that.
bool canHideFrame(WindowHandle frame);

// FrameButton bits are the control data.
int32_t frameButtonsWidth(WindowHandle buttons);
