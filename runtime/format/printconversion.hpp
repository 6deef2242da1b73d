// One conversion of a print format, from '%' to its letter.
#pragma once
#include "runtime/format/textoutput.hpp"
#include "runtime/numbers/decimaldigits.hpp"

enum PrintFlag : uint8_t {
    LEFT = 0x01,
    PLUS = 0x02,
    BLANK = 0x04,
    ALTERNATE = 0x08,
    ZERO = 0x10,
    GROUPED = 0x20,
};

// How an argument travels.
enum class Passing : uint8_t { NONE, WORD, DOUBLE, LONG_DOUBLE };

struct PrintConversion
{
    // Reads what stands behind a '%'. `taken` counts the arguments that were taken in order.
    PrintConversion(const char* format, int& taken);

    uint8_t flags = 0;
    char length; // b, h, l, L or a blank, as passLength() answers
    char type;
    Passing passing;       // none for %% and unknown letters
    bool numbered = false; // whether it names an argument by its number
    int width = 0;
    int precision = -1; // none

    // The first is 1; 0 means none.
    int widthArgument = 0;
    int precisionArgument = 0;
    int valueArgument = 0;

    const char* letter; // where it stands in the format

private:
    const char* readLayout(const char* at, int& taken);
    int readArgument(const char*& at, int& taken);
};

// Print with everything that the conversion asks for.
void printSigned(TextOutput& output, const PrintConversion& conversion, long value);
void printUnsigned(TextOutput& output, const PrintConversion& conversion, unsigned long value);
void printFloat(TextOutput& output, const PrintConversion& conversion, const BinaryFloat& value);
