#include "platform/kernel/threads.h"
#include "platform/kernel/threads/terminal.h"
#include <unistd.h>

void leaveProcess(uint32_t result)
{
    leaveKeyMode();
    _exit(result & 0xFF);
}
