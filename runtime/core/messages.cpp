#include "runtime/core/messages.hpp"
#include "platform/kernel/files.h"
#include "platform/kernel/threads.h"
#include "runtime/core/crtglobaldata.hpp"

void printMessage(int, const char* const*, size_t)
{
    size_t written;
    DosWrite(2, "run-time error\r\n", 16, &written);
}

void internalError(const char* function, int)
{
    const char* inserts[] = {function, "0"};
    printMessage(99, inserts, 2);
    setFlag(CRT_ABORTING);
    leaveProcess(99);
}
