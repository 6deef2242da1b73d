// Help for the window that has the focus in a frame.
#pragma once

class IEvent;

// True when the window, or one around it, has a help topic.
bool showHelp(IEvent& event);
