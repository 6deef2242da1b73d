// The order of texts, and of characters and the elements that several of them make.
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/locale/currentlocale.hpp"
#include <collate.h>
#include <stdlib.h>
#include <string.h>

// The answer when a text does not yield an element of the current locale.
constexpr collel_t NO_ELEMENT = 0xFFFF;

// Read anew at each use, so the functions below follow a change of locale at once. Pointers into
// its tables belong to the locale and are not to be freed.
static const CollateObject* collate() { return currentLocale->collate; }

int strcoll(const char* one, const char* other)
{
    return collate()->strcoll(collate(), one, other, &crtLocal.error);
}

size_t strxfrm(char* to, const char* from, size_t size)
{
    return collate()->strxfrm(collate(), to, from, size, &crtLocal.error);
}

int wcscoll(const wchar_t* one, const wchar_t* other)
{
    return collate()->wcscoll(collate(), one, other, &crtLocal.error);
}

size_t wcsxfrm(wchar_t* to, const wchar_t* from, size_t size)
{
    return collate()->wcsxfrm(collate(), to, from, size, &crtLocal.error);
}

// Elements of several characters are numbered right behind the largest character. With largest 255
// and two elements, 65 gives 0, 256 and 257 give 1, and 258 gives -1.
int ismccollel(collel_t value)
{
    int behind = value - collate()->largest;
    return behind <= 0 ? 0 : behind <= collate()->elementCount ? 1 : -1;
}

collel_t maxcoll() { return collate()->order ? collate()->elementCount + collate()->largest : 255; }

static const uint16_t* listFor(const uint16_t* order) { return order ? order : orderOfValues; }

// A locale without an order answers with the 256 byte values as they stand.
int collorder(const collel_t** list)
{
    *list = listFor(collate()->order);
    return collate()->order ? collate()->orderLength : 256;
}

// Where a value and its equals lie in the order; none when it does not collate.
struct OrderPlace
{
    int start, count;
};

// A count of 0 marks a value that does not collate. Elements are stored from 0, so with largest
// 255 the value 256 is element 0. Without a table of characters each one is its own place and has
// no equals.
static OrderPlace placeOf(collel_t value)
{
    int kind = ismccollel(value);
    if (kind < 0)
        return {};
    if (kind == 1) {
        const CollatingElement& element = collate()->elements[value - collate()->largest - 1];
        return {element.start, element.equals};
    }
    if (!collate()->characters)
        return {value, 1};
    const CollatingCharacter& character = collate()->characters[value];
    return {character.start, character.equals};
}

// Must choose by the table of characters, as placeOf does: without one, start is the value itself
// and fits only the list of values.
static const uint16_t* placesFrom(int start)
{
    return listFor(collate()->characters ? collate()->order : nullptr) + start;
}

int collequiv(collel_t value, const collel_t** list)
{
    OrderPlace place = placeOf(value);
    if (!place.count)
        return -1;
    *list = placesFrom(place.start);
    return place.count;
}

int collrange(collel_t first, collel_t last, const collel_t** list)
{
    OrderPlace from = placeOf(first), to = placeOf(last);
    // Without a table of characters, an end that is no element is cut to 255. If largest is 255
    // and there are no elements, 97 to 300 then covers 255 + 1 - 97 = 159 entries.
    if (!to.count && !collate()->characters && last > 255)
        to = {255, 1};
    if (!from.count || !to.count)
        return -1;
    // Reaches from the first of the lower end's equals to the last of the upper end's. Ends in the
    // wrong order give less than 1, which counts as an empty range and leaves the list unset.
    int count = to.start + to.count - from.start;
    if (count < 1)
        return 0;
    *list = placesFrom(from.start);
    return count;
}

const char* colltostr(collel_t value)
{
    return ismccollel(value) == 1 ? collate()->elements[value - collate()->largest - 1].text
                                  : nullptr;
}

// The list ends at an element without text, and the empty one stands in where there is no list, so
// callers loop without a null check. The character is an index and must not exceed largest.
static const CollatingElement* elementsOf(wchar_t character)
{
    static constexpr CollatingElement none = {};
    const CollatingCharacter* characters = collate()->characters;
    const CollatingElement* elements = characters ? characters[character].elements : nullptr;
    return elements ? elements : &none;
}

collel_t getmccoll(char** text)
{
    if (!text || !*text || !**text)
        return 0;
    wchar_t first;
    int length = mbtowc(&first, *text, MB_CUR_MAX);
    // Bytes that make no character of this locale are taken one at a time, so the text still moves
    // on.
    if (length <= 0 || first > collate()->largest) {
        length = 1;
        first = static_cast<unsigned char>(**text);
    }
    *text += length;
    // The elements hold what follows the first character. In "cho" the c is taken first; an
    // element "h" then matches and the text stops at "o". The first match wins, so a longer
    // element has to stand before its own beginning.
    for (const CollatingElement* element = elementsOf(first); element->text; ++element) {
        size_t rest = strlen(element->text);
        if (strncmp(*text, element->text, rest) == 0) {
            *text += rest;
            return element->value;
        }
    }
    return first;
}

// Where a wide text goes on behind the characters of some bytes; null when it begins otherwise.
static wchar_t* behind(wchar_t* text, const char* bytes)
{
    wchar_t character;
    int length;
    while ((length = mbtowc(&character, bytes, MB_CUR_MAX)) > 0) {
        // A character from the bytes is not zero here, so the end of the wide text counts as a
        // mismatch and is not passed.
        if (*text++ != character)
            return nullptr;
        bytes += length;
    }
    // A negative length means bytes that the code set cannot read, which is no match either.
    return length == 0 ? text : nullptr;
}

collel_t getwmccoll(wchar_t** text)
{
    if (!text || !*text || !**text)
        return 0;
    wchar_t first = **text;
    // Unlike in getmccoll, the text does not move here, so a caller that wants to go on must step
    // over the character itself.
    if (collate()->characters && first > collate()->largest) {
        errno = EILSEQ;
        return NO_ELEMENT;
    }
    ++*text;
    for (const CollatingElement* element = elementsOf(first); element->text; ++element)
        if (wchar_t* end = behind(*text, element->text)) {
            *text = end;
            return element->value;
        }
    return first;
}

collel_t strtocoll(const char* text)
{
    wchar_t first;
    int length = mbtowc(&first, text, MB_CUR_MAX);
    // An empty text has length 0 and ends here too.
    if (length <= 0 || first > collate()->largest)
        return NO_ELEMENT;
    if (!text[length])
        return first;
    // The rest must match completely, as the text has to be one element and nothing more.
    for (const CollatingElement* element = elementsOf(first); element->text; ++element)
        if (strcmp(text + length, element->text) == 0)
            return element->value;
    return NO_ELEMENT;
}
