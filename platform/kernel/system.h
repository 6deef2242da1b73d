// Clock, system values, code page, country, message files, console.
#pragma once
#include "platform/kernel/errors.h"
#include <stddef.h>

struct DateTime
{
    uint16_t year;
    uint8_t month, day, weekday, hours, minutes, seconds, hundredths;
    int16_t minutesWest; // of UTC, daylight saving included
};

struct UtcTime
{
    int64_t seconds; // since 1970
    uint32_t nanoseconds;
};

struct ZoneOffset
{
    int32_t secondsWest; // of UTC, daylight saving included
    bool isDaylight;
};

// The host's time zone as it is this year. The names stay.
struct HostZone
{
    int32_t secondsWest;      // of UTC, in standard time
    const char* standardName; // "" for one that is not in use
    const char* daylightName;
};

enum SystemValue : uint32_t {
    QSV_VERSION_MAJOR = 11,
    QSV_VERSION_MINOR,
    QSV_VERSION_REVISION,
    QSV_MS_COUNT,
    QSV_TIME_LOW,
    QSV_BOOT_DRIVE,
    QSV_NUMPROCESSORS,
    QSV_PAGE_SIZE,
};

constexpr uint32_t UTF_8 = 1208; // the process's code page unless it was switched to a classic one
constexpr char32_t UNKNOWN_CHARACTER = 0xFFFD;
constexpr size_t LONGEST_CHARACTERS = 16; // bytes that are written in place of one character

struct CountryCode
{
    uint32_t country, codePage; // zeros mean the process's own
};

// At most 44 bytes: callers give a buffer of that size.
struct CountryInfo
{
    uint32_t country, codePage;
    uint32_t fsDateFmt; // 0 month-day-year, 1 day-month-year, 2 year-month-day
    char currency[5];
    char thousandsSeparator[2];
    char decimalPoint[2];
    char dateSeparator[2];
    char timeSeparator[2];
    uint8_t currencyFormat, currencyDigits, timeFormat;
    char listSeparator[2];
};
static_assert(sizeof(CountryInfo) <= 44);

struct KeyRecord
{
    uint8_t character, scanCode, status;
};
enum KeyStatus : uint8_t { KEY_EXTENDED = 0x02, KEY_COMPLETE = 0x40 };

LAYER_CALLS_BEGIN

ReturnCode DosGetDateTime(DateTime* now);
ReturnCode utcTime(UtcTime* now);
// QSV_MS_COUNT, which doesn't begin anew after 49 days.
int64_t millisecondCount();
// The second that files are marked with when they are written now.
int64_t utcSeconds();
// What the host's time zone says of a moment, in seconds since 1970.
ZoneOffset zoneOffset(int64_t utc);
HostZone hostZone();
// Makes it the one that a value of TZ names; "" means the machine's.
void setHostZone(const char* value);
ReturnCode DosQuerySysInfo(SystemValue first, SystemValue last, uint32_t* values, size_t size);

ReturnCode DosQueryCp(uint32_t* codePage);
// Pairs {first, last} in rising order, ended by a pair of zeros.
ReturnCode DosQueryDBCSEnv(size_t size, const CountryCode* country, uint8_t* ranges);
ReturnCode DosQueryCtryInfo(size_t size, const CountryCode* country, CountryInfo* info,
                            size_t* length);

// The character that a text in the process's code page begins with, and how many bytes it has. A
// byte that begins none counts as an unknown one.
char32_t readProcessCharacter(const char* text, size_t size, size_t* length);
// Answers how many bytes it wrote: none for a character that the code page lacks.
size_t writeProcessCharacter(char32_t character, char* bytes);
size_t writeSimilarCharacters(char32_t character, char* bytes); // or "?"
// How much of a text is left when it is cut at this length, but not inside a character.
size_t wholeCharacters(const char* text, size_t length);

ReturnCode DosGetMessage(const char* const* inserts, uint32_t insertCount, char* buffer,
                         size_t size, uint32_t number, const char* file, size_t* length);

ReturnCode KbdCharIn(KeyRecord* key, uint32_t wait);
ReturnCode KbdPeek(KeyRecord* key);
ReturnCode KbdStringIn(char* buffer, size_t size, size_t* count, uint32_t wait);
ReturnCode VioWrtTTY(const char* text, size_t length);
LAYER_CALLS_END

// Whether the process's text is.
[[gnu::visibility("hidden")]] inline bool isUtf8()
{
    static const bool is = [] {
        uint32_t codePage = UTF_8;
        DosQueryCp(&codePage);
        return codePage == UTF_8;
    }();
    return is;
}
