/*
 * Chooses a locale for each category and makes the result the current one. setlocale() works on a
 * copy of the selection, so a name that can't be loaded leaves everything as it was; only a
 * complete choice is stored and installed. Installing takes the common locale if all categories
 * share one, else a static mixture, and then renews lead bytes and the modules' mirrors, which
 * depend on it. Selection, mixture and the buffer for names are shared, so they are touched only
 * under the locale lock.
 */
#include "platform/kernel/system.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/exceptions/signalhold.hpp"
#include "runtime/locale/currentlocale.hpp"
#include "runtime/locale/localemodules.hpp"
#include "runtime/time/timezone.hpp"
#include <initializer_list>
#include <stdlib.h>
#include <string.h>

constexpr int CATEGORIES = 8;
constexpr size_t LONGEST_NAME = 260;

// What was chosen for a category.
struct Choice
{
    char name[LONGEST_NAME + 1] = "C";
    LoadedLocale loaded = {&plainLocale, nullptr};
};
struct Selection
{
    Choice of[CATEGORIES];
    // The code set comes with the letters or with their order, whichever was chosen last.
    int codeSetCategory = LC_CTYPE;
};

static constinit Selection selection;

static void setName(Choice& choice, const char* name, size_t length)
{
    if (length > LONGEST_NAME)
        length = LONGEST_NAME;
    memcpy(choice.name, name, length);
    choice.name[length] = '\0';
}

static const char* userLocaleName(int category)
{
    // The order must be that of the LC_ numbers, which serve as index; LC_ALL must not get here.
    static constexpr const char* variables[] = {"LC_COLLATE",  "LC_CTYPE", "LC_NUMERIC",
                                                "LC_MONETARY", "LC_TIME",  "LC_TOD",
                                                "LC_MESSAGES", "LC_SYNTAX"};
    // LC_ALL overrules the category's own variable, and LANG comes last. One that is set but empty
    // counts as missing.
    for (const char* variable : {"LC_ALL", variables[category], "LANG"})
        if (const char* value = getenv(variable); value && *value)
            return value;
    return "C";
}

// In a classic code page the program's texts stay in that one, whatever the user's are in.
static void dropCodeSet(char* name)
{
    if (char* codeSet = strchr(name, '.')) {
        // "de_DE.UTF-8@euro" becomes "de_DE@euro". Without a '@' this is the end of the name, and
        // just the ending zero moves.
        const char* variant = codeSet + strcspn(codeSet, "@");
        memmove(codeSet, variant, strlen(variant) + 1);
    }
}

// The names of all categories are joined by commas; an empty one means "C". For all of them the
// last may be missing.
static bool setNameFromList(Choice& choice, int category, const char* list, bool isForAll)
{
    const char* part = "C";
    size_t length = 1;
    int count = 0;
    // Goes on counting after the wanted part is found, because the answer depends on the number of
    // parts. A comma at the end adds one more, empty part.
    for (const char* next = list; next; ++count) {
        size_t nextLength = strcspn(next, ",");
        if (count == category && nextLength) {
            part = next;
            length = nextLength;
        }
        next = next[nextLength] ? next + nextLength + 1 : nullptr;
    }
    setName(choice, part, length);
    // Seven parts are enough for LC_ALL, while a single category asks for all eight. So what
    // setlocale() answers for LC_ALL can be given back to it.
    return count >= CATEGORIES - isForAll;
}

static bool chooseName(Choice& choice, int category, const char* wanted, bool isForAll)
{
    if (strchr(wanted, ','))
        return setNameFromList(choice, category, wanted, isForAll);
    const char* name = *wanted ? wanted : userLocaleName(category);
    setName(choice, name, strlen(name));
    // Only a name from the environment loses its code set; one that the program gave stays as
    // written.
    if (!*wanted && !isUtf8())
        dropCodeSet(choice.name);
    return true;
}

static bool isPlain(const char* name)
{
    return strcmp(name, "C") == 0 || strcmp(name, "POSIX") == 0;
}

// A locale that another category has, or had until now, is not looked for again.
static LoadedLocale loadChoice(const Choice& choice, const Selection& next, int known)
{
    if (isPlain(choice.name))
        return {&plainLocale, nullptr};
    for (int i = 0; i < CATEGORIES; ++i) {
        if (strcmp(selection.of[i].name, choice.name) == 0)
            return selection.of[i].loaded;
        // Entries of next from known on may have a new name with an old locale, so only those
        // before it count. For a single category known is 0, and the current selection is enough.
        if (i < known && strcmp(next.of[i].name, choice.name) == 0)
            return next.of[i].loaded;
    }
    return loadLocale(choice.name);
}

static bool choose(int category, const char* wanted, Selection& next)
{
    bool isForAll = category == LC_ALL;
    for (int i = 0; i < CATEGORIES; ++i) {
        if (!isForAll && i != category)
            continue;
        Choice& choice = next.of[i];
        if (!chooseName(choice, i, wanted, isForAll))
            return false;
        choice.loaded = loadChoice(choice, next, isForAll ? i : 0);
        // Entries already changed do no harm, as next is the caller's copy and is dropped.
        if (!choice.loaded.locale)
            return false;
    }
    if (isForAll || category == LC_CTYPE || category == LC_COLLATE)
        next.codeSetCategory = isForAll ? LC_CTYPE : category;
    return true;
}

static bool isOneLocale()
{
    for (const Choice& choice : selection.of)
        if (choice.loaded.locale != selection.of[0].loaded.locale)
            return false;
    return true;
}

// Joins objects of several locales. The leader's operations answer for the whole.
static const LocaleObject* mixLocales(const LocaleObject& leader)
{
    // Written over at each call, so it is good for one current locale at a time.
    static constinit LocaleObject mixed;
    auto chosen = [](int category) { return selection.of[category].loaded.locale; };
    mixed.nl_langinfo = leader.nl_langinfo;
    mixed.localeconv = leader.localeconv;
    mixed.init = leader.init;
    // Goes together with the leader's operations above, which belong to this data.
    mixed.data = leader.data;
    mixed.charmap = chosen(selection.codeSetCategory)->charmap;
    mixed.collate = chosen(LC_COLLATE)->collate;
    mixed.ctype = chosen(LC_CTYPE)->ctype;
    mixed.monetary = chosen(LC_MONETARY)->monetary;
    mixed.numeric = chosen(LC_NUMERIC)->numeric;
    mixed.response = chosen(LC_MESSAGES)->response;
    mixed.time = chosen(LC_TIME)->time;
    mixed.tod = chosen(LC_TOD)->tod;
    mixed.syntax = chosen(LC_SYNTAX)->syntax;
    mixed.init(&mixed);
    return &mixed;
}

// The number in a code-set name like "Mirex-932", else 0, which means the process's code page.
static uint32_t codePageOf(const char* codeSet)
{
    static constexpr char prefix[] = "Mirex-";
    if (strncmp(codeSet, prefix, sizeof prefix - 1) != 0)
        return 0;
    char* end;
    unsigned long number = strtoul(codeSet + sizeof prefix - 1, &end, 10);
    // "Mirex-932" gives 932; anything behind the digits makes it 0.
    return *end ? 0 : number;
}

static uint32_t countryOf(uint32_t codePage)
{
    switch (codePage) {
    case 932:
    case 942:
        return 81;
    case 934:
    case 944:
    case 949:
        return 82;
    case 936:
    case 946:
        return 86;
    case 938:
    case 948:
    case 950:
        return 88;
    default:
        return 0;
    }
}

static void followLeadBytes(const LoadedLocale& characters)
{
    uint32_t codePage = characters.mirror ? codePageOf(characters.locale->charmap->codeSet) : 0;
    const CountryCode country = {countryOf(codePage), codePage};
    if (crtGlobal.leadByteRanges &&
        DosQueryDBCSEnv(LEAD_BYTE_SIZE, &country, crtGlobal.leadByteRanges) != NO_ERROR)
        *crtGlobal.leadByteRanges = 0;
}

static void updateMirror(const LocaleMirror& mirror)
{
    *mirror.locale = currentLocale;
    *mirror.ctype = currentLocale->ctype;
    *mirror.charmap = currentLocale->charmap;
    *mirror.collate = currentLocale->collate;
    *mirror.monetary = currentLocale->monetary;
    *mirror.numeric = currentLocale->numeric;
    *mirror.time = currentLocale->time;
    *mirror.response = currentLocale->response;
    *mirror.syntax = currentLocale->syntax;
    *mirror.tod = currentLocale->tod;
    *mirror.byteClasses = _ctype;
    *mirror.upperIndex = _ctype_upperidx;
    *mirror.lowerIndex = _ctype_loweridx;
    *mirror.upper = _ctype_upper;
    *mirror.lower = _ctype_lower;
    *mirror.classIndex = _ctype_ctypeidx;
    *mirror.moreByteClasses = _ctype_cmask;
    *mirror.masks = _ctype_mask;
    *mirror.longestCharacter = _mb_cur_max;
}

static void install(int category)
{
    // The leader matters just for a mixture: the category chosen last lends its operations, or
    // that of LC_TOD when all were chosen.
    int leader = category == LC_ALL ? LC_TOD : category;
    const LocaleObject* chosen = selection.of[leader].loaded.locale;
    installLocale(isOneLocale() ? chosen : mixLocales(*chosen));
    if (category == LC_ALL || category == LC_TOD)
        bringZone(currentLocale->tod == &ownZone ? nullptr : &currentLocale->tod->rule);
    followLeadBytes(selection.of[selection.codeSetCategory].loaded);
    // Must follow installLocale(), since mirrors copy what is current. A module chosen for several
    // categories is written more than once, with the same values.
    for (const Choice& choice : selection.of)
        if (choice.loaded.mirror)
            updateMirror(*choice.loaded.mirror);
}

static char* append(char* end, const char* text)
{
    strcpy(end, text);
    return end + strlen(end);
}

// The names of all categories, joined unless they are one.
static char* nameOfAll()
{
    // Each name has a place for 260 bytes and a comma; the last one's is for the ending zero.
    static constinit char names[CATEGORIES * (LONGEST_NAME + 1)] = "";
    const Choice& first = selection.of[0];
    char* end = append(names, first.name);
    bool differs = false;
    for (int i = 1; i < CATEGORIES; ++i) {
        *end++ = ',';
        end = append(end, selection.of[i].name);
        differs |= strcmp(first.name, selection.of[i].name) != 0;
    }
    // If all names are equal, the joined text is overwritten by the single name. Either way the
    // next call changes the text that the caller got.
    return differs ? names : strcpy(names, first.name);
}

char* setlocale(int category, const char* locale)
{
    if (category < LC_ALL || category >= CATEGORIES)
        return nullptr;
    // Declared before the guard and so destroyed after it: the lock is free again before the hold
    // ends.
    SignalHold hold;
    CrtSemGuard guard(crtGlobal.locks.locale);
    // Null asks for the name without changing anything.
    if (locale) {
        Selection next = selection;
        if (!choose(category, locale, next))
            return nullptr;
        selection = next;
        install(category);
    }
    return category == LC_ALL ? nameOfAll() : selection.of[category].name;
}

const LocaleObject* userLocale(int category)
{
    SignalHold hold;
    CrtSemGuard guard(crtGlobal.locks.locale);
    const char* name = userLocaleName(category);
    // Loads without choosing, so selection and current locale stay as they are. Null comes back if
    // the locale can't be loaded.
    return isPlain(name) ? &plainLocale : loadLocale(name).locale;
}
