// The last error of each thread in window and drawing calls.
#pragma once
#include "platform/kernel/modules.h"

enum WindowError : uint32_t {
    WINERR_INVALID_WINDOW = 0x1001,
    WINERR_INVALID_QUEUE,
    WINERR_INVALID_CLASS,
    WINERR_INVALID_PARAMETER,
    WINERR_INVALID_INDEX,
    WINERR_CREATION_REFUSED,
    WINERR_NO_QUEUE,
    WINERR_QUEUE_EXISTS,
    WINERR_RESOURCE_NOT_FOUND = 0x100A,
    WINERR_NO_MEMORY,
    WINERR_NOT_FOUND,
    WINERR_SYSTEM_LIMIT,
    WINERR_IN_USE,
    WINERR_RESOURCE_DAMAGED,
    WINERR_READ_ONLY,
    WINERR_NO_PROFILE,
    WINERR_FILE_DENIED,
    WINERR_FILE_LOCKED,
    WINERR_DISK_FULL,
    WINERR_FILE_FAILED,
    WINERR_OBJECT_READ_ONLY,
    WINERR_COLUMN_READ_ONLY,
    WINERR_HEADING_READ_ONLY,
    WINERR_TITLE_READ_ONLY,
    WINERR_NOT_TEXT,
    WINERR_FIELD_READ_ONLY,
    WINERR_TEXT_HIDDEN,
    WINERR_POINTER_TAKEN,
    WINERR_LIST_FULL,
    WINERR_PROGRAM_BUSY,
    WINERR_TASK_POSITION = 0x120B, // the answer of WinQueryTaskSizePos beside 0
    WINERR_VALUE_NOT_TEXT = 0x130C,

    GPIERR_INVALID_SPACE = 0x2001,
    GPIERR_INVALID_BITMAP,
    GPIERR_INVALID_REGION,
    GPIERR_INVALID_POINTER,
    GPIERR_INVALID_DEVICE,
    GPIERR_INVALID_PARAMETER,
    GPIERR_BITMAP_IN_USE,
    GPIERR_INVALID_FONT,
    GPIERR_INVALID_PATH,
    GPIERR_NO_MEMORY,
};

// Remembers the error for the calling thread and answers false, so that a call can end with
// "return fail(...)". A call that succeeds leaves the last error alone.
[[gnu::visibility("default")]] bool fail(WindowError error); // for modules of the layer, too
// The same where the error's text is to name the file.
bool failAtFile(WindowError error, const char* path);
// And for calls with another answer on failure.
template <class Answer>
Answer fail(WindowError error, Answer answer)
{
    fail(error);
    return answer;
}
// The calling thread's last error, which is cleared by this; 0 when there is none.
uint32_t takeLastError();
// Its text, or null. Asked for first; it stays until the thread's next call.
const char* lastErrorText();

// From a module's resources. Null, and WINERR_RESOURCE_NOT_FOUND, when there is none.
[[gnu::visibility("default")]] const Resource* neededResource(ModuleHandle module,
                                                              ResourceKind kind, uint32_t number);
