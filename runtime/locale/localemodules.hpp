// Locale modules on disk.
#pragma once
#include <localeobjects.h>

struct LoadedLocale
{
    const LocaleObject* locale; // null when no module fits
    const LocaleMirror* mirror; // null when the module has none
};

// "en_US.UTF-8" asks for EN_US\UTF-8.LCL, "en_US" for EN_US.LCL or for the one of the process's
// code page; where there is none for a classic one, the one in UTF-8 is converted. A name with a
// folder is that of a file. Modules stay loaded.
LoadedLocale loadLocale(const char* name);
