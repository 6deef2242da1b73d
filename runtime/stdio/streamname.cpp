/*
 * Works out which file a stream's name means. A plain name is kept as it is, apart from space at
 * its end; a "dd:" name leads to an environment variable, whose value parseVariable splits into a
 * file and options. The options go through a table of readers that fill the StreamName. Failures
 * set errno where they are found and travel up as false. The copied names belong to the
 * StreamName, whose destructor frees them unless someone has taken them and left null.
 */
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include "runtime/processes/environment.hpp"
#include "runtime/stdio/optiontext.hpp"
#include "runtime/stdio/streammode.hpp"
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
    if (!copy)
        return refuse(ENOMEM);
    memcpy(copy, text, length);
    copy[length] = '\0';
    return true;
}

// Also when nobody can tell.
static bool isThere(const char* name)
{
    FileInfo info;
    ReturnCode code = withEnoughHandles([&] { return queryGivenPath(name, &info); });
    // Just these three codes mean that there is no such file. Any other error counts as a file
    // that is there, so the name is left alone.
    return code != ERROR_FILE_NOT_FOUND && code != ERROR_PATH_NOT_FOUND &&
           code != ERROR_FILENAME_EXCED_RANGE;
}

// Programs open what they have read as a line, with its end. But a file may have such a name.
static bool keepWithoutSpaceAtEnd(char*& copy, const char* name, size_t length)
{
    if (!keep(copy, name, length))
        return false;
    // One character goes at a time, and each shorter name is tried in turn: "a.txt \n", then
    // "a.txt ", until "a.txt" has no space left to drop. Names without space at the end cost no
    // query.
    while (length > 0 && isSpace(static_cast<unsigned char>(copy[length - 1])) && !isThere(copy))
        copy[--length] = '\0';
    return true;
}

static bool parseSize(StreamName& name, OptionText& text, long RecordSizes::*size)
{
    long number;
    if (!text.passNumber(&number))
        return refuse(EFILENAME);
    // A number that is not above 0 is accepted but leaves the size as it was.
    if (number > 0)
        name.sizes.*size = number;
    // Checked after each size, so the order of the options does not matter: a record of 200 with a
    // block of 100 is refused at whichever comes second.
    return name.sizes.isValid(RecordSizes::LONGEST);
}

static bool parseShare(StreamName& name, OptionText& text)
{
    if (text.passWord("none"))
        name.share = DENY_ALL;
    else if (text.passWord("all"))
        name.share = DENY_NONE;
    else if (!text.passWord("read"))
        return refuse(EFILENAME);
    return true;
}

static bool parseYes(OptionText& text, bool& option)
{
    if (text.passWord("y"))
        return option = true;
    return text.passWord("n") || refuse(EFILENAME);
}

static constexpr Option<StreamName> nameOptions[] = {
    {"blksize",
     [](StreamName& name, OptionText& text) { return parseSize(name, text, &RecordSizes::block); }},
    {"lrecl", [](StreamName& name,
                 OptionText& text) { return parseSize(name, text, &RecordSizes::record); }},
    {"memory", [](StreamName& name, OptionText& text) { return parseYes(text, name.isMemory); }},
    {"share", parseShare},
    {"writethru",
     [](StreamName& name, OptionText& text) { return parseYes(text, name.writesThrough); }},
};

static bool parseOption(StreamName& name, OptionText& text)
{
    text.skipSpace();
    const Option<StreamName>* option = passOptionWord(text, nameOptions);
    text.skipSpace();
    if (!option || !text.passIf('('))
        return refuse(EFILENAME);
    text.skipSpace();
    if (!option->read(name, text))
        return false;
    text.skipSpace();
    return text.passIf(')') || refuse(EFILENAME);
}

static bool parseOptions(StreamName& name, OptionText& text)
{
    // At least one option must follow each comma, so a comma at the very end is refused.
    do {
        if (!parseOption(name, text))
            return false;
        text.skipSpace();
    } while (text.passIf(','));
    return text.isAtEnd() || refuse(EFILENAME);
}

// The value of the variable behind a "dd:" name: a file, which may stand in quotes, and options
// behind a comma.
static bool parseVariable(StreamName& name, const char* value, NameOptions options)
{
    if (!value)
        return refuse(EFILENAME);
    OptionText start(value);
    start.skipSpace();
    bool isQuoted = start.passIf('"');
    const char* file = start.rest();
    // Without a match strcspn stops at the terminator, which is how a missing closing quote shows.
    // Quotes let a comma into the name: in "a,b", with its quotes, the file has 3 characters.
    const char* end = file + strcspn(file, isQuoted ? "\"" : ",");
    size_t length = end - file;
    if (length == 0 || (isQuoted && !*end))
        return refuse(EFILENAME);

    OptionText rest(isQuoted ? end + 1 : end);
    rest.skipSpace();
    if (!rest.isAtEnd() && !rest.passIf(','))
        return refuse(EFILENAME);
    // The reader has moved beyond the file and the last character it passed is the comma. For
    // a.txt,lrecl(80) it stands at the l. Space alone behind the file gives no options.
    bool hasOptions = rest.rest() > end + isQuoted && rest.rest()[-1] == ',';
    if (options == WITH_OPTIONS && hasOptions && !parseOptions(name, rest))
        return false;
    // A quoted name is taken literally, with any space at its end.
    return (isQuoted ? keep : keepWithoutSpaceAtEnd)(name.fileName, file, length);
}

bool StreamName::parse(const char* name, NameOptions options)
{
    if (!*name || *name == ',')
        return refuse(EFILENAME);
    if (!OptionText(name).passWord("dd:"))
        return keepWithoutSpaceAtEnd(fileName, name, strlen(name));
    // ddName keeps the prefix, and the variable is looked up under the whole name too.
    return keep(ddName, name, strlen(name)) &&
           parseVariable(*this, placeInEnvironment(name), options);
}
