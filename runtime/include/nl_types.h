/* Numbered messages in the user's language, from catalogues that makecatalog builds */
#ifndef ORVIK_NL_TYPES_H
#define ORVIK_NL_TYPES_H
#include <_bind.h>

/* For catopen: the language is that of LC_MESSAGES, not the one in LANG. */
#define NL_CAT_LOCALE 1

_RT_BEGIN

typedef struct __catalog* nl_catd;

/* Opens a file in one of the places that NLSPATH lists, as in "/usr/share/%L/%N;/opt/app/%l.cat".
   A name with a slash or a backslash is the file's own. (nl_catd)-1 when there is none. */
nl_catd catopen(const char* name, int flags) _RT(catopen);
/* The text stays until the catalogue is closed as often as it was opened. */
char* catgets(nl_catd catalog, int set, int number, const char* otherwise) _RT(catgets);
int catclose(nl_catd catalog) _RT(catclose);

_RT_END
#endif
