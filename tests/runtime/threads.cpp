/*
 * Runs the same function in two threads in turn and checks that each begins with a fresh errno,
 * thread word and signal action, although the one before it changed all three.
 */
#include "platform/kernel/threads.h"
#include "check.h"
#include <errno.h>
#include <process.h>
#include <signal.h>
#include <stdlib.h>

struct Findings
{
    unsigned id;
    int error;
    void* store;
    bool hadAction;
};

static void look(void* parameter)
{
    auto& findings = *static_cast<Findings*>(parameter);
    // signal returns the action it replaces, so one call both reads and changes it.
    findings = {*_threadid, errno, *_threadstore(), signal(SIGUSR2, SIG_IGN) != SIG_DFL};
    errno = 5;
    *_threadstore() = parameter;
}

static Findings runThread()
{
    Findings findings;
    unsigned id = _beginthread(look, nullptr, 65536, &findings);
    // findings lies on this stack, so the thread must end before the function returns.
    DosWaitThread(&id, WAIT_UNTIL_ENDED);
    CHECK_EQUAL(findings.id, id);
    return findings;
}

TEST("each thread has its own errno, word and signals, and leaves none of them to the next")
{
    errno = 3;
    for (int round = 0; round < 2; ++round) {
        Findings findings = runThread();
        CHECK_EQUAL(findings.error, 0);
        CHECK(!findings.store);
        CHECK(!findings.hadAction);
    }
    CHECK_EQUAL(errno, 3);
}
