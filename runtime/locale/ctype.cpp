/*
 * Supplies the "C" locale's character classes and the callable forms of the ctype functions.
 * Everything for that locale is derived at compile time from plainBytes, including the member list
 * of each class. The callable functions read through _ctype instead, which installLocale points at
 * another table, so they follow the current locale.
 */
#include "runtime/locale/bytetable.hpp"
#include "runtime/locale/ctypeoperations.hpp"
#include <ctype.h>

// Points behind the entry for the end of a file, so that an index of -1 reaches it.
constinit const unsigned short* _ctype = plainBytes.classes.of;

// Filled in rising order. Bytes from 128 on have no class in plainBytes, so 128 places are enough.
template <int MASK>
struct Members
{
    constexpr Members()
    {
        for (int c = 0; c < 128; ++c)
            if (plainBytes.classes.of[c] & MASK)
                characters[count++] = c;
    }
    wchar_t characters[128] = {};
    int count = 0;
};
template <int MASK>
static constexpr Members<MASK> members;
template <int MASK>
static constexpr CharacterClass classOf(const char* name)
{
    // The pointer stays valid because members is a static constant, one for each mask.
    return {name, MASK, members<MASK>.characters, members<MASK>.count};
}

static constexpr CharacterClass plainClasses[] = {
    classOf<_CTYPE_ALNUM>("alnum"), classOf<_CTYPE_ALPHA>("alpha"),
    classOf<_CTYPE_BLANK>("blank"), classOf<_CTYPE_CNTRL>("cntrl"),
    classOf<_CTYPE_DIGIT>("digit"), classOf<_CTYPE_GRAPH>("graph"),
    classOf<_CTYPE_LOWER>("lower"), classOf<_CTYPE_PRINT>("print"),
    classOf<_CTYPE_PUNCT>("punct"), classOf<_CTYPE_SPACE>("space"),
    classOf<_CTYPE_UPPER>("upper"), classOf<_CTYPE_XDIGIT>("xdigit"),
};

// No block indexes are set, so classesOf, upperOf and lowerOf go on to the byte table.
constinit const CtypeObject plainCtype = {
    .towupper = upperOf,
    .towlower = lowerOf,
    .wctype = classNamed,
    .iswctype = isInClass,
    .largest = 255,
    .byteClasses = plainBytes.classes.of,
    .classCount = sizeof plainClasses / sizeof *plainClasses,
    .classes = plainClasses,
};

// For programs that need a call. The inline ones would call these, whose names they share.
#define CALLED(name, answer)                                                                       \
    int name##Called(int character) _RT(name);                                                     \
    int name##Called(int character) { return answer; }
// The argument must be -1 or the value of an unsigned char, as it is used as an index unchecked.
#define CLASS_CALLED(name, mask) CALLED(name, _ctype[character] & mask)
// toupper and tolower read the parts behind the classes. For -1, toupper reads 257 - 1 = 256, the
// upper part's entry for the end of a file, and the cast to short makes its 0xFFFF -1 again.
_RT_BEGIN
CLASS_CALLED(isalnum, _CTYPE_ALNUM)
CLASS_CALLED(isalpha, _CTYPE_ALPHA)
CLASS_CALLED(isblank, _CTYPE_BLANK)
CLASS_CALLED(iscntrl, _CTYPE_CNTRL)
CLASS_CALLED(isdigit, _CTYPE_DIGIT)
CLASS_CALLED(isgraph, _CTYPE_GRAPH)
CLASS_CALLED(islower, _CTYPE_LOWER)
CLASS_CALLED(isprint, _CTYPE_PRINT)
CLASS_CALLED(ispunct, _CTYPE_PUNCT)
CLASS_CALLED(isspace, _CTYPE_SPACE)
CLASS_CALLED(isupper, _CTYPE_UPPER)
CLASS_CALLED(isxdigit, _CTYPE_XDIGIT)
CALLED(toupper, static_cast<short>(_ctype[character + 257]))
CALLED(tolower, static_cast<short>(_ctype[character + 514]))
_RT_END
