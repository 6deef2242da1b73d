/*
 * Runs small child programs that end in many ways, and compares their exit codes, signals and
 * output with what is expected. The bodies tell their progress through say(), which writes to the
 * host at once, or through printf, whose text waits in a buffer; so the output shows both which
 * functions ran and whether buffers were written out. The later tests cover the limit on exit
 * functions, uncaught exceptions and crash reports.
 */
#include "check.h"
#include "platform/kernel/threads.h"
#include <exception>
#include <initializer_list>
#include <process.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <terminate.h>

static void say(const char* text);

extern "C" long write(int, const void*, unsigned long); // the host's
static void say(const char* text) { (void)!write(1, text, __builtin_strlen(text)); }

struct Problem : std::exception
{
    const char* what() const noexcept override { return "the well is dry"; }
};

struct Goodbye
{
    ~Goodbye() { say("static "); }
};

static void registerWords()
{
    // Constructed before the two functions are registered, so it ends after them: "second first
    // static ".
    static Goodbye goodbye;
    atexit([] { say("first "); });
    atexit([] { say("second "); });
}

CHILD(returnsFromMain)
{
    registerWords();
    return 5;
}
CHILD(callsExit)
{
    registerWords();
    exit(5);
}
CHILD(leavesWithoutCleaning)
{
    registerWords();
    _exit(5);
}
CHILD(aborts)
{
    registerWords();
    abort();
}
CHILD(exitsTwice)
{
    atexit([] { say("not reached"); });
    // Registered last, so it runs first. Its exit takes over with code 7 and the function
    // registered before it is dropped.
    atexit([] { exit(7); });
    exit(5);
}
CHILD(exitsFromDestructor)
{
    struct LastWord
    {
        ~LastWord() { exit(7); }
    };
    static LastWord word;
    // Stays in the buffer, so it appears only if the exit from the destructor still writes the
    // buffers out.
    printf("still written");
    exit(5);
}
CHILD(exitsOnTwoThreads)
{
    atexit([] {
        // This exit comes second and must neither cut the function short nor change the code 5;
        // the pause gives it time to arrive.
        _beginthread([](void*) { exit(9); }, nullptr, 0, nullptr);
        DosSleep(50);
        say("finished");
    });
    exit(5);
}

// An exit function that waits for other threads, until one of them has ended the program.
[[noreturn]] static void waitForOthers()
{
    for (;;)
        DosSleep(1000);
}
static void exitsAndWaits(void (*function)(void*))
{
    // Static, so that the lambda given to atexit can use it without a capture.
    static void (*other)(void*);
    other = function;
    printf("written");
    atexit([] {
        _beginthread(other, nullptr, 0, nullptr);
        // Does not return, so the program can end only through the other thread, whose code 9 then
        // replaces the 5.
        waitForOthers();
    });
    exit(5);
}
CHILD(isWaitedForAndExits)
{
    exitsAndWaits([](void*) { exit(9); });
    return 0;
}
CHILD(terminatesFromOutside)
{
    exitsAndWaits([](void*) { _terminate(9); });
    return 0;
}
CHILD(returnsWhileAnotherExits)
{
    static bool runs = false;
    atexit([] {
        // Tells main that the exit on the other thread has begun. Had main returned earlier, its
        // own code 9 could have won.
        __atomic_store_n(&runs, true, __ATOMIC_RELEASE);
        DosSleep(50);
        say("finished");
    });
    _beginthread([](void*) { exit(5); }, nullptr, 0, nullptr);
    while (!__atomic_load_n(&runs, __ATOMIC_ACQUIRE))
        DosSleep(1);
    return 9;
}
extern "C" int hostRaise(int number) __asm__("raise");
enum { HOST_HANG_UP = 1, HOST_INTERRUPT = 2, HOST_TERMINATE = 15 };
static void disturb()
{
    // Outside of an exit each of these would end the child, by the handler's code 9 or by the
    // host's default, before everything is saved.
    for (const int number : {HOST_INTERRUPT, HOST_INTERRUPT, HOST_HANG_UP, HOST_TERMINATE})
        hostRaise(number);
}
CHILD(savesWhileDisturbed)
{
    struct Saver
    {
        // Runs after the exit function, because saver was made before that was registered. The
        // signals therefore come in both stages of the ending.
        ~Saver()
        {
            disturb();
            printf("the rest, ");
        }
    };
    static Saver saver;
    atexit([] {
        disturb();
        printf("saved, ");
    });
    signal(SIGINT, [](int) { exit(9); });
    exit(5);
}
CHILD(handlesSignalWhileExiting)
{
    atexit([] {
        // Installed while the handler below is still inside exit(5). The second interrupt then
        // calls exit(9), which has to end the program although the exit function goes on waiting.
        signal(SIGINT, [](int) { exit(9); });
        hostRaise(HOST_INTERRUPT);
        waitForOthers();
    });
    printf("written");
    signal(SIGINT, [](int) { exit(5); });
    raise(SIGINT);
    return 0;
}

TEST(
    "a program ends with its code, and runs its exit functions last-first unless it leaves at once")
{
    static const struct
    {
        const char* label;
        check::ChildBody body;
        int exitCode;
        const char* output;
    } cases[] = {
        {"return from main", returnsFromMain, 5, "second first static "},
        {"exit", callsExit, 5, "second first static "},
        {"_exit", leavesWithoutCleaning, 5, ""},
        {"abort", aborts, 3, ""},
        {"exit within exit", exitsTwice, 7, ""},
        {"exit within a static object's end", exitsFromDestructor, 7, "still written"},
        {"exit on two threads", exitsOnTwoThreads, 5, "finished"},
        {"return from main while another thread exits", returnsWhileAnotherExits, 5, "finished"},
        {"signals while the program saves", savesWhileDisturbed, 5, "saved, the rest, "},
        {"exit on a thread that an exit function waits for", isWaitedForAndExits, 9, "written"},
        {"_terminate while an exit function waits", terminatesFromOutside, 9, "written"},
        {"exit from a signal's handler, twice", handlesSignalWhileExiting, 9, "written"},
    };
    for (auto& row : cases) {
        check::Case label(row.label);
        check::Ending ending = check::run(row.body);
        CHECK_EQUAL(ending.exitCode, row.exitCode);
        CHECK_EQUAL(ending.output, row.output);
    }
}

CHILD(refusesLateAndTooManyFunctions)
{
    static int refused = 0;
    atexit([] {
        // Asked for while the program ends, so it must be refused; "late " would appear if it were
        // taken and run.
        refused += atexit([] { say("late "); });
        say(refused == 1 ? "late ones refused" : "late ones taken");
    });
    // 31 more, which together with the one above fill all 32 places.
    for (int i = 1; i < 32; ++i)
        if (atexit([] {}) != 0)
            say("refused too early ");
    // The 33rd is refused by both functions: atexit answers 1 and _onexit null.
    if (atexit([] {}) != 1 || _onexit([] { return 0; }))
        say("took too many ");
    return 0;
}
TEST("32 exit functions fit, and none can be added once the program ends")
{
    // Any complaint from the filling loop would stand in front of these words and break the
    // comparison.
    CHECK_EQUAL(check::run(refusesLateAndTooManyFunctions).output, "late ones refused");
}

CHILD(throwsUncaught) { throw Problem(); }
CHILD(throwsWithHandler)
{
    // The handler returns instead of ending the program; the code still has to be 3.
    set_terminate([] { say("process "); });
    throw Problem();
}
CHILD(throwsWithThreadHandler)
{
    set_terminate([] { say("process "); });
    _set_mt_terminate([] { say("thread "); });
    throw Problem();
}

TEST("an exception that nobody catches ends the program with code 3")
{
    check::Ending told = check::run(throwsUncaught);
    CHECK_EQUAL(told.exitCode, 3);
    CHECK(told.wrote("Problem: the well is dry"));

    check::Ending handled = check::run(throwsWithHandler);
    CHECK_EQUAL(handled.exitCode, 3);
    CHECK_EQUAL(handled.output, "process ");
    // A handler takes the place of the report, so nothing is written to the error output.
    CHECK_EQUAL(handled.errors, "");

    CHECK_EQUAL(check::run(throwsWithThreadHandler).output, "thread ");
}

static volatile uintptr_t unused = 64; // an address where no memory is

CHILD(readsFromNowhere)
{
    // Its word would show if the crash ran destructors; the test expects no output at all.
    static Goodbye goodbye;
    return *reinterpret_cast<volatile int*>(unused);
}

CHILD(crashesOnThread)
{
    unsigned thread = _beginthread([](void*) { readsFromNowhere(); }, nullptr, 0, nullptr);
    // Without the wait main could return 0 before the thread has crashed.
    DosWaitThread(&thread, WAIT_UNTIL_ENDED);
    return 0;
}
CHILD(crashesInHandler)
{
    // The handler faults in its turn, so the second fault comes while the first is still being
    // handled.
    signal(SIGSEGV, [](int) { readsFromNowhere(); });
    return readsFromNowhere();
}
CHILD(crashesWhileCalculating)
{
    // Loads 1.0 into ST0, which the report must show as it was at the fault: in the extended
    // format 1.0 has the exponent 3FFF and only the top bit of the mantissa set.
    __asm__ volatile("fld1");
    return readsFromNowhere();
}
static volatile bool isEndless = true;
static int goDeeper(int depth)
{
    // Uses up at least 1000 bytes for each call. Reading room[0] after the inner call keeps the
    // compiler from turning the recursion into a loop.
    volatile char room[1000];
    room[0] = depth;
    return isEndless ? goDeeper(depth + 1) + room[0] : 0;
}
CHILD(fillsTheStack) { return goDeeper(0); }

constexpr int HOST_ACCESS_FAULT = 11; // the host's number of the signal

TEST("a crash is reported and ends the program by the fault itself")
{
    static const struct
    {
        check::ChildBody body;
        const char* text;
        const char* thread;
    } cases[] = {
        {readsFromNowhere, "The program used memory that it may not use", "in thread 0001"},
        {crashesOnThread, "The program used memory that it may not use", "in thread 0002"},
#ifndef __SANITIZE_THREAD__ // which lets no second fault through
        {crashesInHandler, "while another exception was being handled", "in thread 0001"},
#endif
        {fillsTheStack, "The stack is full", "in thread 0001"},
        {crashesWhileCalculating, "ST0=+ Exponent=3FFF Mantissa=80000000 00000000",
         "in thread 0001"},
    };
    for (auto& row : cases) {
        check::Case label(row.text);
        check::Ending ending = check::run(row.body);
        // The child has to die of the signal itself, after the report, and not leave with an exit
        // code.
        CHECK_EQUAL(ending.signal, HOST_ACCESS_FAULT);
        CHECK_EQUAL(ending.output, "");
        CHECK(ending.wrote(row.text));
        CHECK(ending.wrote(row.thread));
        CHECK(ending.wrote("RAX="));
        CHECK(ending.wrote("The program ends here."));
    }
}
