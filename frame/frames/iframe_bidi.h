// A frame hands its settings for text that runs from right to left on to what lies in it.
#pragma once

class IEvent;

// Of a change of the frame's settings, or of the work that such a change leaves for later.
void followBidiChange(const IEvent& event);
