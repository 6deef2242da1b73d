#include <search.h>
#include <string.h>

void* bsearch(const void* key, const void* elements, size_t count, size_t size, _compare_t compare)
{
    auto* first = static_cast<const char*>(elements);
    while (count) {
        const char* middle = first + count / 2 * size;
        int order = compare(key, middle);
        if (order == 0)
            return const_cast<char*>(middle);
        if (order > 0) {
            first = middle + size;
            --count;
        }
        count /= 2;
    }
    return nullptr;
}

void* _lfind(const void* key, const void* elements, size_t* count, size_t size, _compare_t compare)
{
    auto* element = static_cast<const char*>(elements);
    for (size_t left = *count; left; --left, element += size)
        if (compare(key, element) == 0)
            return const_cast<char*>(element);
    return nullptr;
}

void* _lsearch(const void* key, void* elements, size_t* count, size_t size, _compare_t compare)
{
    if (void* found = _lfind(key, elements, count, size, compare))
        return found;
    return memcpy(static_cast<char*>(elements) + (*count)++ * size, key, size);
}
