// The locale in force.
#pragma once
#include <localeobjects.h>

extern LocaleObject plainLocale;          // "C"
extern const LocaleObject* currentLocale; // changes in setlocale only

extern const uint16_t* const orderOfValues; // of single bytes, for locales without an order

// Makes it the current one. The variables that follow it are set as well.
void installLocale(const LocaleObject* locale);

// What the user's environment names for a category, in UTF-8; null when no module fits.
const LocaleObject* userLocale(int category);
