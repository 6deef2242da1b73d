// Checks made for the debug functions. A fault is told and ends the program.
#pragma once
#include "runtime/memory/heap.hpp"
#include "runtime/memory/heapfault.hpp"

void checkAlways(CrtHeap* heap, const SourcePlace& call);
// As often as KWT7_HEAP_SKIP asks for.
void checkAtCall(CrtHeap* heap, const SourcePlace& call);
// The block behind a program's pointer.
Block* checkedBlock(const void* memory, const SourcePlace& call);
