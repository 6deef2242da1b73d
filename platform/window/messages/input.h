// From what the user does to messages for the window that is meant.
#pragma once
#include "platform/window/core/inputevent.h"

// From any thread to the thread whose window is meant.
void queueInput(const InputEvent& event);
// The user closes a top-level window by the host's means.
void requestClose(WindowHandle topLevel);
// The host's screen is gone: every window is asked to close, from the top, and then the loops end.
void loseScreen();
// Finds the window for an event that has come to the calling thread, and the messages for it.
void resolveInput(const InputEvent& event);

// As the host says, maybe of another program. 0: none, or there is no host.
WindowHandle topLevelUnderPointer();
// What a drag is over: the deepest window that shows there, if it takes input; 0 = none of ours.
// The host may know the top-level window.
WindowHandle targetAt(WindowHandle topLevel, PelPoint onDesktop);

// The user may prefer to drag with button 1: ORVIK_DRAG_BUTTON=1.
int32_t dragButton();
// No release will come for the last press: who holds the pointer since then lets go, and has no
// click.
void endPress(WindowHandle holder);
