/*
 * Walks a print format and sends plain text and converted arguments to a TextOutput.
 * Printer::print() parses what follows a '%' into a PrintConversion; convert() fetches the
 * argument and passes it to the put methods here or to printSigned(), printUnsigned() and
 * printFloat(). Arguments are taken in order until the format turns out to use '$'; then
 * printNumbered() loads them into a table and runs print() again from that conversion. result()
 * turns the byte count of the output into the answer. printTo() and printToText() set up different
 * outputs around the same loop and close them.
 */
#include "runtime/format/printengine.hpp"
#include "runtime/core/localetext.hpp"
#include "runtime/format/printarguments.hpp"
#include <limits.h>
#include <stdlib.h>

// The host's strchrnul.
extern "C" const char* findOrEnd(const char* text, int character) __asm__("strchrnul");

namespace {

// UNKNOWN makes print() treat the letter as plain text. NOT_CONVERTIBLE lets printing go on, but
// is remembered in brokenAt for result().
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
    Outcome putWideText(const PrintConversion& conversion, const wchar_t* text);
    Outcome putWideCharacter(const PrintConversion& conversion, uint16_t character);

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

        // The switch to numbers is decided at the first conversion that takes an argument, before
        // convert() fetches anything for it. The nested print() parses this conversion again, so
        // `taken` must go back first, or its arguments would count twice.
        int takenBefore = taken;
        PrintConversion conversion(format + 1, taken);
        bool takesFirst = takenBefore == 0 && (taken > 0 || conversion.numbered);
        if (takesFirst && !arguments.areNumbered() && __builtin_strchr(format, '$')) {
            taken = takenBefore;
            return printNumbered(format);
        }
        Outcome outcome = convert(conversion);
        // An unknown letter is not skipped and goes out with the next run: "%y!" prints "y!". For
        // the same reason a format that ends in a lone '%' stops at its NUL instead of running
        // past it.
        format = conversion.letter + (outcome != Outcome::UNKNOWN);
        if (outcome == Outcome::NOT_CONVERTIBLE && brokenAt < 0)
            brokenAt = static_cast<long>(output.total());
    }
}

bool Printer::printNumbered(const char* format)
{
    constexpr int USUAL = 20;
    PrintArguments::Value few[USUAL + 1] = {}, *values = few;
    int most = arguments.mostNumbered();
    // Up to 20 arguments need no heap. If calloc fails, `values` is null, print() is not run, and
    // the call ends with -1; free() accepts the null.
    if (most > USUAL)
        values = static_cast<PrintArguments::Value*>(calloc(most + 1, sizeof *values));
    bool followed = values && arguments.fetchNumbered(values, most) && print(format);
    // The table does not outlive this call, so the arguments drop it before it is freed.
    arguments.dropNumbered();
    if (values != few)
        free(values);
    return followed;
}

int Printer::result() const
{
    if (output.hasFailed() || output.total() > INT_MAX)
        return -1;
    // Adding 2 keeps these answers apart from the -1 of other failures: broken at 0 gives -2,
    // broken at 5 gives -7.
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
        // A negative width from an argument pads on the right: -8 becomes LEFT with width 8.
        // INT_MIN has no positive counterpart in an int, so it becomes INT_MAX.
        conversion.width = width == INT_MIN ? INT_MAX : width < 0 ? -width : width;
    }
    // A negative argument needs no treatment here, because the printing code takes a precision
    // below 0 as none.
    if (conversion.precisionArgument != 0)
        conversion.precision = static_cast<int>(arguments.word(conversion.precisionArgument));

    int argument = conversion.valueArgument;
    switch (conversion.type) {
    case '%':
        output.put('%');
        return Outcome::DONE;
    case 'd':
    case 'i':
        printSigned(output, conversion, arguments.word(argument));
        return Outcome::DONE;
    case 'o':
    case 'u':
    case 'x':
    case 'X':
    case 'p':
        printUnsigned(output, conversion, static_cast<unsigned long>(arguments.word(argument)));
        return Outcome::DONE;
    case 'c': {
        char character = static_cast<char>(arguments.word(argument));
        // The length is given as 1, so a character 0 is written like any other.
        putPadded(conversion, &character, 1);
        return Outcome::DONE;
    }
    case 's':
        putText(conversion, reinterpret_cast<const char*>(arguments.word(argument)));
        return Outcome::DONE;
    case 'C':
        return putWideCharacter(conversion, static_cast<uint16_t>(arguments.word(argument)));
    case 'S':
        return putWideText(conversion, reinterpret_cast<const wchar_t*>(arguments.word(argument)));
    case 'n':
        return storePosition(conversion, reinterpret_cast<void*>(arguments.word(argument)));
    case 'e':
    case 'E':
    case 'f':
    case 'F':
    case 'g':
    case 'G': {
        BinaryFloat value = arguments.number(conversion);
        // The number is fetched before this check, so the argument is used up even where 'F' is no
        // conversion and goes out as a letter.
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
    // With a precision the text needs no NUL within that many bytes, so strlen() must not be used
    // here. "%.3s" with "abcdef" finds no NUL in 3 bytes and prints "abc"; with "ab" it finds one
    // at 2 and prints "ab".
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
Outcome Printer::putWideText(const PrintConversion& conversion, const wchar_t* text)
{
    if (!text) {
        putText(conversion, nullptr);
        return Outcome::DONE;
    }
    size_t limit = conversion.precision < 0 ? SIZE_MAX : static_cast<size_t>(conversion.precision);
    bool countsCharacters = conversion.flags & ALTERNATE;
    char bytes[LONGEST_CHARACTER];
    size_t size = 0;
    const wchar_t* end = text;
    // This first pass only measures. It runs before any output, so a text with an inconvertible
    // character leaves not even its padding behind. The limit is tested before *end is read, so a
    // text that uses up its precision needs no NUL.
    while ((countsCharacters ? static_cast<size_t>(end - text) : size) < limit && *end != 0) {
        const wchar_t* next = end;
        int length = takeBytes(bytes, next);
        if (length < 0)
            return Outcome::NOT_CONVERTIBLE;
        // `end` moves only past characters that fit whole: with precision 3 and two characters of
        // 2 bytes, the second would make 4, so size stays 2.
        if (!countsCharacters && size + static_cast<size_t>(length) > limit)
            break;
        size += static_cast<size_t>(length);
        end = next;
    }

    // This is negative when the text is wider than the field, and it reaches fill() unchecked; the
    // code relies on fill() writing nothing then.
    long padding = conversion.width - static_cast<long>(size);
    if (!(conversion.flags & LEFT))
        output.fill(' ', padding);
    while (text != end) {
        int length = takeBytes(bytes, text);
        output.put(bytes, static_cast<size_t>(length));
    }
    if (conversion.flags & LEFT)
        output.fill(' ', padding);
    return Outcome::DONE;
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
    // `chunk` lives in this frame, so what is still waiting in it must go out now. That last write
    // can fail too, hence the second look at hasFailed() after `length` is known.
    output.flush();
    return output.hasFailed() ? -1 : length;
}

int printToText(char* buffer, size_t size, const char* format, va_list arguments, FloatWords words)
{
    if (!format || !buffer)
        return -1;
    // One byte is kept back for the NUL that closes the text, which is why size has to be at least
    // 1.
    TextOutput output(buffer, size - 1);
    int length = print(output, format, arguments, words);
    output.end();
    return length;
}
