#include "helpmodule.h"
#include "idynlib.hpp"
#include "platform/kernel/modulenames.h"

void* helpEntryPoint(const char* name)
{
    static IDynamicLinkLibrary& services = *new IDynamicLinkLibrary(HELP_SERVICES);
    return services.procAddress(name);
}
