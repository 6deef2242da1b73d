// The screen that tests see: the same code as with a display, in memory. Input comes in as an X
// server would send it; positions are desktop coordinates.
#pragma once
#include "platform/window/window.h"

LAYER_CALLS_BEGIN
// Before the first window call that needs a screen.
bool testScreenOpen(int32_t width, int32_t height);

void testPointerTo(int32_t x, int32_t y);
void testButton(int32_t button, bool down); // 1 left, 2 middle, 3 right, 4 and 5 the wheel
// A key by its X name ("a", "Return", "Shift_L", "F10"), on a US keyboard.
void testKey(const char* name, bool down);
void testClick(int32_t x, int32_t y, int32_t button);
// With the modifiers in front: "Shift+Tab", "Alt+F4".
void testStroke(const char* keys);
void testType(const char* text);
// The user closes a top-level window by the host's means.
void testCloseRequest(WindowHandle topLevel);
// Another program becomes active, or one of our windows again.
void testHostFocus(WindowHandle topLevel);
// The display goes away.
void testScreenLost();

// Gets and dispatches this thread's messages until none is left; timers that are not due do not
// count. False when a quit message ended it.
bool testRun();

// What WinSetPointer showed last.
PointerHandle testPointerShape();
// Red << 16 | green << 8 | blue of what the screen shows; -1 outside it.
int32_t testPixel(int32_t x, int32_t y);
bool testPicture(const char* pngFile);
LAYER_CALLS_END
