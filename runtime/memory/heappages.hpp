// Where the run time's own heaps get their memory.
#pragma once
#include <malloc.h>

void* getHeapPages(CrtHeap* heap, size_t* size, int* clean);
void freeHeapPages(CrtHeap* heap, void* memory, size_t size);
