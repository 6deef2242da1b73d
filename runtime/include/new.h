/* Allocation for C++: the handlers for memory shortage, the forms of new and delete that name the
   place in the source, and arrays built and destroyed by calls. Programs that link this run time
   have their new and delete served by its heaps. */
#ifndef ORVIK_NEW_H
#define ORVIK_NEW_H
#include <_bind.h>
#include <new>
#include <stddef.h>

_RT_BEGIN

typedef void (*new_handler)(void);

/* A thread's own handler goes before the process's. Each answers the one before. A handler that can
   free nothing throws. */
new_handler set_new_handler(new_handler handler) _RT(set_new_handler);
new_handler _set_mt_new_handler(new_handler handler) _RT(_set_mt_new_handler);

/* Arrays whose count lies in the eight bytes before the first element, when they have a destructor.
   They are no arrays of the language's own: what one kind makes, the other must not delete. */
typedef void (*__VecConstructor)(void* element);
typedef void (*__VecDestructor)(void* element, int mode, int unused);
typedef void* (*__VecAllocate)(size_t size);
typedef void (*__VecFree)(void* block, size_t size);

void* __vec__new2(void* place, int count, size_t size, __VecConstructor, __VecDestructor,
                  __VecAllocate, __VecFree) _RT(__vec__new2);
void* __vec__new__place(void* place, int count, size_t size, __VecConstructor, __VecDestructor)
    _RT(__vec__new__place);
/* Count -1 takes the count from before the first element, and frees the block. */
void __vec__delete2(void* first, int count, size_t size, __VecDestructor, __VecFree)
    _RT(__vec__delete2);
void __vec__debug__delete2(void* first, int count, size_t size, const char* file, size_t line,
                           __VecDestructor,
                           void (*free)(void* block, const char* file, size_t line))
    _RT(__vec__debug__delete2);
void __vec__copy(void* to, const void* from, int count, size_t size,
                 void (*copy)(void* to, const void* from), __VecDestructor) _RT(__vec__copy);
void __vec__assign(void* to, const void* from, int count, size_t size,
                   void (*assign)(void* to, const void* from, int unused)) _RT(__vec__assign);

/* What a pure virtual function does when it is called. */
void __PureVirtualCalled(void) _RT(__PureVirtualCalled) __attribute__((__noreturn__));

_RT_END

#pragma GCC visibility push(default)
void* operator new(size_t size, const char* file, size_t line);
void* operator new[](size_t size, const char* file, size_t line);
void operator delete(void* block, const char* file, size_t line) _GLIBCXX_USE_NOEXCEPT;
void operator delete[](void* block, const char* file, size_t line) _GLIBCXX_USE_NOEXCEPT;
inline void* operator new(size_t, const char*, size_t, void* place) { return place; }
#pragma GCC visibility pop

#endif
