// Arrays that are built and destroyed by calls.
#include "platform/kernel/objectmodel.h"
#include <exception>
#include <limits.h>
#include <qom.h>
#include <stdint.h>
#include <stdlib.h>

struct ArrayHeader
{
    int32_t count;
    uint32_t mark;
};
constexpr uint32_t ARRAY_MARK = 0x1010BEEF;

static char* element(void* first, size_t index, size_t size)
{
    return static_cast<char*>(first) + index * size;
}

static void* putHeader(void* place, int count)
{
    auto* header = static_cast<ArrayHeader*>(place);
    *header = {count, ARRAY_MARK};
    return header + 1;
}

// The last comes first. When a destructor throws, the others still run and the exception goes on; a
// second one ends the program.
static void destroyAll(void* first, int count, size_t size, __VecDestructor destroy)
{
    struct Rest
    {
        void* first;
        int count;
        size_t size;
        __VecDestructor destroy;
        void run()
        {
            while (count > 0)
                destroy(element(first, --count, size), 2, 0);
        }
        ~Rest() { run(); }
    } rest{first, count, size, destroy};
    rest.run();
}

// An element that cannot be built takes those before it along.
template <class Build>
static void buildAll(void* first, int count, size_t size, __VecDestructor destroy, Build build)
{
    int built = 0;
    try {
        for (; built < count; ++built)
            build(built);
    } catch (...) {
        if (destroy)
            [&]() noexcept { destroyAll(first, built, size, destroy); }();
        throw;
    }
}

static void constructAll(void* first, int count, size_t size, __VecConstructor construct,
                         __VecDestructor destroy)
{
    if (construct)
        buildAll(first, count, size, destroy,
                 [&](int index) { construct(element(first, index, size)); });
}

void* __vec__new2(void* place, int count, size_t size, __VecConstructor construct,
                  __VecDestructor destroy, __VecAllocate allocate, __VecFree release)
{
    if (count < 0)
        return place;
    size_t bytes;
    if (__builtin_mul_overflow(count, size, &bytes) || bytes > SIZE_MAX - sizeof(ArrayHeader))
        return nullptr;
    if (destroy)
        bytes += sizeof(ArrayHeader);

    void* block = place ? place : allocate(bytes);
    if (!block)
        return nullptr;
    void* first = destroy ? putHeader(block, count) : block;
    try {
        constructAll(first, count, size, construct, destroy);
    } catch (...) {
        if (!place)
            release(block, bytes);
        throw;
    }
    return first;
}

void* __vec__new__place(void* place, int count, size_t size, __VecConstructor construct,
                        __VecDestructor destroy)
{
    if (!place)
        return nullptr;
    void* first = putHeader(place, count);
    constructAll(first, count, size, construct, destroy);
    return first;
}

template <class Release>
static void destroyArray(void* first, int count, size_t size, __VecDestructor destroy,
                         Release release)
{
    if (!first)
        return;
    ArrayHeader* header = nullptr;
    if (count == -1) {
        header = static_cast<ArrayHeader*>(first) - 1;
        if (header->mark != ARRAY_MARK)
            return;
        count = header->count;
    }
    try {
        if (destroy)
            destroyAll(first, count, size, destroy);
    } catch (...) {
        if (header)
            release(header);
        throw;
    }
    if (header)
        release(header);
}

void __vec__delete2(void* first, int count, size_t size, __VecDestructor destroy, __VecFree release)
{
    destroyArray(first, count, size, destroy, [&](void* block) { release(block, 0); });
}

void __vec__debug__delete2(void* first, int count, size_t size, const char* file, size_t line,
                           __VecDestructor destroy, void (*release)(void*, const char*, size_t))
{
    destroyArray(first, count, size, destroy, [&](void* block) { release(block, file, line); });
}

void __vec__copy(void* to, const void* from, int count, size_t size,
                 void (*copy)(void* to, const void* from), __VecDestructor destroy)
{
    buildAll(to, count, size, destroy, [&](int index) {
        copy(element(to, index, size), element(const_cast<void*>(from), index, size));
    });
}

static void constructObjects(void* first, int count, size_t size, __VecConstructor construct,
                             __VecDestructor destroy, const QOMClass* type)
{
    if (construct)
        buildAll(first, count, size, destroy, [&](int index) {
            QOMInitialise(type, element(first, index, size));
            construct(element(first, index, size));
        });
}

void* __vec__new__qom(void* place, int count, size_t size, __VecConstructor construct,
                      __VecDestructor destroy, const QOMClass* type)
{
    if (!place)
        return nullptr;
    void* first = putHeader(place, count);
    constructObjects(first, count, size, construct, destroy, type);
    return first;
}

void* __vec__new__place__qom(void* place, int count, size_t size, __VecConstructor construct,
                             __VecDestructor destroy, const QOMClass* type)
{
    if (place)
        constructObjects(place, count, size, construct, destroy, type);
    return place;
}

void __vec__copy__qom(void* to, const void* from, int count, size_t size,
                      void (*copy)(void* to, const void* from), __VecDestructor destroy,
                      const QOMClass* type)
{
    buildAll(to, count, size, destroy, [&](int index) {
        QOMInitialise(type, element(to, index, size));
        copy(element(to, index, size), element(const_cast<void*>(from), index, size));
    });
}

void __vec__assign(void* to, const void* from, int count, size_t size,
                   void (*assign)(void* to, const void* from, int unused))
{
    for (int index = 0; index < count; ++index)
        assign(element(to, index, size), element(const_cast<void*>(from), index, size), 0);
}

void __PureVirtualCalled() { abort(); }
