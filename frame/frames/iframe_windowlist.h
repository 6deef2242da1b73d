// A frame's entry in the window list.
#pragma once
#include "istring.hpp"
#include "platform/window/window.h"

void setTitle(SwitchEntry& entry, const IString& title);
