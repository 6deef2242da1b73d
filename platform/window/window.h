// Windows, their messages and their pictures on the screen. Calls answer 0 or false on failure and
// leave the reason with WinGetErrorInfo.
#pragma once
#include "platform/graphics/fonts.h"
#include "platform/graphics/systemnumbers.h"
#include "platform/kernel/calls.h"
#include "platform/window/messages.h"
#include "platform/window/records.h"

enum : WindowHandle {
    WINDOW_NONE = 0,
    WINDOW_DESKTOP = 1, // parent of every top-level window
    WINDOW_OBJECT = 2,  // parent of windows that are never shown
    WINDOW_TOP = 3,     // places among siblings
    WINDOW_BOTTOM = 4,
};
constexpr QueueHandle QUEUE_CURRENT = 1; // the calling thread's own

// A predefined class stands where a class name would.
enum ClassNumber : uint32_t {
    CLASS_FRAME = 0xFFFF0001,
    CLASS_COMBOBOX = 0xFFFF0002,
    CLASS_BUTTON = 0xFFFF0003,
    CLASS_MENU = 0xFFFF0004,
    CLASS_STATIC = 0xFFFF0005,
    CLASS_ENTRYFIELD = 0xFFFF0006,
    CLASS_LISTBOX = 0xFFFF0007,
    CLASS_SCROLLBAR = 0xFFFF0008,
    CLASS_TITLEBAR = 0xFFFF0009,
    CLASS_MLE = 0xFFFF000A,
    CLASS_FRAMEBUTTONS = 0xFFFF000B, // minimize, maximize, hide
    CLASS_SPINBUTTON = 0xFFFF0020,
    CLASS_CONTAINER = 0xFFFF0025,
    CLASS_SLIDER = 0xFFFF0026,
    CLASS_VALUESET = 0xFFFF0027,
    CLASS_NOTEBOOK = 0xFFFF0028,
    CLASS_DIAL = 0xFFFF0041,
};
inline const char* className(ClassNumber number)
{
    return reinterpret_cast<const char*>(static_cast<uintptr_t>(number));
}
// The number that stands in place of a name, else 0. One that was signed once has all high bits
// set; no program's memory lies there.
inline uint32_t classNumber(const char* nameOrNumber)
{
    const auto word = reinterpret_cast<intptr_t>(nameOrNumber);
    const auto number = static_cast<uint32_t>(word);
    const bool isNumber = word >> 32 == 0 || word >> 32 == -1;
    return isNumber && number >= 0xFFFF0000 ? number : 0;
}

// The high half of the style word; the low half belongs to the class. The word may be written at
// any time: that alone sends nothing and repaints nothing.
enum WindowStyle : uint32_t {
    WS_VISIBLE = 0x80000000,
    WS_DISABLED = 0x40000000,
    WS_CLIPCHILDREN = 0x20000000,
    WS_CLIPSIBLINGS = 0x10000000,
    WS_PARENTCLIP = 0x08000000,
    WS_SAVEBITS = 0x04000000,
    WS_SYNCPAINT = 0x02000000,
    WS_MINIMIZED = 0x01000000,
    WS_MAXIMIZED = 0x00800000,
    WS_ANIMATE = 0x00400000,
    WS_TABSTOP = 0x00020000,
    WS_GROUP = 0x00010000,
};

enum WindowWord : int32_t {
    QWS_ID = -1,
    QWL_STYLE = -2,
    QWP_PROCEDURE = -3,
    QWL_QUEUE = -4,
    QWL_BIDI = -5, // BidiAttribute
    QWL_USER = 0,  // 8 bytes, the program's

    // Frames.
    QWS_FLAGS = 8,
    QWS_XRESTORE = 12,
    QWS_YRESTORE = 14,
    QWS_CXRESTORE = 16,
    QWS_CYRESTORE = 18,
    QWL_DEFBUTTON = 64,
};

enum WindowRelation : int32_t { QW_OWNER = 4, QW_PARENT = 5 };

enum BroadcastFlag : uint32_t {
    BROADCAST_SEND = 1, // else post
    BROADCAST_QUEUES = 2,
    BROADCAST_DESCENDANTS = 4,
    BROADCAST_FRAMES = 8,
};

enum PresentationParam : uint32_t {
    PP_FOREGROUND = 1,
    PP_BACKGROUND = 3,
    PP_HILITE_FOREGROUND = 5,
    PP_HILITE_BACKGROUND = 7,
    PP_DISABLED_FOREGROUND = 9,
    PP_DISABLED_BACKGROUND = 11,
    PP_BORDER = 13,
    PP_FONT = 15, // "10.Helv.Bold"
    PP_FONTHANDLE = 16,
    PP_ACTIVE = 18,
    PP_INACTIVE = 20,
    PP_ACTIVE_TEXT = 22,
    PP_ACTIVE_TEXT_BACKGROUND = 24,
    PP_INACTIVE_TEXT = 26,
    PP_INACTIVE_TEXT_BACKGROUND = 28,
    PP_SHADOW = 30,
    PP_MENU_FOREGROUND = 31,
    PP_MENU_BACKGROUND = 33,
    PP_MENU_HILITE_FOREGROUND = 35,
    PP_MENU_HILITE_BACKGROUND = 37,
    PP_MENU_DISABLED_FOREGROUND = 39,
    PP_MENU_DISABLED_BACKGROUND = 41,
};
constexpr uint32_t PRESPARAM_OWN = 1; // query: inherited values do not count

constexpr int32_t HK_HELP = 5;
enum HelpMode : int32_t { HELP_MENU = -3, HELP_FRAME, HELP_WINDOW }; // what the user asks about
// True: dealt with.
using HelpHook = bool (*)(int32_t mode, uint32_t topic, uint32_t subtopic,
                          const PelRect* rectangle);

enum CompareAnswer : uint32_t { COMPARE_ERROR, COMPARE_EQUAL, COMPARE_LESS, COMPARE_GREATER };

LAYER_CALLS_BEGIN

// A thread's registration and its queue. The anchor block is always the calling thread's, whatever
// a call is given.
AnchorBlock WinInitialize(uint32_t options);
bool WinTerminate(AnchorBlock anchor);
QueueHandle WinCreateMsgQueue(AnchorBlock anchor, int32_t size);
bool WinDestroyMsgQueue(QueueHandle queue);
bool WinQueryQueueInfo(QueueHandle queue, void* info, uint32_t size);
uint32_t WinQueryCp(QueueHandle queue);
AnchorBlock WinQueryAnchorBlock(WindowHandle window);
bool WinIsWindow(AnchorBlock anchor, WindowHandle window);
WindowHandle WinQueryDesktopWindow(AnchorBlock anchor, DeviceHandle device);
WindowHandle WinQueryObjectWindow(WindowHandle desktop);

bool WinGetMsg(AnchorBlock anchor, QueueMessage* message, WindowHandle window, uint32_t first,
               uint32_t last);
bool WinPeekMsg(AnchorBlock anchor, QueueMessage* message, WindowHandle window, uint32_t first,
                uint32_t last, bool remove);
MessageWord WinDispatchMsg(AnchorBlock anchor, const QueueMessage* message);
// Where the pointer was when the last message fetched by this thread came about.
bool WinQueryMsgPos(AnchorBlock anchor, PelPoint* point);
// When that was, in milliseconds.
uint32_t WinQueryMsgTime(AnchorBlock anchor);
constexpr uint32_t DOUBLE_CLICK_TIME = 400; // milliseconds from press to press, at most

bool WinPostMsg(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2);
MessageWord WinSendMsg(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2);
bool WinPostQueueMsg(QueueHandle queue, uint32_t message, MessageWord p1, MessageWord p2);
bool WinBroadcastMsg(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2,
                     uint32_t flags);

bool WinRegisterClass(AnchorBlock anchor, const char* name, WindowProcedure procedure,
                      uint32_t style, uint32_t extraBytes);
int32_t WinQueryClassName(WindowHandle window, int32_t size, char* buffer);
WindowProcedure WinSubclassWindow(WindowHandle window, WindowProcedure procedure);
MessageWord WinDefWindowProc(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2);

WindowHandle WinCreateWindow(WindowHandle parent, const char* className, const char* text,
                             uint32_t style, int32_t x, int32_t y, int32_t cx, int32_t cy,
                             WindowHandle owner, WindowHandle behind, uint32_t id,
                             const void* controlData, const void* presParams);
// From any thread; done when it returns.
bool WinDestroyWindow(WindowHandle window);
// Ends the thread's message loop, but not before the window that is being destroyed has gone with
// all that it owns: frames among that may still ask the user.
void quitAfterDestruction();

WindowHandle WinQueryWindow(WindowHandle window, int32_t relation);
bool WinSetParent(WindowHandle window, WindowHandle parent, bool redraw);
bool WinSetOwner(WindowHandle window, WindowHandle owner);
// From now on the top-level window is a part of its owner to the user. Where he presses it, the
// owner becomes active, unless a field takes the focus. A dialog that keeps him from the owner
// keeps him from both.
void joinOwner(WindowHandle topLevel);
WindowHandle WinWindowFromID(WindowHandle parent, uint32_t id);
bool WinIsChild(WindowHandle window, WindowHandle ancestor);
bool WinQueryWindowProcess(WindowHandle window, uint32_t* processId, uint32_t* threadId);
uint32_t WinBeginEnumWindows(WindowHandle parent);
WindowHandle WinGetNextWindow(uint32_t enumeration);
bool WinEndEnumWindows(uint32_t enumeration);

uint32_t WinQueryWindowULong(WindowHandle window, int32_t index);
bool WinSetWindowULong(WindowHandle window, int32_t index, uint32_t value);
uint16_t WinQueryWindowUShort(WindowHandle window, int32_t index);
bool WinSetWindowUShort(WindowHandle window, int32_t index, uint16_t value);
void* WinQueryWindowPtr(WindowHandle window, int32_t index);
bool WinSetWindowPtr(WindowHandle window, int32_t index, void* value);

bool WinSetWindowText(WindowHandle window, const char* text);
int32_t WinQueryWindowText(WindowHandle window, int32_t size, char* buffer);
int32_t WinQueryWindowTextLength(WindowHandle window);

bool WinQueryWindowPos(WindowHandle window, WindowPosition* position);
bool WinQueryWindowRect(WindowHandle window, PelRect* rectangle);
bool WinSetWindowPos(WindowHandle window, WindowHandle behind, int32_t x, int32_t y, int32_t cx,
                     int32_t cy, uint32_t flags);
bool WinSetMultWindowPos(AnchorBlock anchor, const WindowPosition* positions, uint32_t count);
bool WinShowWindow(WindowHandle window, bool show);
bool WinIsWindowVisible(WindowHandle window); // with all windows around it
bool WinIsWindowShowing(WindowHandle window); // and on the screen
bool WinEnableWindowUpdate(WindowHandle window, bool enable);
// Lets the user see only these parts of a top-level window that is shown. Nothing paints the rest.
bool WinShowWindowParts(WindowHandle topLevel, uint32_t count, const PelRect* parts);

bool WinInvalidateRect(WindowHandle window, const PelRect* rectangle, bool children);
bool WinValidateRect(WindowHandle window, const PelRect* rectangle, bool children);
bool WinQueryUpdateRect(WindowHandle window, PelRect* rectangle);
// false = failure; an empty update region is none.
bool WinQueryUpdateRegion(WindowHandle window, RegionHandle region);
bool WinUpdateWindow(WindowHandle window);
SpaceHandle WinBeginPaint(WindowHandle window, SpaceHandle space, PelRect* rectangle);
bool WinEndPaint(SpaceHandle space);
SpaceHandle WinGetPS(WindowHandle window);
SpaceHandle WinGetScreenPS(WindowHandle desktop);
bool WinReleasePS(SpaceHandle space);

bool WinMapWindowPoints(WindowHandle from, WindowHandle to, PelPoint* points, int32_t count);
bool WinQueryPointerPos(WindowHandle desktop, PelPoint* point);
bool WinSetPointerPos(WindowHandle desktop, int32_t x, int32_t y);
WindowHandle WinWindowFromPoint(WindowHandle window, const PelPoint* point, bool children);
bool WinSetPointer(WindowHandle desktop, PointerHandle pointer);

bool WinSetFocus(WindowHandle desktop, WindowHandle window);
WindowHandle WinQueryFocus(WindowHandle desktop);
WindowHandle WinQueryActiveWindow(WindowHandle desktop);
bool WinSetCapture(WindowHandle desktop, WindowHandle window);
WindowHandle WinQueryCapture(WindowHandle desktop);
bool WinEnableWindow(WindowHandle window, bool enable);
bool WinIsWindowEnabled(WindowHandle window);
// The high bit tells that the key is down.
uint16_t WinGetKeyState(WindowHandle desktop, int32_t key);
// How many keys and mouse buttons the user has pressed so far.
uint32_t pressCount();

uint32_t WinStartTimer(AnchorBlock anchor, WindowHandle window, uint32_t id, uint32_t milliseconds);
bool WinStopTimer(AnchorBlock anchor, WindowHandle window, uint32_t id);

bool WinSetPresParam(WindowHandle window, uint32_t id, uint32_t length, const void* data);
uint32_t WinQueryPresParam(WindowHandle window, uint32_t id, uint32_t id2, uint32_t* foundId,
                           uint32_t size, void* buffer, uint32_t options);
bool WinRemovePresParam(WindowHandle window, uint32_t id);

int32_t WinQuerySysValue(WindowHandle desktop, int32_t value);
bool WinSetSysValue(WindowHandle desktop, int32_t value, int32_t setting);
int32_t WinQuerySysColor(WindowHandle desktop, int32_t index, uint32_t options);
// Format 1, first 0: the table holds pairs; the count is that of its numbers.
bool WinSetSysColors(WindowHandle desktop, uint32_t options, uint32_t format, int32_t first,
                     uint32_t count, const SystemColor* table);

// The user moves the rectangle. False: cancelled, the record is as it was.
bool WinTrackRect(WindowHandle window, SpaceHandle space, TrackInfo* info);

// The calling thread's last error, which is cleared by this; null when there is none.
ErrorInfo* WinGetErrorInfo(AnchorBlock anchor);
bool WinFreeErrorInfo(ErrorInfo* info);

bool WinSetHook(AnchorBlock anchor, QueueHandle queue, int32_t kind, HelpHook hook,
                uint32_t module);
bool WinReleaseHook(AnchorBlock anchor, QueueHandle queue, int32_t kind, HelpHook hook,
                    uint32_t module);

uint32_t WinQuerySystemAtomTable();
uint32_t WinAddAtom(uint32_t table, const char* name);
uint32_t WinFindAtom(uint32_t table, const char* name);
// 0 = done, else the atom.
uint32_t WinDeleteAtom(uint32_t table, uint32_t atom);
uint32_t WinQueryAtomName(uint32_t table, uint32_t atom, char* buffer, uint32_t size);

uint32_t WinQuerySwitchHandle(WindowHandle window, uint32_t process);
uint32_t WinCreateSwitchEntry(AnchorBlock anchor, const SwitchEntry* entry);
// These answer 0 when done.
uint32_t WinQuerySwitchEntry(uint32_t handle, SwitchEntry* entry);
uint32_t WinChangeSwitchEntry(uint32_t handle, const SwitchEntry* entry);
uint32_t WinRemoveSwitchEntry(uint32_t handle);
// The place for the next frame. 0 when done.
uint32_t WinQueryTaskSizePos(AnchorBlock anchor, uint32_t process, WindowPosition* position);

// By the rules of the process's language.
uint32_t WinCompareStrings(AnchorBlock anchor, uint32_t codePage, uint32_t country,
                           const char* first, const char* second, uint32_t options);
LAYER_CALLS_END
