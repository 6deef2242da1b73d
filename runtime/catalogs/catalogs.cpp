/*
 * Implements catopen, catgets and catclose over one list of open catalogues. A name that is
 * already in the list shares its catalogue and raises openCount; another is searched for, loaded
 * and put in front. Each of the three calls first makes a CatalogAccess, which holds the lock for
 * the list. catgets and catclose look a handle up by its address before they use it.
 */
#include "runtime/catalogs/catalog.hpp"
#include "runtime/catalogs/catalogpaths.hpp"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/exceptions/signalhold.hpp"
#include "runtime/processes/environment.hpp"
#include <errno.h>
#include <locale.h>
#include <nl_types.h>
#include <stdlib.h>
#include <string.h>

// What catopen gives out.
struct __catalog
{
    __catalog* next;
    char* name; // as the program gave it
    Catalog* content;
    int openCount;
};

static __catalog* const NONE = reinterpret_cast<__catalog*>(-1);
static constinit __catalog* openCatalogs = nullptr;

struct KeptErrno
{
    ~KeptErrno() { errno = value; }
    const int value = errno;
};

// For calls that work on the list and on files.
struct CatalogAccess
{
    // Members are destroyed in reverse order, so errno is put back last, after the lock is
    // released and the other members are done.
    KeptErrno error;
    SignalHold hold;
    OwnMemory memory;
    CrtSemGuard guard{crtGlobal.locks.catalogs};
};

// Where the list points to a catalogue, or to its end when the catalogue is not open (any more).
static __catalog** placeOf(const __catalog* catalog)
{
    // The address of the link itself lets catclose unlink the first entry like any other.
    __catalog** place = &openCatalogs;
    while (*place && *place != catalog)
        place = &(*place)->next;
    return place;
}

static __catalog* findNamed(const char* name)
{
    // Names are compared as they were given, so one file opened under two names is loaded twice.
    __catalog* catalog = openCatalogs;
    while (catalog && strcmp(catalog->name, name) != 0)
        catalog = catalog->next;
    return catalog;
}

static Catalog* findFile(const char* name, int flags)
{
    if (strpbrk(name, "\\/"))
        return Catalog::open(name);
    const char* templates = placeInEnvironment("NLSPATH");
    const char* locale = flags == NL_CAT_LOCALE ? nullptr : getenv("LANG");
    CatalogPaths paths(templates && *templates ? templates : "\\i18n\\messages\\%L\\%N",
                       locale ? locale : setlocale(LC_MESSAGES, nullptr), name);
    // The first file that opens ends the search, even if load() then finds that it is no
    // catalogue.
    while (paths.next())
        if (Catalog* found = Catalog::open(paths.path()))
            return found;
    return nullptr;
}

static __catalog* openNew(const char* name, int flags)
{
    auto* catalog = static_cast<__catalog*>(malloc(sizeof(__catalog)));
    char* const copy = strdup(name);
    Catalog* const content = catalog && copy ? findFile(name, flags) : nullptr;
    if (!content || !content->load()) {
        if (content)
            content->close();
        free(catalog);
        free(copy);
        return nullptr;
    }
    *catalog = {openCatalogs, copy, content, 0};
    openCatalogs = catalog;
    return catalog;
}

nl_catd catopen(const char* name, int flags)
{
    CatalogAccess access;
    __catalog* catalog = findNamed(name);
    if (!catalog)
        catalog = openNew(name, flags);
    if (!catalog)
        return NONE;
    ++catalog->openCount;
    return catalog;
}

char* catgets(nl_catd catalog, int set, int number, const char* otherwise)
{
    CatalogAccess access;
    char* text = *placeOf(catalog) ? catalog->content->text(set, number) : nullptr;
    return text ? text : const_cast<char*>(otherwise);
}

int catclose(nl_catd catalog)
{
    CatalogAccess access;
    __catalog** place = placeOf(catalog);
    if (!*place)
        return -1;
    // After two calls of catopen the count is 2: the first catclose leaves 1 and the catalogue
    // stays, the second reaches 0 and frees it.
    if (--catalog->openCount > 0)
        return 0;
    *place = catalog->next;
    catalog->content->close();
    free(catalog->name);
    free(catalog);
    return 0;
}
