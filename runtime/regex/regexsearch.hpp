#pragma once
#include "runtime/regex/regexcollation.hpp"
#include "runtime/regex/regexprogram.hpp"
#include "runtime/regex/searchmemory.hpp"
#include "runtime/regex/searchstack.hpp"
#include <regex.h>

// Runs a compiled program over a text. Where the program leaves a choice the search takes one road
// and leaves a frame on its stack to come back to. A match below alternatives comes back as well,
// to see whether another one ends later; the best one found is kept. Once the work is out of
// proportion to the text's length, the search also remembers what came of the places it has been
// at, as long as it comes back to them.
class RegexSearch
{
public:
    RegexSearch(const CollateObject& collate, const regex_t& expression, const char* text,
                int flags, size_t wanted);

    int run(); // as regexec
    regmatch_t match(int group) const;

private:
    enum Outcome { GOES_ON, DEAD_END, MATCH, KNOWN_MATCH };

    // A single instruction with its repetition.
    struct Repeated
    {
        Opcode opcode;
        const uint8_t* operands;
        uint32_t least, more;
        const uint8_t* next;
    };

    const uint8_t* leadingRepetition() const;
    const uint8_t* skipAll(const Repeated& unit, const uint8_t* position);
    const uint8_t* findStart(const uint8_t* from) const;
    int tryFrom(const uint8_t* start);
    int failure() const;
    void keepMatch();

    Outcome follow();
    Outcome followSingle();
    Outcome startGroup();
    Outcome endGroup();
    Outcome repeatGroup(int number, const Repeated& end);
    Outcome startAlternatives();
    Outcome repeat();
    const uint8_t* skipBytes(const Repeated& unit) const;
    void takeUnits(const Repeated& unit, const uint8_t* stop);

    bool goBack();
    void giveBack(SearchFrame& frame);
    bool takeAlternative(SearchFrame& frame);
    bool returnToAlternatives();

    // Answers what is known of the place where the search is, or leaves a frame that will learn it.
    Outcome remember() { return isRemembering ? recallHere() : GOES_ON; }
    Outcome recallHere();
    Outcome rememberUnits(const Repeated& unit, const uint8_t** stop);
    SearchPlace placeOf(const uint8_t* instruction, const uint8_t* position) const;
    SearchMemory::Result recall(const uint8_t* instruction, const uint8_t* position);
    void keepFailure(const SearchFrame& frame);
    void spend(size_t steps)
    {
        effort += steps;
        if (effort > patience)
            reconsider();
    }
    void reconsider();

    Repeated decode(const uint8_t* instruction) const;
    size_t operandSize(Opcode opcode, const uint8_t* operands) const;
    const uint8_t* step(Opcode opcode, const uint8_t* operands, const uint8_t* position);
    const uint8_t* stepWeight(const uint8_t* set, const uint8_t* position) const;
    const uint8_t* stepAgain(Opcode opcode, const GroupState& group, const uint8_t* position) const;
    bool canBegin(const uint8_t* instruction, const uint8_t* position) const;
    const uint8_t* findAlternative(const uint8_t* header, const uint8_t* position) const;
    bool isLineStart() const;
    bool isLineEnd() const;

    const uint8_t* startOf(int group) const
    {
        return static_cast<const uint8_t*>(expression.re_sub_start[group]);
    }
    const uint8_t* endOf(int group) const
    {
        return static_cast<const uint8_t*>(expression.re_sub_end[group]);
    }

    const CollateObject& collate;
    const regex_t& expression;
    const uint8_t* const program;
    const uint8_t* const text;
    const int flags;
    const int wanted; // groups of the best match

    const uint8_t* code = nullptr;
    const uint8_t* at = nullptr;
    GroupState groups[GROUPS] = {};
    SearchStack stack;

    struct
    {
        const uint8_t *start, *end;
    } best[GROUPS]; // the whole match is group 0
    bool hasBest = false;

    SearchMemory memory;
    size_t effort = 0, patience = 10'000; // steps, and those before it looks whether it takes long
    bool isRemembering = false;
    bool isBroken = false;   // the program is
    uint16_t groupsRead = 0; // a bit for each that a back-reference has asked for
};
