#include "idynlib_module.h"
#include "iexcept.hpp"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"

IString IDLLModule::asString() const
{
    return "IDLLModule(Name(" + name + "),Handle(" + handle.asString() + "),UseCount(" +
           IString(useCount) + ")";
}

// Names without a folder are looked for in three.
static void throwLoadError(ReturnCode code, const IString& name, const char* fault)
{
    try {
        IException::throwSystemError(code, "DosLoadModule : " + name,
                                     IExceptionLocation::in("ireslib1", "IDLLModule::addRef()"));
    } catch (IException& exception) {
        char folder[PATH_LIMIT];
        if (code == ERROR_FILE_NOT_FOUND && !name.indexOfAnyOf("/\\:") &&
            !installedModulesFolder(folder, sizeof folder))
            exception.appendText(" It is neither beside the program nor in " + IString(folder) +
                                 " or the folder above.");
        if (code == ERROR_BAD_FORMAT)
            exception.appendText(" " + IString(fault));
        throw;
    }
}

unsigned long IDLLModule::addRef()
{
    if (useCount == 0) {
        char fault[PATH_LIMIT] = "";
        ModuleHandle loaded = 0;
        const ReturnCode code = DosLoadModule(fault, sizeof fault, name, &loaded);
        if (code != NO_ERROR || !loaded)
            throwLoadError(code, name, fault);
        handle = loaded;
    }
    return ++useCount;
}

unsigned long IDLLModule::removeRef()
{
    if (useCount == 0)
        return 0;
    if (--useCount > 0)
        return useCount;
    const ReturnCode code = DosFreeModule(std::exchange(handle, 0));
    if (code != NO_ERROR)
        IException::throwSystemError(code, "DosFreeModule : " + name,
                                     IExceptionLocation::in("ireslib1", "IDLLModule::removeRef()"));
    return 0;
}
