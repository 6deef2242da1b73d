/*
 * Builds exceptions that carry a chain of texts and a small array of locations, then logs and
 * throws them. The throw functions turn a message number or a captured error into a text and pack
 * it into a Report with number, severity, group and location. From there logAndThrow picks the
 * class, and logged fills the exception and hands it to the trace function before it is thrown.
 * The trace function is one pointer shared by the whole process. Each exception owns its texts,
 * and a failed allocation costs a text, not the exception.
 */
#include "iexcept.hpp"
#include "ierrinfo.hpp"
#include "iexctrac.hpp"
#include "imsgtext.hpp"
#include "librarymessages.h"
#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <string_view>
#include <utility>

const char* const IException::classLibraryGroup = "Mirex Class Library";
const char* const IException::standardCLibraryGroup = "Standard C Library";
const char* const IException::operatingSystemGroup = "Operating System";
const char* const IException::windowSystemGroup = "Vistrel System";
const char* const IException::otherGroup = "Other Error Group";

// Texts come from malloc, which fails quietly: an exception often reports that memory is short.
struct IException::Text
{
    // Joins both strings in one block behind the header. The size needs no extra byte for the
    // terminator, because sizeof(Text) already counts one character: "ab" and "cd" add 4 and store
    // 5. The older text is linked, not copied, and stays untouched if this answers null.
    static Text* make(const char* first, const char* second, Text* older)
    {
        size_t firstLength = std::strlen(first);
        void* memory = std::malloc(sizeof(Text) + firstLength + std::strlen(second));
        if (!memory)
            return nullptr;
        Text* text = new (memory) Text{older, ""};
        std::memcpy(text->characters, first, firstLength);
        std::strcpy(text->characters + firstLength, second);
        return text;
    }

    Text* older;
    // Must stay the last member, as the text runs on into the memory allocated behind it.
    char characters[1];
};

IException::IException(const char* text, unsigned long errorId, Severity severity)
    : level(severity), id(errorId)
{
    // A null text adds nothing; what() then answers name().
    addText(text);
}

// The number of texts is not taken over but counted while copying, so that it matches the chain
// even if memory runs out halfway. The newest texts are the ones that survive.
IException::IException(const IException& other)
    : level(other.level), id(other.id), numberOfLocations(other.numberOfLocations),
      codeGroup(other.codeGroup)
{
    std::copy_n(other.locations, numberOfLocations, locations);
    // Points to the link to be filled next, which keeps the order from newest to oldest without a
    // second pass.
    Text** end = &newestText;
    for (const Text* text = other.newestText; text; text = text->older) {
        *end = Text::make(text->characters, "", nullptr);
        if (!*end)
            return;
        end = &(*end)->older;
        ++numberOfTexts;
    }
}

// Takes the chain over and leaves the other exception with none, so each text is freed once.
// Locations are copied.
IException::IException(IException&& other) noexcept
    : level(other.level), id(other.id), numberOfLocations(other.numberOfLocations),
      numberOfTexts(std::exchange(other.numberOfTexts, 0)),
      newestText(std::exchange(other.newestText, nullptr)), codeGroup(other.codeGroup)
{
    std::copy_n(other.locations, numberOfLocations, locations);
}

IException::~IException()
{
    while (Text* text = newestText) {
        // The link is read before its block is freed.
        newestText = text->older;
        std::free(text);
    }
}

IBase::Boolean IException::isRecoverable() const { return level != unrecoverable; }

IException& IException::addLocation(const IExceptionLocation& location)
{
    // When all five places are taken the count stays at 5, and a sixth location overwrites
    // locations[4].
    if (numberOfLocations < maxLocations)
        ++numberOfLocations;
    locations[numberOfLocations - 1] = location;
    return *this;
}

const char* IException::name() const { return "IException"; }

IException& IException::logExceptionData()
{
    traceFunction().logException(*this);
    return *this;
}

void IException::terminate() { std::terminate(); }

void IException::addText(const char* text)
{
    Text* added = text ? Text::make(text, "", newestText) : nullptr;
    if (!added)
        return;
    newestText = added;
    ++numberOfTexts;
}

void IException::appendText(const char* text)
{
    if (!newestText) {
        addText(text);
        return;
    }
    // The longer text is complete before the old one is freed. A failure thus loses nothing, and
    // the argument may even be this exception's own text(). The new block takes over the link to
    // the older texts, and the count stays the same.
    Text* longer = text ? Text::make(newestText->characters, text, newestText->older) : nullptr;
    if (!longer)
        return;
    std::free(newestText);
    newestText = longer;
}

const char* IException::text(unsigned long index) const
{
    const Text* text = newestText;
    // Index 0 takes no step and 2 takes two; an index past the oldest text ends at null.
    while (text && index-- > 0)
        text = text->older;
    return text ? text->characters : nullptr;
}

const IExceptionLocation* IException::locationAtIndex(unsigned long index) const
{
    return index < numberOfLocations ? &locations[index] : nullptr;
}

// Set at compile time, so an exception thrown while other static objects are being constructed
// already finds a trace function.
static constinit std::atomic<IExceptionTraceFn*> currentTraceFunction =
    &IExceptionTraceFn::standard;

IExceptionTraceFn& IException::setTraceFunction(IExceptionTraceFn& function)
{
    // The exchange is one atomic step, so two threads that set functions at once do not both get
    // the same predecessor. Just the address is kept: the function object must live as long as it
    // can be called.
    return *currentTraceFunction.exchange(&function);
}

IExceptionTraceFn& IException::traceFunction() { return *currentTraceFunction; }

namespace {
// Borrows all it points to and lives only for the call. The exception copies the text and the
// location but keeps the group pointer, so the group must be a lasting string.
struct Report
{
    const char* text;
    unsigned long errorId;
    IException::Severity severity;
    const char* group;
    const IExceptionLocation& location;
};
}

template <class Exception>
static Exception logged(const Report& report)
{
    Exception exception(report.text, report.errorId, report.severity);
    exception.setErrorCodeGroup(report.group);
    exception.addLocation(report.location);
    // Logging comes last, when group and location are set and the log can show them.
    exception.logExceptionData();
    return exception;
}

template <class Exception>
[[noreturn]] static void logAndThrow(const Report& report)
{
    throw logged<Exception>(report);
}

static void logAndThrow(IException::ExceptionType type, const Report& report)
{
    // Indexed by ExceptionType, so the order must match that enum: invalidRequest is 3, and
    // throwers[3] throws IInvalidRequest. A separate instance for each class makes the thrown
    // object's type exact, which handlers for that class depend on.
    static constexpr void (*throwers[])(const Report&) = {
        logAndThrow<IAccessError>,         logAndThrow<IDeviceError>,
        logAndThrow<IInvalidParameter>,    logAndThrow<IInvalidRequest>,
        logAndThrow<IOutOfSystemResource>, logAndThrow<IOutOfWindowResource>,
        logAndThrow<IOutOfMemory>,         logAndThrow<IResourceExhausted>,
    };
    // With eight entries, type 8 falls through and returns, so callers cannot count on a throw.
    if (type < std::size(throwers))
        throwers[type](report);
}

// The one before the first "::" of the function, maybe behind the type of its answer.
static std::string_view classIn(std::string_view function)
{
    // "IString& IString::center(char)" is first cut to "IString& IString", then to "IString". If
    // no separator is found, npos + 1 wraps to 0 and the whole rest is kept.
    function = function.substr(0, function.find("::"));
    return function.substr(function.find_last_of(" &*") + 1);
}

void IException::throwLibraryError(unsigned long messageNumber, const IExceptionLocation& location,
                                   ExceptionType type, Severity severity, const char* insertedText)
{
    // The view is not terminated where the class name ends, hence the copy. It writes at most 99
    // characters, and the zeroed array supplies the terminator.
    char className[100] = "";
    classIn(location.functionName()).copy(className, sizeof className - 1);
    throwMessageError(messageNumber, location, IBase::messageFile(), classLibraryGroup, type,
                      severity, insertedText ? insertedText : className);
}

void IException::throwMessageError(unsigned long messageNumber, const IExceptionLocation& location,
                                   const char* messageFile, const char* group, ExceptionType type,
                                   Severity severity, const char* insertedText)
{
    // A local is enough, since the exception copies the text before unwinding destroys the
    // message.
    IMessageText message(messageNumber, messageFile, insertedText);
    logAndThrow(type, {message, messageNumber, severity, group, location});
}

void IException::throwSystemError(unsigned long returnCode, const char* callName,
                                  const IExceptionLocation& location, ExceptionType type,
                                  Severity severity)
{
    // The temporary lives until the whole call has ended, by which time the exception has its own
    // copy of the text.
    throwError(ISystemErrorInfo(returnCode, callName), location, type, severity,
               operatingSystemGroup);
}

void IException::throwGUIError(const char* callName, const IExceptionLocation& location,
                               ExceptionType type, Severity severity)
{
    throwError(IGUIErrorInfo(callName), location, type, severity, windowSystemGroup);
}

void IException::throwCLibError(const char* functionName, const IExceptionLocation& location,
                                ExceptionType type, Severity severity, ICLibrary library)
{
    throwError(IStandardCErrorInfo(functionName, library), location, type, severity,
               standardCLibraryGroup);
}

void IException::throwError(const IErrorInfo& error, const IExceptionLocation& location,
                            ExceptionType type, Severity severity, const char* group)
{
    // The text is null if the error information had no memory for it; the exception is then thrown
    // without a text.
    logAndThrow(type, {error.text(), error.errorId(), severity, group, location});
}

static IMessageText assertionMessage(const char* condition)
{
    return IBase::messageText(LibraryMessage::conditionFailed, condition);
}

void IException::assertState(const char* condition, const IExceptionLocation& location)
{
    // Names the class directly instead of going through the table, so this cannot return, as
    // [[noreturn]] demands. The temporary message lasts until the exception has copied it.
    logAndThrow<IInvalidRequest>({assertionMessage(condition), LibraryMessage::conditionFailed,
                                  recoverable, otherGroup, location});
}

void IException::assertParameter(const char* condition, const IExceptionLocation& location)
{
    logAndThrow<IInvalidParameter>({assertionMessage(condition), LibraryMessage::conditionFailed,
                                    recoverable, otherGroup, location});
}

void IException::throwAssertionFailure(const char* condition, IExceptionLocation location)
{
    // IAssertionFailure has no ExceptionType, so the table cannot reach it. The bare condition is
    // the text, with 0 as its number, so no message file is needed.
    logAndThrow<IAssertionFailure>({condition, 0, unrecoverable, otherGroup, location});
}

// IEXCEPTION_CLASS only declares name(), so a class added with it needs a definition here as well.
const char* IAccessError::name() const { return "IAccessError"; }
const char* IAssertionFailure::name() const { return "IAssertionFailure"; }
const char* IDeviceError::name() const { return "IDeviceError"; }
const char* IInvalidParameter::name() const { return "IInvalidParameter"; }
const char* IInvalidRequest::name() const { return "IInvalidRequest"; }
const char* IResourceExhausted::name() const { return "IResourceExhausted"; }
const char* IOutOfMemory::name() const { return "IOutOfMemory"; }
const char* IOutOfSystemResource::name() const { return "IOutOfSystemResource"; }
const char* IOutOfWindowResource::name() const { return "IOutOfWindowResource"; }
