// A whole number of any size up to its capacity, for the comparisons that shorter arithmetic
// leaves undecided.
#pragma once
#include <stdint.h>

template <int CAPACITY>
class BigNumber
{
public:
    explicit BigNumber(unsigned __int128 value)
    {
        words[0] = value;
        words[1] = value >> 64;
        size = words[1] != 0 ? 2 : words[0] != 0;
    }

    void multiplyAdd(uint64_t factor, uint64_t addend)
    {
        uint64_t carry = addend;
        for (int i = 0; i < size; ++i) {
            unsigned __int128 product = static_cast<unsigned __int128>(words[i]) * factor + carry;
            words[i] = product;
            carry = product >> 64;
        }
        if (carry != 0)
            words[size++] = carry;
    }

    void multiplyByPowerOfFive(int power)
    {
        constexpr uint64_t FIVE_27 = 7450580596923828125;
        for (; power >= 27; power -= 27)
            multiplyAdd(FIVE_27, 0);
        for (; power > 0; --power)
            multiplyAdd(5, 0);
    }

    void shiftLeft(int bits)
    {
        if (size == 0)
            return;
        multiplyAdd(uint64_t{1} << bits % 64, 0);
        int moved = bits / 64;
        for (int i = size; i-- > 0;)
            words[i + moved] = words[i];
        for (int i = 0; i < moved; ++i)
            words[i] = 0;
        size += moved;
    }

    // Below, at or above 0 as this number is smaller than, equal to or larger than the other.
    int compare(const BigNumber& other) const
    {
        if (size != other.size)
            return size - other.size;
        for (int i = size; i-- > 0;) {
            if (words[i] != other.words[i])
                return words[i] < other.words[i] ? -1 : 1;
        }
        return 0;
    }

private:
    uint64_t words[CAPACITY]; // lowest first
    int size;                 // without leading zeros
};
