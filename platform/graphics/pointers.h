// Pointers and icons, and the pictures that the system has of its own.
#pragma once
#include "platform/graphics/records.h"
#include "platform/kernel/calls.h"

// The mask is twice as high as the picture: its upper half is ANDed to the target, then the colour
// picture ORed, then the lower half XORed.
struct PointerInfo
{
    uint32_t isPointer; // else an icon
    int32_t hotSpotX, hotSpotY;
    BitmapHandle mask, color;
    BitmapHandle smallMask, smallColor;
};

enum SystemPointer : int32_t {
    POINTER_ARROW = 1,
    POINTER_TEXT,
    POINTER_WAIT,
    POINTER_MOVE = 5,
    POINTER_SIZE_NWSE,
    POINTER_SIZE_NESW,
    POINTER_SIZE_WE,
    POINTER_SIZE_NS,
    POINTER_APPLICATION,
    POINTER_INFORMATION,
    POINTER_QUESTION,
    POINTER_ERROR,
    POINTER_WARNING,
    POINTER_NOT_ALLOWED = 18,
    POINTER_FILE,
    POINTER_FOLDER,
    POINTER_SEVERAL_FILES,
    POINTER_PROGRAM,
};

// Where a button has a pressed picture it follows 5 later; arrows come plain, pressed and disabled,
// 4 apart.
enum SystemBitmap : int32_t {
    SYSBITMAP_MENU_CHECK = 6,
    SYSBITMAP_BUTTON_CORNERS = 8,
    SYSBITMAP_DRIVE = 15,
    SYSBITMAP_FILE,
    SYSBITMAP_FOLDER,
    SYSBITMAP_TREE_EXPAND,
    SYSBITMAP_TREE_COLLAPSE,
    SYSBITMAP_PROGRAM = 22,
    SYSBITMAP_MENU_CASCADE,
    SYSBITMAP_SIZE_BOX,
    SYSBITMAP_SYSTEM_MENU,
    SYSBITMAP_MINIMIZE,
    SYSBITMAP_MAXIMIZE,
    SYSBITMAP_RESTORE,
    SYSBITMAP_CHILD_SYSTEM_MENU,
    SYSBITMAP_UP = 35,
    SYSBITMAP_DOWN,
    SYSBITMAP_LEFT,
    SYSBITMAP_RIGHT,
    SYSBITMAP_DROP_DOWN = 47,
    SYSBITMAP_CHECK_BOXES, // four side by side
};
constexpr int32_t GLYPH_CLOSE = 1000; // only drawn as lines, never a bitmap

LAYER_CALLS_BEGIN

// Copies the bitmaps.
PointerHandle WinCreatePointerIndirect(uint32_t desktop, const PointerInfo* info);
// The same bitmap handles at each call; they live as long as the pointer.
bool WinQueryPointerInfo(PointerHandle pointer, PointerInfo* info);
bool WinDestroyPointer(PointerHandle pointer);

// The shared one, never destroyed, or a copy that the caller destroys.
PointerHandle WinQuerySysPointer(uint32_t desktop, int32_t id, bool copy);
// A new bitmap at each call, the caller's to delete.
BitmapHandle WinGetSysBitmap(uint32_t desktop, int32_t id);

LAYER_CALLS_END
