// The byte code that regcomp makes and regexec runs: an opcode and its operands, one after another.
#pragma once
#include <stddef.h>
#include <stdint.h>

enum Opcode : uint8_t {
    RE_CHAR = 1,        // byte
    RE_ANY,             //
    RE_BYTESET,         // a bit for every byte
    RE_BACKREF,         // group
    RE_GROUP_END,       // group
    RE_CHAR_PAIR,       // byte, its other case
    RE_BACKREF_ICASE,   // group
    RE_MBCHAR,          // length, bytes of one character
    RE_MBCHAR_PAIR,     // length, bytes, bytes of its other case
    RE_MBANY,           //
    RE_MBBACKREF_ICASE, // group
    RE_WEIGHTSET,       // a WeightSet
    RE_ANY_NOTNL,       //
    RE_STRING,          // length, bytes
    RE_STRING_PAIRS,    // length, bytes each with its other case
    RE_BOL,             //
    RE_EOL,             //
    RE_GROUP_START,     // group
    RE_ALT,             // distance to the next alternative, high byte first, or 0
    RE_ALT_END,         // group
    RE_MATCHED = 31,    //
};

// Behind the program: whether a search must look at a byte, because a match can begin there, the
// text ends, or it is not ASCII.
constexpr size_t STOPS_SIZE = 256;

// Joined to the opcode of what is repeated. For a group that is its end.
enum Repetition : uint8_t {
    RE_REP_RANGE = 0x80, // two more operands in front: how often at least, and how often more
    RE_REP_PLUS = 0xA0,
    RE_REP_OPT = 0xC0,
    RE_REP_STAR = 0xE0,
};
constexpr uint8_t REPETITION_BITS = 0xE0;
constexpr uint32_t WITHOUT_LIMIT = 0x7FFFFFFE;

constexpr int GROUPS = 10; // group 0 is the whole expression
enum : int { BYTESET_SIZE = 32, HEADER_SIZE = 3 };

inline Opcode opcodeOf(uint8_t instruction)
{
    return static_cast<Opcode>(instruction & ~REPETITION_BITS);
}

inline bool hasBit(const uint8_t* set, unsigned bit) { return set[bit / 8] >> bit % 8 & 1; }
inline void setBit(uint8_t* set, unsigned bit) { set[bit / 8] |= 1 << bit % 8; }
inline void clearBit(uint8_t* set, unsigned bit) { set[bit / 8] &= ~(1 << bit % 8); }
