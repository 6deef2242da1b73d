#include "runtime/core/printengine.hpp"
#include "runtime/core/localetext.hpp"
#include "runtime/core/printconversion.hpp"
#include "runtime/core/writedecimal.hpp"
#include <limits.h>
#include <type_traits>

// The host's strchrnul.
extern "C" const char* findOrEnd(const char* text, int character) __asm__("strchrnul");

namespace {

// The arguments of a call: taken in order, or by number once the format asks for that.
class PrintArguments
{
public:
    PrintArguments(const char* format, va_list arguments) : format(format), next(arguments) {}

    // A whole number or a pointer; the caller cuts it to its type.
    long word(int number) { return table ? table[number].word : va_arg(next, long); }

    BinaryFloat number(const PrintConversion& conversion)
    {
        if (conversion.passing == Passing::DOUBLE)
            return splitFloat(table ? table[conversion.valueArgument].number
                                    : va_arg(next, double));
        return splitFloat(table ? table[conversion.valueArgument].longNumber
                                : va_arg(next, long double));
    }

    union Value
    {
        long word;
        double number;
        long double longNumber;
    };
    static constexpr int MOST_NUMBERED = 99;

    // Fills the table, of MOST_NUMBERED + 1 entries. False when the format leaves out a number, for
    // then nobody knows how that argument was passed.
    bool fetchNumbered(Value* values)
    {
        Passing passings[MOST_NUMBERED + 1] = {};
        int highest = 0;
        auto use = [&](int number, Passing passing) {
            if (number > MOST_NUMBERED)
                return false;
            if (number > 0)
                passings[number] = passing;
            highest = number > highest ? number : highest;
            return true;
        };
        int taken = 0;
        for (const char* at = format; *at != '\0';) {
            if (*at++ != '%')
                continue;
            PrintConversion conversion(at, taken);
            if (!use(conversion.widthArgument, Passing::WORD) ||
                !use(conversion.precisionArgument, Passing::WORD) ||
                !use(conversion.valueArgument, conversion.passing))
                return false;
            at = conversion.letter + (conversion.type == '%');
        }

        for (int i = 1; i <= highest; ++i) {
            switch (passings[i]) {
            case Passing::WORD:
                values[i].word = va_arg(next, long);
                break;
            case Passing::DOUBLE:
                values[i].number = va_arg(next, double);
                break;
            case Passing::LONG_DOUBLE:
                values[i].longNumber = va_arg(next, long double);
                break;
            case Passing::NONE:
                return false;
            }
        }
        table = values;
        return true;
    }

    bool areNumbered() const { return table; }
    void dropNumbered() { table = nullptr; }

private:
    const char* format;
    std::decay_t<va_list> next; // the caller's own
    const Value* table = nullptr;
};

enum class Outcome { DONE, UNKNOWN, NOT_CONVERTIBLE };

class Printer
{
public:
    Printer(TextOutput& output, const char* format, va_list arguments, FloatWords words)
        : output(output), arguments(format, arguments), words(words)
    {}

    bool print(const char* format);
    int result() const;

private:
    bool printNumbered(const char* format);
    Outcome convert(PrintConversion& conversion);
    Outcome storePosition(const PrintConversion& conversion, void* place);
    void putPadded(const PrintConversion& conversion, const char* text, size_t length);
    void putText(const PrintConversion& conversion, const char* text);
    Outcome putWideText(const PrintConversion& conversion, const uint16_t* text);
    Outcome putWideCharacter(const PrintConversion& conversion, uint16_t character);
    void putSigned(const PrintConversion& conversion, long value);
    void putUnsigned(const PrintConversion& conversion, unsigned long value);
    void putInteger(const PrintConversion& conversion, const char* prefix, unsigned long magnitude);

    TextOutput& output;
    PrintArguments arguments;
    FloatWords words;
    int taken = 0;
    long brokenAt = -1; // how much was written before the first character that has no bytes
};

// False when the format cannot be followed.
bool Printer::print(const char* format)
{
    for (;;) {
        if (*format != '%' && *format != '\0') {
            const char* run = format;
            format = findOrEnd(format, '%');
            output.put(run, static_cast<size_t>(format - run));
        }
        if (*format == '\0')
            return true;

        int takenBefore = taken;
        PrintConversion conversion(format + 1, taken);
        bool takesFirst = takenBefore == 0 && (taken > 0 || conversion.numbered);
        if (takesFirst && !arguments.areNumbered() && __builtin_strchr(format, '$')) {
            taken = takenBefore;
            return printNumbered(format);
        }
        Outcome outcome = convert(conversion);
        format = conversion.letter + (outcome != Outcome::UNKNOWN);
        if (outcome == Outcome::NOT_CONVERTIBLE && brokenAt < 0)
            brokenAt = static_cast<long>(output.total());
    }
}

bool Printer::printNumbered(const char* format)
{
    PrintArguments::Value values[PrintArguments::MOST_NUMBERED + 1];
    bool followed = arguments.fetchNumbered(values) && print(format);
    arguments.dropNumbered();
    return followed;
}

int Printer::result() const
{
    if (output.hasFailed() || output.total() > INT_MAX)
        return -1;
    if (brokenAt >= 0 && output.hasTarget())
        return static_cast<int>(-(brokenAt + 2));
    return static_cast<int>(output.total());
}

Outcome Printer::convert(PrintConversion& conversion)
{
    if (conversion.widthArgument != 0) {
        int width = static_cast<int>(arguments.word(conversion.widthArgument));
        if (width < 0)
            conversion.flags |= LEFT;
        conversion.width = width == INT_MIN ? INT_MAX : width < 0 ? -width : width;
    }
    if (conversion.precisionArgument != 0)
        conversion.precision = static_cast<int>(arguments.word(conversion.precisionArgument));

    int argument = conversion.valueArgument;
    switch (conversion.type) {
    case '%':
        output.put('%');
        return Outcome::DONE;
    case 'd':
    case 'i':
        putSigned(conversion, arguments.word(argument));
        return Outcome::DONE;
    case 'o':
    case 'u':
    case 'x':
    case 'X':
    case 'p':
        putUnsigned(conversion, static_cast<unsigned long>(arguments.word(argument)));
        return Outcome::DONE;
    case 'c': {
        char character = static_cast<char>(arguments.word(argument));
        putPadded(conversion, &character, 1);
        return Outcome::DONE;
    }
    case 's':
        putText(conversion, reinterpret_cast<const char*>(arguments.word(argument)));
        return Outcome::DONE;
    case 'C':
        return putWideCharacter(conversion, static_cast<uint16_t>(arguments.word(argument)));
    case 'S':
        return putWideText(conversion, reinterpret_cast<const uint16_t*>(arguments.word(argument)));
    case 'n':
        return storePosition(conversion, reinterpret_cast<void*>(arguments.word(argument)));
    case 'e':
    case 'E':
    case 'f':
    case 'F':
    case 'g':
    case 'G': {
        BinaryFloat value = arguments.number(conversion);
        if (conversion.type == 'F' && words == PLAIN_FLOATS)
            return Outcome::UNKNOWN;
        printFloat(output, conversion, value);
        return Outcome::DONE;
    }
    default:
        return Outcome::UNKNOWN;
    }
}

Outcome Printer::storePosition(const PrintConversion& conversion, void* place)
{
    if (!place)
        return Outcome::NOT_CONVERTIBLE;
    storeInteger(place, conversion.length, static_cast<long>(output.position()));
    return Outcome::DONE;
}

void Printer::putPadded(const PrintConversion& conversion, const char* text, size_t length)
{
    long padding = conversion.width - static_cast<long>(length);
    if (padding > 0 && !(conversion.flags & LEFT))
        output.fill(' ', padding);
    output.put(text, length);
    if (padding > 0 && conversion.flags & LEFT)
        output.fill(' ', padding);
}

void Printer::putText(const PrintConversion& conversion, const char* text)
{
    if (!text)
        text = "(null)";
    if (conversion.precision < 0)
        return putPadded(conversion, text, __builtin_strlen(text));
    size_t limit = static_cast<size_t>(conversion.precision);
    const void* end = __builtin_memchr(text, '\0', limit);
    putPadded(conversion, text,
              end ? static_cast<size_t>(static_cast<const char*>(end) - text) : limit);
}

Outcome Printer::putWideCharacter(const PrintConversion& conversion, uint16_t character)
{
    char bytes[LONGEST_CHARACTER];
    int length = characterToBytes(bytes, character);
    if (length < 0)
        return Outcome::NOT_CONVERTIBLE;
    putPadded(conversion, bytes, static_cast<size_t>(length));
    return Outcome::DONE;
}

// The precision counts bytes, or characters with '#'. No character is cut in two.
Outcome Printer::putWideText(const PrintConversion& conversion, const uint16_t* text)
{
    if (!text) {
        putText(conversion, nullptr);
        return Outcome::DONE;
    }
    size_t limit = conversion.precision < 0 ? SIZE_MAX : static_cast<size_t>(conversion.precision);
    bool countsCharacters = conversion.flags & ALTERNATE;
    char bytes[LONGEST_CHARACTER];
    size_t size = 0;
    const uint16_t* end = text;
    while ((countsCharacters ? static_cast<size_t>(end - text) : size) < limit && *end != 0) {
        int length = characterToBytes(bytes, *end);
        if (length < 0)
            return Outcome::NOT_CONVERTIBLE;
        if (!countsCharacters && size + static_cast<size_t>(length) > limit)
            break;
        size += static_cast<size_t>(length);
        ++end;
    }

    long padding = conversion.width - static_cast<long>(size);
    if (!(conversion.flags & LEFT))
        output.fill(' ', padding);
    for (; text != end; ++text)
        output.put(bytes, static_cast<size_t>(characterToBytes(bytes, *text)));
    if (conversion.flags & LEFT)
        output.fill(' ', padding);
    return Outcome::DONE;
}

void Printer::putSigned(const PrintConversion& conversion, long value)
{
    if (conversion.length == 'h')
        value = static_cast<short>(value);
    else if (conversion.length != 'l')
        value = static_cast<int>(value);
    const char* prefix = value < 0                  ? "-"
                         : conversion.flags & PLUS  ? "+"
                         : conversion.flags & BLANK ? " "
                                                    : "";
    unsigned long bits = static_cast<unsigned long>(value);
    putInteger(conversion, prefix, value < 0 ? 0 - bits : bits);
}

void Printer::putUnsigned(const PrintConversion& conversion, unsigned long value)
{
    if (conversion.length == 'h')
        value = static_cast<unsigned short>(value);
    else if (conversion.length != 'l' && conversion.type != 'p')
        value = static_cast<unsigned>(value);
    const char* prefix = "";
    if (conversion.flags & ALTERNATE && value != 0 && conversion.type != 'o' &&
        conversion.type != 'u')
        prefix = conversion.type == 'x' ? "0x" : "0X";
    putInteger(conversion, prefix, value);
}

// Writes the digits that end at `end` and answers where they begin.
char* writeInteger(char* end, char type, unsigned long value)
{
    if (type == 'd' || type == 'i' || type == 'u')
        return writeDecimal(end, value);
    const char* alphabet = type == 'x' ? "0123456789abcdef" : "0123456789ABCDEF";
    int shift = type == 'o' ? 3 : 4;
    for (; value != 0; value >>= shift)
        *--end = alphabet[value & ((1u << shift) - 1)];
    return end;
}

// Moves digits to `to`, their new end, with separators between the groups.
char* groupDigits(char* to, const char* first, const char* end, size_t separatorLength)
{
    const char* size = numberStyle.grouping;
    int left = *size;
    while (end != first) {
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

void Printer::putInteger(const PrintConversion& conversion, const char* prefix,
                         unsigned long magnitude)
{
    constexpr int MOST_DIGITS = 23;
    constexpr size_t LONGEST_SEPARATOR = 4;
    char digits[MOST_DIGITS + 1];
    const char* end = digits + sizeof digits;
    char* first = writeInteger(digits + sizeof digits, conversion.type, magnitude);
    bool octalMark = conversion.type == 'o' && conversion.flags & ALTERNATE;
    if (magnitude == 0 ? conversion.precision != 0 : octalMark)
        *--first = '0';

    char grouped[MOST_DIGITS * (1 + LONGEST_SEPARATOR)];
    if (conversion.flags & GROUPED && (conversion.type == 'd' || conversion.type == 'u')) {
        size_t separatorLength = __builtin_strlen(numberStyle.separator);
        if (separatorLength > 0 && separatorLength <= LONGEST_SEPARATOR && *numberStyle.grouping) {
            first = groupDigits(grouped + sizeof grouped, first, end, separatorLength);
            end = grouped + sizeof grouped;
        }
    }

    size_t length = static_cast<size_t>(end - first);
    size_t prefixLength = *prefix == '\0' ? 0 : 1 + (prefix[1] != '\0');
    long zeros = conversion.precision - static_cast<long>(length);
    long padding = conversion.width - static_cast<long>(length + prefixLength);
    if (zeros > 0)
        padding -= zeros;
    bool left = conversion.flags & LEFT;
    bool zeroPadded = conversion.flags & ZERO && conversion.precision < 0;
    if (!left && !zeroPadded)
        output.fill(' ', padding);
    output.put(prefix, prefixLength);
    if (!left && zeroPadded)
        output.fill('0', padding);
    output.fill('0', zeros);
    output.put(first, length);
    if (left)
        output.fill(' ', padding);
}

}

static int print(TextOutput& output, const char* format, va_list arguments, FloatWords words)
{
    Printer printer(output, format, arguments, words);
    return printer.print(format) ? printer.result() : -1;
}

int printTo(const TextTarget& target, const char* format, va_list arguments, FloatWords words)
{
    if (!format)
        return -1;
    char chunk[512];
    TextOutput output(target, chunk, sizeof chunk);
    int length = print(output, format, arguments, words);
    output.flush();
    return output.hasFailed() ? -1 : length;
}

int printToText(char* buffer, size_t size, const char* format, va_list arguments, FloatWords words)
{
    if (!format || !buffer)
        return -1;
    TextOutput output(buffer, size - 1);
    int length = print(output, format, arguments, words);
    output.end();
    return length;
}
