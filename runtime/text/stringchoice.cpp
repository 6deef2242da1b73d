// Binds the plain names to the functions for this processor's widest registers. The loader asks
// while it binds the library, before anything else of it works.
#include "runtime/text/vectorstrings.hpp"
#include <string.h>

// Sanitizer checks would call into their own runtimes, which are not set up yet when the loader
// asks.
#define BEFORE_ALL __attribute__((no_sanitize("address", "thread", "undefined")))

enum Width { SSE2, AVX2, AVX512 };

BEFORE_ALL static Width widest()
{
    // Needed here because the loader may ask before any constructor has run, and the processor's
    // features are otherwise filled in by one.
    __builtin_cpu_init();
    if (!__builtin_cpu_supports("avx2") || !__builtin_cpu_supports("bmi"))
        return SSE2;
    // The AVX-512 functions are built with these three and BMI, so all must be there; BMI has
    // passed the test above.
    bool hasMasks = __builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512vl") &&
                    __builtin_cpu_supports("bmi2");
    return hasMasks ? AVX512 : AVX2;
}

#define CHOOSE(name, variant)                                                                      \
    extern "C" BEFORE_ALL __attribute__((used)) decltype(&::name) choose_##name()                  \
    {                                                                                              \
        Width width = widest();                                                                    \
        return width == AVX512 ? avx512::variant : width == AVX2 ? avx2::variant : sse2::variant;  \
    }                                                                                              \
    decltype(::name) name __attribute__((ifunc("choose_" #name)));

// A copy that allows overlap also does all that memcpy must, so both names share one function.
CHOOSE(memcpy, memmove)
CHOOSE(memmove, memmove)
CHOOSE(memset, memset)
CHOOSE(memcmp, memcmp)
CHOOSE(memchr, memchr)
CHOOSE(strlen, strlen)
CHOOSE(strchr, strchr)
CHOOSE(strrchr, strrchr)
CHOOSE(strcmp, strcmp)
CHOOSE(strncmp, strncmp)
CHOOSE(strstr, strstr)
