/*
 * Turns names as programs write them into paths of the host, and into full names with a drive
 * letter. hostPath() takes a name that exists as it stands; otherwise it translates the name and
 * corrects the case of each part from what the directories hold. DosQueryFullName() works on the
 * text alone and doesn't ask whether the file exists.
 */
#include "platform/kernel/drives.h"
#include "platform/kernel/files.h"
#include "platform/kernel/hosterrors.h"
#include <cerrno>
#include <climits>
#include <cstring>
#include <cwchar>
#include <cwctype>
#include <dirent.h>
#include <fcntl.h>
#include <locale.h>
#include <strings.h>
#include <unistd.h>

static bool exists(const char* path)
{
    // A symbolic link counts as existing even when its target is missing.
    return faccessat(AT_FDCWD, path, F_OK, AT_SYMLINK_NOFOLLOW) == 0;
}

static wchar_t nextLower(const char** text, locale_t utf8)
{
    wchar_t character = 0;
    mbstate_t state = {};
    // For a damaged or cut character the length is (size_t)-1 or -2, both far above MB_LEN_MAX.
    // One byte then counts as a character, so that the comparison still moves on.
    size_t length = mbrtowc(&character, *text, MB_LEN_MAX, &state);
    bool isDamaged = length > MB_LEN_MAX;
    if (isDamaged)
        character = static_cast<unsigned char>(**text);
    *text += isDamaged ? 1 : length;
    return towlower_l(character, utf8);
}

// Names in any alphabet, of the same length in bytes.
static bool differOnlyInCase(const char* one, const char* other)
{
    if (strcasecmp(one, other) == 0)
        return true;
    // adoptCase() writes the found name over the old one, where a longer one has no room.
    if (strlen(one) != strlen(other))
        return false;
    static const locale_t utf8 = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!utf8)
        return false;
    // mbrtowc() goes by the thread's locale, so this thread gets UTF-8 for the comparison and its
    // own locale back afterwards.
    locale_t previous = uselocale(utf8);
    bool isSame = true;
    while (isSame && *one && *other)
        isSame = nextLower(&one, utf8) == nextLower(&other, utf8);
    uselocale(previous);
    return isSame;
}

// Overwrites the last part of the path with the name of a file that differs only in case.
static ReturnCode adoptCase(char* path, char* lastPart)
{
    // With its last part cut off, the path names the directory: "/home/Docs" opens "/home/". The
    // character is put back at once, as the search compares with the last part.
    char first = *lastPart;
    *lastPart = '\0';
    DIR* directory = opendir(*path ? path : ".");
    *lastPart = first;
    if (!directory)
        return errno == EMFILE ? ERROR_TOO_MANY_OPEN_FILES : ERROR_FILE_NOT_FOUND;

    dirent* entry;
    while ((entry = readdir(directory)) && !differOnlyInCase(entry->d_name, lastPart))
        ;
    // The entry belongs to the open directory, so its name is copied before closedir(). Afterwards
    // only whether there was one matters.
    if (entry)
        memcpy(lastPart, entry->d_name, strlen(lastPart));
    closedir(directory);
    return entry ? NO_ERROR : ERROR_FILE_NOT_FOUND;
}

// A last part that has no file yet stays as it is.
static ReturnCode findIgnoringCase(char* path)
{
    char* part = path + strspn(path, "/");
    while (*part) {
        char* end = strchrnul(part, '/');
        char* next = end + strspn(end, "/");
        // Ends the path after this part for a moment. "/Home/Docs" is first looked at as "/Home",
        // and once that has become "/home", the next round looks at "/home/Docs".
        char cut = *end;
        *end = '\0';
        ReturnCode code = exists(path) ? ReturnCode{NO_ERROR} : adoptCase(path, part);
        *end = cut;
        // Only the last part may be missing: a new file in an existing directory is fine, but a
        // missing directory with more behind it is ERROR_PATH_NOT_FOUND.
        if (code == ERROR_FILE_NOT_FOUND)
            return *next ? ERROR_PATH_NOT_FOUND : NO_ERROR;
        if (code != NO_ERROR)
            return code;
        part = next;
    }
    return NO_ERROR;
}

ReturnCode hostPath(const char* name, char* buffer, size_t size)
{
    if (!*name)
        return ERROR_INVALID_NAME;
    size_t length = strlen(name);
    if (length >= size)
        return ERROR_FILENAME_EXCED_RANGE;
    if (exists(name)) {
        memcpy(buffer, name, length + 1);
        return NO_ERROR;
    }
    // Reads what exists() left in errno, so no other call may come between.
    if (errno == ENAMETOOLONG)
        return ERROR_FILENAME_EXCED_RANGE;
    ReturnCode code = translateName(name, buffer, size);
    return code == NO_ERROR ? findIgnoringCase(buffer) : code;
}

// Takes ".", ".." and empty parts out of an absolute path.
static void simplify(char* path)
{
    // Writes the result over the same text; it never gets ahead of the part being read, as each
    // part has a slash before it. "/a/b/../c" grows to "/a/b", falls back to "/a" and ends as
    // "/a/c". At the root, ".." changes nothing.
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
    char translated[PATH_LIMIT];
    ReturnCode code = translateName(name, translated, sizeof translated);
    if (code != NO_ERROR)
        return code;

    size_t start = 0;
    if (*translated != '/') {
        // One byte less, so that the slash behind the directory fits.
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
        rest = "/";
    // Three more bytes for the letter, the colon and the null: "/abc" needs 7.
    if (strlen(rest) + 3 > size)
        return ERROR_BUFFER_OVERFLOW;
    *buffer++ = 'A' + drive - 1;
    *buffer++ = ':';
    for (; *rest; ++rest)
        *buffer++ = *rest == '/' ? '\\' : *rest;
    *buffer = '\0';
    return NO_ERROR;
}
