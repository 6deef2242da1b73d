/* Classes and case of wide characters, as the current locale has them */
#ifndef ORVIK_WCTYPE_H
#define ORVIK_WCTYPE_H
#include <wchar.h>
_RT_BEGIN

typedef unsigned wctype_t;
typedef int wctrans_t;

int iswalnum(wint_t character) RT(iswalnum);
int iswalpha(wint_t character) RT(iswalpha);
int iswblank(wint_t character) RT(iswblank);
int iswcntrl(wint_t character) RT(iswcntrl);
int iswdigit(wint_t character) RT(iswdigit);
int iswgraph(wint_t character) RT(iswgraph);
int iswlower(wint_t character) RT(iswlower);
int iswprint(wint_t character) RT(iswprint);
int iswpunct(wint_t character) RT(iswpunct);
int iswspace(wint_t character) RT(iswspace);
int iswupper(wint_t character) RT(iswupper);
int iswxdigit(wint_t character) RT(iswxdigit);
wint_t towlower(wint_t character) RT(towlower);
wint_t towupper(wint_t character) RT(towupper);

/* "alpha" and the like; 0 for a class that the locale does not have */
wctype_t wctype(const char* name) RT(wctype);
int iswctype(wint_t character, wctype_t kind) RT(iswctype);
/* "toupper" and "tolower" */
wctrans_t wctrans(const char* name) RT(wctrans);
wint_t towctrans(wint_t character, wctrans_t mapping) RT(towctrans);

/* The characters of a class in rising order; answers how many, or -1 without such a class. */
int cclass(const char* name, const wchar_t** members) RT(cclass);

/* The locale's tables. An index has a block's number for each high byte, 0 where there is none, and
   a block an entry for each low byte. */
extern const unsigned char* _ctype_upperidx RT(_ctype_upperidx);
extern const unsigned char* _ctype_loweridx RT(_ctype_loweridx);
extern const unsigned char* _ctype_ctypeidx RT(_ctype_ctypeidx);
extern const unsigned short* _ctype_upper RT(_ctype_upper);
extern const unsigned short* _ctype_lower RT(_ctype_lower);
extern const unsigned short* _ctype_cmask RT(_ctype_cmask);
extern const unsigned* _ctype_mask RT(_ctype_mask);

_RT_END
#endif
