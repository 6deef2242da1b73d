// Place, size, order and visibility of windows.
#pragma once
#include "platform/window/core/core.h"

constexpr int32_t COORDINATE_LIMIT = 1 << 24; // sums of them stay numbers
int32_t inLimits(int32_t coordinate);

// To move and size a window so.
constexpr WindowPosition positionAt(const PelRect& place, WindowHandle window)
{
    return {.flags = POS_SIZE | POS_MOVE,
            .cy = heightOf(place),
            .cx = widthOf(place),
            .y = place.bottom,
            .x = place.left,
            .behind = WINDOW_TOP,
            .window = window};
}

// With the other flags: the host has done it, and isn't asked for anything.
constexpr uint32_t POS_BY_HOST = 0x80000000;

// The host moved or sized the top-level window.
void followHost(WindowHandle topLevel);

// The top-level window has got another owner, or none any more.
void followOwner(WindowHandle topLevel);

// Does the window begin where the system told its program to put the next one?
bool isDefaultPlace(const PelRect& where);

// The open list of a combo box lies on the desktop. It goes along when the host moves the top-level
// window, but not with what is around the box.
void closeListIn(WindowHandle around);

// All of these need the lock.

// The record that tells all about the window, without flags.
WindowPosition describe(const Window& window);
// Where a minimized or maximized frame goes back to. Empty for one that never was either.
PelRect restorePlaceOf(const Window& frame);
// A window went from there: what lies under it has to be painted anew.
void uncover(Window& parent, const PelRect& rectangle);
// The sibling after which a window comes in the order; null: it comes to the top.
Window* siblingInFront(const Window& parent, WindowHandle behind);
// Pauses that hidden windows were left in would keep them from ever painting.
void endPauses(Window& window);
// To the top of its siblings. False when it is there. By the host: it knows already.
bool raiseToTop(Window& window, bool isByHost = false);
// The host keeps what the window owns in front of it, but only knows an owner that shows already.
void tellHostOfOwned(Window& owner);
// Minimized or put away, and not just because its owner is.
bool isAwayAlone(const Window& window);
// After the window began or ceased to show, or came to another place on the desktop.
void showOnHost(Window& window);
