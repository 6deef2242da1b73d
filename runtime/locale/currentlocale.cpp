// The "C" locale's objects, and the variables that follow the current locale.
#include "runtime/locale/currentlocale.hpp"
#include "runtime/core/localetext.hpp"
#include <stdlib.h>

// Nothing is given for these, so the "C" locale consists of the defaults in their types.
constinit const TimeObject plainTime;
constinit const NumericObject plainNumeric;
constinit const MonetaryObject plainMonetary;
constinit const ResponseObject plainResponse;
constinit const SyntaxObject plainSyntax;
constinit const TodObject ownZone = {
    .rule = {.minutesWest = 300,
             .standardName = "EST",
             .daylightName = "EDT",
             .startMonth = 4,
             .endMonth = 10,
             .startWeek = 1,
             .endWeek = -1,
             .startTime = 3600,
             .endTime = 7200,
             .shift = 3600},
};

// constinit has these ready before any constructor runs, so code in constructors can already rely
// on a locale.
constinit LocaleObject plainLocale;
constinit const LocaleObject* currentLocale = &plainLocale;

// These starting values hold until the first installLocale. The null indexes go with _ctype's
// plain table, which has no blocks.
constinit NumberStyle numberStyle = {'.', "", ""};
constinit int _mb_cur_max = 2;
constinit const unsigned char* _ctype_upperidx = nullptr;
constinit const unsigned char* _ctype_loweridx = nullptr;
constinit const unsigned char* _ctype_ctypeidx = nullptr;
constinit const unsigned short* _ctype_upper = nullptr;
constinit const unsigned short* _ctype_lower = nullptr;
constinit const unsigned short* _ctype_cmask = nullptr;
constinit const unsigned* _ctype_mask = nullptr;

// Copies pointers and not tables, so a locale's objects must live at least as long as it is the
// current one. A new variable that mirrors the locale has to be set here or in installLocale, or
// it keeps the old locale's value.
static void followCharacters(const CtypeObject& ctype, const CharmapObject& charmap)
{
    _ctype = ctype.byteClasses;
    _ctype_upperidx = ctype.upperIndex;
    _ctype_loweridx = ctype.lowerIndex;
    _ctype_ctypeidx = ctype.classIndex;
    _ctype_upper = ctype.upper;
    _ctype_lower = ctype.lower;
    _ctype_cmask = ctype.moreByteClasses;
    _ctype_mask = ctype.masks;
    _mb_cur_max = charmap.longest;
}

void installLocale(const LocaleObject* locale)
{
    currentLocale = locale;
    followCharacters(*locale->ctype, *locale->charmap);
    // Only the first byte of the decimal point is taken, while separator and grouping stay
    // pointers into the locale.
    numberStyle = {*locale->numeric->decimalPoint, locale->numeric->separator,
                   locale->numeric->grouping};
}
