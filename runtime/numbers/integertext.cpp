// Whole numbers from and to text.
#include "runtime/core/localetext.hpp"
#include <errno.h>
#include <limits.h>
#include <stdlib.h>
#include <wchar.h>

template <class Char>
static int digitValue(Char character)
{
    if (character >= '0' && character <= '9')
        return character - '0';
    // Setting bit 0x20 folds capitals onto small letters: 'F' becomes 'f', 5 behind 'a', and
    // counts 15. The 36 for anything else is no digit in any accepted base, so the `< base` of the
    // loops ends there.
    unsigned letter = (static_cast<unsigned>(character) | 0x20) - 'a';
    return letter < 26 && character < 0x80 ? static_cast<int>(letter) + 10 : 36;
}

namespace {

// Keeps sign and magnitude apart, because the signed and the unsigned reader draw their limits
// differently.
template <class Char>
struct Magnitude
{
    unsigned long value = 0;
    const Char* end; // the beginning of the text when it shows no number
    bool negative;
    bool tooLarge = false;

    // `end` is set before blanks and sign are passed, so a text without digits hands back its very
    // beginning.
    Magnitude(const Char* text, int base) : end(text)
    {
        while (isSpace(static_cast<unsigned>(*text)))
            ++text;
        negative = *text == '-';
        if (negative || *text == '+')
            ++text;

        // The prefix counts only when a hexadecimal digit follows: "0x" alone reads as 0 and ends
        // at the x. The tests stop at the first mismatch, so nothing behind the terminator is
        // read.
        bool prefixed = text[0] == '0' && (text[1] | 0x20) == 'x' && digitValue(text[2]) < 16;
        if (prefixed && (base == 0 || base == 16)) {
            text += 2;
            base = 16;
        } else if (base == 0) {
            // The 0 is not passed over, so that "0" alone still has a digit.
            base = *text == '0' ? 8 : 10;
        }

        // 36^12 is about 4.7 × 10^18, below 2^64, so these digits need no overflow test; a 13th
        // could go beyond.
        constexpr int ALWAYS_FIT = 12; // digits in any base
        const Char* first = text;
        int digit;
        for (; text != first + ALWAYS_FIT && (digit = digitValue(*text)) < base; ++text)
            value = value * static_cast<unsigned>(base) + static_cast<unsigned>(digit);
        // Goes on after an overflow, so that `end` still lands behind the last digit.
        for (; (digit = digitValue(*text)) < base; ++text) {
            tooLarge |= __builtin_mul_overflow(value, static_cast<unsigned>(base), &value) |
                        __builtin_add_overflow(value, static_cast<unsigned>(digit), &value);
        }
        if (text != first)
            end = text;
    }
};

}

template <class Char>
static bool acceptsBase(int base, int error, const Char* text, Char** end)
{
    if (base == 0 || (base >= 2 && base <= 36))
        return true;
    errno = error;
    if (end)
        *end = const_cast<Char*>(text);
    return false;
}

template <class Char>
static long readSigned(const Char* text, Char** end, int base)
{
    Magnitude<Char> number(text, base);
    if (end)
        *end = const_cast<Char*>(number.end);
    // A negative number may be larger by one: 9223372036854775808 fits only with a minus before
    // it.
    if (number.tooLarge || number.value > LONG_MAX + static_cast<unsigned long>(number.negative)) {
        errno = ERANGE;
        return number.negative ? LONG_MIN : LONG_MAX;
    }
    // Negated as unsigned, so that 2^63 becomes LONG_MIN without signed overflow.
    return static_cast<long>(number.negative ? 0 - number.value : number.value);
}

template <class Char>
static unsigned long readUnsigned(const Char* text, Char** end, int base)
{
    Magnitude<Char> number(text, base);
    if (end)
        *end = const_cast<Char*>(number.end);
    if (number.tooLarge) {
        errno = ERANGE;
        return ULONG_MAX;
    }
    // A minus is no error: "-1" gives ULONG_MAX and leaves errno alone.
    return number.negative ? 0 - number.value : number.value;
}

long strtol(const char* text, char** end, int base)
{
    return acceptsBase(base, EDOM, text, end) ? readSigned(text, end, base) : 0;
}

unsigned long strtoul(const char* text, char** end, int base)
{
    return acceptsBase(base, EDOM, text, end) ? readUnsigned(text, end, base) : 0;
}

long wcstol(const wchar_t* text, wchar_t** end, int base)
{
    return acceptsBase(base, EINVAL, text, end) ? readSigned(text, end, base) : 0;
}

unsigned long wcstoul(const wchar_t* text, wchar_t** end, int base)
{
    return acceptsBase(base, EINVAL, text, end) ? readUnsigned(text, end, base) : 0;
}

// Wraps around when there are too many digits.
long atol(const char* text)
{
    while (isSpace(static_cast<unsigned char>(*text)))
        ++text;
    bool negative = *text == '-';
    if (negative || *text == '+')
        ++text;
    unsigned long value = 0;
    for (; *text >= '0' && *text <= '9'; ++text)
        value = value * 10 + static_cast<unsigned long>(*text - '0');
    return static_cast<long>(negative ? 0 - value : value);
}

// Keeps the low 32 bits: "4294967297" gives 1.
int atoi(const char* text) { return static_cast<int>(atol(text)); }

// A base that has no digits gives an empty text.
char* _ultoa(unsigned long value, char* buffer, int base)
{
    // Room for 64 binary digits, the longest case. It is filled from the back, as the lowest digit
    // comes first, and the loop runs at least once so that 0 gets its digit.
    char digits[64];
    char* first = digits + sizeof digits;
    if (base >= 2 && base <= 36) {
        do {
            *--first = "0123456789abcdefghijklmnopqrstuvwxyz"[value % static_cast<unsigned>(base)];
            value /= static_cast<unsigned>(base);
        } while (value != 0);
    }
    size_t length = static_cast<size_t>(digits + sizeof digits - first);
    __builtin_memcpy(buffer, first, length);
    buffer[length] = '\0';
    return buffer;
}

// Only decimal text shows a sign; in other bases the bits of the value count.
char* _ltoa(long value, char* buffer, int base)
{
    bool negative = base == 10 && value < 0;
    if (negative)
        *buffer = '-';
    _ultoa(negative ? 0 - static_cast<unsigned long>(value) : static_cast<unsigned long>(value),
           buffer + negative, base);
    return buffer;
}

char* _itoa(int value, char* buffer, int base)
{
    // The cast to unsigned keeps other bases to 32 bits: -1 in base 16 is ffffffff, not sixteen
    // times f.
    return base == 10 ? _ltoa(value, buffer, base)
                      : _ultoa(static_cast<unsigned>(value), buffer, base);
}

int abs(int value)
{
    // INT_MIN comes back unchanged, as its positive counterpart does not fit; unsigned arithmetic
    // avoids the signed overflow.
    return value < 0 ? static_cast<int>(0u - static_cast<unsigned>(value)) : value;
}

long labs(long value)
{
    return value < 0 ? static_cast<long>(0ul - static_cast<unsigned long>(value)) : value;
}

// The quotient is cut towards 0 and the remainder has the sign of the dividend: -7 by 2 gives -3
// and -1. The divisor must not be 0.
div_t div(int dividend, int divisor) { return {dividend / divisor, dividend % divisor}; }

ldiv_t ldiv(long dividend, long divisor) { return {dividend / divisor, dividend % divisor}; }
