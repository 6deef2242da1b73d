/*
 * Checks the lock in one thread, then with eight threads that count owners and turns in plain
 * shared variables; nothing but the lock keeps these counts exact, so a gap in it shows there.
 */
#include "check.h"
#include "platform/kernel/threads.h"
#include "runtime/core/crtsem.hpp"
#include <process.h>

TEST("a lock is free at first, and a second request waits its time")
{
    CrtSem lock{};
    CHECK_EQUAL(requestSem(&lock, WAIT_FOREVER), 0);
    CHECK_EQUAL(requestSem(&lock, 20), ERROR_TIMEOUT);
    CHECK_EQUAL(releaseSem(&lock), 0);
    CHECK_EQUAL(requestSem(&lock, 0), 0);
}

static CrtSem lock;
static int turns, owners;
static bool shared;

// Some give up now and then, which must not cost anybody a wake-up.
static void takeTurns(void* parameter)
{
    uint32_t patience = parameter ? 1 : WAIT_FOREVER;
    for (int turn = 0; turn < 20000;) {
        // A timeout retries without counting a turn, so each thread still completes 20000.
        if (requestSem(&lock, patience) != 0)
            continue;
        shared |= ++owners != 1;
        ++turns;
        ++turn;
        --owners;
        releaseSem(&lock);
    }
}

TEST("many threads take turns, one at a time")
{
    unsigned threads[8];
    // Threads 0 and 4 get a non-null parameter and so the short patience; the other six wait
    // forever.
    for (unsigned i = 0; i < 8; ++i)
        threads[i] = _beginthread(takeTurns, nullptr, 0, i % 4 ? nullptr : &lock);
    for (unsigned thread : threads)
        DosWaitThread(&thread, WAIT_UNTIL_ENDED);
    CHECK(!shared);
    CHECK_EQUAL(turns, 8 * 20000);
    CHECK_EQUAL(lock.state, 0);
}
