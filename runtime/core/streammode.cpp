/*
 * Turns the mode text for a stream into access bits, text or binary, and options such as record
 * sizes. StreamMode::parse reads the letters, parseOptions takes the name=value pairs, and the
 * sizes are checked last. One OptionText goes through by reference, so each step continues where
 * the previous one stopped.
 */
#include "runtime/core/streammode.hpp"
#include "runtime/core/optiontext.hpp"
#include "runtime/core/stream.hpp"

static uint8_t accessOf(OptionText& text)
{
    return text.passIf('r')   ? MODE_READ
           : text.passIf('w') ? MODE_WRITE
           : text.passIf('a') ? MODE_APPEND
                              : 0;
}

static bool parseFormat(StreamMode& mode, OptionText& text)
{
    mode.hasVariableRecords = text.passWord("v");
    if (!mode.hasVariableRecords && !text.passWord("f"))
        return false;
    text.passWord("b");
    return true;
}

static bool parseOption(StreamMode& mode, OptionText& text)
{
    static constexpr const char* words[] = {"blksize", "lrecl", "recfm", "type"};
    int word = 0;
    while (!text.passWord(words[word]))
        if (++word == 4)
            return false;
    text.skipSpace();
    if (!text.passIf('='))
        return false;
    text.skipSpace();
    switch (word) {
    case 0:
        return text.passNumber(&mode.sizes.block);
    case 1:
        return text.passNumber(&mode.sizes.record);
    case 2:
        return parseFormat(mode, text);
    default:
        mode.kind = MEMORY_FILE;
        return text.passWord("memory");
    }
}

static bool parseOptions(StreamMode& mode, OptionText& text)
{
    while (!text.isAtEnd()) {
        // An option needs a space or comma before it, so "rblrecl=80" fails while "rb,lrecl=80"
        // passes. Trailing spaces are accepted, a trailing comma is not.
        bool isParted = text.isAtSpace();
        text.skipSpace();
        bool hasComma = text.passIf(',');
        text.skipSpace();
        if (text.isAtEnd())
            return !hasComma;
        if (!(isParted || hasComma) || !parseOption(mode, text))
            return false;
    }
    return true;
}

bool RecordSizes::isValid(long most) const
{
    if (block > most || record > most)
        errno = EBLOCKSIZE;
    else if (block != NOT_GIVEN && record > block)
        errno = ERECORDLENGTH;
    else
        return true;
    return false;
}

bool StreamMode::parse(const char* mode)
{
    OptionText text(mode);
    text.skipSpace();
    access = accessOf(text);
    bool isUpdate = text.passIf('+');
    // The plus may stand on either side of the b: "r+b" and "rb+" give the same mode.
    isText = !text.passIf('b');
    if (isUpdate || text.passIf('+'))
        access |= MODE_UPDATE;
    if (!(access & ~MODE_UPDATE) || !parseOptions(*this, text)) {
        errno = EMODE;
        return false;
    }
    enum { RECORD_HEADER = 4 };
    // With recfm=v the largest block and record allowed are each 4 less than RecordSizes::LONGEST.
    return sizes.isValid(RecordSizes::LONGEST - (hasVariableRecords ? RECORD_HEADER : 0));
}
