/* Every function and variable of the run time has a name of its own in object files, so that it
   lives beside the host's C library. RT binds the plain name to it. */
#ifndef ORVIK_BIND_H
#define ORVIK_BIND_H

#define RT(name) __asm__("_R_" #name)

#ifdef __cplusplus
#define _RT_BEGIN extern "C" {
#define _RT_END }
#else
#define _RT_BEGIN
#define _RT_END
#endif

#endif
