// The order of texts and the habits of the user's language. Locale modules are the run time's: it
// fills the table when it starts. Without it, and where no module fits, the host's locales answer.
#pragma once
#include "platform/kernel/calls.h"

struct LanguageHabits // in UTF-8
{
    const char *dateFormat, *timeFormat, *decimalPoint, *separator, *currency;
    bool isCurrencyLast;
};

// The first two answer false when no module fits.
struct LanguageHooks
{
    // By the locale that the program has set, else by the user's.
    bool (*compare)(const char* one, const char* other, int* order);
    bool (*queryHabits)(LanguageHabits* habits);
    // As most languages do, for users whose locale the host lacks, too.
    int (*compareLetters)(const char* one, const char* other); // in UTF-8
};

LAYER_CALLS_BEGIN
void setLanguageHooks(const LanguageHooks* hooks);
int compareTexts(const char* one, const char* other);
// What the user's environment names for a category such as "LC_MESSAGES": "de_AT.UTF-8", else "C".
const char* usersLocale(const char* category);
LAYER_CALLS_END
