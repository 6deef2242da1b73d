/*
 * Starts programs of the host through DosExecPgm and checks what they receive, what they write and
 * how their end is reported. There are two ways in: run waits for the program and collects its
 * output through a pipe, while startShell returns at once with a process id, which the tests then
 * hand to DosWaitChild. A child's result can be fetched once, so each test collects the children
 * it started, lest a later wait for any child meets them.
 */
#include "platform/kernel/programs.h"
#include "check.h"
#include "platform/kernel/files.h"
#include "platform/kernel/threads.h"
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <string>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

// What a shell with the command writes, and how it ends.
struct Run
{
    ReturnCode code;
    ProgramResult result;
    std::string output;
};

// The arguments are the program's name, a null, the rest and a null. The literal's own null then
// closes the block, which is why the callers write only one \0 at the end.
template <size_t size>
static Run run(const char* program, const char (&arguments)[size],
               const char* environment = nullptr)
{
    int output[2];
    if (pipe(output))
        return {};
    // 0xFFFFFFFF asks for a new handle, while 1 names the handle to be replaced, so the program
    // inherits the pipe as its standard output.
    uint32_t saved = 0xFFFFFFFF, standardOutput = 1;
    DosDupHandle(1, &saved);
    DosDupHandle(output[1], &standardOutput);
    // From here on only handle 1 holds the writing end. Once it is restored below, no writer is
    // left in this process, and DosRead returns with nothing for a silent program instead of
    // waiting.
    close(output[1]);

    Run run;
    char failed[260];
    run.code =
        DosExecPgm(failed, sizeof failed, EXEC_SYNC, arguments, environment, &run.result, program);
    DosDupHandle(saved, &standardOutput);
    DosClose(saved);
    char text[1000];
    size_t count;
    DosRead(output[0], text, sizeof text, &count);
    run.output.assign(text, count);
    close(output[0]);
    return run;
}

TEST("a program gets its words and its environment, and its end is told")
{
    Run shell = run("/bin/sh", "sh\0/c echo \"$X  y\"; exit 7\0", "X=x\0");
    CHECK_EQUAL(shell.code, NO_ERROR);
    CHECK_EQUAL(shell.result.reason, 0);
    CHECK_EQUAL(shell.result.result, 7);
    CHECK_EQUAL(shell.output, "x  y\n");

    // The words are split at blanks, so echo gets three and puts one blank between each two. In
    // the shell's command above, the quotes kept both blanks.
    CHECK_EQUAL(run("C:\\BIN\\ECHO.EXE", "echo\0a b  c\0").output, "a b c\n");
    CHECK(run("/bin/sh", "sh\0/c kill -SEGV $$\0").result.reason != 0);
}

TEST("what cannot be started says why")
{
    char path[] = "/tmp/programXXXXXX";
    close(mkstemp(path));
    // The literal is split because E is a hexadecimal digit and would else become part of \x7f.
    std::ofstream(path) << "\x7f"
                           "ELF no program";
    CHECK_EQUAL(run(path, "x\0").code, ERROR_BAD_FORMAT);
    // mkstemp made the file without the right to execute it. The same code is expected with that
    // right, when the host itself looks at the damaged program.
    chmod(path, 0755);
    CHECK_EQUAL(run(path, "x\0").code, ERROR_BAD_FORMAT);
    unlink(path);
    CHECK_EQUAL(run(path, "x\0").code, ERROR_FILE_NOT_FOUND);
}

// With EXEC_ASYNC_RESULT the field reason carries the process id of the new child, not yet a
// reason.
static uint32_t startShell(const char* command)
{
    std::string arguments = std::string("sh") + '\0' + "/c " + command + '\0';
    ProgramResult result = {};
    CHECK_EQUAL(
        DosExecPgm(nullptr, 0, EXEC_ASYNC_RESULT, arguments.c_str(), nullptr, &result, "/bin/sh"),
        NO_ERROR);
    return result.reason;
}

TEST("children are waited for one by one, any of them, or with their descendants")
{
    ProgramResult result;
    uint32_t ended;
    // exec turns the shell itself into sleep, so the later kill hits the sleeper and leaves no
    // process behind.
    uint32_t slow = startShell("exec sleep 60"), quick = startShell("exit 2");
    CHECK_EQUAL(DosWaitChild(CHILD_PROCESS, 1, &result, &ended, 0), NO_ERROR);
    CHECK_EQUAL(ended, quick);
    CHECK_EQUAL(result.result, 2);
    CHECK_EQUAL(DosWaitChild(CHILD_PROCESS, 1, &result, &ended, quick), ERROR_NO_CHILD_PROCESS);
    CHECK_EQUAL(DosWaitChild(CHILD_PROCESS, 0, &result, &ended, slow), ERROR_TIMEOUT);
    if (pid_t forked = fork()) { // which has no children yet
        int status;
        waitpid(forked, &status, 0);
        CHECK_EQUAL(status, 0);
    } else {
        ReturnCode code = DosWaitChild(CHILD_PROCESS, 0, &result, &ended, 0);
        // The forked copy must end here, or it would go on with the tests of its parent.
        _exit(code == ERROR_WAIT_NO_CHILDREN ? 0 : 1);
    }
    kill(slow, SIGTERM);
    CHECK_EQUAL(DosWaitChild(CHILD_PROCESS, 1, &result, &ended, slow), NO_ERROR);
    CHECK(result.reason != 0);
    CHECK_EQUAL(DosWaitChild(CHILD_PROCESS, 1, &result, &ended, 0), ERROR_WAIT_NO_CHILDREN);

    char path[] = "/tmp/descendantXXXXXX";
    close(mkstemp(path));
    // The shell ends at once, but its background part removes the file 0.1 seconds later. Only a
    // wait for the whole tree finds the file gone.
    startShell((std::string("(sleep 0.1; rm ") + path + ") & exit 0").c_str());
    CHECK_EQUAL(DosWaitChild(CHILD_TREE, 1, &result, &ended, 0), NO_ERROR);
    CHECK(access(path, F_OK) != 0);
}

TEST("ended children leave only their results behind")
{
    constexpr int CHILDREN = 30;
    uint32_t children[CHILDREN];
    int handle = 0;
    for (int i = 0; i < CHILDREN; ++i) {
        children[i] = startShell(("exit " + std::to_string(i)).c_str());
        siginfo_t end;
        // WNOWAIT waits for the end but leaves the child's result to be fetched by DosWaitChild
        // below.
        waitid(P_PID, children[i], &end, WEXITED | WNOWAIT);
        handle = dup(0); // the lowest that is free
        close(handle);
    }
    // If each ended child still held a handle, 30 would be taken and the lowest free number could
    // not be below 30.
    CHECK(handle < CHILDREN);
    for (int i = 0; i < CHILDREN; ++i) {
        ProgramResult result;
        uint32_t ended;
        CHECK_EQUAL(DosWaitChild(CHILD_TREE, 1, &result, &ended, children[i]), NO_ERROR);
        CHECK_EQUAL(result.result, i);
    }
}

TEST("children inherit handles unless they were opened not to be inherited")
{
    for (uint32_t mode : {0u, uint32_t{NOT_INHERITED}}) {
        check::Case name(mode);
        uint32_t file, taken;
        CHECK_EQUAL(DosOpen("/dev/null", &file, &taken, 0, OPEN_EXISTING, mode), NO_ERROR);
        std::string command = "test -e /proc/self/fd/" + std::to_string(file);
        uint32_t child = startShell(command.c_str()), ended;
        ProgramResult result;
        CHECK_EQUAL(DosWaitChild(CHILD_PROCESS, 1, &result, &ended, child), NO_ERROR);
        // test ends with 1 if the file does not exist, that is, if the handle was not passed on.
        CHECK_EQUAL(result.result, mode ? 1 : 0);
        DosClose(file);
    }
}

CHILD(startsInJapanese)
{
    // "表" is 95 5C.
    const Run shell = run("/bin/sh", "sh\0/c echo \x95\x5C $X\0", "X=\x83\x5C\0");
    // The second byte of both characters is a backslash in ASCII. The shell has to get them
    // converted to UTF-8, or it would take that byte for an escape.
    CHECK_EQUAL(shell.output, "表 ソ\n");
    ProcessInfo* process;
    DosGetInfoBlocks(nullptr, &process);
    const char* variable = process->environment;
    // The variables follow one another, each with its null, and an empty string ends them.
    while (*variable && strncmp(variable, "WORD=", 5) != 0)
        variable += strlen(variable) + 1;
    CHECK_EQUAL(variable, "WORD=\x95\x5C");
    return 0;
}

TEST("in a classic code page arguments and variables are the host's, too")
{
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", "WORD=表", nullptr};
    const check::Ending ending = check::run(startsInJapanese, "", japanese);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}
