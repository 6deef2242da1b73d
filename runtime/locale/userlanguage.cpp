// What the platform asks about the user's language.
#include "runtime/locale/userlanguage.hpp"
#include "platform/kernel/language.h"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/locale/currentlocale.hpp"
#include "runtime/locale/ownlocale.hpp"

// Null when no module fits.
static const CollateObject* userOrder()
{
    static constinit const CollateObject* order = nullptr;
    static constinit bool isKnown = false;
    if (!__atomic_load_n(&isKnown, __ATOMIC_ACQUIRE)) {
        const LocaleObject* user = inOwnCodePage(userLocale(LC_COLLATE));
        __atomic_store_n(&order, user ? user->collate : nullptr, __ATOMIC_RELAXED);
        __atomic_store_n(&isKnown, true, __ATOMIC_RELEASE);
    }
    return __atomic_load_n(&order, __ATOMIC_RELAXED);
}

// A program whose order is that of "C" has chosen none.
static bool compare(const char* one, const char* other, int* order)
{
    const CollateObject* collate = currentLocale->collate;
    if (collate == &plainCollate)
        collate = userOrder();
    if (collate)
        *order = collate->strcoll(collate, one, other, &crtLocal.error);
    return collate;
}

static bool queryHabits(LanguageHabits* habits)
{
    const LocaleObject* const time = userLocale(LC_TIME);
    const LocaleObject* const numeric = userLocale(LC_NUMERIC);
    const LocaleObject* const monetary = userLocale(LC_MONETARY);
    if (!time || !numeric || !monetary)
        return false;
    *habits = {time->time->dateFormat,         time->time->timeFormat,
               numeric->numeric->decimalPoint, numeric->numeric->separator,
               monetary->monetary->symbol,     !monetary->monetary->positive.symbolPrecedes};
    return true;
}

static int compareLetters(const char* one, const char* other)
{
    return letterCollate.strcoll(&letterCollate, one, other, &crtLocal.error);
}

void startUserLanguage()
{
    static constexpr LanguageHooks hooks = {compare, queryHabits, compareLetters};
    setLanguageHooks(&hooks);
}
