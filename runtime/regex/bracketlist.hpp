// The list between "[" and "]" of a regular expression, as a set of bytes or of collating weights.
#pragma once
#include "runtime/regex/regexcollation.hpp"
#include "runtime/regex/regexprogram.hpp"

class BracketList
{
public:
    // The set has a bit for every weight, all zero.
    BracketList(const CollateObject& collate, int flags);
    // A set of bytes serves for a list in which all is ASCII, too.
    bool isOfBytes(const uint8_t* set) const;

    // Reads from behind the "[" to behind the "]". An error leaves the text where it was found.
    int read(const uint8_t*& text, uint8_t* set);
    // The bytes that members begin with.
    void findFirstBytes(const uint8_t* set, uint8_t* map) const;

private:
    enum : int { NO_RANGE = -1, CLASS_BEFORE = -2, LONGEST_NAME = 31 };
    struct Name
    {
        uint8_t text[LONGEST_NAME + 1];
        int length;
    };

    int readMembers();
    int readMember();
    int readRangeEnd();
    int readCharacterMember();
    int readName(Name& name);
    int addClass(const Name& name);
    template <class Change>
    void forEachByte(Change change);
    void findMembers(wctype_t mask);
    void addMembers(wctype_t mask);
    int addEquals(const Name& name);
    int addNamed(const Name& name);
    int addOne(int weight, wchar_t character);
    void add(int weight);
    void addOtherCase(wchar_t character);
    void addRange(int first, int last);
    void addOtherRange(wchar_t first, int start);
    void negate();
    void remove(wchar_t character);
    size_t size() const { return (weights.largest - weights.smallest) / 8 + 1; } // of the set
    int lastCharacter() const { return collate.characters ? collate.largest : weights.largest; }
    bool isInRange(int weight) const
    {
        return weight >= weights.smallest && weight <= weights.largest;
    }
    bool canBegin(const uint8_t* set, wchar_t character) const;

    const CollateObject& collate;
    const int flags;
    const bool ofBytes;
    const WeightRange weights;
    const uint8_t* at = nullptr;
    uint8_t* set = nullptr;
    int lowest = NO_RANGE, highest = 0; // weights of the latest member
    wchar_t latest = 0;                 // the same if it is a character
};
