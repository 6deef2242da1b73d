#ifndef ORVIK_STRING_H
#define ORVIK_STRING_H
#include <_bind.h>
#define __need_size_t
#define __need_NULL
#include <stddef.h>
_RT_BEGIN

/* Memory */
void* memcpy(void* to, const void* from, size_t size) _RT(memcpy);
void* memmove(void* to, const void* from, size_t size) _RT(memmove);
void* memset(void* to, int value, size_t size) _RT(memset);
int memcmp(const void* one, const void* other, size_t size) _RT(memcmp);
void* memchr(const void* memory, int value, size_t size) _RT(memchr);
/* Up to and with the first such byte; answers the place behind it, or null when there was none. */
void* memccpy(void* to, const void* from, int value, size_t size) _RT(memccpy);
int memicmp(const void* one, const void* other, size_t size) _RT(memicmp);
/* Exchanges the bytes of each pair. The last byte of an odd size becomes 0. */
void _swab(const char* from, char* to, int size) _RT(_swab);

/* Texts */
size_t strlen(const char* text) _RT(strlen);
char* strcpy(char* to, const char* from) _RT(strcpy);
char* strncpy(char* to, const char* from, size_t size) _RT(strncpy);
char* strcat(char* text, const char* added) _RT(strcat);
char* strncat(char* text, const char* added, size_t most) _RT(strncat);
char* strdup(const char* text) _RT(strdup);

int strcmp(const char* one, const char* other) _RT(strcmp);
int strncmp(const char* one, const char* other, size_t most) _RT(strncmp);
int strcoll(const char* one, const char* other) _RT(strcoll);
size_t strxfrm(char* to, const char* from, size_t size) _RT(strxfrm);

char* strchr(const char* text, int character) _RT(strchr);
char* strrchr(const char* text, int character) _RT(strrchr);
char* strstr(const char* text, const char* part) _RT(strstr);
char* strpbrk(const char* text, const char* characters) _RT(strpbrk);
size_t strspn(const char* text, const char* characters) _RT(strspn);
size_t strcspn(const char* text, const char* characters) _RT(strcspn);
char* strtok(char* text, const char* separators) _RT(strtok);

/* Without regard to case, as the locale has it */
int stricmp(const char* one, const char* other) _RT(stricmp);
int strcmpi(const char* one, const char* other) _RT(stricmp);
int strnicmp(const char* one, const char* other, size_t most) _RT(strnicmp);

/* In place */
char* strlwr(char* text) _RT(strlwr);
char* strupr(char* text) _RT(strupr);
char* strrev(char* text) _RT(strrev);
char* strset(char* text, int character) _RT(strset);
char* strnset(char* text, int character, size_t most) _RT(strnset);

/* The text of an error number, and of errno with a prefix and a line end. They stay until the
   thread's next call. */
char* strerror(int error) _RT(strerror);
char* _strerror(const char* prefix) _RT(_strerror);

_RT_END
#endif
