// The host's heap, until ours is there.
#include <stdlib.h>

extern "C" {
// The assembler names tie these declarations to the symbols malloc, realloc and free, under C++
// names of their own.
void* hostMalloc(size_t) __asm__("malloc");
void* hostRealloc(void*, size_t) __asm__("realloc");
void hostFree(void*) __asm__("free");
}
// Weak, so that a strong definition elsewhere in the program replaces it at link time.
#define UNTIL_BUILT [[gnu::weak]]
UNTIL_BUILT void* malloc(size_t size) { return hostMalloc(size); }
UNTIL_BUILT void* realloc(void* block, size_t size) { return hostRealloc(block, size); }
UNTIL_BUILT void free(void* block) { hostFree(block); }
UNTIL_BUILT void* _debug_malloc(size_t size, const char*, size_t) { return malloc(size); }
UNTIL_BUILT void _debug_free(void* block, const char*, size_t) { free(block); }
