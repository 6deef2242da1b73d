/*
 * Hands out pieces of a text to the targets of a chain of operators. A target is written as soon
 * as it arrives, with all the rest of the text, and is cut down to one word when another target
 * follows. When a pattern or a forward move then ends the section, assignSection shares out just
 * that section among the pending targets again. Data holds the pointers to them, so they must live
 * until their section has ended.
 */
#include "istrpars.hpp"
#include <algorithm>

class IStringParser::Data : public IRefCounted
{
public:
    explicit Data(const IString& text) : text(text) {}

    void addTarget(IString* target);
    void beginSection(unsigned position, unsigned matchedLength = 0);
    void assignSection(unsigned from, unsigned to);
    unsigned endOfMatch() const { return sectionStart + matchLength; }
    unsigned behindText() const { return text.length() + 1; }

    const IString text;
    unsigned sectionStart = 1; // the last match or move
    unsigned matchLength = 0;
    std::vector<IString*> pending; // wait for the end of their section; null for a skipped word

private:
    void finishWord();

    unsigned next = 1; // where the next word is looked for
};

// The newest target holds the rest of the text until another one follows it.
void IStringParser::Data::finishWord()
{
    // Only the newest target is still open; those before it have their word already.
    if (pending.empty())
        return;
    unsigned first = text.indexOfAnyBut(IString::whiteSpace, next);
    unsigned end = first ? text.indexOfAnyOf(IString::whiteSpace, first) : 0;
    if (!end)
        end = behindText();
    if (IString* target = pending.back())
        *target = first ? text.subString(first, end - first) : IString();
    // Passes over one white space character only, so the next target keeps further ones: "a  b"
    // gives "a" and " b".
    next = std::min(end + 1, behindText());
}

void IStringParser::Data::addTarget(IString* target)
{
    finishWord();
    if (target)
        *target = text.subString(next);
    pending.push_back(target);
}

void IStringParser::Data::beginSection(unsigned position, unsigned matchedLength)
{
    sectionStart = position;
    matchLength = matchedLength;
    next = position + matchedLength;
    pending.clear();
}

// Replays the targets on a parse of the part from one position up to, but without, the other. In
// "size = 12 by 20" the '=' stands at 6, so a single target gets positions 1 to 5, "size ".
void IStringParser::Data::assignSection(unsigned from, unsigned to)
{
    Data& section = *new Data(text.subString(from, to - from));
    IReference<Data> owner(&section);
    for (IString* target : pending)
        section.addTarget(target);
    pending.clear();
}

IStringParser::IStringParser(const IString& text) : data(new Data(text)) {}
IStringParser::IStringParser(const IStringParser&) = default;
IStringParser::~IStringParser() = default;

IStringParser& IStringParser::operator>>(IString& target)
{
    data->addTarget(&target);
    return *this;
}

IStringParser& IStringParser::skipPattern(ITextView pattern)
{
    unsigned from = data->endOfMatch();
    unsigned found = data->text.indexOf(pattern, from);
    if (found) {
        data->assignSection(from, found);
        data->beginSection(found, pattern.length);
    } else {
        // Without a match the targets keep what they have, the last one all the rest. Later
        // targets start behind the text.
        data->beginSection(data->behindText());
    }
    return *this;
}

IStringParser& IStringParser::operator>>(const IStringTest& test)
{
    unsigned found = data->text.indexOf(test, data->endOfMatch());
    return moveTo(found ? found : data->behindText());
}

IStringParser& IStringParser::operator>>(const SkipWords& skip)
{
    for (unsigned skipped = 0; skipped < skip.numberOfWords(); ++skipped)
        data->addTarget(nullptr);
    return *this;
}

IStringParser& IStringParser::operator>>(Command command)
{
    if (command == reset)
        moveTo(1);
    if (command == skipWord)
        data->addTarget(nullptr);
    return *this;
}

IStringParser& IStringParser::moveTo(unsigned position)
{
    position = std::clamp(position, 1u, data->behindText());
    // A move that does not go forward, or goes to the end, shares out nothing: the last target
    // keeps the rest of the text.
    if (data->endOfMatch() < position && position < data->behindText())
        data->assignSection(data->endOfMatch(), position);
    data->beginSection(position);
    return *this;
}

// A pattern that was matched just before a relative move belongs to the section that follows.
IStringParser& IStringParser::moveForward(unsigned offset)
{
    unsigned room = data->behindText() - data->sectionStart;
    // The offset is limited before it is added, so the sum cannot overflow.
    unsigned position = data->sectionStart + std::min(offset, room);
    // The move to the end would leave the targets without the pattern, so they get the section
    // here.
    if (data->matchLength && offset >= room)
        data->assignSection(data->sectionStart, data->behindText());
    // The section now starts at the pattern itself: in "ab=cd ef", a target after '=' and then
    // Forward{3} gets "=cd".
    data->matchLength = 0;
    return moveTo(position);
}

IStringParser& IStringParser::moveBy(int offset)
{
    if (offset >= 0)
        return moveForward(offset);
    if (data->matchLength)
        data->assignSection(data->sectionStart, data->behindText());
    data->matchLength = 0;
    // Negated as unsigned, since the smallest int has no positive counterpart.
    unsigned back = -static_cast<unsigned>(offset);
    return moveTo(back < data->sectionStart ? data->sectionStart - back : 1);
}
