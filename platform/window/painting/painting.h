// What is to be painted, and when.
#pragma once
#include "platform/window/messages/delivery.h"

// All but the last three need the lock.

// Adds to what the window and those that it draws over have to paint.
void invalidate(Window& window, Area area, bool children);
void invalidateAll(Window& window);
// What a window that no longer shows would have had to paint.
void forgetUpdates(Window& window);
// Synchronous windows in it that have something to paint do so soon.
void wantPaintAtOnce(Window& window);
// Its pausedUpdate counts inside the paint message only, and its edges are soft only there.
void beginPaintMessage(Window& window);
void endPaintMessage(Window& window);
// Whether any thread is in a paint message.
bool isPainting();
// Whether something in sight waits for its turn, maybe on ground that is painted already.
bool isPaintDue();
Window* findPaint(MessageQueue& queue, const MessageFilter& filter, QueueMessage& message);

// All of the window, if it still lives.
void repaint(WindowHandle window);
// Paints the thread's synchronous windows that were invalidated. Any call that may invalidate ends
// with it.
void paintAtOnce();
// Everything drawn so far appears on the host's screen.
void showDrawings();
