/*
 * Runs the linked tests one after another in this process and prints a line for each. Test and
 * Child objects link themselves into two lists during static initialisation, so both lists are
 * complete when main walks them. A failed check raises a shared counter, and a test is good when
 * its body left that counter unchanged. To let code crash or exit without ending the tests, run
 * starts this same program again with --child and a name, then collects what it wrote and how it
 * ended.
 */
#include "check.h"
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <fcntl.h>
#include <poll.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

namespace check {

// Constant initialisation makes the lists null before a constructor in another source file can
// link an entry; a start value set later would drop those entries.
static constinit Test* tests = nullptr;
static constinit Child* children = nullptr;
static constinit std::atomic<int> failures{0};
static constinit char currentCase[120] = "";

// Appended, so that tests run in the order of the source.
template <class Entry>
static void append(Entry*& first, Entry* added)
{
    // Points at the link to fill, not at an entry, so an empty list needs no case of its own. The
    // added entry must have a null next.
    Entry** place = &first;
    while (*place)
        place = &(*place)->next;
    *place = added;
}

Test::Test(const char* name, void (*body)()) : name(name), body(body), next(nullptr)
{
    append(tests, this);
}

Child::Child(const char* name, ChildBody body) : name(name), body(body), next(nullptr)
{
    append(children, this);
}

Case::Case(const char* label)
{
    // Saved before the new label overwrites it; this is what lets cases nest.
    std::memcpy(previous, currentCase, sizeof previous);
    std::snprintf(currentCase, sizeof currentCase, "%s", label);
}

Case::Case(long number) : Case(std::to_string(number).c_str()) {}

Case::~Case() { std::memcpy(currentCase, previous, sizeof previous); }

void Shown::put(const char* value)
{
    if (value)
        std::snprintf(buffer, sizeof buffer, "\"%s\"", value);
    else
        std::snprintf(buffer, sizeof buffer, "null");
}
void Shown::put(long long value) { std::snprintf(buffer, sizeof buffer, "%lld", value); }
void Shown::put(unsigned long long value) { std::snprintf(buffer, sizeof buffer, "%llu", value); }
void Shown::put(double value) { std::snprintf(buffer, sizeof buffer, "%.17g", value); }
void Shown::put(const void* value) { std::snprintf(buffer, sizeof buffer, "%p", value); }

bool sameText(const char* one, const char* other)
{
    // Two nulls are the same, but null and "" are not; strcmp must not see a null.
    return one && other ? std::strcmp(one, other) == 0 : one == other;
}

void fail(const char* file, int line, const char* what, const char* actual, const char* expected)
{
    ++failures;
    std::fprintf(stderr, "%s:%d: ", file, line);
    if (*currentCase)
        std::fprintf(stderr, "[%s] ", currentCase);
    std::fprintf(stderr, "%s\n", what);
    if (actual)
        std::fprintf(stderr, "    is        %s\n    should be %s\n", actual, expected);
}

// Takes the texts away from the other, so that each is freed once.
Ending::Ending(Ending&& other)
    : exitCode(other.exitCode), signal(other.signal), output(std::exchange(other.output, nullptr)),
      errors(std::exchange(other.errors, nullptr))
{}

Ending::~Ending()
{
    std::free(output);
    std::free(errors);
}

bool Ending::wrote(const char* text) const
{
    return std::strstr(output, text) || std::strstr(errors, text);
}

static const char* nameOf(ChildBody body)
{
    for (Child* child = children; child; child = child->next)
        if (child->body == body)
            return child->name;
    std::abort();
}

[[noreturn]] static void becomeChild(const char* name, const char* const* variables)
{
    // putenv keeps the pointer instead of a copy, which is enough here because execl follows at
    // once.
    for (; variables && *variables; ++variables)
        putenv(const_cast<char*>(*variables));
    execl("/proc/self/exe", "test", "--child", name, static_cast<char*>(nullptr));
    // Reached only when execl failed. _exit leaves alone the output buffers inherited from the
    // parent, which would otherwise be printed twice.
    _exit(127);
}

Ending run(ChildBody body, const char* input, const char* const* variables)
{
    int in[2], out[2], err[2];
    // The flag closes these ends at exec, while the copies dup2 makes on 0, 1 and 2 stay open. A
    // child that kept in[1] would never see the end of its input.
    if (pipe2(in, O_CLOEXEC) || pipe2(out, O_CLOEXEC) || pipe2(err, O_CLOEXEC))
        std::abort();
    const char* name = nameOf(body);
    pid_t process = fork();
    if (process == 0) {
        dup2(in[0], 0);
        dup2(out[1], 1);
        dup2(err[1], 2);
        becomeChild(name, variables);
    }
    // While the parent held the writing ends, read would never report the end and the loop below
    // would not finish.
    close(in[0]);
    close(out[1]);
    close(err[1]);
    // Short inputs only: they fit into the pipe.
    if (write(in[1], input, std::strlen(input)) < 0)
        std::perror("input of a child process");
    close(in[1]);

    std::string written[2];
    pollfd ends[2] = {{out[0], POLLIN, 0}, {err[0], POLLIN, 0}};
    // Both pipes are watched together, since a child blocked on a full one would never close the
    // other. poll skips an entry whose fd is negative.
    while ((ends[0].fd >= 0 || ends[1].fd >= 0) && poll(ends, 2, -1) >= 0) {
        for (int i = 0; i < 2; ++i) {
            if (ends[i].fd < 0 || !ends[i].revents)
                continue;
            char part[4096];
            ssize_t got = read(ends[i].fd, part, sizeof part);
            if (got > 0)
                written[i].append(part, got);
            else
                ends[i].fd = -1;
        }
    }
    close(out[0]);
    close(err[0]);

    int status = 0;
    // Waits only after both pipes are drained, or a child with much output could never exit.
    waitpid(process, &status, 0);
    Ending ending;
    ending.exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    ending.signal = WIFSIGNALED(status) ? WTERMSIG(status) : 0;
    ending.output = strdup(written[0].c_str());
    ending.errors = strdup(written[1].c_str());
    return ending;
}

static void runTest(const Test& test)
{
    try {
        test.body();
    } catch (const std::exception& error) {
        fail(test.name, 0, error.what());
    } catch (...) {
        fail(test.name, 0, "an exception left the test");
    }
}

static int runTests(const char* wanted)
{
    int passed = 0, failed = 0;
    for (Test* test = tests; test; test = test->next) {
        if (wanted && !std::strstr(test->name, wanted))
            continue;
        int before = failures;
        runTest(*test);
        bool good = failures == before;
        std::printf("%s  %s\n", good ? "ok    " : "FAILED", test->name);
        // Flushed for each test, so the lines are out even if a later test crashes.
        std::fflush(stdout);
        ++(good ? passed : failed);
    }
    std::printf("%d passed, %d failed\n", passed, failed);
    // A word that matches no test counts as failure too.
    return failed || !passed;
}
}

// test                 runs every test
// test WORD            runs the tests whose names hold the word
// test --child NAME    is that child, whose failed checks are an exit code of their own
int main(int count, char** arguments)
{
    if (count < 3 || std::strcmp(arguments[1], "--child") != 0)
        return check::runTests(count > 1 ? arguments[1] : nullptr);
    for (check::Child* child = check::children; child; child = child->next)
        if (std::strcmp(child->name, arguments[2]) == 0) {
            const int exitCode = child->body();
            // Read after the body has run: a body that returns 0 after one failed check still ends
            // with 126.
            return check::failures ? 126 : exitCode;
        }
    return 127;
}
