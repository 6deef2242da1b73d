/*
 * Hands out raw memory and prepares objects in it from their class, setting up embedded parts by
 * the same recursion.
 */
#include "platform/kernel/objectmodel.h"
#include <cstdlib>
#include <cstring>

void* QOMMalloc(size_t size) { return std::malloc(size); }
void QOMFree(void* block) { std::free(block); }

void QOMInitialise(const QOMClass* type, void* address)
{
    std::memset(address, 0, type->size);
    auto* object = static_cast<QOMObject*>(address);
    object->type = type;
    for (const QOMPart* part = type->parts; part && part->type; ++part)
        QOMInitialise(part->type, static_cast<char*>(address) + part->offset);
    // Runs last, so that it finds the parts ready.
    if (type->initialise)
        type->initialise(object);
}
