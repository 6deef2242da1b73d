#pragma once
#include "runtime/regex/regexcode.hpp"
#include "runtime/regex/regexcollation.hpp"
#include "runtime/regex/regexprogram.hpp"
#include <regex.h>

// Compiles a pattern in one pass from left to right. After the first error nothing more is taken.
class RegexCompiler
{
public:
    RegexCompiler(const CollateObject& collate, regex_t& result, const char* pattern, int flags);
    int compile();

private:
    static constexpr size_t NOTHING = -1;

    struct Group
    {
        size_t start = NOTHING, end = NOTHING; // places of its instructions
        size_t alternative = NOTHING;          // the latest header
        const uint8_t* lineEnd = nullptr;      // a "$" that only "|" or ")" may follow
        int outer = 0;
        bool startsMatch = true;   // a match may begin where the group does
        bool mayStayEmpty = false; // so may one of the alternatives before the current one
    };

    struct Interval
    {
        int least, most;
        const uint8_t* end;
        bool isSound() const { return least <= most && most > 0 && most <= 255; }
    };

    void takeNext();
    void takeBasic();
    void takeBasicEscape();
    void takeExtended();

    void takeCharacter();
    void takeAny();
    void takeBracket();
    void addList(const uint8_t*& text);
    void takeBackReference();
    void takeLineStart();
    void takeLineEnd();
    void openGroup();
    void closeGroup();
    void takeBar();
    void takeBasicInterval();
    void takeExtendedInterval();
    void takeRepetition(Repetition repetition);

    void addByte(uint8_t byte);
    void addLongCharacter(const uint8_t* bytes, int length, wchar_t character);
    void addAtom(uint8_t opcode);
    bool joinString(Opcode single, Opcode string, const uint8_t* bytes, int size);
    void splitString();
    void repeat(Repetition repetition, const Interval& interval);
    bool readInterval(const uint8_t* text, Interval* interval) const;
    bool isAfterLineEnd();
    bool isPlainBar() const;
    void startAlternatives(size_t body);
    void allowFirst(uint8_t byte);
    void allowEveryFirst();

    void fail(int code, const uint8_t* place);
    void finish();
    void putStops();

    const CollateObject& collate;
    regex_t& result;
    const uint8_t* const pattern;
    const uint8_t* at;
    const int flags;

    RegexCode code;
    Group groups[GROUPS];
    int groupCount = 0;
    int current = 0;       // the innermost open group
    size_t last = NOTHING; // what a repetition would apply to
    bool hasAtom = false;
    bool startsMatch = true; // a match may begin with the next atom ...
    bool lastStarted = true; // ... or might with the last one
    int error = 0;
};
