// A number as text, for messages: made without the heap and the formatting engine, so that it works
// when a program has just failed.
#pragma once
#include <stdint.h>

class NumberText
{
public:
    static NumberText decimal(uint64_t number)
    {
        NumberText text;
        do
            text.putFirst('0' + number % 10);
        while (number /= 10);
        return text;
    }
    // Upper case, with leading zeros up to the width.
    static NumberText hex(uint64_t number, int width)
    {
        NumberText text;
        for (; width > 0 || number; --width, number >>= 4)
            text.putFirst("0123456789ABCDEF"[number & 15]);
        return text;
    }
    static NumberText address(const void* address)
    {
        NumberText text = hex(reinterpret_cast<uintptr_t>(address), 8);
        text.putFirst('x');
        text.putFirst('0');
        return text;
    }
    static NumberText unknown(int width)
    {
        NumberText text;
        while (width--)
            text.putFirst('?');
        return text;
    }
    operator const char*() const { return digits + first; }

private:
    void putFirst(char digit) { digits[--first] = digit; }
    char digits[24] = {};
    uint8_t first = sizeof digits - 1;
};
