#pragma once
#include <localeobjects.h>

// The same locale with its texts in the process's code page, if they are in UTF-8 and that is a
// classic one.
const LocaleObject* inOwnCodePage(const LocaleObject* locale);

extern const CharmapObject ownCharmap; // its code set's name is left out
