// Calls on open files. A handle is the host's own number of the file.
#include "platform/kernel/files.h"
#include "platform/kernel/base/hosterrors.h"
#include "platform/kernel/files/fileinfo.h"
#include "platform/kernel/files/names.h"
#include "platform/kernel/files/sharemodes.h"
#include "platform/kernel/system/terminaltext.h"
#include "platform/kernel/threads/blockingcall.h"
#include "platform/kernel/threads/terminal.h"
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

static int hostFlags(uint32_t mode)
{
    // The access bits go to the host unchanged, and queryFileAccess hands them back the same way,
    // so the values have to agree.
    static_assert(O_RDONLY == ACCESS_READ && O_WRONLY == ACCESS_WRITE &&
                  O_RDWR == ACCESS_READ_WRITE);
    // O_NOCTTY keeps a terminal that is opened from becoming the controlling terminal of the
    // process.
    return (mode & ACCESS_MASK) | O_NOCTTY | (mode & NOT_INHERITED ? O_CLOEXEC : 0) |
           (mode & WRITE_THROUGH ? O_DSYNC : 0);
}

// A signal may end the wait for a pipe, a terminal or a device, but never the use of an ordinary
// file.
static bool isOrdinaryInterrupted(int file, const char* path)
{
    struct stat status;
    // errno comes first, because fstatat may overwrite it. An empty path asks for the handle
    // itself.
    return errno == EINTR && fstatat(file, path, &status, AT_EMPTY_PATH) == 0 &&
           S_ISREG(status.st_mode);
}

static int openExisting(const char* path, int flags)
{
    int file;
    // Only an ordinary file is tried again. For a pipe or a device EINTR remains in errno, and
    // openByName makes ERROR_INTERRUPT of it.
    do
        file = blockingCall([&] { return open(path ? path : "", flags); });
    while (file < 0 && isOrdinaryInterrupted(AT_FDCWD, path));
    return file;
}

// Others may create or delete the file at any moment, so existence is only known from a successful
// open. After a few rounds a name that neither opens nor can be made is a link that leads nowhere;
// the host then makes the file it points to.
static int openOrCreate(const char* path, int flags, mode_t permissions, OpenAction action,
                        uint32_t* taken)
{
    bool mayExist = action != CREATE_NEW;
    bool mayCreate = action != OPEN_EXISTING && action != REPLACE_EXISTING;
    for (int rounds = 0;; ++rounds) {
        int file = mayExist ? openExisting(path, flags) : -1;
        *taken = FILE_EXISTED;
        // Only a missing file leads on to creation. Any other failure, such as a denied access, is
        // final.
        if (file >= 0 || !mayCreate || (mayExist && errno != ENOENT))
            return file;
        // With O_EXCL a success proves that the file was made here, which is what FILE_CREATED
        // reports.
        int exclusively = rounds < 5 ? O_EXCL : 0;
        file = open(path, flags | O_CREAT | exclusively, permissions);
        *taken = FILE_CREATED;
        // EEXIST after a failed open means that someone else was faster, so the next round opens
        // that file. For CREATE_NEW it is the answer already.
        if (file >= 0 || errno != EEXIST || !mayExist)
            return file;
    }
}

// Where the host knows no files without a name, the name goes at once.
static int openUnnamed(const char* path, int flags)
{
    constexpr mode_t OWNER_ONLY = 0600;
    char folder[PATH_LIMIT];
    const char* slash = strrchr(path, '/');
    // "/tmp/x" gives the folder "/tmp/", and a name without a slash gives ".".
    snprintf(folder, sizeof folder, "%.*s", slash ? int(slash + 1 - path) : 1, slash ? path : ".");
    int file = open(folder, flags | O_TMPFILE, OWNER_ONLY);
    if (file < 0) {
        // O_EXCL makes sure that the name removed below was made here and isn't someone else's
        // file.
        file = open(path, flags | O_CREAT | O_EXCL, OWNER_ONLY);
        if (file >= 0)
            unlink(path);
    }
    return file;
}

// Most names are the host's own already.
static ReturnCode openByName(const char* name, OpenedFile* opened, uint32_t attributes,
                             OpenAction action, uint32_t mode)
{
    opened->taken = FILE_EXISTED;
    const HostText host(name);
    // The name is tried untranslated first, which spares the search for a path when it fits.
    // CREATE_NEW must not open anything that exists, so it skips this.
    int file = action != CREATE_NEW ? openExisting(host, hostFlags(mode)) : -1;
    opened->handle = file;
    if (file >= 0)
        return NO_ERROR;
    if (action != CREATE_NEW && errno == EINTR)
        return ERROR_INTERRUPT;

    // Has to be noted now, since the calls below may change errno.
    bool isMissing = action == OPEN_EXISTING && errno == ENOENT;
    char path[PATH_LIMIT];
    ReturnCode code = action == OPEN_EXISTING ? hostPath(name, path, sizeof path)
                                              : hostPathAsGiven(name, path, sizeof path);
    if (code != NO_ERROR)
        return code;
    // The translation gave the very name that was just found missing, so a second try would tell
    // nothing new.
    if (isMissing && strcmp(path, host) == 0)
        return ERROR_OPEN_FAILED;
    if (attributes & FILE_UNNAMED) {
        opened->taken = FILE_CREATED;
        file = openUnnamed(path, hostFlags(mode));
    } else {
        // The host takes the bits of the process's umask away from these.
        mode_t permissions = attributes & FILE_READ_ONLY ? 0444 : 0666;
        file = openOrCreate(path, hostFlags(mode), permissions, action, &opened->taken);
    }
    opened->handle = file;
    if (file >= 0)
        return NO_ERROR;
    return errno == ENOENT || errno == EEXIST ? ReturnCode{ERROR_OPEN_FAILED} : lastHostError();
}

static uint32_t typeOf(const struct stat& status)
{
    // Whatever is neither a character device nor a pipe or socket counts as a disk file, block
    // devices included.
    return S_ISCHR(status.st_mode)                                ? HANDLE_CHARACTER_DEVICE
           : S_ISFIFO(status.st_mode) || S_ISSOCK(status.st_mode) ? HANDLE_PIPE
                                                                  : HANDLE_DISK_FILE;
}

// A read-only file stays so for the superuser, too, once it has been made.
static ReturnCode admit(OpenedFile& file, uint32_t mode)
{
    struct stat status;
    if (fstat(file.handle, &status) != 0)
        return lastHostError();
    file.type = typeOf(status);
    // Reading is 0, so any access bit means that the file is to be written.
    bool writes = mode & ACCESS_MASK;
    bool isReadOnly = S_ISREG(status.st_mode) && !(status.st_mode & 0222);
    // The host opens directories for reading, but they are refused here. A file just made with
    // FILE_READ_ONLY passes, or its maker could never fill it.
    if (S_ISDIR(status.st_mode) || (writes && isReadOnly && file.taken != FILE_CREATED))
        return ERROR_ACCESS_DENIED;
    // Comes last, so that a file refused above is never claimed.
    return claimFile(file.handle, status, mode);
}

// Devices have nothing to lose.
static ReturnCode replace(OpenedFile& file)
{
    file.taken = FILE_REPLACED;
    return file.type == HANDLE_DISK_FILE ? DosSetFileSize(file.handle, 0) : ReturnCode{NO_ERROR};
}

ReturnCode openFile(const char* name, OpenedFile* file, uint32_t attributes, OpenAction action,
                    uint32_t mode)
{
    if ((mode & ACCESS_MASK) > ACCESS_READ_WRITE || action > CREATE_NEW)
        return ERROR_INVALID_PARAMETER;
    ReturnCode code = openByName(name, file, attributes, action, mode);
    if (code != NO_ERROR)
        return code;

    // Contents are cut only after admit has agreed, so a file that is refused keeps its data. That
    // is why the file isn't opened with O_TRUNC.
    bool replaces = action == REPLACE_OR_CREATE || action == REPLACE_EXISTING;
    code = admit(*file, mode);
    if (code == NO_ERROR && file->taken == FILE_EXISTED && replaces)
        code = replace(*file);
    // The handle is open by now, and the caller gets only the error, so it has to be closed here.
    if (code != NO_ERROR)
        DosClose(file->handle);
    return code;
}

ReturnCode DosOpen(const char* name, uint32_t* handle, uint32_t* actionTaken, uint32_t attributes,
                   OpenAction action, uint32_t mode)
{
    OpenedFile file;
    ReturnCode code = openFile(name, &file, attributes, action, mode);
    if (code == NO_ERROR) {
        *handle = file.handle;
        *actionTaken = file.taken;
    }
    return code;
}

ReturnCode DosClose(uint32_t file)
{
    // The claim goes before the handle does. Once closed, the number may at once belong to a file
    // that another thread opens, and that file's claim would be dropped instead.
    releaseFile(file);
    return close(file) == 0 ? NO_ERROR : lastHostError();
}

// A handle that another program has set not to block still blocks here.
static bool awaitReadiness(int file, short events)
{
    pollfd wanted = {file, events, 0};
    // Waits without a time limit, and only after EAGAIN. A signal ends the wait with false and
    // leaves EINTR in errno for the caller to report.
    return errno == EAGAIN && blockingCall([&] { return poll(&wanted, 1, -1); }) > 0;
}

static ssize_t readBlocking(int file, void* buffer, size_t size)
{
    return blockingCall([&] { return read(file, buffer, size); });
}

ReturnCode DosRead(uint32_t file, void* buffer, size_t size, size_t* count)
{
    leaveKeyModeFor(file);
    ssize_t got;
    // Repeats after a signal during the read of an ordinary file, and after a wait for data on a
    // handle that doesn't block. Anything else ends the loop, and 0 bytes without an error mean
    // the end of the file.
    do
        got = isForeignTerminal(file)
                  ? readFromTerminal(file, static_cast<char*>(buffer), size, readBlocking)
                  : readBlocking(file, buffer, size);
    while (got < 0 && (isOrdinaryInterrupted(file, "") || awaitReadiness(file, POLLIN)));
    *count = std::max<ssize_t>(got, 0);
    return got < 0 ? lastHostError() : NO_ERROR;
}

ReturnCode readFileAt(uint32_t file, int64_t position, void* buffer, size_t size, size_t* count)
{
    doWhatIsAsked();
    ssize_t got;
    // pread leaves the position of the handle alone, so reads through DosRead go on where they
    // were.
    do
        got = pread(file, buffer, size, position);
    while (got < 0 && errno == EINTR);
    *count = std::max<ssize_t>(got, 0);
    return got < 0 ? lastHostError() : NO_ERROR;
}

// Whoever reads a pipe or a terminal may take a text in pieces. Signals are taken on the way, but
// nothing gets lost by them.
static ReturnCode writeBytes(uint32_t file, const void* buffer, size_t size, size_t* count)
{
    const char* next = static_cast<const char*>(buffer);
    const char* end = next + size;
    ReturnCode code = NO_ERROR;
    doWhatIsAsked();
    // Runs at least once, so that the host sees a write of no bytes, too.
    do {
        ssize_t written = interruptibleCall([&] { return write(file, next, end - next); });
        // Without this a host that takes nothing and reports no error would keep the loop going
        // forever.
        if (written == 0)
            break;
        if (written > 0)
            next += written;
        else if (errno == EINTR)
            doWhatIsAsked();
        else if (!awaitReadiness(file, POLLOUT))
            code = lastHostError();
    } while (next < end && code == NO_ERROR);
    *count = size - (end - next);
    // An error after a partial success shows only as a short count: if 4096 of 10000 bytes went
    // out before it, the count is 4096 and the code NO_ERROR.
    return *count ? ReturnCode{NO_ERROR} : code;
}

ReturnCode DosWrite(uint32_t file, const void* buffer, size_t size, size_t* count)
{
    return isForeignTerminal(file)
               ? writeToTerminal(file, static_cast<const char*>(buffer), size, count, writeBytes)
               : writeBytes(file, buffer, size, count);
}

ReturnCode DosSetFilePtr(uint32_t file, int64_t offset, SeekOrigin origin, int64_t* position)
{
    // Indexed by the origin, so the order must match SeekOrigin, and the check below must come
    // before the use.
    static constexpr int hostOrigin[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    if (origin > SEEK_FROM_END)
        return ERROR_INVALID_PARAMETER;
    off_t reached = lseek(file, offset, hostOrigin[origin]);
    // EINVAL stands for a position before the start of the file. A pipe can't seek at all and gets
    // the host's own error. The position is left untouched in both cases.
    if (reached < 0)
        return errno == EINVAL ? ReturnCode{ERROR_NEGATIVE_SEEK} : lastHostError();
    *position = reached;
    return NO_ERROR;
}

ReturnCode DosSetFileSize(uint32_t file, int64_t size)
{
    if (ftruncate(file, size) == 0)
        return NO_ERROR;
    // The host answers EINVAL to a negative size as well as to a handle that isn't open for
    // writing. The sign of the size tells them apart.
    bool isReadOnly = errno == EINVAL && size >= 0;
    return isReadOnly ? ReturnCode{ERROR_ACCESS_DENIED} : lastHostError();
}

// Nothing is held back here: whatever was written is with the host's file system already.
ReturnCode DosResetBuffer(uint32_t file)
{
    // Asks for the handle's flags only to learn whether it is open.
    return fcntl(file, F_GETFD) >= 0 ? NO_ERROR : lastHostError();
}

ReturnCode DosQueryFileInfo(uint32_t file, FileInfo* info) { return queryFileInfo(file, "", info); }

ReturnCode DosSetFileInfo(uint32_t file, const FileInfo* info)
{
    // Of the whole record only the time of writing is used, in full seconds. The time of access
    // stays as it is.
    timespec times[] = {{0, UTIME_OMIT}, {info->writtenUtc, 0}};
    return futimens(file, times) == 0 ? NO_ERROR : lastHostError();
}

ReturnCode DosQueryHType(uint32_t file, uint32_t* type)
{
    struct stat status;
    if (fstat(file, &status) != 0)
        return lastHostError();
    *type = typeOf(status);
    return NO_ERROR;
}

bool isNullDevice(uint32_t file)
{
    struct stat status;
    // Linux gives its null device the numbers 1 and 3, so it is recognised under any name.
    return fstat(file, &status) == 0 && S_ISCHR(status.st_mode) && status.st_rdev == makedev(1, 3);
}

ReturnCode queryFileAccess(uint32_t file, uint32_t* access)
{
    const int status = fcntl(file, F_GETFL);
    if (status < 0)
        return lastHostError();
    *access = status & O_ACCMODE;
    return NO_ERROR;
}

ReturnCode DosQueryFHState(uint32_t file, uint32_t* mode)
{
    // The status belongs to the open file and is shared by copies of the handle, while the flags
    // belong to this handle alone.
    int status = fcntl(file, F_GETFL), flags = fcntl(file, F_GETFD);
    if (status < 0 || flags < 0)
        return lastHostError();
    *mode = (status & O_ACCMODE) | claimedDenials(file);
    if (flags & FD_CLOEXEC)
        *mode |= NOT_INHERITED;
    if (status & O_DSYNC)
        *mode |= WRITE_THROUGH;
    return NO_ERROR;
}

ReturnCode DosDupHandle(uint32_t source, uint32_t* target)
{
    constexpr uint32_t ANY_HANDLE = 0xFFFFFFFF;
    // Tested first, so that a bad source doesn't cost the target its claim.
    if (fcntl(source, F_GETFD) < 0)
        return lastHostError();
    // Must return before releaseFile, which would take the claim from a file that stays open.
    if (*target == source)
        return NO_ERROR;
    // dup2 closes the target silently, without passing through DosClose, so its claim is released
    // here.
    if (*target != ANY_HANDLE)
        releaseFile(*target);
    // Neither call hands on O_CLOEXEC, so the copy is inherited even if the source has
    // NOT_INHERITED.
    int copy = *target == ANY_HANDLE ? dup(source) : dup2(source, *target);
    // The source has been tested, so EBADF can only mean a target number out of range.
    if (copy < 0)
        return errno == EBADF ? ReturnCode{ERROR_INVALID_TARGET_HANDLE} : lastHostError();
    copyClaim(source, copy);
    *target = copy;
    return NO_ERROR;
}

ReturnCode DosSetRelMaxFH(int32_t change)
{
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    // The hard limit caps a raise: from 1024 with a hard limit of 4096, a change of 100 gives 1124
    // and one of 5000 gives 4096.
    rlim_t wanted = std::min(limit.rlim_cur + change, limit.rlim_max);
    // Fails only when nothing could be added. A change of 0 succeeds.
    if (wanted == limit.rlim_cur && change)
        return ERROR_SYSTEM_LIMIT;
    limit.rlim_cur = wanted;
    return setrlimit(RLIMIT_NOFILE, &limit) == 0 ? NO_ERROR : lastHostError();
}

bool mayMakeFile(uint64_t size)
{
    rlimit limit;
    // A limit that can't be read counts as none, and an unlimited one is the largest value, so it
    // passes for every size.
    return getrlimit(RLIMIT_FSIZE, &limit) || limit.rlim_cur >= size;
}
