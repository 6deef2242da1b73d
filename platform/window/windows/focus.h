// Focus, the active window, and where the mouse goes.
//
// A window that is hidden, ended or minimized leaves the focus to the top-level window around it,
// or to the next one. A frame that gets it passes it on: to whoever had it last inside, else to
// whoever had it last in its client, else to the client, else to its first item. While none of them
// can take it, the frame keeps it. A control that is hidden or ended counts as if the field or list
// next to it had had it last. Who was in one that is hidden or disabled for a while goes on there
// afterwards.
#pragma once
#include "platform/window/core/core.h"

// None of these may be called with the lock.

// 0: nowhere. In a blocked window it waits until that is active again.
bool moveFocus(WindowHandle window);
// To the window that had it last inside the top-level window. A blocked one brings its blocker
// forward instead.
void activate(WindowHandle topLevel);
// Whether the focus is in the top-level window, or in another part of the same whole.
bool isUserIn(WindowHandle topLevel);
// The modal window that keeps input from the one around this window; 0 = none.
WindowHandle blockerOf(WindowHandle window);
// The host gave the keyboard to the top-level window, or to another program: 0.
void hostActivated(WindowHandle topLevel);
// Of a frame that comes back: itself, or what it owns when the user has chosen that in the host's
// task bar, and both come back. 0: the host has none of them active.
WindowHandle chosenWith(WindowHandle frame);
// A frame inside another window is active while it has the focus.
bool isActive(WindowHandle frame);
// WM_ACTIVATE and what comes with it, and WM_SETFOCUS, on the window's own thread. That may hear of
// it late, or in another order: what is no longer true is not told.
void tellActive(WindowHandle frame, bool active, uint32_t changes);
void tellFocus(WindowHandle window, WindowHandle other, bool gained);
// The nearest frame with a title bar around the window, inside a top-level one; 0: none. The user
// works with such frames as with those on the desktop.
WindowHandle innerFrameOf(WindowHandle window);
// A drag, or an outline that the user moves, can't go on while a dialog runs: it gives up the
// pointer and the keys.
void endGesture();
// Has frames show their default buttons anew after the focus left a window in the first one, for
// another or along with its own.
void tellFrames(WindowHandle left, WindowHandle from);
// The window that holds the focus has moved along with one around it: other frames are active.
void followFocus();
// The focus goes on when the window that holds it was hidden or parked.
void leaveHidden(WindowHandle hidden);
// The window is shown or enabled again. A frame that kept the focus, as there was nobody to take
// it, gives it to its client or to who had it last.
void offerFocusTo(WindowHandle window);
// Windows are shown or enabled again. True: the user is back in the control that he had to leave.
bool endInterruption();

// These need the lock.

bool hasTitleBar(const Window& frame);
// The host keeps the user from all owners of a modal window. So one that leaves him one of them is
// not modal there.
void tellHostWhetherModal(const Window& topLevel);

// Who gets the focus from the window when it goes or hides; 0 = nobody of ours.
WindowHandle heirOf(Window& window);
// The window is about to be disabled, or was hidden, maybe with the control that the user is in.
void noteInterruption(Window& out);
// The tab stop that follows the window, else the one before it. Null: there is none in the client,
// or the window lies in a bar beside that.
Window* neighbourOf(Window& window);
// The user comes back to another program or window later on, and then finds the window gone.
void leaveEnded(Window& window);
// No more input for a window that dies. Sends nothing.
void forgetInput(const Window& window);
