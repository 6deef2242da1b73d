/*
 * Handles text in 16-bit wide characters: on streams, in formatting, searching and comparing, and
 * in conversions from and to the locale's bytes. A wchar_t goes up to 0xFFFF, so a code point
 * above that cannot be a single element. The restartable conversions keep their place in an
 * mbstate_t that the caller owns; texts converted side by side need one each, zeroed before the
 * first call.
 */
#ifndef ORVIK_WCHAR_H
#define ORVIK_WCHAR_H
#if __SIZEOF_WCHAR_T__ != 2
#error "The run time's wide characters have 16 bits: compile with -fshort-wchar."
#endif
#include <_bind.h>
#define __need_size_t
#define __need_wchar_t
#define __need_NULL
#include <stddef.h>

/* Keep a result in a wint_t until it has been compared with this; where wint_t is the wider type,
   a wchar_t cuts WEOF short and the test fails. */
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

/* Declared here so that the prototypes below mean the same types as stdio.h and time.h; a struct
   first named among parameters would in C be known to that prototype alone. */
struct __file;
struct tm;

/* Characters and lines of streams */
wint_t fgetwc(struct __file* stream) _RT(fgetwc);
wint_t getwc(struct __file* stream) _RT(getwc);
wint_t getwchar(void) _RT(getwchar);
wint_t ungetwc(wint_t character, struct __file* stream) _RT(ungetwc);
wint_t fputwc(wchar_t character, struct __file* stream) _RT(fputwc);
wint_t putwc(wchar_t character, struct __file* stream) _RT(putwc);
wint_t putwchar(wchar_t character) _RT(putwchar);
wchar_t* fgetws(wchar_t* line, int size, struct __file* stream) _RT(fgetws);
int fputws(const wchar_t* text, struct __file* stream) _RT(fputws);
int fwide(struct __file* stream, int mode) _RT(fwide);

/* Formatted text; the forms with "ieee" know %F and read infinities and NaNs */
int fwprintf(struct __file* stream, const wchar_t* format, ...) _RT(fwprintf);
int wprintf(const wchar_t* format, ...) _RT(wprintf);
/* The size counts wide characters, not bytes: for wchar_t buffer[64] pass 64, as sizeof gives 128
   and would let the text run past the end. */
int swprintf(wchar_t* buffer, size_t size, const wchar_t* format, ...) _RT(swprintf);
int vfwprintf(struct __file* stream, const wchar_t* format, __builtin_va_list arguments)
    _RT(vfwprintf);
int vwprintf(const wchar_t* format, __builtin_va_list arguments) _RT(vwprintf);
int vswprintf(wchar_t* buffer, size_t size, const wchar_t* format, __builtin_va_list arguments)
    _RT(vswprintf);
int _swprintfieee(wchar_t* buffer, size_t size, const wchar_t* format, ...) _RT(_swprintfieee);
int _vswprintfieee(wchar_t* buffer, size_t size, const wchar_t* format, __builtin_va_list arguments)
    _RT(_vswprintfieee);
/* Bound to the same name as swprintf, so the two cannot differ. */
int _swprintf_ansi(wchar_t* buffer, size_t size, const wchar_t* format, ...) _RT(swprintf);

int fwscanf(struct __file* stream, const wchar_t* format, ...) _RT(fwscanf);
int wscanf(const wchar_t* format, ...) _RT(wscanf);
int swscanf(const wchar_t* text, const wchar_t* format, ...) _RT(swscanf);
int _swscanfieee(const wchar_t* text, const wchar_t* format, ...) _RT(_swscanfieee);
int _swscanf_ansi(const wchar_t* text, const wchar_t* format, ...) _RT(swscanf);

/* Texts */
size_t wcslen(const wchar_t* text) _RT(wcslen);
wchar_t* wcscpy(wchar_t* to, const wchar_t* from) _RT(wcscpy);
wchar_t* wcsncpy(wchar_t* to, const wchar_t* from, size_t size) _RT(wcsncpy);
wchar_t* wcscat(wchar_t* text, const wchar_t* added) _RT(wcscat);
wchar_t* wcsncat(wchar_t* text, const wchar_t* added, size_t most) _RT(wcsncat);
int wcscmp(const wchar_t* one, const wchar_t* other) _RT(wcscmp);
int wcsncmp(const wchar_t* one, const wchar_t* other, size_t most) _RT(wcsncmp);
wchar_t* wcschr(const wchar_t* text, wchar_t character) _RT(wcschr);
wchar_t* wcsrchr(const wchar_t* text, wchar_t character) _RT(wcsrchr);
wchar_t* wcsstr(const wchar_t* text, const wchar_t* part) _RT(wcsstr);
wchar_t* wcswcs(const wchar_t* text, const wchar_t* part) _RT(wcsstr);
wchar_t* wcspbrk(const wchar_t* text, const wchar_t* characters) _RT(wcspbrk);
size_t wcsspn(const wchar_t* text, const wchar_t* characters) _RT(wcsspn);
size_t wcscspn(const wchar_t* text, const wchar_t* characters) _RT(wcscspn);
/* The place to go on from is kept in *rest, not in the run time as with strtok, so two texts can
   be split in turns. Separators in the text are overwritten with nulls. */
wchar_t* wcstok(wchar_t* text, const wchar_t* separators, wchar_t** rest) _RT(wcstok);

/* Arrays of wide characters */
wchar_t* wmemcpy(wchar_t* to, const wchar_t* from, size_t count) _RT(wmemcpy);
wchar_t* wmemmove(wchar_t* to, const wchar_t* from, size_t count) _RT(wmemmove);
wchar_t* wmemset(wchar_t* to, wchar_t value, size_t count) _RT(wmemset);
int wmemcmp(const wchar_t* one, const wchar_t* other, size_t count) _RT(wmemcmp);
wchar_t* wmemchr(const wchar_t* array, wchar_t value, size_t count) _RT(wmemchr);

/* Bytes to characters and back, in the locale's code set */
wint_t btowc(int byte) _RT(btowc);
int wctob(wint_t character) _RT(wctob);
int mbsinit(const mbstate_t* state) _RT(mbsinit);
size_t mbrlen(const char* text, size_t size, mbstate_t* state) _RT(mbrlen);
/* Answers (size_t)-1 for bytes that form no character and (size_t)-2 for one that is not complete
   yet. Both are huge as a size_t, so test for them before moving text on by the result. */
size_t mbrtowc(wchar_t* character, const char* text, size_t size, mbstate_t* state) _RT(mbrtowc);
size_t wcrtomb(char* text, wchar_t character, mbstate_t* state) _RT(wcrtomb);
/* When there is an array to write to, *from moves along with the reading: pass a copy of a pointer
   that is needed later, as for free. */
size_t mbsrtowcs(wchar_t* to, const char** from, size_t size, mbstate_t* state) _RT(mbsrtowcs);
size_t wcsrtombs(char* to, const wchar_t** from, size_t size, mbstate_t* state) _RT(wcsrtombs);
/* Columns on a screen; -1 for what is not printed */
int wcwidth(wchar_t character) _RT(wcwidth);
int wcswidth(const wchar_t* text, size_t most) _RT(wcswidth);

/* The locale's order and its dates */
int wcscoll(const wchar_t* one, const wchar_t* other) _RT(wcscoll);
size_t wcsxfrm(wchar_t* to, const wchar_t* from, size_t size) _RT(wcsxfrm);
size_t wcsftime(wchar_t* text, size_t size, const wchar_t* format, const struct tm* time)
    _RT(wcsftime);

/* Texts to numbers */
double wcstod(const wchar_t* text, wchar_t** end) _RT(wcstod);
/* When no number could be read, *end is text itself, which tells this apart from a 0 that was
   read. */
long wcstol(const wchar_t* text, wchar_t** end, int base) _RT(wcstol);
unsigned long wcstoul(const wchar_t* text, wchar_t** end, int base) _RT(wcstoul);

_RT_END
#endif
