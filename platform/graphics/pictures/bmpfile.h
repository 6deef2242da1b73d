// BMP files without compression, as resources and other programs have them.
#pragma once
#include <stdint.h>
#include <string>
#include <vector>

struct DecodedPicture
{
    uint32_t width = 0, height = 0;
    uint32_t bits = 24;           // 1, 4, 8 or 24: the colours that the file has room for
    std::vector<uint32_t> pels{}; // alpha, red, green, blue; the bottom row first
};

// Without pels for what is no sound file of this kind.
DecodedPicture decodeBmp(const std::string& file);
