#ifndef ORVIK_WCHAR_H
#define ORVIK_WCHAR_H
#include <_bind.h>
#define __need_size_t
#define __need_wchar_t
#define __need_NULL
#include <stddef.h>

#define WEOF ((wint_t)-1)

_RT_BEGIN

typedef int wint_t;

struct __file;

/* Formatted text; the forms with "ieee" know %F and read infinities and NaNs */
int fwprintf(struct __file* stream, const wchar_t* format, ...) RT(fwprintf);
int wprintf(const wchar_t* format, ...) RT(wprintf);
int swprintf(wchar_t* buffer, size_t size, const wchar_t* format, ...) RT(swprintf);
int vfwprintf(struct __file* stream, const wchar_t* format, __builtin_va_list arguments)
    RT(vfwprintf);
int vwprintf(const wchar_t* format, __builtin_va_list arguments) RT(vwprintf);
int vswprintf(wchar_t* buffer, size_t size, const wchar_t* format, __builtin_va_list arguments)
    RT(vswprintf);
int _swprintfieee(wchar_t* buffer, size_t size, const wchar_t* format, ...) RT(_swprintfieee);
int _vswprintfieee(wchar_t* buffer, size_t size, const wchar_t* format, __builtin_va_list arguments)
    RT(_vswprintfieee);
int _swprintf_ansi(wchar_t* buffer, size_t size, const wchar_t* format, ...) RT(swprintf);

int fwscanf(struct __file* stream, const wchar_t* format, ...) RT(fwscanf);
int wscanf(const wchar_t* format, ...) RT(wscanf);
int swscanf(const wchar_t* text, const wchar_t* format, ...) RT(swscanf);
int _swscanfieee(const wchar_t* text, const wchar_t* format, ...) RT(_swscanfieee);
int _swscanf_ansi(const wchar_t* text, const wchar_t* format, ...) RT(swscanf);

/* Texts to numbers */
double wcstod(const wchar_t* text, wchar_t** end) RT(wcstod);
long wcstol(const wchar_t* text, wchar_t** end, int base) RT(wcstol);
unsigned long wcstoul(const wchar_t* text, wchar_t** end, int base) RT(wcstoul);

_RT_END
#endif
