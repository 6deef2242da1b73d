/*
 * Captures the last error of the kernel, the window system or the C library as a number and a
 * text. Each constructor fetches a message, falls back to a fixed one, and has setText build the
 * heap string that the base class owns and frees.
 */
#include "ierrinfo.hpp"
#include "platform/kernel/system.h"
#include "platform/kernel/windowhooks.h"
#include "runtel.hpp"
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>

static const char noText[] = "No error text is available.";

ICapturedError::~ICapturedError() { std::free(fullText); }

ICapturedError::operator const char*() const { return fullText; }

const char* ICapturedError::text() const { return fullText; }

unsigned long ICapturedError::errorId() const { return id; }

IBase::Boolean ICapturedError::isAvailable() const { return isFound; }

// Lack of memory may be what is reported: this must not throw.
void ICapturedError::setText(const char* callName, const char* message)
{
    int length = callName ? asprintf(&fullText, "%s:%s", callName, message)
                          : asprintf(&fullText, "%s", message);
    // After a failure asprintf may leave the pointer undefined; null keeps free and text() valid.
    if (length < 0)
        fullText = nullptr;
}

ISystemErrorInfo::ISystemErrorInfo(unsigned long returnCode, const char* callName)
{
    id = returnCode;
    uint32_t bootDrive = 3;
    DosQuerySysInfo(QSV_BOOT_DRIVE, QSV_BOOT_DRIVE, &bootDrive, sizeof bootDrive);
    char file[] = "C:\\HALVEX\\SYSTEM\\HVX001.MSG";
    // Drives count from 1: 3 gives 'A' + 3 - 1, which is 'C'.
    file[0] = static_cast<char>('A' + bootDrive - 1);

    char message[256];
    size_t length;
    isFound = DosGetMessage(nullptr, 0, message, sizeof message, static_cast<uint32_t>(returnCode),
                            file, &length) == NO_ERROR;
    if (isFound) {
        message[length] = '\0';
        // "Not found\r\n" has length 11 and is cut at index 9. The length test keeps shorter
        // messages from being read before their start.
        if (length >= 2 && std::strcmp(message + length - 2, "\r\n") == 0)
            message[length - 2] = '\0';
    }
    setText(callName, isFound ? message : noText);
}

IGUIErrorInfo::IGUIErrorInfo(const char* callName)
{
    const WindowHooks* hooks = windowHooks();
    const char* message = hooks ? hooks->lastErrorText(0) : nullptr;
    setText(callName, message ? message : noText);
    id = hooks ? hooks->lastError(0) : 0;
    // This follows the number, not the message: an error without a text is still available, with
    // noText.
    isFound = id != 0;
}

IStandardCErrorInfo::IStandardCErrorInfo(const char* functionName, ICLibrary library)
{
    const bool isHost = library == ICLibrary::host;
    // Copied at once, since later library calls may change errno. Number and message must come
    // from the same library.
    const int number = isHost ? errno : *runtel::_errno();
    id = number;
    const char* message = isHost ? std::strerror(number) : runtel::strerror(number);
    isFound = *message != '\0';
    setText(functionName, isFound ? message : "No Error text is available");
}
