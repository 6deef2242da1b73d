/*
 * Supplies 32-byte operations that use AVX-512 mask registers to the shared include, and adds
 * loads and stores of fewer bytes.
 */
#include "runtime/text/vectorstrings.hpp"
#include <immintrin.h>
#include <stdint.h>

PROCESSOR_WITH("avx512bw,avx512vl,bmi,bmi2")

namespace avx512 {

constexpr size_t WIDTH = 32;
using Mask = uint32_t;
typedef char Bytes __attribute__((vector_size(WIDTH)));
// The mask is tested first and then counted. The compiler would move it twice for that.
static inline Mask inOneRegister(Mask mask)
{
    __asm__("" : "+r"(mask));
    return mask;
}
static inline Mask zeros(Bytes bytes)
{
    return inOneRegister(_mm256_testn_epi8_mask((__m256i)bytes, (__m256i)bytes));
}
static inline Bytes smaller(Bytes one, Bytes other)
{
    return (Bytes)_mm256_min_epu8((__m256i)one, (__m256i)other);
}

static inline Mask stops(Bytes one, Bytes other)
{
    Mask letters = _mm256_test_epi8_mask((__m256i)one, (__m256i)one);
    // The comparison counts only where one is not zero, so its complement marks differences and
    // ends.
    return ~inOneRegister(_mm256_mask_cmpeq_epi8_mask(letters, (__m256i)one, (__m256i)other));
}

#define PARTS true
// count must stay below 32, since a shift by the full width is undefined; 3 gives binary 111.
static inline Mask firstBits(size_t count) { return (Mask(1) << count) - 1; }
static inline Bytes loadPart(const char* from, size_t size)
{
    // Bytes from size on cannot fault, as the mask leaves them out, and they read as zero.
    return (Bytes)_mm256_maskz_loadu_epi8(firstBits(size), from);
}
static inline void storePart(char* to, Bytes bytes, size_t size)
{
    _mm256_mask_storeu_epi8(to, firstBits(size), (__m256i)bytes);
}

#include "runtime/text/vectorstrings.inc"
}

ANY_PROCESSOR
