// What a frame hears when it gets other settings for text that runs from right to left.
#pragma once

// True: hand them on to the parts now; false: the next change is for the frame alone.
constexpr unsigned long frameBidiMessage = 0xFFF3;

// With the code: hand them on to the tool bars that lie elsewhere.
constexpr unsigned long toolBarBidiMessage = 0xFFED, toolBarBidiCode = 9;
