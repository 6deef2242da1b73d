// Starting programs and waiting for them.
#include "platform/kernel/programs.h"
#include "platform/kernel/threads.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include <process.h>
#include <stdarg.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

namespace {

// Memory that goes with its scope.
class Block
{
public:
    Block() = default;
    ~Block() { free(memory); }
    Block(const Block&) = delete;

    // False with errno set when there is none.
    bool allocate(size_t size)
    {
        memory = static_cast<char*>(malloc(size));
        return memory || failWith(ENOMEM) == 0;
    }
    operator char*() const { return memory; }

private:
    char* memory = nullptr;
};

}

enum : int { ABNORMAL_END = 99 };

static char* putText(char* place, const char* text)
{
    size_t size = strlen(text) + 1;
    return static_cast<char*>(memcpy(place, text, size)) + size;
}

// The first argument, a NUL, the others joined by blanks, two NULs.
static bool joinArguments(Block& block, const char* const* arguments, const char* program)
{
    bool isNamed = arguments && *arguments && **arguments;
    const char* first = isNamed ? *arguments : program;
    const char* const* others = arguments && *arguments ? arguments + 1 : nullptr;
    size_t size = strlen(first) + 3;
    for (const char* const* each = others; each && *each; ++each)
        size += strlen(*each) + 1;
    if (!block.allocate(size))
        return false;

    char* place = putText(block, first);
    char* start = place;
    for (const char* const* each = others; each && *each; ++each) {
        place = putText(place, *each);
        place[-1] = ' ';
    }
    if (place > start)
        place[-1] = '\0';
    else
        *place++ = '\0';
    *place = '\0';
    return true;
}

static bool joinEnvironment(Block& block, const char* const* entries)
{
    size_t size = 2;
    for (const char* const* each = entries; *each; ++each)
        size += strlen(*each) + 1;
    if (!block.allocate(size))
        return false;
    char* place = block;
    for (const char* const* each = entries; *each; ++each)
        place = putText(place, *each);
    *place = '\0';
    return true;
}

// Measured now: programs change the array behind _environ themselves, too.
static bool joinOwnEnvironment(Block& block)
{
    CrtSemGuard guard(crtGlobal.locks.environment);
    return joinEnvironment(block, _environ);
}

namespace {

enum Search : bool { AS_GIVEN, IN_PATH };

// The program's file, made out from what the caller wrote.
class Program
{
public:
    bool find(const char* name, Search search)
    {
        return complete(name) && (search == IN_PATH && !isPath() ? findInPath() : findAsGiven());
    }
    operator const char*() const { return path; }

private:
    // ".exe" is added to a name without extension; a dot at the end says that it has none.
    bool complete(const char* name)
    {
        static constexpr char extension[] = ".EXE";
        size_t length = name ? strlen(name) : 0;
        while (length > 0 && name[length - 1] == ' ')
            --length;
        if (length == 0 || length + sizeof extension > sizeof path)
            return failWith(ENOENT) == 0;
        memcpy(path, name, length);
        path[length] = '\0';
        if (path[length - 1] == '.') {
            path[length - 1] = '\0';
            return true;
        }
        size_t last = length;
        while (last > 0 && !strchr(".\\/", path[last - 1]))
            --last;
        if (last == 0 || path[last - 1] != '.')
            strcpy(path + length, extension);
        return true;
    }

    bool isPath() const { return *path == '\\' || *path == '/' || path[1] == ':'; }

    bool findAsGiven()
    {
        static constexpr ErrorMeaning meanings[] = {
            {ERROR_FILE_NOT_FOUND, ENOENT},
            {ERROR_PATH_NOT_FOUND, ENOENT},
            {ERROR_NO_MORE_FILES, ENOENT},
        };
        FileInfo info;
        ReturnCode code = DosFindFirst(path, &info);
        return code == NO_ERROR || failWith(code, meanings) == 0;
    }

    bool findInPath()
    {
        static constexpr ErrorMeaning meanings[] = {{ERROR_FILE_NOT_FOUND, ENOENT}};
        char found[PATH_LIMIT];
        const char* directories = getenv("PATH");
        ReturnCode code = DosSearchPath(SEARCH_CURRENT_FIRST | SEARCH_IGNORE_NETWORK_ERRORS,
                                        directories ? directories : "", path, found, sizeof found);
        if (code != NO_ERROR)
            return failWith(code, meanings) == 0;
        strcpy(path, found);
        return true;
    }

    char path[PATH_LIMIT];
};

}

static int endCaller()
{
    _fcloseall();
    exit(0);
}

static int start(int mode, const char* program, const char* arguments, const char* environment)
{
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_BAD_FORMAT, ENOEXEC},         {ERROR_INVALID_EXE_SIGNATURE, ENOEXEC},
        {ERROR_EXE_MARKED_INVALID, ENOEXEC}, {ERROR_ACCESS_DENIED, EACCES},
        {ERROR_NOT_ENOUGH_MEMORY, ENOMEM},   {ERROR_NO_PROC_SLOTS, EAGAIN},
    };
    ProgramResult result;
    ReturnCode code = DosExecPgm(nullptr, 0, mode == P_WAIT ? EXEC_SYNC : EXEC_ASYNC_RESULT,
                                 arguments, environment, &result, program);
    if (code != NO_ERROR)
        return failWith(code, meanings);
    if (mode == P_OVERLAY)
        return endCaller();
    if (mode == P_NOWAIT)
        return result.reason; // the child's id
    return result.reason ? int{ABNORMAL_END} : static_cast<int>(result.result);
}

static int spawn(int mode, const char* name, Search search, const char* const* arguments,
                 const char* const* environment = nullptr)
{
    if (mode != P_WAIT && mode != P_NOWAIT && mode != P_OVERLAY)
        return failWith(EINVAL);
    Program program;
    Block argumentBlock, environmentBlock;
    if (!program.find(name, search) || !joinArguments(argumentBlock, arguments, program) ||
        !(environment ? joinEnvironment(environmentBlock, environment)
                      : joinOwnEnvironment(environmentBlock)))
        return -1;
    return start(mode, program, argumentBlock, environmentBlock);
}

int _spawnv(int mode, const char* path, const char* const* arguments)
{
    return spawn(mode, path, AS_GIVEN, arguments);
}
int _spawnve(int mode, const char* path, const char* const* arguments,
             const char* const* environment)
{
    return spawn(mode, path, AS_GIVEN, arguments, environment);
}
int _spawnvp(int mode, const char* file, const char* const* arguments)
{
    return spawn(mode, file, IN_PATH, arguments);
}
int _spawnvpe(int mode, const char* file, const char* const* arguments,
              const char* const* environment)
{
    return spawn(mode, file, IN_PATH, arguments, environment);
}

int _execv(const char* path, const char* const* arguments)
{
    return _spawnv(P_OVERLAY, path, arguments);
}
int _execve(const char* path, const char* const* arguments, const char* const* environment)
{
    return _spawnve(P_OVERLAY, path, arguments, environment);
}
int _execvp(const char* file, const char* const* arguments)
{
    return _spawnvp(P_OVERLAY, file, arguments);
}
int _execvpe(const char* file, const char* const* arguments, const char* const* environment)
{
    return _spawnvpe(P_OVERLAY, file, arguments, environment);
}

enum ListEnd : bool { NOTHING_BEHIND, ENVIRONMENT_BEHIND };

// Makes an array of the arguments of a call.
static int spawnList(int mode, const char* name, Search search, const char* first, va_list others,
                     ListEnd end)
{
    va_list counted;
    va_copy(counted, others);
    size_t count = first ? 1 : 0;
    while (first && va_arg(counted, const char*))
        ++count;
    va_end(counted);

    Block memory;
    if (!memory.allocate((count + 1) * sizeof(char*)))
        return -1;
    auto** arguments = reinterpret_cast<const char**>(static_cast<char*>(memory));
    arguments[0] = first;
    for (size_t i = 1; i <= count; ++i)
        arguments[i] = va_arg(others, const char*);
    return spawn(mode, name, search, arguments,
                 end == ENVIRONMENT_BEHIND ? va_arg(others, const char* const*) : nullptr);
}

#define SPAWN_LIST(mode, name, search, end)                                                        \
    {                                                                                              \
        va_list others;                                                                            \
        va_start(others, argument);                                                                \
        int result = spawnList(mode, name, search, argument, others, end);                         \
        va_end(others);                                                                            \
        return result;                                                                             \
    }

int _spawnl(int mode, const char* path, const char* argument,
            ...) SPAWN_LIST(mode, path, AS_GIVEN,
                            NOTHING_BEHIND) int _spawnle(int mode, const char* path,
                                                         const char* argument, ...)
    SPAWN_LIST(mode, path, AS_GIVEN, ENVIRONMENT_BEHIND) int _spawnlp(int mode, const char* file,
                                                                      const char* argument, ...)
        SPAWN_LIST(mode, file, IN_PATH, NOTHING_BEHIND) int _spawnlpe(int mode, const char* file,
                                                                      const char* argument, ...)
            SPAWN_LIST(mode, file, IN_PATH,
                       ENVIRONMENT_BEHIND) int _execl(const char* path, const char* argument, ...)
                SPAWN_LIST(P_OVERLAY, path, AS_GIVEN,
                           NOTHING_BEHIND) int _execle(const char* path, const char* argument, ...)
                    SPAWN_LIST(P_OVERLAY, path, AS_GIVEN,
                               ENVIRONMENT_BEHIND) int _execlp(const char* file,
                                                               const char* argument, ...)
                        SPAWN_LIST(P_OVERLAY, file, IN_PATH,
                                   NOTHING_BEHIND) int _execlpe(const char* file,
                                                                const char* argument, ...)
                            SPAWN_LIST(P_OVERLAY, file, IN_PATH, ENVIRONMENT_BEHIND)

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
    if (!findShell(shell))
        return command ? -1 : 0;
    if (!command)
        return 1;
    const char* arguments[] = {shell, "/c", command, nullptr};
    Block argumentBlock, environmentBlock;
    if (!joinArguments(argumentBlock, arguments, shell) || !joinOwnEnvironment(environmentBlock))
        return -1;
    ProgramResult result;
    ReturnCode code =
        DosExecPgm(nullptr, 0, EXEC_SYNC, argumentBlock, environmentBlock, &result, shell);
    if (code != NO_ERROR) {
        setPlatformError(code);
        return -1;
    }
    return result.reason ? int{ABNORMAL_END} : static_cast<int>(result.result);
}

static int waitFor(int* status, int process, ChildScope scope)
{
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_WAIT_NO_CHILDREN, ECHILD},
        {ERROR_NO_CHILD_PROCESS, ECHILD},
    };
    ProgramResult result;
    uint32_t ended;
    ReturnCode code = DosWaitChild(scope, true, &result, &ended, process);
    if (code != NO_ERROR)
        return failWith(code, meanings);
    if (status)
        *status = result.reason ? result.reason & 0xFF : (result.result & 0xFF) << 8;
    return result.reason ? failWith(EINTR) : static_cast<int>(ended);
}

int _cwait(int* status, int process, int action)
{
    if (action != WAIT_CHILD && action != WAIT_GRANDCHILD)
        return failWith(EINVAL);
    return waitFor(status, process, action == WAIT_CHILD ? CHILD_PROCESS : CHILD_TREE);
}

int _wait(int* status) { return waitFor(status, 0, CHILD_PROCESS); }
