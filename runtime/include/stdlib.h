#ifndef ORVIK_STDLIB_H
#define ORVIK_STDLIB_H
#include <_bind.h>
#include <stddef.h>
_RT_BEGIN

#define EXIT_SUCCESS 0
#define EXIT_FAILURE 1

/* Ending the program */
void exit(int status) RT(exit) __attribute__((__noreturn__));
void _exit(int status) RT(_exit) __attribute__((__noreturn__));
void abort(void) RT(abort) __attribute__((__noreturn__));
int atexit(void (*function)(void)) RT(atexit);
typedef int (*_onexit_t)(void);
_onexit_t _onexit(_onexit_t function) RT(_onexit);
/* Without the functions that atexit has registered. */
void _terminate(int status) RT(_terminate) __attribute__((__noreturn__));

/* Memory */
void* malloc(size_t size) RT(malloc) __attribute__((__malloc__));
void* calloc(size_t count, size_t size) RT(calloc) __attribute__((__malloc__));
void* realloc(void* block, size_t size) RT(realloc);
void free(void* block) RT(free);
void* _debug_malloc(size_t size, const char* file, size_t line) RT(_debug_malloc);
void _debug_free(void* block, const char* file, size_t line) RT(_debug_free);

/* Texts to numbers; the forms with "ieee" also read infinities and NaNs */
int atoi(const char* text) RT(atoi);
long atol(const char* text) RT(atol);
double atof(const char* text) RT(atof);
double _atofieee(const char* text) RT(_atofieee);
long double _atold(const char* text) RT(_atold);
long strtol(const char* text, char** end, int base) RT(strtol);
unsigned long strtoul(const char* text, char** end, int base) RT(strtoul);
double strtod(const char* text, char** end) RT(strtod);
double _strtodieee(const char* text, char** end) RT(_strtodieee);
long double strtold(const char* text, char** end) RT(strtold);

/* Numbers to texts */
char* _itoa(int value, char* buffer, int base) RT(_itoa);
char* _ltoa(long value, char* buffer, int base) RT(_ltoa);
char* _ultoa(unsigned long value, char* buffer, int base) RT(_ultoa);
char* _ecvt(double value, int digits, int* point, int* negative) RT(_ecvt);
char* _fcvt(double value, int digits, int* point, int* negative) RT(_fcvt);
char* _gcvt(double value, int digits, char* buffer) RT(_gcvt);

/* Bytes to wide characters and back, in the locale's code set */
#define MB_CUR_MAX ((size_t)_mb_cur_max)
extern int _mb_cur_max RT(_mb_cur_max);
int mblen(const char* text, size_t size) RT(mblen);
int mbtowc(wchar_t* character, const char* text, size_t size) RT(mbtowc);
int wctomb(char* text, wchar_t character) RT(wctomb);
size_t mbstowcs(wchar_t* to, const char* from, size_t size) RT(mbstowcs);
size_t wcstombs(char* to, const wchar_t* from, size_t size) RT(wcstombs);
int _csid(const char* text) RT(_csid); /* the code set that a character belongs to */
int _wcsid(wchar_t character) RT(_wcsid);

/* Whole numbers */
typedef struct
{
    int quot;
    int rem;
} div_t;
typedef struct
{
    long quot;
    long rem;
} ldiv_t;
int abs(int value) RT(abs) __attribute__((__const__));
long labs(long value) RT(labs) __attribute__((__const__));
div_t div(int dividend, int divisor) RT(div) __attribute__((__const__));
ldiv_t ldiv(long dividend, long divisor) RT(ldiv) __attribute__((__const__));

/* Searching and sorting. Equal elements end up in any order. */
typedef int (*_compare_t)(const void* one, const void* other);
void qsort(void* elements, size_t count, size_t size, _compare_t compare) RT(qsort);
void* bsearch(const void* key, const void* elements, size_t count, size_t size, _compare_t compare)
    RT(bsearch);

/* Random numbers. Each thread has a sequence of its own, which starts from the seed 1. */
#define RAND_MAX 32767
int rand(void) RT(rand);
void srand(unsigned seed) RT(srand);

/* Environment */
char* getenv(const char* name) RT(getenv);
/* "NAME=value", which becomes part of the environment as it is, or "NAME" to remove it. */
int _putenv(char* entry) RT(_putenv);
/* Looks in the current directory, then in those that the variable lists. The result has 260 bytes;
   it is empty when the file was not found. */
void _searchenv(const char* file, const char* variable, char* result) RT(_searchenv);
extern char** _environ RT(_environ);

/* Runs a command in the shell; answers its exit code, or 99 when it ended abnormally. Without a
   command: whether there is a shell. */
int system(const char* command) RT(system);

/* Paths. The directory ends in a separator, the extension begins with its dot. Parts that are null
   are left out. */
#define _MAX_PATH 4096
#define _MAX_DRIVE 3
#define _MAX_DIR 4096
#define _MAX_FNAME 4096
#define _MAX_EXT 4096
void _splitpath(const char* path, char* drive, char* directory, char* name, char* extension)
    RT(_splitpath);
void _makepath(char* path, const char* drive, const char* directory, const char* name,
               const char* extension) RT(_makepath);
/* The full path, with a drive letter and backslashes. Without a buffer, the caller frees the
 * result.
 */
char* _fullpath(char* buffer, const char* path, size_t size) RT(_fullpath);

/* The platform's version */
extern unsigned char _osmajor RT(_osmajor);
extern unsigned char _osminor RT(_osminor);

/* The file handle that the run time writes its own messages to; answers the one in force. */
int _set_crt_msg_handle(int handle) RT(_set_crt_msg_handle);

_RT_END
#endif
