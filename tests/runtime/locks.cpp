#include "check.h"
#include "runtime/core/crtsem.hpp"

TEST("a lock is free at first, and a second request waits its time")
{
    CrtSem lock{};
    CHECK_EQUAL(requestSem(&lock, WAIT_FOREVER), 0);
    CHECK_EQUAL(requestSem(&lock, 20), ERROR_TIMEOUT);
    CHECK_EQUAL(releaseSem(&lock), 0);
    CHECK_EQUAL(requestSem(&lock, 0), 0);
}
