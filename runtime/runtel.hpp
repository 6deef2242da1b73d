// The run time's functions and types for C++ sources that use the host's headers, in programs that
// link orvik::runtel.
//
//   runtel::setlocale(runtel::CHARACTERS, "C.UTF-8");
//   runtel::regex_t word;
//   runtel::regcomp(&word, "[[:alpha:]]+", runtel::EXTENDED);
//   runtel::regmatch_t found;
//   if (runtel::regexec(&word, "7 Bücher", 1, &found, 0) == 0)
//       std::printf("from %d to %d\n", found.rm_so, found.rm_eo); // 2 to 9, in bytes
//   runtel::regfree(&word);
#pragma once
#include <cstdarg>
#include <cstddef>
#include <exception>

// A declaration here and the host's of the same name are different functions.
#define RUNTEL(name) __asm__("_R_" #name)
#define RUNTEL_PRINTS(text, first) __attribute__((format(printf, text, first)))
#define RUNTEL_SCANS(text, first) __attribute__((format(scanf, text, first)))

#pragma GCC visibility push(default)
namespace runtel {

// Formatted text. The bounded forms always end the text with a NUL and return the length of the
// whole text, cut or not.
int sprintf(char* buffer, const char* format, ...) RUNTEL(sprintf) RUNTEL_PRINTS(2, 3);
int vsprintf(char* buffer, const char* format, va_list arguments) RUNTEL(vsprintf)
    RUNTEL_PRINTS(2, 0);
int snprintf(char* buffer, size_t size, const char* format, ...) RUNTEL(snprintf)
    RUNTEL_PRINTS(3, 4);
int vsnprintf(char* buffer, size_t size, const char* format, va_list arguments) RUNTEL(vsnprintf)
    RUNTEL_PRINTS(3, 0);
int sscanf(const char* text, const char* format, ...) RUNTEL(sscanf) RUNTEL_SCANS(2, 3);

// Text to numbers. The forms with "ieee" also accept infinities and NaNs.
long strtol(const char* text, char** end, int base) RUNTEL(strtol);
unsigned long strtoul(const char* text, char** end, int base) RUNTEL(strtoul);
double strtod(const char* text, char** end) RUNTEL(strtod);
double _strtodieee(const char* text, char** end) RUNTEL(_strtodieee);
long double strtold(const char* text, char** end) RUNTEL(strtold);
int atoi(const char* text) RUNTEL(atoi);
long atol(const char* text) RUNTEL(atol);
double atof(const char* text) RUNTEL(atof);
double _atofieee(const char* text) RUNTEL(_atofieee);
long double _atold(const char* text) RUNTEL(_atold);

// Numbers to text.
char* _itoa(int value, char* buffer, int base) RUNTEL(_itoa);
char* _ltoa(long value, char* buffer, int base) RUNTEL(_ltoa);
char* _ultoa(unsigned long value, char* buffer, int base) RUNTEL(_ultoa);
char* _ecvt(double value, int digits, int* point, int* negative) RUNTEL(_ecvt);
char* _fcvt(double value, int digits, int* point, int* negative) RUNTEL(_fcvt);
char* _gcvt(double value, int digits, char* buffer) RUNTEL(_gcvt);

// Errors.
int* _errno() RUNTEL(_errno);
char* strerror(int error) RUNTEL(strerror);

// Tells where an exception was thrown that nobody caught, for the last message. Null: nobody knows.
extern const char* (*whereThrown)(const std::exception& exception) RUNTEL(whereThrown);

// Threads and the end of the process.
int _beginthread(void (*function)(void*), void* stack, unsigned stackSize, void* argument)
    RUNTEL(_beginthread);
[[noreturn]] void exit(int status) RUNTEL(exit);

// Streams. Text ends its lines with a line feed here, in disk files with a carriage return before
// it; with "b" in the mode nothing is translated. A file open for writing is closed to others.
struct __file;
using FILE = __file;
FILE* fopen(const char* name, const char* mode) RUNTEL(fopen);
int fclose(FILE* stream) RUNTEL(fclose);
int fflush(FILE* stream) RUNTEL(fflush);
size_t fread(void* data, size_t size, size_t count, FILE* stream) RUNTEL(fread);
size_t fwrite(const void* data, size_t size, size_t count, FILE* stream) RUNTEL(fwrite);
int getc(FILE* stream) RUNTEL(getc);
int putc(int character, FILE* stream) RUNTEL(putc);
char* fgets(char* line, int size, FILE* stream) RUNTEL(fgets);
int fputs(const char* text, FILE* stream) RUNTEL(fputs);
int fprintf(FILE* stream, const char* format, ...) RUNTEL(fprintf) RUNTEL_PRINTS(2, 3);
int vfprintf(FILE* stream, const char* format, va_list arguments) RUNTEL(vfprintf)
    RUNTEL_PRINTS(2, 0);
int fseek(FILE* stream, long offset, int origin) RUNTEL(fseek);
long ftell(FILE* stream) RUNTEL(ftell);
int remove(const char* name) RUNTEL(remove);

// Files by their handles.
enum OpenFlags : int {
    WRITE_ONLY = 0x1,
    READ_WRITE = 0x2,
    READ_ONLY = 0x4,
    CREATE = 0x100, // the permission follows as last argument
    TRUNCATE = 0x200,
    BINARY = 0x8000,
};
enum Permission : int { READABLE = 0x100, WRITABLE = 0x80 };
int _open(const char* name, int flags, ...) RUNTEL(_open);
int _close(int handle) RUNTEL(_close);
int _read(int handle, void* buffer, unsigned count) RUNTEL(_read);
int _write(int handle, const void* buffer, unsigned count) RUNTEL(_write);
long _lseek(int handle, long offset, int origin) RUNTEL(_lseek);
int _unlink(const char* name) RUNTEL(_unlink);

struct FileStatus // struct stat of the run time's own headers
{
    short drive, node;
    unsigned short mode;
    short links, user, group, device;
    long size;
    long accessed, modified, created; // seconds since 1970
};
constexpr unsigned short PLAIN_FILE = 0x8000; // in the mode: no folder, no device
int _stat(const char* name, FileStatus* status) RUNTEL(_stat);

// Time in seconds since 1970, and its parts.
struct tm
{
    int tm_sec, tm_min, tm_hour, tm_mday, tm_mon, tm_year, tm_wday, tm_yday, tm_isdst;
};
long time(long* now) RUNTEL(time);
tm* gmtime(const long* time) RUNTEL(gmtime);
tm* localtime(const long* time) RUNTEL(localtime);
long mktime(tm* local) RUNTEL(mktime);
size_t strftime(char* text, size_t size, const char* format, const tm* time) RUNTEL(strftime);

// Classes and case of bytes in the current locale, for -1 and 0 to 255.
int isalnum(int character) RUNTEL(isalnum);
int isalpha(int character) RUNTEL(isalpha);
int isblank(int character) RUNTEL(isblank);
int iscntrl(int character) RUNTEL(iscntrl);
int isdigit(int character) RUNTEL(isdigit);
int isgraph(int character) RUNTEL(isgraph);
int islower(int character) RUNTEL(islower);
int isprint(int character) RUNTEL(isprint);
int ispunct(int character) RUNTEL(ispunct);
int isspace(int character) RUNTEL(isspace);
int isupper(int character) RUNTEL(isupper);
int isxdigit(int character) RUNTEL(isxdigit);
int tolower(int character) RUNTEL(tolower);
int toupper(int character) RUNTEL(toupper);
extern int _mb_cur_max RUNTEL(_mb_cur_max); // bytes of the locale's longest character

// The locale's order of texts; plain comparison of keys answers the same.
int strcoll(const char* one, const char* other) RUNTEL(strcoll);
size_t strxfrm(char* key, const char* text, size_t size) RUNTEL(strxfrm);

// "" means the locale that the environment names. Null when there is no such locale. In "C", where
// programs begin, characters are bytes; "C.UTF-8" for CHARACTERS makes them those of UTF-8.
enum LocaleCategory : int {
    ALL_CATEGORIES = -1,
    COLLATION,
    CHARACTERS,
    NUMBERS,
    MONEY,
    DATES,
    TIME_ZONE,
    ANSWERS,
    SYNTAX,
};
char* setlocale(LocaleCategory category, const char* locale) RUNTEL(setlocale);

// Texts of the current locale.
enum LocaleText : int {
    CODE_SET = 1,
    DATE_AND_TIME_FORMAT, // for strftime, as are the next three
    DATE_FORMAT,
    TIME_FORMAT,
    HALF_DAY_FORMAT,
    MORNING,
    AFTERNOON,
    SHORT_DAYS, // Sunday; the others follow, as in SHORT_DAYS + 1
    DAYS = SHORT_DAYS + 7,
    SHORT_MONTHS = DAYS + 7,
    MONTHS = SHORT_MONTHS + 12,
    DECIMAL_SIGN = MONTHS + 12,
    THOUSANDS_SEPARATOR,
    YES_EXPRESSION,
    NO_EXPRESSION,
    CURRENCY_SIGN,
};
constexpr LocaleText operator+(LocaleText first, int count)
{
    return static_cast<LocaleText>(static_cast<int>(first) + count);
}
char* nl_langinfo(LocaleText text) RUNTEL(nl_langinfo);

// Amounts of money, each a double: "%n" with the currency's own symbol, "%i" with the international
// one. Answers the text's length, or -1 when it does not fit.
long strfmon(char* text, size_t size, const char* format, ...) RUNTEL(strfmon);

// Text from one code set into another; the run time's iconv.h lists them. Failures are told by
// iconv_t(-1) and size_t(-1), with the reason in *_errno().
struct __converter;
using iconv_t = __converter*;
iconv_t iconv_open(const char* to, const char* from) RUNTEL(iconv_open);
size_t iconv(iconv_t converter, char** in, size_t* inLeft, char** out, size_t* outLeft)
    RUNTEL(iconv);
int iconv_close(iconv_t converter) RUNTEL(iconv_close);

// Regular expressions, as the run time's regex.h describes them. regcomp and regexec answer 0, 1
// for no match, or another error, whose text regerror gives.
enum ExpressionFlags : int {
    EXTENDED = 0x1,
    ANY_CASE = 0x2,
    BY_LINES = 0x4,
    MATCH_ONLY = 0x8, // the places are not asked for
    // For regexec: the text's ends are not the ends of a line
    NOT_LINE_START = 0x100,
    NOT_LINE_END = 0x200,
};
struct regex_t
{
    size_t re_nsub; // groups in the expression
    void* re_comp;
    unsigned re_cflags;
    unsigned re_erroff; // where in the pattern regcomp found its error
    unsigned re_len;
    unsigned short re_wmin, re_wmax;
    void *re_sub_start[10], *re_sub_end[10];
    unsigned char re_map[256];
};
struct regmatch_t
{
    int rm_so, rm_eo; // -1 for nothing
    short unused[2];
};
int regcomp(regex_t* expression, const char* pattern, int flags) RUNTEL(regcomp);
int regexec(const regex_t* expression, const char* text, size_t count, regmatch_t* matches,
            int flags) RUNTEL(regexec);
size_t regerror(int code, const regex_t* expression, char* buffer, size_t size) RUNTEL(regerror);
void regfree(regex_t* expression) RUNTEL(regfree);

char* getenv(const char* name) RUNTEL(getenv);
}
#pragma GCC visibility pop
#undef RUNTEL
#undef RUNTEL_PRINTS
#undef RUNTEL_SCANS
