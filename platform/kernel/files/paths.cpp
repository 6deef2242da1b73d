/*
 * Turns names that programs give into paths of the host, and into full names with a drive letter.
 * A name that exists as given is taken unchanged; another goes through translateName and is then
 * matched with the folders part by part, ignoring case, inside the caller's buffer.
 * DosQueryFullName looks no parts up: it makes the path absolute and simplifies its text.
 */
#include "platform/kernel/base/hosterrors.h"
#include "platform/kernel/files.h"
#include "platform/kernel/files/drives.h"
#include "platform/kernel/files/listings.h"
#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

static bool exists(const char* path)
{
    // A link counts even when its target is gone. errno stays set for findHostPath.
    return faccessat(AT_FDCWD, path, F_OK, AT_SYMLINK_NOFOLLOW) == 0;
}

// Most often all folders are there, and only the last part may differ in case.
static char* firstPartInDoubt(char* path)
{
    char* last = strrchr(path, '/');
    if (last && last > path) {
        *last = '\0';
        bool isThere = exists(path);
        *last = '/';
        if (isThere)
            return last + 1;
    }
    return path + strspn(path, "/");
}

enum LastPart { IN_ANY_CASE, AS_GIVEN };

static ReturnCode findIgnoringCase(char* path, LastPart last)
{
    char* part = firstPartInDoubt(path);
    while (*part) {
        char* end = strchrnul(part, '/');
        char* next = end + strspn(end, "/");
        // The last part keeps the caller's spelling, so it is not looked up, and a missing one is
        // no error.
        if (last == AS_GIVEN && !*next)
            return NO_ERROR;
        char cut = *end;
        *end = '\0';
        // With the path cut behind the part, one level is tested at a time: "/a/B/c" as "/a",
        // "/a/B" and "/a/B/c".
        ReturnCode code = exists(path) ? ReturnCode{NO_ERROR} : adoptCase(path, part);
        *end = cut;
        // Only the last part may be missing, as when a file is to be made; a missing folder ends
        // the search.
        if (code == ERROR_FILE_NOT_FOUND)
            return *next ? ERROR_PATH_NOT_FOUND : NO_ERROR;
        if (code != NO_ERROR)
            return code;
        part = next;
    }
    return NO_ERROR;
}

static ReturnCode findHostPath(const char* name, char* buffer, size_t size, LastPart last)
{
    if (!name || !*name)
        return ERROR_INVALID_NAME;
    const HostText host(name);
    size_t length = strlen(host);
    if (length >= size || !host.isWhole)
        return ERROR_FILENAME_EXCED_RANGE;
    if (exists(host)) {
        memcpy(buffer, host, length + 1);
        return NO_ERROR;
    }
    // errno is still that of exists, so no other call may come in between.
    if (errno == ENAMETOOLONG)
        return ERROR_FILENAME_EXCED_RANGE;
    ReturnCode code = translateName(host, buffer, size);
    return code == NO_ERROR ? findIgnoringCase(buffer, last) : code;
}

ReturnCode hostPath(const char* name, char* buffer, size_t size)
{
    return findHostPath(name, buffer, size, IN_ANY_CASE);
}

ReturnCode hostPathAsGiven(const char* name, char* buffer, size_t size)
{
    return findHostPath(name, buffer, size, AS_GIVEN);
}

// Takes ".", ".." and empty parts out of an absolute path.
static void simplify(char* path)
{
    // The result grows in the same buffer and can't overtake the reading, as each part has a slash
    // in front. "/a/./b/../c" becomes "/a/c", and ".." at the root stays there.
    char* end = path;
    for (const char* part = path; *part;) {
        part += strspn(part, "/");
        size_t length = strcspn(part, "/");
        if (length == 2 && memcmp(part, "..", 2) == 0) {
            while (end > path && *--end != '/')
                ;
        } else if (length && !(length == 1 && *part == '.')) {
            *end++ = '/';
            memmove(end, part, length);
            end += length;
        }
        part += length;
    }
    if (end == path)
        *end++ = '/';
    *end = '\0';
}

static ReturnCode absolutePath(const char* name, char* path, size_t size)
{
    const HostText host(name);
    if (!host.isWhole)
        return ERROR_FILENAME_EXCED_RANGE;
    char translated[PATH_LIMIT];
    ReturnCode code = translateName(host, translated, sizeof translated);
    if (code != NO_ERROR)
        return code;

    size_t start = 0;
    if (*translated != '/') {
        // One byte is kept for the slash that joins folder and name.
        if (!getcwd(path, size - 1))
            return lastHostError();
        start = strlen(path);
        path[start++] = '/';
    }
    if (start + strlen(translated) >= size)
        return ERROR_FILENAME_EXCED_RANGE;
    strcpy(path + start, translated);
    simplify(path);
    return NO_ERROR;
}

ReturnCode DosQueryFullName(const char* name, char* buffer, size_t size)
{
    if (!*name)
        return ERROR_INVALID_NAME;
    char path[PATH_LIMIT];
    ReturnCode code = absolutePath(name, path, sizeof path);
    if (code != NO_ERROR)
        return code;

    const char* rest;
    uint32_t drive = driveOfPath(path, &rest);
    if (!*rest)
        rest = "\\";
    std::replace(path, path + strlen(path), '/', '\\');
    // Three bytes go to the letter, the colon and the final zero. The first test keeps size - 2
    // from wrapping.
    if (size < 3 || processText(rest, buffer + 2, size - 2) + 3 > size)
        return ERROR_BUFFER_OVERFLOW;
    // Drive 1 is A, drive 3 is C.
    buffer[0] = 'A' + drive - 1;
    buffer[1] = ':';
    return NO_ERROR;
}
