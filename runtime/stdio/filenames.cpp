// Deleting and renaming, also of files in memory.
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include "runtime/files/memoryfile.hpp"
#include "runtime/stdio/streammode.hpp"
#include <io.h>
#include <stdio.h>

// Removes and renames files by name, whether they are in memory or on disk. Each name is parsed
// first; then, under the lock for file names, a memory file of that name is looked for, and the
// platform is asked only when there is none. This table turns the platform's codes into errno for
// both calls, so a missing directory and a missing file both give ENOENT.
static constexpr ErrorMeaning meanings[] = {
    {ERROR_FILE_NOT_FOUND, ENOENT}, {ERROR_PATH_NOT_FOUND, ENOENT},
    {ERROR_INVALID_NAME, ENOENT},   {ERROR_FILENAME_EXCED_RANGE, ENOENT},
    {ERROR_ACCESS_DENIED, EACCES},  {ERROR_SHARING_VIOLATION, EBUSY},
    {ERROR_NOT_SAME_DEVICE, EXDEV},
};

static int removeMemory(MemoryFile* file)
{
    // An open stream still counts as a use; closing it takes the use away.
    if (file->uses)
        return failWith(EBUSY);
    removeMemoryFile(file);
    return 0;
}

int remove(const char* name)
{
    StreamName file;
    if (!name || !*name)
        return failWith(ENOENT);
    if (!file.parse(name, WITHOUT_OPTIONS))
        return -1;
    // Held from the search to the removal, so that the file found cannot be closed or renamed in
    // between.
    CrtSemGuard guard(crtGlobal.locks.fileNames);
    if (MemoryFile* memory = findMemoryFile(file.fileName))
        return removeMemory(memory);
    ReturnCode code = DosDelete(file.fileName);
    return code == NO_ERROR ? 0 : failWith(code, meanings);
}

int _unlink(const char* name) { return remove(name); }

// The file takes the name over.
static int renameMemory(MemoryFile* file, StreamName& name)
{
    if (file->uses)
        return failWith(EBUSY);
    // This also refuses to rename a file to the name it already has.
    if (findMemoryFile(name.fileName))
        return failWith(EEXIST);
    // The two strings change places, so each still has one owner.
    char* old = file->name;
    file->name = name.fileName;
    name.fileName = old;
    return 0;
}

// The platform refuses to replace a file, so that none appears between a look and the renaming.
static int renameFile(const char* from, const char* to)
{
    ReturnCode code = DosMove(from, to);
    return code == NO_ERROR ? 0 : failWith(code, meanings);
}

int rename(const char* from, const char* to)
{
    StreamName old, wanted;
    if (!from || !*from || !to || !*to) {
        errno = ENOENT;
        return 1;
    }
    if (!old.parse(from, WITHOUT_OPTIONS) || !wanted.parse(to, WITHOUT_OPTIONS))
        return 1;
    CrtSemGuard guard(crtGlobal.locks.fileNames);
    MemoryFile* memory = findMemoryFile(old.fileName);
    int result = memory ? renameMemory(memory, wanted) : renameFile(old.fileName, wanted.fileName);
    // Failures answer 1 here, whatever value the helpers gave.
    return result == 0 ? 0 : 1;
}
