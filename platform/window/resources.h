// What programs load from a module's resources. Module 0 is the program itself. Every load makes a
// new object, the caller's to end. Without such a resource a load answers 0 and leaves
// WINERR_RESOURCE_NOT_FOUND.
#pragma once
#include "platform/graphics/bitmaps.h" // has GpiLoadBitmap
#include "platform/kernel/modules.h"
#include "platform/window/accelerators.h"
#include "platform/window/dialogs.h"

LAYER_CALLS_BEGIN
// Both answer the length of the text, which is cut to what the buffer holds.
int32_t WinLoadString(AnchorBlock anchor, ModuleHandle module, uint32_t id, int32_t size,
                      char* buffer);
int32_t WinLoadMessage(AnchorBlock anchor, ModuleHandle module, uint32_t id, int32_t size,
                       char* buffer);
// The menu bar of a frame; for any other owner a hidden menu, to be used as pop-up or submenu.
WindowHandle WinLoadMenu(WindowHandle owner, ModuleHandle module, uint32_t id);
// Icons are pointers as well.
PointerHandle WinLoadPointer(WindowHandle desktop, ModuleHandle module, uint32_t id);
LAYER_CALLS_END
