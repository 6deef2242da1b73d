// The operations of a code set, made from three functions of a class:
//
//   decode(character, text, size)  the bytes of the text's first character, or one of Utf8Result
//   encode(bytes, character)       the same for a character's bytes
//   next(text)                     takes the character that a wide text begins with, joined if it
//                                  has two places there
#pragma once
#include "runtime/locale/currentlocale.hpp"
#include "runtime/locale/utf8.hpp"
#include <errno.h>

constexpr char32_t PAST_WIDE = 0x10000; // what takes two wide characters

// Besides those three, Code needs the width of a wide character and KEEPS_STATE, which tells
// whether the bytes of an unfinished character may wait in an mbstate_t. Code's failures must be
// negative, as only their sign tells them from lengths.
template <class Code>
struct CharmapOperations
{
    static int mbtowc(const CharmapObject*, wchar_t* character, const char* text, size_t size)
    {
        char32_t found;
        if (!text)
            return 0;
        // With a size of 0 the text is not read at all.
        int length = size ? Code::decode(found, text, size) : NO_CHARACTER;
        // A character past 0xFFFF does not fit one place, so it fails only if it is to be stored.
        // mblen passes null and still learns its length.
        if (length < 0 || (character && found >= PAST_WIDE))
            return -1;
        if (character)
            *character = found;
        return found ? length : 0;
    }

    static int mblen(const CharmapObject* charmap, const char* text, size_t size)
    {
        return mbtowc(charmap, nullptr, text, size);
    }

    static size_t mbrtowc(const CharmapObject*, int* error, wchar_t* character, const char* text,
                          size_t size, mbstate_t* state)
    {
        // A null text asks for a fresh start: bytes held from an unfinished character are dropped.
        if (!text) {
            if (state)
                *state = {};
            return 0;
        }
        char32_t found;
        int length = NO_CHARACTER;
        // Held bytes count only if the code set keeps state and the caller brought one. Otherwise
        // a character must arrive whole in one call.
        if (size)
            length = Code::KEEPS_STATE && state ? goOn(found, text, size, *state)
                                                : Code::decode(found, text, size);
        if (length >= 0 && character && found >= PAST_WIDE)
            length = NO_CHARACTER;
        // The negative result goes out as size_t, so an unfinished character stays distinct from a
        // wrong one.
        if (length < 0) {
            *error = EILSEQ;
            return length;
        }
        if (character)
            *character = found;
        return found ? length : 0;
    }

    static size_t mbrlen(const CharmapObject* charmap, int* error, const char* text, size_t size,
                         mbstate_t* state)
    {
        return mbrtowc(charmap, error, nullptr, text, size, state);
    }

    static int mbsinit(const CharmapObject*, const mbstate_t* state)
    {
        return !state || state->count == 0;
    }

    static size_t wcrtomb(const CharmapObject* charmap, int* error, char* text, wchar_t character,
                          mbstate_t*)
    {
        int length = wctomb(charmap, text, character);
        if (length < 0)
            *error = EILSEQ;
        return length;
    }

    static int wctomb(const CharmapObject*, char* text, wchar_t character)
    {
        return text ? Code::encode(text, character) : 0;
    }

    // Without a place to store them, characters are only counted.
    static size_t mbsrtowcs(const CharmapObject*, int* error, wchar_t* to, const char** from,
                            size_t size, mbstate_t*)
    {
        size_t count = 0;
        const char* text = *from;
        while (!to || count < size) {
            char32_t character;
            // The text's size is not known here, so decode itself must stop at the closing zero.
            // DoubleByteCode does so by refusing a lead byte in front of a zero.
            int length = Code::decode(character, text, SIZE_MAX);
            if (length < 0) {
                *error = EILSEQ;
                count = -1;
                break;
            }
            bool isPair = character >= PAST_WIDE;
            // A pair is stored whole or not at all, so count can end one below size.
            if (to && isPair && count + 2 > size)
                break;
            if (to && isPair) {
                // Each half takes ten bits. 0x1F600 less 0x10000 is 0xF600, whose upper bits 0x3D
                // give 0xD83D; the lower bits 0x200 give 0xDE00.
                to[count] = 0xD800 + ((character - PAST_WIDE) >> 10);
                to[count + 1] = 0xDC00 + (character & 0x3FF);
            } else if (to) {
                to[count] = character;
            }
            // The closing zero is stored but not counted, and a null text tells the caller that
            // everything was converted. When size runs out first, no zero is written.
            if (!character) {
                text = nullptr;
                break;
            }
            text += length;
            count += 1 + isPair;
        }
        // Mere counting leaves the caller's pointer alone. After a failure it points at the
        // character that could not be converted.
        if (to)
            *from = text;
        return count;
    }

    static size_t mbstowcs(const CharmapObject* charmap, wchar_t* to, const char* from, size_t size)
    {
        // The address passed on is that of this function's own parameter, so the caller's pointer
        // stays as it was. A failure shows only in the result.
        int ignored;
        return mbsrtowcs(charmap, &ignored, to, &from, size, nullptr);
    }

    static size_t wcsrtombs(const CharmapObject*, int* error, char* to, const wchar_t** from,
                            size_t size, mbstate_t*)
    {
        size_t count = 0;
        const wchar_t* text = *from;
        while (!to || count < size) {
            // The bytes are made aside, since their number is known only afterwards and may exceed
            // the room left.
            char bytes[MB_LEN_MAX];
            // text itself moves only after the bytes are stored, so that a stop leaves it at the
            // first character not written.
            const wchar_t* next = text;
            char32_t character = Code::next(next);
            int length = Code::encode(bytes, character);
            if (length < 0) {
                *error = EILSEQ;
                count = -1;
                break;
            }
            // A character is never cut: with three bytes to store and room for two, the loop ends.
            if (to && count + length > size)
                break;
            if (to)
                __builtin_memcpy(to + count, bytes, length);
            if (!character) {
                text = nullptr;
                break;
            }
            text = next;
            count += length;
        }
        if (to)
            *from = text;
        return count;
    }

    static size_t wcstombs(const CharmapObject* charmap, char* to, const wchar_t* from, size_t size)
    {
        int ignored;
        return wcsrtombs(charmap, &ignored, to, &from, size, nullptr);
    }

    static int wcwidth(const CharmapObject*, wchar_t character) { return Code::width(character); }

    static int wcswidth(const CharmapObject*, const wchar_t* text, size_t most, int*)
    {
        int sum = 0;
        // A null text has width 0, and a single character without a width makes the whole answer
        // -1.
        for (size_t i = 0; text && i < most && text[i]; ++i) {
            int width = Code::width(text[i]);
            if (width < 0)
                return -1;
            sum += width;
        }
        return sum;
    }

    static int _csid(const CharmapObject* charmap, const char* text)
    {
        wchar_t character = 0;
        if (mbtowc(charmap, &character, text, charmap->longest) < 0)
            return -1;
        // The ids are indexed by character and reach as far as the current locale's largest one.
        // Beyond it, or without a table, the id is 0.
        bool isListed = charmap->codeSetIds && character <= currentLocale->ctype->largest;
        return isListed ? charmap->codeSetIds[character] : 0;
    }

    static int _wcsid(const CharmapObject* charmap, wchar_t character)
    {
        // The zeros behind the character's bytes keep _csid within the array when it reads up to
        // the longest length.
        char text[MB_LEN_MAX + 1] = {};
        return wctomb(charmap, text, character) < 0 ? -1 : _csid(charmap, text);
    }

    static void init(const CharmapObject* charmap, LocaleObject* locale)
    {
        locale->items[CODESET] = charmap->codeSet;
    }

private:
    // Joins the bytes to those that earlier calls have left in the state.
    static int goOn(char32_t& found, const char* text, size_t size, mbstate_t& state)
    {
        char bytes[MB_LEN_MAX];
        // With 0xE2 0x82 held and 0xAC new, count grows to 3 and decode answers 3. Less the 2 held
        // bytes the result is 1, which is how far the caller has to step in its own text.
        size_t before = state.count, count = before;
        __builtin_memcpy(bytes, state.bytes, before);
        while (count < MB_LEN_MAX && count < before + size) {
            bytes[count] = text[count - before];
            ++count;
        }
        int length = Code::decode(found, bytes, count);
        // Only an unfinished character stays in the state, with all its bytes so far. Success and
        // failure both empty it, so the next call begins afresh.
        state.count = length == INCOMPLETE_CHARACTER ? count : 0;
        __builtin_memcpy(state.bytes, bytes, state.count);
        return length < 0 ? length : length - static_cast<int>(before);
    }
};

template <class Code>
constexpr CharmapObject charmapOf(const char* codeSet, int longest)
{
    using Operations = CharmapOperations<Code>;
    return {
        .mbtowc = Operations::mbtowc,
        .mbstowcs = Operations::mbstowcs,
        .wctomb = Operations::wctomb,
        .wcstombs = Operations::wcstombs,
        .mblen = Operations::mblen,
        .wcswidth = Operations::wcswidth,
        .wcwidth = Operations::wcwidth,
        ._csid = Operations::_csid,
        ._wcsid = Operations::_wcsid,
        .mbsinit = Operations::mbsinit,
        .mbrlen = Operations::mbrlen,
        .mbrtowc = Operations::mbrtowc,
        .wcrtomb = Operations::wcrtomb,
        .mbsrtowcs = Operations::mbsrtowcs,
        .wcsrtombs = Operations::wcsrtombs,
        .init = Operations::init,
        .codeSet = codeSet,
        .longest = longest,
    };
}
