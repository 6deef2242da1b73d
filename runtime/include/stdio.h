#ifndef ORVIK_STDIO_H
#define ORVIK_STDIO_H
#include <_bind.h>
#define __need_size_t
#define __need_NULL
#include <stddef.h>

#define EOF (-1)
#define BUFSIZ 4096
#define FILENAME_MAX 4096
#define FOPEN_MAX 32
#define TMP_MAX 100000
#define L_tmpnam 4096

#define _IOFBF 1
#define _IOLBF 2
#define _IONBF 3

#define SEEK_SET 0
#define SEEK_CUR 1
#define SEEK_END 2

#define _RT_PRINTS(text, first) __attribute__((__format__(__printf__, text, first)))
#define _RT_SCANS(text, first) __attribute__((__format__(__scanf__, text, first)))

_RT_BEGIN

typedef struct __file FILE;
typedef struct
{
    void* _file; /* in memory; null for others */
    long _offset;
} fpos_t;

extern FILE* stdin _RT(stdin);
extern FILE* stdout _RT(stdout);
extern FILE* stderr _RT(stderr);
#define stdin stdin
#define stdout stdout
#define stderr stderr

/* Files. rename fails where the new name has a file; docs/runtime.md shows how to replace one. */
int remove(const char* name) _RT(remove);
int rename(const char* from, const char* to) _RT(rename);
int _unlink(const char* name) _RT(_unlink);

/* Temporary files lie in the directory that TMP names, or else TMPDIR, or in the host's. The one
   given to _tempnam comes behind TMP. */
FILE* tmpfile(void) _RT(tmpfile);
char* tmpnam(char* buffer) _RT(tmpnam);
char* _tempnam(const char* directory, const char* prefix) _RT(_tempnam);
int _rmtmp(void) _RT(_rmtmp);

/* Opening and closing. A mode is r, w or a, with + for reading and writing and b for binary; then
   options may follow: "wb+, blksize=8192, type=memory". A name like "dd:input" stands for what the
   environment variable of that name says, options included.
   Several streams may read a file at a time, or one may write it, which then neither this program
   nor others can open, unless such variables say "share(all)". A log that is being written is read
   by _fdopen(_sopen(name, O_RDONLY, SH_DENYNO), "r").
   Without b, lines end in a line feed for the program, and in a carriage return and a line feed in
   disk files. Both kinds are read. The standard streams write lines as they are.
   freopen("", "rb", stdin) makes a standard stream binary; _setmode is for handles alone.
   A file that isn't there gives EOPEN, where the functions for handles give ENOENT. */
FILE* fopen(const char* name, const char* mode) _RT(fopen);
FILE* freopen(const char* name, const char* mode, FILE* stream) _RT(freopen);
FILE* _fdopen(int handle, const char* mode) _RT(_fdopen);
int fclose(FILE* stream) _RT(fclose);
int _fcloseall(void) _RT(_fcloseall);
int fflush(FILE* stream) _RT(fflush);
int _flushall(void) _RT(_flushall);
int setvbuf(FILE* stream, char* buffer, int mode, size_t size) _RT(setvbuf);
void setbuf(FILE* stream, char* buffer) _RT(setbuf);
int _fileno(FILE* stream) _RT(_fileno);

/* Characters and lines */
int fgetc(FILE* stream) _RT(fgetc);
int getc(FILE* stream) _RT(getc);
int getchar(void) _RT(getchar);
int _fgetchar(void) _RT(_fgetchar);
char* fgets(char* line, int size, FILE* stream) _RT(fgets);
char* gets(char* line) _RT(gets);
int ungetc(int character, FILE* stream) _RT(ungetc);
int fputc(int character, FILE* stream) _RT(fputc);
int putc(int character, FILE* stream) _RT(putc);
int putchar(int character) _RT(putchar);
int _fputchar(int character) _RT(_fputchar);
int fputs(const char* text, FILE* stream) _RT(fputs);
int puts(const char* line) _RT(puts);

/* Blocks */
size_t fread(void* data, size_t size, size_t count, FILE* stream) _RT(fread);
size_t fwrite(const void* data, size_t size, size_t count, FILE* stream) _RT(fwrite);

/* Position and state */
int fseek(FILE* stream, long offset, int origin) _RT(fseek);
long ftell(FILE* stream) _RT(ftell);
void rewind(FILE* stream) _RT(rewind);
int fgetpos(FILE* stream, fpos_t* position) _RT(fgetpos);
int fsetpos(FILE* stream, const fpos_t* position) _RT(fsetpos);
void clearerr(FILE* stream) _RT(clearerr);
int feof(FILE* stream) _RT(feof);
int ferror(FILE* stream) _RT(ferror);
void perror(const char* text) _RT(perror);

/* Formatted output */
int printf(const char* format, ...) _RT(printf) _RT_PRINTS(1, 2);
int fprintf(FILE* stream, const char* format, ...) _RT(fprintf) _RT_PRINTS(2, 3);
int sprintf(char* buffer, const char* format, ...) _RT(sprintf) _RT_PRINTS(2, 3);
int vprintf(const char* format, __builtin_va_list arguments) _RT(vprintf) _RT_PRINTS(1, 0);
int vfprintf(FILE* stream, const char* format, __builtin_va_list arguments) _RT(vfprintf)
    _RT_PRINTS(2, 0);
int vsprintf(char* buffer, const char* format, __builtin_va_list arguments) _RT(vsprintf)
    _RT_PRINTS(2, 0);

/* Formatted input */
int scanf(const char* format, ...) _RT(scanf) _RT_SCANS(1, 2);
int fscanf(FILE* stream, const char* format, ...) _RT(fscanf) _RT_SCANS(2, 3);
int sscanf(const char* text, const char* format, ...) _RT(sscanf) _RT_SCANS(2, 3);

/* The forms that know %F; the scanning ones also read infinities and NaNs. */
int _printfieee(const char* format, ...) _RT(_printfieee) _RT_PRINTS(1, 2);
int _fprintfieee(FILE* stream, const char* format, ...) _RT(_fprintfieee) _RT_PRINTS(2, 3);
int _sprintfieee(char* buffer, const char* format, ...) _RT(_sprintfieee) _RT_PRINTS(2, 3);
int _vprintfieee(const char* format, __builtin_va_list arguments) _RT(_vprintfieee)
    _RT_PRINTS(1, 0);
int _vfprintfieee(FILE* stream, const char* format, __builtin_va_list arguments) _RT(_vfprintfieee)
    _RT_PRINTS(2, 0);
int _vsprintfieee(char* buffer, const char* format, __builtin_va_list arguments) _RT(_vsprintfieee)
    _RT_PRINTS(2, 0);
int _scanfieee(const char* format, ...) _RT(_scanfieee) _RT_SCANS(1, 2);
int _fscanfieee(FILE* stream, const char* format, ...) _RT(_fscanfieee) _RT_SCANS(2, 3);
int _sscanfieee(const char* text, const char* format, ...) _RT(_sscanfieee) _RT_SCANS(2, 3);

/* Other names of the plain forms */
int _printf_ansi(const char* format, ...) _RT(printf) _RT_PRINTS(1, 2);
int _fprintf_ansi(FILE* stream, const char* format, ...) _RT(fprintf) _RT_PRINTS(2, 3);
int _sprintf_ansi(char* buffer, const char* format, ...) _RT(sprintf) _RT_PRINTS(2, 3);
int _scanf_ansi(const char* format, ...) _RT(scanf) _RT_SCANS(1, 2);
int _fscanf_ansi(FILE* stream, const char* format, ...) _RT(fscanf) _RT_SCANS(2, 3);
int _sscanf_ansi(const char* text, const char* format, ...) _RT(sscanf) _RT_SCANS(2, 3);

_RT_END
#endif
