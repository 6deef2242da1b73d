/*
 * Checks what the run time keeps for each thread: that it starts fresh, stays apart from other
 * threads and is given back at the end. look() records a thread's state and then spoils it, so
 * that the next thread would notice anything left over.
 */
#include "platform/kernel/threads.h"
#include "check.h"
#include <errno.h>
#include <malloc.h>
#include <process.h>
#include <signal.h>
#include <stdlib.h>
#include <string.h>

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
    // signal() gives the earlier action and sets a new one in the same call. All of this has to be
    // read before the lines below change it.
    findings = {*_threadid, errno, *_threadstore(), signal(SIGUSR2, SIG_IGN) != SIG_DFL};
    errno = 5;
    *_threadstore() = parameter;
}

static Findings runThread()
{
    Findings findings;
    unsigned id = _beginthread(look, nullptr, 65536, &findings);
    // Until the thread has ended, it may still write to findings on this stack.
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

static int usedBlocks()
{
    // Static, because the callback cannot capture; it is set to 0 anew for each walk.
    static int count;
    count = 0;
    _heap_walk([](const void*, size_t, int kind, int, const char*, size_t) {
        count += kind == _UBLOCK_USED;
        return 0;
    });
    return count;
}

TEST("what the run time keeps for a thread goes with it, whatever way it ends")
{
    int before = usedBlocks();
    for (int round = 0; round < 3; ++round) {
        unsigned id;
        // This thread is made by the platform and not by _beginthread, so its end does not pass
        // through there.
        DosCreateThread(
            &id, [](void*) { strerror(EPLATFORM); }, nullptr, 0, 0);
        DosWaitThread(&id, WAIT_UNTIL_ENDED);
    }
    CHECK_EQUAL(usedBlocks(), before);
}
