// Makes the controls of multimedia programs known to the window system.
#pragma once
#include "platform/kernel/calls.h"
#include "platform/kernel/modulenames.h"

LAYER_CALLS_BEGIN
bool WinRegisterCircularSlider();
bool WinRegisterSelectionSlider();
bool WinRegisterGraphicButton();
LAYER_CALLS_END
