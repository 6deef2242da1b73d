#include "platform/kernel/memory/areafile.h"
#include "platform/kernel/files.h"
#include "platform/kernel/memory/area.h"
#include <algorithm>
#include <cerrno>
#include <climits>
#include <csignal>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

// Raised whenever a record changes its meaning; a change of size tells by itself.
constexpr unsigned AREA_VERSION = 5;

// Processes that do not see each other's ids or times, as in containers, have areas of their own.
static uint64_t namespaceOf(const char* kind)
{
    struct stat info;
    return stat(kind, &info) ? 0 : info.st_ino;
}

// Nobody else can have made or changed what lies in such a folder.
static bool isOwnFolder(const struct stat& info)
{
    return S_ISDIR(info.st_mode) && info.st_uid == geteuid() && !(info.st_mode & 022);
}

// Anybody may make folders there, and have taken the first names of this one.
static bool makeFolder(char* folder, size_t size)
{
    constexpr int NAMES = 100;
    struct stat info;
    for (bool mayMake : {false, true})
        for (int i = 0; i < NAMES; ++i) {
            snprintf(folder, size, "/dev/shm/orvik-%u-%d", geteuid(), i);
            if (mayMake)
                mkdir(folder, 0700);
            if (!lstat(folder, &info) && isOwnFolder(info))
                return true;
        }
    return false;
}

// The environment may still name the folder of whoever started the program as another user, or one
// that went when he logged out.
static bool findFolder(char* folder, size_t size)
{
    struct stat info;
    const char* given = secure_getenv("XDG_RUNTIME_DIR");
    if (given && *given && !stat(given, &info) && info.st_uid == geteuid())
        return snprintf(folder, size, "%s", given) < static_cast<int>(size);
    snprintf(folder, size, "/run/user/%u", geteuid());
    return (!stat(folder, &info) && isOwnFolder(info)) || makeFolder(folder, size);
}

// What was shared before the machine started means nothing now.
static void readBoot(char* boot, size_t size)
{
    const int file = open("/proc/sys/kernel/random/boot_id", O_RDONLY | O_CLOEXEC);
    const ssize_t length = read(file, boot, size - 1);
    boot[std::max<ssize_t>(length, 0)] = '\0';
    close(file);
}

static bool nameFile(char* name, size_t size)
{
    char folder[PATH_MAX], boot[37];
    if (!findFolder(folder, sizeof folder))
        return false;
    readBoot(boot, sizeof boot);
    int length = snprintf(name, size, "%s/orvik-%u-%u-%zx-%lx-%lx-%s", folder, geteuid(),
                          AREA_VERSION, sizeof(Area), namespaceOf("/proc/self/ns/pid"),
                          namespaceOf("/proc/self/ns/time"), boot);
    return length > 0 && static_cast<size_t>(length) < size;
}

// Whether no process has the file open or mapped, in any container. The host tells it to who wants
// to hear of others that open the file, and would tell of them by a signal that does nothing.
static bool isUnused(int file)
{
    return !fcntl(file, F_SETSIG, SIGURG) && !fcntl(file, F_SETLEASE, F_WRLCK);
}

// Programs of an older version close the file that they have made before they open it to use it.
static bool mayBeNew(int file)
{
    constexpr int PATIENCE = 10; // seconds
    struct stat info;
    return fstat(file, &info) || time(nullptr) - info.st_ctime < PATIENCE;
}

// Areas from before the machine started, and of containers that have ended.
static void removeUnusedFiles(const char* name)
{
    char folder[PATH_MAX], start[30];
    snprintf(folder, sizeof folder, "%.*s", static_cast<int>(strrchr(name, '/') - name), name);
    const int length = snprintf(start, sizeof start, "orvik-%u-", geteuid());
    DIR* const entries = opendir(folder);
    while (const dirent* entry = entries ? readdir(entries) : nullptr) {
        if (strncmp(entry->d_name, start, length) != 0)
            continue;
        const int file = openat(dirfd(entries), entry->d_name, O_RDWR | O_NOFOLLOW | O_CLOEXEC);
        if (!mayBeNew(file) && isUnused(file))
            unlinkat(dirfd(entries), entry->d_name, 0);
        close(file);
    }
    if (entries)
        closedir(entries);
}

// Under another name until it is complete: who opens the file finds a whole area. -1 when it can't
// be made, or others were quicker.
static int createFile(const char* name)
{
    char draft[PATH_MAX];
    if (!mayMakeFile(sizeof(Area)) ||
        snprintf(draft, sizeof draft, "%s.%d", name, getpid()) >= static_cast<int>(sizeof draft))
        return -1;
    unlink(draft);
    const int file = open(draft, O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0)
        return -1;
    const bool isMade = prepareAreaFile(file) && !link(draft, name);
    unlink(draft);
    if (isMade) {
        removeUnusedFiles(name); // this one is open
        return file;
    }
    close(file);
    return -1;
}

static bool isWhole(int file)
{
    struct stat info;
    uint64_t mark;
    return !fstat(file, &info) && S_ISREG(info.st_mode) && info.st_uid == geteuid() &&
           !(info.st_mode & 077) && info.st_size == sizeof(Area) && info.st_nlink &&
           pread(file, &mark, sizeof mark, offsetof(Area, mark)) == sizeof mark &&
           mark == AREA_MARK;
}

// Several programs may find it damaged at once, and the first may have made a new one already.
static void removeDamaged(const char* name, int file)
{
    struct stat named, opened;
    flock(file, LOCK_EX);
    if (!lstat(name, &named) && !fstat(file, &opened) && named.st_ino == opened.st_ino)
        unlink(name);
}

int openAreaFile()
{
    constexpr int TRIES = 5; // others make and remove files meanwhile
    char name[PATH_MAX];
    if (!nameFile(name, sizeof name))
        return -1;
    for (int i = 0; i < TRIES; ++i) {
        int file = open(name, O_RDWR | O_NOFOLLOW | O_CLOEXEC);
        if (file < 0 && errno == ENOENT)
            file = createFile(name);
        if (file < 0)
            continue;
        if (isWhole(file))
            return file;
        removeDamaged(name, file);
        close(file);
    }
    return -1;
}
