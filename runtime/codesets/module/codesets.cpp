// The module of converters between wide characters and the usual code sets. ASCII is a part of each
// of them.
#include "runtime/codesets/converter.hpp"
#include "runtime/locale/utf8.hpp"
#include <errno.h>
#include <stdlib.h>
#include <string.h>

// Values for all 16-bit numbers, in blocks of 256.
struct TwoStepTable
{
    const uint8_t* index;
    const uint16_t* blocks;

    uint16_t operator[](uint16_t number) const
    {
        return blocks[index[number >> 8] << 8 | (number & 0xFF)];
    }
};

// 0 stands for no character. Two bytes count as one number.
struct CodeSet
{
    enum : uint16_t { LEAD_BYTE = 0xFFFF };
    TwoStepTable characters, bytes;
};
struct NamedCodeSet
{
    const char* name;
    const CodeSet* codeSet; // null for UTF-8
};
// Made by makecodesets.cpp
#include "codesets.inc"

struct Utf8
{
    explicit Utf8(const CodeSet*) {}
    int decode(char32_t& character, const char* text, size_t size) const
    {
        return decodeUtf8(character, text, size);
    }
    int encode(char* bytes, char32_t character) const { return encodeUtf8(bytes, character); }
};

struct TableCode
{
    explicit TableCode(const CodeSet* codeSet) : codeSet(*codeSet) {}
    int decode(char32_t& character, const char* text, size_t size) const
    {
        const uint8_t first = text[0];
        character = codeSet.characters[first];
        if (character != CodeSet::LEAD_BYTE)
            return character ? 1 : int{NO_CHARACTER};
        if (size < 2)
            return INCOMPLETE_CHARACTER;
        character = codeSet.characters[first << 8 | uint8_t(text[1])];
        return character ? 2 : int{NO_CHARACTER};
    }
    int encode(char* bytes, char32_t character) const
    {
        const uint16_t found = character < 0x10000 ? codeSet.bytes[character] : 0;
        if (found < 0x100) {
            bytes[0] = found;
            return found ? 1 : int{NO_CHARACTER};
        }
        bytes[0] = found >> 8;
        bytes[1] = found;
        return 2;
    }
    const CodeSet& codeSet;
};

// A wide character anywhere in memory.
struct [[gnu::packed, gnu::may_alias]] WideUnit
{
    uint16_t value;
    WideUnit& operator=(unsigned character)
    {
        value = character;
        return *this;
    }
    operator unsigned() const { return value; }
};

template <class Unit>
struct Stretch
{
    Stretch(char* start, size_t size)
        : next(reinterpret_cast<Unit*>(start)), end(next + size / sizeof(Unit))
    {}
    size_t length() const { return end - next; }

    Unit* next;
    Unit* const end;
};

// Copies ASCII, in parts that the compiler can do at once.
template <class To, class From>
static void passPlain(Stretch<To>& out, Stretch<From>& in)
{
    enum : int { PART = 16 };
    while (in.length() >= PART && out.length() >= PART) {
        unsigned all = 0;
        for (int i = 0; i < PART; ++i)
            all |= in.next[i];
        if (all >= 0x80)
            break;
        for (int i = 0; i < PART; ++i)
            out.next[i] = in.next[i];
        in.next += PART;
        out.next += PART;
    }
    while (in.length() && out.length() && unsigned(*in.next) < 0x80)
        *out.next++ = *in.next++;
}

// These answer why they stopped early, or 0.
template <class Code>
static int widen(const Code& code, Stretch<char>& in, Stretch<WideUnit>& out)
{
    while (passPlain(out, in), in.length()) {
        char32_t character;
        const int length = code.decode(character, in.next, in.length());
        if (length < 0)
            return length == INCOMPLETE_CHARACTER ? EINVAL : EILSEQ;
        const bool isPair = character >= 0x10000;
        if (out.length() < 1u + isPair)
            return E2BIG;
        if (isPair)
            *out.next++ = 0xD800 + ((character - 0x10000) >> 10);
        *out.next++ = isPair ? 0xDC00 + (character & 0x3FF) : character;
        in.next += length;
    }
    return 0;
}

static int takeCharacter(char32_t& character, const Stretch<WideUnit>& in)
{
    character = in.next[0];
    if (!isSurrogate(character))
        return 1;
    if (character >= 0xDC00)
        return NO_CHARACTER;
    if (in.length() < 2)
        return INCOMPLETE_CHARACTER;
    const char32_t second = in.next[1];
    character = 0x10000 + ((character - 0xD800) << 10) + (second - 0xDC00);
    return second >= 0xDC00 && second < 0xE000 ? 2 : int{NO_CHARACTER};
}

template <class Code>
static int narrow(const Code& code, Stretch<WideUnit>& in, Stretch<char>& out, size_t& substitutes)
{
    while (passPlain(out, in), in.length()) {
        char32_t character;
        const int taken = takeCharacter(character, in);
        if (taken < 0)
            return taken == INCOMPLETE_CHARACTER ? EINVAL : EILSEQ;
        char bytes[4];
        const int found = code.encode(bytes, character);
        const size_t length = found < 0 ? 1 : found;
        if (found < 0)
            bytes[0] = '?';
        if (out.length() < length)
            return E2BIG;
        memcpy(out.next, bytes, length);
        out.next += length;
        in.next += taken;
        substitutes += found < 0;
    }
    return 0;
}

struct CodeSetConverter : Converter
{
    const CodeSet* codeSet;
};

template <class Unit>
static void moveTo(const Stretch<Unit>& stretch, char** place, size_t* left)
{
    char* const next = reinterpret_cast<char*>(stretch.next);
    *left -= next - *place;
    *place = next;
}

template <class Code>
static size_t convertToWide(Converter* self, char** in, size_t* inLeft, char** out, size_t* outLeft)
{
    if (!in || !*in)
        return 0;
    Stretch<char> from(*in, *inLeft);
    Stretch<WideUnit> to(*out, *outLeft);
    const int error = widen(Code(static_cast<CodeSetConverter*>(self)->codeSet), from, to);
    moveTo(from, in, inLeft);
    moveTo(to, out, outLeft);
    return error ? failConversion(self, error) : 0;
}

template <class Code>
static size_t convertFromWide(Converter* self, char** in, size_t* inLeft, char** out,
                              size_t* outLeft)
{
    if (!in || !*in)
        return 0;
    Stretch<WideUnit> from(*in, *inLeft);
    Stretch<char> to(*out, *outLeft);
    size_t substitutes = 0;
    int error = narrow(Code(static_cast<CodeSetConverter*>(self)->codeSet), from, to, substitutes);
    moveTo(from, in, inLeft);
    moveTo(to, out, outLeft);
    const bool isHalfLeft = !error && *inLeft;
    if (isHalfLeft)
        error = EINVAL;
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

static Converter* open(Converter* object, const char* to, const char* from)
{
    const bool isToWide = !*to;
    const NamedCodeSet* const found = isToWide || !*from ? find(isToWide ? from : to) : nullptr;
    auto* const converter =
        found ? static_cast<CodeSetConverter*>(malloc(sizeof(CodeSetConverter))) : nullptr;
    if (!converter) {
        object->error = found ? ENOMEM : EINVAL;
        return NO_CONVERTER;
    }
    const CodeSet* const codeSet = found->codeSet;
    const auto convert = isToWide ? (codeSet ? convertToWide<TableCode> : convertToWide<Utf8>)
                                  : (codeSet ? convertFromWide<TableCode> : convertFromWide<Utf8>);
    static_cast<Converter&>(*converter) = {.convert = convert, .close = close};
    converter->codeSet = codeSet;
    return converter;
}

extern "C" [[gnu::visibility("default")]] Converter* instantiate()
{
    static constinit Converter object = {.open = open, .convert = nullptr, .close = nullptr};
    return &object;
}
