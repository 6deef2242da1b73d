// Frame windows: their styles, parts and calls. A frame makes its parts itself, as children with
// the ids below; the client is whatever child has the client's id, put there at any time.
#pragma once
#include "platform/window/window.h"

// Low half of a frame's style word.
enum FrameStyle : uint32_t {
    FS_ICON = 0x0001,       // load the icon with the frame's resource id
    FS_ACCELTABLE = 0x0002, // the same for the accelerator table
    FS_SHELLPOSITION = 0x0004,
    FS_TASKLIST = 0x0008, // enter it in the window list
    FS_NOBYTEALIGN = 0x0010,
    FS_NOMOVEWITHOWNER = 0x0020,
    FS_SYSMODAL = 0x0040,
    FS_DLGBORDER = 0x0080,
    FS_BORDER = 0x0100,
    FS_SIZEBORDER = 0x0800, // the one that can be dragged
    FS_DBE_APPSTAT = 0x8000,
};

constexpr uint32_t operator|(WindowStyle one, FrameStyle other) { return uint32_t{one} | other; }

enum FrameCreationFlag : uint32_t {
    FCF_TITLEBAR = 0x1,
    FCF_SYSMENU = 0x2,
    FCF_MENU = 0x4, // from the menu with the frame's resource id
    FCF_MINBUTTON = 0x10,
    FCF_MAXBUTTON = 0x20,
    FCF_VERTSCROLL = 0x40,
    FCF_HORZSCROLL = 0x80,
    FCF_HIDEBUTTON = 0x1000000,
    FCF_AUTOICON = 0x40000000,
    FCF_DBE_APPSTAT = 0x80000000,
};

// Control data of a frame. None: a frame without parts.
struct FrameCreation
{
    uint32_t size = sizeof(FrameCreation);
    uint32_t flags = 0; // FrameCreationFlag bits
    uint32_t module = 0;
    uint16_t resource = 0;
};

enum FramePart : uint16_t {
    FID_SYSMENU = 0x8002,
    FID_TITLEBAR,
    FID_MINMAX,
    FID_MENU,
    FID_VERTSCROLL,
    FID_HORZSCROLL,
    FID_CLIENT,
};

// Of a frame's title bar.
enum TitleBarStyle : uint32_t {
    TBS_MIRRORED = 0x0001, // where text runs from right to left, the title begins on the right
};

// Window word QWS_FLAGS.
enum FrameFlag : uint16_t {
    FF_FLASHWINDOW = 0x001,
    FF_DLGDISMISSED = 0x010,
    FF_DIALOGBOX = 0x100,
};

LAYER_CALLS_BEGIN
// Client to frame or frame to client, in place, with all that programs add to the frame.
bool WinCalcFrameRect(WindowHandle frame, PelRect* rectangle, bool toClient);
bool WinFlashWindow(WindowHandle frame, bool on);
// The user can't size the frame down any further. Other windows take no notice.
void setSmallestSize(WindowHandle frame, PelSize size);
// Where the frame would go; the frame itself stays as it is.
bool WinGetMinPosition(WindowHandle frame, WindowPosition* position, const PelPoint* point);
bool WinGetMaxPosition(WindowHandle frame, WindowPosition* position);
LAYER_CALLS_END

// The class's own procedure, which also knows what dialog frames do by themselves.
MessageWord frameProcedure(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2);
