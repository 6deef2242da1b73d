/*
 * Connects the library's error handling when it is loaded. attach() registers libraryEntry(),
 * which calls start() on attachment; start() then installs the trace function, the new handler and
 * the hook that names the throwing function. The single traceReports object receives the reports
 * and also identifies the library when attaching and detaching.
 */
#include "orvikinit.hpp"
#include "ibuffer.hpp"
#include "iexcept.hpp"
#include "itrace.hpp"
#include "librarymessages.h"
#include "platform/kernel/modules.h"
#include "runtel.hpp"
#include <new>

// constinit has it ready before any constructor runs, as attach() may come before dynamic
// initialization.
static constinit ORVIK_Init traceReports;

// Answers null for a foreign exception and for one without a location.
static const char* functionThatThrew(const std::exception& exception)
{
    const auto* own = dynamic_cast<const IException*>(&exception);
    return own && own->locationCount() ? own->locationAtIndex(0)->functionName() : nullptr;
}

void ORVIK_Init::start()
{
    IBuffer::initialize();
    IException::setTraceFunction(traceReports);
    std::set_new_handler(newHandler);
    runtel::whereThrown = functionThatThrew;
}

void ORVIK_Init::write(const char* text) { ITrace::write(text); }

void ORVIK_Init::logException(const IException& exception)
{
    // Reports are dropped only while this object is the installed trace function and tracing is
    // off.
    const bool isForTrace = &IException::traceFunction() == this;
    if (!isForTrace || ITrace::isTracing())
        IExceptionTraceFn::logException(exception);
}

void ORVIK_Init::newHandler()
{
    // A trace function that allocates comes back here: then the exception goes without a report.
    static constinit thread_local bool isReporting = false;
    struct Reporting
    {
        Reporting() { isReporting = true; }
        ~Reporting() { isReporting = false; }
    };

    const IExceptionLocation location =
        IExceptionLocation::in("ibase", "ORVIK_Init::newHandler()", 111);
    if (!isReporting) {
        // Leaving by the exception resets the flag, so the thread's next failure is reported
        // again.
        Reporting scope;
        IException::throwLibraryError(LibraryMessage::noMemory, location, IException::outOfMemory,
                                      IException::unrecoverable);
    }
    IOutOfMemory exception(nullptr, 4, IException::unrecoverable);
    exception.addLocation(location);
    throw exception;
}

static uint32_t libraryEntry(ModuleHandle, uint32_t reason)
{
    // Other reasons need no work here and succeed as well.
    if (reason == LIBRARY_ATTACH)
        ORVIK_Init::start();
    return 1;
}

[[gnu::constructor]] static void attach() { attachLibrary(&traceReports, libraryEntry); }
[[gnu::destructor]] static void detach() { detachLibrary(&traceReports, libraryEntry); }
