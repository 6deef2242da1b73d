/* Throwing and catching C++ exceptions by calls, for code that knows a type only by its name. What
   is thrown here is caught by catch clauses, and the reverse.

     __Throw(&__throwInfo<Problem>, &problem);

     try { ... } catch (...) {
         if (void* problem = __CatchMatch("R7Problem")) { ...; __CleanupCatch(); }
         else __ReThrow(0);
     }
*/
#ifndef ORVIK_THROW_H
#define ORVIK_THROW_H
#include <_bind.h>
#include <new>
#include <stddef.h>
#include <typeinfo>

struct __ThrowInfo
{
    size_t size;
    const std::type_info* type;
    void (*copy)(void* to, const void* from);
    void (*destroy)(void* object);
};

template <class T>
inline constexpr __ThrowInfo __throwInfo = {
    sizeof(T), &typeid(T),
    [](void* to, const void* from) { new (to) T(*static_cast<const T*>(from)); },
    [](void* object) { static_cast<T*>(object)->~T(); }};

_RT_BEGIN

/* Throws a copy of the object. */
void __Throw(const __ThrowInfo* info, const void* object) _RT(__Throw)
    __attribute__((__noreturn__));

/* Passes the exception being handled on, by a "throw;" (1) or because no clause fitted (0). Without
   one the program ends. */
void __ReThrow(int explicitly) _RT(__ReThrow) __attribute__((__noreturn__));

/* The part of the exception being handled that a catch clause of the type takes, or null. The type:
   R for a reference, P for a pointer, C for const, V for volatile, then the name as type_info has
   it. For a pointer the answer is the address of the pointer. */
void* __CatchMatch(const char* type) _RT(__CatchMatch);

/* Ends the use of what __CatchMatch answered; the exception itself goes with its catch clause. */
void __CleanupCatch(void) _RT(__CleanupCatch);

/* The address of a word with the address of the exception being handled; it holds null outside of
   catch clauses. */
void** __CurrentException(void) _RT(__CurrentException);

_RT_END
#endif
