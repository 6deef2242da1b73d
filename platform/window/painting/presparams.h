// Presentation parameters: colours and fonts that windows carry or inherit.
#pragma once
#include "platform/window/core/core.h"

// These need the lock.

// The window's own value or the one it inherits; null when there is none.
const PresParam* findPresParam(const Window& window, uint32_t id);
// As a font parameter's text.
const char* fontOf(const Window& window);
