// Bare forms of calls that others need to come up, until their own files are there.
#include "platform/kernel/exceptions.h"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/requests.h"

#define UNTIL_BUILT [[gnu::weak]]

UNTIL_BUILT void takeSignals(ucontext_t&) {}
UNTIL_BUILT ReturnCode DosSetSignalExceptionFocus(uint32_t) { return NO_ERROR; }
UNTIL_BUILT ReturnCode DosAcknowledgeSignalException(uintptr_t) { return NO_ERROR; }
UNTIL_BUILT ReturnCode DosSearchPath(uint32_t, const char*, const char*, char*, size_t)
{
    return ERROR_FILE_NOT_FOUND;
}
UNTIL_BUILT ReturnCode DosFindFirst(const char*, FileInfo*) { return ERROR_FILE_NOT_FOUND; }
UNTIL_BUILT ReturnCode DosLoadModule(char*, size_t, const char*, ModuleHandle*)
{
    return ERROR_NOT_SUPPORTED;
}
UNTIL_BUILT ReturnCode DosFreeModule(ModuleHandle) { return ERROR_NOT_SUPPORTED; }
