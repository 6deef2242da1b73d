#include "platform/kernel/characters.h"
#include "platform/kernel/system/hostlocale.h"
#include <algorithm>
#include <cstring>
#include <langinfo.h>
#include <pthread.h>

// The user's habits, from the host's locale or the package's. Texts that do not fit into the
// record's short fields keep their usual value.
static CountryInfo habits = {1, 0, 0, "$", ",", ".", "/", ":", 0, 2, 0, ","};

template <size_t size>
static void take(char (&field)[size], const char* text, size_t length)
{
    if (length && length < size) {
        memcpy(field, text, length);
        field[length] = '\0';
    }
}

template <size_t size>
static void take(char (&field)[size], const char* utf8)
{
    const std::string text = inProcessCodePage(utf8);
    take(field, text.c_str(), text.size());
}

// "%d.%m.%Y" is day, month, year with dots. A conversion may carry a flag before its letter.
static void takeDateForm(const char* form)
{
    const char* first = strchr(form, '%');
    if (!first)
        return;
    first += 1 + strspn(first + 1, "-_0EO");
    if (!*first)
        return;
    if (strchr("yYFGC", *first))
        habits.fsDateFmt = 2;
    else
        habits.fsDateFmt = strchr("de", *first) ? 1 : 0;
    if (*first == 'F')
        take(habits.dateSeparator, "-");
    else if (first[1] && strchr("./-", first[1]))
        take(habits.dateSeparator, first + 1, 1);
}

static bool queryHostHabits(LanguageHabits* its)
{
    const locale_t user = hostLocale();
    if (!user)
        return false;
    const char* currency = nl_langinfo_l(CRNCYSTR, user); // its first character tells the place
    *its = {nl_langinfo_l(D_FMT, user),          nl_langinfo_l(T_FMT, user),
            nl_langinfo_l(RADIXCHAR, user),      nl_langinfo_l(THOUSEP, user),
            *currency ? currency + 1 : currency, *currency == '+'};
    return true;
}

static void readHabits()
{
    LanguageHabits its;
    if (!queryHostHabits(&its) && !queryModuleHabits(&its))
        return;
    takeDateForm(its.dateFormat);
    take(habits.decimalPoint, its.decimalPoint);
    take(habits.currency, its.currency);
    habits.currencyFormat = its.isCurrencyLast;
    habits.timeFormat = strpbrk(its.timeFormat, "Ipr") ? 0 : 1;
    if (*habits.decimalPoint == ',') {
        take(habits.listSeparator, ";");
        take(habits.thousandsSeparator, " "); // the locale's may be a wider character
    }
    take(habits.thousandsSeparator, its.separator);
}

ReturnCode DosQueryCtryInfo(size_t size, const CountryCode* country, CountryInfo* info,
                            size_t* length)
{
    static pthread_once_t isRead = PTHREAD_ONCE_INIT;
    pthread_once(&isRead, readHabits);

    CountryInfo answer = habits;
    if (country && country->country)
        answer.country = country->country;
    if (country && country->codePage)
        answer.codePage = country->codePage;
    else
        DosQueryCp(&answer.codePage);
    *length = std::min(size, sizeof answer);
    memcpy(info, &answer, *length);
    return NO_ERROR;
}
