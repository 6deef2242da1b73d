/*
 * Prints integers in decimal, octal and hexadecimal. printSigned() and printUnsigned() cut the
 * argument to its size and choose the prefix, and printMagnitude() writes the digits backwards
 * from the end of a buffer, because their number isn't known beforehand. If grouping is asked for,
 * groupDigits() copies them into a second buffer, again from the end. printDigits() finally puts
 * padding, prefix and zeros around them.
 */
#include "runtime/core/localetext.hpp"
#include "runtime/format/printconversion.hpp"
#include "runtime/numbers/writedecimal.hpp"

namespace {

// The upper bits of an argument that don't belong to its value.
int surplusBits(const PrintConversion& conversion)
{
    // An argument arrives as a word of 64 bits, so a short, for example, has 64 - 16 = 48 to
    // spare. 'p' is taken at full size whatever its length says.
    switch (conversion.type == 'p' ? 'l' : conversion.length) {
    case 'b':
        return 56;
    case 'h':
        return 48;
    case 'l':
        return 0;
    default:
        return 32;
    }
}

// Writes the digits that end at `end` and answers where they begin.
char* writeInteger(char* end, char type, unsigned long value)
{
    if (type == 'd' || type == 'i' || type == 'u')
        return writeDecimal(end, value);
    const char* alphabet = type == 'x' ? "0123456789abcdef" : "0123456789ABCDEF";
    int shift = type == 'o' ? 3 : 4;
    // Lowest digit first: 26 in 'x' writes 'a', then '1'. For 0 the loop writes nothing;
    // printMagnitude() decides whether a digit appears.
    for (; value != 0; value >>= shift)
        *--end = alphabet[value & ((1u << shift) - 1)];
    return end;
}

constexpr size_t LONGEST_SEPARATOR = 4;

// 0 when the digits stay together.
size_t separatorLength(const PrintConversion& conversion)
{
    bool canGroup = conversion.type == 'd' || conversion.type == 'u';
    if (!canGroup || !(conversion.flags & GROUPED) || *numberStyle.grouping == '\0')
        return 0;
    size_t length = __builtin_strlen(numberStyle.separator);
    // A longer separator could overrun the buffer for grouped digits, so the digits then stay
    // together.
    return length <= LONGEST_SEPARATOR ? length : 0;
}

// Moves digits to `to`, their new end, with separators between the groups.
char* groupDigits(char* to, const char* first, const char* end, size_t separatorLength)
{
    const char* size = numberStyle.grouping;
    int left = *size;
    while (end != first) {
        // The separator is written only once another digit follows, so none stands in front of the
        // number. That digit already belongs to the new group, hence the - 1. The last size
        // repeats: with groups of 3, 1234567 becomes 1, 234 and 567.
        if (left-- == 0) {
            to -= separatorLength;
            __builtin_memcpy(to, numberStyle.separator, separatorLength);
            size += size[1] != '\0';
            left = *size - 1;
        }
        *--to = *--end;
    }
    return to;
}

void printDigits(TextOutput& output, const PrintConversion& conversion, const char* prefix,
                 const char* digits, size_t length)
{
    size_t prefixLength = *prefix == '\0' ? 0 : 1 + (prefix[1] != '\0');
    long zeros = conversion.precision - static_cast<long>(length);
    long padding = conversion.width - static_cast<long>(length + prefixLength);
    if (zeros > 0)
        padding -= zeros;
    bool left = conversion.flags & LEFT;
    // A precision switches zero padding off, as it sets the number of digits itself. -42 with
    // "%8.5d" has 3 zeros and 2 blanks: "  -00042".
    bool zeroPadded = conversion.flags & ZERO && conversion.precision < 0;

    if (!left && !zeroPadded)
        output.fill(' ', padding);
    output.put(prefix, prefixLength);
    if (!left && zeroPadded)
        output.fill('0', padding);
    output.fill('0', zeros);
    output.put(digits, length);
    if (left)
        output.fill(' ', padding);
}

void printMagnitude(TextOutput& output, const PrintConversion& conversion, const char* prefix,
                    unsigned long magnitude)
{
    // 64 bits take up to 22 octal digits, and '#' can add one more.
    constexpr int MOST_DIGITS = 23;
    char digits[MOST_DIGITS];
    char* end = digits + sizeof digits;
    char* first = writeInteger(end, conversion.type, magnitude);
    bool octalMark = conversion.type == 'o' && conversion.flags & ALTERNATE;
    // Zero gets its digit unless the precision is 0. For other octal numbers, '#' puts a 0 in
    // front that counts as a digit, so 8 becomes 010.
    if (magnitude == 0 ? conversion.precision != 0 : octalMark)
        *--first = '0';

    char grouped[MOST_DIGITS * (1 + LONGEST_SEPARATOR)];
    if (size_t length = separatorLength(conversion)) {
        first = groupDigits(grouped + sizeof grouped, first, end, length);
        end = grouped + sizeof grouped;
    }
    printDigits(output, conversion, prefix, first, static_cast<size_t>(end - first));
}

}

void printSigned(TextOutput& output, const PrintConversion& conversion, long value)
{
    int surplus = surplusBits(conversion);
    // Shifting up and back extends the sign of the shorter type: 65535 as a short becomes -1. The
    // sign must be looked at only afterwards.
    value = value << surplus >> surplus;
    const char* prefix = value < 0                  ? "-"
                         : conversion.flags & PLUS  ? "+"
                         : conversion.flags & BLANK ? " "
                                                    : "";
    unsigned long bits = static_cast<unsigned long>(value);
    // Negated as unsigned, because the magnitude of LONG_MIN doesn't fit into a long.
    printMagnitude(output, conversion, prefix, value < 0 ? 0 - bits : bits);
}

void printUnsigned(TextOutput& output, const PrintConversion& conversion, unsigned long value)
{
    int surplus = surplusBits(conversion);
    // The same shifts on an unsigned value clear the upper bits: 511 with 'b' becomes 255.
    value = value << surplus >> surplus;
    const char* prefix = "";
    if (conversion.flags & ALTERNATE && value != 0 && conversion.type != 'o' &&
        conversion.type != 'u')
        prefix = conversion.type == 'x' ? "0x" : "0X";
    printMagnitude(output, conversion, prefix, value);
}
