#pragma once
#include "runtime/format/printconversion.hpp"
#include <stdarg.h>
#include <type_traits>

// The arguments of a call: taken in order, or by number once the format asks for that.
class PrintArguments
{
public:
    PrintArguments(const char* format, va_list arguments) : format(format), next(arguments) {}

    // A whole number or a pointer; the caller cuts it to its type.
    long word(int number) { return table ? table[number].word : va_arg(next, long); }

    BinaryFloat number(const PrintConversion& conversion)
    {
        if (conversion.passing == Passing::DOUBLE)
            return splitFloat(table ? table[conversion.valueArgument].number
                                    : va_arg(next, double));
        return splitFloat(table ? table[conversion.valueArgument].longNumber
                                : va_arg(next, long double));
    }

    struct Value
    {
        Passing passing;
        union
        {
            long word;
            double number;
            long double longNumber;
        };
    };

    // How many arguments the format can take: each has a % or an asterisk of its own.
    int mostNumbered() const
    {
        int most = 0;
        for (const char* at = format; *at != '\0'; ++at)
            most += *at == '%' || *at == '*';
        return most;
    }

    // Fills the table, which is zero and has that many entries and one more. False when the format
    // leaves out a number or wants an argument in two ways, for then nobody knows how it was
    // passed.
    bool fetchNumbered(Value* values, int most)
    {
        int highest = 0;
        auto use = [&](int number, Passing passing) {
            if (number > most)
                return false;
            Passing& known = values[number].passing;
            if (number > 0 && known != Passing::NONE && known != passing)
                return false;
            known = passing;
            highest = number > highest ? number : highest;
            return true;
        };
        int taken = 0;
        for (const char* at = format; *at != '\0';) {
            if (*at++ != '%')
                continue;
            PrintConversion conversion(at, taken);
            if (!use(conversion.widthArgument, Passing::WORD) ||
                !use(conversion.precisionArgument, Passing::WORD) ||
                !use(conversion.valueArgument, conversion.passing))
                return false;
            at = conversion.letter + (conversion.type == '%');
        }

        for (int i = 1; i <= highest; ++i) {
            switch (values[i].passing) {
            case Passing::WORD:
                values[i].word = va_arg(next, long);
                break;
            case Passing::DOUBLE:
                values[i].number = va_arg(next, double);
                break;
            case Passing::LONG_DOUBLE:
                values[i].longNumber = va_arg(next, long double);
                break;
            case Passing::NONE:
                return false;
            }
        }
        table = values;
        return true;
    }

    bool areNumbered() const { return table; }
    void dropNumbered() { table = nullptr; }

private:
    const char* format;
    std::decay_t<va_list> next; // the caller's own
    const Value* table = nullptr;
};
