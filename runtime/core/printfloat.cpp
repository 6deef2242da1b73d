#include "runtime/core/localetext.hpp"
#include "runtime/core/printconversion.hpp"

namespace {

// A number in pieces, so that no precision needs a buffer of its size.
struct FloatText
{
    const char* whole = "0";
    int wholeLength = 1;
    long wholeZeros = 0; // behind the known digits
    bool point = false;
    long leadingZeros = 0; // in front of the digits of the fraction
    const char* fraction = nullptr;
    int fractionLength = 0;
    long fractionZeros = 0;
    char exponent[8];
    int exponentLength = 0;

    long length() const
    {
        return wholeLength + wholeZeros + point + leadingZeros + fractionLength + fractionZeros +
               exponentLength;
    }

    void put(TextOutput& output) const
    {
        output.put(whole, static_cast<size_t>(wholeLength));
        output.fill('0', wholeZeros);
        if (point)
            output.put(numberStyle.decimalPoint);
        output.fill('0', leadingZeros);
        output.put(fraction, static_cast<size_t>(fractionLength));
        output.fill('0', fractionZeros);
        output.put(exponent, static_cast<size_t>(exponentLength));
    }

    // Shows the digits with so many places behind the point.
    void setFixed(const DecimalDigits& digits, long places)
    {
        int known = digits.count < digits.exponent ? digits.count : digits.exponent;
        if (digits.exponent > 0) {
            whole = digits.text;
            wholeLength = known;
            wholeZeros = digits.exponent - known;
        } else {
            known = 0;
            leadingZeros = -digits.exponent < places ? -digits.exponent : places;
        }
        setFraction(digits, known, places);
    }

    void setScientific(const DecimalDigits& digits, long places, char letter)
    {
        if (digits.count > 0)
            whole = digits.text;
        setFraction(digits, 1, places);

        int power = digits.count > 0 ? digits.exponent - 1 : 0;
        char* to = exponent;
        *to++ = letter;
        *to++ = power < 0 ? '-' : '+';
        power = power < 0 ? -power : power;
        if (power >= 1000)
            *to++ = static_cast<char>('0' + power / 1000);
        if (power >= 100)
            *to++ = static_cast<char>('0' + power / 100 % 10);
        *to++ = static_cast<char>('0' + power / 10 % 10);
        *to++ = static_cast<char>('0' + power % 10);
        exponentLength = static_cast<int>(to - exponent);
    }

private:
    void setFraction(const DecimalDigits& digits, int from, long places)
    {
        long room = places - leadingZeros;
        fraction = digits.text + from;
        fractionLength = digits.count > from ? digits.count - from : 0;
        if (fractionLength > room)
            fractionLength = static_cast<int>(room);
        fractionZeros = room - fractionLength;
        point = places > 0;
    }
};

// Either way, whichever is shorter to read.
void setGeneral(FloatText& text, DecimalDigits& digits, long precision, char letter, bool keepZeros)
{
    int power = digits.count > 0 ? digits.exponent - 1 : 0;
    bool scientific = power < -4 || power >= precision;
    long places = precision - 1 - (scientific ? 0 : power);
    if (!keepZeros) {
        while (digits.count > 0 && digits.text[digits.count - 1] == '0')
            --digits.count;
        long needed = digits.count - 1 - (scientific ? 0 : power);
        places = needed > 0 ? needed : 0;
    }
    if (scientific)
        text.setScientific(digits, places, letter);
    else
        text.setFixed(digits, places);
}

void setWord(FloatText& text, const BinaryFloat& value, bool upperCase)
{
    bool infinite = value.kind == BinaryFloat::INFINITE;
    text.whole = infinite ? (upperCase ? "INFINITY" : "infinity") : (upperCase ? "NAN" : "nan");
    text.wholeLength = infinite ? 8 : 3;
}

char signOf(bool negative, uint8_t flags)
{
    if (negative)
        return '-';
    return flags & PLUS ? '+' : flags & BLANK ? ' ' : '\0';
}

}

void printFloat(TextOutput& output, const PrintConversion& conversion, const BinaryFloat& value)
{
    bool upperCase = conversion.type < 'a';
    char letter = upperCase ? 'E' : 'e';
    long precision = conversion.precision < 0 ? 6 : conversion.precision;
    int digitsWanted = precision < 100 ? static_cast<int>(precision) : 100; // more are zeros
    bool alternate = conversion.flags & ALTERNATE;
    bool zeroPadded = conversion.flags & ZERO && value.kind == BinaryFloat::FINITE;

    FloatText text;
    DecimalDigits digits;
    if (value.kind != BinaryFloat::FINITE) {
        setWord(text, value, upperCase);
    } else if (conversion.type == 'f' || conversion.type == 'F') {
        digits = digitsToPlace(value, conversion.precision < 0 ? 6 : conversion.precision);
        text.setFixed(digits, precision);
        text.point |= alternate;
    } else if (conversion.type == 'e' || conversion.type == 'E') {
        digits = significantDigits(value, digitsWanted + 1);
        text.setScientific(digits, precision, letter);
        text.point |= alternate;
    } else {
        digits = significantDigits(value, digitsWanted > 0 ? digitsWanted : 1);
        setGeneral(text, digits, precision > 0 ? precision : 1, letter, alternate);
        text.point |= alternate;
    }

    char sign = signOf(value.negative, conversion.flags);
    long padding = conversion.width - text.length() - (sign != '\0');
    if (!(conversion.flags & LEFT) && !zeroPadded)
        output.fill(' ', padding);
    if (sign != '\0')
        output.put(sign);
    if (!(conversion.flags & LEFT) && zeroPadded)
        output.fill('0', padding);
    text.put(output);
    if (conversion.flags & LEFT)
        output.fill(' ', padding);
}
