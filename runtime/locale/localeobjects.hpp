// The objects behind the locale-dependent functions: one for each category, and one that joins
// them. Locale modules are built apart from the run time, so their layout is an interface. Each
// operation gets the object through which it was reached; an int* is where it reports an error
// number. What a locale leaves out is as in the "C" locale.
#pragma once
#include "runtime/core/timezone.hpp"
#include <ctype.h>
#include <langinfo.h>
#include <limits.h>
#include <locale.h>
#include <regex.h>
#include <stdarg.h>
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
    CONVERTER_OBJECT = 10, // between code sets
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
    int32_t longest; // bytes of a character
    int32_t shortest = 1;
    int32_t width = 1;
    const uint8_t* codeSetIds = nullptr; // for each wide character
};

struct CharacterClass
{
    const char* name;
    uint32_t mask;
    const wchar_t* members; // in rising order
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
    uint16_t smallest = 0, largest; // wide characters
    // Blocks of 256 entries, chosen by an index for the high byte. Block 0 is not used: there the
    // tables of the single bytes serve, and characters above them have no class and no case.
    const uint8_t* upperIndex = nullptr;
    const uint8_t* lowerIndex = nullptr;
    const uint16_t* upper = nullptr;
    const uint16_t* lower = nullptr;
    const uint16_t* byteClasses;               // as _ctype
    const uint16_t* moreByteClasses = nullptr; // the upper half of their masks
    const uint32_t* masks = nullptr;
    const uint8_t* classIndex = nullptr;
    int32_t classCount;
    const CharacterClass* classes;
};

struct CollatingElement // of several characters
{
    const char* text; // behind the first character in a character's own list, whole in the object's
    uint16_t value;   // above those of all characters
    uint16_t weight;  // the element's own, by which regular expressions know it
    uint16_t start;   // in the order table
    uint16_t equals;
};

struct CollatingCharacter
{
    uint16_t weights[4];              // as many as there are orders, and the element's own
    const CollatingElement* elements; // that begin with this character, ended by a null text
    uint16_t start;                   // in the order table
    uint16_t equals; // how many collate the same, 0 for a character that does not collate
    uint16_t more;   // where further units begin, for a character that collates as several
};

struct CollatingUnit
{
    uint16_t weights[3];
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
    const CollatingUnit* units = nullptr; // each character's further ones end with zeros
    uint8_t orders = 0;
    uint32_t word = 1;
    uint16_t smallest = 0, largest = 255; // characters
    uint16_t smallestWeight = 0, largestWeight = 255;
    const CollatingCharacter* characters = nullptr;
    uint32_t moreWords[2] = {};
    uint16_t elementCount = 0;
    const CollatingElement* elements = nullptr;
    const uint16_t* order; // values as they collate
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
    char internationalDigits = CHAR_MAX, digits = CHAR_MAX; // of the fraction
    struct Style
    {
        char symbolPrecedes = CHAR_MAX, space = CHAR_MAX;
    } positive, negative;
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
    const char* const* digits = nullptr; // texts for the numbers from 0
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
struct LocaleObject
{
    static constexpr int ITEMS = CRNCYSTR + 1;
    ObjectHeader header = {LOCALE_OBJECT};
    char* (*nl_langinfo)(const LocaleObject*, int) = localeItem;
    struct lconv* (*localeconv)(const LocaleObject*) = numberConventions;
    void (*init)(LocaleObject*) = initLocale;
    void* data = nullptr;
    const char* items[ITEMS] = {""};
    struct lconv* conventions;
    const CharmapObject* charmap;
    const CollateObject* collate;
    const CtypeObject* ctype;
    const MonetaryObject* monetary;
    const NumericObject* numeric;
    const ResponseObject* response;
    const TimeObject* time;
    const TodObject* tod;
    const SyntaxObject* syntax;
};

// What the run time brings. Its time zone is the one that TZ names, or the machine's.
extern const CharmapObject doubleByteCharmap, unicodeCharmap;
extern const CtypeObject plainCtype, unicodeCtype;
extern const CollateObject plainCollate, letterCollate;

// Operations for the tables of collate objects.
int compareByTable(const CollateObject*, const char*, const char*, int*);
int compareWideByTable(const CollateObject*, const wchar_t*, const wchar_t*, int*);
size_t keyByTable(const CollateObject*, char*, const char*, size_t, int*);
size_t wideKeyByTable(const CollateObject*, wchar_t*, const wchar_t*, size_t, int*);
extern const SyntaxObject plainSyntax;
extern const TodObject ownZone;
#pragma GCC visibility pop

// What a locale module is given and gives back from its function "instantiate".
struct RuntimeCallbacks
{
    void* (*malloc)(size_t);
    void (*free)(void*);
    char* (*_fcvt)(double, int, int*, int*);
    int (*atoi)(const char*);
    void* processData;
};

// Variables of the module that follow the current locale.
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
