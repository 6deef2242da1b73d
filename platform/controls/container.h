// Containers: records of programs as icons, names, texts, rows of details or a tree. Programs
// allocate the records through any window of the class and put their own object behind each core.
#pragma once
#include "platform/window/window.h"

enum ContainerStyle : uint32_t {
    CNS_EXTENDEDSEL = 0x1,
    CNS_MULTIPLESEL = 0x2,
    CNS_SINGLESEL = 0x4,
    CNS_AUTOPOSITION = 0x8, // keeps the icons in a grid
    CNS_READONLY = 0x20,
};

constexpr uint32_t operator|(WindowStyle one, ContainerStyle other)
{
    return uint32_t{one} | other;
}

enum RecordAttribute : uint32_t {
    RECORD_SELECTED = 0x1,
    RECORD_TARGET = 0x2, // what is dragged over it may be dropped there
    RECORD_CURSORED = 0x4,
    RECORD_INUSE = 0x8,
    RECORD_HIDDEN = 0x10,
    RECORD_DROPONABLE = 0x20,
    RECORD_READONLY = 0x40,
    RECORD_EXPANDED = 0x80,
    RECORD_COLLAPSED = 0x100,
    RECORD_SOURCE = 0x4000, // it is dragged
};

constexpr int32_t NOT_PLACED = static_cast<int32_t>(0x80000001);

// What programs and containers both know of a record. Text and icon are the program's and may
// change at any time. The rest is how the record was when it was inserted or last asked for.
struct alignas(16) RecordCore
{
    uint32_t size; // of the core; the program's object begins there
    uint32_t attributes;
    PelPoint position;
    RecordCore* next; // allocated together
    const char* text;
    MessageWord icon;
};

enum FieldAttribute : uint32_t {
    FIELD_LEFT = 0x1,
    FIELD_RIGHT = 0x2,
    FIELD_CENTER = 0x4,
    FIELD_TOP = 0x8,
    FIELD_VCENTER = 0x10,
    FIELD_BOTTOM = 0x20,
    FIELD_INVISIBLE = 0x40,
    FIELD_ICON = 0x100,
    FIELD_SEPARATOR = 0x200, // at the right
    FIELD_HORZSEPARATOR = 0x400,
    FIELD_TEXT = 0x800,
    FIELD_OWNER = 0x1000, // draws the cells
    FIELD_DATE = 0x2000,
    FIELD_TIME = 0x4000,
    FIELD_READONLY = 0x8000,
    FIELD_TITLEREADONLY = 0x10000,
    FIELD_NUMBER = 0x20000,
    FIELD_SIGNED = 0x40000, // of a number: it may be negative
};

// A column of the details view.
struct FieldInfo
{
    uint32_t size;
    uint32_t data, heading; // FieldAttribute bits
    MessageWord title;      // text or icon
    uint32_t offset;        // of the cell in the record
    void* user;
    FieldInfo* next;
    uint32_t width; // of the cells' content; 0: as it needs
};

struct ColumnDate
{
    uint8_t day, month;
    uint16_t year;
};

struct ColumnTime
{
    uint8_t hours, minutes, seconds, reserved;
};

// Where records and columns are inserted, other than behind one of them, and where questions begin.
enum : MessageWord { CONTAINER_FIRST = 0x10, CONTAINER_END = 0x40 };

struct RecordInsertion
{
    uint32_t size;
    MessageWord order; // a record, CONTAINER_FIRST or CONTAINER_END
    RecordCore* parent;
    uint32_t invalidate;
    uint32_t zOrder;
    uint32_t count;
};

struct FieldInsertion
{
    uint32_t size;
    MessageWord order;
    uint32_t invalidate;
    uint32_t count;
};

enum ViewAttribute : uint32_t {
    VIEW_TEXT = 0x1,
    VIEW_NAME = 0x2,
    VIEW_ICON = 0x4,
    VIEW_DETAILS = 0x8,
    VIEW_FLOWED = 0x10, // into columns
    VIEW_MINI = 0x20,   // small icons
    VIEW_TREE = 0x40,
    VIEW_TITLE = 0x200,
    VIEW_TITLESEPARATOR = 0x400,
    VIEW_TITLELEFT = 0x800,
    VIEW_TITLERIGHT = 0x1000,
    VIEW_TITLECENTER = 0x2000,
    VIEW_OWNERDRAW = 0x4000,
    VIEW_HEADINGS = 0x8000,
    VIEW_ORDEREDTARGET = 0x10000, // drops go between records
    VIEW_TITLEREADONLY = 0x80000,
    VIEW_OWNERBACKGROUND = 0x100000,
    VIEW_MIXEDTARGET = 0x200000,
    VIEW_TREELINE = 0x400000,
    SEARCH_WHOLE_TEXT = 0x10000000, // in a RecordSearch
};

// What CM_SETCNRINFO takes over.
enum ContainerInfoPart : uint32_t {
    INFO_TITLE = 0x1,
    INFO_DELTA = 0x2,
    INFO_ATTRIBUTES = 0x4,
    INFO_LINESPACING = 0x8,
    INFO_LASTLEFT = 0x10,
    INFO_ICONSIZE = 0x80,
    INFO_SPLIT = 0x100,
    INFO_TREEICONS = 0x400,
    INFO_TREEINDENT = 0x1000,
    INFO_TREELINE = 0x2000,
    INFO_TREEICONSIZE = 0x4000,
};

struct ContainerInfo
{
    uint32_t size;
    MessageWord sortFunction;
    FieldInfo* lastLeft; // of the split
    FieldInfo* firstField;
    const char* title; // stays the program's
    uint32_t attributes;
    PelPoint origin;
    uint32_t delta; // so many records before an end the owner hears of it
    uint32_t recordCount;
    PelSize iconSize, treeIconSize;
    MessageWord expandedBitmap, collapsedBitmap;
    MessageWord expandIcon, collapseIcon;
    int32_t lineSpacing;
    int32_t treeIndent, treeLine; // negative: as usual
    uint32_t fieldCount;
    int32_t split; // -1: none
};

enum RecordOrder : uint32_t {
    ORDER_PARENT = 0x1,
    ORDER_FIRSTCHILD = 0x2,
    ORDER_LASTCHILD = 0x4,
    ORDER_FIRST = 0x10,
    ORDER_LAST = 0x20,
    ORDER_PREVIOUS = 0x80,
    ORDER_NEXT = 0x100,
    ORDER_WIDTH = 0x200,    // CM_QUERYDETAILFIELDINFO: the column's present width
    ORDER_POSITION = 0x400, // CM_QUERYRECORD: the first parameter counts from 0 through all records
};
enum : uint32_t { ORDER_OF_ITEMS = 1, ORDER_OF_DEPTH = 8 }; // the topmost first

// Of the invalidate and remove messages.
enum RecordChange : uint32_t {
    CHANGE_FREE = 0x1, // removing
    CHANGE_REDRAW = 0x2,
    CHANGE_IN_PLACE = 0x1, // invalidating: nothing moves
    CHANGE_LAYOUT = 0xA,
    CHANGE_CONTENT = 0xC,
};

struct RecordsInRect
{
    uint32_t size;
    PelRect rectangle;
    uint32_t search;
};

enum RecordPart : uint32_t { PART_ICON = 0x800, PART_TEXT = 0x1000 };

struct RecordRectQuery
{
    uint32_t size;
    RecordCore* record;
    uint32_t isRight; // half of the split
    uint32_t parts;   // 0: all
};

enum ViewportKind : uint16_t { VIEWPORT_WINDOW = 2, VIEWPORT_WORKSPACE = 4 };

struct RecordSearch
{
    uint32_t size;
    const char* text;
    uint32_t isPrefix, isCaseSensitive;
    uint32_t view;
};

// CM_SCROLLWINDOW and reports of scrolling.
enum ScrollFlag : uint32_t {
    SCROLLED_LEFT = 0x4, // half of the split
    SCROLLED_RIGHT = 0x8,
    SCROLL_HORIZONTAL = 0x200,
    SCROLL_VERTICAL = 0x400,
};

// What an OwnerItem is about. Any other item is a cell or heading.
enum OwnedItem : int32_t {
    ITEM_TITLE = 0x1,
    ITEM_EXPANDER = 0x400,
    ITEM_ICON = 0x800,
    ITEM_TEXT = 0x1000,
};

// What its handle leads to.
struct OwnedPart
{
    RecordCore* record;
    FieldInfo* field;
};

// CM_PAINTBACKGROUND. True: painted.
struct GroundPaint
{
    WindowHandle window;
    SpaceHandle space;
    PelRect rectangle;
    uint32_t part; // a ContainerPart, or the container's own id
};

using RecordFilter = bool (*)(RecordCore* record, void* storage);
using RecordComparison = int32_t (*)(const RecordCore* one, const RecordCore* other, void* storage);

enum ContainerNotification : uint16_t {
    CNN_DRAGAFTER = 101, // RecordsDragged, as for the next four
    CNN_DRAGLEAVE,
    CNN_DRAGOVER,
    CNN_DROP,
    CNN_DROPHELP,
    CNN_ENTER,     // RecordEntered
    CNN_INITDRAG,  // RecordDragged
    CNN_EMPHASIS,  // EmphasisChanged
    CNN_KILLFOCUS, //
    CNN_SCROLL,    // ContainerScrolled
    CNN_DELTA,     // DeltaReached
    CNN_SETFOCUS,  //
    CNN_REALLOC,   // EditData; true: there is room for the new text
    CNN_BEGINEDIT, // EditData
    CNN_ENDEDIT,   // EditData
    CNN_COLLAPSE,  // record
    CNN_EXPAND,    // record
    CNN_HELP,      // record; true: done
    CNN_MENU,      // record; true: done
};

struct RecordEntered
{
    WindowHandle container;
    uint32_t byKey;
    RecordCore* record;
};

struct RecordDragged
{
    WindowHandle container;
    RecordCore* record;
    PelPoint pointer;
    PelPoint offset; // from the pointer to the record's picture
};

struct RecordsDragged
{
    MessageWord drag;   // what the drag message told
    MessageWord record; // over or behind which; CONTAINER_FIRST: before all
};

struct EmphasisChanged
{
    WindowHandle container;
    RecordCore* record;
    uint32_t changed; // RecordAttribute bits
};

struct ContainerScrolled
{
    WindowHandle container;
    int32_t amount;
    uint32_t flags;
};

enum DeltaEnd : uint32_t { DELTA_TOP = 1, DELTA_BOTTOM = 2, DELTA_HOME = 4, DELTA_END = 8 };
struct DeltaReached
{
    WindowHandle container;
    uint32_t end;
};

// Parts with windows of their own, and names of parts in what the owner is told.
enum ContainerPart : uint16_t {
    CID_LEFTHEADINGS = 0x7FF0,
    CID_RIGHTHEADINGS,
    CID_TITLE = 0x7FF5,
    CID_LEFTDETAILS = 0x7FF7,
    CID_RIGHTDETAILS,
    CID_EDIT = 0x7FFA,
};

struct EditData
{
    uint32_t size;
    WindowHandle container;
    RecordCore* record;
    FieldInfo* field;
    char** text;     // where the pointer to it is
    uint32_t length; // with its end
    uint32_t part;   // a ContainerPart, or the container's own id
};
