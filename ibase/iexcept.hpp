// The exceptions of the class libraries, and the functions that log and throw them.
//
//   try {
//       throw IInvalidRequest("The letter has no address.");
//   } catch (const IException& error) {
//       std::puts(error.text());
//   }
#pragma once
#include "ibase.hpp"
#include <exception>

class IErrorInfo;
class IExceptionTraceFn;

// The place that the calling line stands at.
#define IEXCEPTION_LOCATION() IExceptionLocation(__FILE_NAME__, __PRETTY_FUNCTION__, __LINE__)

// The function that a helper throws for, and the line that calls the helper. Give the function's
// name.
struct ICaller
{
    constexpr ICaller(const char* function, unsigned long line = __builtin_LINE())
        : function(function), line(line)
    {}
    const char* function;
    unsigned long line;
};

// Keeps the pointers it is given: pass constant texts.
class IExceptionLocation
{
public:
    constexpr IExceptionLocation(const char* fileName = nullptr, const char* functionName = nullptr,
                                 unsigned long lineNumber = 0)
        : file(fileName), function(functionName), line(lineNumber)
    {}
    // A place in these libraries, by the names of file and function that logs have always shown.
    // They stay when sources move, as those who look after programs know places by them: to find
    // one, look for the function. Line numbers that are written out are names of the same kind, not
    // lines of these sources. New code gives none.
    static constexpr IExceptionLocation in(const char* fileName, const ICaller& caller)
    {
        return {fileName, caller.function, caller.line};
    }
    static constexpr IExceptionLocation in(const char* fileName, const char* functionName,
                                           unsigned long lineNumber)
    {
        return {fileName, functionName, lineNumber};
    }
    const char* fileName() const { return file; }
    const char* functionName() const { return function ? function : "Unknown"; }
    unsigned long lineNumber() const { return line; }

private:
    const char* file;
    const char* function;
    unsigned long line;
};

class IException : public std::exception
{
public:
    enum Severity : unsigned char { unrecoverable, recoverable };
    enum ExceptionType : unsigned char {
        accessError,
        deviceError,
        invalidParameter,
        invalidRequest,
        outOfSystemResource,
        outOfWindowResource,
        outOfMemory,
        resourceExhausted
    };

    // Where an error comes from. An exception keeps the pointer.
    static const char* const classLibraryGroup;
    static const char* const standardCLibraryGroup;
    static const char* const operatingSystemGroup;
    static const char* const windowSystemGroup;
    static const char* const otherGroup;

    explicit IException(const char* text, unsigned long errorId = 0,
                        Severity severity = unrecoverable);
    IException(const IException& other);
    IException(IException&& other) noexcept;
    IException& operator=(const IException&) = delete;

    virtual ~IException();
    // The newest text, for those who know only the standard library.
    const char* what() const noexcept override { return textCount() ? text() : name(); }
    virtual IBase::Boolean isRecoverable() const;
    // Keeps the first four locations and the latest.
    virtual IException& addLocation(const IExceptionLocation& location);
    virtual const char* name() const;
    virtual IException& logExceptionData();
    virtual void terminate();

    void setErrorId(unsigned long errorId) { id = errorId; }
    unsigned long errorId() const { return id; }
    void setSeverity(Severity severity) { level = severity; }
    void setErrorCodeGroup(const char* group) { codeGroup = group; }
    const char* errorCodeGroup() const { return codeGroup; }

    // Texts count from the newest. Without memory for a text the exception stays as it was.
    void addText(const char* text);
    void appendText(const char* text);
    unsigned long textCount() const { return numberOfTexts; }
    const char* text(unsigned long index = 0) const;

    unsigned long locationCount() const { return numberOfLocations; }
    const IExceptionLocation* locationAtIndex(unsigned long index) const;

    // Where exceptions are logged, for the whole process. Answers the function that served before.
    static IExceptionTraceFn& setTraceFunction(IExceptionTraceFn& function);
    static IExceptionTraceFn& traceFunction();

    // Each logs the exception and throws it. A type that does not exist throws nothing.
    // Without a text to insert, a message that has a place for one names the function's class.
    static void throwLibraryError(unsigned long messageNumber, const IExceptionLocation& location,
                                  ExceptionType type = invalidRequest,
                                  Severity severity = recoverable,
                                  const char* insertedText = nullptr);
    static void throwMessageError(unsigned long messageNumber, const IExceptionLocation& location,
                                  const char* messageFile, const char* group,
                                  ExceptionType type = invalidRequest,
                                  Severity severity = recoverable,
                                  const char* insertedText = nullptr);
    static void throwSystemError(unsigned long returnCode, const char* callName,
                                 const IExceptionLocation& location,
                                 ExceptionType type = accessError, Severity severity = recoverable);
    static void throwGUIError(const char* callName, const IExceptionLocation& location,
                              ExceptionType type = accessError, Severity severity = recoverable);
    static void throwCLibError(const char* functionName, const IExceptionLocation& location,
                               ExceptionType type = accessError, Severity severity = recoverable,
                               ICLibrary library = includedCLibrary);
    static void throwError(const IErrorInfo& error, const IExceptionLocation& location,
                           ExceptionType type = accessError, Severity severity = recoverable,
                           const char* group = otherGroup);

    // The text is the condition that does not hold.
    [[noreturn]] static void assertState(const char* condition, const IExceptionLocation& location);
    [[noreturn]] static void assertParameter(const char* condition,
                                             const IExceptionLocation& location);
    [[noreturn]] static void throwAssertionFailure(const char* condition,
                                                   IExceptionLocation location);

private:
    struct Text;
    static constexpr unsigned maxLocations = 5;

    Severity level;
    unsigned long id;
    IExceptionLocation locations[maxLocations];
    unsigned long numberOfLocations = 0;
    unsigned long numberOfTexts = 0;
    Text* newestText = nullptr;
    const char* codeGroup = classLibraryGroup;
};

#define IEXCEPTION_CLASS(Class, Base)                                                              \
    class Class : public Base                                                                      \
    {                                                                                              \
    public:                                                                                        \
        using Base::Base;                                                                          \
        const char* name() const override;                                                         \
    }

IEXCEPTION_CLASS(IAccessError, IException);
IEXCEPTION_CLASS(IAssertionFailure, IException);
IEXCEPTION_CLASS(IDeviceError, IException);
IEXCEPTION_CLASS(IInvalidParameter, IException);
IEXCEPTION_CLASS(IInvalidRequest, IException);
IEXCEPTION_CLASS(IResourceExhausted, IException);
IEXCEPTION_CLASS(IOutOfMemory, IResourceExhausted);
IEXCEPTION_CLASS(IOutOfSystemResource, IResourceExhausted);
IEXCEPTION_CLASS(IOutOfWindowResource, IResourceExhausted);
