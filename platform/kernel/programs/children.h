// Programs that were started from here and not waited for yet.
#pragma once
#include "platform/kernel/base/futex.h"
#include "platform/kernel/programs.h"
#include <sys/types.h>

extern Lock childrenLock;

// The family is a pipe that hangs up when the child and all its descendants have ended.
void addChild(pid_t id, int family);

// Waits for a child that is not on the list.
ProgramResult awaitEnd(pid_t id);
