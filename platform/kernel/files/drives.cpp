/*
 * Gives a process drive letters on a host that has a single file tree. Which drive is current
 * isn't stored: currentDrive derives it from the working directory of the process, by the longest
 * drive root that holds it. The directories of the other drives wait in leftDirectories under a
 * lock, and DosSetDefaultDisk swaps one of them with the working directory. translateName turns
 * names into host paths by means of these directories and the roots from findRoot, and
 * DosQueryCurrentDir goes the other way.
 */
#include "platform/kernel/files/drives.h"
#include "platform/kernel/base/hosterrors.h"
#include "platform/kernel/files.h"
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <sys/stat.h>
#include <unistd.h>

// Drives count from 1 for A to 26 for Z, and 0 means no drive, so tables by drive have one slot
// more.
constexpr uint32_t DRIVE_LIMIT = 26;

// Where the drives were left that are not current; null is the drive's root.
static char* leftDirectories[DRIVE_LIMIT + 1];
Lock leftDirectoriesLock;

static uint32_t driveNumber(char letter)
{
    // Bit 0x20 makes capitals small: 'D' is 0x44, becomes 0x64 and gives 4.
    char lower = letter | 0x20;
    return lower >= 'a' && lower <= 'z' ? lower - 'a' + 1 : 0;
}

uint32_t driveOfName(const char* name) { return *name && name[1] == ':' ? driveNumber(*name) : 0; }

const char* lastPartOf(const char* name)
{
    const char* last = name + (driveOfName(name) ? 2 : 0);
    // Goes by characters, since a later byte of a longer one may equal a backslash.
    for (const char* c = last; *c; c = nextCharacter(c))
        if (isSeparator(*c))
            last = c + 1;
    return last;
}

struct Root
{
    const char* path; // without a separator at its end, so empty for C:
    int length;
};

static bool findRoot(uint32_t drive, Root* root)
{
    *root = {"", 0};
    // C: is found before the variable is read, so an entry for C has no effect.
    if (drive == BOOT_DRIVE)
        return true;
    const char* entry = secure_getenv("ORVIK_DRIVES");
    while (entry && *entry) {
        const char* end = strchrnul(entry, ';');
        if (driveNumber(*entry) == drive && entry[1] == '=' && entry[2] == '/') {
            // The '=' stops this loop at the latest: "D=/mnt/data/" gives "/mnt/data" with length
            // 9, and "D=/" an empty root.
            while (end[-1] == '/')
                --end;
            *root = {entry + 2, int(end - entry - 2)};
            return true;
        }
        entry = *end ? end + 1 : end;
    }
    return false;
}

static bool liesIn(const char* path, const Root& root)
{
    // The character behind the root decides: "/mnt/data" holds "/mnt/data/x" but not
    // "/mnt/database".
    return strncmp(path, root.path, root.length) == 0 &&
           (path[root.length] == '/' || !path[root.length]);
}

uint32_t driveOfPath(const char* path, const char** rest)
{
    uint32_t found = BOOT_DRIVE;
    *rest = path;
    if (!secure_getenv("ORVIK_DRIVES"))
        return found;
    Root root;
    for (uint32_t drive = 1; drive <= DRIVE_LIMIT; ++drive) {
        // A longer root wins over a shorter one, and of equal roots the first letter. An empty
        // root never displaces C:.
        if (findRoot(drive, &root) && liesIn(path, root) && path + root.length > *rest) {
            found = drive;
            *rest = path + root.length;
        }
    }
    return found;
}

static const char* hostDirectory(char* buffer, size_t size)
{
    const char* directory = getcwd(buffer, size);
    // getcwd fails when the directory has been deleted, and gives a path without a leading slash
    // when it lies outside the root of the process.
    return directory && *directory == '/' ? directory : "/";
}

uint32_t currentDrive()
{
    char directory[PATH_LIMIT];
    const char* rest;
    return driveOfPath(hostDirectory(directory, sizeof directory), &rest);
}

// The current directory of any drive, as a host path.
static ReturnCode directoryOfDrive(uint32_t drive, char* path, size_t size)
{
    Root root;
    if (drive > DRIVE_LIMIT || !findRoot(drive, &root))
        return ERROR_PATH_NOT_FOUND;
    // The slot of the current drive may hold an older directory, because it isn't cleared when the
    // drive becomes current.
    if (drive == currentDrive())
        return getcwd(path, size) ? NO_ERROR : lastHostError();

    // Held until the text is copied, since leaveDirectory frees it.
    Locked lock(leftDirectoriesLock);
    const char* left = leftDirectories[drive];
    int length = left ? snprintf(path, size, "%s", left)
                      : snprintf(path, size, "%.*s/", root.length, root.path);
    return size_t(length) < size ? NO_ERROR : ERROR_FILENAME_EXCED_RANGE;
}

// What a name with a letter, or one that starts with a backslash, starts from.
static ReturnCode startOfName(uint32_t drive, bool fromRoot, char* start, size_t size)
{
    if (!fromRoot)
        return directoryOfDrive(drive, start, size);
    Root root;
    if (!findRoot(drive, &root))
        return ERROR_PATH_NOT_FOUND;
    snprintf(start, size, "%.*s", root.length, root.path);
    return NO_ERROR;
}

ReturnCode translateName(const char* name, char* path, size_t size)
{
    char start[PATH_LIMIT] = "";
    uint32_t drive = driveOfName(name);
    if (drive)
        name += 2;
    if (drive || *name == '\\') {
        ReturnCode code =
            startOfName(drive ? drive : currentDrive(), isSeparator(*name), start, sizeof start);
        if (code != NO_ERROR)
            return code;
    }
    // "D:a" needs a slash after the directory of D:, while "D:\a" brings its own. An empty start
    // must stay without one, or a relative name would become absolute.
    const char* between = *start && !isSeparator(*name) ? "/" : "";
    if (snprintf(path, size, "%s%s%s", start, between, name) >= int(size))
        return ERROR_FILENAME_EXCED_RANGE;
    for (char* c = path; (c = strchr(c, '\\'));)
        *c = '/';
    return NO_ERROR;
}

static void leaveDirectory(uint32_t drive, const char* path)
{
    Locked lock(leftDirectoriesLock);
    free(leftDirectories[drive]);
    leftDirectories[drive] = strdup(path);
}

static bool isDirectory(const char* path)
{
    struct stat status;
    return stat(path, &status) == 0 && S_ISDIR(status.st_mode);
}

ReturnCode DosSetCurrentDir(const char* name)
{
    char path[PATH_LIMIT];
    ReturnCode code = hostPath(name, path, sizeof path);
    if (code != NO_ERROR)
        return code;
    if (!isDirectory(path))
        return ERROR_PATH_NOT_FOUND;

    // Another drive only has its directory noted. Without a letter chdir follows, and that may
    // change the current drive if the path lies below another root.
    uint32_t drive = driveOfName(name);
    if (drive && drive != currentDrive()) {
        leaveDirectory(drive, path);
        return NO_ERROR;
    }
    return chdir(path) == 0 ? NO_ERROR : lastHostError();
}

ReturnCode DosQueryCurrentDir(uint32_t drive, char* buffer, size_t* size)
{
    if (!drive)
        drive = currentDrive();
    char path[PATH_LIMIT];
    ReturnCode code = directoryOfDrive(drive, path, sizeof path);
    if (code != NO_ERROR)
        return code;

    Root root;
    findRoot(drive, &root);
    char* rest = path + root.length;
    // On D: with the root "/mnt/data", "/mnt/data/docs/new" becomes "docs\new" and the size 9,
    // with the null. The root itself gives an empty text.
    rest += *rest == '/';
    std::replace(rest, rest + strlen(rest), '/', '\\');
    const size_t room = *size;
    *size = processText(rest, buffer, room) + 1;
    return *size <= room ? NO_ERROR : ERROR_BUFFER_OVERFLOW;
}

ReturnCode DosSetDefaultDisk(uint32_t drive)
{
    uint32_t left = currentDrive();
    if (drive == left)
        return NO_ERROR;

    char here[PATH_LIMIT], there[PATH_LIMIT];
    ReturnCode code = directoryOfDrive(drive, there, sizeof there);
    if (code != NO_ERROR)
        return code;
    // Has to be read before chdir, and is stored only after it, so that a failure leaves both
    // drives as they were.
    hostDirectory(here, sizeof here);
    if (chdir(there) != 0)
        return ERROR_PATH_NOT_FOUND;
    leaveDirectory(left, here);
    return NO_ERROR;
}

ReturnCode DosQueryCurrentDisk(uint32_t* drive)
{
    *drive = currentDrive();
    return NO_ERROR;
}
