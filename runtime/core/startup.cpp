// How the run time comes up in a process and goes down again.
#include "platform/kernel/modules.h"
#include "platform/kernel/system.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/messages.hpp"
#include "runtime/core/staticinit.hpp"
#include <_bind.h>

static constinit StaticInitList staticInits;
static constinit CrtSem attachLock;
static constinit int attachCount = 0;
static constinit bool started = false;

static bool startThreadsAndProcess()
{
    ThreadInfo* thread;
    addThreadExitHook([](uint32_t) { releaseLocalData(); });
    return DosGetInfoBlocks(&thread, &crtGlobal.process) == NO_ERROR;
}

static bool startClock()
{
    return DosQuerySysInfo(QSV_TIME_LOW, QSV_TIME_LOW, &crtGlobal.startTime, 4) == NO_ERROR &&
           DosQuerySysInfo(QSV_MS_COUNT, QSV_MS_COUNT, &crtGlobal.startMilliseconds, 4) == NO_ERROR;
}

// Each step may use what the ones above it have brought up.
static bool start()
{
    return startThreadsAndProcess() && //
           startClock();
}

// Other threads may still run and use what they hold, so nothing is freed here.
static void end()
{
    if (setFlag(CRT_TERMINATING))
        return;
}

_RT_BEGIN

int _CRT_init(void) RT(_CRT_init);
int _CRT_term(void) RT(_CRT_term);

// 0, or -1 when the run time cannot work. Every library above calls it when it attaches; a second
// caller waits until the first has finished.
int _CRT_init()
{
    CrtSemGuard guard(attachLock);
    ++attachCount;
    if (!setFlag(CRT_INITIALISED)) {
        started = start();
        if (!started)
            printMessage(100);
    }
    return started ? 0 : -1;
}

// Balances one _CRT_init.
int _CRT_term()
{
    if (!started || hasFlag(CRT_ABORTING))
        return 0;
    CrtSemGuard guard(attachLock);
    if (--attachCount == 0)
        end();
    return 0;
}

_RT_END

static uint32_t libraryEntry(ModuleHandle, uint32_t reason)
{
    if (reason == LIBRARY_ATTACH) {
        if (_CRT_init() == -1)
            return 0;
        staticInits.run(__start_orvik_static_init, __stop_orvik_static_init);
        return 1;
    }
    if (!hasFlag(CRT_ABORTING)) {
        staticInits.undo();
        _CRT_term();
        end();
    }
    return 1;
}

[[gnu::constructor]] static void attach() { attachLibrary(&crtGlobal, libraryEntry); }
[[gnu::destructor]] static void detach() { detachLibrary(&crtGlobal, libraryEntry); }
