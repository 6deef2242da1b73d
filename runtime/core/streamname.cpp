/*
 * Takes apart the name that a stream is opened under. A name behind dd: is looked up in the
 * environment, and the value found gives a file and, behind a comma, options such as share(none);
 * other names are the file itself. StreamName::parse chooses between the two, and parseVariable
 * splits the value and has parseOptions store what it reads straight in the StreamName. A step
 * that answers false ends the parse, and what was stored before it stays in the object.
 */
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/optiontext.hpp"
#include "runtime/core/streammode.hpp"
#include <malloc.h>
#include <string.h>

StreamName::~StreamName()
{
    free(ddName);
    free(fileName);
}

// Sets errno when there is no memory.
static bool keep(char*& copy, const char* text, size_t length)
{
    copy = static_cast<char*>(_umalloc(_reg_heap, length + 1));
    if (!copy) {
        errno = ENOMEM;
        return false;
    }
    memcpy(copy, text, length);
    copy[length] = '\0';
    return true;
}

static size_t withoutSpaceAtEnd(const char* text, size_t length)
{
    while (length > 0 && isSpace(static_cast<unsigned char>(text[length - 1])))
        --length;
    return length;
}

static bool refuse()
{
    errno = EFILENAME;
    return false;
}

static bool parseSize(StreamName& name, OptionText& text, long RecordSizes::*size)
{
    long number;
    if (!text.passNumber(&number))
        return refuse();
    // Zero or less leaves the size as it was. The check below is made all the same, on what the
    // object then holds.
    if (number > 0)
        name.sizes.*size = number;
    return name.sizes.isValid(RecordSizes::LONGEST);
}

static bool parseShare(StreamName& name, OptionText& text)
{
    if (text.passWord("none"))
        name.share = DENY_ALL;
    else if (text.passWord("all"))
        name.share = DENY_NONE;
    else if (!text.passWord("read"))
        return refuse();
    return true;
}

static bool parseYes(OptionText& text, bool& option)
{
    if (text.passWord("y"))
        return option = true;
    // For "n" the option keeps the value it had.
    return text.passWord("n") || refuse();
}

static bool parseValue(StreamName& name, OptionText& text, int word)
{
    switch (word) {
    case 0:
        return parseSize(name, text, &RecordSizes::block);
    case 1:
        return parseSize(name, text, &RecordSizes::record);
    case 2:
        return parseYes(text, name.isMemory);
    case 3:
        return parseShare(name, text);
    default:
        return parseYes(text, name.writesThrough);
    }
}

static bool parseOption(StreamName& name, OptionText& text)
{
    // The place of a word is its case number in parseValue, and the 5 below is their count, so all
    // three must change together.
    static constexpr const char* words[] = {"blksize", "lrecl", "memory", "share", "writethru"};
    text.skipSpace();
    int word = 0;
    while (!text.passWord(words[word]))
        if (++word == 5)
            return refuse();
    text.skipSpace();
    if (!text.passIf('('))
        return refuse();
    text.skipSpace();
    if (!parseValue(name, text, word))
        return false;
    text.skipSpace();
    return text.passIf(')') || refuse();
}

static bool parseOptions(StreamName& name, OptionText& text)
{
    do {
        if (!parseOption(name, text))
            return false;
        text.skipSpace();
    } while (text.passIf(','));
    // A comma must be followed by another option: behind a last comma parseOption finds no word
    // and refuses.
    return text.isAtEnd() || refuse();
}

// The value of the variable behind a "dd:" name: a file, which may stand in quotes, and options
// behind a comma.
static bool parseVariable(StreamName& name, const char* value, NameOptions options)
{
    if (!value)
        return refuse();
    OptionText start(value);
    start.skipSpace();
    bool isQuoted = start.passIf('"');
    const char* file = start.rest();
    // A quoted file may hold commas: "a,b",memory(y) gives a,b. Without quotes the file ends at
    // the first comma, and out.txt ,memory(y) gives the 7 characters of out.txt.
    const char* end = file + strcspn(file, isQuoted ? "\"" : ",");
    size_t length = isQuoted ? end - file : withoutSpaceAtEnd(file, end - file);
    // A quote that is never closed leaves end on the null behind the value.
    if (length == 0 || (isQuoted && !*end))
        return refuse();

    OptionText rest(isQuoted ? end + 1 : end);
    rest.skipSpace();
    if (!rest.isAtEnd() && !rest.passIf(','))
        return refuse();
    // The first test makes sure that rest has passed something, so that the byte before it lies
    // behind the file. That byte is a comma only if passIf took one; after mere spaces there are
    // no options.
    bool hasOptions = rest.rest() > end + isQuoted && rest.rest()[-1] == ',';
    if (options == WITH_OPTIONS && hasOptions && !parseOptions(name, rest))
        return false;
    return keep(name.fileName, file, length);
}

bool StreamName::parse(const char* name, NameOptions options)
{
    if (!*name || *name == ',')
        return refuse();
    if (!OptionText(name).passWord("dd:"))
        return keep(fileName, name, withoutSpaceAtEnd(name, strlen(name)));
    // The variable's name includes the prefix: dd:out is looked up as "dd:out".
    return keep(ddName, name, strlen(name)) && parseVariable(*this, getenv(name), options);
}
