/*
 * Prints floating-point numbers for the e, f and g conversions. digitsOf() gets decimal digits
 * rounded to what the form can show, and FloatText arranges them as pieces: whole part, point,
 * fraction, exponent and the runs of zeros between them. printFloat() then asks for the length of
 * the pieces to work out the padding, and writes sign, padding and pieces in the order the flags
 * demand. In DecimalDigits the point stands `exponent` places behind the start of the digits, so
 * "2675" with exponent 1 is 2.675.
 */
#include "runtime/core/localetext.hpp"
#include "runtime/format/printconversion.hpp"
#include <float.h>

namespace {

constexpr int MOST_DIGITS = 21; // of a number without exponent

constexpr char lowerCase(char letter) { return static_cast<char>(letter | 0x20); }

int precisionOf(const PrintConversion& conversion)
{
    if (conversion.precision < 0)
        return 6;
    // For 'g' the precision counts significant digits, of which there must be at least one.
    bool isGeneral = lowerCase(conversion.type) == 'g';
    return isGeneral && conversion.precision == 0 ? 1 : conversion.precision;
}

// As on paper: 2.675 becomes 2.68, although the value itself lies a little below. Nines that turn
// to zeros needn't be kept.
DecimalDigits roundedTo(long place, DecimalDigits digits)
{
    // `kept` is how many digits survive. Digits 2675 with exponent 1 and place 2 keep 3; the next
    // one is '5', so 267 goes up to 268. The early return also ensures that text[kept] is a known
    // digit.
    const long kept = place + digits.exponent;
    if (kept >= digits.count)
        return digits;
    // A negative `kept` means that even the first digit lies beyond the place after the last one
    // shown, so the number becomes 0: 0.0004 at place 2 has exponent -3 and keeps -1.
    const bool goesUp = kept >= 0 && digits.text[kept] > '4';
    digits.count = kept > 0 ? static_cast<int>(kept) : 0;
    if (!goesUp)
        return digits;
    while (digits.count > 0 && digits.text[digits.count - 1] == '9')
        --digits.count;
    // When only nines were kept, or nothing at all, a single 1 one place higher remains. 9.996 at
    // place 2 turns from 999 into 1 with exponent 2, which is 10.00; 0.006 turns into 1 with
    // exponent -1, which is 0.01.
    if (digits.count > 0)
        ++digits.text[digits.count - 1];
    else
        digits = {{'1'}, 1, digits.exponent + 1};
    return digits;
}

DecimalDigits digitsOf(const BinaryFloat& value, char form, int precision)
{
    if (value.kind != BinaryFloat::FINITE)
        return {{}, 0, 0};
    if (form == 'f')
        return roundedTo(precision, significantDigits(value, MOST_DIGITS));
    constexpr int MORE_THAN_ANY = 100;
    // Further places are filled with zeros by setFraction(). The cap comes before the + 1, so a
    // precision of INT_MAX can't overflow. 'e' needs that extra digit for the one before the
    // point.
    int count = precision < MORE_THAN_ANY ? precision : MORE_THAN_ANY;
    return significantDigits(value, form == 'e' ? count + 1 : count);
}

// A number in pieces, so that no precision needs a buffer of its size.
class FloatText
{
public:
    FloatText(const PrintConversion& conversion, const BinaryFloat& value)
        : digits(digitsOf(value, lowerCase(conversion.type), precisionOf(conversion)))
    {
        bool isUpperCase = conversion.type < 'a';
        if (value.kind != BinaryFloat::FINITE) {
            setWord(value, isUpperCase);
            return;
        }
        char letter = isUpperCase ? 'E' : 'e';
        bool alternate = conversion.flags & ALTERNATE;
        switch (lowerCase(conversion.type)) {
        case 'f':
            setFixed(precisionOf(conversion));
            break;
        case 'e':
            setScientific(precisionOf(conversion), letter);
            break;
        default:
            setGeneral(precisionOf(conversion), letter, alternate);
        }
        // '#' keeps the point even without a fraction. This has to follow the setters, since
        // setFraction() assigns hasPoint anew.
        hasPoint |= alternate;
    }

    // Must count exactly the pieces that put() writes, or the padding comes out wrong.
    long length() const
    {
        return wholeLength + wholeZeros + hasPoint + leadingZeros + fractionLength + fractionZeros +
               exponentLength;
    }

    void put(TextOutput& output) const
    {
        output.put(whole, static_cast<size_t>(wholeLength));
        output.fill('0', wholeZeros);
        if (hasPoint)
            output.put(numberStyle.decimalPoint);
        output.fill('0', leadingZeros);
        output.put(fraction, static_cast<size_t>(fractionLength));
        output.fill('0', fractionZeros);
        if (exponentLength > 0)
            output.put(exponent, static_cast<size_t>(exponentLength));
    }

private:
    void setWord(const BinaryFloat& value, bool isUpperCase)
    {
        if (value.kind == BinaryFloat::INFINITE) {
            whole = isUpperCase ? _INFINITY_STR : _LC_INFINITY_STR;
            wholeLength = _INFINITY_LEN;
        } else {
            whole = isUpperCase ? _NAN_STR : _LC_NAN_STR;
            wholeLength = _NAN_LEN;
        }
    }

    // Digits 12 with exponent 5 give "12" and 3 zeros for 12000. Without a whole part, the default
    // "0" stays and zeros lead the fraction: digit 5 with exponent -2 and 4 places gives 0.0050.
    // leadingZeros is limited to `places`, so the room left for digits can't turn negative.
    void setFixed(long places)
    {
        int known = 0;
        if (digits.exponent > 0) {
            known = digits.count < digits.exponent ? digits.count : digits.exponent;
            whole = digits.text;
            wholeLength = known;
            wholeZeros = digits.exponent - known;
        } else {
            leadingZeros = -digits.exponent < places ? -digits.exponent : places;
        }
        setFraction(known, places);
    }

    void setScientific(long places, char letter)
    {
        if (digits.count > 0)
            whole = digits.text;
        setFraction(1, places);

        // The exponent has at least two digits, and more only when needed: 7 is written as 07.
        // With letter, sign and four digits it takes 6 of the 8 bytes.
        int number = power() < 0 ? -power() : power();
        char* to = exponent;
        *to++ = letter;
        *to++ = power() < 0 ? '-' : '+';
        if (number >= 1000)
            *to++ = static_cast<char>('0' + number / 1000);
        if (number >= 100)
            *to++ = static_cast<char>('0' + number / 100 % 10);
        *to++ = static_cast<char>('0' + number / 10 % 10);
        *to++ = static_cast<char>('0' + number % 10);
        exponentLength = static_cast<int>(to - exponent);
    }

    // The shorter of the two forms. Zeros at the end stay only when asked for.
    void setGeneral(long precision, char letter, bool keepZeros)
    {
        while (!keepZeros && digits.count > 0 && digits.text[digits.count - 1] == '0')
            --digits.count;
        // The digits are already rounded, so a number that rounding lifts to the next power of ten
        // is judged by its new power. With precision 6, 1234567 has power 6 and becomes
        // 1.23457e+06, while 0.0001 has power -4 and stays fixed.
        bool isScientific = power() < -4 || power() >= precision;
        long shown = keepZeros ? precision : digits.count;
        // In the fixed form the power shifts the count of places: one digit with power -4 needs 1
        // - 1 + 4 = 4 places, and with power 5 it needs -4 - 1, so none.
        long places = shown - 1 - (isScientific ? 0 : power());
        places = places > 0 ? places : 0;
        if (isScientific)
            setScientific(places, letter);
        else
            setFixed(places);
    }

    // The digits from the given one on, and zeros.
    void setFraction(int from, long places)
    {
        long room = places - leadingZeros;
        fraction = digits.text + from;
        fractionLength = digits.count > from ? digits.count - from : 0;
        if (fractionLength > room)
            fractionLength = static_cast<int>(room);
        fractionZeros = room - fractionLength;
        hasPoint = places > 0;
    }

    // Of ten, when one digit stands before the point.
    int power() const { return digits.count > 0 ? digits.exponent - 1 : 0; }

    // `whole` and `fraction` can point into this text, so a copy of a FloatText would still refer
    // to the digits of its source.
    DecimalDigits digits;
    const char* whole = "0";
    int wholeLength = 1;
    long wholeZeros = 0; // behind the known digits
    bool hasPoint = false;
    long leadingZeros = 0; // in front of the digits of the fraction
    const char* fraction = nullptr;
    int fractionLength = 0;
    long fractionZeros = 0;
    char exponent[8];
    int exponentLength = 0;
};

char signOf(bool negative, uint8_t flags)
{
    if (negative)
        return '-';
    return flags & PLUS ? '+' : flags & BLANK ? ' ' : '\0';
}

}

void printFloat(TextOutput& output, const PrintConversion& conversion, const BinaryFloat& value)
{
    FloatText text(conversion, value);
    char sign = signOf(value.negative, conversion.flags);
    long padding = conversion.width - text.length() - (sign != '\0');
    bool left = conversion.flags & LEFT;
    // Infinities and NaNs are padded with blanks even when zeros are asked for. LEFT overrides
    // ZERO.
    bool zeroPadded = conversion.flags & ZERO && value.kind == BinaryFloat::FINITE;

    if (!left && !zeroPadded)
        output.fill(' ', padding);
    if (sign != '\0')
        output.put(sign);
    // Zeros go between sign and digits, blanks before the sign: -3.5 with "%08.2f" has 3 places to
    // fill and becomes -0003.50.
    if (!left && zeroPadded)
        output.fill('0', padding);
    text.put(output);
    if (left)
        output.fill(' ', padding);
}
