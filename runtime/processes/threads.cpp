/*
 * Starts and ends threads and gives access to what belongs to the current thread or process.
 * _beginthread() packs function and argument on the heap and hands the pack to runThread(), which
 * frees it; if no thread came up, _beginthread() frees it itself. A function that returns ends its
 * thread through _endthread(), just like one that calls it.
 */
#include "platform/kernel/modules.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/messages.hpp"
#include "runtime/exceptions/exceptionscope.hpp"
#include "runtime/exceptions/signals.hpp"
#include <float.h>
#include <malloc.h>
#include <process.h>
#include <stdlib.h>

struct ThreadStart
{
    void (*function)(void*);
    void* argument;
};

static void runThread(void* parameter)
{
    ExceptionScope scope(handleException);
    // Copied and freed before the function runs, since a function that calls _endthread() does not
    // come back here.
    ThreadStart start = *static_cast<ThreadStart*>(parameter);
    free(parameter);
    _fpreset(); // the host hands on what the starting thread has set
    start.function(start.argument);
    _endthread();
}

int _beginthread(void (*function)(void*), void*, unsigned stackSize, void* argument)
{
    auto* start = static_cast<ThreadStart*>(_umalloc(_reg_heap, sizeof(ThreadStart)));
    if (!start)
        internalError("_beginthread", 265);
    *start = {function, argument};

    uint32_t id;
    ReturnCode code = DosCreateThread(&id, runThread, start, 0, stackSize);
    if (code == NO_ERROR)
        return id;
    free(start);
    setPlatformError(code);
    return -1;
}

void _endthread()
{
    constexpr uint32_t MAIN_THREAD = 1;
    if (currentThreadId() == MAIN_THREAD) // the program ends with it
        exit(0);
    DosExit(EXIT_THREAD, 0);
}

unsigned* __threadid()
{
    ThreadInfo* thread;
    DosGetInfoBlocks(&thread, nullptr);
    // The address lies in the thread's own block, so it is of use only while the thread lives.
    return &thread->second->id;
}

void** _threadstore() { return &crtLocal.userWord; }

int _getpid() { return crtGlobal.process->id; }
