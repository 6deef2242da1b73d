/*
 * Reads input as a scan format demands and stores the results through the caller's pointers.
 * Scanner::scan() walks the format, matches spaces and plain characters itself, and parses a '%'
 * into a ScanConversion. convert() fetches the pointer and picks a reader, and the reader's
 * Outcome tells scan() whether to count, go on or stop. Numbers and byte texts are read through a
 * ScanField that ends at the width, while wide characters come straight from the input. scanFrom()
 * and scanText() differ only in where the characters come from.
 */
#include "runtime/format/scanengine.hpp"
#include "runtime/format/scaninput.hpp"
#include "runtime/numbers/formatnumber.hpp"
#include <errno.h>
#include <stdlib.h>

namespace {

// One conversion of a scan format, from '%' to its letter or set.
struct ScanConversion
{
    explicit ScanConversion(const char* format);

    int argument = 0; // by number, the first being 1; 0 is the next one in order
    int width = INT_MAX;
    bool hasWidth = false;
    bool suppressed = false;
    char length; // b, h, l, L or a blank, as passLength() answers
    char type;
    const char* letter; // where it stands in the format
    const char* end;    // behind it and its set
};

// The characters between the brackets of a conversion; '-' is one of them.
class CharacterSet
{
public:
    // The set ends before the closing ']', at end - 1. readText() also builds one for %c and %s,
    // where `end` stands right behind the letter, so the loop doesn't run and the set is not
    // asked.
    explicit CharacterSet(const ScanConversion& conversion)
    {
        const char* at = conversion.letter + 1;
        negated = *at == '^';
        for (at += negated; at < conversion.end - 1; ++at)
            bits[static_cast<unsigned char>(*at) / 64] |= bit(static_cast<unsigned char>(*at));
    }
    // Indexes four words of 64 bits, so the character must lie in 0 to 255 and NO_CHARACTER must
    // be ruled out first. 'A', which is 65, is bit 1 of word 1.
    bool holds(int character) const
    {
        return ((bits[character / 64] & bit(character)) != 0) != negated;
    }

private:
    static uint64_t bit(int character) { return uint64_t{1} << character % 64; }
    uint64_t bits[4] = {};
    bool negated;
};

enum class Outcome {
    STORED,
    PASSED,   // nothing to store, or nothing that counts
    UNKNOWN,  // no such conversion
    MISMATCH, // the input is something else
    NO_INPUT, // it ends here
};

}

ScanConversion::ScanConversion(const char* at)
{
    auto readWidth = [&] {
        hasWidth = isDigit(*at);
        if (hasWidth)
            width = passNumber(at);
    };
    readWidth();
    // Only the '$' shows that the number just read names an argument. "%3$5d" first reads 3 as a
    // width, moves it to `argument`, and then reads 5 as the real width.
    if (hasWidth && *at == '$') {
        ++at;
        argument = width;
        width = INT_MAX;
        hasWidth = false;
    }
    if (!hasWidth) {
        suppressed = *at == '*';
        at += suppressed;
        readWidth();
    }
    length = passLength(at);

    letter = at;
    type = *at;
    end = at + 1;
    // %lc and %ls become %C and %S here, so of the texts only sets reach readText() with an 'l'.
    if (length == 'l' && (type == 'c' || type == 's'))
        type = type == 'c' ? 'C' : 'S';
    if (!hasWidth && (type == 'c' || type == 'C'))
        width = 1;
    if (type != '[')
        return;
    // A ']' right at the start, or right behind '^', belongs to the set and doesn't close it:
    // "[]a]" holds ']' and 'a'.
    end += *end == '^';
    end += *end == ']';
    while (*end != '\0' && *end != ']')
        ++end;
    if (*end == ']')
        ++end;
    else
        type = '\0'; // a set without end is no conversion
}

namespace {

class Scanner
{
public:
    // Both copies start at the first argument. `first` is not advanced, so that pointer() can
    // start over from it.
    Scanner(ScanInput& input, va_list arguments, FloatWords words) : input(input), words(words)
    {
        va_copy(first, arguments);
        va_copy(next, arguments);
    }

    int scan(const char* format);

private:
    void* pointer(int number);
    Outcome matchLiteral(char literal);
    Outcome convert(const ScanConversion& conversion);
    Outcome readInteger(const ScanConversion& conversion, void* place);
    Outcome readFloat(const ScanConversion& conversion, void* place);
    Outcome readText(const ScanConversion& conversion, void* place);
    Outcome readWideText(const ScanConversion& conversion, wchar_t* place);

    ScanInput& input;
    FloatWords words;
    va_list first;
    va_list next;
    int reached = 0; // arguments taken from `next`
    int taken = 0;   // arguments taken in order
};

int Scanner::scan(const char* format)
{
    int stored = 0;
    while (*format != '\0') {
        Outcome outcome;
        if (isSpace(static_cast<unsigned char>(*format))) {
            // A space in the format matches any amount of space, even none, so it can't fail, not
            // even at the end of the input.
            input.giveBack(input.getBehindSpace());
            ++format;
            continue;
        }
        if (*format != '%') {
            outcome = matchLiteral(*format++);
        } else {
            ScanConversion conversion(format + 1);
            outcome = convert(conversion);
            // After an unknown conversion the format goes on at its letter, which the input must
            // then match as a plain character.
            format = outcome == Outcome::UNKNOWN ? conversion.letter : conversion.end;
        }
        if (outcome == Outcome::MISMATCH)
            return stored;
        // The end of the input gives -1 only while nothing has been stored; a mismatch gives the
        // count, even if it is 0.
        if (outcome == Outcome::NO_INPUT)
            return stored > 0 ? stored : -1;
        stored += outcome == Outcome::STORED;
    }
    return stored;
}

// Every argument is a pointer, so any can be found from the first.
void* Scanner::pointer(int number)
{
    if (number == 0)
        number = ++taken;
    // A va_list only moves forward, so an argument that was already passed means starting over.
    // After 3 were taken, number 2 copies `first`, skips one pointer and returns the next.
    if (number <= reached) {
        va_copy(next, first);
        reached = 0;
    }
    for (; reached < number - 1; ++reached)
        va_arg(next, void*);
    ++reached;
    return va_arg(next, void*);
}

Outcome Scanner::matchLiteral(char literal)
{
    int character = input.get();
    // The input delivers characters as unsigned values, so a literal above 127 would not match
    // without the cast.
    if (character == static_cast<unsigned char>(literal))
        return Outcome::PASSED;
    input.giveBack(character);
    return character == NO_CHARACTER ? Outcome::NO_INPUT : Outcome::MISMATCH;
}

Outcome Scanner::convert(const ScanConversion& conversion)
{
    if (conversion.type == '%') {
        input.giveBack(input.getBehindSpace());
        return matchLiteral('%');
    }
    // The pointer is fetched before the type is looked at, so an unknown conversion uses one up as
    // well. A suppressed one takes none, and the readers see a null place and store nothing.
    void* place = conversion.suppressed ? nullptr : pointer(conversion.argument);
    Outcome outcome;
    switch (conversion.type) {
    case 'd':
    case 'i':
    case 'o':
    case 'u':
    case 'x':
    case 'X':
    case 'p':
        outcome = readInteger(conversion, place);
        break;
    case 'F':
        if (words == PLAIN_FLOATS)
            return Outcome::UNKNOWN;
        [[fallthrough]];
    case 'e':
    case 'E':
    case 'f':
    case 'g':
    case 'G':
        outcome = readFloat(conversion, place);
        break;
    case 'c':
    case 's':
    case '[':
        outcome = readText(conversion, place);
        break;
    case 'C':
    case 'S':
        outcome = readWideText(conversion, static_cast<wchar_t*>(place));
        break;
    case 'n':
        if (place)
            storeInteger(place, conversion.length, static_cast<long>(input.position()));
        // %n reads nothing and doesn't count as a stored result.
        return Outcome::PASSED;
    default:
        return Outcome::UNKNOWN;
    }
    // The readers answer STORED whether or not there was a place. Suppressed conversions are taken
    // out of the count here.
    return outcome == Outcome::STORED && !place ? Outcome::PASSED : outcome;
}

int digitValue(int character)
{
    if (isDigit(character))
        return character - '0';
    int letter = (character | 0x20) - 'a';
    // 16 stands for no digit. It is not below any base, so it ends the loop in readInteger().
    return letter >= 0 && letter < 6 ? letter + 10 : 16;
}

struct Magnitude
{
    unsigned long value = 0;
    bool negative = false;
    bool tooLarge = false;

    // Once set, tooLarge stays set. `value` may have wrapped around by then, and limited() ignores
    // it.
    void add(int base, int digit)
    {
        tooLarge |= __builtin_mul_overflow(value, static_cast<unsigned long>(base), &value) |
                    __builtin_add_overflow(value, static_cast<unsigned long>(digit), &value);
    }

    // What fits into an argument of that size, or else the limit.
    long limited(bool isSigned, bool isLong) const
    {
        unsigned long limit = isLong ? ULONG_MAX : UINT_MAX;
        // Negative numbers reach one further: 2147483648 against 2147483647 for an int. So
        // 3000000000 with %d gives 2147483647 and -3000000000 gives -2147483648, both with ERANGE.
        if (isSigned)
            limit = limit / 2 + negative;
        if (tooLarge || value > limit) {
            errno = ERANGE;
            return static_cast<long>(negative && isSigned ? 0 - limit : limit);
        }
        // Without a sign in the type, a minus wraps around: -1 with %u is stored as UINT_MAX.
        // Shorter types are held to the limit of an int here and then cut by storeInteger(), so
        // 70000 with %hd is stored as 4464.
        return static_cast<long>(negative ? 0 - value : value);
    }
};

Outcome Scanner::readInteger(const ScanConversion& conversion, void* place)
{
    char size = conversion.type == 'p' ? 'l' : conversion.length;
    // A width of 0 leaves the input untouched and still counts as a conversion, with the value 0.
    if (conversion.width == 0) {
        if (place)
            storeInteger(place, size, 0);
        return Outcome::STORED;
    }
    ScanField field(input, input.getBehindSpace(), conversion.width);
    if (field.character() == NO_CHARACTER)
        return Outcome::NO_INPUT;
    Magnitude magnitude = {.negative = field.character() == '-'};
    field.passIf('-', '+');

    // For 'i' the 16 is provisional, and the start of the number settles it: 0x1f is read in base
    // 16 as 31, 017 in base 8 as 15, and 17 in base 10.
    int base = conversion.type == 'o'                             ? 8
               : conversion.type == 'd' || conversion.type == 'u' ? 10
                                                                  : 16;
    bool hasDigits = false;
    if (field.passIf('0', '0')) {
        // The 0 is a digit by itself, so a lone "0", or "0x" with no digit behind it, is read as
        // 0.
        hasDigits = true;
        if (base == 16 && !field.passIf('x', 'X') && conversion.type == 'i')
            base = 8;
    } else if (conversion.type == 'i') {
        base = 10;
    }

    for (int digit; (digit = digitValue(field.character())) < base; field.pass()) {
        magnitude.add(base, digit);
        hasDigits = true;
    }
    if (!hasDigits)
        return Outcome::MISMATCH;
    bool isSigned = conversion.type == 'd' || conversion.type == 'i';
    if (place)
        storeInteger(place, size, magnitude.limited(isSigned, size == 'l'));
    return Outcome::STORED;
}

// The text of a number as it comes in. What goes beyond its size is lost.
class FieldText
{
public:
    void add(int character)
    {
        // One byte stays free for the NUL that store() appends.
        if (length < sizeof text - 1)
            text[length++] = static_cast<char>(character);
    }

    // Adds digits and answers whether there were any. Leading zeros may be left out.
    bool addDigits(ScanField& field, bool withLeadingZeros)
    {
        bool any = false;
        for (; isDigit(field.character()); field.pass()) {
            // Skipped zeros take no room in the text, but still count as digits. After the first
            // other digit, zeros are kept: 00105 adds 105.
            if (withLeadingZeros || field.character() != '0') {
                add(field.character());
                withLeadingZeros = true;
            }
            any = true;
        }
        return any;
    }

    void store(void* place, char size)
    {
        text[length] = '\0';
        if (size == 'L')
            *static_cast<long double*>(place) = strtold(text, nullptr);
        else if (size == 'l')
            *static_cast<double*>(place) = _strtodieee(text, nullptr);
        else
            *static_cast<float*>(place) = static_cast<float>(_strtodieee(text, nullptr));
    }

private:
    char text[4951];
    size_t length = 0;
};

// Adds the word if the field shows it; `isEnough` letters do when another character follows them.
bool readWord(ScanField& field, FieldText& text, const char* word, int isEnough)
{
    int length = 0;
    for (; word[length] != '\0'; ++length) {
        // The words are given in capitals, and setting bit 0x20 makes the small letter. "inf"
        // followed by another character is accepted with 3 letters, but "infi" without the rest is
        // not, since 4 is neither enough nor the whole word.
        if (!field.passIf(word[length], static_cast<char>(word[length] | 0x20)))
            break;
        text.add(word[length]);
    }
    return word[length] == '\0' || length == isEnough;
}

bool readNumber(ScanField& field, FieldText& text)
{
    // This 0 stands in for the leading zeros that are left out, so "000" still leaves a number.
    // 007.50e-3 becomes 07.50e-3.
    text.add('0');
    bool hasDigits = text.addDigits(field, false);
    if (field.passIf(numberStyle.decimalPoint, numberStyle.decimalPoint)) {
        text.add(numberStyle.decimalPoint);
        // Zeros behind the point carry weight and must stay: without them .05 would become .5.
        hasDigits |= text.addDigits(field, true);
    }
    if (!hasDigits || !field.passIf('e', 'E'))
        return hasDigits;
    text.add('e');
    if (field.character() == '-')
        text.add('-');
    field.passIf('-', '+');
    // Once the 'e' is taken, digits must follow. "1e" and "1e+" are therefore mismatches and not
    // read as 1.
    return text.addDigits(field, true);
}

Outcome Scanner::readFloat(const ScanConversion& conversion, void* place)
{
    FieldText text;
    if (conversion.width > 0) {
        ScanField field(input, input.getBehindSpace(), conversion.width);
        if (field.character() == NO_CHARACTER)
            return Outcome::NO_INPUT;
        if (field.character() == '-')
            text.add('-');
        field.passIf('-', '+');

        // With PLAIN_FLOATS the 0 sends everything to readNumber(), where a word has no digits and
        // so is a mismatch.
        int initial = words == IEEE_FLOATS ? field.character() | 0x20 : 0;
        bool found = initial == 'n'   ? readWord(field, text, "NAN", 3)
                     : initial == 'i' ? readWord(field, text, "INFINITY", 3)
                                      : readNumber(field, text);
        if (!found)
            return Outcome::MISMATCH;
    }
    if (place)
        text.store(place, conversion.length);
    return Outcome::STORED;
}

// %c, %s and sets. With 'l', a set stores characters of 16 bits.
Outcome Scanner::readText(const ScanConversion& conversion, void* place)
{
    bool isWide = conversion.length == 'l';
    // At most one of the two pointers is set. A suppressed conversion leaves both null, and
    // store() then does nothing while the input is still read.
    char* bytes = isWide ? nullptr : static_cast<char*>(place);
    uint16_t* wide = isWide ? static_cast<uint16_t*>(place) : nullptr;
    auto store = [&](int character) {
        if (bytes)
            *bytes++ = static_cast<char>(character);
        if (wide)
            *wide++ = static_cast<uint16_t>(character);
    };

    if (conversion.width > 0) {
        // Only %s skips space in front; for %c and sets a space is a character like others.
        int first = conversion.type == 's' ? input.getBehindSpace() : input.get();
        if (first == NO_CHARACTER)
            return Outcome::NO_INPUT;
        ScanField field(input, first, conversion.width);
        auto storeWhile = [&](auto belongs) {
            // NO_CHARACTER is tested first because set.holds() would use it as an index. It comes
            // up at the end of the input, so %5c with only 3 characters left stores 3 and still
            // counts.
            for (; field.character() != NO_CHARACTER && belongs(field.character()); field.pass())
                store(field.character());
        };
        CharacterSet set(conversion);
        if (conversion.type == 'c')
            storeWhile([](int) { return true; });
        else if (conversion.type == 's')
            storeWhile([](int character) { return !isSpace(static_cast<unsigned>(character)); });
        else if (set.holds(first))
            storeWhile([&](int character) { return set.holds(character); });
        else
            return Outcome::MISMATCH;
    }
    // %c stores no NUL. For %s and sets the place needs room for one more than the width, and with
    // width 0 they store just the NUL.
    if (conversion.type != 'c')
        store('\0');
    return Outcome::STORED;
}

// %C and %S. The width counts characters.
Outcome Scanner::readWideText(const ScanConversion& conversion, wchar_t* place)
{
    bool isText = conversion.type == 'S';
    int count = 0;
    while (count < conversion.width) {
        // Space is skipped only in front of the first character of %S; later it ends the text.
        int character = isText && count == 0 ? input.getBehindSpace() : input.get();
        if (character == NO_CHARACTER && count == 0)
            return Outcome::NO_INPUT;
        if (character == NO_CHARACTER)
            break;
        if (isText && isSpace(static_cast<unsigned>(character))) {
            input.giveBack(character);
            break;
        }

        char bytes[LONGEST_CHARACTER];
        wchar_t places[2];
        int length = 0, needed = -2;
        // Collects bytes until they make a character. An answer of -2 means that they are only the
        // beginning of one, so another byte is read; other negative answers end the attempt.
        while (needed == -2 && character != NO_CHARACTER && length < LONGEST_CHARACTER) {
            bytes[length++] = static_cast<char>(character);
            needed = bytesToPlaces(places, bytes, length);
            if (needed == -2)
                character = input.get();
        }
        // A character can take two places and is not split. With %C and its usual width of 1, such
        // a character is a mismatch; later in a longer text it ends the reading, and what was
        // stored counts.
        if (needed < 0 || needed > conversion.width - count) {
            if (count == 0)
                return Outcome::MISMATCH;
            break;
        }
        for (int i = 0; place && i < needed; ++i)
            *place++ = places[i];
        // Counts places even when nothing is stored, so a suppressed conversion stops at the same
        // width.
        count += needed;
    }
    if (place && isText)
        *place = 0;
    return Outcome::STORED;
}

}

static int scan(ScanInput&& input, const char* format, va_list arguments, FloatWords words)
{
    // The Scanner holds only a reference to `input`, which the caller's temporary keeps alive
    // until scan() is done. A null format answers 0, but a null text in scanText() answers -1.
    return format ? Scanner(input, arguments, words).scan(format) : 0;
}

int scanFrom(const CharacterSource& source, const char* format, va_list arguments, FloatWords words)
{
    return scan(ScanInput(source), format, arguments, words);
}

int scanText(const char* text, const char* format, va_list arguments, FloatWords words)
{
    return text ? scan(ScanInput(text), format, arguments, words) : -1;
}
