/*
 * Runs small child programs with chosen environment variables and checks the trace they leave on
 * output, on errors or in a file. Most tests go through traced(), which runs the child with nested
 * scopes, a text of two lines and a second thread. A second child has four threads write at once,
 * to test the numbering. The expected line counts and numbers depend on exactly what these
 * children trace.
 */
#include "check.h"
#include "istring.hpp"
#include "itrace.hpp"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <set>
#include <thread>
#include <unistd.h>

static void inner() { ITrace scope("inner()"); }

CHILD(traces)
{
    ITrace scope("outer()", 17);
    // The line break makes two trace lines, each with its own ">" and the indentation of the
    // scope.
    ITrace::write("one\ntwo");
    inner();
    // Joining at once puts the thread's two lines before "-outer()", so the order of the output is
    // fixed.
    std::thread([] { ITrace other("thread()"); }).join();
    return 0;
}

static check::Ending traced(const char* first, const char* second = nullptr)
{
    // A null ends the list, so leaving out the second setting just makes it shorter.
    const char* const variables[] = {first, second, nullptr};
    return check::run(traces, "", variables);
}

TEST("trace lines are indented by scope, each thread by itself")
{
    // The thread's lines start at the left margin though outer() is still open in the first
    // thread. The setting also shows that blanks and small letters in the destination do no harm.
    CHECK_EQUAL(traced("ORVIK_TRACE=NOPREFIX", "ORVIK_TRACETO= out ").output,
                "+outer()(17)\n  >one\n  >two\n  +inner()\n  -inner()\n+thread()\n-thread()\n"
                "-outer()\n");
}

TEST("the environment switches the trace on and chooses where it goes")
{
    // Each row gives up to two settings and tells on which stream the trace must appear. A blank
    // may replace the underscore in the name, while an unknown destination such as "ER" leaves
    // both streams without a trace.
    struct
    {
        const char *first, *second;
        bool toOutput, toErrors;
    } const cases[] = {
        {"NOTHING=1", nullptr, false, false},           {"ORVIK TRACETO=OUT", nullptr, true, false},
        {"ORVIK_TRACETO=stdout", nullptr, true, false}, {"ORVIK_TRACETO=ERR", nullptr, false, true},
        {"ORVIK_TRACETO=ER", nullptr, false, false},    {"ORVIK_TRACE=ONE", nullptr, false, false},
    };
    for (const auto& each : cases) {
        check::Case row(each.first);
        check::Ending ending = traced(each.first, each.second);
        CHECK_EQUAL(std::strstr(ending.output, "inner()") != nullptr, each.toOutput);
        CHECK_EQUAL(std::strstr(ending.errors, "inner()") != nullptr, each.toErrors);
    }
}

TEST("a prefix counts the lines and names process and thread")
{
    check::Ending ending = traced("ORVIK_TRACETO=OUT");
    unsigned sequence, process, thread;
    char rest[100];
    // The result 4 means that all fields were found: sequence, process, two digits of thread, and
    // the text. The limit of 99 leaves room for the final null in rest.
    CHECK_EQUAL(std::sscanf(ending.output, "%8u %u:%2u %99s", &sequence, &process, &thread, rest),
                4);
    CHECK_EQUAL(sequence, 0);
    CHECK_EQUAL(thread, 1);
    CHECK_EQUAL(rest, "+outer()(17)");
    // Counting starts at 0, so the third line, ">two", has number 2.
    CHECK(ending.wrote("\n00000002 "));

    unsigned long stack = 0;
    check::Ending withStack = traced("ORVIK_TRACETO=OUT", "ORVIK_CHECKSTACK=on");
    // Fields with a star are read but not counted, so the stack value is the only one in the
    // result.
    CHECK_EQUAL(std::sscanf(withStack.output, "%*8u %*u:%*2u  %lu +outer()", &stack), 1);
    CHECK(stack > 10000);
}

CHILD(tracesFromThreads)
{
    std::thread threads[4];
    for (std::thread& thread : threads)
        thread = std::thread([] {
            for (int line = 0; line < 200; ++line)
                ITrace::write("x");
        });
    for (std::thread& thread : threads)
        thread.join();
    return 0;
}
TEST("threads that trace at the same time never give two lines one number")
{
    const char* const variables[] = {"ORVIK_TRACETO=OUT", nullptr};
    const check::Ending ending = check::run(tracesFromThreads, "", variables);
    std::set<IString> numbers;
    // The number is the first eight characters of a line. The step to the next line relies on
    // every line ending with a line break.
    for (const char* line = ending.output; *line; line = std::strchr(line, '\n') + 1)
        numbers.insert(IString(line, 8));
    // Four threads write 200 lines each; a number used twice would be in the set once and make it
    // smaller than 800.
    CHECK_EQUAL(numbers.size(), 800);
}

TEST("a trace file is named as given and grows")
{
    // mkdtemp writes the final name over the X's, so this has to be an array that can be changed.
    char directory[] = "/tmp/orvikTraceXXXXXX";
    CHECK(mkdtemp(directory));
    const IString name = IString(directory) + "/Trace.log",
                  variable = "ORVIK_TRACEFILE= " + name + " ";
    for (int round = 0; round < 2; ++round)
        traced("ORVIK_TRACETO=FILE", variable);

    std::FILE* file = std::fopen(name, "r");
    CHECK(file);
    int lines = 0;
    for (int character; file && (character = std::getc(file)) != EOF;)
        lines += character == '\n';
    // One run of the child traces 8 lines, so 16 shows that the second run added to the file
    // instead of replacing it.
    CHECK_EQUAL(lines, 16);
    if (file)
        std::fclose(file);
    // The file goes first, since rmdir removes only an empty directory.
    unlink(name);
    rmdir(directory);
}
