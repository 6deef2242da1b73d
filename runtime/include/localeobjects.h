/* For C++: the objects behind the functions that follow the locale, one for each category, and one
   that joins them. A locale module is a library NAME.LCL with a function

       extern "C" LocaleObject* instantiate(const RuntimeCallbacks*, const LocaleMirror** mirror);

   which may store its mirror. Each operation gets the object through which it was reached; an int*
   is where it reports an error number. What a module leaves out is as in the "C" locale. */
#ifndef ORVIK_LOCALEOBJECTS_H
#define ORVIK_LOCALEOBJECTS_H
#include <_bind.h>
#include <ctype.h>
#include <langinfo.h>
#include <limits.h>
#include <locale.h>
#include <regex.h>
#include <stdarg.h>
#include <stdint.h>
#include <time.h>
#include <wctype.h>

struct LocaleObject;

enum ObjectType : uint16_t {
    LOCALE_OBJECT = 2,
    CHARMAP_OBJECT,
    CTYPE_OBJECT,
    COLLATE_OBJECT,
    NUMERIC_OBJECT,
    MONETARY_OBJECT,
    TIME_OBJECT,
    RESPONSE_OBJECT,
    SYNTAX_OBJECT,
    TOD_OBJECT,
    CONVERTER_OBJECT = 10, /* between code sets */
};

struct ObjectHeader
{
    static constexpr uint16_t MAGIC = 0x4C43;
    ObjectType type;
    uint16_t magic = MAGIC;
    uint32_t version = 0x00011000;
    uint32_t size = 0;
};

template <class Object>
using InitOperation = void (*)(const Object* object, LocaleObject* locale);
template <class Object>
void initNothing(const Object*, LocaleObject*)
{}

struct CharmapObject
{
    ObjectHeader header = {CHARMAP_OBJECT};
    int (*mbtowc)(const CharmapObject*, wchar_t*, const char*, size_t);
    size_t (*mbstowcs)(const CharmapObject*, wchar_t*, const char*, size_t);
    int (*wctomb)(const CharmapObject*, char*, wchar_t);
    size_t (*wcstombs)(const CharmapObject*, char*, const wchar_t*, size_t);
    int (*mblen)(const CharmapObject*, const char*, size_t);
    int (*wcswidth)(const CharmapObject*, const wchar_t*, size_t, int*);
    int (*wcwidth)(const CharmapObject*, wchar_t);
    int (*_csid)(const CharmapObject*, const char*);
    int (*_wcsid)(const CharmapObject*, wchar_t);
    int (*mbsinit)(const CharmapObject*, const mbstate_t*);
    size_t (*mbrlen)(const CharmapObject*, int*, const char*, size_t, mbstate_t*);
    size_t (*mbrtowc)(const CharmapObject*, int*, wchar_t*, const char*, size_t, mbstate_t*);
    size_t (*wcrtomb)(const CharmapObject*, int*, char*, wchar_t, mbstate_t*);
    size_t (*mbsrtowcs)(const CharmapObject*, int*, wchar_t*, const char**, size_t, mbstate_t*);
    size_t (*wcsrtombs)(const CharmapObject*, int*, char*, const wchar_t**, size_t, mbstate_t*);
    InitOperation<CharmapObject> init;
    void* data = nullptr;
    const char* codeSet;
    int32_t longest; /* bytes of a character */
    int32_t shortest = 1;
    int32_t width = 1;
    const uint8_t* codeSetIds = nullptr; /* for each wide character */
};

struct CharacterClass
{
    const char* name;
    uint32_t mask;
    const wchar_t* members; /* in rising order */
    int32_t count;
};

struct CtypeObject
{
    ObjectHeader header = {CTYPE_OBJECT};
    wint_t (*towupper)(const CtypeObject*, wint_t);
    wint_t (*towlower)(const CtypeObject*, wint_t);
    wctype_t (*wctype)(const CtypeObject*, const char*);
    int (*iswctype)(const CtypeObject*, wint_t, wctype_t);
    InitOperation<CtypeObject> init = initNothing;
    void* data = nullptr;
    uint16_t smallest = 0, largest; /* wide characters */
    /* Blocks of 256 entries, chosen by an index for the high byte. Block 0 is not used: there the
       tables of the single bytes serve, and characters above them have no class and no case. */
    const uint8_t* upperIndex = nullptr;
    const uint8_t* lowerIndex = nullptr;
    const uint16_t* upper = nullptr;
    const uint16_t* lower = nullptr;
    const uint16_t* byteClasses;               /* as _ctype */
    const uint16_t* moreByteClasses = nullptr; /* the upper half of their masks */
    const uint32_t* masks = nullptr;
    const uint8_t* classIndex = nullptr;
    int32_t classCount;
    const CharacterClass* classes;
};

/* One weight for each order, then the one by which regular expressions know a character */
union CollatingWeights
{
    uint16_t few[2];      /* when there is one order at most */
    const uint16_t* many; /* when there are more */
};

/* Several characters that collate as one. A character's own list leaves out the first of them. */
struct CollatingElement
{
    const char* text;
    CollatingWeights weights;
    uint16_t value; /* above those of all characters */
    uint16_t start; /* in the order table */
    uint16_t equals;
};

struct CollatingCharacter
{
    CollatingWeights weights;
    const CollatingElement* elements; /* that begin with this character, ended by a null text */
    uint16_t start;                   /* in the order table */
    uint16_t equals; /* how many collate the same, 0 for a character that does not collate */
};

#pragma GCC visibility push(default)
int compileExpression(const struct CollateObject*, regex_t*, const char*, int);
size_t describeError(const CollateObject*, int, const regex_t*, char*, size_t);
int searchText(const CollateObject*, const regex_t*, const char*, size_t, regmatch_t*, int);
void freeExpression(const CollateObject*, regex_t*);
#pragma GCC visibility pop
struct CollateObject
{
    ObjectHeader header = {COLLATE_OBJECT};
    int (*strcoll)(const CollateObject*, const char*, const char*, int*);
    size_t (*strxfrm)(const CollateObject*, char*, const char*, size_t, int*);
    int (*wcscoll)(const CollateObject*, const wchar_t*, const wchar_t*, int*);
    size_t (*wcsxfrm)(const CollateObject*, wchar_t*, const wchar_t*, size_t, int*);
    void* unused = nullptr;
    int (*regcomp)(const CollateObject*, regex_t*, const char*, int) = compileExpression;
    size_t (*regerror)(const CollateObject*, int, const regex_t*, char*, size_t) = describeError;
    int (*regexec)(const CollateObject*, const regex_t*, const char*, size_t, regmatch_t*,
                   int) = searchText;
    void (*regfree)(const CollateObject*, regex_t*) = freeExpression;
    InitOperation<CollateObject> init = initNothing;
    const void* data = nullptr;
    uint8_t orders = 0;
    uint32_t word = 1;
    uint16_t smallest = 0, largest = 255; /* characters */
    uint16_t smallestWeight = 0, largestWeight = 255;
    const CollatingCharacter* characters = nullptr;
    uint32_t moreWords[2] = {};
    uint16_t elementCount = 0;
    const CollatingElement* elements = nullptr;
    const uint16_t* order; /* values as they collate */
    int32_t orderLength = 256;
};

#pragma GCC visibility push(default)

void initNumeric(const struct NumericObject*, LocaleObject*);
struct NumericObject
{
    ObjectHeader header = {NUMERIC_OBJECT};
    InitOperation<NumericObject> init = initNumeric;
    void* data = nullptr;
    const char* decimalPoint = ".";
    const char* separator = "";
    const char* grouping = "";
};

struct MoneyStyle
{
    char symbolPrecedes = CHAR_MAX, space = CHAR_MAX;
};
long formatMoney(const struct MonetaryObject*, char*, size_t, const char*, va_list*);
void initMonetary(const MonetaryObject*, LocaleObject*);
struct MonetaryObject
{
    ObjectHeader header = {MONETARY_OBJECT};
    long (*strfmon)(const MonetaryObject*, char*, size_t, const char*, va_list*) = formatMoney;
    InitOperation<MonetaryObject> init = initMonetary;
    void* data = nullptr;
    const char* internationalSymbol = "";
    const char* symbol = "";
    const char* decimalPoint = "";
    const char* separator = "";
    const char* grouping = "";
    const char* positiveSign = "";
    const char* negativeSign = "";
    char internationalDigits = CHAR_MAX, digits = CHAR_MAX; /* of the fraction */
    MoneyStyle positive = {}, negative = {};
    char positiveSignPlace = CHAR_MAX, negativeSignPlace = CHAR_MAX;
    const char* otherNegativeSign = "";
    const char* otherPositiveSign = "";
    const char* leftParenthesis = "";
    const char* rightParenthesis = "";
};

extern struct dtconv timeRecord;
size_t formatTime(const struct TimeObject*, const struct TodObject*, char*, size_t, const char*,
                  const struct tm*);
char* parseTime(const TimeObject*, const char*, const char*, struct tm*);
size_t formatWideTime(const TimeObject*, wchar_t*, size_t, const wchar_t*, const struct tm*, int*);
void initTime(const TimeObject*, LocaleObject*);
struct dtconv* timeConventions(const TimeObject*);
struct TimeObject
{
    ObjectHeader header = {TIME_OBJECT};
    size_t (*strftime)(const TimeObject*, const TodObject*, char*, size_t, const char*,
                       const struct tm*) = formatTime;
    char* (*strptime)(const TimeObject*, const char*, const char*, struct tm*) = parseTime;
    size_t (*wcsftime)(const TimeObject*, wchar_t*, size_t, const wchar_t*, const struct tm*,
                       int*) = formatWideTime;
    InitOperation<TimeObject> init = initTime;
    void* data = nullptr;
    struct dtconv* (*localdtconv)(const TimeObject*) = timeConventions;
    const char* dateFormat = "%m/%d/%y";
    const char* timeFormat = "%H:%M:%S";
    const char* dateTimeFormat = "%a %b %d %H:%M:%S %Y";
    const char* halfDayFormat = "%I:%M:%S %p";
    const char* shortDays[7] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
    const char* days[7] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                           "Thursday", "Friday", "Saturday"};
    const char* shortMonths[12] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                   "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    const char* months[12] = {"January",   "February", "March",    "April",
                              "May",       "June",     "July",     "August",
                              "September", "October",  "November", "December"};
    const char* halves[2] = {"AM", "PM"};
    const char* eras = "";
    const char* eraYearFormat = "";
    const char* eraDateFormat = "";
    const char* const* digits = nullptr; /* texts for the numbers from 0 */
    int16_t digitCount = 0;
    struct dtconv* record = &timeRecord;
};

int matchResponse(const struct ResponseObject*, const char*);
void initResponse(const ResponseObject*, LocaleObject*);
struct ResponseObject
{
    ObjectHeader header = {RESPONSE_OBJECT};
    int (*_rpmatch)(const ResponseObject*, const char*) = matchResponse;
    InitOperation<ResponseObject> init = initResponse;
    void* data = nullptr;
    const char* yes = "[yY][[:alpha:]]*";
    const char* no = "[nN][[:alpha:]]*";
};

struct SyntaxObject
{
    ObjectHeader header = {SYNTAX_OBJECT};
    InitOperation<SyntaxObject> init = initNothing;
    void* data = nullptr;
    const char* codeSet = "Mirex-850";
    const char* characters[13] = {"\\", "}", "{", "]", "[", "^", "~", "!", "#", "|", "$", "@", "`"};
};

/* A zone with its rule for daylight saving time. A week of 0 makes the day one of the month; week n
   means the nth such weekday, from 0 for Sunday, and a negative one counts from the month's end. */
struct TodRule
{
    int32_t minutesWest;
    const char* standardName;
    const char* daylightName; /* null or empty without daylight saving time */
    int32_t startMonth, endMonth;
    int32_t startWeek, endWeek;
    int32_t startDay, endDay;
    int32_t startTime, endTime; /* seconds after midnight */
    int32_t shift;              /* seconds */
};

struct TodObject
{
    ObjectHeader header = {TOD_OBJECT};
    InitOperation<TodObject> init = initNothing;
    void* data = nullptr;
    TodRule rule;
    const char* utc = "UTC";
};

char* localeItem(const LocaleObject*, int);
struct lconv* numberConventions(const LocaleObject*);
void initLocale(LocaleObject*);

/* What the run time brings. Its time zone is the one that TZ names, or the machine's. */
extern const CharmapObject doubleByteCharmap, unicodeCharmap;
extern const CtypeObject plainCtype, unicodeCtype;
extern const CollateObject plainCollate, letterCollate;
extern const MonetaryObject plainMonetary;
extern const NumericObject plainNumeric;
extern const ResponseObject plainResponse;
extern const TimeObject plainTime;
extern const TodObject ownZone;
extern const SyntaxObject plainSyntax;

struct LocaleObject
{
    static constexpr int ITEMS = CRNCYSTR + 1;
    ObjectHeader header = {LOCALE_OBJECT};
    char* (*nl_langinfo)(const LocaleObject*, int) = localeItem;
    struct lconv* (*localeconv)(const LocaleObject*) = numberConventions;
    void (*init)(LocaleObject*) = initLocale;
    void* data = nullptr;
    const char* items[ITEMS] = {""};
    struct lconv* conventions = &ownConventions;
    const CharmapObject* charmap = &doubleByteCharmap;
    const CollateObject* collate = &plainCollate;
    const CtypeObject* ctype = &plainCtype;
    const MonetaryObject* monetary = &plainMonetary;
    const NumericObject* numeric = &plainNumeric;
    const ResponseObject* response = &plainResponse;
    const TimeObject* time = &plainTime;
    const TodObject* tod = &ownZone;
    const SyntaxObject* syntax = &plainSyntax;
    struct lconv ownConventions = {};
};
#pragma GCC visibility pop

/* What a locale module is given and gives back from its function "instantiate". */
struct RuntimeCallbacks
{
    void* (*malloc)(size_t);
    void (*free)(void*);
    char* (*_fcvt)(double, int, int*, int*);
    int (*atoi)(const char*);
    void* processData;
};

/* Variables of the module that follow the current locale. */
struct LocaleMirror
{
    const LocaleObject** locale;
    const CtypeObject** ctype;
    const CharmapObject** charmap;
    const CollateObject** collate;
    const MonetaryObject** monetary;
    const NumericObject** numeric;
    const TimeObject** time;
    const ResponseObject** response;
    const SyntaxObject** syntax;
    const TodObject** tod;
    const unsigned short** byteClasses;
    const unsigned char** upperIndex;
    const unsigned char** lowerIndex;
    const unsigned short** upper;
    const unsigned short** lower;
    const unsigned char** classIndex;
    const unsigned short** moreByteClasses;
    const unsigned** masks;
    int* longestCharacter;
};
using InstantiateLocale = LocaleObject* (*)(const RuntimeCallbacks*, const LocaleMirror**);

#endif
