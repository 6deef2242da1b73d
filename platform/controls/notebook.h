// Notebooks: pages that are reached by tabs. A page's window lies in an area of the notebook's own
// and belongs to the program.
#pragma once
#include "platform/window/namedbits.h"
#include "platform/window/window.h"

enum NotebookStyle : uint32_t {
    BKS_BACKPAGESBR = 0x1,
    BKS_BACKPAGESBL = 0x2,
    BKS_BACKPAGESTR = 0x4,
    BKS_BACKPAGESTL = 0x8,
    BKS_MAJORTABRIGHT = 0x10,
    BKS_MAJORTABLEFT = 0x20,
    BKS_MAJORTABTOP = 0x40,
    BKS_MAJORTABBOTTOM = 0x80,
    BKS_ROUNDEDTABS = 0x100,
    BKS_POLYGONTABS = 0x200,
    BKS_SPIRALBIND = 0x400,
    BKS_STATUSTEXTRIGHT = 0x1000,
    BKS_STATUSTEXTCENTER = 0x2000,
    BKS_TABTEXTRIGHT = 0x4000,
    BKS_TABTEXTCENTER = 0x8000,
};

// Which styles of the class can set.
constexpr uint32_t BKS_OPTIONS = namedBits<NotebookStyle>;

constexpr uint32_t operator|(WindowStyle one, NotebookStyle other) { return uint32_t{one} | other; }
constexpr uint32_t operator|(NotebookStyle one, NotebookStyle other)
{
    return uint32_t{one} | +other;
}

enum PageStyle : uint16_t {
    BKA_STATUSTEXTON = 0x1,
    BKA_MAJOR = 0x40,
    BKA_MINOR = 0x80,
    BKA_AUTOPAGESIZE = 0x100, // the notebook sizes the page's window
};

// Where a page is, or how many are meant.
enum PageOrder : uint32_t {
    BKA_ALL = 1, // BKM_DELETEPAGE
    BKA_SINGLE = 2,
    BKA_TAB = 4,
    BKA_LAST = 2, // the others
    BKA_FIRST = 4,
    BKA_NEXT = 8,
    BKA_PREV = 16,
    BKA_TOP = 32,
    BKA_END = 0x200, // BKM_QUERYPAGECOUNT; else BKA_MAJOR or BKA_MINOR
};

// Of BKM_SETDIMENSIONS. Tabs are at least so large.
enum NotebookPart : uint32_t { BKA_MAJORTAB = 1, BKA_MINORTAB, BKA_PAGEBUTTON = 0x100 };

enum NotebookColor : uint32_t {
    BKA_BACKGROUNDPAGECOLOR = 2,
    BKA_BACKGROUNDMAJORCOLOR = 4,
    BKA_BACKGROUNDMINORCOLOR = 6,
    BKA_FOREGROUNDMAJORCOLOR = 8,
    BKA_FOREGROUNDMINORCOLOR = 10,
};

struct BookText
{
    char* text;
    uint32_t size; // of the buffer
};

enum NotebookNotification : uint16_t {
    BKN_PAGESELECTED = 130, // PageSelection
    BKN_NEWPAGESIZE,        // the notebook
    BKN_HELP,               // page
    BKN_PAGEDELETED,        // DeletedPage
};

struct PageSelection
{
    WindowHandle notebook;
    uint32_t before, now; // pages; 0: none
};

struct DeletedPage
{
    WindowHandle notebook;
    WindowHandle window; // of the page
    MessageWord data;
    BitmapHandle tab;
};
