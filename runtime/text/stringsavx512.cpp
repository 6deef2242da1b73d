#include "runtime/text/vectorstrings.hpp"
#include <stdint.h>

#pragma GCC push_options
#pragma GCC target("avx512bw,avx512vl,bmi,bmi2")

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
    return inOneRegister(__builtin_ia32_ptestnmb256(bytes, bytes, -1));
}
static inline Bytes smaller(Bytes one, Bytes other)
{
    return (Bytes)__builtin_ia32_pminub256_mask(one, other, one, -1);
}

static inline Mask stops(Bytes one, Bytes other)
{
    Mask letters = __builtin_ia32_ptestmb256(one, one, -1);
    return ~inOneRegister(__builtin_ia32_pcmpeqb256_mask(one, other, letters));
}

#define PARTS true
static inline Mask firstBits(size_t count) { return (Mask(1) << count) - 1; }
static inline Bytes loadPart(const char* from, size_t size)
{
    return (Bytes)__builtin_ia32_loaddquqi256_mask(from, Bytes{}, firstBits(size));
}
static inline void storePart(char* to, Bytes bytes, size_t size)
{
    __builtin_ia32_storedquqi256_mask(to, bytes, firstBits(size));
}

#include "runtime/text/vectorstrings.inc"
}

#pragma GCC pop_options
