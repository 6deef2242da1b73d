#include "runtime/processes/forks.hpp"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/memory/threadheap.hpp"
#include "runtime/stdio/stream.hpp"

// All that guard tables, in the order in which they are taken inside each other. Those of the
// streams come before them, and those of the heaps behind.
static CrtSem* const locks[] = {&crtGlobal.locks.fileNames,    &crtGlobal.locks.uniqueNames,
                                &crtGlobal.locks.catalogs,     &crtGlobal.locks.locale,
                                &crtGlobal.locks.ownLocales,   &crtGlobal.locks.timeZone,
                                &crtGlobal.locks.environment,  &crtGlobal.locks.exceptionHandlers,
                                &crtGlobal.locks.codeSets,     &crtGlobal.locks.handles,
                                &crtGlobal.locks.regexClasses, &crtGlobal.locks.exitFunctions};

static void beforeFork()
{
    acquireSem(crtGlobal.locks.heapChecks);
    holdStreams();
    for (CrtSem* lock : locks)
        acquireSem(*lock);
    ThreadHeap::lockAll();
}

static void afterFork(bool isNewProcess)
{
    ThreadHeap::unlockAll();
    for (CrtSem* lock : locks)
        releaseSem(lock);
    letGoOfStreams(isNewProcess);
    releaseSem(&crtGlobal.locks.heapChecks);
    if (isNewProcess)
        releaseSem(&crtGlobal.locks.console); // a thread may have waited for a key
}

void startForks() { setForkHooks(beforeFork, afterFork); }
