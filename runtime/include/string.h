#ifndef ORVIK_STRING_H
#define ORVIK_STRING_H
#include <_bind.h>
#define __need_size_t
#define __need_NULL
#include <stddef.h>
_RT_BEGIN

void* memcpy(void* to, const void* from, size_t size);
void* memset(void* to, int value, size_t size);
size_t strlen(const char* text);
size_t strnlen(const char* text, size_t most);
size_t strcspn(const char* text, const char* characters);
size_t strspn(const char* text, const char* characters);
char* strchr(const char* text, int character);
char* strcpy(char* to, const char* from);
int strcmp(const char* one, const char* other);
int strncmp(const char* one, const char* other, size_t most);

/* The text of an error number, and of errno with a prefix and a line end. They stay until the
   thread's next call. */
char* strerror(int error) RT(strerror);
char* _strerror(const char* prefix) RT(_strerror);

_RT_END
#endif
