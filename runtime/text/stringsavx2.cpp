/*
 * Supplies the 32-byte AVX2 operations for the functions of the shared include, with bit n of a
 * mask standing for byte n.
 */
#include "runtime/text/vectorstrings.hpp"
#include <immintrin.h>
#include <stdint.h>

PROCESSOR_WITH("avx2,bmi")

namespace avx2 {

constexpr size_t WIDTH = 32;
using Mask = uint32_t;
typedef char Bytes __attribute__((vector_size(WIDTH)));
static inline Mask zeros(Bytes bytes) { return _mm256_movemask_epi8((__m256i)(bytes == Bytes{})); }
static inline Bytes smaller(Bytes one, Bytes other)
{
    return (Bytes)_mm256_min_epu8((__m256i)one, (__m256i)other);
}

static inline Mask stops(Bytes one, Bytes other)
{
    // Equality gives 255, which keeps the byte, and difference gives 0, so bits mark differences
    // and common ends.
    return zeros(smaller(one, (Bytes)(one == other)));
}

#define PARTS false
static inline Bytes loadPart(const char*, size_t) { return Bytes{}; }
static inline void storePart(char*, Bytes, size_t) {}

#include "runtime/text/vectorstrings.inc"
}

ANY_PROCESSOR
