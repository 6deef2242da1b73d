// A bitmap's pels as programs and other processes see them: rows from the bottom up, each padded to
// four bytes, colours by table below 24 bits.
#pragma once
#include "platform/graphics/pels/picture.h"

namespace graphics {

struct PictureFormat
{
    uint32_t width, height, bits;
    uint32_t dataSize; // 0 when nobody said
};

inline uint32_t rgbOf(const BitmapColor& color)
{
    return uint32_t{color.red} << 16 | uint32_t{color.green} << 8 | color.blue;
}

// Reads any of the header forms. False for a damaged one.
bool readHeader(const void* header, PictureFormat& format);
size_t rowSize(uint32_t width, uint32_t bits);

// Rows that the data does not reach are black.
void readRows(Picture& picture, const PictureFormat& format, const void* data,
              const BitmapColor* colors);
void writeRows(const Picture& picture, int32_t first, int32_t count, uint32_t bits, void* data,
               BitmapColor* colors);

}
