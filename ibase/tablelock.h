// The lock of one of the library's own tables, which all threads need: none is halted or ended
// while it holds one.
#pragma once
#include "ireslock.hpp"
#include "platform/kernel/semaphores.h"

class ITableLock : public IPrivateResource
{
public:
    ITableLock() : IPrivateResource(MUTEX_UNDISTURBED) {}
};
