// Names that no file has yet.
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include "runtime/files/memoryfile.hpp"
#include "runtime/processes/environment.hpp"
#include "runtime/stdio/streamopen.hpp"
#include <direct.h>
#include <malloc.h>
#include <string.h>
#include <time.h>

// The longest directory still leaves room for the name.
enum : size_t { GENERATED = 13, LONGEST_DIRECTORY = L_tmpnam - GENERATED };

// Where the host's own programs put theirs: its P_tmpdir.
static constexpr char HOST_DIRECTORY[] = "/tmp";

static bool exists(const char* name)
{
    FileInfo info;
    return DosQueryPathInfo(name, &info) == NO_ERROR;
}

static bool isDirectory(const char* name)
{
    FileInfo info;
    return DosQueryPathInfo(name, &info) == NO_ERROR && info.attributes & FILE_DIRECTORY;
}

// Copies a directory, without the space around it and a semicolon behind it, and adds a separator.
// It is left out when it does not fit or ends in two separators.
static bool copyDirectory(char* directory, const char* value)
{
    value += value ? strspn(value, " \t\r\n\v\f") : 0;
    size_t length = value ? strlen(value) : 0;
    while (length > 0 && strchr(" \t\r\n\v\f", value[length - 1]))
        --length;
    if (length > 0 && value[length - 1] == ';')
        --length;
    if (length == 0 || length + 2 > LONGEST_DIRECTORY ||
        (endsInSeparator(value, length) && endsInSeparator(value, length - 1)))
        return false;
    memcpy(directory, value, length);
    directory[length] = '\0';
    if (!isDirectory(directory))
        return false;
    if (!endsInSeparator(directory, length))
        strcpy(directory + length, "\\");
    return true;
}

static void findDirectory(char* directory)
{
    bool isFound = copyDirectory(directory, placeInEnvironment("TMP")) ||
                   copyDirectory(directory, placeInEnvironment("TMPDIR")) ||
                   copyDirectory(directory, HOST_DIRECTORY);
    if (!isFound)
        strcpy(directory, ".\\");
}

// Whether the name is free; else code tells what the platform said, if it failed. The caller owns
// the lock for file names.
static bool isFree(const char* name, ReturnCode* code)
{
    FileInfo info;
    if (findMemoryFile(name)) {
        *code = NO_ERROR;
        return false;
    }
    *code = withEnoughHandles([&] { return queryGivenPath(name, &info); });
    return *code == ERROR_FILE_NOT_FOUND;
}

static void putDigits(char* end, uint32_t number, int count, uint32_t base)
{
    for (; count > 0; --count, number /= base)
        *--end = "0123456789abcdef"[number % base];
}

// Adds three digits for the process, five of a counter and the extension to a directory. False with
// errno set when all such names are taken.
static bool addNewName(char* directory, const char* extension)
{
    constexpr int NAMES = 100000;
    char* place = directory + strlen(directory);
    CrtSemGuard names(crtGlobal.locks.fileNames);
    CrtSemGuard counter(crtGlobal.locks.uniqueNames);
    putDigits(place + 3, crtGlobal.process->id & 0xFFF, 3, 16);
    strcpy(place + 8, extension);
    for (int tries = 0; tries < NAMES; ++tries) {
        putDigits(place + 8, crtGlobal.temporaryNames, 5, 10);
        crtGlobal.temporaryNames = (crtGlobal.temporaryNames + 1) % NAMES;
        ReturnCode code;
        if (isFree(directory, &code))
            return true;
        if (code != NO_ERROR) {
            setPlatformError(code);
            return false;
        }
    }
    errno = ENOTEMPNAME;
    return false;
}

char* tmpnam(char* buffer)
{
    if (!buffer && !(buffer = ownedBuffer(crtLocal.temporaryName, L_tmpnam))) {
        errno = ENOMEM;
        return nullptr;
    }
    findDirectory(buffer);
    return addNewName(buffer, ".CTN") ? buffer : nullptr;
}

static FILE* openTemporary(const char* path, StreamKind kind)
{
    StreamMode mode;
    mode.parse("w+b");
    mode.kind = kind;
    StreamName name;
    name.fileName = static_cast<char*>(_umalloc(_reg_heap, strlen(path) + 1));
    if (!name.fileName) {
        errno = ENOMEM;
        return nullptr;
    }
    strcpy(name.fileName, path);
    return openNew(mode, name, true);
}

// Another process may take a name just found.
FILE* tmpfile()
{
    if (hasFlag(CRT_MEMORY_TEMPORARY_FILES))
        return openTemporary("", MEMORY_FILE);
    char directory[L_tmpnam], path[L_tmpnam];
    findDirectory(directory);
    FILE* stream;
    do {
        strcpy(path, directory);
        if (!addNewName(path, ".CTF"))
            return nullptr;
        stream = openTemporary(path, ANY_FILE);
    } while (!stream && errno == EOPEN && exists(path));
    return stream;
}

// The letters behind a prefix that _tempnam makes up.
class RandomLetters
{
public:
    RandomLetters()
    {
        static constinit uint32_t calls = 0;
        uint32_t call = __atomic_add_fetch(&calls, 1, __ATOMIC_RELAXED);
        state = step(time(nullptr)) + step(call) + step(crtGlobal.process->id);
    }
    char next()
    {
        state = step(state);
        return "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"[state % 36];
    }

private:
    static uint32_t step(uint32_t value) { return (value * 1103515245 + 12345) >> 16 & 0x7FFF; }
    uint32_t state;
};

// A directory without a separator at its end, so that one can follow; in a new block.
static char* chooseDirectory(const char* wanted)
{
    const char* candidates[] = {placeInEnvironment("TMP"), wanted, placeInEnvironment("TMPDIR"),
                                HOST_DIRECTORY, "\\"};
    for (const char* candidate : candidates)
        if (candidate && *candidate && isDirectory(candidate))
            return strdup(candidate);
    return _getcwd(nullptr, 0);
}

static char* firstFree(char* name, char* place, size_t letters)
{
    constexpr int TRIES = 32;
    RandomLetters random;
    CrtSemGuard guard(crtGlobal.locks.fileNames);
    for (int tries = letters ? TRIES : 1; tries > 0; --tries) {
        for (size_t i = 0; i < letters; ++i)
            place[i] = random.next();
        ReturnCode code;
        if (isFree(name, &code))
            return name;
        if (code != NO_ERROR) {
            setPlatformError(code);
            break;
        }
    }
    return nullptr;
}

char* _tempnam(const char* wanted, const char* prefix)
{
    constexpr size_t SHORTEST_NAME = 8;
    if (!prefix)
        prefix = "";
    char* directory = chooseDirectory(wanted);
    size_t length = strlen(prefix);
    size_t letters = length < SHORTEST_NAME ? SHORTEST_NAME - length : 0;
    size_t start = directory ? strlen(directory) + 1 + length : 0;
    auto* name = directory ? static_cast<char*>(malloc(start + letters + sizeof ".C2T")) : nullptr;
    if (!name) {
        free(directory);
        errno = ENOMEM;
        return nullptr;
    }
    strcpy(name, directory);
    strcat(name, "\\");
    strcat(name, prefix);
    strcpy(name + start + letters, ".C2T");
    free(directory);
    char* found = firstFree(name, name + start, letters);
    if (!found)
        free(name);
    return found;
}
