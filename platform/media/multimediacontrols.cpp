#include "platform/media/multimediacontrols.h"

// The window system has the dial from its start, so that dialogs can hold dials.
bool WinRegisterCircularSlider() { return true; }

// There are no such controls.
bool WinRegisterSelectionSlider() { return false; }
bool WinRegisterGraphicButton() { return false; }
