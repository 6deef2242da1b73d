/*
 * Checks that modules are loaded and freed by handle, that a missing name and a wrong handle give
 * different errors, and that _getpid() agrees with the platform's process information.
 */
#include "check.h"
#include "platform/kernel/threads.h"
#include <errno.h>
#include <process.h>

TEST("modules are loaded and freed, and a missing one is told apart")
{
    unsigned long module = 0;
    CHECK_EQUAL(_loadmod("TestModule", &module), 0);
    CHECK(module != 0);
    CHECK_EQUAL(_freemod(module), 0);

    errno = 0;
    CHECK_EQUAL(_loadmod("there is no such module", &module), -1);
    CHECK_EQUAL(errno, ENOMODULE);
    CHECK_EQUAL(_freemod(4711), -1);
    CHECK_EQUAL(errno, EPLATFORM);
    CHECK(_doserrno != 0);
}

TEST("the process id is the platform's")
{
    ProcessInfo* process;
    DosGetInfoBlocks(nullptr, &process);
    CHECK_EQUAL(_getpid(), process->id);
}
