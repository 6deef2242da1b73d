/*
 * The environment is an array of pointers to NAME=value texts in _environ, and files are searched
 * for along the directories that a variable lists. startEnvironment has to run before _putenv,
 * which walks the array without checking that it exists. getenv and _putenv hold the same lock
 * while they walk or change it. The array comes from malloc because append may reallocate it; the
 * texts belong to the process's block or to callers of _putenv and are never freed here.
 */
#include "runtime/processes/environment.hpp"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/files/pathlist.hpp"
#include <stdlib.h>
#include <string.h>

constinit char** _environ = nullptr;

// The array has room for a multiple of this, and for the null pointer at its end.
constexpr size_t ENTRIES_AT_ONCE = 16;

constexpr size_t SEARCH_RESULT_SIZE = 260;

bool startEnvironment()
{
    // Texts one behind the other, each with its NUL; an empty one ends the block. It is walked
    // once to count and once to fill.
    const char* const block = crtGlobal.process->environment;
    size_t count = 0;
    for (const char* entry = block; *entry; entry += strlen(entry) + 1)
        ++count;
    // Rounded up, plus the null pointer: 0 entries give 1 place, 16 give 17, and 17 give 33.
    // append relies on this to know when the array is full.
    size_t room = (count + ENTRIES_AT_ONCE - 1) / ENTRIES_AT_ONCE * ENTRIES_AT_ONCE + 1;
    _environ = static_cast<char**>(malloc(room * sizeof *_environ));
    if (!_environ)
        return false;
    char** place = _environ;
    for (const char* entry = block; *entry; entry += strlen(entry) + 1)
        *place++ = const_cast<char*>(entry);
    *place = nullptr;
    return true;
}

static char folded(char letter) { return letter >= 'a' && letter <= 'z' ? letter - 0x20 : letter; }

// An entry shorter than the name differs from it at its NUL, so the comparison stops there.
static bool isSameName(const char* one, const char* other, size_t length)
{
    for (; length; --length)
        if (folded(*one++) != folded(*other++))
            return false;
    return true;
}

// The answer points into the entry itself, not to a copy.
char* getenv(const char* name)
{
    if (!name)
        return nullptr;
    size_t length = strlen(name);
    CrtSemGuard guard(crtGlobal.locks.environment);
    for (char** entry = _environ; entry && *entry; ++entry)
        if (isSameName(*entry, name, length) && (*entry)[length] == '=')
            return *entry + length + 1;
    return nullptr;
}

const char* placeInEnvironment(const char* variable)
{
    return hasMoreRightsThanUser() ? nullptr : getenv(variable);
}

// The caller holds the environment lock and passes the current number of entries. At a multiple of
// ENTRIES_AT_ONCE the array is full: 16 entries fill 17 places, and 33 are asked for.
static bool append(char* entry, size_t count)
{
    if (count % ENTRIES_AT_ONCE == 0) {
        size_t room = count + ENTRIES_AT_ONCE + 1;
        auto* larger = static_cast<char**>(realloc(_environ, room * sizeof *_environ));
        // The old array is still whole and in use, as _environ changes only after success.
        if (!larger) {
            errno = ENOMEM;
            return false;
        }
        _environ = larger;
    }
    _environ[count] = entry;
    _environ[count + 1] = nullptr;
    return true;
}

// Moves the later entries down by one and stops once the null pointer has been moved too.
static void remove(char** place)
{
    do
        place[0] = place[1];
    while (*place++);
}

// Unlike a look-up, a change tells upper case from lower case.
int _putenv(char* entry)
{
    if (!entry)
        return -1;
    // "NAME" removes the variable, "NAME=" sets it to an empty value.
    size_t nameLength = strcspn(entry, "=");
    bool isRemoval = !entry[nameLength];

    CrtSemGuard guard(crtGlobal.locks.environment);
    char** place = _environ;
    while (*place && (strncmp(*place, entry, nameLength) != 0 ||
                      ((*place)[nameLength] != '=' && (*place)[nameLength])))
        ++place;
    // Removing what isn't there succeeds.
    if (!*place)
        return isRemoval || append(entry, place - _environ) ? 0 : -1;
    // The caller's text itself becomes the entry, so it has to outlive its use, and later changes
    // to it show in the environment.
    if (isRemoval)
        remove(place);
    else
        *place = entry;
    return 0;
}

// The length must be at least 1. The result has at most 259 characters and the NUL.
static bool joinPath(char* result, const char* directory, size_t length, const char* file)
{
    bool hasEnd = directory[length - 1] == ':' || endsInSeparator(directory, length);
    if (length + !hasEnd + strlen(file) >= SEARCH_RESULT_SIZE)
        return false;
    memcpy(result, directory, length);
    if (!hasEnd)
        result[length++] = '\\';
    strcpy(result + length, file);
    return true;
}

// `result` also holds each path while it is tried, so after a failure it may show the last one.
static ReturnCode searchDirectories(const char* file, const char* directories, char* result)
{
    PathList list(directories);
    while (list.next()) {
        if (!joinPath(result, list.directory(), list.length(), file))
            continue;
        FileInfo info;
        ReturnCode code = DosFindFirst(result, &info);
        if (code == NO_ERROR && !(info.attributes & FILE_DIRECTORY))
            return NO_ERROR;
        // These mean that the file isn't in this directory. Other errors end the search.
        if (code != NO_ERROR && code != ERROR_FILE_NOT_FOUND && code != ERROR_PATH_NOT_FOUND &&
            code != ERROR_NO_MORE_FILES && code != ERROR_FILENAME_EXCED_RANGE)
            return code;
    }
    return ERROR_FILE_NOT_FOUND;
}

void _searchenv(const char* file, const char* variable, char* result)
{
    ReturnCode code = DosSearchPath(SEARCH_CURRENT_FIRST, "", file, result, SEARCH_RESULT_SIZE);
    if (code == ERROR_FILE_NOT_FOUND)
        code = searchDirectories(file, getenv(variable), result);
    if (code == NO_ERROR)
        return;
    *result = '\0';
    // A file that isn't found shows only in the empty result.
    if (code != ERROR_FILE_NOT_FOUND)
        setPlatformError(code);
}
