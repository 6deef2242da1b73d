// Bare forms of calls that others need to come up, until their own files are there.
#include "platform/kernel/modules.h"

#define UNTIL_BUILT [[gnu::weak]]

UNTIL_BUILT ReturnCode DosLoadModule(char*, size_t, const char*, ModuleHandle*)
{
    return ERROR_NOT_SUPPORTED;
}
UNTIL_BUILT ReturnCode DosFreeModule(ModuleHandle) { return ERROR_NOT_SUPPORTED; }
