// Starting programs and waiting for them.
#include "platform/kernel/programs.h"
#include "runtime/core/platformcall.hpp"
#include "runtime/processes/processblocks.hpp"
#include "runtime/processes/program.hpp"
#include <errno.h>
#include <process.h>
#include <stdarg.h>
#include <stdio.h>
#include <stdlib.h>

// What comes back depends on the mode: the child's id for P_NOWAIT, the program's own result for
// P_WAIT. For P_OVERLAY only a failure to start comes back.
static int start(int mode, const char* program, const char* arguments, const char* environment)
{
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_BAD_FORMAT, ENOEXEC},         {ERROR_INVALID_EXE_SIGNATURE, ENOEXEC},
        {ERROR_EXE_MARKED_INVALID, ENOEXEC}, {ERROR_ACCESS_DENIED, EACCES},
        {ERROR_NOT_ENOUGH_MEMORY, ENOMEM},   {ERROR_NO_PROC_SLOTS, EAGAIN},
    };
    ProgramResult result;
    ReturnCode code = withEnoughHandles([&] {
        // P_OVERLAY starts the program without waiting as well.
        return DosExecPgm(nullptr, 0, mode == P_WAIT ? EXEC_SYNC : EXEC_ASYNC_RESULT, arguments,
                          environment, &result, program);
    });
    if (code != NO_ERROR)
        return failWith(code, meanings);
    // The new program runs as a process of its own and this one ends with status 0, whatever
    // becomes of the other. The streams are closed first, because _terminate doesn't return and
    // runs no exit functions. After a failed start none of this happens, and the caller goes on
    // with its streams open.
    if (mode == P_OVERLAY) {
        _fcloseall();
        _terminate(0);
    }
    if (mode == P_NOWAIT)
        return result.reason; // the child's id
    // Only P_WAIT gets here. A reason other than 0 means that the program didn't end by itself, so
    // its result isn't used.
    return result.reason ? int{P_ABNORMAL_END} : static_cast<int>(result.result);
}

// All the spawn and exec functions end up here. The mode is checked before anything is searched
// for or allocated.
static int spawn(int mode, const char* name, Search search, const char* const* arguments,
                 const char* const* environment = nullptr)
{
    if (mode != P_WAIT && mode != P_NOWAIT && mode != P_OVERLAY)
        return failWith(EINVAL);
    Program program;
    ProcessBlock argumentBlock, environmentBlock;
    // The order matters: joinArguments may need the program that find has found, as its first
    // text. The first step that fails skips the rest.
    if (!program.find(name, search) || !argumentBlock.joinArguments(arguments, program) ||
        !environmentBlock.joinEnvironment(environment))
        return -1;
    // Both blocks live until start returns, so the kernel call can read them.
    return start(mode, program, argumentBlock, environmentBlock);
}

// The functions with a "p" in the ending of their names look for the file by IN_PATH; the others
// take the path AS_GIVEN.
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

// As P_OVERLAY ends this process once the program has started, the exec functions return only on
// failure.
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

// What the caller passes behind the null pointer that ends the arguments.
enum ListEnd : bool { NOTHING_BEHIND, ENVIRONMENT_BEHIND };

// Makes an array of the arguments of a call.
static int spawnList(int mode, const char* name, Search search, const char* first, va_list others,
                     ListEnd end)
{
    // The arguments are walked twice, to count and to copy, and a va_list can be walked only once.
    va_list counted;
    va_copy(counted, others);
    // A null first argument is the whole list, so nothing behind it is read as an argument.
    size_t count = first ? 1 : 0;
    while (first && va_arg(counted, const char*))
        ++count;
    va_end(counted);

    auto** arguments = static_cast<const char**>(malloc((count + 1) * sizeof(char*)));
    if (!arguments)
        return failWith(ENOMEM);
    arguments[0] = first;
    // Up to and including `count`, so the null pointer is copied too. For "a", "b", null the count
    // is 2 and this reads "b" and null.
    for (size_t i = 1; i <= count; ++i)
        arguments[i] = va_arg(others, const char*);
    // The loop has read just past the null pointer, so the next argument is the environment.
    // Reading it any earlier would take an argument for it.
    int result = spawn(mode, name, search, arguments,
                       end == ENVIRONMENT_BEHIND ? va_arg(others, const char* const*) : nullptr);
    free(arguments);
    return result;
}

// Passes the arguments from the first one on.
#define SPAWN_LIST(mode, name, search, end)                                                        \
    va_list others;                                                                                \
    va_start(others, argument);                                                                    \
    int result = spawnList(mode, name, search, argument, others, end);                             \
    va_end(others);                                                                                \
    return result;

// The arguments must end with a null pointer, as spawnList reads on until it finds one. The last
// named parameter has to be called `argument` in all of these functions, because SPAWN_LIST uses
// that name.
int _spawnl(int mode, const char* path, const char* argument, ...)
{
    SPAWN_LIST(mode, path, AS_GIVEN, NOTHING_BEHIND)
}
// The environment array follows the null pointer and must be there, even if it is null itself.
int _spawnle(int mode, const char* path, const char* argument, ...)
{
    SPAWN_LIST(mode, path, AS_GIVEN, ENVIRONMENT_BEHIND)
}
int _spawnlp(int mode, const char* file, const char* argument, ...)
{
    SPAWN_LIST(mode, file, IN_PATH, NOTHING_BEHIND)
}
int _spawnlpe(int mode, const char* file, const char* argument, ...)
{
    SPAWN_LIST(mode, file, IN_PATH, ENVIRONMENT_BEHIND)
}

int _execl(const char* path, const char* argument, ...)
{
    SPAWN_LIST(P_OVERLAY, path, AS_GIVEN, NOTHING_BEHIND)
}
int _execle(const char* path, const char* argument, ...)
{
    SPAWN_LIST(P_OVERLAY, path, AS_GIVEN, ENVIRONMENT_BEHIND)
}
int _execlp(const char* file, const char* argument, ...)
{
    SPAWN_LIST(P_OVERLAY, file, IN_PATH, NOTHING_BEHIND)
}
int _execlpe(const char* file, const char* argument, ...)
{
    SPAWN_LIST(P_OVERLAY, file, IN_PATH, ENVIRONMENT_BEHIND)
}

// Answers with the id of the process that ended, which `ended` receives from the kernel.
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
    // The low byte holds the reason of an abnormal end. After a normal one it is 0 and the next
    // byte holds the low 8 bits of the result: 3 becomes 0x300, and so does 259.
    if (status)
        *status = result.reason ? result.reason & 0xFF : (result.result & 0xFF) << 8;
    // An abnormal end counts as a failure with EINTR, though the status has been stored by then.
    return result.reason ? failWith(EINTR) : static_cast<int>(ended);
}

// WAIT_CHILD waits for the process itself, WAIT_GRANDCHILD for its whole tree. Other actions are
// refused before any waiting.
int _cwait(int* status, int process, int action)
{
    if (action != WAIT_CHILD && action != WAIT_GRANDCHILD)
        return failWith(EINVAL);
    return waitFor(status, process, action == WAIT_CHILD ? CHILD_PROCESS : CHILD_TREE);
}

// Names no process: 0 is passed in place of an id.
int _wait(int* status) { return waitFor(status, 0, CHILD_PROCESS); }
