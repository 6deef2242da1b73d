// The order of the "C" locale, which is that of the values.
#include "runtime/locale/currentlocale.hpp"
#include <string.h>

template <class Character>
static size_t copyText(Character* to, const Character* from, size_t length, size_t size)
{
    if (!to || size == 0)
        return length;
    // Leaves room for the ending zero: "abc" with a size of 2 keeps "a", and the answer is still
    // 3, which tells the caller that it was cut.
    size_t kept = length < size ? length : size - 1;
    memcpy(to, from, kept * sizeof *to);
    // Fills all the rest, not just one place, with zeros.
    memset(to + kept, 0, (size - kept) * sizeof *to);
    return length;
}

static int compareBytes(const CollateObject*, const char* one, const char* other, int*)
{
    return strcmp(one, other);
}

static int compareWide(const CollateObject*, const wchar_t* one, const wchar_t* other, int*)
{
    return wcscmp(one, other);
}

// The key is the text itself, since strcmp() on two copies gives the same order as on the
// originals.
static size_t copyBytes(const CollateObject*, char* to, const char* from, size_t size, int*)
{
    return copyText(to, from, strlen(from), size);
}

static size_t copyWide(const CollateObject*, wchar_t* to, const wchar_t* from, size_t size, int*)
{
    return copyText(to, from, wcslen(from), size);
}

// Each value maps to itself, worked out by the compiler, so the table is ready before any code
// runs.
struct OrderOfValues
{
    constexpr OrderOfValues()
    {
        for (int i = 0; i < 256; ++i)
            values[i] = i;
    }
    uint16_t values[256];
};
static constexpr OrderOfValues order;
constinit const uint16_t* const orderOfValues = order.values;

constinit const CollateObject plainCollate = {
    .strcoll = compareBytes,
    .strxfrm = copyBytes,
    .wcscoll = compareWide,
    .wcsxfrm = copyWide,
    .order = order.values,
};
