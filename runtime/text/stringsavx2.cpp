#include "runtime/text/vectorstrings.hpp"
#include <stdint.h>

#pragma GCC push_options
#pragma GCC target("avx2,bmi")

namespace avx2 {

constexpr size_t WIDTH = 32;
using Mask = uint32_t;
typedef char Bytes __attribute__((vector_size(WIDTH)));
static inline Mask zeros(Bytes bytes)
{
    return __builtin_ia32_pmovmskb256((Bytes)(bytes == Bytes{}));
}
static inline Bytes smaller(Bytes one, Bytes other)
{
    return (Bytes)__builtin_ia32_pminub256(one, other);
}

static inline Mask stops(Bytes one, Bytes other)
{
    return zeros(smaller(one, (Bytes)(one == other)));
}

#define PARTS false
static inline Bytes loadPart(const char*, size_t) { return Bytes{}; }
static inline void storePart(char*, Bytes, size_t) {}

#include "runtime/text/vectorstrings.inc"
}

#pragma GCC pop_options
