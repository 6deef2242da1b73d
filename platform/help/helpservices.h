// Help for programs: an instance shows the pages of help files and answers when the user asks for
// help in the frames that it is associated with. The module is loaded by the first who needs it.
#pragma once
#include "platform/kernel/modulenames.h"
#include "platform/kernel/modules.h"
#include "platform/window/window.h"

struct HelpCreation
{
    uint32_t size = sizeof(HelpCreation);
    uint32_t result = 0;
    const char* tutorial = nullptr;
    uint32_t table = 0; // 0xFFFF0000 and the id of a resource
    ModuleHandle tableModule = 0, menuModule = 0;
    uint32_t acceleratorId = 0, menuId = 0;
    const char* title = nullptr;
    uint32_t showsPanelIds = 0;
    const char* libraries = nullptr; // files, separated by blanks
};

// To the instance.
enum HelpMessage : uint32_t {
    HM_DISMISS_WINDOW = 0x221,
    HM_DISPLAY_HELP, // a panel's id and 0, its name and 1, or 0 and 0 for help on help
    HM_GENERAL_HELP,
    HM_SET_ACTIVE_WINDOW, // whose help is asked for; a window to be shown beside
    HM_SET_HELP_WINDOW_TITLE = 0x227,
    HM_SHOW_PANEL_IDS,
    HM_REPLACE_HELP_FOR_HELP,
    HM_HELP_INDEX,
    HM_HELP_CONTENTS,
    HM_KEYS_HELP,
    HM_SET_HELP_LIBRARIES, // names, "0" for none; 0: done
    HM_QUERY = 0x23C,      // hi: what; its window
    HM_SET_COVERPAGE_SIZE, // PelRect
};
// What is not open has no window; the cover page always has one.
enum HelpQuery : uint16_t {
    HMQW_COVERPAGE = 1,
    HMQW_INDEX,
    HMQW_CONTENTS,
    HMQW_HISTORY,
    HMQW_SEARCHLIST,
    HMQW_PAGE = 8,
    HMQW_VIEWPORT = 10,
};

// To the frame that the instance is associated with.
enum HelpReport : uint32_t {
    HM_ERROR = 0x22E,         // HelpError; 1: nobody has dealt with it
    HM_HELPSUBITEM_NOT_FOUND, // -1 window, -2 frame, -3 menu; topic, subtopic; non-zero: done
    HM_QUERY_KEYS_HELP,       // the panel
    HM_TUTORIAL,              // its name
    HM_EXT_HELP_UNDEFINED,    // 1: the same
    HM_CONTROL,               // a command of the help window's menu
    HM_INFORM,                // a link to the program
    HM_NOTIFY = 0x242,        // HelpNotice; window; non-zero: done
};
enum HelpNotice : uint16_t {
    HELP_COVERPAGE_OPENED = 1,
    HELP_PAGE_OPENED,
    HELP_PAGE_SWAPPED,
    HELP_CONTENTS_OPENED,
    HELP_INDEX_OPENED,
    HELP_HISTORY_OPENED,
    HELP_SEARCHLIST_OPENED,
    HELP_LIBRARY_OPENED,
    HELP_REQUESTED = 11,
};
// Several tell the same.
enum HelpError : uint32_t {
    HELP_NO_FRAME_IN_CHAIN = 0x1001,
    HELP_BAD_FRAME,
    HELP_BAD_INSTANCE,
    HELP_BAD_INSTANCE_2,
    HELP_NO_INSTANCE,
    HELP_NO_INSTANCE_2,
    HELP_BAD_QUERY_WINDOW,
    HELP_NO_INSTANCE_3,
    HELP_NO_TABLE,
    HELP_NO_INSTANCE_4,
    HELP_BAD_ITEM,
    HELP_BAD_ITEM_2,
    HELP_BAD_ITEM_3,
    HELP_NO_INDEX = 0x2001,
    HELP_NO_CONTENTS,
    HELP_LIBRARY_NOT_OPENED,
    HELP_LIBRARY_NOT_READ,
    HELP_LIBRARY_NOT_CLOSED,
    HELP_BAD_LIBRARY,
    HELP_NO_MEMORY,
    HELP_NO_MEMORY_2,
    HELP_MEMORY_NOT_FREED,
    HELP_PANEL_NOT_FOUND = 0x2010,
    HELP_NOTHING_OPEN,
    HELP_MODULE_NOT_LOADED = 0x2013,
};

LAYER_CALLS_BEGIN
WindowHandle Win32CreateHelpInstance(AnchorBlock anchor, HelpCreation* creation);
bool Win32AssociateHelpInstance(WindowHandle instance, WindowHandle frame);
bool Win32DestroyHelpInstance(WindowHandle instance);
bool Win32LoadHelpTable(WindowHandle instance, uint32_t id, ModuleHandle module);
WindowHandle Win32QueryHelpInstance(WindowHandle window);
LAYER_CALLS_END
