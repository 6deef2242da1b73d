// Wide characters in the current locale.
#include "runtime/locale/ctypeoperations.hpp"
#include "runtime/locale/currentlocale.hpp"
#include <string.h>

static const CtypeObject* ctype() { return currentLocale->ctype; }

int iswalnum(wint_t character) { return classesOf(ctype(), character) & _CTYPE_ALNUM; }
int iswalpha(wint_t character) { return classesOf(ctype(), character) & _CTYPE_ALPHA; }
int iswblank(wint_t character) { return classesOf(ctype(), character) & _CTYPE_BLANK; }
int iswcntrl(wint_t character) { return classesOf(ctype(), character) & _CTYPE_CNTRL; }
int iswdigit(wint_t character) { return classesOf(ctype(), character) & _CTYPE_DIGIT; }
int iswgraph(wint_t character) { return classesOf(ctype(), character) & _CTYPE_GRAPH; }
int iswlower(wint_t character) { return classesOf(ctype(), character) & _CTYPE_LOWER; }
int iswprint(wint_t character) { return classesOf(ctype(), character) & _CTYPE_PRINT; }
int iswpunct(wint_t character) { return classesOf(ctype(), character) & _CTYPE_PUNCT; }
int iswspace(wint_t character) { return classesOf(ctype(), character) & _CTYPE_SPACE; }
int iswupper(wint_t character) { return classesOf(ctype(), character) & _CTYPE_UPPER; }
int iswxdigit(wint_t character) { return classesOf(ctype(), character) & _CTYPE_XDIGIT; }

int iswctype(wint_t character, wctype_t kind)
{
    return ctype()->iswctype(ctype(), character, kind);
}
wctype_t wctype(const char* name) { return ctype()->wctype(ctype(), name); }

wint_t towupper(wint_t character)
{
    return character == WEOF ? WEOF : ctype()->towupper(ctype(), character) & WCHAR_MAX;
}

wint_t towlower(wint_t character)
{
    return character == WEOF ? WEOF : ctype()->towlower(ctype(), character) & WCHAR_MAX;
}

enum Mapping : int { TO_UPPER = 1, TO_LOWER };

wctrans_t wctrans(const char* name)
{
    return strcmp(name, "toupper") == 0 ? TO_UPPER : strcmp(name, "tolower") == 0 ? TO_LOWER : 0;
}

wint_t towctrans(wint_t character, wctrans_t mapping)
{
    return mapping == TO_UPPER   ? towupper(character)
           : mapping == TO_LOWER ? towlower(character)
                                 : character;
}

int cclass(const char* name, const wchar_t** members)
{
    const CharacterClass* found = findClass(ctype(), name);
    if (!found)
        return -1;
    *members = found->members;
    return found->count;
}
