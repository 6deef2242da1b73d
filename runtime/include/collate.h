/* The locale's order of characters. Several characters may collate as one element, which has a
   value above those of the characters. */
#ifndef ORVIK_COLLATE_H
#define ORVIK_COLLATE_H
#include <_bind.h>
#define __need_wchar_t
#include <stddef.h>
_RT_BEGIN

typedef unsigned short collel_t;

/* 0 for a character, 1 for an element of several, -1 for neither */
int ismccollel(collel_t value) _RT(ismccollel);
collel_t maxcoll(void) _RT(maxcoll);
/* Lists in collating order; each answers its length, or -1 for values without a place in it. */
int collorder(const collel_t** list) _RT(collorder);
int collequiv(collel_t value, const collel_t** list) _RT(collequiv);
int collrange(collel_t first, collel_t last, const collel_t** list) _RT(collrange);

const char* colltostr(collel_t value) _RT(colltostr);
/* The element that a text begins with, or that it is; 0xFFFF without one */
collel_t getmccoll(char** text) _RT(getmccoll);
collel_t getwmccoll(wchar_t** text) _RT(getwmccoll);
collel_t strtocoll(const char* text) _RT(strtocoll);

_RT_END
#endif
