#include "runtime/text/hashsearch.hpp"
#include <stdint.h>
#include <string.h>

template <class Character>
static const Character* find(const Character* text, const Character* part, size_t length)
{
    constexpr uint64_t FACTOR = 0x9E3779B97F4A7C15;
    uint64_t wanted = 0, hash = 0, leaving = 1;
    for (size_t i = 0; i < length; ++i) {
        if (!text[i])
            return nullptr;
        wanted = wanted * FACTOR + part[i];
        hash = hash * FACTOR + text[i];
        leaving *= FACTOR;
    }
    while (hash != wanted || memcmp(text, part, length * sizeof *text)) {
        if (!text[length])
            return nullptr;
        hash = hash * FACTOR + text[length] - leaving * *text;
        ++text;
    }
    return text;
}

const char* findByHash(const char* text, const char* part, size_t length)
{
    return find(text, part, length);
}
const wchar_t* findByHash(const wchar_t* text, const wchar_t* part, size_t length)
{
    return find(text, part, length);
}
