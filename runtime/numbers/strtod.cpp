// Texts to floating-point numbers.
#include "runtime/core/localetext.hpp"
#include "runtime/numbers/formatnumber.hpp"
#include "runtime/numbers/nearestfloat.hpp"
#include <errno.h>
#include <limits>
#include <stdlib.h>
#include <wchar.h>

namespace {

enum Words : bool { NO_WORDS, WITH_WORDS };

// The constructor does all the reading, and callers then take the public fields. `end` moves only
// when a number or a word is accepted, so blanks or a sign alone leave it at the beginning.
template <class Float, class Char>
struct FloatReader
{
    Float value = 0;
    const Char* end; // the beginning of the text when it shows no number
    bool inRange = true;

    FloatReader(const Char* text, Words words) : end(text)
    {
        const Char* start = text;
        while (isSpace(static_cast<unsigned>(*text)))
            ++text;
        bool negative = *text == '-';
        if (negative || *text == '+')
            ++text;
        if (!readNumber(text) && words == WITH_WORDS)
            readWord(text);
        // A lone "-" keeps the plain 0, while "-0" becomes -0.
        if (negative && end != start)
            value = -value;
    }

private:
    // Works on its own copy of the pointer and stores `end` last, so a refusal leaves the
    // constructor's position for readWord.
    bool readNumber(const Char* text)
    {
        const Char point = static_cast<unsigned char>(numberStyle.decimalPoint);
        // "5." and ".5" are numbers, "." and ".e5" are not.
        if (!isDigit(*text) && !(*text == point && isDigit(text[1])))
            return false;
        // Zeros in front would use up the LEADING_DIGITS places without adding to the value.
        while (*text == '0')
            ++text;

        DecimalText number = {.step = sizeof(Char)};
        const Char* first = text;
        long count = 0;
        for (; isDigit(*text); ++text, ++count)
            addDigit(number, count, *text);
        // Whole digits that didn't fit in `leading` still count as powers of ten: 21 digits give
        // 10^2.
        long exponent = count > LEADING_DIGITS ? count - LEADING_DIGITS : 0;
        if (*text == point) {
            const Char* fraction = ++text;
            // With no digit other than 0 so far, zeros behind the point only move the exponent.
            // 0.00123 has 2 of them and 3 digits, so it is 123 × 10^-5. In 1.05 the zero is an
            // ordinary digit.
            if (count == 0) {
                while (*text == '0')
                    ++text;
                first = text;
            }
            long zeros = text - fraction;
            long whole = count;
            for (; isDigit(*text); ++text, ++count)
                addDigit(number, count, *text);
            // Each fraction digit taken into `leading` lowers the exponent by one: 12.5 is 125 ×
            // 10^-1. When the whole part has filled `leading`, no fraction digit went in and the
            // exponent stays.
            if (whole < LEADING_DIGITS)
                exponent = -zeros - ((count < LEADING_DIGITS ? count : LEADING_DIGITS) - whole);
        }
        number.first = reinterpret_cast<const char*>(first);
        // Set before readExponent moves `text`, so that the range ends with the digits.
        number.end = reinterpret_cast<const char*>(text);
        number.cut = count > LEADING_DIGITS;
        exponent += readExponent(text);
        // Brings the sum into the range of an int before the cast.
        constexpr long FAR = 100'000;
        number.exponent = static_cast<int>(exponent > FAR    ? FAR
                                           : exponent < -FAR ? -FAR
                                                             : exponent);
        inRange = nearestFloat(number, value);
        end = text;
        return true;
    }

    // 19 digits stay below 2^64. Later ones are reached through `first` and `end` only.
    static void addDigit(DecimalText& number, long count, Char digit)
    {
        if (count < LEADING_DIGITS)
            number.leading = number.leading * 10 + static_cast<uint64_t>(digit - '0');
    }

    // Passes over the exponent if there is one.
    static long readExponent(const Char*& text)
    {
        // `text` moves only if a digit follows, so "1e+" is read as 1 and ends at the "e".
        if (*text != 'e' && *text != 'E')
            return 0;
        const Char* digit = text + 1;
        bool negative = *digit == '-';
        if (negative || *digit == '+')
            ++digit;
        if (!isDigit(*digit))
            return 0;
        // Further digits are passed over but no longer counted, so the exponent stays below 10^13
        // and can't overflow.
        constexpr long ENOUGH = 1'000'000'000'000;
        long exponent = 0;
        for (; isDigit(*digit); ++digit) {
            if (exponent < ENOUGH)
                exponent = exponent * 10 + (*digit - '0');
        }
        text = digit;
        return negative ? -exponent : exponent;
    }

    void readWord(const Char* text)
    {
        struct Word
        {
            const char* letters;
            Float value;
        };
        constexpr Float INFINITE = std::numeric_limits<Float>::infinity();
        // The longer word comes first, or "infinity" would end after its third letter.
        const Word words[] = {{"INFINITY", INFINITE},
                              {"INF", INFINITE},
                              {"NAN", std::numeric_limits<Float>::quiet_NaN()}};
        for (const Word& word : words) {
            int length = 0;
            // Clearing bit 0x20 makes small letters capital. The NUL at the end of the text
            // matches no letter, so nothing behind it is read.
            while (word.letters[length] != '\0' && (text[length] & ~0x20) == word.letters[length])
                ++length;
            if (word.letters[length] == '\0') {
                value = word.value;
                end = text + length;
                return;
            }
        }
    }
};

}

template <class Float, class Char>
static Float readFloat(const Char* text, Char** end, Words words)
{
    FloatReader<Float, Char> number(text, words);
    if (end)
        *end = const_cast<Char*>(number.end);
    // Set only on failure and never cleared. The value is still returned, and `end` still lies
    // behind the number.
    if (!number.inRange)
        errno = ERANGE;
    return number.value;
}

// Without words "inf" is no number here: the result is 0 and `end` gets the beginning of the text.
double strtod(const char* text, char** end) { return readFloat<double>(text, end, NO_WORDS); }
double _strtodieee(const char* text, char** end)
{
    return readFloat<double>(text, end, WITH_WORDS);
}
double wcstod(const wchar_t* text, wchar_t** end) { return readFloat<double>(text, end, NO_WORDS); }
long double strtold(const char* text, char** end)
{
    return readFloat<long double>(text, end, WITH_WORDS);
}

// These go past readFloat, so a value out of range leaves errno as it was.
double atof(const char* text) { return FloatReader<double, char>(text, NO_WORDS).value; }
double _atofieee(const char* text) { return FloatReader<double, char>(text, WITH_WORDS).value; }
long double _atold(const char* text)
{
    return FloatReader<long double, char>(text, WITH_WORDS).value;
}
