// The run time's functions and types for C++ sources that use the host's headers.
#pragma once
#include <cstdarg>
#include <cstddef>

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

// Threads and the end of the process.
int _beginthread(void (*function)(void*), void* stack, unsigned stackSize, void* argument)
    RUNTEL(_beginthread);
[[noreturn]] void exit(int status) RUNTEL(exit);
}
#pragma GCC visibility pop
#undef RUNTEL
#undef RUNTEL_PRINTS
#undef RUNTEL_SCANS
