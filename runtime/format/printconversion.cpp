/*
 * Takes apart one conversion of a print format, beginning behind its %. The constructor reads
 * flags, width and precision through readLayout, then the length and the letter, and works out how
 * the value is passed. Arguments without a number of their own get the next one from taken, which
 * the caller carries from one conversion to the next.
 */
#include "runtime/format/printconversion.hpp"
#include "runtime/numbers/formatnumber.hpp"

// Answers 0 for a character that is no flag, which ends the loop in readLayout.
static uint8_t flagOf(char character)
{
    switch (character) {
    case '-':
        return LEFT;
    case '+':
        return PLUS;
    case ' ':
        return BLANK;
    case '#':
        return ALTERNATE;
    case '0':
        return ZERO;
    case '\'':
        return GROUPED;
    default:
        return 0;
    }
}

static Passing passingOf(char type, char length)
{
    switch (type) {
    case 'd':
    case 'i':
    case 'o':
    case 'u':
    case 'x':
    case 'X':
    case 'c':
    case 'C':
    case 's':
    case 'S':
    case 'p':
    case 'n':
        return Passing::WORD;
    case 'e':
    case 'E':
    case 'f':
    case 'F':
    case 'g':
    case 'G':
        return length == 'L' ? Passing::LONG_DOUBLE : Passing::DOUBLE;
    default:
        return Passing::NONE;
    }
}

PrintConversion::PrintConversion(const char* at, int& taken)
{
    // In ASCII the flags, the digits, the asterisk and the point all come no later than '9', and
    // letters come after it, so a plain "%d" skips the layout.
    if (*at <= '9') // no letter
        at = readLayout(at, taken);

    char size = passLength(at);
    char found = *at;
    // "%lc" and "%ls" are turned into "%C" and "%S", so that later code has one letter for each
    // wide form.
    if (size == 'l' && (found == 'c' || found == 's'))
        found = found == 'c' ? 'C' : 'S';
    letter = at;
    length = size;
    type = found;
    passing = passingOf(found, size);
    // "%%" or an unknown letter takes no argument. Otherwise the value is counted after width and
    // precision: in "%*.*f" they are 1 and 2, and the value is 3.
    if (passing == Passing::NONE)
        valueArgument = 0;
    else if (valueArgument == 0)
        valueArgument = ++taken;
}

// Flags, width and precision; answers where they end.
const char* PrintConversion::readLayout(const char* at, int& taken)
{
    // Digits at the start are an argument's number if a $ follows, else the width: "%2$d" against
    // "%2d". A leading 0 is a flag.
    if (isDigit(*at) && *at != '0') {
        width = passNumber(at);
        if (*at == '$') {
            ++at;
            valueArgument = width;
            width = 0;
            numbered = true;
        }
    }
    while (uint8_t flag = flagOf(*at)) {
        flags |= flag;
        ++at;
    }
    if (*at == '*')
        widthArgument = readArgument(++at, taken);
    else if (isDigit(*at))
        width = passNumber(at);

    if (*at != '.')
        return at;
    ++at;
    if (*at == '*')
        precisionArgument = readArgument(++at, taken);
    else if (*at == '-')
        passNumber(++at);
    else
        precision = passNumber(at);
    return at;
}

// What stands behind a '*': the number of the argument, or nothing for the next one.
int PrintConversion::readArgument(const char*& at, int& taken)
{
    // Looks ahead on a copy, so that at moves only past a complete number with its $. "*3$"
    // answers 3; a lone "*" takes the next argument.
    const char* behind = at;
    int number = passNumber(behind);
    if (number == 0 || *behind != '$')
        return ++taken;
    at = behind + 1;
    numbered = true;
    return number;
}
