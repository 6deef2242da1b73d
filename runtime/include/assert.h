/* Without a guard: each inclusion follows NDEBUG anew. */
#include <_bind.h>

_RT_BEGIN
void _assert(const char* expression, const char* file, int line) _RT(_assert)
    __attribute__((__noreturn__));
_RT_END

#undef assert
#ifdef NDEBUG
#define assert(expression) ((void)0)
#else
#define assert(expression) ((expression) ? (void)0 : _assert(#expression, __FILE__, __LINE__))
#endif
#if !defined(__cplusplus) && __STDC_VERSION__ >= 201112L
#undef static_assert
#define static_assert _Static_assert
#endif
