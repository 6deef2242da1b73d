// What the run time knows of each file handle beyond the platform.
#pragma once
#include <stddef.h>
#include <stdint.h>

enum HandleFlags : uint16_t {
    HANDLE_DEVICE = 0x01, // not a disk file
    HANDLE_TEXT = 0x02,
    HANDLE_APPEND = 0x04,      // every write goes to the end
    HANDLE_ENDED = 0x08,       // text from a device has met a Ctrl-Z
    HANDLE_END_CUT = 0x10,     // a Ctrl-Z at the file's end was removed when it was opened
    HANDLE_END_DROPPED = 0x20, // a Ctrl-Z at the file's end was passed over by a read
    HANDLE_NAMED = 0x40,       // opened by a name; no standard handle, whatever its number
};

constexpr char CTRL_Z = 0x1A;

// 0 for handles that can have none.
uint16_t handleFlags(int handle);
// False for such handles.
bool setHandleFlags(int handle, uint16_t flags);
bool addHandleFlags(int handle, uint16_t flags);

// Whether lines leave with a carriage return. What goes to a terminal, a pipe or wherever the
// standard handles lead has plain line feeds.
inline bool writesReturns(int handle, bool isText, bool isDevice)
{
    constexpr int LAST_STANDARD_HANDLE = 2;
    return isText && !isDevice &&
           (handle > LAST_STANDARD_HANDLE || handleFlags(handle) & HANDLE_NAMED);
}

// What was left out of a text that was read.
struct LeftOut
{
    int count;
    bool isBeforeLineFeeds; // all of it: one carriage return each
};
// Does what _read does.
int readFromHandle(int handle, char* buffer, size_t size, LeftOut* leftOut);

// Copies text with lines that end as in a disk file, which may take twice the room. Answers its
// end.
char* addReturns(char* to, const char* text, size_t size);
// How much of a text is safe when so many bytes of its form with returns are.
size_t withoutReturns(const char* text, size_t safe);
// Does what _write does, and tells how much of the text is safe also when it fails.
bool writeToHandle(int handle, const char* text, size_t size, size_t* safe);

// Removes a Ctrl-Z at the end of a disk file and goes to the file's start. Answers whether there
// was one.
bool cutCtrlZ(uint32_t handle);
