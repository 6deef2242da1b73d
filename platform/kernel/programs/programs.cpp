/*
 * Runs other programs for DosExecPgm, which first turns a program name into a host path. A
 * synchronous call then waits for the child's end and returns its result; other modes return at
 * once with the child's id and leave a pipe behind that tells when its whole family has ended.
 * Both ways meet in start, which builds the argument and environment arrays, spawns the child and
 * turns host errors into return codes.
 */
#include "platform/kernel/programs.h"
#include "platform/kernel/base/hosterrors.h"
#include "platform/kernel/files.h"
#include "platform/kernel/files/programfile.h"
#include "platform/kernel/files/sharemodes.h"
#include "platform/kernel/programs/children.h"
#include "platform/kernel/threads/processinfo.h"
#include "platform/kernel/threads/signalfocus.h"
#include "platform/kernel/threads/terminal.h"
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <spawn.h>
#include <sys/stat.h>
#include <unistd.h>

// Goes by the last two letters alone, so /bin/sh and bash both match.
static bool isShell(const char* program)
{
    size_t length = strlen(program);
    return length >= 2 && strcmp(program + length - 2, "sh") == 0;
}

// The pointers and the texts that were cut up for them, in one block for the caller to free.
static char** makeArguments(const char* program, const char* text)
{
    // The text is two strings in a row: the program's name with its zero byte, then the rest of
    // the command line.
    const char* rest = text + strlen(text) + 1;
    const size_t nameSize = hostText(text, nullptr, 0) + 1, size = hostText(rest, nullptr, 0) + 1;
    // Words need a space between them, so "a b c", 6 bytes with its end, holds at most 6 / 2 = 3.
    // The 4 more leave room for the name, -c, a shell's command and the closing null.
    size_t most = size / 2 + 4;
    auto** arguments = static_cast<char**>(malloc(most * sizeof(char*) + nameSize + size));
    if (!arguments)
        return nullptr;

    char** next = arguments;
    char* name = reinterpret_cast<char*>(arguments + most);
    hostText(text, name, nameSize);
    *next++ = *name ? name : const_cast<char*>(program);
    char* words = name + nameSize;
    hostText(rest, words, size);
    // A shell does its own splitting, so it gets everything after "/c " as one argument: "/c ls
    // -l" becomes -c and "ls -l".
    if (strncmp(words, "/c ", 3) == 0 && isShell(program)) {
        *next++ = const_cast<char*>("-c");
        *next++ = words + 3;
        words = nullptr;
    }
    char* place;
    // A null first argument would make strtok_r go on from place, which isn't set yet. Runs of
    // spaces give no empty words, and quotes have no meaning here.
    for (char* word = words ? strtok_r(words, " ", &place) : nullptr; word;
         word = strtok_r(nullptr, " ", &place))
        *next++ = word;
    *next = nullptr;
    return arguments;
}

// The block is a row of strings that an empty one ends. The first pass counts and measures, the
// second fills a single allocation, which the caller frees.
static char** makeEnvironment(const char* block)
{
    size_t count = 0, size = 0;
    for (const char* text = block; *text; text += strlen(text) + 1, ++count)
        size += hostText(text, nullptr, 0) + 1;
    auto** variables = static_cast<char**>(malloc((count + 1) * sizeof(char*) + size));
    if (!variables)
        return nullptr;
    char* place = reinterpret_cast<char*>(variables + count + 1);
    for (size_t i = 0; i < count; ++i, block += strlen(block) + 1) {
        variables[i] = place;
        // The first pass has measured the room, so no limit is needed.
        place += hostText(block, place, SIZE_MAX) + 1;
    }
    variables[count] = nullptr;
    return variables;
}

// Also called after a successful spawn, with 0 for the host error; start counts on getting
// NO_ERROR back then.
static ReturnCode refusal(const char* path, int hostError)
{
    struct stat status;
    // EACCES has several causes. Only a file without any execute bit, such as one of mode 0644, is
    // reported as no program.
    bool isNoProgram = hostError == EACCES && stat(path, &status) == 0 && !(status.st_mode & 0111);
    if (isNoProgram)
        return ERROR_BAD_FORMAT;
    return hostError == EAGAIN ? ReturnCode{ERROR_NO_PROC_SLOTS} : fromHostError(hostError);
}

static ReturnCode start(const char* path, const char* arguments, const char* environment,
                        const posix_spawn_file_actions_t* actions, pid_t* child)
{
    leaveKeyMode();
    // The literal has a second zero byte of its own, so null arguments become the two empty
    // strings that makeArguments reads.
    char** words = makeArguments(path, arguments ? arguments : "\0");
    char** variables = makeEnvironment(environment ? environment : processInfo().environment);
    ReturnCode code = ERROR_NOT_ENOUGH_MEMORY;
    if (words && variables)
        code = refusal(path, posix_spawn(child, path, actions, nullptr, words, variables));
    // The child's id is valid only after a successful spawn.
    if (code == NO_ERROR)
        passClaimsTo(*child);
    free(words);
    free(variables);
    return code;
}

// The child and its descendants inherit one end of a pipe; the other tells when they have ended.
static ReturnCode startWithFamily(const char* path, const char* arguments, const char* environment,
                                  ProgramResult* result)
{
    int family[2];
    if (pipe2(family, O_CLOEXEC) != 0)
        return lastHostError();
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // Duplicating a descriptor onto itself clears its close-on-exec flag in the child alone;
    // elsewhere the pipe still closes on exec.
    posix_spawn_file_actions_adddup2(&actions, family[1], family[1]);
    pid_t child;
    ReturnCode code = start(path, arguments, environment, &actions, &child);
    posix_spawn_file_actions_destroy(&actions);
    // While this process kept its own copy open, the other end would never report the end of the
    // family.
    close(family[1]);
    if (code != NO_ERROR) {
        close(family[0]);
        return code;
    }
    addChild(child, family[0]);
    *result = {uint32_t(child), 0};
    return NO_ERROR;
}

static ReturnCode findProgram(const char* name, char* path, size_t size)
{
    char found[PATH_LIMIT];
    FileInfo info;
    // The name is copied because the search leaves the path it found in the same buffer.
    if (strlen(name) >= sizeof found)
        return ERROR_FILENAME_EXCED_RANGE;
    ReturnCode code = findProgramOrFile(strcpy(found, name), &info);
    if (code == ERROR_NO_MORE_FILES)
        return ERROR_FILE_NOT_FOUND;
    return code == NO_ERROR ? hostPath(found, path, size) : code;
}

// A shell that waits for a command passes the signal on that ended it, in its exit code.
static void noteFaultOfCommand(ProgramResult* result)
{
    constexpr int ENDED_BY_SIGNAL = 128;
    // On Linux 139 gives 11, which is SIGSEGV. Codes below 128 turn negative and match no signal.
    int signal = static_cast<int>(result->result) - ENDED_BY_SIGNAL;
    if (signal == SIGSEGV || signal == SIGBUS || signal == SIGILL || signal == SIGFPE)
        result->reason = signal;
}

static ReturnCode runToEnd(const char* path, const char* arguments, const char* environment,
                           ProgramResult* result)
{
    // Declared before the start, so that it lasts through both the spawn and the wait.
    FocusOfChild focus;
    pid_t child;
    ReturnCode code = start(path, arguments, environment, nullptr, &child);
    if (code != NO_ERROR)
        return code;
    *result = awaitEnd(child);
    if (isShell(path))
        noteFaultOfCommand(result);
    return NO_ERROR;
}

ReturnCode DosExecPgm(char* failedModule, size_t failedModuleSize, ExecMode mode,
                      const char* arguments, const char* environment, ProgramResult* result,
                      const char* program)
{
    char path[PATH_LIMIT];
    ReturnCode code = findProgram(program, path, sizeof path);
    if (code == NO_ERROR)
        code = mode == EXEC_SYNC ? runToEnd(path, arguments, environment, result)
                                 : startWithFamily(path, arguments, environment, result);
    // The caller gets the name as it was given, not the host path, cut to the buffer's size.
    if (code != NO_ERROR && failedModule && failedModuleSize)
        snprintf(failedModule, failedModuleSize, "%s", program);
    return code;
}
