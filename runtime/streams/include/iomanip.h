/* Settings that are made between the values of an output or input: cout << setw(8) << price; */
#ifndef ORVIK_IOMANIP_H
#define ORVIK_IOMANIP_H
#include <iostream.h>

template <class Argument>
struct iomanip
{
    typedef void (*Function)(ios& stream, Argument argument);
    iomanip(Function function, Argument argument) : function(function), argument(argument) {}

    Function function;
    Argument argument;
};

template <class Argument>
ostream& operator<<(ostream& stream, const iomanip<Argument>& manipulator)
{
    manipulator.function(stream, manipulator.argument);
    return stream;
}

template <class Argument>
istream& operator>>(istream& stream, const iomanip<Argument>& manipulator)
{
    manipulator.function(stream, manipulator.argument);
    return stream;
}

/* What the settings below do to a stream. */
struct iomanip_functions
{
    static void width(ios& stream, int width) { stream.width(width); }
    static void fill(ios& stream, int character) { stream.fill(static_cast<char>(character)); }
    static void precision(ios& stream, int digits) { stream.precision(digits); }
    static void setFlags(ios& stream, long bits) { stream.setf(bits); }
    static void resetFlags(ios& stream, long bits) { stream.unsetf(bits); }
    static void base(ios& stream, int base)
    {
        ios::format_flag flag = base == 8    ? ios::oct
                                : base == 10 ? ios::dec
                                : base == 16 ? ios::hex
                                             : ios::format_flag();
        stream.setf(flag, ios::basefield);
    }
};

inline iomanip<int> setw(int width) { return iomanip<int>(iomanip_functions::width, width); }
inline iomanip<int> setfill(int character)
{
    return iomanip<int>(iomanip_functions::fill, character);
}
inline iomanip<int> setprecision(int digits)
{
    return iomanip<int>(iomanip_functions::precision, digits);
}
inline iomanip<long> setiosflags(long bits)
{
    return iomanip<long>(iomanip_functions::setFlags, bits);
}
inline iomanip<long> resetiosflags(long bits)
{
    return iomanip<long>(iomanip_functions::resetFlags, bits);
}
/* 8, 10 or 16; anything else is no base: input tells by the first digits. */
inline iomanip<int> setbase(int base) { return iomanip<int>(iomanip_functions::base, base); }

#endif
