/*
 * Unpacks zlib data and reports whether exactly the expected number of bytes came out.
 */
#include "platform/graphics/deflate.h"
#include <zlib.h>

bool unpackDeflated(const uint8_t* packed, size_t packedLength, uint8_t* bytes, size_t length)
{
    uLongf unpacked = length;
    uncompress(bytes, &unpacked, packed, packedLength);
    return unpacked == length;
}
