// The texts by which items and renderers say how data can be fetched.
#include "iapp.hpp"
#include "idmitem.hpp"
#include <vector>

// Positions count from 1. Behind the last token the position is length() + 1, which ends the
// callers' loops. Brackets and blanks are stripped from both ends, so a list of RMFs gives
// mechanisms and formats in turn: "<A,B>" gives A and position 4, then B and position 6.
IString IDMItem::nextToken(const IString& text, unsigned& position)
{
    const unsigned comma = text.indexOf(',', position), end = comma ? comma : text.length() + 1;
    IString token = text.subString(position, end - position);
    position = comma ? comma + 1 : end;
    return token.strip(" ()<>");
}

void IDMItem::appendToken(IString& list, const IString& token)
{
    if (list.length())
        list += ",";
    list += token;
}

// The added commas make only whole tokens match: A taken from "A,AB" turns ",A,AB," into ",AB,",
// and AB is left. Only the first occurrence goes.
IString IDMItem::removeToken(const IString& list, const IString& token)
{
    IString result = "," + list + ",";
    return result.change("," + token + ",", ",", 1, 1).strip(',');
}

IString IDMItem::rmfFrom(const char* mechanism, const char* format)
{
    return IString("<") + mechanism + "," + format + ">";
}

static std::vector<IString> tokensOf(const IString& list)
{
    std::vector<IString> tokens;
    for (unsigned position = 1; position <= list.length();)
        tokens.push_back(IDMItem::nextToken(list, position));
    return tokens;
}

// The mechanism changes slowest: "A,B" with "X,Y" gives <A,X>,<A,Y>,<B,X>,<B,Y>. The order
// matters, as the first pair is the native one.
IString IDMItem::rmfsFrom(const char* mechanisms, const char* formats)
{
    IString result;
    for (const IString& mechanism : tokensOf(mechanisms))
        for (const IString& format : tokensOf(formats))
            appendToken(result, rmfFrom(mechanism, format));
    return result;
}

// Up to the next closing bracket, behind which the position stands then.
static IString groupAt(const IString& text, unsigned& position)
{
    const unsigned start = position, bracket = text.indexOf(')', start);
    position = bracket ? bracket + 1 : text.length() + 1;
    return text.subString(start, position - start);
}

IString IDMItem::normalizedRMFs(const IString& rmfs)
{
    IString result;
    unsigned position = 1;
    while (position <= rmfs.length() && (position = rmfs.indexOfAnyOf("<(", position))) {
        if (rmfs[position] == '<') {
            // Read in a statement of its own, since the order in which arguments are evaluated
            // isn't fixed.
            const IString mechanism = nextToken(rmfs, position);
            appendToken(result, rmfFrom(mechanism, nextToken(rmfs, position)));
            continue;
        }
        const IString mechanisms = groupAt(rmfs, position);
        // Skips the x between the groups. 0 means that no second group follows; the mechanisms
        // then get rfUnknown and the rest of the text is left.
        position = position <= rmfs.length() ? rmfs.indexOf('(', position) : 0;
        if (!position || !rmfs.indexOf(')', position)) {
            appendToken(result, rmfsFrom(mechanisms, IDM::rfUnknown));
            break;
        }
        appendToken(result, rmfsFrom(mechanisms, groupAt(rmfs, position)));
    }
    return result;
}

namespace {

struct Group
{
    IString mechanisms, formats;
};

}

// Neighbours with one mechanism become a group, and then neighbours with the same formats.
IString IDMItem::compressedRMFs(const IString& rmfs)
{
    // Expects single pairs, as normalizedRMFs() makes them. <A,X>,<A,Y>,<B,X>,<B,Y> gives the runs
    // A with "X,Y" and B with "X,Y", and so (A,B)x(X,Y). Only neighbours are joined, which keeps
    // the order of the pairs.
    std::vector<Group> runs, groups;
    for (unsigned position = 1; position <= rmfs.length();) {
        const IString mechanism = nextToken(rmfs, position), format = nextToken(rmfs, position);
        if (runs.empty() || runs.back().mechanisms != mechanism)
            runs.push_back({mechanism, {}});
        appendToken(runs.back().formats, format);
    }
    for (const Group& run : runs)
        if (!groups.empty() && groups.back().formats == run.formats)
            appendToken(groups.back().mechanisms, run.mechanisms);
        else
            groups.push_back(run);

    IString result;
    for (const auto& [mechanisms, formats] : groups)
        appendToken(result, mechanisms.includes(',') || formats.includes(',')
                                ? "(" + mechanisms + ")x(" + formats + ")"
                                : rmfFrom(mechanisms, formats));
    return result;
}

// Pairs are compared as text with their brackets, so <A,X> isn't found in <A,XY>. Both lists must
// be written as single pairs. The result follows the order of rmfs, not of candidates, and is
// empty when nothing matches.
IString IDMItem::matchingRMFs(const IString& rmfs, const IString& candidates, Boolean firstOnly)
{
    IString result;
    unsigned end;
    for (unsigned start = rmfs.indexOf('<'); start && (end = rmfs.indexOf('>', start));
         start = rmfs.indexOf('<', end)) {
        const IString pair = rmfs.subString(start, end - start + 1);
        if (!candidates.includes(pair))
            continue;
        appendToken(result, pair);
        if (firstOnly)
            break;
    }
    return result;
}

IString IDMItem::processFormat()
{
    // With the process id in it, a pair matches only within one process.
    return IString(IDM::rfProcess) + "=" + IString(ICurrentApplication::current().id());
}
