/*
 * Follows an exception from the throw through its report to the handler, or to the end of the
 * program if there is none. Most tests throw inside caught(), which answers a copy with the class
 * name as its newest text, and Log stands in for the trace function to collect the reports. The
 * trace function, the window hooks and the message file name belong to the whole process, so tests
 * put the first two back and leave changes of the last to a child. Other tests cover the error
 * texts of the system, the C library and the message file.
 */
#include "check.h"
#include "ierrinfo.hpp"
#include "iexcept.hpp"
#include "iexctrac.hpp"
#include "ihandle.hpp"
#include "imsgtext.hpp"
#include "platform/kernel/windowhooks.h"
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <new>
#include <utility>

static const IExceptionLocation here("file", "function()", 12);

// Collects reports while it lives.
class Log : public IExceptionTraceFn
{
public:
    Log() : previous(IException::setTraceFunction(*this)) {}
    ~Log() { IException::setTraceFunction(previous); }
    // The line end is added here, which is why the expected reports have one after the last line
    // too.
    void write(const char* block) override { text = text + block + "\n"; }
    void exceptionLogged() override { ++reports; }

    IString text;
    int reports = 0;

private:
    // Has to stay the last member. Members are initialised in the order of their declaration, and
    // this one makes the log active, by which time text and reports must be ready.
    IExceptionTraceFn& previous;
};

TEST("an exception keeps its first four locations and the latest")
{
    IInvalidRequest exception("text", 7, IException::recoverable);
    // The fifth place is overwritten from then on, so the lines kept are 1, 2, 3, 4 and 6.
    for (unsigned long line = 1; line <= 6; ++line)
        exception.addLocation(IExceptionLocation("file", nullptr, line));
    CHECK_EQUAL(exception.locationCount(), 5);
    CHECK_EQUAL(exception.locationAtIndex(3)->lineNumber(), 4);
    CHECK_EQUAL(exception.locationAtIndex(4)->lineNumber(), 6);
    // A null function name is answered as a word, so reports needn't test for it.
    CHECK_EQUAL(exception.locationAtIndex(4)->functionName(), "Unknown");
    CHECK_EQUAL(exception.locationAtIndex(5), nullptr);
    CHECK(exception.isRecoverable());
}

TEST("texts count from the newest, and copies have their own")
{
    IException exception(nullptr);
    CHECK_EQUAL(exception.text(), nullptr);
    // With no text yet, appending starts the first one; later it extends the newest, giving "ab".
    exception.appendText("a");
    exception.appendText("b");
    exception.addText("c");
    // A null text adds nothing, so the count stays at 2.
    exception.addText(nullptr);

    IException copy(exception);
    exception.appendText("d");
    CHECK_EQUAL(copy.textCount(), 2);
    CHECK_EQUAL(copy.text(0), "c");
    CHECK_EQUAL(copy.text(1), "ab");
    CHECK_EQUAL(copy.text(2), nullptr);
    CHECK_EQUAL(exception.text(0), "cd");
    const std::exception& standard = exception;
    CHECK_EQUAL(standard.what(), "cd");
    // Without any text what() falls back to the name of the class instead of answering null.
    CHECK_EQUAL(IAccessError(nullptr).what(), "IAccessError");
}

// Throws and answers what arrives.
template <class Throw>
static IException caught(Throw throwIt)
{
    try {
        throwIt();
    } catch (const IException& exception) {
        IException copy(exception);
        copy.addText(exception.name());
        return copy;
    }
    return IException("nothing was thrown");
}

TEST("each type throws its class")
{
    // The order is that of the enumeration's values 0 to 7, by which the loop picks the name.
    static const char* const names[] = {
        "IAccessError",         "IDeviceError",         "IInvalidParameter", "IInvalidRequest",
        "IOutOfSystemResource", "IOutOfWindowResource", "IOutOfMemory",      "IResourceExhausted"};
    for (int type = 0; type < 8; ++type) {
        IException exception = caught([&] {
            IException::throwLibraryError(3, here, static_cast<IException::ExceptionType>(type));
        });
        CHECK_EQUAL(exception.text(), names[type]);
    }
    // A type outside the enumeration throws nothing. The call stands outside caught(), so an
    // exception here would leave the test.
    IException::throwLibraryError(3, here, static_cast<IException::ExceptionType>(9));
    // A handler for exhausted resources must also get the shortage of memory.
    CHECK_THROWS(IResourceExhausted,
                 IException::throwLibraryError(4, here, IException::outOfMemory));
}

TEST("throw functions tell the source, the number and the text of an error")
{
    struct
    {
        IException exception;
        const char* group;
        unsigned long id;
        const char *name, *text;
    } const cases[] = {
        {caught([] { IException::assertParameter("window!=0", here); }), "Other Error Group", 1,
         "IInvalidParameter", "This condition does not hold: window!=0"},
        {caught([] { IException::assertState("isOpen()", here); }), "Other Error Group", 1,
         "IInvalidRequest", "This condition does not hold: isOpen()"},
        {caught([] { IException::throwAssertionFailure("a<b", here); }), "Other Error Group", 0,
         "IAssertionFailure", "a<b"},
        {caught([] {
             // The last argument fills the gap in message 154.
             IException::throwLibraryError(154, here, IException::invalidParameter,
                                           IException::recoverable, "17");
         }),
         "Mirex Class Library", 154, "IInvalidParameter", "There is no item with the number 17."},
        {caught([] { IException::throwSystemError(288, "DosReleaseMutexSem", here); }),
         "Operating System", 288, "IAccessError",
         "DosReleaseMutexSem:Only the thread that owns the semaphore can release it."},
        {caught([] { IException::throwSystemError(999999, "DosAnything", here); }),
         "Operating System", 999999, "IAccessError", "DosAnything:No error text is available."},
        {caught([] { IException::throwGUIError("WinDrawText", here); }), "Vistrel System", 0,
         "IAccessError", "WinDrawText:No error text is available."},
        {caught([] { IException::throwMessageError(1, here, "no such file", "Group"); }), "Group",
         1, "IInvalidRequest", "Unable to load text from message file."},
    };
    for (const auto& each : cases) {
        check::Case row(each.text);
        CHECK_EQUAL(each.exception.errorCodeGroup(), each.group);
        CHECK_EQUAL(each.exception.errorId(), each.id);
        CHECK_EQUAL(each.exception.text(0), each.name);
        CHECK_EQUAL(each.exception.text(1), each.text);
        CHECK_EQUAL(each.exception.locationAtIndex(0)->lineNumber(), 12);
    }
}

// Lies outside the test because the hooks are plain function pointers, and their lambdas can't
// capture anything.
static uint32_t windowError = 0x1001;

TEST("an error of the window system is taken with its text")
{
    static constexpr WindowHooks hooks = {
        nullptr, [](uint32_t) { return std::exchange(windowError, 0); },
        [](uint32_t) { return windowError ? "There is no such window." : nullptr; }};
    const WindowHooks* before = windowHooks();
    setWindowHooks(&hooks);
    // Declared in this order on purpose: the first object uses the error up, so the second finds 0
    // and has nothing to tell.
    IGUIErrorInfo error("WinShowWindow"), none;
    CHECK_EQUAL(error.text(), "WinShowWindow:There is no such window.");
    CHECK_EQUAL(error.errorId(), 0x1001);
    CHECK(error.isAvailable() && !none.isAvailable());
    CHECK_EQUAL(none.text(), "No error text is available.");
    setWindowHooks(before);
}

TEST("the error of a C function is told with its name")
{
    errno = ENOENT;
    IStandardCErrorInfo error("fopen");
    CHECK_EQUAL(error.errorId(), ENOENT);
    // The wording belongs to the host's C library, so only the prefix is compared, and the length
    // shows that something follows it.
    CHECK(error.isAvailable() && std::strncmp(error, "fopen:", 6) == 0 && std::strlen(error) > 7);

    // The number doesn't fit an int, which sets the error of the run time library. That one is
    // kept apart from errno and has its own numbers and texts, where 2 is a result that is too
    // large.
    IString("99999999999999999999").asInt();
    IStandardCErrorInfo ofRunTime("strtol", ICLibrary::runTime);
    CHECK_EQUAL(ofRunTime.errorId(), 2);
    CHECK_EQUAL(ofRunTime.text(), "strtol:The result is too large.");
}

TEST("exceptions are logged when they are thrown")
{
    // Taken before the log replaces it, for the call of logException() further down.
    IExceptionTraceFn& before = IException::traceFunction();
    Log log;
    IException exception = caught([] { IException::throwAssertionFailure("a<b", here); });
    CHECK_EQUAL(log.text, "IAssertionFailure exception thrown.\n   function: function()\n"
                          "   file: file\n   line: 12\n   Error Id is unavailable.\n"
                          "   Error Code group is Other Error Group\n   Exception text is:\n"
                          "      a<b\n");
    CHECK_EQUAL(log.reports, 1);

    log.text = "";
    IException bare(nullptr, 5);
    // Nothing is known now but the number, so each missing part must be reported as unavailable.
    bare.setErrorCodeGroup(nullptr);
    bare.logExceptionData();
    CHECK_EQUAL(log.text,
                "\nIException exception thrown.\n   Location information is unavailable.\n"
                "   Error Id is 5\n    Error Code group is unavailable.\n"
                "   Exception text is unavailable.\n");
    const IString report = log.text;
    // Although asked through the former function, the report reaches the log, because it is
    // written to the function that is set at the time. The text therefore holds the same report
    // twice.
    before.logException(bare);
    CHECK_EQUAL(log.text, report + report);

    log.text = "";
    IException longGroup("older");
    // Makes 5000 letters, which must come through uncut. The texts are reported from oldest to
    // newest, the reverse of how text() counts.
    const IString group(nullptr, 5000, 'g');
    longGroup.setErrorCodeGroup(group);
    longGroup.addText("newer");
    longGroup.logExceptionData();
    CHECK(log.text.includes(group));
    CHECK(log.text.indexOf("      older") < log.text.indexOf("      newer"));
}

// Both exceptions are caught, so only their reports can reach the output: the first by the trace
// function that the process starts with, the second by the standard one.
CHILD(failsQuietly)
{
    caught([] { IException::assertState("first", here); });
    IException::setTraceFunction(IExceptionTraceFn::standard);
    caught([] { IException::assertState("second", here); });
    return 0;
}

TEST("reports go to the trace, or to standard error when the program wants it")
{
    check::Ending ending = check::run(failsQuietly);
    CHECK(!ending.wrote("first") && ending.wrote("      This condition does not hold: second\n"));

    // These settings send the trace to the output, where even the first report shows up, each line
    // led by ">".
    const char* const variables[] = {"ORVIK_TRACETO=OUT", "ORVIK_TRACE=NOPREFIX", nullptr};
    CHECK(check::run(failsQuietly, "", variables)
              .wrote(">      This condition does not hold: first\n"));
}

// What operator new calls when there is no memory.
static void runOutOfMemory() { std::get_new_handler()(); }

// The function named in this location is expected in the last words of the program.
CHILD(throwsUncaught) { IException::assertState("row < rows", {"table", "Table::at(int)", 7}); }
TEST("an exception that nobody catches ends the program with its type, text and function")
{
    check::Ending ending = check::run(throwsUncaught);
    CHECK_EQUAL(ending.exitCode, 3);
    CHECK(ending.wrote("IInvalidRequest: This condition does not hold: row < rows\n"
                       "   function: Table::at(int)\n"));
}

// The new handler is called directly, which gives the same throw without using up the memory.
TEST("an allocation that fails throws an IOutOfMemory, also while it is reported")
{
    struct Greedy : Log
    {
        // Runs out of memory again in the middle of the report, and the handler's exception must
        // still arrive whole.
        void write(const char*) override { runOutOfMemory(); }
    };
    // The second round shows that a failed report leaves nothing behind that would spoil the next.
    for (int round = 0; round < 2; ++round) {
        Greedy greedy;
        IException exception = caught(runOutOfMemory);
        CHECK_EQUAL(exception.text(), "IOutOfMemory");
        CHECK_EQUAL(exception.errorId(), 4);
        CHECK_EQUAL(exception.locationAtIndex(0)->functionName(), "ORVIK_Init::newHandler()");
        CHECK(!exception.isRecoverable());
    }
    // Two texts are the exception's own and the name from caught(), so none have piled up from the
    // rounds before.
    CHECK_EQUAL(caught(runOutOfMemory).textCount(), 2);
}

TEST("message texts take inserts, a copy, and a default when there is none")
{
    IMessageText missing(99999, IBase::messageFile());
    CHECK_EQUAL(missing.text(), "Unable to load text from message file.");
    IMessageText copy = missing;
    // The default replaces only a text that couldn't be loaded. Message 154 exists, so there it
    // changes nothing.
    copy.setDefaultText("default");
    CHECK_EQUAL(copy.text(), "default");
    missing = IBase::messageText(154, "5");
    missing.setDefaultText("default");
    CHECK_EQUAL(missing.text(), "There is no item with the number 5.");
    // An insert of 2000 digits must leave the beginning of the message intact; how much of the
    // rest is kept isn't checked.
    missing = IBase::messageText(154, IString(nullptr, 2000, '9'));
    CHECK_EQUAL(IString(missing.text()).occurrencesOf("There is no item with the number 9999"), 1);
}

CHILD(messageFileNames)
{
    std::puts(IBase::messageFile());
    IBase::setMessageFile("OTHER.MSG");
    // Null doesn't bring back the earlier name, so OTHER.MSG stays.
    IBase::setMessageFile(nullptr);
    std::puts(IBase::messageFile());
    return 0;
}

TEST("the message file is the environment's, the library's, or the one that was set")
{
    // The blank is part of the variable's name. It outranks the library's own file name, but a
    // name set by the program outranks both.
    const char* const variables[] = {"ORVIK MSGFILE=MINE.MSG", nullptr};
    CHECK(check::run(messageFileNames).wrote("CORVELMS.MSG\nOTHER.MSG\n"));
    CHECK(check::run(messageFileNames, "", variables).wrote("MINE.MSG\nOTHER.MSG\n"));
}

TEST("debug texts name the class and the address")
{
    CHECK_EQUAL(IBase::version().release, 0x0136);
    CHECK_EQUAL(IBase::version().build, 0x0322);
    char expected[60];
    IHandle handle(7);
    // The address is padded with zeros to 12 hexadecimal digits in capitals.
    std::snprintf(expected, sizeof expected, "IHandle(IBase(@%012lX),handle=7)",
                  reinterpret_cast<unsigned long>(&handle));
    CHECK_EQUAL(handle.asDebugInfo(), expected);
}
