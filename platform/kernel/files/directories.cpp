// Calls on the names of files and directories.
#include "platform/kernel/base/hosterrors.h"
#include "platform/kernel/files.h"
#include "platform/kernel/files/drives.h"
#include "platform/kernel/files/fileinfo.h"
#include "platform/kernel/files/programfile.h"
#include "platform/kernel/files/sharemodes.h"
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

// The host's name of a file, and whether it could be made out.
struct HostName
{
    // Fills path while code is being initialized, which works because path has no initializer;
    // giving it one would wipe the name. By default the look-up may ignore case; calls that make,
    // change or delete a name pass hostPathAsGiven.
    explicit HostName(const char* name, decltype(hostPath)* find = hostPath)
        : code(find(name, path, sizeof path))
    {}
    ReturnCode code;
    char path[PATH_LIMIT];
};

static ReturnCode answerOf(int result) { return result == 0 ? NO_ERROR : lastHostError(); }

// Where only a directory can be missing.
static ReturnCode answerForDirectory(int result)
{
    // The host doesn't tell a missing file from a missing directory, so ERROR_FILE_NOT_FOUND is
    // changed here for the calls that make and delete directories.
    ReturnCode code = answerOf(result);
    return code == ERROR_FILE_NOT_FOUND ? ReturnCode{ERROR_PATH_NOT_FOUND} : code;
}

static ReturnCode query(const HostName& file, FileInfo* info, int flags = 0)
{
    return file.code == NO_ERROR ? queryFileInfo(AT_FDCWD, file.path, info, flags) : file.code;
}

ReturnCode DosQueryPathInfo(const char* name, FileInfo* info)
{
    return query(HostName(name), info);
}

ReturnCode queryGivenPath(const char* name, FileInfo* info)
{
    return query(HostName(name, hostPathAsGiven), info, AT_SYMLINK_NOFOLLOW);
}

ReturnCode DosSetPathAttributes(const char* name, uint32_t attributes)
{
    HostName file(name, hostPathAsGiven);
    if (file.code != NO_ERROR)
        return file.code;
    struct stat status;
    if (stat(file.path, &status) != 0)
        return lastHostError();
    // Setting the attribute turns 0664 into 0444; clearing it gives write access back to the owner
    // alone, 0644.
    mode_t mode = status.st_mode & 07777;
    return answerOf(chmod(file.path, attributes & FILE_READ_ONLY ? mode & ~0222 : mode | 0200));
}

static ReturnCode findFile(const char* name, FileInfo* info)
{
    ReturnCode code = DosQueryPathInfo(name, info);
    bool isFile = code == NO_ERROR && !(info->attributes & (FILE_DIRECTORY | FILE_NEITHER));
    if (isFile)
        return NO_ERROR;
    // A directory or a FILE_NEITHER counts as not found; other failures keep their own code.
    return code == NO_ERROR || code == ERROR_FILE_NOT_FOUND ? ReturnCode{ERROR_NO_MORE_FILES}
                                                            : code;
}

static bool isProgram(const char* name)
{
    HostName file(name);
    struct stat status;
    return file.code == NO_ERROR && stat(file.path, &status) == 0 && S_ISREG(status.st_mode) &&
           status.st_mode & 0111;
}

// Tries the name as given. If nothing is found and it ends in .exe, in whatever case, tries it
// without the ending, which must then be an executable file. The name is changed in place, so on
// success it is the one that was found.
ReturnCode findProgramOrFile(char* name, FileInfo* info)
{
    static constexpr char extension[] = ".exe";
    constexpr size_t length = sizeof extension - 1;
    ReturnCode code = findFile(name, info);
    size_t whole = strlen(name);
    // A name of four characters or fewer would have nothing left before the ending.
    if (code != ERROR_NO_MORE_FILES || whole <= length ||
        strcasecmp(name + whole - length, extension) != 0)
        return code;

    name[whole - length] = '\0';
    if (isProgram(name))
        return findFile(name, info);
    // In "tool.exe" the null at index 4 had made "tool"; the dot restores the whole name for the
    // caller.
    name[whole - length] = '.';
    return code;
}

ReturnCode DosFindFirst(const char* name, FileInfo* info)
{
    char copy[PATH_LIMIT];
    // The search may shorten the name, so it works on a copy, and strcpy needs this check.
    if (strlen(name) >= sizeof copy)
        return ERROR_FILENAME_EXCED_RANGE;
    return findProgramOrFile(strcpy(copy, name), info);
}

// Where an entry of a list of directories ends. Semicolons part them, and colons as the host writes
// such lists, unless one belongs to a drive letter.
static const char* endOfEntry(const char* entry)
{
    // In "C:\bin;D:\lib" the colon at index 1 is skipped and the entry ends at the semicolon,
    // index 6; "/usr/bin:/bin" ends its first entry at index 8.
    const char* end = entry + (driveOfName(entry) && isSeparator(entry[2]) ? 2 : 0);
    return end + strcspn(end, ";:");
}

// True once a file is found, even if DosQueryFullName then fails: code tells of that, and the
// search is over. When false, code is untouched.
static bool findIn(const char* directory, size_t length, const char* name, char* buffer,
                   size_t size, ReturnCode* code)
{
    char path[PATH_LIMIT];
    FileInfo info;
    const char* between = length && !endsInSeparator(directory, length) ? "/" : "";
    int needed = snprintf(path, sizeof path, "%.*s%s%s", int(length), directory, between, name);
    // A path that was cut off would name another file, so it counts as not found.
    if (needed >= int(sizeof path) || findProgramOrFile(path, &info) != NO_ERROR)
        return false;
    *code = DosQueryFullName(path, buffer, size);
    return true;
}

ReturnCode DosSearchPath(uint32_t flags, const char* directories, const char* name, char* buffer,
                         size_t size)
{
    if (!*name)
        return ERROR_INVALID_NAME;
    ReturnCode code = ERROR_FILE_NOT_FOUND;
    bool isPath = driveOfName(name) || strpbrk(HostText(name), "/\\");
    // A name with a drive or a separator is tried just once, as it stands, and the directories are
    // not looked at.
    if ((flags & SEARCH_CURRENT_FIRST || isPath) && findIn("", 0, name, buffer, size, &code))
        return code;
    for (const char* entry = directories; !isPath && entry && *entry;) {
        const char* end = endOfEntry(entry);
        // Empty entries, as in "a;;b", are skipped.
        if (end > entry && findIn(entry, end - entry, name, buffer, size, &code))
            return code;
        entry = *end ? end + 1 : end;
    }
    return code;
}

ReturnCode DosDelete(const char* name)
{
    HostName file(name, hostPathAsGiven);
    if (file.code != NO_ERROR)
        return file.code;
    // unlink would succeed on an open file, so the refusal has to come from isOpen.
    return isOpen(file.path) ? ReturnCode{ERROR_SHARING_VIOLATION} : answerOf(unlink(file.path));
}

ReturnCode DosForceDelete(const char* name)
{
    HostName file(name, hostPathAsGiven);
    return file.code == NO_ERROR ? answerOf(unlink(file.path)) : file.code;
}

// For file systems that cannot rename without replacing. A second name fails when it exists; a
// directory at worst takes the place of an empty one.
static int renameInTwoSteps(const char* from, const char* to)
{
    struct stat status;
    if (lstat(from, &status) != 0)
        return -1;
    // A directory can't be given a second name with link, so it takes the other way.
    if (!S_ISDIR(status.st_mode))
        return link(from, to) == 0 ? unlink(from) : -1;
    if (lstat(to, &status) != 0)
        return rename(from, to);
    errno = EEXIST;
    return -1;
}

ReturnCode DosMove(const char* from, const char* to)
{
    HostName old(from, hostPathAsGiven), wanted(to, hostPathAsGiven);
    if (old.code != NO_ERROR || wanted.code != NO_ERROR)
        return old.code != NO_ERROR ? old.code : wanted.code;
    if (isOpen(old.path))
        return ERROR_SHARING_VIOLATION;

    int result = renameat2(AT_FDCWD, old.path, AT_FDCWD, wanted.path, RENAME_NOREPLACE);
    // File systems that don't know RENAME_NOREPLACE answer EINVAL.
    if (result != 0 && errno == EINVAL)
        result = renameInTwoSteps(old.path, wanted.path);
    return answerOf(result);
}

ReturnCode DosCreateDir(const char* name)
{
    HostName directory(name, hostPathAsGiven);
    // The process's umask takes bits off 0777.
    return directory.code == NO_ERROR ? answerForDirectory(mkdir(directory.path, 0777))
                                      : directory.code;
}

ReturnCode DosDeleteDir(const char* name)
{
    HostName directory(name, hostPathAsGiven);
    return directory.code == NO_ERROR ? answerForDirectory(rmdir(directory.path)) : directory.code;
}
