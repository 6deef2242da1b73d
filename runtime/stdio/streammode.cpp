/*
 * Reads a mode from left to right: the access letter, then "+" and "b" in either order, then
 * options that a table leads to their readers. The parsers share one OptionText and move it on,
 * answering false where the text does not fit; StreamMode::parse makes EMODE of that. Sizes are
 * checked last, because their limit depends on the record format.
 */
#include "runtime/stdio/streammode.hpp"
#include "runtime/stdio/optiontext.hpp"
#include "runtime/stdio/stream.hpp"

bool refuse(int error)
{
    errno = error;
    return false;
}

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

static bool parseKind(StreamMode& mode, OptionText& text)
{
    mode.kind = MEMORY_FILE;
    return text.passWord("memory");
}

static constexpr Option<StreamMode> modeOptions[] = {
    {"blksize",
     [](StreamMode& mode, OptionText& text) { return text.passNumber(&mode.sizes.block); }},
    {"lrecl",
     [](StreamMode& mode, OptionText& text) { return text.passNumber(&mode.sizes.record); }},
    {"recfm", parseFormat},
    {"type", parseKind},
};

static bool parseOption(StreamMode& mode, OptionText& text)
{
    const Option<StreamMode>* option = passOptionWord(text, modeOptions);
    text.skipSpace();
    if (!option || !text.passIf('='))
        return false;
    text.skipSpace();
    return option->read(mode, text);
}

static bool parseOptions(StreamMode& mode, OptionText& text)
{
    while (!text.isAtEnd()) {
        bool isParted = text.isAtSpace();
        text.skipSpace();
        bool hasComma = text.passIf(',');
        text.skipSpace();
        if (text.isAtEnd())
            return !hasComma;
        // An option must be parted from what precedes it by space or a comma: "r,type=memory"
        // passes, "rtype=memory" does not. Space at the end is harmless, a comma there is refused.
        if (!(isParted || hasComma) || !parseOption(mode, text))
            return false;
    }
    return true;
}

bool RecordSizes::isValid(long most) const
{
    if (block > most || record > most)
        return refuse(EBLOCKSIZE);
    // NOT_GIVEN is -1, so a missing size passes the upper limits, and a missing record length fits
    // any block.
    return block == NOT_GIVEN || record <= block || refuse(ERECORDLENGTH);
}

bool StreamMode::parse(const char* mode)
{
    OptionText text(mode);
    text.skipSpace();
    access = accessOf(text);
    bool isUpdate = text.passIf('+');
    isText = !text.passIf('b');
    if (isUpdate || text.passIf('+'))
        access |= MODE_UPDATE;
    // MODE_UPDATE alone is no access, so a mode without r, w or a is refused even with a plus.
    if (!(access & ~MODE_UPDATE) || !parseOptions(*this, text))
        return refuse(EMODE);
    constexpr int RECORD_HEADER = 4;
    // With variable records the most is 32760 - 4 = 32756, otherwise 32760.
    return sizes.isValid(RecordSizes::LONGEST - (hasVariableRecords ? RECORD_HEADER : 0));
}
