// Bytes and wide characters, in the code set of the current locale.
#include "runtime/core/localetext.hpp"
#include "runtime/locale/currentlocale.hpp"
#include "runtime/locale/utf8.hpp"
#include <errno.h>
#include <stdlib.h>

// Asked anew on each call, so that a change of locale holds at once for all functions here.
static const CharmapObject* charmap() { return currentLocale->charmap; }

int mblen(const char* text, size_t size) { return charmap()->mblen(charmap(), text, size); }

int mbtowc(wchar_t* character, const char* text, size_t size)
{
    return charmap()->mbtowc(charmap(), character, text, size);
}

int wctomb(char* text, wchar_t character) { return charmap()->wctomb(charmap(), text, character); }

size_t mbstowcs(wchar_t* to, const char* from, size_t size)
{
    return charmap()->mbstowcs(charmap(), to, from, size);
}

size_t wcstombs(char* to, const wchar_t* from, size_t size)
{
    return charmap()->wcstombs(charmap(), to, from, size);
}

int mbsinit(const mbstate_t* state) { return charmap()->mbsinit(charmap(), state); }

// Who gives no state uses the function's own.
size_t mbrlen(const char* text, size_t size, mbstate_t* state)
{
    // One state for all callers that give none, and apart from that of mbrtowc(), so that the two
    // don't disturb each other's unfinished characters.
    static constinit mbstate_t own = {};
    return charmap()->mbrlen(charmap(), &errno, text, size, state ? state : &own);
}

size_t mbrtowc(wchar_t* character, const char* text, size_t size, mbstate_t* state)
{
    static constinit mbstate_t own = {};
    return charmap()->mbrtowc(charmap(), &errno, character, text, size, state ? state : &own);
}

size_t wcrtomb(char* text, wchar_t character, mbstate_t* state)
{
    return charmap()->wcrtomb(charmap(), &errno, text, character, state);
}

size_t mbsrtowcs(wchar_t* to, const char** from, size_t size, mbstate_t* state)
{
    return charmap()->mbsrtowcs(charmap(), &errno, to, from, size, state);
}

size_t wcsrtombs(char* to, const wchar_t** from, size_t size, mbstate_t* state)
{
    return charmap()->wcsrtombs(charmap(), &errno, to, from, size, state);
}

int wcwidth(wchar_t character) { return charmap()->wcwidth(charmap(), character); }

int wcswidth(const wchar_t* text, size_t most)
{
    return charmap()->wcswidth(charmap(), text, most, &errno);
}

int _csid(const char* text) { return charmap()->_csid(charmap(), text); }
int _wcsid(wchar_t character) { return charmap()->_wcsid(charmap(), character); }

int wctob(wint_t character) { return character > 0xFF ? -1 : static_cast<int>(character); }

wint_t btowc(int byte)
{
    // As a char, -1 would become the byte 0xFF, so it is sorted out by the value of the int. A
    // byte that is no whole character gives WEOF too.
    char text = byte;
    wchar_t character = 0;
    return byte == -1 || mbtowc(&character, &text, 1) < 0 ? WEOF : character;
}

int characterToBytes(char* bytes, uint16_t character) { return wctomb(bytes, character); }

int takeBytes(char* bytes, const wchar_t*& text)
{
    // Takes one character, which may be a pair of wide ones. Half of a pair can't be converted
    // alone, so after a failure both halves are tried together: D83D DE00 is U+1F600 and takes
    // four bytes in UTF-8.
    int length = wctomb(bytes, *text);
    if (length >= 0) {
        ++text;
        return length;
    }
    const wchar_t* first = text;
    if (takeWide(text) <= WCHAR_MAX)
        return -1;
    // The zero ends the text for wcstombs(), which would otherwise read on behind the pair.
    const wchar_t pair[] = {first[0], first[1], 0};
    return static_cast<int>(wcstombs(bytes, pair, LONGEST_CHARACTER));
}

int bytesToCharacter(uint16_t* character, const char* bytes, int count)
{
    constexpr int INCOMPLETE = -2;
    if (count == 0)
        return INCOMPLETE;
    int ignored;
    wchar_t found = 0;
    // The error goes to a variable of its own, so that errno stays untouched by a mere attempt.
    int length = charmap()->mbrtowc(charmap(), &ignored, &found, bytes, count, nullptr);
    *character = found;
    // A length of 0 means that the zero character was found, which still takes one byte.
    return length == 0 ? 1 : length;
}

int bytesToPlaces(wchar_t (&places)[2], const char* bytes, int count)
{
    uint16_t character = 0;
    int length = bytesToCharacter(&character, bytes, count);
    places[0] = character;
    // A character beyond 16 bits fails as a single one. It is tried as a pair only when enough
    // bytes for the longest character are there; otherwise the first answer stands.
    if (length != -1 || count < LONGEST_CHARACTER)
        return length > 0 ? 1 : length;
    // One byte more than is copied, so that the text ends in a zero.
    char text[LONGEST_CHARACTER + 1] = {};
    __builtin_memcpy(text, bytes, LONGEST_CHARACTER);
    return mbstowcs(places, text, 2) == 2 ? 2 : -1;
}
