// What the files of the frame class share.
#pragma once
#include "platform/window/accelerators.h"
#include "platform/window/frames.h"
#include "platform/window/windowclass.h"
#include <optional>

struct Frame : ClassData
{
    ~Frame() override;

    PointerHandle icon = 0;
    PointerHandle loadedIcon = 0;            // the class's own to destroy
    AccelTableHandle loadedAccelerators = 0; // the same; a program may have destroyed it
    std::optional<PelSize> border;           // as a program set it
    PelSize smallest{};                      // the same
    int32_t besideMenu = 0;                  // what a program's windows take of the menu bar's row
    bool flashLit = false;
};

bool isDialog(WindowHandle frame);

// The parts and their places.
PelSize borderOf(WindowHandle frame);
void formatFrame(WindowHandle frame);
size_t countParts(WindowHandle frame);
size_t placeParts(WindowHandle frame, WindowPosition* records, PelRect* client);
void calculateRect(WindowHandle frame, PelRect& rectangle, bool toClient);
void paintFrame(WindowHandle frame);

// The frame's own place.
void minimizeFrame(WindowHandle frame);
void maximizeFrame(WindowHandle frame);
void restoreFrame(WindowHandle frame);
void hideFrame(WindowHandle frame); // for the user, who may want it back
// It is hidden, but the user has fetched it from the host's task bar.
void showBroughtBack(WindowHandle frame);
// What the user can size the frame down to.
PelSize smallestSizeOf(WindowHandle frame);
void describeTracking(WindowHandle frame, uint32_t flags, TrackInfo& info);
bool trackFrame(WindowHandle frame, uint32_t flags);
// The edges that a press at the point would pull at.
uint32_t edgesAt(WindowHandle frame, MessageWord point);
// A frame that comes up with its title bar out of sight, where nobody could move it, or larger than
// the screen comes into the screen. So does one that its owner took to an edge while it was hidden.
void keepInReach(WindowHandle frame, WindowPosition& wanted);
// Owned frames stay above their owner, go where it goes, and are out of sight when it is.
void takeOwnedAlong(WindowHandle frame, const WindowPosition& now, const WindowPosition& before);

// Keys that nothing inside the frame wanted. True: used.
bool useFrameKey(WindowHandle frame, MessageWord p1, MessageWord p2);
// As the focus has left a window in the frame, or one outside of it: 0.
void moveEmphasis(WindowHandle frame, WindowHandle from);
// Who had the focus last; 0 while that one can't take it.
WindowHandle lastItemIn(WindowHandle frame);
// Where the focus goes when the frame itself gets it; 0: it stays.
WindowHandle focusHeirOf(WindowHandle frame);
void passFocusOn(WindowHandle frame); // if it has the focus itself
