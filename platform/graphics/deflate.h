// Bytes packed by "Deflate", as PNG and TIFF files have them.
#pragma once
#include "platform/kernel/calls.h"
#include <cstddef>
#include <cstdint>

LAYER_CALLS_BEGIN

// Whether the packed bytes fill all the others. What they hold beyond is left.
bool unpackDeflated(const uint8_t* packed, size_t packedLength, uint8_t* bytes, size_t length);

LAYER_CALLS_END
