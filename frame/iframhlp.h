// Help for the window that has the focus in a frame.
#pragma once
#include "iframe.hpp"

// True when the window, or one around it, has a help topic.
bool showHelp(IFrameWindow& frame, IEvent& event);
