#include "platform/kernel/files.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <strings.h>
#include <unistd.h>

static bool exists(const char* path)
{
    return faccessat(AT_FDCWD, path, F_OK, AT_SYMLINK_NOFOLLOW) == 0;
}

static bool isDriveLetter(char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

// Overwrites the last part of the path with the name of a file that differs only in case.
static bool adoptCase(char* path, char* lastPart)
{
    char first = *lastPart;
    *lastPart = '\0';
    DIR* directory = opendir(*path ? path : ".");
    *lastPart = first;
    if (!directory)
        return false;

    dirent* entry;
    while ((entry = readdir(directory)) && strcasecmp(entry->d_name, lastPart) != 0)
        ;
    if (entry)
        memcpy(lastPart, entry->d_name, strlen(lastPart));
    closedir(directory);
    return entry;
}

// A last part that has no file yet stays as it is.
static ReturnCode findIgnoringCase(char* path)
{
    char* part = path + strspn(path, "/");
    while (*part) {
        char* end = strchrnul(part, '/');
        char* next = end + strspn(end, "/");
        char cut = *end;
        *end = '\0';
        bool found = exists(path) || adoptCase(path, part);
        *end = cut;
        if (!found)
            return *next ? ERROR_PATH_NOT_FOUND : NO_ERROR;
        part = next;
    }
    return NO_ERROR;
}

ReturnCode hostPath(const char* name, char* buffer, size_t size)
{
    if (!*name)
        return ERROR_INVALID_NAME;
    if (strlen(name) >= size)
        return ERROR_FILENAME_EXCED_RANGE;
    strcpy(buffer, name);
    if (exists(buffer))
        return NO_ERROR;

    if (isDriveLetter(name[0]) && name[1] == ':')
        strcpy(buffer, name + 2);
    for (char* c = buffer; (c = strchr(c, '\\'));)
        *c = '/';
    return findIgnoringCase(buffer);
}
