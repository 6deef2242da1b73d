/*
 * Looks names up in plain text lists. takeWord() moves a pointer over one word and stops at white
 * space, the end of the line, a # or a semicolon, and nextLine() goes on from there. Alias uses
 * them to find one pair, isWideCodeSet() to compare a name with a list that is read on its first
 * call.
 */
#include "runtime/codesets/aliases.hpp"
#include "runtime/codesets/datafile.hpp"
#include "runtime/locale/modulefiles.hpp"
#include <stdlib.h>
#include <string.h>

struct Word
{
    const char* start;
    size_t length;

    bool operator==(const char* text) const
    {
        // A word has no NUL in it, so text[length] is read only when text is at least that long.
        return strncmp(text, start, length) == 0 && !text[length];
    }
};

// The next word on a line, an empty one at its end.
static Word takeWord(const char*& text)
{
    const char* const start = text + strspn(text, " \t\r\v\f");
    text = start + strcspn(start, " \t\r\v\f\n#;");
    return {start, size_t(text - start)};
}

static const char* nextLine(const char* text)
{
    const char* const end = text + strcspn(text, "\n");
    return end + (*end != '\0');
}

Alias::Alias(const char* list, const char* key)
{
    while (list && *list && *list != ';') {
        const Word name = takeWord(list), meaning = takeWord(list);
        // A blank line, a comment or a lone word is skipped; a semicolon stays in place and ends
        // the loop.
        if (!meaning.length) {
            list = *list == ';' ? list : nextLine(list);
        } else if (name == key) {
            if (meaning.length < sizeof text)
                memcpy(text, meaning.start, meaning.length);
            return;
        }
    }
}

// The words alone, each with a NUL behind it, and an empty one at the end. They stay.
static const char* keepWords(const char* text, size_t size)
{
    // "A B" of size 3 becomes A, NUL, B, NUL and the last NUL: 5 bytes, the size plus 2.
    auto* const words = static_cast<char*>(malloc(size + 2));
    if (!words)
        return "";
    char* end = words;
    for (; *text; text = nextLine(text))
        for (Word word = takeWord(text); word.length; word = takeWord(text)) {
            memcpy(end, word.start, word.length);
            end += word.length;
            *end++ = '\0';
        }
    *end = '\0';
    return words;
}

static const char* readWideNames()
{
    for (LocaleFolders folders; folders.next();)
        if (const DataFile file(folders.pathOf("iconv/ucs.als")); file.content())
            return keepWords(file.content(), file.size());
    return "";
}

bool isWideCodeSet(const char* name)
{
    static const char* const starts = readWideNames();
    for (const char* start = starts; *start;) {
        const size_t length = strlen(start);
        // Only the beginning has to match: an entry "UCS" would cover "UCS-4" too.
        if (strncmp(name, start, length) == 0)
            return true;
        start += length + 1;
    }
    return strcmp(name, "UCS-2") == 0;
}
