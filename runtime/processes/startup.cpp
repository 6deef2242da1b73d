// How the run time comes up in a process and goes down again.
#include "runtime/processes/startup.hpp"
#include "platform/kernel/modules.h"
#include "platform/kernel/system.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/messages.hpp"
#include "runtime/core/staticinit.hpp"
#include "runtime/exceptions/signals.hpp"
#include "runtime/exceptions/terminate.hpp"
#include "runtime/locale/currentlocale.hpp"
#include "runtime/locale/userlanguage.hpp"
#include "runtime/memory/threadheap.hpp"
#include "runtime/processes/environment.hpp"
#include "runtime/processes/forks.hpp"
#include "runtime/stdio/stream.hpp"
#include <process.h>
#include <stdlib.h>
#include <string.h>

constinit unsigned char _osmajor = 0;
constinit unsigned char _osminor = 0;

static constinit StaticInitList staticInits;
// Held while attachCount changes and while a counted start or end runs.
static constinit CrtSem attachLock{};
static constinit int attachCount = 0;
static constinit bool started = false;

static bool startThreadsAndProcess()
{
    // The hook releases a thread's local data when that thread ends. The process block stored
    // below is what _getpid() reads.
    addThreadExitHook([](uint32_t) { releaseLocalData(); });
    startForks();
    return DosGetInfoBlocks(nullptr, &crtGlobal.process) == NO_ERROR;
}

static bool startLeadBytes()
{
    // Static, since crtGlobal goes on using it after the return. If the query fails, crtGlobal
    // keeps the ranges it had and the start continues.
    static constinit uint8_t ranges[LEAD_BYTE_SIZE] = {};
    const CountryCode own = {0, 0};
    if (DosQueryDBCSEnv(sizeof ranges, &own, ranges) == NO_ERROR)
        crtGlobal.leadByteRanges = ranges;
    return true;
}

static bool startLocale()
{
    initLocale(&plainLocale);
    startUserLanguage();
    return true;
}

// "TEMPMEM" is on: the word in any case, and nothing but blanks behind it.
static bool startTemporaryFiles()
{
    const char* value = getenv("TEMPMEM");
    // Setting the bit 0x20 folds the case: 'O' is 0x4F and becomes 0x6F, which is 'o'. An empty
    // value fails at its first byte, so nothing behind its end is read.
    if (value && (value[0] | 0x20) == 'o' && (value[1] | 0x20) == 'n' &&
        !value[2 + strspn(value + 2, " \t")])
        setFlag(CRT_MEMORY_TEMPORARY_FILES);
    return true;
}

static bool startVersionAndClock()
{
    // One query fills the whole run of values, so each one lies at its own number less that of the
    // first.
    uint32_t values[QSV_TIME_LOW - QSV_VERSION_MAJOR + 1];
    if (DosQuerySysInfo(QSV_VERSION_MAJOR, QSV_TIME_LOW, values, sizeof values) != NO_ERROR)
        return false;
    auto value = [&](SystemValue wanted) { return values[wanted - QSV_VERSION_MAJOR]; };
    _osmajor = value(QSV_VERSION_MAJOR);
    _osminor = value(QSV_VERSION_MINOR);
    crtGlobal.startMilliseconds = millisecondCount();
    crtGlobal.startTime = value(QSV_TIME_LOW);
    return true;
}

// Each step may use what the ones above it have brought up.
static bool start()
{
    // The first step that returns false ends the chain, and the later ones do not run.
    return startThreadsAndProcess() && //
           startSignals() &&           //
           startTermination() &&       //
           startEnvironment() &&       //
           startLeadBytes() &&         //
           startLocale() &&            //
           startTemporaryFiles() &&    //
           startStreams() &&           //
           startVersionAndClock();
}

static void end()
{
    // setFlag() tells whether the flag was set before, so the streams are ended here once,
    // although both _CRT_term() and libraryEntry() come this way.
    if (!setFlag(CRT_TERMINATING))
        endStreams();
}

void writeLastOutput()
{
    // Undoing static objects can still produce output, so the streams have to come second.
    staticInits.undo();
    endStreams();
}

// A second caller waits until the first has finished.
int _CRT_init()
{
    CrtSemGuard guard(attachLock);
    ++attachCount;
    // Only the first call starts anything. Later ones are counted and get the outcome kept in
    // started.
    if (!setFlag(CRT_INITIALISED)) {
        started = start();
        if (!started)
            printMessage(MESSAGE_START_FAILED);
    }
    return started ? 0 : -1;
}

// Counterpart of _CRT_init(). After two calls of that, the first call here only flushes standard
// output, and the second brings the count to 0 and ends the streams.
int _CRT_term()
{
    if (!started || hasFlag(CRT_ABORTING))
        return 0;
    flushStandardOutput();
    CrtSemGuard guard(attachLock);
    if (--attachCount == 0)
        end();
    return 0;
}

static uint32_t libraryEntry(ModuleHandle, uint32_t reason)
{
    if (reason == LIBRARY_ATTACH) {
        if (_CRT_init() == -1)
            return 0;
        // Static initialisers may use the run time, so they wait until it is up.
        staticInits.run(__start_orvik_static_init, __stop_orvik_static_init);
        return 1;
    }
    if (!hasFlag(CRT_ABORTING)) {
        // The static objects are undone while the streams still work. The end() below does not
        // look at the count, so the streams end even if some callers of _CRT_init() have not
        // called _CRT_term().
        staticInits.undo();
        _CRT_term();
        end();
    }
    return 1;
}

[[gnu::constructor]] static void attach() { attachLibrary(&crtGlobal, libraryEntry); }
[[gnu::destructor]] static void detach() { detachLibrary(&crtGlobal, libraryEntry); }
