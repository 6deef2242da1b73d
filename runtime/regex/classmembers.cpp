/*
 * Keeps the weight sets of character classes in a list that all threads share under one lock.
 * Entries are neither changed nor removed once linked, so a pointer returned by findClassMembers()
 * stays good after the lock is gone.
 */
#include "runtime/regex/classmembers.hpp"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/regex/weightset.hpp"
#include <stdlib.h>

struct KnownClass
{
    KnownClass* next;
    LocaleClass key;
    uint8_t members[WeightSet::WHOLE];
};
static constinit KnownClass* knownClasses = nullptr;

const uint8_t* findClassMembers(const LocaleClass& wanted)
{
    CrtSemGuard guard(crtGlobal.locks.regexClasses);
    const KnownClass* known = knownClasses;
    while (known && known->key != wanted)
        known = known->next;
    return known ? known->members : nullptr;
}

void keepClassMembers(const LocaleClass& found, const uint8_t* members)
{
    auto* const known = static_cast<KnownClass*>(malloc(sizeof(KnownClass)));
    // Without memory the set is just not kept, and the next list has to search again.
    if (!known)
        return;
    known->key = found;
    memcpy(known->members, members, sizeof known->members);
    CrtSemGuard guard(crtGlobal.locks.regexClasses);
    known->next = knownClasses;
    knownClasses = known;
}
