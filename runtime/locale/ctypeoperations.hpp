// What every ctype object can do with its tables.
#pragma once
#include <localeobjects.h>

unsigned classesOf(const CtypeObject* ctype, wint_t character);
wint_t upperOf(const CtypeObject* ctype, wint_t character);
wint_t lowerOf(const CtypeObject* ctype, wint_t character);
wctype_t classNamed(const CtypeObject* ctype, const char* name);
int isInClass(const CtypeObject* ctype, wint_t character, wctype_t mask);
const CharacterClass* findClass(const CtypeObject* ctype, const char* name);
