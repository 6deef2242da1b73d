// The functions on bytes that gain from wide registers, once for each width. Which ones the plain
// names mean is decided when the library is loaded.
#pragma once
#include "runtime/text/hashsearch.hpp"
#include <stddef.h>

#define VECTOR_STRINGS                                                                             \
    void* memmove(void* to, const void* from, size_t size);                                        \
    void* memset(void* to, int value, size_t size);                                                \
    int memcmp(const void* one, const void* other, size_t size);                                   \
    void* memchr(const void* memory, int value, size_t size);                                      \
    size_t strlen(const char* text);                                                               \
    char* strchr(const char* text, int character);                                                 \
    char* strrchr(const char* text, int character);                                                \
    int strcmp(const char* one, const char* other);                                                \
    int strncmp(const char* one, const char* other, size_t most);                                  \
    char* strstr(const char* text, const char* part);

// Between these the compiler may use more of the processor than every one has.
#define PRAGMA(text) _Pragma(#text)
#ifdef __clang__
#define PROCESSOR_WITH(features)                                                                   \
    PRAGMA(clang attribute push(__attribute__((target(features))), apply_to = function))
#define ANY_PROCESSOR PRAGMA(clang attribute pop)
#else
#define PROCESSOR_WITH(features) PRAGMA(GCC push_options) PRAGMA(GCC target(features))
#define ANY_PROCESSOR PRAGMA(GCC pop_options)
#endif

namespace sse2 {
VECTOR_STRINGS
}
namespace avx2 {
VECTOR_STRINGS
}
namespace avx512 {
VECTOR_STRINGS
}
