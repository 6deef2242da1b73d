// Sets of collating weights for the classes of characters in a locale. To find one means to look at
// all characters, so those that were found stay.
#pragma once
#include <localeobjects.h>

struct LocaleClass
{
    const CollateObject* collate;
    const CtypeObject* ctype;
    wctype_t mask;
    bool hasBothCases;

    bool operator==(const LocaleClass&) const = default;
};

const uint8_t* findClassMembers(const LocaleClass& wanted); // null when they are not known yet
void keepClassMembers(const LocaleClass& found, const uint8_t* members);
