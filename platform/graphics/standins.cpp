// What the window system's own files say takes the place of these.
#include "platform/window/errors.h"
#include "platform/window/look.h"
#include "platform/window/window.h"

// Being weak, it gives way to an ordinary definition at linking. By itself it records no error,
// but callers still get their false.
[[gnu::weak]] bool fail(WindowError) { return false; }
// The space's font() falls back on this text when the window names no font.
[[gnu::weak]] const char* lookFont() { return "10.Helv"; }
[[gnu::weak]] int32_t lookScale() { return 100; }
[[gnu::weak]] int32_t WinQuerySysColor(WindowHandle, int32_t index, uint32_t)
{
    // Colours are 0xRRGGBB; an index not listed gets the light grey at the end.
    return index == SYSCLR_MENU_TEXT                                         ? 0
           : index == SYSCLR_HILITE_BACKGROUND                               ? 0x2867B2
           : index == SYSCLR_SHADOW                                          ? 0x8A919C
           : index == SYSCLR_FIELD_BACKGROUND || index == SYSCLR_HILITE_TEXT ? 0xFFFFFF
           : index == SYSCLR_BUTTON_DARK                                     ? 0xB4BAC3
           : index == SYSCLR_MENU_DISABLED                                   ? 0x8A919C
                                                                             : 0xE9EBEE;
}
