// The same values in every run.
#pragma once

class Random
{
public:
    unsigned long word()
    {
        state ^= state << 13;
        state ^= state >> 7;
        state ^= state << 17;
        return state;
    }

    unsigned below(unsigned limit) { return static_cast<unsigned>((word() >> 32) % limit); }

    // Of any size, but neither infinite nor below the smallest normal value.
    double number()
    {
        for (;;) {
            unsigned long bits = word();
            double value;
            __builtin_memcpy(&value, &bits, sizeof value);
            if (__builtin_isnormal(value))
                return value;
        }
    }

private:
    unsigned long state = 88172645463325252;
};
