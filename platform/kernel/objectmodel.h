// Objects of classes that describe themselves.
#pragma once
#include "platform/kernel/calls.h"
#include "platform/kernel/objectclass.h"

LAYER_CALLS_BEGIN
// Null when there is no memory.
void* QOMMalloc(size_t size);
void QOMFree(void* block);

// Makes an object, and those within it, of the bytes at an address.
void QOMInitialise(const QOMClass* type, void* address);
LAYER_CALLS_END
