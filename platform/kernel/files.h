// Files and directories. Names may carry drive letters and backslashes; look-ups fall back to
// ignoring case. C: is the host's whole file tree.
#pragma once
#include "platform/kernel/errors.h"
#include <stddef.h>

constexpr size_t PATH_LIMIT = 4096;

enum OpenAction : uint32_t {
    OPEN_EXISTING,     // open, or fail when missing
    OPEN_OR_CREATE,    // open, or create when missing
    REPLACE_OR_CREATE, // replace, or create when missing
    REPLACE_EXISTING,  // replace, or fail when missing
    CREATE_NEW,        // fail when it exists
};
enum ActionTaken : uint32_t { FILE_EXISTED = 1, FILE_CREATED, FILE_REPLACED };

enum OpenMode : uint32_t {
    ACCESS_READ = 0x0,
    ACCESS_WRITE = 0x1,
    ACCESS_READ_WRITE = 0x2,
    ACCESS_MASK = 0xF,
    DENY_ALL = 0x10,
    DENY_WRITE = 0x20,
    DENY_READ = 0x30,
    DENY_NONE = 0x40,
    DENY_MASK = 0x70,
    NOT_INHERITED = 0x80,
    ERRORS_RETURNED = 0x2000,
    WRITE_THROUGH = 0x4000,
};

enum FileAttributes : uint32_t {
    FILE_NORMAL = 0,
    FILE_READ_ONLY = 0x01,
    FILE_NEITHER = 0x08,
    FILE_DIRECTORY = 0x10,
    FILE_UNNAMED = 0x100, // for a new file: it is nobody else's, and goes when it is closed
};
enum SeekOrigin : uint32_t { SEEK_FROM_START, SEEK_FROM_CURRENT, SEEK_FROM_END };
enum HandleType : uint32_t { HANDLE_DISK_FILE, HANDLE_CHARACTER_DEVICE, HANDLE_PIPE };
enum SearchFlags : uint32_t { SEARCH_CURRENT_FIRST = 1, SEARCH_IGNORE_NETWORK_ERRORS = 2 };

struct OpenedFile
{
    uint32_t handle;
    uint32_t taken; // one of ActionTaken
    uint32_t type;  // one of HandleType
};

struct PackedTime // local time; two zeros mean "not kept"
{
    uint16_t date; // day 0-4, month 5-8, years since 1980 9-15
    uint16_t time; // seconds / 2 in 0-4, minutes 5-10, hours 11-15
};

struct FileInfo
{
    PackedTime created, accessed, written;
    int64_t createdUtc, accessedUtc, writtenUtc; // seconds since 1970; setting uses writtenUtc
    uint64_t size;
    uint32_t attributes;
};

LAYER_CALLS_BEGIN

ReturnCode DosOpen(const char* name, uint32_t* file, uint32_t* actionTaken, uint32_t attributes,
                   OpenAction action, uint32_t mode);
ReturnCode DosClose(uint32_t file);
ReturnCode DosRead(uint32_t file, void* buffer, size_t size, size_t* count);
// A full disk may write less and answer 0.
ReturnCode DosWrite(uint32_t file, const void* buffer, size_t size, size_t* count);
ReturnCode DosSetFilePtr(uint32_t file, int64_t offset, SeekOrigin origin, int64_t* position);
ReturnCode DosSetFileSize(uint32_t file, int64_t size);
ReturnCode DosResetBuffer(uint32_t file);
ReturnCode DosQueryFileInfo(uint32_t file, FileInfo* info);
ReturnCode DosSetFileInfo(uint32_t file, const FileInfo* info);
ReturnCode DosQueryHType(uint32_t file, uint32_t* type);
ReturnCode DosQueryFHState(uint32_t file, uint32_t* mode);
// The access bits alone, for which no lock is needed.
ReturnCode queryFileAccess(uint32_t file, uint32_t* access);
ReturnCode DosDupHandle(uint32_t source, uint32_t* target); // 0xFFFFFFFF chooses one
ReturnCode DosSetRelMaxFH(int32_t change);
// The host ends a process that makes a larger file than it may.
bool mayMakeFile(uint64_t size);

ReturnCode DosQueryPathInfo(const char* name, FileInfo* info);
ReturnCode DosQueryFullName(const char* name, char* buffer, size_t size);
ReturnCode DosSetPathAttributes(const char* name, uint32_t attributes);
ReturnCode DosFindFirst(const char* name, FileInfo* info);
ReturnCode DosSearchPath(uint32_t flags, const char* directories, const char* name, char* buffer,
                         size_t size);
ReturnCode DosDelete(const char* name);
ReturnCode DosForceDelete(const char* name); // also while it is open
ReturnCode DosMove(const char* from, const char* to);
ReturnCode DosCreateDir(const char* name);
ReturnCode DosDeleteDir(const char* name);
ReturnCode DosSetCurrentDir(const char* name);
ReturnCode DosQueryCurrentDir(uint32_t drive, char* buffer, size_t* size);
ReturnCode DosSetDefaultDisk(uint32_t drive);
ReturnCode DosQueryCurrentDisk(uint32_t* drive);

// As DosOpen.
ReturnCode openFile(const char* name, OpenedFile* file, uint32_t attributes, OpenAction action,
                    uint32_t mode);

// As DosQueryPathInfo, but finds no file whose name differs in case, and doesn't follow a link.
ReturnCode queryGivenPath(const char* name, FileInfo* info);

// Reads from a place in a disk file, to which the handle does not move.
ReturnCode readFileAt(uint32_t file, int64_t position, void* buffer, size_t size, size_t* count);

// Whether what is written there is lost, so that nobody waits for it.
bool isNullDevice(uint32_t file);

// Names, arguments and variables cross the border to the host and back without loss: what a classic
// code page lacks stands there byte by byte, as 1A and two hexadecimal digits. Both answer the
// length of the whole, and write it if there is room for it.
size_t hostText(const char* text, char* utf8, size_t size);
size_t processText(const char* utf8, char* text, size_t size);
// Whether so much of a name ends in a slash or a backslash, and not in a byte that looks like one.
bool endsInSeparator(const char* name, size_t length);

// The host's own form of a name that the calls above accept, for services that call the host.
ReturnCode hostPath(const char* name, char* buffer, size_t size);
// The same for a file that is made, replaced, renamed or deleted: one whose name differs in case is
// another file.
ReturnCode hostPathAsGiven(const char* name, char* buffer, size_t size);
LAYER_CALLS_END
