#ifndef ORVIK_WCHAR_H
#define ORVIK_WCHAR_H
#include <_bind.h>
#define __need_size_t
#define __need_wchar_t
#define __need_NULL
#include <stddef.h>

#define WEOF ((wint_t)-1)
#ifndef WCHAR_MAX
#define WCHAR_MIN 0
#define WCHAR_MAX __WCHAR_MAX__
#endif

_RT_BEGIN

typedef __WINT_TYPE__ wint_t;

/* Where a conversion stands within a character */
typedef struct
{
    unsigned short count;
    char bytes[4];
} mbstate_t;

struct __file;
struct tm;

/* Characters and lines of streams */
wint_t fgetwc(struct __file* stream) RT(fgetwc);
wint_t getwc(struct __file* stream) RT(getwc);
wint_t getwchar(void) RT(getwchar);
wint_t ungetwc(wint_t character, struct __file* stream) RT(ungetwc);
wint_t fputwc(wchar_t character, struct __file* stream) RT(fputwc);
wint_t putwc(wchar_t character, struct __file* stream) RT(putwc);
wint_t putwchar(wchar_t character) RT(putwchar);
wchar_t* fgetws(wchar_t* line, int size, struct __file* stream) RT(fgetws);
int fputws(const wchar_t* text, struct __file* stream) RT(fputws);
int fwide(struct __file* stream, int mode) RT(fwide);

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

/* Texts */
size_t wcslen(const wchar_t* text) RT(wcslen);
wchar_t* wcscpy(wchar_t* to, const wchar_t* from) RT(wcscpy);
wchar_t* wcsncpy(wchar_t* to, const wchar_t* from, size_t size) RT(wcsncpy);
wchar_t* wcscat(wchar_t* text, const wchar_t* added) RT(wcscat);
wchar_t* wcsncat(wchar_t* text, const wchar_t* added, size_t most) RT(wcsncat);
int wcscmp(const wchar_t* one, const wchar_t* other) RT(wcscmp);
int wcsncmp(const wchar_t* one, const wchar_t* other, size_t most) RT(wcsncmp);
wchar_t* wcschr(const wchar_t* text, wchar_t character) RT(wcschr);
wchar_t* wcsrchr(const wchar_t* text, wchar_t character) RT(wcsrchr);
wchar_t* wcsstr(const wchar_t* text, const wchar_t* part) RT(wcsstr);
wchar_t* wcswcs(const wchar_t* text, const wchar_t* part) RT(wcsstr);
wchar_t* wcspbrk(const wchar_t* text, const wchar_t* characters) RT(wcspbrk);
size_t wcsspn(const wchar_t* text, const wchar_t* characters) RT(wcsspn);
size_t wcscspn(const wchar_t* text, const wchar_t* characters) RT(wcscspn);
wchar_t* wcstok(wchar_t* text, const wchar_t* separators, wchar_t** rest) RT(wcstok);

/* Arrays of wide characters */
wchar_t* wmemcpy(wchar_t* to, const wchar_t* from, size_t count) RT(wmemcpy);
wchar_t* wmemmove(wchar_t* to, const wchar_t* from, size_t count) RT(wmemmove);
wchar_t* wmemset(wchar_t* to, wchar_t value, size_t count) RT(wmemset);
int wmemcmp(const wchar_t* one, const wchar_t* other, size_t count) RT(wmemcmp);
wchar_t* wmemchr(const wchar_t* array, wchar_t value, size_t count) RT(wmemchr);

/* Bytes to characters and back, in the locale's code set */
wint_t btowc(int byte) RT(btowc);
int wctob(wint_t character) RT(wctob);
int mbsinit(const mbstate_t* state) RT(mbsinit);
size_t mbrlen(const char* text, size_t size, mbstate_t* state) RT(mbrlen);
size_t mbrtowc(wchar_t* character, const char* text, size_t size, mbstate_t* state) RT(mbrtowc);
size_t wcrtomb(char* text, wchar_t character, mbstate_t* state) RT(wcrtomb);
size_t mbsrtowcs(wchar_t* to, const char** from, size_t size, mbstate_t* state) RT(mbsrtowcs);
size_t wcsrtombs(char* to, const wchar_t** from, size_t size, mbstate_t* state) RT(wcsrtombs);
/* Columns on a screen; -1 for what is not printed */
int wcwidth(wchar_t character) RT(wcwidth);
int wcswidth(const wchar_t* text, size_t most) RT(wcswidth);

/* The locale's order and its dates */
int wcscoll(const wchar_t* one, const wchar_t* other) RT(wcscoll);
size_t wcsxfrm(wchar_t* to, const wchar_t* from, size_t size) RT(wcsxfrm);
size_t wcsftime(wchar_t* text, size_t size, const wchar_t* format, const struct tm* time)
    RT(wcsftime);

/* Texts to numbers */
double wcstod(const wchar_t* text, wchar_t** end) RT(wcstod);
long wcstol(const wchar_t* text, wchar_t** end, int base) RT(wcstol);
unsigned long wcstoul(const wchar_t* text, wchar_t** end, int base) RT(wcstoul);

_RT_END
#endif
