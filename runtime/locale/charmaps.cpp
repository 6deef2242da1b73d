// The code sets that the run time knows.
#include "platform/kernel/system.h"
#include "runtime/locale/charmap.hpp"
#include "runtime/locale/leadbytes.hpp"
#include "runtime/locale/ownlocale.hpp"
#include "runtime/locale/unicodeclasses.hpp"
#include "runtime/locale/utf8.hpp"

namespace {

// The process's code page: a byte, or a lead byte and another.
struct DoubleByteCode
{
    static constexpr bool KEEPS_STATE = false;

    static int decode(char32_t& character, const char* text, size_t size)
    {
        uint8_t first = text[0];
        character = first;
        if (!isLeadByte(first))
            return 1;
        // Must come before the second byte is read, which may lie outside the text.
        if (size < 2)
            return INCOMPLETE_CHARACTER;
        uint8_t second = text[1];
        // If 0x81 is a lead byte, 0x81 and 0x40 make 0x8140. A zero cannot be a second byte, so a
        // text that ends behind a lead byte is refused and not read past its end.
        character = first << 8 | second;
        return second ? 2 : int{NO_CHARACTER};
    }

    static int encode(char* bytes, char32_t character)
    {
        uint8_t first = character >> 8, second = character;
        // The reverse of decode: 0x8140 gives 0x81 and 0x40. The bytes are written even when the
        // answer is a failure.
        if (first) {
            bytes[0] = first;
            bytes[1] = second;
            return isLeadByte(first) && second ? 2 : int{NO_CHARACTER};
        }
        bytes[0] = second;
        // A lead byte by itself would swallow the byte that follows it.
        return isLeadByte(second) ? int{NO_CHARACTER} : 1;
    }

    static char32_t next(const wchar_t*& text) { return *text++; }

    static int width(wchar_t character)
    {
        char bytes[2];
        // Columns equal bytes here: one for a single byte, two for a pair, and negative for a pair
        // that encode refuses.
        return character < 0x100 ? character != 0 : encode(bytes, character);
    }
};

struct Utf8
{
    static constexpr bool KEEPS_STATE = true;

    static int decode(char32_t& character, const char* text, size_t size)
    {
        return decodeUtf8(character, text, size);
    }

    static int encode(char* bytes, char32_t character) { return encodeUtf8(bytes, character); }

    static char32_t next(const wchar_t*& text) { return takeWide(text); }

    static int width(wchar_t character)
    {
        if (!character)
            return 0;
        unsigned classes = unicodeClassesOf(character);
        if (!(classes & _CTYPE_PRINT))
            return -1;
        // NO_COLUMNS wins when a character has both marks.
        return classes & NO_COLUMNS ? 0 : classes & TWO_COLUMNS ? 2 : 1;
    }
};

// The process's classic code page, with the wide characters of UTF-8.
struct OwnCode : Utf8
{
    // This constant, decode and encode hide those of Utf8, while next and width are inherited.
    // That works because CharmapOperations names the class itself and needs no virtual functions.
    static constexpr bool KEEPS_STATE = false;

    static int decode(char32_t& character, const char* text, size_t size)
    {
        // The first byte may be read without a test for size 0, as CharmapOperations does not call
        // decode with that.
        if (size < 2 && isLeadByte(*text))
            return INCOMPLETE_CHARACTER;
        size_t length;
        character = readProcessCharacter(text, size, &length);
        return character == UNKNOWN_CHARACTER ? int{NO_CHARACTER} : static_cast<int>(length);
    }

    static int encode(char* bytes, char32_t character)
    {
        const size_t length = writeProcessCharacter(character, bytes);
        return length ? static_cast<int>(length) : int{NO_CHARACTER};
    }
};

}

// The number is the most bytes that a character takes; installLocale copies it to _mb_cur_max.
constinit const CharmapObject doubleByteCharmap = charmapOf<DoubleByteCode>("Mirex-850", 2);
constinit const CharmapObject unicodeCharmap = charmapOf<Utf8>("UTF-8", 4);
constinit const CharmapObject ownCharmap = charmapOf<OwnCode>("", 2);
