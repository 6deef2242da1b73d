/* Classes and case of wide characters, as the current locale has them */
#ifndef ORVIK_WCTYPE_H
#define ORVIK_WCTYPE_H
#include <wchar.h>
_RT_BEGIN

typedef unsigned wctype_t;
typedef int wctrans_t;

int iswalnum(wint_t character) _RT(iswalnum);
int iswalpha(wint_t character) _RT(iswalpha);
int iswblank(wint_t character) _RT(iswblank);
int iswcntrl(wint_t character) _RT(iswcntrl);
int iswdigit(wint_t character) _RT(iswdigit);
int iswgraph(wint_t character) _RT(iswgraph);
int iswlower(wint_t character) _RT(iswlower);
int iswprint(wint_t character) _RT(iswprint);
int iswpunct(wint_t character) _RT(iswpunct);
int iswspace(wint_t character) _RT(iswspace);
int iswupper(wint_t character) _RT(iswupper);
int iswxdigit(wint_t character) _RT(iswxdigit);
wint_t towlower(wint_t character) _RT(towlower);
wint_t towupper(wint_t character) _RT(towupper);

/* "alpha" and the like; 0 for a class that the locale does not have */
wctype_t wctype(const char* name) _RT(wctype);
int iswctype(wint_t character, wctype_t kind) _RT(iswctype);
/* "toupper" and "tolower" */
wctrans_t wctrans(const char* name) _RT(wctrans);
wint_t towctrans(wint_t character, wctrans_t mapping) _RT(towctrans);

/* The characters of a class in rising order; answers how many, or -1 without such a class. */
int cclass(const char* name, const wchar_t** members) _RT(cclass);

/* The locale's tables. An index has a block's number for each high byte, 0 where there is none, and
   a block an entry for each low byte. */
extern const unsigned char* _ctype_upperidx _RT(_ctype_upperidx);
extern const unsigned char* _ctype_loweridx _RT(_ctype_loweridx);
extern const unsigned char* _ctype_ctypeidx _RT(_ctype_ctypeidx);
extern const unsigned short* _ctype_upper _RT(_ctype_upper);
extern const unsigned short* _ctype_lower _RT(_ctype_lower);
extern const unsigned short* _ctype_cmask _RT(_ctype_cmask);
extern const unsigned* _ctype_mask _RT(_ctype_mask);

_RT_END
#endif
