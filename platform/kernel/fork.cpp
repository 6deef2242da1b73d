#include "platform/kernel/fork.h"
#include "platform/kernel/criticalsection.h"
#include "platform/kernel/drives.h"
#include "platform/kernel/eventsemaphores.h"
#include "platform/kernel/listings.h"
#include "platform/kernel/memoryblocks.h"
#include "platform/kernel/module.h"
#include "platform/kernel/mutexsemaphores.h"
#include "platform/kernel/terminal.h"
#include "platform/kernel/thread.h"
#include <pthread.h>

// All that guard tables, in the order in which they are taken inside each other. Holding them over
// the fork keeps the child's copies of the tables whole.
static Lock* const locks[] = {&modulesLock,     &listingsLock,     &leftDirectoriesLock,
                              &threadTableLock, &memoryBlocksLock, &eventsLock,
                              &mutexesLock};

static void beforeFork()
{
    DosEnterCritSec();
    for (Lock* lock : locks)
        lock->take();
}

static void afterFork()
{
    for (Lock* lock : locks)
        lock->giveBack();
    DosExitCritSec();
}

static void afterForkInChild()
{
    loseOtherThreads();
    loseOtherMutexOwners();
    renewProcessId();
    forgetKeyMode();
    forgetOwnProcess();
    afterFork();
}

void prepareForForks() { pthread_atfork(beforeFork, afterFork, afterForkInChild); }
