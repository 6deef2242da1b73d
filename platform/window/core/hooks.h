// What the thread's programs want to hear of.
#pragma once
#include "platform/window/window.h"

// Newest first, until one answers true.
bool callHelpHooks(int32_t mode, uint32_t topic, uint32_t subtopic, const PelRect* rectangle);

LAYER_CALLS_BEGIN
// How many keys and mouse buttons the user has pressed so far.
uint32_t pressCount();
LAYER_CALLS_END
