// The list between "[" and "]" of a regular expression, as a set of bytes or of collating weights.
#pragma once
#include "runtime/regex/regexcollation.hpp"
#include "runtime/regex/regexprogram.hpp"

class BracketList
{
public:
    // The set has size() bytes, all zero.
    BracketList(const CollateObject& collate, int flags);
    size_t size() const { return (largest - smallest) / 8 + 1; }
    bool isOfBytes() const { return ofBytes; }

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
    int addEquals(const Name& name);
    int addNamed(const Name& name);
    int addOne(int weight, wchar_t character);
    void add(int weight);
    void addOtherCase(wchar_t character);
    void negate();
    bool isInRange(int weight) const { return weight >= smallest && weight <= largest; }

    const CollateObject& collate;
    const int flags;
    const bool ofBytes;
    const int smallest, largest; // weights
    const uint8_t* at = nullptr;
    uint8_t* set = nullptr;
    uint8_t firstOfNames[BYTESET_SIZE] = {};
    int lowest = NO_RANGE, highest = 0; // weights of the latest member
};
