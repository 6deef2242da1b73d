// Floating-point numbers to digits.
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/localetext.hpp"
#include "runtime/numbers/decimaldigits.hpp"
#include <errno.h>
#include <float.h>
#include <stdlib.h>

// The text and zeros up to the length, in a buffer that the thread's next call uses again.
static char* keepText(const char* text, int known, long length)
{
    constexpr long LONGEST = 342;
    if (!crtLocal.floatText)
        crtLocal.floatText = static_cast<char*>(allocateForThread(LONGEST + 1));
    char* kept = crtLocal.floatText;
    if (!kept) {
        errno = ENOMEM;
        return nullptr;
    }
    // A negative length, as _fcvt asks for with 0 and a negative place, gives an empty text; a
    // long one is cut so that the zeros stay within the buffer.
    length = length < 0 ? 0 : length < LONGEST ? length : LONGEST;
    if (known > length)
        known = static_cast<int>(length);
    __builtin_memcpy(kept, text, static_cast<size_t>(known));
    __builtin_memset(kept + known, '0', static_cast<size_t>(length - known));
    kept[length] = '\0';
    return kept;
}

static const char* wordFor(const BinaryFloat& value)
{
    return value.kind == BinaryFloat::INFINITE ? _INFINITY_STR : _NAN_STR;
}

static char* keepWord(const BinaryFloat& value)
{
    int length = value.kind == BinaryFloat::INFINITE ? _INFINITY_LEN : _NAN_LEN;
    return keepText(wordFor(value), length, length);
}

char* _ecvt(double number, int count, int* point, int* negative)
{
    BinaryFloat value = splitFloat(number);
    *negative = value.negative;
    *point = 0;
    if (value.kind != BinaryFloat::FINITE)
        return keepWord(value);
    if (count <= 0)
        return keepText("", 0, 0);
    // 123.456 with a count of 4 gives the digits 1235 and the point 3. There are at most 17 digits
    // for a double; keepText fills the rest of the count with zeros.
    DecimalDigits digits = significantDigits(value, count);
    *point = digits.exponent;
    return keepText(digits.text, digits.count, count);
}

char* _fcvt(double number, int place, int* point, int* negative)
{
    BinaryFloat value = splitFloat(number);
    *negative = value.negative;
    *point = 0;
    if (value.kind != BinaryFloat::FINITE)
        return keepWord(value);
    DecimalDigits digits = digitsToPlace(value, place);
    // No digit is left when the value rounds to zero at this place. The text is then empty unless
    // the number is 0 itself, and the point comes from the value's own digits: 0.0001 to 2 places
    // gives -3.
    bool isTooSmall = digits.count == 0;
    *point = isTooSmall ? significantDigits(value, DBL_DIG + 2).exponent : digits.exponent;
    // Digits before the point plus places behind it: 123.456 to 2 places is 12346 with the
    // exponent 3, so 5 characters. The sum is a long, for a huge place could overflow an int.
    return keepText(digits.text, digits.count, long{place} + digits.exponent);
}

static char* writeExponent(char* to, int exponent)
{
    *to++ = 'e';
    *to++ = exponent < 0 ? '-' : '+';
    exponent = exponent < 0 ? -exponent : exponent;
    if (exponent >= 100)
        *to++ = static_cast<char>('0' + exponent / 100);
    *to++ = static_cast<char>('0' + exponent / 10 % 10);
    *to++ = static_cast<char>('0' + exponent % 10);
    return to;
}

// Unlike %g, this keeps the decimal point behind a whole number.
static char* writeNumber(char* to, double number, int count)
{
    count = count > 0 ? count : 1;
    DecimalDigits digits = significantDigits(splitFloat(number), count);
    // Stops at the first digit at the latest: _gcvt handles 0 itself, and other values do not
    // begin with a 0.
    while (digits.text[digits.count - 1] == '0')
        --digits.count;
    // 100 becomes 1.e+02 with a count of 3, but 100. with a count of 4. What is written plainly is
    // at least 0.1, so its exponent is not negative and no zeros are needed between the point and
    // the digits.
    bool isScientific = digits.exponent >= count || __builtin_fabs(number) < 0.1;
    int whole = isScientific ? 1 : digits.exponent;
    if (whole == 0)
        *to++ = '0';
    for (int i = 0; i < whole; ++i)
        *to++ = i < digits.count ? digits.text[i] : '0';
    if (!isScientific || digits.count > 1 || count > 1)
        *to++ = numberStyle.decimalPoint;
    for (int i = whole; i < digits.count; ++i)
        *to++ = digits.text[i];
    return isScientific ? writeExponent(to, digits.exponent - 1) : to;
}

char* _gcvt(double number, int count, char* buffer)
{
    char* to = buffer;
    BinaryFloat value = splitFloat(number);
    // A negative count passes over all branches and leaves an empty text.
    if (count >= 0 && value.negative)
        *to++ = '-';
    if (count >= 0 && value.kind != BinaryFloat::FINITE) {
        for (const char* word = wordFor(value); *word != '\0';)
            *to++ = *word++;
    } else if (count >= 0 && number == 0) {
        *to++ = '0';
        if (count > 0)
            *to++ = numberStyle.decimalPoint;
    } else if (count >= 0) {
        to = writeNumber(to, number, count);
    }
    *to = '\0';
    return buffer;
}
