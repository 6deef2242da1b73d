// Numbers become text.
#include "runtime/format/printengine.hpp"
#include "runtime/numbers/writedecimal.hpp"
#include <iostream.h>
#include <new>
#include <stdint.h>

// Other bases than ten show the bits of the value's own type.
struct ostream::WholeNumber
{
    uint64_t magnitude;
    uint64_t bits;
    bool isSigned = false;
    bool isNegative = false;
};

static char* writeBits(char* end, uint64_t bits, int bitsPerDigit, const char* digits)
{
    do
        *--end = digits[bits & ((1u << bitsPerDigit) - 1)];
    while (bits >>= bitsPerDigit);
    return end;
}

ostream& ostream::putNumber(const WholeNumber& number)
{
    enum { MOST_DIGITS = 22, LONGEST_PREFIX = 2 };
    char text[LONGEST_PREFIX + MOST_DIGITS];
    char* end = text + sizeof text;
    char* first;
    int prefixLength = 0;
    auto addPrefix = [&](char character) {
        *--first = character;
        ++prefixLength;
    };

    if (format & oct) {
        first = writeBits(end, number.bits, 3, "01234567");
        if (format & showbase && (number.isSigned || number.bits))
            addPrefix('0');
    } else if (format & hex) {
        bool isUpper = format & uppercase;
        first = writeBits(end, number.bits, 4, isUpper ? "0123456789ABCDEF" : "0123456789abcdef");
        if (format & showbase) {
            addPrefix(isUpper ? 'X' : 'x');
            addPrefix('0');
        }
    } else {
        first = writeDecimal(end, number.magnitude);
        if (first == end)
            *--first = '0';
        if (number.isNegative)
            addPrefix('-');
        else if (number.isSigned && format & showpos)
            addPrefix('+');
    }
    return putField(first, end - first, prefixLength);
}

ostream& ostream::operator<<(int value)
{
    int64_t wide = value;
    return putNumber({static_cast<uint64_t>(wide < 0 ? -wide : wide), static_cast<uint32_t>(value),
                      true, value < 0});
}

ostream& ostream::operator<<(long value)
{
    uint64_t bits = value;
    return putNumber({value < 0 ? -bits : bits, bits, true, value < 0});
}

ostream& ostream::operator<<(unsigned value) { return putNumber({value, value}); }
ostream& ostream::operator<<(unsigned long value) { return putNumber({value, value}); }

ostream& ostream::operator<<(const void* address)
{
    long before = setf(hex | showbase, basefield | showbase);
    *this << reinterpret_cast<uintptr_t>(address);
    flags(before);
    return *this;
}

static int formatFloat(char* text, size_t size, const char* pattern, ...)
{
    va_list arguments;
    va_start(arguments, pattern);
    int length = printToText(text, size, pattern, arguments, PLAIN_FLOATS);
    va_end(arguments);
    return length;
}

static char conversionLetter(long format)
{
    switch (format & (ios::floatfield | ios::uppercase)) {
    case ios::scientific:
        return 'e';
    case ios::scientific | ios::uppercase:
        return 'E';
    case ios::fixed:
    case ios::fixed | ios::uppercase:
        return 'f';
    case ios::uppercase:
        return 'G';
    default:
        return 'g';
    }
}

namespace {

// How printf is told what the flags say.
struct FloatPattern
{
    char text[8];

    FloatPattern(long format, bool hasPrecision)
    {
        char* next = text;
        *next++ = '%';
        if (format & ios::showpoint)
            *next++ = '#';
        if (format & ios::showpos)
            *next++ = '+';
        if (hasPrecision) {
            *next++ = '.';
            *next++ = '*';
        }
        *next++ = 'L';
        *next++ = conversionLetter(format);
        *next = '\0';
    }
};

}

ostream& ostream::operator<<(double value) { return *this << static_cast<long double>(value); }

ostream& ostream::operator<<(long double value)
{
    bool hasPrecision = digits > 0 || format & fixed;
    FloatPattern pattern(format, hasPrecision);
    auto write = [&](char* text, size_t size) {
        return hasPrecision ? formatFloat(text, size, pattern.text, int{digits}, value)
                            : formatFloat(text, size, pattern.text, value);
    };
    auto put = [&](const char* text, int length) -> ostream& {
        return putField(text, length, *text == '-' || *text == '+');
    };

    char usual[256];
    int length = write(usual, sizeof usual);
    if (length < static_cast<int>(sizeof usual))
        return put(usual, length);

    char* text = new (std::nothrow) char[length + 1];
    if (text)
        put(text, write(text, length + 1));
    else
        setstate(badbit);
    delete[] text;
    return *this;
}
