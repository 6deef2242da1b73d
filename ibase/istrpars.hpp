// Takes a text apart: text >> name >> '=' >> value;
//
// A string that is not constant receives a word; the last one before a pattern receives all the
// rest. A pattern ends what the strings before it share. The targets are written while the chain
// runs.
//
//   IString name, value;
//   IString("size = 12 by 20") >> name >> '=' >> value; // "size " and " 12 by 20"
#pragma once
#include "irefcnt.hpp"
#include "istring.hpp"
#include <vector>

class IStringParser
{
public:
    enum Command { reset, skipWord };

    class SkipWords
    {
    public:
        explicit SkipWords(unsigned count = 1) : count(count) {}
        unsigned numberOfWords() const { return count; }

    private:
        unsigned count;
    };

    // Moves as operands: text >> IStringParser::To{3} >> rest;
    struct To
    {
        unsigned position;
    };
    struct Forward
    {
        unsigned offset;
    };
    struct By
    {
        int offset;
    };

    // Copies go on with the same parse.
    IStringParser(const IString& text);
    IStringParser(const IStringParser&);
    ~IStringParser();

    IStringParser& operator>>(IString& target);
    IStringParser& operator>>(const IString& pattern) { return skipPattern(pattern); }
    IStringParser& operator>>(const char* pattern) { return skipPattern(pattern); }
    IStringParser& operator>>(std::same_as<char> auto pattern) { return skipPattern(pattern); }
    // Stops at the first character that passes, and keeps it.
    IStringParser& operator>>(const IStringTest& test);
    IStringParser& operator>>(const SkipWords& skip);
    IStringParser& operator>>(Command command);
    IStringParser& operator>>(To move) { return moveTo(move.position); }
    IStringParser& operator>>(Forward move) { return moveForward(move.offset); }
    IStringParser& operator>>(By move) { return moveBy(move.offset); }

    IStringParser& moveTo(unsigned position);
    // From where the last pattern or move ended the section before.
    IStringParser& moveForward(unsigned offset);
    IStringParser& moveBy(int offset);

private:
    IStringParser& skipPattern(ITextView pattern);

    class Data;
    IReference<Data> data;
};

// Starts a parse of the text.
template <class Operand>
requires requires(IStringParser parser, Operand&& operand)
{
    parser.operator>>(std::forward<Operand>(operand));
}
IStringParser operator>>(const IString& text, Operand&& operand)
{
    return IStringParser(text).operator>>(std::forward<Operand>(operand));
}
