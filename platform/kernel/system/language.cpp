/*
 * Compares texts and finds the user's locale. The installed hooks are asked for an order first,
 * then the host's locale, which gets UTF-8 text; without that locale the hooks compare letters,
 * and strcmp is the last resort.
 */
#include "platform/kernel/language.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/system/hostlocale.h"
#include <atomic>
#include <cstdlib>
#include <cstring>

static std::atomic<const LanguageHooks*> table;

void setLanguageHooks(const LanguageHooks* hooks) { table = hooks; }

bool queryModuleHabits(LanguageHabits* habits)
{
    // One load serves both test and call, so a change by another thread can't come between them.
    const LanguageHooks* hooks = table;
    return hooks && hooks->queryHabits(habits);
}

locale_t hostLocale()
{
    // Made once, so later changes of the environment have no effect.
    static const locale_t user = newlocale(LC_ALL_MASK, "", nullptr);
    return user;
}

const char* usersLocale(const char* category)
{
    // An empty variable counts as unset.
    for (const char* variable : {"LC_ALL", category, "LANG"})
        if (const char* value = getenv(variable); value && *value)
            return value;
    return "C";
}

static int compareByHost(const char* one, const char* other)
{
    if (hostLocale())
        return strcoll_l(one, other, hostLocale());
    const LanguageHooks* hooks = table;
    return hooks ? hooks->compareLetters(one, other) : strcmp(one, other);
}

int compareTexts(const char* one, const char* other)
{
    const LanguageHooks* hooks = table;
    int order;
    if (hooks && hooks->compare(one, other, &order))
        return order;
    return isUtf8() ? compareByHost(one, other)
                    : compareByHost(inUtf8(one).c_str(), inUtf8(other).c_str());
}
