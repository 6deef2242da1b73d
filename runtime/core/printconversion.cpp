#include "runtime/core/printconversion.hpp"
#include <limits.h>

static bool isDigit(char character) { return character >= '0' && character <= '9'; }

static int readNumber(const char*& at)
{
    long number = 0;
    for (; isDigit(*at); ++at) {
        if (number < INT_MAX)
            number = number * 10 + (*at - '0');
    }
    return number < INT_MAX ? static_cast<int>(number) : INT_MAX;
}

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
    // Behind a '*': the argument that holds a width or a precision.
    auto readArgument = [&] {
        const char* digits = ++at;
        int number = readNumber(at);
        if (number > 0 && *at == '$') {
            ++at;
            numbered = true;
            return number;
        }
        at = digits;
        return ++taken;
    };

    if (isDigit(*at) && *at != '0') {
        width = readNumber(at);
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
        widthArgument = readArgument();
    else if (isDigit(*at))
        width = readNumber(at);

    if (*at == '.') {
        ++at;
        if (*at == '*') {
            precisionArgument = readArgument();
        } else if (*at == '-') {
            readNumber(++at);
        } else {
            precision = readNumber(at);
        }
    }
    if (*at == 'h' || *at == 'l' || *at == 'L')
        length = *at++;

    letter = at;
    type = *at;
    if (length == 'l' && type == 'c')
        type = 'C';
    else if (length == 'l' && type == 's')
        type = 'S';
    passing = passingOf(type, length);
    if (passing == Passing::NONE)
        valueArgument = 0;
    else if (valueArgument == 0)
        valueArgument = ++taken;
}
