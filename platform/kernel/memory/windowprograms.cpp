/*
 * Claims a number for this process in the area's table of window programs, and tells anyone the
 * process id and key behind a number. The claim is made once; a slot counts as free again when its
 * process is no longer alive. find() takes no lock itself, so its callers hold the area's lock for
 * as long as they use the result.
 */
#include "platform/kernel/windowprograms.h"
#include "platform/kernel/memory/uses.h"
#include <sys/random.h>

// Numbers take turns: others may still speak to the program that had one last.
static uint32_t claimNumber()
{
    if (!hasArea())
        return 0;
    const AreaLocked lock;
    WindowProgram own{ownProcessInArea(), 0};
    if (!own.process || getrandom(&own.key, sizeof own.key, 0) != sizeof own.key)
        return 0;
    for (uint32_t tries = 1; tries < WINDOW_PROGRAMS; ++tries) {
        // Runs through 1 to WINDOW_PROGRAMS - 1, as 0 means no program. With 8 slots, 3 leads to 4
        // and 7 leads back to 7 % 7 + 1 = 1.
        const uint32_t next = area().latestProgram % (WINDOW_PROGRAMS - 1) + 1;
        area().latestProgram = next;
        if (!isAlive(area().programs[next].process)) {
            area().programs[next] = own;
            return next;
        }
    }
    return 0;
}

uint32_t ownWindowProgram()
{
    // Threads that come together wait for one claim. A failed claim stays too: the process then
    // keeps 0.
    static const uint32_t own = claimNumber();
    return own;
}

static const WindowProgram* find(uint32_t program)
{
    return program > 0 && program < WINDOW_PROGRAMS && isAlive(area().programs[program].process)
               ? &area().programs[program]
               : nullptr;
}

uint32_t processOfWindowProgram(uint32_t program)
{
    const AreaLocked lock;
    const WindowProgram* const found = find(program);
    return found ? area().processes.find(found->process)->id : 0;
}
uint64_t keyOfWindowProgram(uint32_t program)
{
    const AreaLocked lock;
    const WindowProgram* const found = find(program);
    return found ? found->key : 0;
}
