/*
 * Forks processes while other threads are inside the run time, and checks that the new process can
 * still use it. Only the forking thread lives on in the new process, so a lock that another thread
 * held at that moment would stay held. Each test runs in a CHILD of its own, whose threads never
 * end and go with it.
 */
#include "check.h"
#include "platform/kernel/threads.h"
#include <locale.h>
#include <malloc.h>
#include <process.h>
#include <stdio.h>
#include <stdlib.h>
#include <time.h>

#ifndef __SANITIZE_THREAD__ // which has no threads in forked processes
extern "C" int fork();
extern "C" int pipe(int* ends);
extern "C" int waitpid(int process, int* status, int options);
extern "C" unsigned alarm(unsigned seconds);

static FILE* output;
static void (*const uses[])() = {
    [] {
        void* volatile block = malloc(20'000); // or the compiler would leave it out
        free(block);
    },
    [] { fputs("text\n", output); },
    [] { getenv("HOME"); },
    [] { setlocale(LC_ALL, ""); },
    [] {
        const time_t now = time(nullptr);
        localtime(&now);
    },
    [] {
        // The callback writes to the stream in the middle of the walk, so heap and stream are in
        // use together.
        _heap_walk([](const void*, size_t, int, int, const char*, size_t) {
            fputs("block\n", output);
            return 1;
        });
    },
};

static void useMeanwhile(void* use)
{
    for (;;)
        (*static_cast<void (*const*)()>(use))();
}
CHILD(forksWhileThreadsWork)
{
    output = fopen("/dev/null", "w");
    // A reference, so that the thread gets the address of the table's entry and not of a loop
    // variable that is gone by then.
    for (auto& use : uses)
        _beginthread(useMeanwhile, nullptr, 0, const_cast<void (**)()>(&use));
    int status = 0;
    for (int i = 0; i < 100 && !status; ++i) {
        const int process = fork();
        if (!process) {
            // If a use waits for ever, the alarm's signal ends the process, and waitpid gives a
            // status other than 0.
            alarm(10);
            for (auto use : uses)
                use();
            _exit(_heapchk() != _UHEAP_SOUND);
        }
        waitpid(process, &status, 0);
    }
    _exit(status != 0);
}
TEST("a process that was forked while other threads use the run time never waits for them")
{
    CHECK_EQUAL(check::run(forksWhileThreadsWork).exitCode, 0);
}

CHILD(forksWhileThreadReads)
{
    int ends[2];
    pipe(ends);
    // Static, so that the thread's function can reach it without a capture.
    static FILE* input = _fdopen(ends[0], "r");
    _beginthread([](void*) { fgetc(input); }, nullptr, 0, nullptr);
    DosSleep(50); // now it waits in there for ever
    const int process = fork();
    if (!process) {
        alarm(10);
        fclose(input);
        _exit(0);
    }
    int status = 0;
    waitpid(process, &status, 0);
    _exit(status != 0);
}
TEST("a forked process closes a stream that another thread was waiting for")
{
    CHECK_EQUAL(check::run(forksWhileThreadReads).exitCode, 0);
}
#endif
