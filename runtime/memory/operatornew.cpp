#include "runtime/core/crtlocaldata.hpp"
#include "runtime/memory/newhandler.hpp"
#include <new.h>
#include <stdint.h>
#include <stdlib.h>

new_handler set_new_handler(new_handler handler) { return std::set_new_handler(handler); }

new_handler _set_mt_new_handler(new_handler handler)
{
    new_handler previous = crtLocal.newHandler;
    crtLocal.newHandler = handler;
    return previous;
}

void callNewHandler()
{
    new_handler handler = crtLocal.newHandler ? crtLocal.newHandler : std::get_new_handler();
    if (!handler)
        throw std::bad_alloc();
    handler();
}

// Weak, so that all forms reach a program's own where it replaces only some.
#define REPLACEABLE [[gnu::weak, gnu::visibility("default")]]

REPLACEABLE void* operator new(size_t size)
{
    void* block;
    while (!(block = malloc(size ? size : 1)))
        callNewHandler();
    return block;
}

REPLACEABLE void operator delete(void* block) noexcept { free(block); }

REPLACEABLE void* operator new(size_t size, const char* file, size_t line)
{
    void* block;
    while (!(block = _debug_malloc(size ? size : 1, file, line)))
        callNewHandler();
    return block;
}

REPLACEABLE void operator delete(void* block, const char* file, size_t line) noexcept
{
    if (block)
        _debug_free(block, file, line);
}

REPLACEABLE void* operator new[](size_t size) { return operator new(size); }
REPLACEABLE void operator delete[](void* block) noexcept { operator delete(block); }
REPLACEABLE void operator delete(void* block, size_t) noexcept { operator delete(block); }
REPLACEABLE void operator delete[](void* block, size_t) noexcept { operator delete[](block); }

REPLACEABLE void* operator new(size_t size, const std::nothrow_t&) noexcept
try {
    return operator new(size);
} catch (...) {
    return nullptr;
}
REPLACEABLE void* operator new[](size_t size, const std::nothrow_t&) noexcept
try {
    return operator new[](size);
} catch (...) {
    return nullptr;
}
REPLACEABLE void operator delete(void* block, const std::nothrow_t&) noexcept
{
    operator delete(block);
}
REPLACEABLE void operator delete[](void* block, const std::nothrow_t&) noexcept
{
    operator delete[](block);
}

REPLACEABLE void* operator new[](size_t size, const char* file, size_t line)
{
    return operator new(size, file, line);
}
REPLACEABLE void operator delete[](void* block, const char* file, size_t line) noexcept
{
    operator delete(block, file, line);
}

// An aligned block lies inside a larger one, whose address stands in the word before it.
REPLACEABLE void* operator new(size_t size, std::align_val_t alignment)
{
    size_t extra = static_cast<size_t>(alignment) + sizeof(void*);
    if (size > SIZE_MAX - extra)
        throw std::bad_alloc();
    void* block = operator new(size + extra);
    uintptr_t end = reinterpret_cast<uintptr_t>(block) + extra;
    auto* aligned = reinterpret_cast<void**>(end & -static_cast<uintptr_t>(alignment));
    aligned[-1] = block;
    return aligned;
}
REPLACEABLE void operator delete(void* block, std::align_val_t) noexcept
{
    if (block)
        operator delete(static_cast<void**>(block)[-1]);
}
REPLACEABLE void* operator new[](size_t size, std::align_val_t alignment)
{
    return operator new(size, alignment);
}
REPLACEABLE void operator delete[](void* block, std::align_val_t alignment) noexcept
{
    operator delete(block, alignment);
}
REPLACEABLE void operator delete(void* block, size_t, std::align_val_t alignment) noexcept
{
    operator delete(block, alignment);
}
REPLACEABLE void operator delete[](void* block, size_t, std::align_val_t alignment) noexcept
{
    operator delete[](block, alignment);
}
REPLACEABLE void* operator new(size_t size, std::align_val_t alignment,
                               const std::nothrow_t&) noexcept
try {
    return operator new(size, alignment);
} catch (...) {
    return nullptr;
}
REPLACEABLE void* operator new[](size_t size, std::align_val_t alignment,
                                 const std::nothrow_t&) noexcept
try {
    return operator new[](size, alignment);
} catch (...) {
    return nullptr;
}
REPLACEABLE void operator delete(void* block, std::align_val_t alignment,
                                 const std::nothrow_t&) noexcept
{
    operator delete(block, alignment);
}
REPLACEABLE void operator delete[](void* block, std::align_val_t alignment,
                                   const std::nothrow_t&) noexcept
{
    operator delete[](block, alignment);
}
