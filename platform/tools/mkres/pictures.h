// Picture files, decoded.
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

// Without pels for what is no sound PNG or BMP file.
DecodedPicture decodePicture(const std::string& file);
