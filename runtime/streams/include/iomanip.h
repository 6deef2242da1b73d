/* Settings that are made between the values of an output or input: cout << setw(8) << price; */
#ifndef ORVIK_IOMANIP_H
#define ORVIK_IOMANIP_H
#include <iostream.h>

template <class Argument>
struct iomanip
{
    void (*function)(ios& stream, Argument argument);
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

inline iomanip<int> setw(int width)
{
    return {[](ios& stream, int width) { stream.width(width); }, width};
}
inline iomanip<int> setfill(int character)
{
    return {[](ios& stream, int character) { stream.fill(static_cast<char>(character)); },
            character};
}
inline iomanip<int> setprecision(int digits)
{
    return {[](ios& stream, int digits) { stream.precision(digits); }, digits};
}
inline iomanip<long> setiosflags(long bits)
{
    return {[](ios& stream, long bits) { stream.setf(bits); }, bits};
}
inline iomanip<long> resetiosflags(long bits)
{
    return {[](ios& stream, long bits) { stream.unsetf(bits); }, bits};
}
/* 8, 10 or 16; anything else is no base: input tells by the first digits. */
inline iomanip<int> setbase(int base)
{
    return {[](ios& stream, int base) {
                stream.setf(base == 8    ? ios::oct
                            : base == 10 ? ios::dec
                            : base == 16 ? ios::hex
                                         : 0L,
                            ios::basefield);
            },
            base};
}

#endif
