/*
 * Modules are loaded and freed through the kernel, whose codes answer turns into 0, or -1 with the
 * error set.
 */
#include "platform/kernel/modules.h"
#include "runtime/core/crtlocaldata.hpp"
#include <process.h>

static int answer(ReturnCode code)
{
    if (code == NO_ERROR)
        return 0;
    setPlatformError(code);
    return -1;
}

int _loadmod(const char* name, unsigned long* module)
{
    ModuleHandle handle;
    ReturnCode code = DosLoadModule(nullptr, 0, name, &handle);
    // Kept from answer so that errno becomes ENOMODULE.
    if (code == ERROR_FILE_NOT_FOUND) {
        errno = ENOMODULE;
        return -1;
    }
    // The caller's variable is written on success only.
    if (code == NO_ERROR)
        *module = handle;
    return answer(code);
}

int _freemod(unsigned long module) { return answer(DosFreeModule(module)); }

void* _DosSelToFlat(void* address) { return address; }
void* _DosFlatToSel(void* address) { return address; }
