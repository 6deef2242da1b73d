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

namespace sse2 {
VECTOR_STRINGS
}
namespace avx2 {
VECTOR_STRINGS
}
namespace avx512 {
VECTOR_STRINGS
}
