#include "runtime/codesets/aliases.hpp"
#include "runtime/codesets/datafile.hpp"
#include "runtime/locale/modulefiles.hpp"
#include <string.h>

struct Word
{
    const char* start;
    size_t length;

    bool operator==(const char* text) const { return isStartOf(text) && !text[length]; }
    bool isStartOf(const char* text) const { return strncmp(text, start, length) == 0; }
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
        if (!meaning.length) {
            list = *list == ';' ? list : nextLine(list);
        } else if (name == key) {
            if (meaning.length < sizeof text)
                memcpy(text, meaning.start, meaning.length);
            return;
        }
    }
}

static const char* readWideNames()
{
    for (LocaleFolders folders; folders.next();)
        if (DataFile file(folders.pathOf("iconv/ucs.als")); file.content())
            return file.keep();
    return "";
}

bool isWideCodeSet(const char* name)
{
    static const char* const list = readWideNames();
    for (const char* line = list; *line; line = nextLine(line))
        for (Word start = takeWord(line); start.length; start = takeWord(line))
            if (start.isStartOf(name))
                return true;
    return strcmp(name, "UCS-2") == 0;
}
