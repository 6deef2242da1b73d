// Dates and times from text.
#include "runtime/locale/currentlocale.hpp"
#include "runtime/locale/era.hpp"
#include "runtime/time/calendar.hpp"
#include "runtime/time/timezone.hpp"
#include <initializer_list>
#include <stdlib.h>
#include <string.h>

namespace {

enum Expansion : unsigned { DATE = 1, TIME = 2, DATE_TIME = 4, HALF_DAY_TIME = 8, ERA_YEAR = 16 };

class TimeReader
{
public:
    TimeReader(const TimeObject& locale, const char* text, struct tm& time)
        : locale(locale), text(text), time(time)
    {}

    // False where the text does not match.
    bool read(TextPart format);
    bool read(const char* format) { return read({format, format + strlen(format)}); }
    const char* position() const { return text; }

private:
    bool convert(char letter);
    bool convertByEra(char letter);
    bool convertInOwnDigits(char letter);
    bool store(char letter, int value);

    void passSpace()
    {
        while (isspace(static_cast<unsigned char>(*text)))
            ++text;
    }
    bool readNumber(int& value);
    bool readNumber(char letter);
    bool pass(const char* word);
    bool pass(TextPart word);
    template <size_t COUNT>
    int readName(const char* const (&names)[COUNT], const char* const (&shortNames)[COUNT]);
    bool readSpaceUpTo(char last);
    bool readHalf();
    bool readZone();
    bool readEraName();
    bool readEraFormat();
    bool expand(Expansion kind, const char* format);

    void setYear(int year)
    {
        time.tm_year = year - 1900;
        hasYear = true;
        completeDate();
    }
    bool setHour(int hour);
    bool adjustHour();
    bool setYearOfEra();
    void completeDate();

    const TimeObject& locale;
    const char* text;
    struct tm& time;
    bool hasYear = false, hasMonth = false, hasDay = false, hasHour = false;
    enum { NO_HALF = -1, MORNING, AFTERNOON };
    int half = NO_HALF;
    Era era = {};
    bool hasEra = false, hasEraYear = false;
    int eraYear = 0;
    unsigned expansions = 0; // that are under way
};

struct Range
{
    char letter;
    int first, last;
};
static constexpr Range ranges[] = {
    {'C', 1, 99},  {'d', 1, 31}, {'e', 1, 31}, {'H', 0, 23}, {'I', 1, 12},
    {'j', 1, 366}, {'m', 1, 12}, {'M', 0, 59}, {'S', 0, 61}, {'U', 0, 53},
    {'W', 0, 53},  {'u', 1, 7},  {'w', 0, 6},  {'y', 0, 99}, {'Y', 0, 9999},
};

static const Range* rangeOf(char letter)
{
    for (const Range& range : ranges)
        if (range.letter == letter)
            return &range;
    return nullptr;
}

bool TimeReader::readNumber(int& value)
{
    constexpr int TOO_MUCH = 100'000'000;
    if (!isdigit(static_cast<unsigned char>(*text)))
        return false;
    for (value = 0; isdigit(static_cast<unsigned char>(*text)); ++text)
        if (value < TOO_MUCH)
            value = value * 10 + (*text - '0');
    return true;
}

bool TimeReader::readNumber(char letter)
{
    int value;
    return readNumber(value) && store(letter, value);
}

// Where the text goes on behind a word, in any case; null when it begins otherwise.
static const char* behind(const char* text, TextPart word)
{
    wchar_t character, expected;
    while (word.begin != word.end) {
        int length = mbtowc(&character, text, MB_LEN_MAX);
        int expectedLength = mbtowc(&expected, word.begin, word.length());
        if (length <= 0 || expectedLength <= 0) {
            // Beyond the wide characters bytes are compared.
            if (*text != *word.begin)
                return nullptr;
            length = expectedLength = 1;
        } else if (towlower(character) != towlower(expected)) {
            return nullptr;
        }
        text += length;
        word.begin += expectedLength;
    }
    return text;
}

bool TimeReader::pass(TextPart word)
{
    const char* end = behind(text, word);
    if (end)
        text = end;
    return end;
}

bool TimeReader::pass(const char* word) { return pass({word, word + strlen(word)}); }

// The longest match counts; of equal ones, the first.
template <size_t COUNT>
int TimeReader::readName(const char* const (&names)[COUNT], const char* const (&shortNames)[COUNT])
{
    const char* longest = text;
    int found = -1;
    for (size_t i = 0; i < COUNT; ++i) {
        auto match = [&](const char* name) { return behind(text, {name, name + strlen(name)}); };
        const char* end = match(names[i]);
        if (!end)
            end = match(shortNames[i]);
        if (end > longest) {
            longest = end;
            found = i;
        }
    }
    text = longest;
    return found;
}

bool TimeReader::readSpaceUpTo(char last)
{
    while (*text != last && isspace(static_cast<unsigned char>(*text)))
        ++text;
    return *text == last && ++text;
}

bool TimeReader::adjustHour()
{
    if (half == MORNING && time.tm_hour > 12)
        return false;
    if (half == MORNING && time.tm_hour == 12)
        time.tm_hour = 0;
    if (half == AFTERNOON && time.tm_hour < 12)
        time.tm_hour += 12;
    return true;
}

bool TimeReader::setHour(int hour)
{
    time.tm_hour = hour;
    hasHour = half == NO_HALF;
    bool isPossible = adjustHour();
    half = NO_HALF;
    return isPossible;
}

bool TimeReader::readHalf()
{
    const auto& [morning, afternoon] = locale.halves;
    if (!morning && !afternoon)
        return true;
    if (morning && pass(morning))
        half = MORNING;
    else if (afternoon && pass(afternoon))
        half = AFTERNOON;
    else
        return false;
    if (!hasHour)
        return true;
    hasHour = false;
    return setHour(time.tm_hour);
}

bool TimeReader::readZone()
{
    for (bool isDaylight : {false, true}) {
        const char* name = nameOfZone(isDaylight);
        if (*name && pass(name)) {
            time.tm_isdst = isDaylight;
            return true;
        }
    }
    return false;
}

void TimeReader::completeDate()
{
    if (!hasYear || !hasMonth || !hasDay)
        return;
    time.tm_yday = daysBeforeMonth(time.tm_year + 1900, time.tm_mon) + time.tm_mday - 1;
    hasYear = hasMonth = hasDay = false;
}

bool TimeReader::store(char letter, int value)
{
    const Range* range = rangeOf(letter);
    if (!range || value < range->first || value > range->last)
        return false;
    switch (letter) {
    case 'C':
        setYear(time.tm_year + value * 100);
        return true;
    case 'd':
    case 'e':
        time.tm_mday = value;
        hasDay = true;
        completeDate();
        return true;
    case 'H':
    case 'I':
        return setHour(value);
    case 'j':
        time.tm_yday = value - 1;
        return true;
    case 'm':
        time.tm_mon = value - 1;
        hasMonth = true;
        completeDate();
        return true;
    case 'M':
        time.tm_min = value;
        return true;
    case 'S':
        time.tm_sec = value;
        return true;
    case 'u':
    case 'w':
        time.tm_wday = value % 7;
        return true;
    case 'y':
        setYear(value + 1900);
        return true;
    case 'Y':
        setYear(value);
        return true;
    default:
        return true; // weeks are read only
    }
}

bool TimeReader::expand(Expansion kind, const char* format)
{
    if (expansions & kind)
        return true;
    expansions |= kind;
    bool matches = read(format);
    expansions &= ~kind;
    return matches;
}

bool TimeReader::convert(char letter)
{
    if (letter == '%')
        return *text == '%' && ++text;
    if (letter == 'n' || letter == 't')
        return readSpaceUpTo(letter == 'n' ? '\n' : '\t');

    passSpace();
    int number;
    switch (letter) {
    case 'a':
    case 'A':
        number = readName(locale.days, locale.shortDays);
        return number >= 0 && store('w', number);
    case 'b':
    case 'B':
    case 'h':
        number = readName(locale.months, locale.shortMonths);
        return number >= 0 && store('m', number + 1);
    case 'D':
        return read("%m/%d/%y");
    case 'p':
        return readHalf();
    case 'r':
        return expand(HALF_DAY_TIME, locale.halfDayFormat ?: "%I:%M:%S %p");
    case 'R':
        return read("%H:%M");
    case 'T':
        return read("%H:%M:%S");
    case 'x':
        return expand(DATE, locale.dateFormat);
    case 'X':
        return expand(TIME, locale.timeFormat);
    case 'c':
        return expand(DATE_TIME, locale.dateTimeFormat);
    case 'Z':
        return readZone();
    default:
        return readNumber(letter);
    }
}

// Needs the era's name and the year in it, in either order.
bool TimeReader::setYearOfEra()
{
    if (!hasEra || !hasEraYear)
        return true;
    long year = era.isForwards ? eraYear + era.start.year - era.offset : era.end.year - eraYear;
    bool isPossible =
        era.isForwards ? era.isOpen || year <= era.end.year : era.isOpen || era.start.year <= year;
    if (isPossible)
        setYear(year);
    return isPossible;
}

bool TimeReader::readEraName()
{
    const char* before = text;
    EraList eras(locale.eras);
    hasEra = false;
    while (!hasEra && eras.next(era))
        hasEra = pass(era.name);
    if (hasEra && setYearOfEra())
        return true;
    bool mayBeCentury = hasEra;
    text = before;
    return mayBeCentury && convert('C');
}

bool TimeReader::readEraFormat()
{
    const TimeReader before = *this;
    EraList eras(locale.eras);
    for (Era candidate; eras.next(candidate);) {
        struct tm timeBefore = time;
        expansions |= ERA_YEAR;
        bool matches = read(candidate.format) &&
                       (!hasEra || behind(candidate.name.begin, era.name) == candidate.name.end);
        expansions &= ~ERA_YEAR;
        if (matches) {
            // The first year of an era may be written without a number.
            if (!candidate.isOpen && candidate.start.year == candidate.end.year)
                setYear(candidate.start.year);
            return true;
        }
        time = timeBefore;
        text = before.text;
        era = before.era;
        hasEra = before.hasEra;
        hasEraYear = before.hasEraYear;
    }
    return false;
}

bool TimeReader::convertByEra(char letter)
{
    bool hasEras = locale.eras && *locale.eras;
    bool hasDates = locale.eraDateFormat && *locale.eraDateFormat;
    if (strchr("CyY", letter) && !hasEras)
        return convert(letter);
    passSpace();
    switch (letter) {
    case 'C':
        return readEraName();
    case 'y':
        hasEraYear = readNumber(eraYear);
        return hasEraYear && setYearOfEra();
    case 'Y':
        return expansions & ERA_YEAR || readEraFormat();
    case 'c':
        return hasDates ? expand(DATE_TIME, "%Ex %EX") : convert('c');
    case 'x':
        return hasDates ? expand(DATE, locale.eraDateFormat) : convert('x');
    case 'X':
        return convert('X');
    default:
        return false;
    }
}

// The longest of the locale's own numbers, behind any zeros.
bool TimeReader::convertInOwnDigits(char letter)
{
    if (!letter || !strchr("deHImMSuUWwy", letter))
        return false;
    passSpace();
    const char* const before = text;
    if (locale.digitCount > 0 && locale.digits[0] && *locale.digits[0])
        while (pass(locale.digits[0]))
            ;
    const char* longest = text;
    int value = 0;
    for (int i = 1; i < locale.digitCount; ++i) {
        const char* digits = locale.digits[i];
        const char* end = behind(text, {digits, digits + strlen(digits)});
        if (end > longest) {
            longest = end;
            value = i;
        }
    }
    text = longest;
    return text == before ? convert(letter) : store(letter, value);
}

bool TimeReader::read(TextPart format)
{
    auto passFormatSpace = [&] {
        while (format.begin < format.end && isspace(static_cast<unsigned char>(*format.begin)))
            ++format.begin;
    };
    for (passFormatSpace(); format.begin < format.end && *text; passFormatSpace()) {
        if (*format.begin != '%') {
            passSpace();
            if (*text != *format.begin++)
                return false;
            ++text;
            continue;
        }
        size_t left = format.end - format.begin;
        char kind = left > 1 ? format.begin[1] : '\0';
        bool hasModifier = kind == 'E' || kind == 'O';
        char letter = hasModifier && left > 2 ? format.begin[2] : '\0';
        bool matches = kind == 'E'   ? letter && convertByEra(letter)
                       : kind == 'O' ? convertInOwnDigits(letter)
                                     : kind && convert(kind);
        if (!matches)
            return false;
        format.begin += hasModifier ? 3 : 2;
    }
    return format.begin == format.end;
}

}

char* parseTime(const TimeObject* locale, const char* text, const char* format, struct tm* time)
{
    TimeReader reader(*locale, text, *time);
    return reader.read(format) ? const_cast<char*>(reader.position()) : nullptr;
}

char* strptime(const char* text, const char* format, struct tm* time)
{
    const TimeObject* locale = currentLocale->time;
    return locale->strptime(locale, text, format, time);
}
