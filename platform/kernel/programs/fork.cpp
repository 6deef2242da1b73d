#include "platform/kernel/base/fork.h"
#include "platform/kernel/base/localtime.h"
#include "platform/kernel/files/drives.h"
#include "platform/kernel/files/listings.h"
#include "platform/kernel/memory/area.h"
#include "platform/kernel/memory/memoryblocks.h"
#include "platform/kernel/programs/children.h"
#include "platform/kernel/programs/module.h"
#include "platform/kernel/semaphores/eventsemaphores.h"
#include "platform/kernel/semaphores/mutexsemaphores.h"
#include "platform/kernel/threads/terminal.h"
#include "platform/kernel/threads/thread.h"
#include <pthread.h>

// All that guard tables, in the order in which they are taken inside each other. Holding them over
// the fork keeps the child's copies of the tables whole.
static Lock* const locks[] = {
    &ownAreaLock,     &modulesLock,      &childrenLock, &listingsLock, &leftDirectoriesLock,
    &threadTableLock, &memoryBlocksLock, &eventsLock,   &mutexesLock,  &hostZoneLock};

// Changed in the critical section only, which a fork holds.
static BeforeFork hookBefore = [] {};
static AfterFork hookAfter = [](bool) {};

void setForkHooks(BeforeFork before, AfterFork after)
{
    DosEnterCritSec();
    hookBefore = before;
    hookAfter = after;
    DosExitCritSec();
}

static void beforeFork()
{
    DosEnterCritSec();
    hookBefore();
    for (Lock* lock : locks)
        lock->take();
}

static void afterFork(bool isNewProcess)
{
    for (Lock* lock : locks)
        lock->giveBack();
    hookAfter(isNewProcess);
    DosExitCritSec();
}

static void afterForkInParent() { afterFork(false); }

static void afterForkInChild()
{
    loseOtherThreads();
    loseWaitingSignals();
    loseOtherMutexOwners();
    loseChildren();
    renewProcessId();
    forgetKeyMode();
    forgetOwnProcess();
    afterFork(true);
}

void prepareForForks() { pthread_atfork(beforeFork, afterForkInParent, afterForkInChild); }
