/* Every function and variable of the run time has a name of its own in object files, so that it
   lives beside the host's C library. _RT binds the plain name to it. */
#ifndef ORVIK_BIND_H
#define ORVIK_BIND_H

#define _RT(name) __asm__("_R_" #name)

/* Around the declarations of a header. What no header declares stays hidden in the library. */
/* clang-format off */
#ifdef __cplusplus
#define _RT_BEGIN _Pragma("GCC visibility push(default)") extern "C" {
#define _RT_END } _Pragma("GCC visibility pop")
#else
#define _RT_BEGIN _Pragma("GCC visibility push(default)")
#define _RT_END _Pragma("GCC visibility pop")
#endif
/* clang-format on */

#endif
