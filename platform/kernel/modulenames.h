// Services that nobody links: programs load them by these names when they first need them.
#pragma once
#include "platform/kernel/modules.h"

inline constexpr char HELP_SERVICES[] = "PANELHLP";
inline constexpr char BIDI_SERVICES[] = "PANELBID";
inline constexpr char SHAPING_SERVICES[] = "PANELSHP";
inline constexpr char THAI_SERVICES[] = "PANELTHA";
inline constexpr char MULTIMEDIA_CONTROLS[] = "PANELMMC";
inline constexpr char MEDIA_SERVICES[] = "PANELMED";

// What one of them offers under a name, or null where it is missing.
inline void* findService(const char* moduleName, const char* name)
{
    ModuleHandle module = 0;
    void* address = nullptr;
    if (!DosLoadModule(nullptr, 0, moduleName, &module))
        DosQueryProcAddr(module, 0, name, &address);
    return address;
}
