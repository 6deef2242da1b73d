#include "ierrinfo.hpp"
#include "platform/kernel/system.h"
#include "platform/kernel/windowhooks.h"
#include <cerrno>
#include <cstdlib>
#include <cstring>

static const char noText[] = "No error text is available.";

ICapturedError::~ICapturedError() { std::free(fullText); }

ICapturedError::operator const char*() const { return fullText; }

const char* ICapturedError::text() const { return fullText; }

unsigned long ICapturedError::errorId() const { return id; }

IBase::Boolean ICapturedError::isAvailable() const { return isFound; }

// Lack of memory may be what is reported: this must not throw.
void ICapturedError::capture(unsigned long errorId, const char* callName, const char* message)
{
    id = errorId;
    if (!callName) {
        fullText = strdup(message);
        return;
    }
    size_t nameLength = std::strlen(callName);
    fullText = static_cast<char*>(std::malloc(nameLength + 1 + std::strlen(message) + 1));
    if (!fullText)
        return;
    std::memcpy(fullText, callName, nameLength);
    fullText[nameLength] = ':';
    std::strcpy(fullText + nameLength + 1, message);
}

ISystemErrorInfo::ISystemErrorInfo(unsigned long returnCode, const char* callName)
{
    uint32_t bootDrive = 3;
    DosQuerySysInfo(QSV_BOOT_DRIVE, QSV_BOOT_DRIVE, &bootDrive, sizeof bootDrive);
    char file[] = "C:\\HALVEX\\SYSTEM\\HVX001.MSG";
    file[0] = static_cast<char>('A' + bootDrive - 1);

    char message[256];
    size_t length;
    isFound = DosGetMessage(nullptr, 0, message, sizeof message, static_cast<uint32_t>(returnCode),
                            file, &length) == NO_ERROR;
    if (isFound) {
        message[length] = '\0';
        if (length >= 2 && std::strcmp(message + length - 2, "\r\n") == 0)
            message[length - 2] = '\0';
    }
    capture(returnCode, callName, isFound ? message : noText);
}

IGUIErrorInfo::IGUIErrorInfo(const char* callName)
{
    const WindowHooks* hooks = windowHooks();
    const char* message = hooks ? hooks->lastErrorText(0) : nullptr;
    capture(0, callName, message ? message : noText);
}

IStandardCErrorInfo::IStandardCErrorInfo(const char* functionName)
{
    int number = errno;
    const char* message = std::strerror(number);
    isFound = *message != '\0';
    capture(number, functionName, isFound ? message : "No Error text is available");
}
