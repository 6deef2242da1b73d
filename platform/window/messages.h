// Every message of the window system and what its two parameters carry. "lo" and "hi" are the low
// and the high half of a parameter. Parameters that are not mentioned are 0.
#pragma once
#include "platform/window/records.h"
#include <stdint.h>

// Messages to all windows.
enum Message : uint32_t {
    WM_NULL = 0x00, // nothing; wakes a loop
    // Control data, address of a Creation. Non-zero refuses, and a WindowError says why.
    WM_CREATE = 0x01,
    WM_DESTROY = 0x02,
    WM_ENABLE = 0x04,            // lo: enabled
    WM_SHOW = 0x05,              // lo: being shown
    WM_SIZE = 0x07,              // both: new width lo, new height hi
    WM_ADJUSTWINDOWPOS = 0x08,   // WindowPosition, may be changed
    WM_SETWINDOWPARAMS = 0x0A,   // WindowParams; non-zero: done
    WM_QUERYWINDOWPARAMS = 0x0B, // WindowParams to fill; non-zero: done
    WM_HITTEST = 0x0C,           // x lo, y hi; a HitTestAnswer
    WM_ACTIVATE = 0x0D,          // active; the top-level window itself
    WM_SETFOCUS = 0x0F,          // the other window; lo: gaining
    WM_COMMAND = 0x20,           // lo: command; lo: CommandSource, hi: by pointer
    WM_SYSCOMMAND = 0x21,        // as WM_COMMAND
    WM_HELP = 0x22,              // as WM_COMMAND
    WM_PAINT = 0x23,             //
    WM_TIMER = 0x24,             // timer id
    WM_CLOSE = 0x29,             //
    WM_QUIT = 0x2A,              // 0; 0 or the window that is to close
    WM_SYSCOLORCHANGE = 0x2B,    //
    WM_REDRAWFACE = 0x2D,        // never sent by the window system itself
    WM_PRESPARAMCHANGED = 0x2F,  // parameter id
    WM_CONTROL = 0x30,           // control id lo, notification code hi; by code
    WM_VSCROLL = 0x31,           // scroll bar id; position lo, ScrollCode hi
    WM_HSCROLL = 0x32,           //
    WM_INITMENU = 0x33,          // lo: id; menu
    WM_MENUSELECT = 0x34,        // lo: item id or 0xFFFF; menu
    WM_MENUEND = 0x35,           // lo: id; menu
    WM_DRAWITEM = 0x36,          // lo: control id; OwnerItem
    WM_MEASUREITEM = 0x37,       // as WM_DRAWITEM
    WM_CONTROLPOINTER = 0x38,    // lo: control id; pointer it would show; the pointer to show
    WM_QUERYDLGCODE = 0x3A,      // DialogCode bits
    WM_INITDLG = 0x3B,           // item that will get the focus; creation data
    WM_MATCHMNEMONIC = 0x3D,     // character; 1: mine
    WM_SAVEAPPLICATION = 0x3E,   //
    WM_TRANSLATEACCEL = 0x4B,    // QueueMessage, may be rewritten; non-zero: rewritten or taken
    WM_QUERYFOCUSCHAIN = 0x51,   // a FocusChainQuery; window
    WM_WINDOWPOSCHANGED = 0x55,  // two WindowPosition, new then old; 0 or AWP_ACTIVATE

    WM_RENDERFMT = 0x60, // clipboard: a format is wanted
    WM_RENDERALLFMTS = 0x61,
    WM_DESTROYCLIPBOARD = 0x62,

    WM_MOUSEMOVE = 0x70, // all mouse messages: x lo, y hi; hi: KeyFlag bits of Shift, Ctrl, Alt
    WM_BUTTON1DOWN = 0x71,
    WM_BUTTON1UP,
    WM_BUTTON1DBLCLK,
    WM_BUTTON2DOWN,
    WM_BUTTON2UP,
    WM_BUTTON2DBLCLK,
    WM_BUTTON3DOWN,
    WM_BUTTON3UP,
    WM_BUTTON3DBLCLK,
    WM_CHAR = 0x7A, // KeyFlag bits lo, repeat count, scan code; character lo, virtual key hi,
                    // code point above
    WM_CHORD = 0x410,
    WM_BUTTON1CLICK = 0x413,
    WM_BUTTON2CLICK = 0x416,
    WM_BUTTON3CLICK = 0x419,
    WM_BEGINDRAG = 0x420,
    WM_CONTEXTMENU = 0x424,    // x lo, y hi; 0x10000 when asked by a key; 1: a menu came up
    WM_QUERYMENUPLACE = 0x426, // PelRect to fill with what the key's menu is about; true
    WM_POINTERLOST = 0x428,    // the press that it held the pointer for has no release
    WM_QUERYTABSTOP = 0x42A,   // to what may hold controls; true: the keyboard stops at it itself
    WM_KEYUSED = 0x42C,        // to a control and all around it: the control; true: they stay

    WM_BIDI_ATTRIBUTES = 0x0BD0,
};

// Frames.
enum FrameMessage : uint32_t {
    WM_FORMATFRAME = 0x41,        // WindowPosition array; client rectangle or 0; records filled
    WM_UPDATEFRAME = 0x42,        // creation flags of what changed
    WM_SETBORDERSIZE = 0x44,      // width; height
    WM_TRACKFRAME = 0x45,         // TrackFlag bits
    WM_SETICON = 0x47,            // pointer
    WM_QUERYICON = 0x48,          //
    WM_QUERYTRACKINFO = 0x4C,     // TrackFlag bits; TrackInfo to fill; true: go on
    WM_QUERYBORDERSIZE = 0x4D,    // PelPoint to fill
    WM_CALCFRAMERECT = 0x53,      // PelRect, changed in place; lo: frame to client
    WM_QUERYFRAMECTLCOUNT = 0x59, //
    TBM_SETHILITE = 0x1E3,        // lo: active
};

// Menus. "deep" in hi of p1 looks into submenus too; see also MENU_POSITION.
enum MenuMessage : uint32_t {
    MM_INSERTITEM = 0x180,          // MenuItem; text; position
    MM_DELETEITEM = 0x181,          // id lo, deep hi
    MM_QUERYITEM = 0x182,           // id lo, deep hi; MenuItem to fill
    MM_SETITEM = 0x183,             // deep hi; MenuItem
    MM_QUERYITEMCOUNT = 0x184,      //
    MM_ENDMENUMODE = 0x186,         // 1
    MM_REMOVEITEM = 0x188,          // id lo, deep hi
    MM_SELECTITEM = 0x189,          // id lo, deep hi; dismiss hi
    MM_QUERYSELITEMID = 0x18A,      //
    MM_QUERYITEMTEXT = 0x18B,       // id lo, buffer size hi; buffer
    MM_QUERYITEMTEXTLENGTH = 0x18C, // id lo
    MM_SETITEMHANDLE = 0x18D,       // id lo; bitmap
    MM_SETITEMTEXT = 0x18E,         // id lo; text
    MM_ITEMPOSITIONFROMID = 0x18F,  // id lo, deep hi
    MM_ITEMIDFROMPOSITION = 0x190,  // position lo
    MM_QUERYITEMATTR = 0x191,       // id lo, deep hi; mask
    MM_SETITEMATTR = 0x192,         // id lo, deep hi; mask lo, attribute hi
    MM_QUERYITEMRECT = 0x194,       // id lo, deep hi; PelRect to fill
    MM_QUERYDEFAULTITEMID = 0x431,  //
    MM_SETDEFAULTITEMID = 0x432,    // id lo
};

// Static controls.
enum StaticMessage : uint32_t { SM_SETHANDLE = 0x100, SM_QUERYHANDLE };

// Buttons.
enum ButtonMessage : uint32_t {
    BM_CLICK = 0x120,
    BM_QUERYCHECKINDEX,
    BM_QUERYHILITE,
    BM_SETHILITE,
    BM_QUERYCHECK,
    BM_SETCHECK,
    BM_SETDEFAULT,
    BM_QUERYMADEDEFAULT, // whether it is by BM_SETDEFAULT, as while it has the focus
};

// Entry fields.
enum EntryMessage : uint32_t {
    EM_QUERYCHANGED = 0x140,
    EM_QUERYSEL,
    EM_SETSEL,
    EM_SETTEXTLIMIT,
    EM_CUT,
    EM_COPY,
    EM_CLEAR,
    EM_PASTE,
    EM_QUERYFIRSTCHAR,
    EM_SETFIRSTCHAR,
    EM_QUERYREADONLY,
    EM_SETREADONLY,
    EM_SETINSERTMODE,
    EM_QUERYFITS, // whether the field has room for the whole text, or no size yet
};

// List boxes.
enum ListMessage : uint32_t {
    LM_QUERYITEMCOUNT = 0x160,
    LM_INSERTITEM,
    LM_SETTOPINDEX,
    LM_DELETEITEM,
    LM_SELECTITEM,
    LM_QUERYSELECTION,
    LM_SETITEMTEXT,
    LM_QUERYITEMTEXTLENGTH,
    LM_QUERYITEMTEXT,
    LM_SETITEMHANDLE,
    LM_QUERYITEMHANDLE,
    LM_SEARCHSTRING,
    LM_SETITEMHEIGHT,
    LM_QUERYTOPINDEX,
    LM_DELETEALL,
    LM_QUERYITEMHEIGHT, // that was set; 0: none
};

// Combo boxes.
enum ComboMessage : uint32_t { CBM_SHOWLIST = 0x170, CBM_ISLISTSHOWING = 0x172 };

// Scroll bars.
enum ScrollBarMessage : uint32_t {
    SBM_SETSCROLLBAR = 0x1A0,
    SBM_SETPOS,
    SBM_QUERYPOS,
    SBM_QUERYRANGE,
    SBM_SETTHUMBSIZE = 0x1A6,
};

// Multi-line edit fields.
enum EditMessage : uint32_t {
    MLM_SETTEXTLIMIT = 0x1B0,
    MLM_QUERYTEXTLIMIT,
    MLM_SETFORMATRECT,
    MLM_QUERYFORMATRECT,
    MLM_SETWRAP,
    MLM_QUERYWRAP,
    MLM_SETTABSTOP,
    MLM_SETREADONLY = 0x1B8,
    MLM_QUERYREADONLY,
    MLM_QUERYCHANGED,
    MLM_SETCHANGED,
    MLM_QUERYLINECOUNT,
    MLM_CHARFROMLINE,
    MLM_LINEFROMCHAR,
    MLM_QUERYLINELENGTH,
    MLM_QUERYTEXTLENGTH,
    MLM_FORMAT,
    MLM_SETIMPORTEXPORT,
    MLM_IMPORT,
    MLM_EXPORT,
    MLM_DELETE = 0x1C6,
    MLM_QUERYFORMATTEXTLENGTH = 0x1C8,
    MLM_INSERT, // text; its length, 0: up to its zero
    MLM_SETSEL,
    MLM_QUERYSEL,
    MLM_QUERYSELTEXT,
    MLM_QUERYUNDO,
    MLM_UNDO,
    MLM_RESETUNDO,
    MLM_QUERYFONT,
    MLM_SETFONT,
    MLM_QUERYFIRSTCHAR = 0x1D6,
    MLM_SETFIRSTCHAR,
    MLM_CUT,
    MLM_COPY,
    MLM_PASTE,
    MLM_CLEAR,
    MLM_ENABLEREFRESH,
    MLM_DISABLEREFRESH,
    MLM_JOINCHANGES, // lo: from now on. Reports the changes up to its end as one
    MLM_QUERYLINEHEIGHT,
};

// Spin buttons.
enum SpinMessage : uint32_t {
    SPBM_OVERRIDESETLIMITS = 0x200,
    SPBM_QUERYLIMITS,
    SPBM_SETTEXTLIMIT,
    SPBM_SPINUP,
    SPBM_SPINDOWN,
    SPBM_QUERYVALUE,
    SPBM_SETARRAY,
    SPBM_SETLIMITS,
    SPBM_SETCURRENTVALUE,
    SPBM_SETMASTER,
};

// Drag and drop. An info is a DragInfo, a transfer a DragTransfer.
enum DragMessage : uint32_t {
    WM_DISCARDOBJECT = 0x31F,   // to the source: info; a DiscardAnswer
    WM_PRINTOBJECT = 0x320,     // to the source: DragItem, print destination; a DiscardAnswer
    WM_RENDERPREPARE = 0x327,   // to the source: transfer
    WM_RENDERCOMPLETE = 0x328,  // to the target: transfer; lo: RenderResult bits
    WM_RENDER = 0x329,          // to the source: transfer; non-zero: done
    WM_ENDCONVERSATION = 0x32B, // to the source: item id; 1 successful, 2 failed
    WM_DROPHELP = 0x32C,        // to the target, as all below: info
    WM_DRAGLEAVE = 0x32D,
    WM_DRAGOVER = 0x32E, // info; x lo, y hi on the desktop; DropAnswer lo, operation hi
    WM_DROP = 0x32F,
};

// Containers.
enum ContainerMessage : uint32_t {
    CM_ALLOCDETAILFIELDINFO = 0x330,
    CM_ALLOCRECORD,
    CM_ARRANGE,
    CM_ERASERECORD,
    CM_FILTER,
    CM_FREEDETAILFIELDINFO,
    CM_FREERECORD,
    CM_HORZSCROLLSPLITWINDOW,
    CM_INSERTDETAILFIELDINFO,
    CM_INSERTRECORD,
    CM_INVALIDATEDETAILFIELDINFO,
    CM_INVALIDATERECORD,
    CM_PAINTBACKGROUND,
    CM_QUERYCNRINFO,
    CM_QUERYDETAILFIELDINFO,
    CM_QUERYRECORD = 0x340,
    CM_QUERYRECORDEMPHASIS,
    CM_QUERYRECORDFROMRECT,
    CM_QUERYRECORDRECT,
    CM_QUERYVIEWPORTRECT,
    CM_REMOVEDETAILFIELDINFO,
    CM_REMOVERECORD,
    CM_SCROLLWINDOW,
    CM_SEARCHSTRING,
    CM_SETCNRINFO,
    CM_SETRECORDEMPHASIS,
    CM_SORTRECORD,
    CM_OPENEDIT,
    CM_CLOSEEDIT,
    CM_COLLAPSETREE,
    CM_EXPANDTREE,
    CM_QUERYRECORDINFO,
};

// Notebooks.
enum NotebookMessage : uint32_t {
    BKM_CALCPAGERECT = 0x353,
    BKM_DELETEPAGE,
    BKM_INSERTPAGE,
    BKM_INVALIDATETABS,
    BKM_TURNTOPAGE,
    BKM_QUERYPAGECOUNT,
    BKM_QUERYPAGEID,
    BKM_QUERYPAGEDATA,
    BKM_QUERYPAGEWINDOWHWND,
    BKM_QUERYTABBITMAP,
    BKM_QUERYTABTEXT,
    BKM_SETDIMENSIONS,
    BKM_SETPAGEDATA,
    BKM_SETPAGEWINDOWHWND,
    BKM_SETSTATUSLINETEXT,
    BKM_SETTABBITMAP,
    BKM_SETTABTEXT,
    BKM_SETNOTEBOOKCOLORS,
    BKM_QUERYPAGESTYLE,
    BKM_QUERYSTATUSLINETEXT,
    BKM_ENTERBYMNEMONIC, // character; 1: it is a tab's
};

// Sliders.
enum SliderMessage : uint32_t {
    SLM_ADDDETENT = 0x369,
    SLM_QUERYDETENTPOS,
    SLM_QUERYSCALETEXT,
    SLM_QUERYSLIDERINFO,
    SLM_QUERYTICKPOS,
    SLM_QUERYTICKSIZE,
    SLM_REMOVEDETENT,
    SLM_SETSCALETEXT,
    SLM_SETSLIDERINFO,
    SLM_SETTICKSIZE,
};

// Circular sliders.
enum DialMessage : uint32_t {
    CSM_QUERYRANGE = 0x53D,
    CSM_SETRANGE,
    CSM_QUERYVALUE,
    CSM_SETVALUE,
    CSM_QUERYRADIUS,
    CSM_SETINCREMENT,
    CSM_QUERYINCREMENT,
    CSM_SETBITMAPNDATA,
};

enum HitTestAnswer : intptr_t {
    HIT_NORMAL = 0,
    HIT_TRANSPARENT = -1, // the window behind gets the message
};

enum CommandSource : uint16_t {
    SOURCE_OTHER = 0,
    SOURCE_PUSHBUTTON = 1,
    SOURCE_MENU = 2,
    SOURCE_ACCELERATOR = 3,
};

enum SystemCommand : uint16_t {
    SC_SIZE = 0x8000,
    SC_MOVE,
    SC_MINIMIZE,
    SC_MAXIMIZE,
    SC_CLOSE,
    SC_SYSMENU = 0x8007,
    SC_RESTORE,
    SC_WINDOWLIST = 0x8011,
    SC_HIDE = 0x802A,
};

enum DialogCode : uint32_t {
    DLGC_RADIOBUTTON = 0x4,
    DLGC_STATIC = 0x8,
    DLGC_DEFAULT = 0x10, // push button; without DLGC_PUSHBUTTON
    DLGC_PUSHBUTTON = 0x20,
};

enum FocusChainQuery : uint32_t {
    CHAIN_FRAME = 3,    // the frame around the window
    CHAIN_CONTAINS = 5, // is p2 the window itself or around it
};

constexpr uint32_t AWP_ACTIVATE = 0x80000; // p2 of WM_WINDOWPOSCHANGED

enum ScrollCode : uint16_t {
    SCROLL_LINEUP = 1, // or left
    SCROLL_LINEDOWN,
    SCROLL_PAGEUP,
    SCROLL_PAGEDOWN,
    SCROLL_TRACK,
    SCROLL_POSITION,
    SCROLL_END,
};

enum KeyFlag : uint16_t {
    KEY_CHARACTER = 0x0001,
    KEY_VIRTUAL = 0x0002,
    KEY_SCANCODE = 0x0004,
    KEY_SHIFT = 0x0008,
    KEY_CTRL = 0x0010,
    KEY_ALT = 0x0020,
    KEY_UP = 0x0040,
    KEY_REPEATED = 0x0080,
    KEY_LONE = 0x0100,
    KEY_DEAD = 0x0200,
    KEY_COMPOSITE = 0x0400,
    KEY_INVALIDCOMPOSITE = 0x0800,
};

enum VirtualKey : uint16_t {
    VK_BUTTON1 = 0x01,
    VK_BUTTON2,
    VK_BUTTON3,
    VK_BREAK,
    VK_BACKSPACE,
    VK_TAB,
    VK_BACKTAB,
    VK_NEWLINE, // the main Enter key
    VK_SHIFT,
    VK_CTRL,
    VK_ALT,
    VK_ALTGRAF,
    VK_PAUSE,
    VK_CAPSLOCK,
    VK_ESC,
    VK_SPACE,
    VK_PAGEUP,
    VK_PAGEDOWN,
    VK_END,
    VK_HOME,
    VK_LEFT,
    VK_UP,
    VK_RIGHT,
    VK_DOWN,
    VK_PRINTSCREEN,
    VK_INSERT,
    VK_DELETE,
    VK_SCROLLLOCK,
    VK_NUMLOCK,
    VK_ENTER, // the keypad's
    VK_SYSRQ,
    VK_F1,
    VK_F24 = 0x37,
    VK_ENDDRAG,
};

// The virtual key that a stroke stands for; 0 = none. What types a character is that character,
// also a digit of the keypad, which names a cursor key besides; only the blank is both.
constexpr uint16_t virtualKeyOf(MessageWord p1, MessageWord p2)
{
    const bool types = p1 & KEY_CHARACTER && lowHalf(p2) > ' ';
    return p1 & KEY_VIRTUAL && !types ? highHalf(p2) : 0;
}

// The character has no key to itself: an input method has written it, or a key that writes several.
// It is no letter of a button or a menu then, or one key would press two.
constexpr bool isOnlyText(MessageWord p1)
{
    return (p1 & (KEY_COMPOSITE | KEY_SCANCODE)) == KEY_COMPOSITE;
}
