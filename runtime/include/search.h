/* Searching arrays that are in no order. */
#ifndef ORVIK_SEARCH_H
#define ORVIK_SEARCH_H
#include <stdlib.h>
_RT_BEGIN

/* The first equal element, or null. */
void* _lfind(const void* key, const void* elements, size_t* count, size_t size, _compare_t compare)
    _RT(_lfind);
/* Adds the key at the end when there is none; the array must have room for it. */
void* _lsearch(const void* key, void* elements, size_t* count, size_t size, _compare_t compare)
    _RT(_lsearch);

_RT_END
#endif
