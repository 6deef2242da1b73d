// Names of files, taken apart and put together.
#include "platform/kernel/files.h"
#include "runtime/core/crtlocaldata.hpp"
#include <limits.h>
#include <stdlib.h>
#include <string.h>

static bool isSeparator(char character) { return character == '\\' || character == '/'; }

// The length of the character that a text begins with: a second byte may look like a separator.
static int characterLength(const char* text) { return mblen(text, MB_LEN_MAX); }

// Walks the text by whole characters and fails at the first one that mblen does not accept. An
// empty text is valid.
static bool isValidText(const char* text)
{
    int length = 1;
    for (; *text && length > 0; text += length)
        length = characterLength(text);
    return length > 0;
}

// A null buffer asks for memory from malloc, which the caller has to free. The size matters only
// for the caller's own buffer and must cover the terminating zero; if it doesn't, nothing is
// copied.
static char* keepPath(const char* path, char* buffer, size_t size)
{
    size_t needed = strlen(path) + 1;
    if (buffer && needed > size) {
        errno = ERANGE;
        return nullptr;
    }
    if (!buffer) {
        constexpr size_t LEAST_SIZE = 260; // programs append names to the result
        buffer = static_cast<char*>(malloc(needed > LEAST_SIZE ? needed : LEAST_SIZE));
    }
    if (buffer)
        return strcpy(buffer, path);
    errno = ENOMEM;
    return nullptr;
}

// A drive alone stands for its current directory.
static bool isBareDrive(const char* path, size_t length)
{
    return length > 0 && path[length - 1] == ':';
}

char* _fullpath(char* buffer, const char* path, size_t size)
{
    char name[PATH_LIMIT], full[PATH_LIMIT];
    if (!path)
        path = ".";
    size_t length = strlen(path);
    // Leaves room for the zero and the point that a bare drive may get below.
    if (length + sizeof "." >= sizeof name) {
        errno = ERANGE;
        return nullptr;
    }
    if (!isValidText(path)) {
        errno = EFILENAME;
        return nullptr;
    }
    strcpy(name, path);
    // So "c:" is asked for as "c:.", the current directory of that drive.
    if (isBareDrive(name, length))
        strcpy(name + length, ".");
    ReturnCode code = DosQueryFullName(name, full, sizeof full);
    if (code == NO_ERROR)
        return keepPath(full, buffer, size);
    if (code == ERROR_BUFFER_OVERFLOW || code == ERROR_FILENAME_EXCED_RANGE)
        errno = ERANGE;
    else
        setPlatformError(code);
    return nullptr;
}

// Parts that are null or empty are left out, and missing separators are added: "c", "\\tmp", "a"
// and "txt" give "c:\\tmp\\a.txt". Only the first character of the drive is used. No size is
// known, so the caller must provide room for all parts, the added characters and the zero.
void _makepath(char* path, const char* drive, const char* directory, const char* name,
               const char* extension)
{
    if (drive && *drive) {
        *path++ = *drive;
        *path++ = ':';
    }
    if (directory && *directory) {
        size_t length = strlen(directory);
        path = static_cast<char*>(memcpy(path, directory, length)) + length;
        if (!endsInSeparator(directory, length))
            *path++ = '\\';
    }
    if (name) {
        strcpy(path, name);
        path += strlen(name);
    }
    if (extension && *extension) {
        if (*extension != '.')
            *path++ = '.';
        strcpy(path, extension);
        path += strlen(extension);
    }
    *path = '\0';
}

// A null part is one that the caller does not want.
static void store(char* part, const char* from, const char* end)
{
    if (!part)
        return;
    memcpy(part, from, end - from);
    part[end - from] = '\0';
}

// Cuts the path in one pass at three places: behind the drive, behind the last separator and at
// the last point after it. The separators stay with the directory and the point with the
// extension, so the four parts in a row give the path again. "x.tar.gz" becomes "x.tar" and ".gz",
// and ".profile" is all extension.
void _splitpath(const char* path, char* drive, char* directory, char* name, char* extension)
{
    const char* start = path + (path[0] && path[1] == ':' ? 2 : 0);
    const char* file = start;
    const char* dot = nullptr;
    const char* end = start;
    while (*end) {
        if (isSeparator(*end)) {
            file = end + 1;
            // A point in a directory's name begins no extension, as in "a.b/file".
            dot = nullptr;
        } else if (*end == '.') {
            dot = end;
        }
        // Steps over both bytes of a double-byte character, so that its second is not taken for a
        // separator or a point. An invalid byte counts as one, which keeps the loop moving.
        int length = characterLength(end);
        end += length > 0 ? length : 1;
    }
    // Without a point the extension is empty and the name reaches to the end.
    if (!dot)
        dot = end;
    store(drive, path, start);
    store(directory, start, file);
    store(name, file, dot);
    store(extension, dot, end);
}
