/*
 * Supplies the 32-byte vector steps, with one mask bit for each byte, on which the string
 * functions in vectorstrings.inc are built for processors with AVX-512.
 */
#pragma GCC target("avx512bw,avx512vl,bmi,bmi2")
#include "runtime/core/vectorstrings.hpp"
#include <stdint.h>

namespace avx512 {

constexpr size_t WIDTH = 32;
using Mask = uint32_t;
typedef char Bytes __attribute__((vector_size(WIDTH)));
static inline Mask zeros(Bytes bytes) { return __builtin_ia32_ptestnmb256(bytes, bytes, -1); }
static inline Bytes smaller(Bytes one, Bytes other)
{
    return (Bytes)__builtin_ia32_pminub256_mask(one, other, one, -1);
}

#define PARTS true
// firstBits(5) is 0x1F. The count must stay below 32, because shifting a 32-bit value by its full
// width is undefined.
static inline Mask firstBits(size_t count) { return (Mask(1) << count) - 1; }
static inline Bytes loadPart(const char* from, size_t size)
{
    return (Bytes)__builtin_ia32_loaddquqi256_mask(from, Bytes{}, firstBits(size));
}
static inline void storePart(char* to, Bytes bytes, size_t size)
{
    __builtin_ia32_storedquqi256_mask(to, bytes, firstBits(size));
}

#include "runtime/core/vectorstrings.inc"
}
