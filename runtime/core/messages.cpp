/*
 * Fetches numbered messages from message files, fills in their inserts and either writes them to a
 * handle or leaves them in a buffer of the thread. formatMessage does the fetching for both: the
 * print functions give it a buffer on the stack, errorText one from crtLocal. A failed fetch still
 * yields a terminated text, which may be a built-in one or empty. The handle is shared by the
 * whole process and changed by _set_crt_msg_handle.
 */
#include "runtime/core/messages.hpp"
#include "platform/kernel/files.h"
#include "platform/kernel/system.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/numbertext.hpp"
#include <assert.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

enum : size_t {
    PREFIX_LIMIT = 94,
    TEXT_LIMIT = 140,
    // The 2 is for the colon and space after the prefix. Buffers add one byte for the terminator.
    MESSAGE_SIZE = PREFIX_LIMIT + 2 + TEXT_LIMIT,
    LINE_LIMIT = 2000, // of a report: names of files and conditions may be long
};

constexpr uint32_t FIRST_ENTRY = 5000; // message n is the file's entry n + 5000

constexpr int STANDARD_ERROR = 2;
static constinit int messageHandle = STANDARD_ERROR;

void printText(const char* text)
{
    size_t written;
    DosWrite(messageHandle, text, strlen(text), &written);
}

// Writes up to most characters and then the terminator, so it needs room for most + 1. The result
// points at the terminator, which lets calls be chained.
static char* append(char* end, const char* text, size_t most)
{
    while (*text && most--)
        *end++ = *text++;
    *end = '\0';
    return end;
}

static const char* fallbackText(ReturnCode failure)
{
    // Null for success as well as for other failures; formatMessage tells these apart by the code.
    return failure == ERROR_MESSAGE_NOT_FOUND        ? "Message not found in message file."
           : failure == ERROR_MESSAGE_FILE_NOT_FOUND ? "Message file not found."
                                                     : nullptr;
}

static void printFetchFailure(ReturnCode failure)
{
    printText("Internal library error in function: _GetErrMsg");
    printText(failure == ERROR_MESSAGE_TOO_LONG          ? "(1)\n"
              : failure == ERROR_MESSAGE_FILE_UNREADABLE ? "(2)\n"
                                                         : "(3)\n");
}

// Answers where the message goes on.
static char* startMessage(char* buffer, const char* prefix)
{
    return prefix && *prefix ? append(append(buffer, prefix, PREFIX_LIMIT), ": ", 2) : buffer;
}

// The buffer has room for the prefix and as much text as the limit says.
static char* formatMessage(char* buffer, size_t textLimit, int number, const char* prefix,
                           const char* const* inserts, size_t insertCount)
{
    char* text = startMessage(buffer, prefix);
    size_t length = 0;
    ReturnCode code = DosGetMessage(inserts, insertCount, text, textLimit, FIRST_ENTRY + number,
                                    "KWT7.MSG", &length);
    if (const char* fallback = fallbackText(code)) {
        append(text, fallback, TEXT_LIMIT - 1);
        return buffer;
    }
    // The length says where the text ends, so the terminator is set here. It starts at 0 for the
    // case that a failed call leaves it alone.
    text[length] = '\0';
    if (code != NO_ERROR)
        printFetchFailure(code);
    return buffer;
}

void printMessage(int number, const char* const* inserts, size_t insertCount)
{
    char buffer[LINE_LIMIT + 1];
    formatMessage(buffer, LINE_LIMIT, number, nullptr, inserts, insertCount);
    append(buffer + strlen(buffer), "\n", 1);
    printText(buffer);
}

size_t printMessageStart(int number)
{
    char buffer[MESSAGE_SIZE + 1];
    formatMessage(buffer, TEXT_LIMIT, number, nullptr, nullptr, 0);
    printText(buffer);
    return strlen(buffer);
}

void internalError(const char* function, int line)
{
    printMessage(MESSAGE_INTERNAL_ERROR, function, NumberText::decimal(line));
    setFlag(CRT_ABORTING);
    leaveProcess(99);
}

void _assert(const char* expression, const char* file, int line)
{
    printMessage(MESSAGE_ASSERTION, expression, file, NumberText::decimal(line));
    abort();
}

int _set_crt_msg_handle(int handle)
{
    uint32_t type;
    // A handle that is not positive or that the system does not know changes nothing, so such a
    // call just asks for the current one.
    if (handle > 0 && DosQueryHType(handle, &type) == NO_ERROR)
        messageHandle = handle;
    return messageHandle;
}

// False for a code that the platform has no text for.
static bool formatPlatformMessage(char* buffer, const char* prefix)
{
    size_t length;
    return DosGetMessage(nullptr, 0, startMessage(buffer, prefix), TEXT_LIMIT,
                         crtLocal.platformError, "HVX001.MSG", &length) == NO_ERROR;
}

// The text lies in a buffer of the thread. Null without memory.
static char* errorText(char*& buffer, int error, const char* prefix)
{
    if (!ownedBuffer(buffer, MESSAGE_SIZE + 1))
        return nullptr;
    if (error == EPLATFORM && formatPlatformMessage(buffer, prefix))
        return buffer;
    // Also reached when the platform has no text for its code. formatMessage then begins again at
    // the start of the buffer, prefix included.
    auto code = NumberText::decimal(crtLocal.platformError);
    const char* insert = code;
    // The comparison serves as the insert count: 1 for EPLATFORM, whose message shows the
    // platform's code, otherwise 0.
    return formatMessage(buffer, TEXT_LIMIT, error, prefix, &insert, error == EPLATFORM);
}

// Has a buffer apart from that of _strerror, so a text returned here outlasts a call of perror.
char* strerror(int error) { return errorText(crtLocal.numberMessage, error, nullptr); }

char* _strerror(const char* prefix)
{
    char* text = errorText(crtLocal.errorMessage, errno, prefix);
    if (text)
        append(text + strlen(text), "\n", 1);
    return text;
}

void perror(const char* prefix)
{
    // Prints nothing when there is no memory for the text. The output goes through stderr, not
    // through messageHandle.
    if (const char* text = _strerror(prefix))
        fputs(text, stderr);
}
