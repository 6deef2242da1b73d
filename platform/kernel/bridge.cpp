// Bare forms of calls that the run time needs to come up, until their own files are there.
#include "platform/kernel/exceptions.h"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/threads.h"
#include <cstdlib>
#include <unistd.h>

#define UNTIL_BUILT [[gnu::weak]]

UNTIL_BUILT void attachLibrary(const void*, LibraryEntry entry)
{
    if (!entry(1, LIBRARY_ATTACH))
        _exit(1);
}
UNTIL_BUILT void detachLibrary(const void*, LibraryEntry entry) { entry(1, LIBRARY_DETACH); }

static thread_local constinit ThreadInfo2 second = {1, 0};
static thread_local constinit ThreadInfo thread = {};
static constinit ProcessInfo process = {};

UNTIL_BUILT ReturnCode DosGetInfoBlocks(ThreadInfo** threadOut, ProcessInfo** processOut)
{
    process.id = getpid();
    process.environment = "";
    thread.second = &second;
    *threadOut = &thread;
    *processOut = &process;
    return NO_ERROR;
}
UNTIL_BUILT uint32_t currentThreadId() { return second.id; }
UNTIL_BUILT void addThreadExitHook(ThreadExitHook) {}
UNTIL_BUILT void DosExit(ExitScope, uint32_t result) { std::exit(result); }

UNTIL_BUILT ReturnCode DosSetExceptionHandler(ExceptionRegistration* registration)
{
    registration->older = thread.exceptionChain;
    thread.exceptionChain = registration;
    return NO_ERROR;
}
UNTIL_BUILT ReturnCode DosUnsetExceptionHandler(ExceptionRegistration* registration)
{
    thread.exceptionChain = registration->older;
    return NO_ERROR;
}
UNTIL_BUILT ReturnCode DosRaiseException(ExceptionReport*) { return NO_ERROR; }

UNTIL_BUILT ReturnCode DosWrite(uint32_t file, const void* buffer, size_t size, size_t* count)
{
    *count = write(file, buffer, size);
    return NO_ERROR;
}
