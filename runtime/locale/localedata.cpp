// Texts and habits of a locale, and how its objects fill in what the whole locale answers.
#include "runtime/locale/currentlocale.hpp"
#include <stdlib.h>
#include <string.h>

static char* answer(const char* text) { return const_cast<char*>(text); }

template <size_t COUNT>
static void setItems(LocaleObject* locale, int first, const char* const (&texts)[COUNT])
{
    for (const char* text : texts)
        locale->items[first++] = text;
}

void initTime(const TimeObject* time, LocaleObject* locale)
{
    locale->items[D_T_FMT] = time->dateTimeFormat;
    locale->items[D_FMT] = time->dateFormat;
    locale->items[T_FMT] = time->timeFormat;
    locale->items[T_FMT_AMPM] = time->halfDayFormat;
    setItems(locale, AM_STR, time->halves);
    setItems(locale, ABDAY_1, time->shortDays);
    setItems(locale, DAY_1, time->days);
    setItems(locale, ABMON_1, time->shortMonths);
    setItems(locale, MON_1, time->months);
}

void initNumeric(const NumericObject* numeric, LocaleObject* locale)
{
    locale->items[RADIXCHAR] = numeric->decimalPoint;
    locale->items[THOUSEP] = numeric->separator;
    locale->conventions->decimal_point = answer(numeric->decimalPoint);
    locale->conventions->thousands_sep = answer(numeric->separator);
    locale->conventions->grouping = answer(numeric->grouping);
}

void initMonetary(const MonetaryObject* monetary, LocaleObject* locale)
{
    locale->items[CRNCYSTR] = monetary->symbol;
    struct lconv& conventions = *locale->conventions;
    conventions.int_curr_symbol = answer(monetary->internationalSymbol);
    conventions.currency_symbol = answer(monetary->symbol);
    conventions.mon_decimal_point = answer(monetary->decimalPoint);
    conventions.mon_thousands_sep = answer(monetary->separator);
    conventions.mon_grouping = answer(monetary->grouping);
    conventions.positive_sign = answer(monetary->positiveSign);
    conventions.negative_sign = answer(monetary->negativeSign);
    conventions.int_frac_digits = monetary->internationalDigits;
    conventions.frac_digits = monetary->digits;
    conventions.p_cs_precedes = monetary->positive.symbolPrecedes;
    conventions.p_sep_by_space = monetary->positive.space;
    conventions.n_cs_precedes = monetary->negative.symbolPrecedes;
    conventions.n_sep_by_space = monetary->negative.space;
    conventions.p_sign_posn = monetary->positiveSignPlace;
    conventions.n_sign_posn = monetary->negativeSignPlace;
    conventions.left_paren = answer(monetary->leftParenthesis);
    conventions.right_paren = answer(monetary->rightParenthesis);
    conventions.negative_sign_alt = answer(monetary->otherNegativeSign);
    conventions.positive_sign_alt = answer(monetary->otherPositiveSign);
}

void initResponse(const ResponseObject* response, LocaleObject* locale)
{
    locale->items[YESEXPR] = response->yes;
    locale->items[NOEXPR] = response->no;
}

void initLocale(LocaleObject* locale)
{
    locale->charmap->init(locale->charmap, locale);
    locale->collate->init(locale->collate, locale);
    locale->ctype->init(locale->ctype, locale);
    locale->monetary->init(locale->monetary, locale);
    locale->numeric->init(locale->numeric, locale);
    locale->response->init(locale->response, locale);
    locale->time->init(locale->time, locale);
    locale->syntax->init(locale->syntax, locale);
    locale->tod->init(locale->tod, locale);
}

char* localeItem(const LocaleObject* locale, int item)
{
    return item >= 0 && item < LocaleObject::ITEMS ? answer(locale->items[item]) : nullptr;
}

struct lconv* numberConventions(const LocaleObject* locale) { return locale->conventions; }

template <size_t COUNT>
static void copyNames(char* (&to)[COUNT], const char* const (&from)[COUNT])
{
    for (size_t i = 0; i < COUNT; ++i)
        to[i] = answer(from[i]);
}

constinit struct dtconv timeRecord = {};

struct dtconv* timeConventions(const TimeObject* time)
{
    struct dtconv& record = *time->record;
    copyNames(record.abbrev_month_names, time->shortMonths);
    copyNames(record.month_names, time->months);
    copyNames(record.abbrev_day_names, time->shortDays);
    copyNames(record.day_names, time->days);
    record.date_time_format = answer(time->dateTimeFormat);
    record.date_format = answer(time->dateFormat);
    record.time_format = answer(time->timeFormat);
    record.am_string = answer(time->halves[0]);
    record.pm_string = answer(time->halves[1]);
    record.time_format_ampm = answer(time->halfDayFormat);
    return &record;
}

static int characterLength(const char* text)
{
    int length = mblen(text, MB_LEN_MAX);
    return length > 0 ? length : 1;
}

// The expressions list sets of characters and words that an answer may begin with, or with a '$' at
// their end, be.
static bool isListed(const char* expression, const char* answer)
{
    size_t size = strlen(expression);
    bool isWhole = size > 0 && expression[size - 1] == '$';
    auto fits = [&](const char* part, size_t length) {
        return length > 0 && strncmp(answer, part, length) == 0 && !(isWhole && answer[length]);
    };
    for (const char* next = expression; next; next = strchr(next, '|')) {
        next += strspn(next, "|^(");
        bool isSet = *next == '[';
        if (!isSet && fits(next, strcspn(next, "|()[$")))
            return true;
        for (next += isSet; isSet && *next && *next != ']'; next += characterLength(next))
            if (fits(next, characterLength(next)))
                return true;
    }
    return false;
}

int matchResponse(const ResponseObject* response, const char* text)
{
    return isListed(response->yes, text) ? 1 : isListed(response->no, text) ? 0 : -1;
}

char* nl_langinfo(nl_item item) { return currentLocale->nl_langinfo(currentLocale, item); }
struct lconv* localeconv() { return currentLocale->localeconv(currentLocale); }
struct dtconv* localdtconv() { return currentLocale->time->localdtconv(currentLocale->time); }
int _rpmatch(const char* answer)
{
    return currentLocale->response->_rpmatch(currentLocale->response, answer);
}

// The record gives the brackets in another order than the object.
struct syntx* getsyntx()
{
    static constinit struct syntx record = {};
    const SyntaxObject& syntax = *currentLocale->syntax;
    const char* const* of = syntax.characters;
    record = {answer(syntax.codeSet),
              *of[0],
              *of[3],
              *of[4],
              *of[1],
              *of[2],
              *of[5],
              *of[6],
              *of[7],
              *of[8],
              *of[9],
              *of[10],
              *of[11],
              *of[12]};
    return &record;
}
