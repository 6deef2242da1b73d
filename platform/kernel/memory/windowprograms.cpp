#include "platform/kernel/windowprograms.h"
#include "platform/kernel/memory/uses.h"
#include <algorithm>
#include <sys/random.h>

static uint32_t claimNumber()
{
    const AreaLocked lock;
    const uint32_t process = ownProcessInArea();
    WindowProgram* const end = area().programs + WINDOW_PROGRAMS;
    WindowProgram* const free = std::find_if(
        area().programs + 1, end, [](const WindowProgram& p) { return !isAlive(p.process); });
    WindowProgram own{process, 0};
    if (!process || free == end || getrandom(&own.key, sizeof own.key, 0) != sizeof own.key)
        return 0;
    *free = own;
    return static_cast<uint32_t>(free - area().programs);
}

uint32_t ownWindowProgram()
{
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
