// The module of converters between wide characters and the usual code sets. ASCII is a part of each
// of them.
#include "runtime/locale/utf8.hpp"
#include <converter.h>
#include <errno.h>
#include <stdlib.h>
#include <string.h>

// Values for all 16-bit numbers, in blocks of 256.
struct TwoStepTable
{
    // Gives the block for the upper byte, so upper bytes with the same 256 values can share one
    // block.
    const uint8_t* index;
    const uint16_t* blocks;

    uint16_t operator[](uint16_t number) const
    {
        // For 0x1234 with index[0x12] = 3 the entry is 3 << 8 | 0x34, that is blocks[0x334].
        return blocks[index[number >> 8] << 8 | (number & 0xFF)];
    }
};

// 0 stands for no character. Two bytes count as one number.
struct CodeSet
{
    // Stands in characters for a byte that needs a second one behind it.
    static constexpr uint16_t LEAD_BYTE = 0xFFFF;
    // characters goes from the bytes to the character, bytes the other way.
    TwoStepTable characters, bytes;
};
struct NamedCodeSet
{
    const char* name;
    const CodeSet* codeSet; // null for UTF-8, and for wide characters, whose name is empty
};
// Made by makecodesets.cpp
#include "codesets.inc"

// Each of these reads the character that a text begins with, and writes one; both answer its length
// or a Utf8Result. Characters below 128 are units of the same value.
struct Utf8
{
    using Unit = uint8_t;

    explicit Utf8(const CodeSet*) {}
    int decode(char32_t& character, const char* text, size_t size) const
    {
        return decodeUtf8(character, text, size);
    }
    int encode(char* bytes, char32_t character) const { return encodeUtf8(bytes, character); }
};

struct TableCode
{
    using Unit = uint8_t;

    explicit TableCode(const CodeSet* codeSet) : codeSet(*codeSet) {}
    int decode(char32_t& character, const char* text, size_t size) const
    {
        const uint8_t first = text[0];
        character = codeSet.characters[first];
        // A 0 from the table is an error unless the byte itself is 0, which is the character NUL.
        if (character != CodeSet::LEAD_BYTE)
            return character || !first ? 1 : int{NO_CHARACTER};
        if (size < 2)
            return INCOMPLETE_CHARACTER;
        character = codeSet.characters[first << 8 | uint8_t(text[1])];
        return character ? 2 : int{NO_CHARACTER};
    }
    int encode(char* bytes, char32_t character) const
    {
        // The index has 16 bits, so a character beyond 0xFFFF counts as missing instead of being
        // cut down to another one.
        const uint16_t found = character < 0x10000 ? codeSet.bytes[character] : 0;
        if (found < 0x100) {
            bytes[0] = found;
            return found || !character ? 1 : int{NO_CHARACTER};
        }
        // The lead byte goes first, as decode() expects it: 0x8140 becomes 0x81, 0x40.
        bytes[0] = found >> 8;
        bytes[1] = found;
        return 2;
    }
    const CodeSet codeSet;
};

struct WideCharacters
{
    using Unit = uint16_t;

    explicit WideCharacters(const CodeSet*) {}
    int decode(char32_t& character, const char* text, size_t size) const
    {
        Unit first, second;
        if (size < sizeof first)
            return INCOMPLETE_CHARACTER;
        memcpy(&first, text, sizeof first);
        character = first;
        if (!isSurrogate(first))
            return sizeof first;
        if (first >= 0xDC00)
            return NO_CHARACTER;
        if (size < sizeof first + sizeof second)
            return INCOMPLETE_CHARACTER;
        memcpy(&second, text + sizeof first, sizeof second);
        // 0xD83D and 0xDE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600. Whether the second unit is
        // the second half of a pair is tested only below.
        character = 0x10000 + ((first - 0xD800) << 10) + (second - 0xDC00);
        return second >= 0xDC00 && second < 0xE000 ? 4 : int{NO_CHARACTER};
    }
    int encode(char* bytes, char32_t character) const
    {
        // 0x1F600 becomes 0xD83D and 0xDE00. The lower ten bits need no subtraction, as those of
        // 0x10000 are 0. Unlike that of TableCode, this encode() has no failure to report.
        const bool isPair = character >= 0x10000;
        const Unit units[2] = {
            Unit(isPair ? 0xD800 + ((character - 0x10000) >> 10) : character),
            Unit(0xDC00 + (character & 0x3FF)),
        };
        memcpy(bytes, units, isPair ? sizeof units : sizeof *units);
        return isPair ? sizeof units : sizeof *units;
    }
};

struct Stretch
{
    size_t length() const { return end - next; }

    char* next;
    char* const end;
};

// How many of the next eight units are ASCII.
template <class Unit>
static int countPlain(const char* text)
{
    // A unit with one of these bits set is 128 or more: the top bit of a byte, or the upper nine
    // bits of a 16-bit unit.
    constexpr uint64_t OTHER_BITS = sizeof(Unit) == 1 ? 0x8080808080808080 : 0xFF80FF80FF80FF80;
    for (unsigned done = 0; done < 8; done += 8 / sizeof(Unit)) {
        uint64_t units;
        memcpy(&units, text + done * sizeof(Unit), sizeof units);
        // In little-endian order the lowest bit belongs to the first such unit. If 0xE9 is the
        // third 16-bit unit of the second word, the lowest bit is 39: 39 / 16 is 2, and 4 + 2 = 6
        // units are plain.
        if (uint64_t others = units & OTHER_BITS)
            return done + __builtin_ctzll(others) / (8 * sizeof(Unit));
    }
    return 8;
}

template <class To, class From>
static void copyEight(char* to, const char* from)
{
    // Needs eight readable units and room for eight. Narrowing loses nothing, because countPlain()
    // found them all below 128.
    typedef From FromUnits [[gnu::vector_size(8 * sizeof(From))]];
    typedef To ToUnits [[gnu::vector_size(8 * sizeof(To))]];
    FromUnits units;
    memcpy(&units, from, sizeof units);
    const ToUnits copy = __builtin_convertvector(units, ToUnits);
    memcpy(to, &copy, sizeof copy);
}

template <class To, class From>
static void copyUnit(char* to, const char* from)
{
    From unit;
    memcpy(&unit, from, sizeof unit);
    const To copy = unit;
    memcpy(to, &copy, sizeof copy);
}

// Copies ASCII as far as it goes.
template <class To, class From>
[[gnu::always_inline]] static inline void passPlain(Stretch& out, Stretch& in)
{
    // Stops at the first unit that is not ASCII, or when fewer than eight fit on either side;
    // convertText() goes on from there one by one.
    for (int count = 8;
         count == 8 && in.length() >= 8 * sizeof(From) && out.length() >= 8 * sizeof(To);) {
        count = countPlain<From>(in.next);
        if (count == 8)
            copyEight<To, From>(out.next, in.next);
        else
            for (int i = 0; i < count; ++i)
                copyUnit<To, From>(out.next + i * sizeof(To), in.next + i * sizeof(From));
        in.next += count * sizeof(From);
        out.next += count * sizeof(To);
    }
}

// Answers why it stopped early, or 0.
template <class To, class From>
static int convertText(const To& to, const From& from, Stretch& out, Stretch& in,
                       size_t& substitutes)
{
    while (in.length()) {
        char32_t character;
        // On failure the input is not moved, so it still points to the character that could not be
        // read.
        const int taken = from.decode(character, in.next, in.length());
        if (taken < 0)
            return taken == INCOMPLETE_CHARACTER ? EINVAL : EILSEQ;

        // encode() may write four bytes before its length is known, so near the end of the output
        // it writes here first. With 2 bytes left, a character of 3 gives E2BIG and the output
        // stays as it is.
        char bytes[4];
        const bool hasRoom = out.length() >= sizeof bytes;
        char* const place = hasRoom ? out.next : bytes;
        int length = to.encode(place, character);
        const bool isMissing = length < 0;
        if (isMissing)
            length = to.encode(place, '?');
        if (!hasRoom) {
            if (out.length() < size_t(length))
                return E2BIG;
            memcpy(out.next, bytes, length);
        }
        // Counted only once the character is out, so one that is tried again after E2BIG is not
        // counted twice.
        substitutes += isMissing;
        out.next += length;
        in.next += taken;
        if (character < 0x80)
            passPlain<typename To::Unit, typename From::Unit>(out, in);
    }
    return 0;
}

struct CodeSetConverter : Converter
{
    const CodeSet *to, *from;
};

// The number left has to change first, as it is reckoned from the old place.
static void moveTo(const char* next, char** place, size_t* left)
{
    *left -= next - *place;
    *place = const_cast<char*>(next);
}

template <class To, class From>
static size_t convert(Converter* self, char** in, size_t* inLeft, char** out, size_t* outLeft)
{
    // No state is kept between calls, so one without input has nothing to reset.
    if (!in || !*in)
        return 0;
    auto* const converter = static_cast<CodeSetConverter*>(self);
    Stretch source = {*in, *in + *inLeft}, result = {*out, *out + *outLeft};
    size_t substitutes = 0;
    const int error =
        convertText(To(converter->to), From(converter->from), result, source, substitutes);
    // Done on failure as well, so that the caller can go on where the conversion stopped.
    moveTo(source.next, in, inLeft);
    moveTo(result.next, out, outLeft);
    return error ? failConversion(self, error) : substitutes;
}

static int close(Converter* converter)
{
    free(converter);
    return 0;
}

static const NamedCodeSet* find(const char* name)
{
    for (const NamedCodeSet& known : codeSets)
        if (strcmp(known.name, name) == 0)
            return &known;
    return nullptr;
}

using Conversion = size_t (*)(Converter*, char**, size_t*, char**, size_t*);

template <class To>
static Conversion conversionFrom(const NamedCodeSet& from)
{
    // The name has to be tested first: wide characters have no codeSet either and would pass for
    // UTF-8.
    return !*from.name     ? convert<To, WideCharacters>
           : !from.codeSet ? convert<To, Utf8>
                           : convert<To, TableCode>;
}

static Conversion conversionBetween(const NamedCodeSet& to, const NamedCodeSet& from)
{
    // Picks one of nine instances of convert(), so the choice is made once for a converter and not
    // for each character.
    return !*to.name     ? conversionFrom<WideCharacters>(from)
           : !to.codeSet ? conversionFrom<Utf8>(from)
                         : conversionFrom<TableCode>(from);
}

static Converter* open(Converter* object, const char* toName, const char* fromName)
{
    const NamedCodeSet *const to = find(toName), *const from = find(fromName);
    auto* const converter =
        to && from ? static_cast<CodeSetConverter*>(malloc(sizeof(CodeSetConverter))) : nullptr;
    if (!converter) {
        object->error = to && from ? ENOMEM : EINVAL;
        return NO_CONVERTER;
    }
    // malloc runs no constructor; this assignment fills in the header and the other defaults as
    // well.
    static_cast<Converter&>(*converter) = {.convert = conversionBetween(*to, *from),
                                           .close = close};
    converter->to = to->codeSet;
    converter->from = from->codeSet;
    return converter;
}

extern "C" [[gnu::visibility("default")]] Converter* instantiate()
{
    static constinit Converter object = {.open = open, .convert = nullptr, .close = nullptr};
    return &object;
}
