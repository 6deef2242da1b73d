// Commands for the shell.
#include "platform/kernel/files.h"
#include "platform/kernel/programs.h"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/processes/processblocks.hpp"
#include <process.h>
#include <stdlib.h>
#include <string.h>

static constexpr char HOST_SHELL[] = "/bin/sh";

static bool isFile(const char* name)
{
    FileInfo info;
    return DosQueryPathInfo(name, &info) == NO_ERROR && !(info.attributes & FILE_DIRECTORY);
}

// Null with errno set when there is none. The path has PATH_LIMIT bytes.
static const char* findShell(char* path)
{
    const char* shell = getenv("COMSPEC");
    if (!shell)
        shell = HOST_SHELL;
    // A COMSPEC that names no file, or is too long for path, leads on to CMD.EXE in PATH.
    // HOST_SHELL is tried only when the variable is not set at all.
    if (isFile(shell) && strlen(shell) < PATH_LIMIT)
        return strcpy(path, shell);
    const char* directories = getenv("PATH");
    if (directories && DosSearchPath(SEARCH_CURRENT_FIRST | SEARCH_IGNORE_NETWORK_ERRORS,
                                     directories, "CMD.EXE", path, PATH_LIMIT) == NO_ERROR)
        return path;
    errno = ENOSHELL;
    return nullptr;
}

int system(const char* command)
{
    char shell[PATH_LIMIT];
    // A null command only asks whether there is a shell: 1 for yes, 0 for no. With a command, a
    // missing shell is an error, and findShell() has set errno for it.
    if (!findShell(shell))
        return command ? -1 : 0;
    if (!command)
        return 1;
    const char* arguments[] = {shell, "/c", command, nullptr};
    ProcessBlock argumentBlock, environmentBlock;
    if (!argumentBlock.joinArguments(arguments, shell) ||
        !environmentBlock.joinEnvironment(nullptr))
        return -1;
    ProgramResult result;
    ReturnCode code =
        DosExecPgm(nullptr, 0, EXEC_SYNC, argumentBlock, environmentBlock, &result, shell);
    if (code != NO_ERROR) {
        setPlatformError(code);
        return -1;
    }
    // With a reason other than zero the program did not end in the normal way, so its result is
    // not passed on as an exit code.
    return result.reason ? int{P_ABNORMAL_END} : static_cast<int>(result.result);
}
