// Locales in UTF-8 for processes with a classic code page. Wide characters stay as they are, so
// that the tables serve on.
#include "runtime/locale/ownlocale.hpp"
#include "platform/kernel/system.h"
#include "platform/kernel/utf8.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/locale/bytetable.hpp"
#include "runtime/locale/ctypeoperations.hpp"
#include "runtime/locale/tablecollate.hpp"
#include <malloc.h>
#include <stdio.h>
#include <string.h>

namespace {

// Answers the length; null only counts.
size_t convert(const char* utf8, char* to)
{
    // own() calls this twice, first to count and then to write. Both passes must take the same
    // way, or the buffer wouldn't fit.
    size_t length = 0;
    while (*utf8) {
        char32_t character;
        char bytes[LONGEST_CHARACTERS];
        const int taken = decodeUtf8(character, utf8, SIZE_MAX);
        // At least one byte is passed even where decoding fails, so the loop always ends.
        utf8 += taken > 0 ? taken : 1;
        // A character that the code page lacks is replaced by similar ones, so the length may
        // change in either direction.
        size_t count = writeProcessCharacter(character, bytes);
        if (!count)
            count = writeSimilarCharacters(character, bytes);
        if (to)
            memcpy(to + length, bytes, count);
        length += count;
    }
    return length;
}

// Texts that can't be kept stay as they are.
void own(const char*& text)
{
    if (!text)
        return;
    const size_t length = convert(text, nullptr);
    // The old text belongs to the module and is not freed; only the pointer in the copied object
    // changes.
    char* converted = static_cast<char*>(_umalloc(_reg_heap, length + 1));
    if (!converted)
        return;
    convert(text, converted);
    converted[length] = '\0';
    text = converted;
}

template <size_t COUNT>
void own(const char* (&texts)[COUNT])
{
    for (const char*& text : texts)
        own(text);
}

template <class... Texts>
void ownAll(Texts&... texts)
{
    (own(texts), ...);
}

void ownDigits(TimeObject& time)
{
    const size_t size = time.digitCount * sizeof *time.digits;
    auto** digits = static_cast<const char**>(size ? _umalloc(_reg_heap, size) : nullptr);
    if (!digits)
        return;
    // The copied TimeObject still points to the module's own array of digits. That one is
    // constant, so own() gets a copy of the array to change.
    memcpy(digits, time.digits, size);
    for (int i = 0; i < time.digitCount; ++i)
        own(digits[i]);
    time.digits = digits;
}

// The byte of a character that has one, else the given one.
uint8_t byteOf(wint_t character, uint8_t otherwise)
{
    char bytes[LONGEST_CHARACTERS];
    // Without a single byte for the other case, a letter stays as it is in the tables of
    // ownBytes().
    return writeProcessCharacter(character, bytes) == 1 ? bytes[0] : otherwise;
}

void ownBytes(const CtypeObject& ctype, ByteTable& bytes)
{
    // The lower half keeps the values of plainBytes, and so do the upper bytes that are no
    // character by themselves.
    for (int byte = 0x80; byte < 0x100; ++byte) {
        const char text = byte;
        size_t length;
        const char32_t character = readProcessCharacter(&text, 1, &length);
        if (character == UNKNOWN_CHARACTER)
            continue;
        bytes.classes.of[byte] = classesOf(&ctype, character);
        bytes.upper.of[byte] = byteOf(upperOf(&ctype, character), byte);
        bytes.lower.of[byte] = byteOf(lowerOf(&ctype, character), byte);
    }
}

// The inner locale points to the members beside it, so an OwnLocale must not be moved or copied
// once it is filled.
struct OwnLocale
{
    void copy(const LocaleObject* locale);

    const LocaleObject* original;
    const OwnLocale* next;
    LocaleObject locale;
    char codeSet[20];
    CharmapObject charmap;
    CollateObject collate;
    CtypeObject ctype;
    ByteTable bytes;
    MonetaryObject monetary;
    NumericObject numeric;
    ResponseObject response;
    TimeObject time;
    SyntaxObject syntax;
};

void OwnLocale::copy(const LocaleObject* utf8)
{
    uint32_t codePage;
    DosQueryCp(&codePage);
    // Code page 437 gives "Mirex-437". setlocale.cpp reads the number back from such a name, so
    // the two must agree.
    sprintf(codeSet, "Mirex-%03i", codePage);
    charmap = ownCharmap;
    charmap.codeSet = codeSet;

    collate = *utf8->collate;
    // Only a collation by table has counterparts for the code page; any other keeps its functions.
    if (collate.strcoll == compareByTable) {
        collate.strcoll = compareOwnByTable;
        collate.strxfrm = ownKeyByTable;
    }
    ctype = *utf8->ctype;
    bytes = plainBytes;
    ownBytes(ctype, bytes);
    ctype.byteClasses = bytes.classes.of;

    // Here and below, an object is first copied with its pointers into the module, then each text
    // is replaced by a converted one.
    monetary = *utf8->monetary;
    ownAll(monetary.internationalSymbol, monetary.symbol, monetary.decimalPoint, monetary.separator,
           monetary.positiveSign, monetary.negativeSign, monetary.otherNegativeSign,
           monetary.otherPositiveSign, monetary.leftParenthesis, monetary.rightParenthesis);
    numeric = *utf8->numeric;
    ownAll(numeric.decimalPoint, numeric.separator);
    response = *utf8->response;
    ownAll(response.yes, response.no);
    time = *utf8->time;
    ownAll(time.dateFormat, time.timeFormat, time.dateTimeFormat, time.halfDayFormat,
           time.shortDays, time.days, time.shortMonths, time.months, time.halves, time.eras,
           time.eraYearFormat, time.eraDateFormat);
    ownDigits(time);
    syntax = *utf8->syntax;
    syntax.codeSet = codeSet;

    original = utf8;
    locale = *utf8;
    // The plain copy would still point to the conventions of the original.
    locale.conventions = &locale.ownConventions;
    locale.charmap = &charmap;
    locale.collate = &collate;
    locale.ctype = &ctype;
    locale.monetary = &monetary;
    locale.numeric = &numeric;
    locale.response = &response;
    locale.time = &time;
    locale.syntax = &syntax;
    // Comes last, when all the pointers above are set.
    locale.init(&locale);
}

}

const LocaleObject* inOwnCodePage(const LocaleObject* locale)
{
    // Nothing needs converting in a UTF-8 process or for a locale with another charmap. Null
    // passes through, so a failed load can be handed in directly.
    if (isUtf8() || !locale || locale->charmap != &unicodeCharmap)
        return locale;
    static constinit const OwnLocale* known = nullptr;
    // The guard covers search and insertion together, so two threads can't convert the same locale
    // twice.
    CrtSemGuard guard(crtGlobal.locks.ownLocales);
    for (const OwnLocale* one = known; one; one = one->next)
        if (one->original == locale)
            return &one->locale;
    // The memory is raw and no constructor runs: copy() must set each member except next. Nothing
    // here frees it, so pointers handed out earlier stay good.
    auto* one = static_cast<OwnLocale*>(_umalloc(_reg_heap, sizeof(OwnLocale)));
    if (!one)
        return nullptr;
    one->copy(locale);
    one->next = known;
    known = one;
    return &one->locale;
}
