/*
 * Ends the program for exceptions that are not caught, and keeps the handlers that the program
 * sets for this. A thread's own handler goes before the one for the process; without either,
 * terminate prints the type of the exception and what it says. unexpected leads to terminate, and
 * terminate to abort, whenever a handler returns.
 */
#include "runtime/exceptions/terminate.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/messages.hpp"
#include <cxxabi.h>
#include <exception>
#include <stdlib.h>
#include <terminate.h>
#include <typeinfo>

static constinit terminate_handler processTerminate = nullptr;
static constinit unexpected_handler processUnexpected = nullptr;

// Null until somebody sets it; then it names the function for the report.
constinit WhereThrown whereThrown = nullptr;

template <class Handler>
static Handler replace(Handler& place, Handler handler)
{
    Handler previous = place;
    place = handler;
    return previous;
}

terminate_handler set_terminate(terminate_handler handler)
{
    return replace(processTerminate, handler);
}

terminate_handler _set_mt_terminate(terminate_handler handler)
{
    return replace(crtLocal.terminateHandler, handler);
}

unexpected_handler set_unexpected(unexpected_handler handler)
{
    return replace(processUnexpected, handler);
}

unexpected_handler _set_mt_unexpected(unexpected_handler handler)
{
    return replace(crtLocal.unexpectedHandler, handler);
}

// The name as the program's source has it lies in memory of the host's, and the process ends soon.
static const char* readableName(const std::type_info& type)
{
    int status;
    // Null if the name cannot be decoded; the encoded one is printed then.
    char* name = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    return name ? name : type.name();
}

static void reportUncaught()
{
    const std::type_info* type = abi::__cxa_current_exception_type();
    // terminate can also be called with no exception in flight, and throwing again would then call
    // the terminate handler from within itself.
    if (!type)
        return;
    printMessage(MESSAGE_UNCAUGHT_EXCEPTION);
    printText(readableName(*type));
    try {
        // Thrown again only to learn whether it derives from std::exception and has a text. Other
        // types end in the empty clause, with their name already printed.
        throw;
    } catch (const std::exception& exception) {
        printText(": ");
        printText(exception.what());
        if (const char* function = whereThrown ? whereThrown(exception) : nullptr) {
            printText("\n   function: ");
            printText(function);
        }
    } catch (...) {
    }
    printText("\n");
}

void terminate()
{
    terminate_handler handler =
        crtLocal.terminateHandler ? crtLocal.terminateHandler : processTerminate;
    if (handler)
        handler();
    else
        reportUncaught();
    abort();
}

void unexpected()
{
    unexpected_handler handler =
        crtLocal.unexpectedHandler ? crtLocal.unexpectedHandler : processUnexpected;
    if (handler)
        handler();
    terminate();
}

bool startTermination()
{
    // Who loads the run time late may have set a handler for itself.
    if (std::get_terminate() == __gnu_cxx::__verbose_terminate_handler)
        std::set_terminate(terminate);
    return true;
}
