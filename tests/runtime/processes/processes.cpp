/*
 * Starts programs in each of the ways the run time offers and checks their exit codes, output and
 * errors. Most tests work in a Scratch directory, where putProgram writes a shell script that
 * appends what it was given to the file output. checkOutput compares that file and removes it, so
 * that the next run starts afresh. The tests share the process's environment, and changes to it
 * stay for those that follow.
 */
#include "check.h"
#include "tests/runtime/scratch.h"
#include <errno.h>
#include <initializer_list>
#include <process.h>
#include <string.h>

extern "C" int chmod(const char* name, unsigned mode);

// A program that shows its arguments and ends as the first one says.
static void putProgram(const char* name)
{
    static constexpr char script[] = "#!/bin/sh\n"
                                     "echo \"$# $* $WORD\" >> output\n"
                                     "[ \"$1\" = fail ] && kill -9 $$\n"
                                     "exit ${1:-0}\n";
    putFile(name, script, strlen(script));
    chmod(name, 0755);
}

static void checkOutput(const char* expected)
{
    // One character is kept back for the terminator.
    char text[100];
    getFile("output", text, sizeof text - 1);
    CHECK_EQUAL(text, expected);
    remove("output");
}

TEST("programs get their arguments and environment, and answer")
{
    Scratch scratch;
    putProgram("tool");
    // The arguments reach the program as one line that is split at blanks, so "a b" arrives as two
    // and the script counts 3. WORD is not set, hence the blank at the end.
    CHECK_EQUAL(_spawnl(P_WAIT, "./tool", "tool", "3", "a b", nullptr), 3);
    checkOutput("3 3 a b \n");
    const char* arguments[] = {"tool", "4", nullptr};
    const char* variables[] = {"WORD=hello", nullptr};
    // There is only a file called tool: it is also found under tool.exe and under "tool." with its
    // bare dot.
    CHECK_EQUAL(_spawnve(P_WAIT, "tool.exe", arguments, variables), 4);
    checkOutput("1 4 hello\n");
    CHECK_EQUAL(_spawnle(P_WAIT, "tool.", "", "5", nullptr, variables), 5);
    checkOutput("1 5 hello\n");
    // A program that a signal ends has no exit code of its own; the caller gets 99.
    CHECK_EQUAL(_spawnl(P_WAIT, "tool", "tool", "fail", nullptr), 99);

    static char entry[] = "WORD=changed";
    _putenv(entry);
    // The environment holds this very buffer, so overwriting it changes the variable. Both texts
    // have twelve characters.
    strcpy(entry, "WORD=longer!");
    _mkdir("bin");
    rename("tool", "bin/tool");
    static char path[] = "PATH=/nowhere:bin:/bin:/usr/bin";
    _putenv(path);
    // The failing run wrote its line before it was killed, and nothing has removed that yet.
    remove("output");
    CHECK_EQUAL(_spawnv(P_WAIT, "tool", arguments), -1);
    CHECK_EQUAL(errno, ENOENT);
    CHECK_EQUAL(_spawnvp(P_WAIT, "tool", arguments), 4);
    checkOutput("1 4 longer!\n");
}

TEST("what cannot be started has its error")
{
    Scratch scratch;
    putFile("data.txt", "no program", 10);
    // The mode is checked before the file, or the error would be ENOEXEC as below.
    CHECK_EQUAL(_spawnl(3, "data.txt", "x", nullptr), -1);
    CHECK_EQUAL(errno, EINVAL);
    CHECK_EQUAL(_spawnl(P_WAIT, "data.txt", "x", nullptr), -1);
    CHECK_EQUAL(errno, ENOEXEC);
    CHECK_EQUAL(_execl("missing", "x", nullptr), -1);
    CHECK_EQUAL(errno, ENOENT);
    CHECK_EQUAL(_spawnl(P_WAIT, "  ", "x", nullptr), -1);
    CHECK_EQUAL(errno, ENOENT);
    char tooLong[301];
    memset(tooLong, 'x', 300);
    tooLong[300] = '\0';
    for (auto spawn : {_spawnl, _spawnlp}) {
        CHECK_EQUAL(spawn(P_WAIT, tooLong, "x", nullptr), -1);
        CHECK_EQUAL(errno, ENOENT);
    }
}

TEST("children that run on are waited for")
{
    Scratch scratch;
    putProgram("tool");
    int status;
    int child = _spawnl(P_NOWAIT, "tool", "tool", "7", nullptr);
    CHECK(child > 0);
    // A refused call must not use up the child, which the next call still waits for.
    CHECK_EQUAL(_cwait(&status, child, 2), -1);
    CHECK_EQUAL(errno, EINVAL);
    CHECK_EQUAL(_cwait(&status, child, WAIT_CHILD), child);
    // The exit code is in the second byte of the status, so 7 gives 1792. A signal, as below,
    // shows in the lowest byte.
    CHECK_EQUAL(status, 7 << 8);
    CHECK_EQUAL(_wait(&status), -1);
    CHECK_EQUAL(errno, ECHILD);
    child = _spawnl(P_NOWAIT, "tool", "tool", "fail", nullptr);
    CHECK_EQUAL(_wait(&status), -1);
    CHECK_EQUAL(errno, EINTR);
    CHECK(status && status < 0x100);
}

CHILD(becomesAnother)
{
    FILE* file = fopen("written", "w");
    // The text may still be in the stream's buffer, so _execl has to write it out before this
    // program ends.
    fputs("data", file);
    _execl("tool", "tool", "8", nullptr);
    return 1;
}

TEST("a program makes room for another")
{
    Scratch scratch;
    putProgram("tool");
    // The code is neither the tool's 8 nor the 1 that would show that _execl came back.
    CHECK_EQUAL(check::run(becomesAnother).exitCode, 0);
    char text[10];
    getFile("written", text, sizeof text - 1);
    CHECK_EQUAL(text, "data");
}

TEST("commands run in the shell that COMSPEC names, or in the host's")
{
    Scratch scratch;
    CHECK_EQUAL(system(nullptr), 1);
    CHECK_EQUAL(system("exit 3"), 3);
    CHECK_EQUAL(system("kill -9 $$"), 99);
    // The outer shell lives on and exits with 128 + 11 = 139, which has to come out as 99 too.
    CHECK_EQUAL(system("sh -c 'kill -SEGV $$'; exit $?"), 99);
    // A directory cannot be run as a shell. The second string has no equals sign and removes the
    // variable.
    static char none[] = "COMSPEC=.", removed[] = "COMSPEC";
    _putenv(none);
    CHECK_EQUAL(system(nullptr), 0);
    CHECK_EQUAL(errno, ENOSHELL);
    CHECK_EQUAL(system("exit 3"), -1);
    _putenv(removed);
    CHECK_EQUAL(system("echo two  words > output"), 0);
    checkOutput("two words\n");
}
