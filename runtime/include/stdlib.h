#ifndef ORVIK_STDLIB_H
#define ORVIK_STDLIB_H
#include <_bind.h>
#define __need_size_t
#define __need_wchar_t
#define __need_NULL
#include <stddef.h>
_RT_BEGIN

#define EXIT_SUCCESS 0
#define EXIT_FAILURE 1

/* Ending the program. exit first runs the functions that atexit has registered, the last one first.
   They can save the user's work: Ctrl-C, Ctrl-Break, requests to end the program, and other threads
   that call exit wait until the program has ended, at most 10 seconds from the first exit on. */
void exit(int status) _RT(exit) __attribute__((__noreturn__));
void _exit(int status) _RT(_exit) __attribute__((__noreturn__));
void abort(void) _RT(abort) __attribute__((__noreturn__));
int atexit(void (*function)(void)) _RT(atexit);
typedef int (*_onexit_t)(void);
_onexit_t _onexit(_onexit_t function) _RT(_onexit);
/* Without the functions that atexit has registered, or at once when they are running. */
void _terminate(int status) _RT(_terminate) __attribute__((__noreturn__));

/* Memory */
void* malloc(size_t size) _RT(malloc) __attribute__((__malloc__));
void* calloc(size_t count, size_t size) _RT(calloc) __attribute__((__malloc__));
void* realloc(void* block, size_t size) _RT(realloc);
void free(void* block) _RT(free);
void* _debug_malloc(size_t size, const char* file, size_t line) _RT(_debug_malloc);
void _debug_free(void* block, const char* file, size_t line) _RT(_debug_free);

/* Texts to numbers; the forms with "ieee" also read infinities and NaNs */
int atoi(const char* text) _RT(atoi);
long atol(const char* text) _RT(atol);
double atof(const char* text) _RT(atof);
double _atofieee(const char* text) _RT(_atofieee);
long double _atold(const char* text) _RT(_atold);
long strtol(const char* text, char** end, int base) _RT(strtol);
unsigned long strtoul(const char* text, char** end, int base) _RT(strtoul);
double strtod(const char* text, char** end) _RT(strtod);
double _strtodieee(const char* text, char** end) _RT(_strtodieee);
long double strtold(const char* text, char** end) _RT(strtold);

/* Numbers to texts */
char* _itoa(int value, char* buffer, int base) _RT(_itoa);
char* _ltoa(long value, char* buffer, int base) _RT(_ltoa);
char* _ultoa(unsigned long value, char* buffer, int base) _RT(_ultoa);
char* _ecvt(double value, int digits, int* point, int* negative) _RT(_ecvt);
char* _fcvt(double value, int digits, int* point, int* negative) _RT(_fcvt);
char* _gcvt(double value, int digits, char* buffer) _RT(_gcvt);

/* Bytes to wide characters and back, in the locale's code set */
#define MB_CUR_MAX ((size_t)_mb_cur_max)
extern int _mb_cur_max _RT(_mb_cur_max);
int mblen(const char* text, size_t size) _RT(mblen);
int mbtowc(wchar_t* character, const char* text, size_t size) _RT(mbtowc);
int wctomb(char* text, wchar_t character) _RT(wctomb);
size_t mbstowcs(wchar_t* to, const char* from, size_t size) _RT(mbstowcs);
size_t wcstombs(char* to, const wchar_t* from, size_t size) _RT(wcstombs);
int _csid(const char* text) _RT(_csid); /* the code set that a character belongs to */
int _wcsid(wchar_t character) _RT(_wcsid);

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
int abs(int value) _RT(abs) __attribute__((__const__));
long labs(long value) _RT(labs) __attribute__((__const__));
div_t div(int dividend, int divisor) _RT(div) __attribute__((__const__));
ldiv_t ldiv(long dividend, long divisor) _RT(ldiv) __attribute__((__const__));

/* Searching and sorting. Equal elements end up in any order. */
typedef int (*_compare_t)(const void* one, const void* other);
void qsort(void* elements, size_t count, size_t size, _compare_t compare) _RT(qsort);
void* bsearch(const void* key, const void* elements, size_t count, size_t size, _compare_t compare)
    _RT(bsearch);

/* Random numbers. Each thread has a sequence of its own, which starts from the seed 1. */
#define RAND_MAX 32767
int rand(void) _RT(rand);
void srand(unsigned seed) _RT(srand);

/* Environment */
char* getenv(const char* name) _RT(getenv);
/* "NAME=value", which becomes part of the environment as it is, or "NAME" to remove it. */
int _putenv(char* entry) _RT(_putenv);
/* Looks in the current directory, then in those that the variable lists. The result has 260 bytes;
   it is empty when the file was not found. */
void _searchenv(const char* file, const char* variable, char* result) _RT(_searchenv);
extern char** _environ _RT(_environ);

/* Runs a command in the shell; answers its exit code, or 99 when it ended abnormally. Without a
   command: whether there is a shell. */
int system(const char* command) _RT(system);

/* Paths. The directory ends in a separator, the extension begins with its dot. Parts that are null
   are left out. */
#define _MAX_PATH 4096
#define _MAX_DRIVE 3
#define _MAX_DIR 4096
#define _MAX_FNAME 4096
#define _MAX_EXT 4096
void _splitpath(const char* path, char* drive, char* directory, char* name, char* extension)
    _RT(_splitpath);
void _makepath(char* path, const char* drive, const char* directory, const char* name,
               const char* extension) _RT(_makepath);
/* The full path, with a drive letter and backslashes. Without a buffer, the caller frees the
 * result.
 */
char* _fullpath(char* buffer, const char* path, size_t size) _RT(_fullpath);

/* The platform's version */
extern unsigned char _osmajor _RT(_osmajor);
extern unsigned char _osminor _RT(_osminor);

/* The file handle that the run time writes its own messages to; answers the one in force. */
int _set_crt_msg_handle(int handle) _RT(_set_crt_msg_handle);

_RT_END
#endif
