#ifndef ORVIK_LOCALE_H
#define ORVIK_LOCALE_H
#include <_bind.h>
#define __need_NULL
#include <stddef.h>

#define LC_ALL (-1)
#define LC_COLLATE 0
#define LC_CTYPE 1
#define LC_NUMERIC 2
#define LC_MONETARY 3
#define LC_TIME 4
#define LC_TOD 5 /* time zone */
#define LC_MESSAGES 6
#define LC_SYNTAX 7 /* characters whose place differs between code sets */

_RT_BEGIN

/* How numbers and amounts of money are written. CHAR_MAX means that the locale does not say. */
struct lconv
{
    char* decimal_point;
    char* thousands_sep;
    char* grouping;
    char* int_curr_symbol;
    char* currency_symbol;
    char* mon_decimal_point;
    char* mon_thousands_sep;
    char* mon_grouping;
    char* positive_sign;
    char* negative_sign;
    char int_frac_digits;
    char frac_digits;
    char p_cs_precedes;
    char p_sep_by_space;
    char n_cs_precedes;
    char n_sep_by_space;
    char p_sign_posn;
    char n_sign_posn;
    char* left_paren;
    char* right_paren;
    char* negative_sign_alt;
    char* positive_sign_alt;
};

/* How dates and times are written. Weeks begin on Sunday. */
struct dtconv
{
    char* abbrev_month_names[12];
    char* month_names[12];
    char* abbrev_day_names[7];
    char* day_names[7];
    char* date_time_format;
    char* date_format;
    char* time_format;
    char* am_string;
    char* pm_string;
    char* time_format_ampm;
};

/* Characters whose place differs between code sets, as the locale's code set has them */
struct syntx
{
    char* codeset;
    char backslash;
    char right_bracket;
    char left_bracket;
    char right_brace;
    char left_brace;
    char circumflex;
    char tilde;
    char exclamation_mark;
    char number_sign;
    char vertical_line;
    char dollar_sign;
    char commercial_at;
    char grave_accent;
};

/* Selects a locale for a category, or for all of them; answers its name, or null when there is no
   such locale. "" means the one that the environment names, "C" and "POSIX" are built in; others,
   as in "de_DE.UTF-8", come from locale modules in the folders that LOCPATH lists, the installed
   ones, or the current directory. The module belongs to the user or to the system, or is refused. A
   program with more rights than its user's looks past LOCPATH and takes only the system's. Without
   a locale: the name in force.

   In "C" characters are bytes. setlocale(LC_CTYPE, "C.UTF-8") after setlocale(LC_ALL, "") makes
   them those of UTF-8 whatever LANG says. */
char* setlocale(int category, const char* locale) _RT(setlocale);
struct lconv* localeconv(void) _RT(localeconv);
struct dtconv* localdtconv(void) _RT(localdtconv);
struct syntx* getsyntx(void) _RT(getsyntx);

/* Whether an answer means yes (1), no (0), or neither (-1). */
int _rpmatch(const char* answer) _RT(_rpmatch);

_RT_END
#endif
