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

/* Inline where the compiler optimises. */
#define _CTYPE_INLINE extern __inline __attribute__((__gnu_inline__))
_CTYPE_INLINE int isalnum(int character) { return _ctype[character] & _CTYPE_ALNUM; }
_CTYPE_INLINE int isalpha(int character) { return _ctype[character] & _CTYPE_ALPHA; }
_CTYPE_INLINE int isblank(int character) { return _ctype[character] & _CTYPE_BLANK; }
_CTYPE_INLINE int iscntrl(int character) { return _ctype[character] & _CTYPE_CNTRL; }
_CTYPE_INLINE int isdigit(int character) { return _ctype[character] & _CTYPE_DIGIT; }
_CTYPE_INLINE int isgraph(int character) { return _ctype[character] & _CTYPE_GRAPH; }
_CTYPE_INLINE int islower(int character) { return _ctype[character] & _CTYPE_LOWER; }
_CTYPE_INLINE int isprint(int character) { return _ctype[character] & _CTYPE_PRINT; }
_CTYPE_INLINE int ispunct(int character) { return _ctype[character] & _CTYPE_PUNCT; }
_CTYPE_INLINE int isspace(int character) { return _ctype[character] & _CTYPE_SPACE; }
_CTYPE_INLINE int isupper(int character) { return _ctype[character] & _CTYPE_UPPER; }
_CTYPE_INLINE int isxdigit(int character) { return _ctype[character] & _CTYPE_XDIGIT; }
_CTYPE_INLINE int toupper(int character) { return (short)_ctype[character + 257]; }
_CTYPE_INLINE int tolower(int character) { return (short)_ctype[character + 514]; }

_RT_END
#endif
