/* Classes and case of bytes. The argument is -1 or 0 to 255. */
#ifndef ORVIK_CTYPE_H
#define ORVIK_CTYPE_H
#include <_bind.h>
_RT_BEGIN

int isalnum(int character) _RT(isalnum);
int isalpha(int character) _RT(isalpha);
int isblank(int character) _RT(isblank);
int iscntrl(int character) _RT(iscntrl);
int isdigit(int character) _RT(isdigit);
int isgraph(int character) _RT(isgraph);
int islower(int character) _RT(islower);
int isprint(int character) _RT(isprint);
int ispunct(int character) _RT(ispunct);
int isspace(int character) _RT(isspace);
int isupper(int character) _RT(isupper);
int isxdigit(int character) _RT(isxdigit);
int tolower(int character) _RT(tolower);
int toupper(int character) _RT(toupper);

/* The locale's table: _ctype[c] holds the classes of c, _ctype[c + 257] its upper-case form,
   _ctype[c + 514] its lower-case form. */
extern const unsigned short* _ctype _RT(_ctype);
#define _CTYPE_XDIGIT 0x1
#define _CTYPE_DIGIT 0x2
#define _CTYPE_SPACE 0x8
#define _CTYPE_PUNCT 0x10
#define _CTYPE_CNTRL 0x20
#define _CTYPE_LOWER 0x40
#define _CTYPE_UPPER 0x80
#define _CTYPE_ALPHA 0x100
#define _CTYPE_GRAPH 0x200
#define _CTYPE_PRINT 0x400
#define _CTYPE_ALNUM 0x800
#define _CTYPE_BLANK 0x1000

_RT_END
#endif
