/*
 * Writes trace lines to a queue, a standard stream or a file. The first call of isTracing reads
 * the environment, and later calls only look at the switch. Constructor, destructor and write pass
 * their text to writeText, which builds all its lines in one block and gives them to send for the
 * current destination. The switches are atomics shared by all threads, while the indentation
 * belongs to each thread, so scopes nest per thread.
 */
#include "itrace.hpp"
#include "istring.hpp"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/threads.h"
#include "runtel.hpp"
#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <mutex>
#include <string_view>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

// Set up at compile time, so that constructors of static objects can trace before other
// initialization has run.
static constinit std::atomic<bool> traceOn = false;
static constinit std::atomic<bool> lineNumbersOn = false;
static constinit std::atomic<bool> prefixOn = false;
static constinit std::atomic<bool> stackColumnOn = false;
static constinit std::atomic<ITrace::Destination> currentDestination = ITrace::queue;
static constinit std::atomic<unsigned> sequenceNumber = 0;
static constinit thread_local int indentation = 0;

// Without the white space around it.
static std::string_view setting(const char* keyWithBlank, const char* keyWithUnderscore)
{
    // The key with the blank wins as soon as it is set, even to an empty value. The view points
    // into the environment and holds only as long as that is not changed.
    const char* value = std::getenv(keyWithBlank);
    if (!value)
        value = std::getenv(keyWithUnderscore);
    std::string_view text = value ? value : "";
    constexpr char whiteSpace[] = " \t\n\v\f\r";
    size_t first = text.find_first_not_of(whiteSpace);
    if (first == text.npos)
        return {};
    return text.substr(first, text.find_last_not_of(whiteSpace) + 1 - first);
}

static bool isWord(std::string_view text, std::string_view word)
{
    // The sizes are compared first, as a view need not end with a null character and "ONE" must
    // not pass for "ON".
    return text.size() == word.size() && strncasecmp(text.data(), word.data(), word.size()) == 0;
}

static ITrace::Destination destinationNamed(std::string_view name)
{
    if (isWord(name, "STDERR") || isWord(name, "ERR"))
        return ITrace::standardError;
    if (isWord(name, "STDOUT") || isWord(name, "OUT"))
        return ITrace::standardOutput;
    return isWord(name, "FILE") ? ITrace::file : ITrace::queue;
}

static void readSettings()
{
    // These defaults come before the settings, so that NOPREFIX can undo the second one.
    lineNumbersOn = true;
    prefixOn = true;

    std::string_view trace = setting("ORVIK TRACE", "ORVIK_TRACE");
    if (isWord(trace, "ON"))
        traceOn = true;
    if (isWord(trace, "NOPREFIX")) {
        traceOn = true;
        prefixOn = false;
    }
    std::string_view destination = setting("ORVIK TRACETO", "ORVIK_TRACETO");
    // The shortest names, ERR and OUT, have three letters. A longer text that is no known name
    // still switches tracing on, with the queue as destination.
    if (destination.size() > 2) {
        traceOn = true;
        currentDestination = destinationNamed(destination);
    }
    std::string_view stack = setting("ORVIK CHECKSTACK", "ORVIK_CHECKSTACK");
    if (isWord(stack, "ON") || isWord(stack, "TRUE"))
        stackColumnOn = true;
}

IBase::Boolean ITrace::isTracing()
{
    // A static local is initialized once, and other threads wait for it, so nobody sees half the
    // settings.
    [[maybe_unused]] static const bool areSettingsRead = (readSettings(), true);
    return traceOn;
}

// Sequence number, process, thread and perhaps what is left of the stack. Answers the length.
static size_t formatPrefix(char* prefix, size_t size, unsigned number)
{
    if (!prefixOn)
        return 0;
    ThreadInfo* thread;
    ProcessInfo* process;
    unsigned processId = DosGetInfoBlocks(&thread, &process) == NO_ERROR ? process->id : 0;
    // The lengths are added up and later used for copying, so both parts must fit whole. With
    // 32-bit ids and a 64-bit stack value they take at most 31 + 22 = 53 of the 80 characters.
    size_t length = runtel::snprintf(prefix, size, "%08u %06u:%02u ", number % 100000000, processId,
                                     currentThreadId());
    if (stackColumnOn)
        length +=
            runtel::snprintf(prefix + length, size - length, " %07lu ", ITrace::remainingStack());
    return length;
}

static void writeToStream(std::FILE* stream, const char* line, size_t length)
{
    std::fwrite(line, 1, length, stream);
    // Gets the line out at once, as a crash would lose what is still buffered.
    std::fflush(stream);
}

// Stays open, as opening it takes longer than writing a line.
class TraceFile
{
public:
    void write(std::string_view name, std::string_view line)
    {
        // Held over the check, the opening and the writing, so no thread can close the file under
        // another's write.
        const std::lock_guard guard(lock);
        // The name is looked up for each line, so a new one opens the new file here.
        if ((name == given && isThere()) || open(name))
            while (::write(file, line.data(), line.size()) < 0 && errno == EINTR)
                ;
    }

private:
    bool open(std::string_view name)
    {
        if (file >= 0)
            close(file);
        given[name.copy(given, sizeof given - 1)] = '\0';
        // Without a file this becomes -1, and the next line tries again. O_APPEND puts each write
        // at the current end, even when other processes write too.
        file = hostPathAsGiven(given, path, sizeof path) == NO_ERROR
                   ? ::open(path, O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0666)
                   : -1;
        // Notes which file was opened, for isThere to compare with what the path names later.
        return file >= 0 && fstat(file, &opened) == 0;
    }
    // Who clears up may have moved or deleted it.
    bool isThere() const
    {
        struct stat named;
        // A file that was renamed and made anew has the same path but another inode, so it is
        // opened again.
        return file >= 0 && stat(path, &named) == 0 && opened.st_ino == named.st_ino &&
               opened.st_dev == named.st_dev;
    }

    std::mutex lock;
    int file = -1;
    struct stat opened
    {};
    char given[PATH_LIMIT] = "", path[PATH_LIMIT] = "";
};

static void writeToFile(const char* line, size_t length)
{
    static constinit TraceFile traceFile;
    const std::string_view name = setting("ORVIK TRACEFILE", "ORVIK_TRACEFILE");
    // Who starts a program with more rights than his own must not choose what it writes to.
    if (!hasMoreRightsThanUser() && !name.empty() && name.size() < PATH_LIMIT)
        traceFile.write(name, {line, length});
}

static void send(const char* line, size_t length)
{
    switch (currentDestination) {
    case ITrace::queue:
        // The text goes in as an argument, so percent signs in it are printed as they are. The
        // queue takes no more than 1024 characters of it.
        traceQueuePrintf("%.*s", 1024, line);
        break;
    case ITrace::standardError:
        writeToStream(stderr, line, length);
        break;
    case ITrace::standardOutput:
        writeToStream(stdout, line, length);
        break;
    case ITrace::file:
        writeToFile(line, length);
        break;
    }
}

// Each line of the text gets the prefix, the indentation and the marker. Reports of failed
// allocations come this way, so this must not throw.
static void writeText(const char* text, size_t length, char marker)
{
    char prefix[80];
    // Taken once, so all lines of a text share one number. It counts on even when the prefix is
    // off.
    size_t prefixLength = formatPrefix(prefix, sizeof prefix, sequenceNumber++);
    size_t leadLength = prefixLength + indentation + 1;
    size_t lineCount = 1 + std::count(text, text + length, '\n');
    // malloc answers null where new would throw. The 2 are for the last newline and the null
    // character: "a\nb" with a lead of 22 needs 2 * 22 + 3 + 2 = 49 bytes.
    char* line = static_cast<char*>(std::malloc(lineCount * leadLength + length + 2));
    if (!line)
        return;

    char* end = line;
    auto putLead = [&] {
        end = std::copy_n(prefix, prefixLength, end);
        end = std::fill_n(end, indentation, ' ');
        *end++ = marker;
    };
    putLead();
    for (const char* character = text; character != text + length; ++character) {
        *end++ = *character;
        if (*character == '\n')
            putLead();
    }
    *end++ = '\n';
    *end = '\0';

    send(line, end - line);
    std::free(line);
}

ITrace::ITrace(const char* functionName, long lineNumber)
{
    if (!isTracing() || !functionName)
        return;
    // Set only when the entry is written, so the destructor leaves the indentation alone for an
    // object that never raised it.
    tracedFunction = functionName;

    IString entry = functionName;
    if (lineNumbersOn && lineNumber > 0)
        entry = entry + "(" + IString(lineNumber) + ")";
    writeText(entry, entry.length(), '+');
    // Raised after the entry line, so that this line stands at the level outside.
    indentation += 2;
}

ITrace::~ITrace()
{
    if (!tracedFunction)
        return;
    // Lowered before the closing line, which then lines up with its entry, and also when tracing
    // was switched off meanwhile. Below 0 it would spoil the length of the lead.
    indentation = std::max(0, indentation - 2);
    if (isTracing())
        writeText(tracedFunction, std::strlen(tracedFunction), '-');
}

void ITrace::write(const char* text)
{
    // Null gives a line with just the marker.
    if (isTracing())
        writeText(text ? text : "", text ? std::strlen(text) : 0, '>');
}

void ITrace::write(const IString& text)
{
    if (isTracing())
        writeText(text, text.length(), '>');
}

void ITrace::enableTrace() { traceOn = true; }
void ITrace::disableTrace() { traceOn = false; }
IBase::Boolean ITrace::isTraceEnabled() { return traceOn; }
void ITrace::enableLineNumbers() { lineNumbersOn = true; }
void ITrace::disableLineNumbers() { lineNumbersOn = false; }
IBase::Boolean ITrace::areLineNumbersEnabled() { return lineNumbersOn; }
void ITrace::enablePrefix() { prefixOn = true; }
void ITrace::disablePrefix() { prefixOn = false; }
IBase::Boolean ITrace::isPrefixEnabled() { return prefixOn; }

void ITrace::sendToQueue() { currentDestination = queue; }
void ITrace::sendToStandardError() { currentDestination = standardError; }
void ITrace::sendToStandardOutput() { currentDestination = standardOutput; }
void ITrace::sendToFile() { currentDestination = file; }
ITrace::Destination ITrace::destination() { return currentDestination; }

unsigned long ITrace::threadId() { return currentThreadId(); }

unsigned long ITrace::remainingStack()
{
    ThreadInfo* thread;
    ProcessInfo* process;
    if (DosGetInfoBlocks(&thread, &process) != NO_ERROR)
        return 0;
    // The stack grows down towards stackBase, so the distance from this frame to it is what is
    // left. Without the thread's data the answer is 0.
    return static_cast<char*>(__builtin_frame_address(0)) - static_cast<char*>(thread->stackBase);
}
