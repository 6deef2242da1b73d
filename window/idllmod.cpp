/*
 * Counts the users of a dynamic library, which the first addRef() loads and the last removeRef()
 * frees.
 */
#include "idllmod.h"
#include "iexcept.hpp"
#include "platform/kernel/modules.h"

IString IDLLModule::asString() const
{
    return "IDLLModule(Name(" + name + "),Handle(" + handle.asString() + "),UseCount(" +
           IString(useCount) + ")";
}

unsigned long IDLLModule::addRef()
{
    if (useCount == 0) {
        char culprit[100];
        ModuleHandle loaded = 0;
        const ReturnCode code = DosLoadModule(culprit, sizeof culprit, name, &loaded);
        if (code != NO_ERROR || !loaded)
            IException::throwSystemError(code, "DosLoadModule : " + name,
                                         {"ireslib1", "IDLLModule::addRef()", __LINE__});
        handle = loaded;
    }
    // Raised only after loading has succeeded, so a failure leaves the count at zero and the next
    // call tries again.
    return ++useCount;
}

unsigned long IDLLModule::removeRef()
{
    if (useCount == 0)
        return 0;
    if (--useCount > 0)
        return useCount;
    // Count and handle are zero before the result is known, so even after a failure addRef() loads
    // anew.
    const ReturnCode code = DosFreeModule(std::exchange(handle, 0));
    if (code != NO_ERROR)
        IException::throwSystemError(code, "DosFreeModule : " + name,
                                     {"ireslib1", "IDLLModule::removeRef()", __LINE__});
    return 0;
}
