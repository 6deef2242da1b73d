#pragma once
#include <stddef.h>
#include <stdint.h>

constexpr size_t PAGE = 4096;
constexpr size_t wholePages(size_t size) { return (size + PAGE - 1) & ~(PAGE - 1); }

// Takes real memory for a mapped range now. False when there is none; without this the first access
// would be a fault.
bool commitMemory(void* start, size_t size);
// Gives it back. The range stays mapped and reads as zero.
void decommitMemory(void* start, size_t size);
