// A frame hands its settings for text that runs from right to left on to what lies in it.
#pragma once

class IEvent;

// To the frame. True: hand them on now; false: the next change is for the frame alone.
constexpr unsigned long frameBidiMessage = 0xFFF3;

// Of a change of the frame's settings, or of the work that such a change leaves for later.
void followBidiChange(const IEvent& event);
