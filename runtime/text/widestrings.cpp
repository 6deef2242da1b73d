/*
 * Works on zero-terminated wide texts and on counted arrays, mostly one character at a time, and
 * leaves copying to the byte functions. Copies and appends measure first and then call wmemcpy,
 * while the searches for sets of characters ask wcschr about each one. wcsstr compares directly
 * until that grows costly, then hands over to findByHash. No state is kept here; wcstok leaves its
 * place with the caller.
 */
#include "runtime/text/hashsearch.hpp"
#include <string.h>
#include <wchar.h>

size_t wcslen(const wchar_t* text)
{
    const wchar_t* end = text;
    while (*end)
        ++end;
    return end - text;
}

static size_t lengthUpTo(const wchar_t* text, size_t most)
{
    size_t length = 0;
    while (length < most && text[length])
        ++length;
    return length;
}

wchar_t* wcscpy(wchar_t* to, const wchar_t* from) { return wmemcpy(to, from, wcslen(from) + 1); }

wchar_t* wcsncpy(wchar_t* to, const wchar_t* from, size_t size)
{
    size_t length = lengthUpTo(from, size);
    wmemcpy(to, from, length);
    // Zeros fill the rest. A text of size characters or more leaves no room for one, so the result
    // has no terminator.
    wmemset(to + length, 0, size - length);
    return to;
}

wchar_t* wcscat(wchar_t* text, const wchar_t* added)
{
    wcscpy(text + wcslen(text), added);
    return text;
}

wchar_t* wcsncat(wchar_t* text, const wchar_t* added, size_t most)
{
    wchar_t* end = text + wcslen(text);
    size_t length = lengthUpTo(added, most);
    wmemcpy(end, added, length);
    end[length] = 0;
    return text;
}

int wcsncmp(const wchar_t* one, const wchar_t* other, size_t most)
{
    for (; most; --most, ++one, ++other)
        if (*one != *other || !*one)
            return *one - *other;
    return 0;
}

int wcscmp(const wchar_t* one, const wchar_t* other) { return wcsncmp(one, other, -1); }

wchar_t* wcschr(const wchar_t* text, wchar_t character)
{
    // The match is tested before the end, so a search for zero finds the terminator. wcscspn
    // relies on that to stop.
    for (; *text != character; ++text)
        if (!*text)
            return nullptr;
    return const_cast<wchar_t*>(text);
}

wchar_t* wcsrchr(const wchar_t* text, wchar_t character)
{
    const wchar_t* last = nullptr;
    do
        if (*text == character)
            last = text;
    while (*text++);
    return const_cast<wchar_t*>(last);
}

wchar_t* wcsstr(const wchar_t* text, const wchar_t* part)
{
    size_t length = wcslen(part);
    if (!length)
        return const_cast<wchar_t*>(text);
    size_t compared = 0;
    for (const wchar_t* place = text; (place = wcschr(place, *part)); ++place) {
        size_t same = 1;
        // part has no zero before length, so the end of the text counts as a difference and
        // nothing behind it is read.
        while (same < length && place[same] == part[same])
            ++same;
        if (same == length)
            return const_cast<wchar_t*>(place);
        compared += same;
        // Keeps repetitive texts from costing the product of both lengths. For a part of 500 times
        // 'a' and one 'b' in a long run of 'a', each place costs 500; at the third the sum of 1500
        // exceeds 1000 + 4 * 2, and the hash search goes on from there.
        if (compared > 1000 + 4 * size_t(place - text))
            return const_cast<wchar_t*>(findByHash(place, part, length));
    }
    return nullptr;
}

size_t wcsspn(const wchar_t* text, const wchar_t* characters)
{
    const wchar_t* end = text;
    // Without the test for zero, wcschr would find it at the end of characters and the loop would
    // run past the text.
    while (*end && wcschr(characters, *end))
        ++end;
    return end - text;
}

size_t wcscspn(const wchar_t* text, const wchar_t* characters)
{
    const wchar_t* end = text;
    while (!wcschr(characters, *end))
        ++end;
    return end - text;
}

wchar_t* wcspbrk(const wchar_t* text, const wchar_t* characters)
{
    text += wcscspn(text, characters);
    return *text ? const_cast<wchar_t*>(text) : nullptr;
}

wchar_t* wcstok(wchar_t* text, const wchar_t* separators, wchar_t** rest)
{
    if (!text && !(text = *rest))
        return nullptr;
    text += wcsspn(text, separators);
    if (!*text) {
        *rest = nullptr;
        return nullptr;
    }
    wchar_t* end = text + wcscspn(text, separators);
    *rest = *end ? end + 1 : nullptr;
    *end = 0;
    return text;
}

wchar_t* wmemcpy(wchar_t* to, const wchar_t* from, size_t count)
{
    return static_cast<wchar_t*>(memcpy(to, from, count * sizeof(wchar_t)));
}

wchar_t* wmemmove(wchar_t* to, const wchar_t* from, size_t count)
{
    return static_cast<wchar_t*>(memmove(to, from, count * sizeof(wchar_t)));
}

wchar_t* wmemset(wchar_t* to, wchar_t value, size_t count)
{
    for (size_t i = 0; i < count; ++i)
        to[i] = value;
    return to;
}

int wmemcmp(const wchar_t* one, const wchar_t* other, size_t count)
{
    for (; count; --count, ++one, ++other)
        if (*one != *other)
            return *one - *other;
    return 0;
}

wchar_t* wmemchr(const wchar_t* array, wchar_t value, size_t count)
{
    for (; count; --count, ++array)
        if (*array == value)
            return const_cast<wchar_t*>(array);
    return nullptr;
}
