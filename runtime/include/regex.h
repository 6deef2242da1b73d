/* Regular expressions, basic and extended. Repetitions take as much as they can, and of several
   alternatives the one counts that lets the whole match end last. \1 to \9 stand for what a group
   has matched in basic expressions only; in extended ones they are digits.

   Characters are those of the locale. In "C", also where LANG names a language without a locale
   here, they are bytes, and ".$" cuts a letter in two: call setlocale(LC_CTYPE, "C.UTF-8"). */
#ifndef ORVIK_REGEX_H
#define ORVIK_REGEX_H
#include <_bind.h>
#define __need_size_t
#include <stddef.h>

/* For regcomp */
#define REG_EXTENDED 0x1
#define REG_ICASE 0x2   /* letters match in either case */
#define REG_NEWLINE 0x4 /* lines are matched, not the whole text */
#define REG_NOSUB 0x8   /* only whether there is a match is asked */
/* For regexec: the text's ends are not the ends of a line */
#define REG_NOTBOL 0x100
#define REG_NOTEOL 0x200

#define REG_NOMATCH 1
#define REG_BADPAT 2
#define REG_ECOLLATE 3
#define REG_ECTYPE 4
#define REG_EESCAPE 5
#define REG_ESUBREG 6
#define REG_EBRACK 7
#define REG_EPAREN 8
#define REG_EBRACE 9
#define REG_BADBR 10
#define REG_ERANGE 11
#define REG_ESPACE 12
#define REG_BADRPT 13
#define REG_EMBCHAR 14
#define REG_EANCHORBOL 15
#define REG_EANCHOREOL 16

_RT_BEGIN

typedef int regoff_t;

typedef struct
{
    size_t re_nsub; /* groups in the expression */
    void* re_comp;  /* the compiled program */
    unsigned re_cflags;
    unsigned re_erroff;     /* where in the pattern regcomp found its error */
    unsigned re_len;        /* of the program */
    unsigned short re_wmin; /* collating weights */
    unsigned short re_wmax;
    void* re_sub_start[10]; /* places in the program where the groups start and end */
    void* re_sub_end[10];
    unsigned char re_map[256]; /* bytes that a match can begin with */
} regex_t;

/* Offsets of what the expression, or a group, matched; -1 for nothing */
typedef struct
{
    regoff_t rm_so;
    regoff_t rm_eo;
    short _unused[2];
} regmatch_t;

int regcomp(regex_t* expression, const char* pattern, int flags) _RT(regcomp);
int regexec(const regex_t* expression, const char* text, size_t count, regmatch_t* matches,
            int flags) _RT(regexec);
size_t regerror(int code, const regex_t* expression, char* buffer, size_t size) _RT(regerror);
void regfree(regex_t* expression) _RT(regfree);

_RT_END
#endif
