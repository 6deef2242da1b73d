// Frames that run modally.
#pragma once
#include "platform/window/dialogs.h"

// A frame is being destroyed: if it runs modally, its loop ends and its owner takes over.
void endModalRun(WindowHandle frame);

bool runsModally(WindowHandle frame);
