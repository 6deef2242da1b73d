// Dates and times as text.
#include "runtime/locale/currentlocale.hpp"
#include "runtime/locale/era.hpp"
#include "runtime/locale/leadbytes.hpp"
#include "runtime/time/timezone.hpp"
#include <stdlib.h>
#include <string.h>

namespace {

// Formats that must not end up within themselves.
enum Expansion : unsigned {
    // One bit for each kind of expansion, so that several can be under way at once, one within
    // another.
    DATE = 0x1,
    TIME = 0x2,
    DATE_TIME = 0x4,
    HALF_DAY_TIME = 0x8,
    ERA_DATE = 0x10,
    ERA_TIME = 0x20,
    ERA_DATE_TIME = 0x40,
    ERA_YEAR = 0x80,
};

// Writes a time into a buffer as a format demands. write hands each conversion to one of the
// convert methods, and these may call expand, which runs write again on a format of the locale.
// All levels share next, end and isFull, so a lack of room found deep inside stops the outer loops
// too.
class TimeWriter
{
public:
    // One byte is set aside for the terminating zero, so size must be at least 1.
    TimeWriter(const TimeObject& locale, const struct tm& time, char* text, size_t size)
        : locale(locale), time(time), begin(text), next(text), end(text + size - 1)
    {}

    void write(TextPart format);
    void write(const char* format) { write({format, format + strlen(format)}); }
    size_t finish()
    {
        *next = '\0';
        // A text that fills the buffer exactly still counts: isFull is set only when a further
        // byte finds no room.
        return isFull ? 0 : next - begin;
    }

private:
    bool convert(char letter);
    bool convertByEra(char letter);
    bool convertInOwnDigits(char letter);

    void put(char byte)
    {
        if (next == end)
            isFull = true;
        else
            *next++ = byte;
    }
    void put(const char* text)
    {
        // A null text writes nothing, so a name that the locale lacks simply drops out.
        for (; text && *text && !isFull; ++text)
            put(*text);
    }
    void put(TextPart text)
    {
        for (; text.begin != text.end && !isFull; ++text.begin)
            put(*text.begin);
    }
    template <size_t COUNT>
    void putName(const char* const (&names)[COUNT], int number)
    {
        put(number >= 0 && number < int{COUNT} ? names[number] : "?");
    }
    // Keeps the last digits of a number that has more.
    void putNumber(long value, int digits, char filler = '0');
    void putDecimal(long value);
    // With a digitCount of 0 this is false for every value, and the plain digits are used.
    bool hasOwnDigits(long value) const { return value >= 0 && value < locale.digitCount; }
    void putInOwnDigits(long value, char letter);
    void expand(Expansion kind, const char* format)
    {
        expand(kind, {format, format + strlen(format)});
    }
    void expand(Expansion kind, TextPart format);
    void putEraYear();

    // Hours 0 and 12 both give 12, and 13 gives 1.
    int halfDayHour() const { return time.tm_hour > 12 ? time.tm_hour - 12 : time.tm_hour ?: 12; }
    // Days before the first Sunday are in week 0. In a year that begins on a Wednesday, January 4
    // gives (3 + 7 - 6) / 7 = 0 and January 5 gives (4 + 7 - 0) / 7 = 1.
    long weekFromSunday() const { return (time.tm_yday + 7L - time.tm_wday) / 7; }
    // The remainder renumbers the days so that Monday is 0 and Sunday 6, then counts as
    // weekFromSunday does.
    long weekFromMonday() const { return (time.tm_yday + 7L - (time.tm_wday + 6L) % 7) / 7; }
    long weekFromOne() const { return weekFromMonday() ?: 1; }
    EraDate date() const { return {time.tm_year + 1900L, time.tm_mon + 1L, time.tm_mday}; }
    bool findEra(Era& era) const;

    const TimeObject& locale;
    const struct tm& time;
    char* const begin;
    char* next;
    char* end; // where the last byte goes
    bool isFull = false;
    unsigned expansions = 0; // that are under way
};

void TimeWriter::putNumber(long value, int digits, char filler)
{
    if (value < 0) {
        put('-');
        value = -value;
    }
    // Sets the limit for digits: callers may ask for 1 to 4.
    char text[4];
    for (int i = digits; i > 0; value /= 10)
        text[--i] = '0' + value % 10;
    // Only the first place takes the filler, which suffices for two digits: 7 with a blank becomes
    // " 7".
    if (text[0] == '0')
        text[0] = filler;
    for (int i = 0; i < digits; ++i)
        put(text[i]);
}

void TimeWriter::putDecimal(long value)
{
    // Even a 64-bit number with sign and terminating zero takes only 21 of these bytes.
    char text[24];
    put(_ltoa(value, text, 10));
}

void TimeWriter::expand(Expansion kind, TextPart format)
{
    constexpr int LONGEST = 199;
    // A format that leads back to itself, such as a date format with %x in it, writes nothing at
    // the inner place instead of recursing forever.
    if (expansions & kind)
        return;
    char* wholeEnd = end;
    // An expansion gets at most 199 bytes. Where more room than that is left, end is moved closer
    // for the time being. Expansions within it then have no more than 199 bytes left and do not
    // move end again.
    bool isCut = end - next > LONGEST;
    if (isCut)
        end = next + LONGEST;
    expansions |= kind;
    write(format);
    expansions &= ~kind;
    if (isCut) {
        end = wholeEnd;
        // Running into the nearer end only cuts this expansion short, and the text goes on behind
        // it. If the buffer itself was the limit, isFull stays set and finish returns 0.
        isFull = false;
    }
}

// Rounds down where plain division would round towards zero: -1 gives -1, not 0.
static int floorOfHundreds(long value) { return (value >= 0 ? value : value - 99) / 100; }

// False for a letter that is no conversion.
bool TimeWriter::convert(char letter)
{
    long year = time.tm_year + 1900L;
    switch (letter) {
    case 'a':
        putName(locale.shortDays, time.tm_wday);
        return true;
    case 'A':
        putName(locale.days, time.tm_wday);
        return true;
    case 'b':
    case 'h':
        putName(locale.shortMonths, time.tm_mon);
        return true;
    case 'B':
        putName(locale.months, time.tm_mon);
        return true;
    case 'c':
        expand(DATE_TIME, locale.dateTimeFormat);
        return true;
    case 'C':
        putNumber(floorOfHundreds(year), 2);
        return true;
    case 'd':
        putNumber(time.tm_mday, 2);
        return true;
    case 'D':
        // Needs no expansion bit, as this fixed format has only letters that lead to no format of
        // the locale.
        write("%m/%d/%y");
        return true;
    case 'e':
        putNumber(time.tm_mday, 2, ' ');
        return true;
    case 'H':
        putNumber(time.tm_hour, 2);
        return true;
    case 'I':
        putNumber(halfDayHour(), 2);
        return true;
    case 'j':
        putNumber(time.tm_yday + 1L, 3);
        return true;
    case 'm':
        putNumber(time.tm_mon + 1L, 2);
        return true;
    case 'M':
        putNumber(time.tm_min, 2);
        return true;
    case 'n':
        put('\n');
        return true;
    case 't':
        put('\t');
        return true;
    case 'p':
        put(locale.halves[time.tm_hour > 11]);
        return true;
    case 'r':
        // Only a null format is replaced. An empty one is expanded and writes nothing.
        expand(HALF_DAY_TIME, locale.halfDayFormat ?: "%I:%M:%S %p");
        return true;
    case 'R':
        write("%H:%M");
        return true;
    case 'T':
        write("%H:%M:%S");
        return true;
    case 'S':
        putNumber(time.tm_sec, 2);
        return true;
    case 'u':
        // Sunday is 0 in tm_wday but 7 here.
        putNumber(time.tm_wday ?: 7, 1);
        return true;
    case 'U':
        putNumber(weekFromSunday(), 2);
        return true;
    case 'W':
        putNumber(weekFromMonday(), 2);
        return true;
    case 'V':
        putNumber(weekFromOne(), 2);
        return true;
    case 'w':
        putNumber(time.tm_wday, 1);
        return true;
    case 'x':
        expand(DATE, locale.dateFormat);
        return true;
    case 'X':
        expand(TIME, locale.timeFormat);
        return true;
    case 'y':
        putNumber((year < 0 ? -year : year) % 100, 2);
        return true;
    case 'Y':
        putNumber(year, 4);
        return true;
    case 'Z':
        put(nameOfZone(time.tm_isdst));
        return true;
    case '%':
        put('%');
        return true;
    default:
        return false;
    }
}

// The first era that contains the date wins. Use era only after true, since each entry tried is
// read into it.
bool TimeWriter::findEra(Era& era) const
{
    EraList eras(locale.eras);
    while (eras.next(era))
        if (era.contains(date()))
            return true;
    return false;
}

void TimeWriter::putEraYear()
{
    Era era;
    // The locale's own format for years goes first, then that of the date's era, and without
    // either the plain year is written.
    if (locale.eraYearFormat && *locale.eraYearFormat)
        expand(ERA_YEAR, locale.eraYearFormat);
    else if (findEra(era))
        expand(ERA_YEAR, era.format);
    else
        convert('Y');
}

// Letters behind an E.
bool TimeWriter::convertByEra(char letter)
{
    // A null list and an empty one both mean that there are no eras. The letters then act as if no
    // E were there.
    bool hasEras = locale.eras && *locale.eras;
    bool hasDates = locale.eraDateFormat && *locale.eraDateFormat;
    Era era;
    const char* before = next;
    switch (letter) {
    case 'C':
        if (!hasEras)
            return convert('C');
        if (!findEra(era))
            return false;
        put(era.name);
        return true;
    case 'y':
        if (!hasEras)
            return convert('y');
        if (!findEra(era))
            return false;
        putDecimal(era.yearOf(date()));
        return true;
    case 'Y':
        if (!hasEras)
            return convert('Y');
        // Within an era year's format, %EY counts as done but writes nothing, which ends the
        // recursion.
        if (expansions & ERA_YEAR)
            return true;
        putEraYear();
        // If nothing was written, false makes write show the conversion as plain text.
        return next != before;
    case 'c':
        if (!hasDates)
            return convert('c');
        // The bit is needed because the era's date format could itself contain %Ec.
        expand(ERA_DATE_TIME, "%Ex %EX");
        return true;
    case 'x':
        if (!hasDates)
            return convert('x');
        expand(ERA_DATE, locale.eraDateFormat);
        return true;
    case 'X':
        // Takes the same format as %X, but under a bit of its own, so a %EX within it ends there.
        expand(ERA_TIME, locale.timeFormat);
        return true;
    default:
        return false;
    }
}

void TimeWriter::putInOwnDigits(long value, char letter)
{
    // The table has one text for each whole number, not for each digit: 12 is digits[12]. Numbers
    // beyond it are written by the plain conversion.
    if (hasOwnDigits(value))
        put(locale.digits[value]);
    else
        convert(letter);
}

// Letters behind an O.
bool TimeWriter::convertInOwnDigits(char letter)
{
    switch (letter) {
    case 'd':
        // Days below 10 are padded here, with the locale's zero or else a blank. Without own
        // digits convert does the padding, so doing it here as well would widen the text.
        if (time.tm_mday < 10 && hasOwnDigits(time.tm_mday))
            put(locale.digits[0] ?: " ");
        putInOwnDigits(time.tm_mday, 'd');
        return true;
    case 'e':
        if (time.tm_mday < 10 && hasOwnDigits(time.tm_mday))
            put(' ');
        putInOwnDigits(time.tm_mday, 'e');
        return true;
    case 'H':
        putInOwnDigits(time.tm_hour, letter);
        return true;
    case 'I':
        putInOwnDigits(halfDayHour(), letter);
        return true;
    case 'm':
        putInOwnDigits(time.tm_mon + 1L, letter);
        return true;
    case 'M':
        putInOwnDigits(time.tm_min, letter);
        return true;
    case 'S':
        putInOwnDigits(time.tm_sec, letter);
        return true;
    case 'u':
        putInOwnDigits(time.tm_wday ?: 7, letter);
        return true;
    case 'U':
        putInOwnDigits(weekFromSunday(), letter);
        return true;
    case 'V':
        putInOwnDigits(weekFromOne(), letter);
        return true;
    case 'w':
        putInOwnDigits(time.tm_wday, letter);
        return true;
    case 'W':
        putInOwnDigits(weekFromMonday(), letter);
        return true;
    case 'y':
        putInOwnDigits(time.tm_year, letter);
        return true;
    default:
        return false;
    }
}

// What is no conversion is text from the byte behind the percent sign on.
void TimeWriter::write(TextPart format)
{
    for (const char* at = format.begin; at < format.end && !isFull; ++at) {
        size_t left = format.end - at - 1;
        if (*at != '%') {
            put(*at);
            // The second byte of a pair is copied at once, so it is never taken for a percent sign
            // or a lead byte. left guards against reading past the end of the format.
            if (left && isLeadByte(*at))
                put(*++at);
            continue;
        }
        char kind = left ? at[1] : '\0';
        if (kind == 'E' || kind == 'O') {
            char letter = left > 1 ? at[2] : '\0';
            // Only a known letter moves at past the conversion. For "%Eq" just the percent sign is
            // put, and the loop goes on with E and q as text.
            if (kind == 'E' ? convertByEra(letter) : convertInOwnDigits(letter))
                at += 2;
            else
                put('%');
        } else if (convert(kind)) {
            ++at;
        } else {
            // Also reached by a percent sign at the very end, where kind is zero.
            put('%');
        }
    }
}

}

size_t formatTime(const TimeObject* locale, const TodObject*, char* text, size_t size,
                  const char* format, const struct tm* time)
{
    // Must come before the writer is made, which would otherwise place its end in front of the
    // buffer.
    if (size == 0)
        return 0;
    TimeWriter writer(*locale, *time, text, size);
    writer.write(format);
    return writer.finish();
}

size_t strftime(char* text, size_t size, const char* format, const struct tm* time)
{
    const TimeObject* locale = currentLocale->time;
    // The locale's own function does the work. formatTime takes these same arguments, but the time
    // object decides what is called.
    return locale->strftime(locale, currentLocale->tod, text, size, format, time);
}
