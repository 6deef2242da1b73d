/*
 * Keeps the last error of each thread as a number and turns it into a sentence when asked. fail()
 * and failAtFile() record an error, neededResource() does so for a resource that isn't found, and
 * lastErrorText() and takeLastError() read it. All state is per thread, so an error has to be
 * asked for on the thread where it happened. The text has to be read before takeLastError(), which
 * resets the number that lastErrorText() depends on.
 */
#include "platform/graphics/errors.h"
#include <stdio.h>
#include <utility>

static __thread uint32_t lastError;      // 0 = none
static __thread char textWithFile[1000]; // empty when the last error names no file

// The resource that the thread looked for last.
static __thread struct
{
    // Zero for the program itself, as missingResourceText() words it.
    ModuleHandle module;
    ResourceKind kind;
    uint32_t number;
} sought;

static const char* missingResourceText()
{
    // Indexed by ResourceKind, so the order has to follow its values, and a new kind needs an
    // entry here.
    static constexpr const char* kinds[] = {"STRINGS entry", "MESSAGES entry", "MENU",
                                            "DIALOG",        "ACCELERATORS",   "HELPTABLE",
                                            "ICON",          "BITMAP",         "DATA"};
    // The caller gets a pointer to this buffer, which the next call on the same thread overwrites.
    static __thread char text[100];
    snprintf(text, sizeof text, "There is no %s with id %u in the %s's resources.",
             kinds[sought.kind], sought.number, sought.module ? "library" : "program");
    return text;
}

// Never returns null: numbers without a case get the general sentence. All results are literals
// except the one for a missing resource, which is put together from what neededResource() noted in
// sought.
static const char* errorText(uint32_t error)
{
    switch (error) {
    case WINERR_RESOURCE_NOT_FOUND:
        return missingResourceText();
    case WINERR_INVALID_WINDOW:
        return "There is no such window.";
    case WINERR_PROGRAM_BUSY:
        return "The program of this window takes no messages at the moment.";
    case WINERR_INVALID_QUEUE:
        return "There is no such message queue.";
    case WINERR_INVALID_CLASS:
        return "There is no such window class.";
    case WINERR_INVALID_PARAMETER:
        return "A parameter has no valid value.";
    case WINERR_INVALID_INDEX:
        return "The window has no word at this index.";
    case WINERR_CREATION_REFUSED:
        return "The window class refused to create the window.";
    case WINERR_NO_QUEUE:
        return "The thread has no message queue. Start it as an IThread, or call "
               "IThread::current().initializeGUI() first.";
    case WINERR_QUEUE_EXISTS:
        return "The thread has a message queue already.";
    case WINERR_NO_MEMORY:
        return "There is not enough memory.";
    case WINERR_NOT_FOUND:
        return "There is no such item.";
    case WINERR_SYSTEM_LIMIT:
        return "A limit of the system is reached.";
    case WINERR_IN_USE:
        return "This is under way already.";
    case WINERR_RESOURCE_DAMAGED:
        return "The resource is damaged.";
    case WINERR_READ_ONLY:
        return "The container is read-only.";
    case WINERR_OBJECT_READ_ONLY:
        return "The object is read-only until its update is enabled.";
    case WINERR_COLUMN_READ_ONLY:
        return "The column is read-only until its update is enabled.";
    case WINERR_HEADING_READ_ONLY:
        return "The heading is read-only until its update is enabled.";
    case WINERR_TITLE_READ_ONLY:
        return "The title is read-only until its update is enabled.";
    case WINERR_NOT_TEXT:
        return "Only texts can be edited.";
    case WINERR_FIELD_READ_ONLY:
        return "The field is read-only.";
    case WINERR_TEXT_HIDDEN:
        return "The text is hidden, so nobody can copy it.";
    case WINERR_POINTER_TAKEN:
        return "A window has the pointer already.";
    case WINERR_LIST_FULL:
        return "A list holds 65,532 items at most. A container takes more.";
    case WINERR_NO_PROFILE:
        return "The file holds no settings but something else.";
    case WINERR_FILE_DENIED:
        return "The file may not be read or written.";
    case WINERR_FILE_LOCKED:
        return "Another program keeps the file locked.";
    case WINERR_DISK_FULL:
        return "There is no room left on the disk.";
    case WINERR_FILE_FAILED:
        return "The file could not be read or written.";
    case WINERR_TASK_POSITION:
        return "There is no place to suggest.";
    case WINERR_VALUE_NOT_TEXT:
        return "The value is not text.";
    case GPIERR_INVALID_SPACE:
        return "There is no such presentation space.";
    case GPIERR_INVALID_BITMAP:
        return "There is no such bitmap.";
    case GPIERR_INVALID_REGION:
        return "There is no such region.";
    case GPIERR_INVALID_POINTER:
        return "There is no such pointer or icon.";
    case GPIERR_INVALID_DEVICE:
        return "There is no such device context.";
    case GPIERR_INVALID_PARAMETER:
        return "A parameter of a drawing call has no valid value.";
    case GPIERR_BITMAP_IN_USE:
        return "The bitmap is selected elsewhere.";
    case GPIERR_INVALID_FONT:
        return "The space has no such font.";
    case GPIERR_INVALID_PATH:
        return "The path is not in the state for this call.";
    case GPIERR_NO_MEMORY:
        return "There is not enough memory to draw.";
    default:
        return "The window system reports an error.";
    }
}

// The result is always false, so that a function that returns bool can end with "return
// fail(...)". The text with a file is emptied because lastErrorText() prefers it and would
// otherwise go on naming the file of an earlier error.
bool fail(WindowError error)
{
    lastError = error;
    *textWithFile = '\0';
    return false;
}

bool failAtFile(WindowError error, const char* path)
{
    // Has to come first, as it empties the text that the next line fills.
    fail(error);
    // The sentence is fixed here, unlike that of fail(), which is made on demand. What goes beyond
    // 999 bytes is cut off at the end, so a very long path costs the reason and not the name.
    snprintf(textWithFile, sizeof textWithFile, "%s: %s", path, errorText(error));
    return false;
}

const Resource* neededResource(ModuleHandle module, ResourceKind kind, uint32_t number)
{
    // fail() stores a number only, so the details for the sentence are noted here.
    sought = {module, kind, number};
    const Resource* found = findResource(module, kind, number);
    if (!found)
        fail(WINERR_RESOURCE_NOT_FOUND);
    return found;
}

// A second call returns 0 until something fails again.
uint32_t takeLastError() { return std::exchange(lastError, 0); }
const char* lastErrorText()
{
    // This test also hides a text with a file that is left over after takeLastError().
    if (!lastError)
        return nullptr;
    // The pointer leads to a literal or to a buffer of this thread that later errors change, so
    // who wants to keep the text has to copy it.
    return *textWithFile ? textWithFile : errorText(lastError);
}
