// Powers of ten with 128 significant bits.
#pragma once

struct PowerOfTen
{
    unsigned __int128 significand; // top bit set; cut, so up to 4 too small unless exact
    int exponent;                  // 10^n is significand × 2^exponent
    bool exact;
};

// For n from -5040 to 5039.
PowerOfTen powerOfTen(int n);
