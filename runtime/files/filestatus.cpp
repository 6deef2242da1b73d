// What is known of a file, and who may use it.
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include <io.h>
#include <string.h>
#include <sys/stat.h>
#include <sys/utime.h>

// Setting bit 0x20 turns capitals into small letters, so one range serves for both.
static bool isLetter(char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

// Counts from 0, unlike the platform: "D:\x" gives 3, and so does a name without a drive while the
// current one is 4.
static short driveOf(const char* name)
{
    if (isLetter(name[0]) && name[1] == ':')
        return (name[0] | 0x20) - 'a';
    uint32_t drive = 1;
    DosQueryCurrentDisk(&drive);
    return drive - 1;
}

static bool isNamedAsProgram(const char* name)
{
    size_t length = strlen(name);
    // A bare ".exe" has nothing before the extension and is no program; "a.exe" is long enough.
    if (length <= 4)
        return false;
    const char* extension = name + length - 4;
    return stricmp(extension, ".exe") == 0 || stricmp(extension, ".com") == 0 ||
           stricmp(extension, ".cmd") == 0;
}

static unsigned short fileMode(uint32_t attributes)
{
    if (attributes & FILE_NEITHER)
        return 0;
    // Files can always be read; the read-only attribute merely takes the write bit away.
    return S_IFREG | S_IREAD | (attributes & FILE_READ_ONLY ? 0 : S_IWRITE);
}

static void setSizeAndTimes(struct stat* status, const FileInfo& info)
{
    status->st_size = info.size;
    status->st_mtime = info.writtenUtc;
    // A time of 0 counts as not known, and the time of writing stands in for it.
    status->st_atime = info.accessedUtc ? info.accessedUtc : info.writtenUtc;
    status->st_ctime = info.createdUtc ? info.createdUtc : info.writtenUtc;
}

int _stat(const char* name, struct stat* status)
{
    FileInfo info;
    if (withEnoughHandles([&] { return DosQueryPathInfo(name, &info); }) != NO_ERROR)
        return failWith(ENOENT);
    *status = {};
    status->st_dev = status->st_rdev = driveOf(name);
    status->st_nlink = 1;
    setSizeAndTimes(status, info);
    // Directories get every permission whatever their attributes say. For files the execute bit
    // comes from the name alone, which is why _fstat, having none, does not set it.
    if (info.attributes & FILE_DIRECTORY)
        status->st_mode = S_IFDIR | S_IREAD | S_IWRITE | S_IEXEC;
    else
        status->st_mode = fileMode(info.attributes) | (isNamedAsProgram(name) ? S_IEXEC : 0);
    return 0;
}

static unsigned short devicePermissions(uint32_t handle)
{
    // If the query fails, this value stays and the device counts as open to both.
    uint32_t mode = DENY_NONE;
    DosQueryFHState(handle, &mode);
    // What the handle denies to others is taken from the permissions: DENY_READ leaves only
    // writing.
    switch (mode & DENY_MASK) {
    case DENY_ALL:
        return 0;
    case DENY_READ:
        return S_IWRITE;
    case DENY_WRITE:
        return S_IREAD;
    default:
        return S_IREAD | S_IWRITE;
    }
}

int _fstat(int handle, struct stat* status)
{
    uint32_t type;
    FileInfo info;
    // Pipes are refused with EBADF like handles that are not open. The caller's structure is
    // cleared only after these checks, so a failure leaves it as it was.
    if (DosQueryHType(handle, &type) != NO_ERROR || type == HANDLE_PIPE ||
        DosQueryFileInfo(handle, &info) != NO_ERROR)
        return failWith(EBADF);
    *status = {};
    status->st_nlink = 1;
    if (type == HANDLE_CHARACTER_DEVICE) {
        status->st_mode = S_IFCHR | devicePermissions(handle);
        return 0;
    }
    status->st_mode = fileMode(info.attributes);
    setSizeAndTimes(status, info);
    return 0;
}

static ReturnCode tryToOpen(const char* name, uint32_t access, uint32_t* handle)
{
    uint32_t taken;
    return withEnoughHandles([&] {
        return DosOpen(name, handle, &taken, FILE_NORMAL, OPEN_EXISTING, access | ERRORS_RETURNED);
    });
}

int _access(const char* name, int mode)
{
    enum { EXISTS = 0, WRITE = 2, READ = 4 };
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_FILE_NOT_FOUND, ENOENT}, {ERROR_PATH_NOT_FOUND, ENOENT},
        {ERROR_OPEN_FAILED, ENOENT},    {ERROR_INVALID_NAME, ENOENT},
        {ERROR_ACCESS_DENIED, EACCES},  {ERROR_SHARING_VIOLATION, EACCES},
    };
    struct stat status;
    // Existence is left to _stat, which opens nothing, so directories pass as well.
    if (mode == EXISTS)
        return _stat(name, &status);
    if (mode != WRITE && mode != READ && mode != (READ | WRITE))
        return failWith(EINVAL);

    // Permission is tested by really opening the file, so one that another process has locked
    // against this access fails with EACCES. DENY_NONE keeps the test itself from shutting others
    // out, and the handle is closed at once.
    uint32_t access = mode == WRITE ? ACCESS_WRITE : mode == READ ? ACCESS_READ : ACCESS_READ_WRITE;
    uint32_t handle;
    ReturnCode code = tryToOpen(name, access | DENY_NONE, &handle);
    if (code != NO_ERROR)
        return failWith(code, meanings);
    DosClose(handle);
    return 0;
}

int _chmod(const char* name, int permission)
{
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_FILE_NOT_FOUND, ENOENT},
        {ERROR_ACCESS_DENIED, EACCES},
        {ERROR_SHARING_VIOLATION, EACCES},
    };
    // At least one of the two bits is required and no other is allowed. S_IWRITE alone has the
    // same effect as both, since only that bit decides between normal and read-only.
    if (!permission || permission & ~(S_IREAD | S_IWRITE))
        return failWith(EINVAL);
    FileInfo info;
    if (queryGivenPath(name, &info) != NO_ERROR)
        return failWith(ENOENT);
    uint32_t attributes = permission & S_IWRITE ? FILE_NORMAL : FILE_READ_ONLY;
    ReturnCode code = DosSetPathAttributes(name, attributes);
    return code == NO_ERROR ? 0 : failWith(code, meanings);
}

int _utime(const char* name, const struct utimbuf* times)
{
    uint32_t handle;
    // The time is set through a handle, so the file must exist and be writable, and nobody else
    // may have it open during the change.
    ReturnCode code = tryToOpen(name, ACCESS_WRITE | DENY_ALL, &handle);
    if (code != NO_ERROR)
        return failWith(code == ERROR_TOO_MANY_OPEN_FILES ? EMFILE
                        : code == ERROR_OPEN_FAILED       ? ENOENT
                                                          : EACCES);
    FileInfo info;
    // Without times the current time is taken.
    info.writtenUtc = times ? times->modtime : time(nullptr);
    code = DosSetFileInfo(handle, &info);
    DosClose(handle);
    if (code == NO_ERROR)
        return 0;
    setPlatformError(code);
    return -1;
}
