#include "runtime/memory/heap.hpp"
#include "runtime/memory/heappages.hpp"

constinit CrtHeap tiledHeap = {
    .signature = CrtHeap::SOUND,
    .tiled = true,
    .getmore = getHeapPages,
    .release = freeHeapPages,
    .endSignature = CrtHeap::SOUND,
};

void* _tmalloc(size_t size) { return _umalloc(&tiledHeap, size); }
void* _tcalloc(size_t count, size_t size) { return _ucalloc(&tiledHeap, count, size); }
void* _trealloc(void* block, size_t size) { return block ? realloc(block, size) : _tmalloc(size); }
void _tfree(void* block) { free(block); }
int _theapmin() { return _uheapmin(&tiledHeap); }
