/* C++ support for classes of the object model, which describe themselves as objectclass.h says:
   allocation, arrays, and objects within others. */
#ifndef ORVIK_QOM_H
#define ORVIK_QOM_H
#include <_bind.h>
#include <new.h>
#include <new>
#include <stddef.h>

struct QOMClass;
struct QOMObject;

_RT_BEGIN

/* For the use of compiled code. */
extern void* __QOMEnv _RT(__QOMEnv);

/* As their relatives in new.h. Each element is made an object of the class before its constructor
   or copy constructor runs. */
void* __vec__new__qom(void* place, int count, size_t size, __VecConstructor, __VecDestructor,
                      const QOMClass* type) _RT(__vec__new__qom);
/* Without the count before the first element. */
void* __vec__new__place__qom(void* place, int count, size_t size, __VecConstructor, __VecDestructor,
                             const QOMClass* type) _RT(__vec__new__place__qom);
void __vec__copy__qom(void* to, const void* from, int count, size_t size,
                      void (*copy)(void* to, const void* from), __VecDestructor,
                      const QOMClass* type) _RT(__vec__copy__qom);

/* Objects that a class has as members, reached through pointers in the class. */
struct __QOMMember
{
    const QOMClass* type; /* null ends a table */
    size_t offset;
    size_t pointerOffset;
    size_t count; /* of an array, else 1 */
};
struct __QOMLayout
{
    size_t size;
    size_t alignment;
    int isDone;
};
/* Places the members behind what the layout holds already, the first time. */
void __compute_embedded(struct __QOMMember* table, struct __QOMLayout* layout)
    _RT(__compute_embedded);
/* Lets the pointers of an object point at its members. */
void __setup_embedded(void* object, const struct __QOMMember* table) _RT(__setup_embedded);

/* Calls a function for each object within another, from the outside in, as an exception needs it
   that ends their lives. What is no object ends the walk. */
void __destruct_embedded(QOMObject* object, void (*destruct)(QOMObject* part))
    _RT(__destruct_embedded);

/* The delete function gets the object and its size, and before them a null pointer if the flag is
   set. */
void __deleteQomObject(QOMObject* object, void (*function)(void), int hasFirstArgument)
    _RT(__deleteQomObject);
void __wDestructQOMBase(void) _RT(__wDestructQOMBase);

_RT_END

/* new (&wheelClass) Wheel, and operator delete(wheel, &wheelClass) */
#pragma GCC visibility push(default)
void* operator new(size_t size, const QOMClass* type);
void* operator new(size_t size, const QOMClass* type, const char* file, size_t line);
void operator delete(void* object, const QOMClass* type) _GLIBCXX_USE_NOEXCEPT;
void operator delete(void* object, const QOMClass* type, const char* file,
                     size_t line) _GLIBCXX_USE_NOEXCEPT;
inline void* operator new(size_t, const QOMClass*, void* place) { return place; }
inline void* operator new(size_t, const QOMClass*, const char*, size_t, void* place)
{
    return place;
}
#pragma GCC visibility pop

#endif
