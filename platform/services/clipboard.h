// The clipboard of the session: what was cut or copied last, in one or more formats. Other programs
// share it through the display.
#pragma once
#include "platform/window/window.h"

// Other formats are system atoms.
enum ClipboardFormat : uint32_t { CLIPBOARD_TEXT = 1, CLIPBOARD_BITMAP };

// What the clipboard is given. It owns either from then on.
enum ClipboardForm : uint32_t {
    CLIPBOARD_HANDLE = 0x200,
    CLIPBOARD_MEMORY = 0x400, // shared, from DosAllocSharedMem
};

LAYER_CALLS_BEGIN

// One thread at a time has it open; others wait a moment and fail.
bool WinOpenClipbrd(AnchorBlock anchor);
bool WinCloseClipbrd(AnchorBlock anchor);
// The owner hears WM_DESTROYCLIPBOARD and is the owner no more.
bool WinEmptyClipbrd(AnchorBlock anchor);

// Needs no open clipboard. The owner keeps the promises among the data when it hears WM_RENDERFMT,
// or WM_RENDERALLFMTS before it is destroyed.
bool WinSetClipbrdOwner(AnchorBlock anchor, WindowHandle window);
WindowHandle WinQueryClipbrdOwner(AnchorBlock anchor);

// Data 0 is a promise. Fails unless the thread has the clipboard open or is keeping a promise.
bool WinSetClipbrdData(AnchorBlock anchor, MessageWord data, uint32_t format, uint32_t form);
// Valid until the clipboard is closed. 0 when there is none or the clipboard is not open.
MessageWord WinQueryClipbrdData(AnchorBlock anchor, uint32_t format);

// These need no open clipboard and count promises. The form may be null.
bool WinQueryClipbrdFmtInfo(AnchorBlock anchor, uint32_t format, uint32_t* form);
uint32_t WinEnumClipbrdFmts(AnchorBlock anchor, uint32_t previous); // 0 before the first, and last

LAYER_CALLS_END

// For the window system.
void leaveClipboard(WindowHandle window); // that is about to go
void handOverClipboard();                 // the last queue is gone, and maybe the program soon
