// What the user's environment names, whatever the program set for itself.
#pragma once
#include "platform/kernel/language.h"
#include <locale.h>

locale_t hostLocale(); // null when the host lacks it
bool queryModuleHabits(LanguageHabits* habits);
