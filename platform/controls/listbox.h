// List boxes: texts to choose one or several from, or items that the owner draws.
#pragma once
#include "platform/window/namedbits.h"
#include "platform/window/window.h"
#include <string>

enum ListStyle : uint32_t {
    LS_MULTIPLESEL = 0x1, // each click selects or deselects
    LS_OWNERDRAW = 0x2,
    LS_NOADJUSTPOS = 0x4, // may show a part of a row
    LS_HORZSCROLL = 0x8,
    LS_EXTENDEDSEL = 0x10, // with Shift and Ctrl
};

// Which styles of the class can set.
constexpr uint32_t LS_OPTIONS = namedBits<ListStyle>;

constexpr uint32_t operator|(WindowStyle one, ListStyle other) { return uint32_t{one} | other; }
constexpr uint32_t operator|(ListStyle one, ListStyle other) { return uint32_t{one} | +other; }

enum ListNotification : uint16_t {
    LN_SELECT = 1,
    LN_SETFOCUS,
    LN_KILLFOCUS,
    LN_ENTER = 5,
};

// Where LM_INSERTITEM puts an item, other than at an index.
enum ListPlace : int32_t { LIST_END = -1, LIST_ASCENDING = -2, LIST_DESCENDING = -3 };
// Where LM_SEARCHSTRING and LM_QUERYSELECTION begin, and what answers say.
enum : int32_t { LIST_FIRST = -1, LIST_NONE = -1, LIST_FULL = -2, LIST_ERROR = -3 };

enum ListSearch : uint32_t { SEARCH_PART = 1, SEARCH_PREFIX = 2, SEARCH_CASESENSITIVE = 4 };

LAYER_CALLS_BEGIN
// The order of sorted lists is that of the language, whatever letters are capitals: that of these
// keys, which are slow to make.
std::string listKey(const std::string& text);
bool isListedBefore(const std::string& key, const std::string& otherKey);
LAYER_CALLS_END

// For composite controls, whose list never has the focus.

// Uses a key as if the list had the focus, but a blank only within a name that is typed. False: it
// has no use for it.
bool useListKey(WindowHandle list, MessageWord p1, MessageWord p2);
// The user has done something else: the next letter begins another name.
void endTypedName(WindowHandle list);
// Both without a report. An index beyond the end is that of the last item.
void forgetListSelection(WindowHandle list);
void moveListCursor(WindowHandle list, int32_t index);
// Marks the item that a click there would take.
void pointAtListItem(WindowHandle list, PelPoint point);
// How many whole rows fit into a height, and the size for so many with all of their texts.
int32_t listRowsIn(WindowHandle list, int32_t height);
int32_t listHeightFor(WindowHandle list, int32_t rows);
int32_t listWidthFor(WindowHandle list, int32_t rows);
