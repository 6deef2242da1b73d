// Objects of the object model, alone and within others.
#include "platform/kernel/objectmodel.h"
#include "runtime/memory/newhandler.hpp"
#include <qom.h>

void* __QOMEnv = nullptr;

void* operator new(size_t size, const QOMClass*)
{
    void* block;
    while (!(block = QOMMalloc(size ? size : 1)))
        callNewHandler();
    return block;
}
void* operator new(size_t size, const QOMClass* type, const char*, size_t)
{
    return operator new(size, type);
}
void operator delete(void* object, const QOMClass*) noexcept { QOMFree(object); }
void operator delete(void* object, const QOMClass*, const char*, size_t) noexcept
{
    QOMFree(object);
}

static char* at(void* object, size_t offset) { return static_cast<char*>(object) + offset; }

void __compute_embedded(__QOMMember* table, __QOMLayout* layout)
{
    if (layout->isDone)
        return;
    for (__QOMMember* member = table; member->type; ++member) {
        const size_t alignment = member->type->alignment;
        member->offset = (layout->size + alignment - 1) / alignment * alignment;
        layout->size = member->offset + member->count * member->type->size;
        if (layout->alignment < alignment)
            layout->alignment = alignment;
    }
    layout->isDone = true;
}

void __setup_embedded(void* object, const __QOMMember* table)
{
    for (const __QOMMember* member = table; member->type; ++member)
        *reinterpret_cast<void**>(at(object, member->pointerOffset)) = at(object, member->offset);
}

// False when something was no object.
static bool destructParts(QOMObject* object, void (*destruct)(QOMObject*))
{
    if (!object->type)
        return false;
    for (const QOMPart* part = object->type->parts; part && part->type; ++part) {
        auto* inner = reinterpret_cast<QOMObject*>(at(object, part->offset));
        if (inner->type != part->type)
            return false;
        destruct(inner);
        if (!destructParts(inner, destruct))
            return false;
    }
    return true;
}

void __destruct_embedded(QOMObject* object, void (*destruct)(QOMObject*))
{
    destructParts(object, destruct);
}

void __deleteQomObject(QOMObject* object, void (*function)(), int hasFirstArgument)
{
    if (!object)
        return;
    size_t size = object->type->size;
    if (hasFirstArgument)
        reinterpret_cast<void (*)(void*, QOMObject*, size_t)>(function)(nullptr, object, size);
    else
        reinterpret_cast<void (*)(QOMObject*, size_t)>(function)(object, size);
}

void __wDestructQOMBase() {}
