#include "runtime/locale/unicodeclasses.hpp"
#include "runtime/locale/bytetable.hpp"
#include "runtime/locale/ctypeoperations.hpp"

// Made by tables/makeclasses.cpp
#include "unicodetables.inc"

// Bytes above 127 are parts of characters, so byte functions leave them alone.
constinit const CtypeObject unicodeCtype = {
    .towupper = upperOf,
    .towlower = lowerOf,
    .wctype = classNamed,
    .iswctype = isInClass,
    .largest = WCHAR_MAX,
    .upperIndex = upperIndex,
    .lowerIndex = lowerIndex,
    .upper = upperBlocks,
    .lower = lowerBlocks,
    .byteClasses = plainBytes.classes.of,
    .masks = classBlocks,
    .classIndex = classIndex,
    .classCount = sizeof unicodeClasses / sizeof *unicodeClasses,
    .classes = unicodeClasses,
};

unsigned unicodeClassesOf(wchar_t character) { return classesOf(&unicodeCtype, character); }
