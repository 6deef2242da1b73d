/* Text from one code set into another */
#ifndef ORVIK_ICONV_H
#define ORVIK_ICONV_H
#include <_bind.h>
#define __need_size_t
#include <stddef.h>

_RT_BEGIN

typedef struct __converter* iconv_t;

/* The code sets that are there, in capital or small letters:

       UTF-8        UTF8
       UCS-2        UCS2, UTF-16LE; wide characters
       US-ASCII     ASCII
       ISO8859-1    ISO-8859-1, Latin1
       ISO8859-15   ISO-8859-15, Latin9
       Shift_JIS    SJIS, x-sjis, Windows-31J, CP932, Mirex-932
       CP1252       Windows-1252, Mirex-1252
       CP437, CP850, or Mirex-437 and so on

   More of them may lie in the directories that LOCPATH lists. (iconv_t)-1 when there is no
   converter; docs/runtime.md shows how to reach the host's. */
iconv_t iconv_open(const char* to, const char* from) _RT(iconv_open);
/* Moves both places and counts down what is left. Answers how many characters were replaced because
   the code set lacks them. (size_t)-1 when it stops early: errno is E2BIG without room, EILSEQ at
   bytes that are no character, EINVAL at a character that is not whole. */
size_t iconv(iconv_t converter, char** in, size_t* inLeft, char** out, size_t* outLeft) _RT(iconv);
int iconv_close(iconv_t converter) _RT(iconv_close);

/* The number of a code set, 0 for an unknown one, and its name, which the caller frees. */
int cstoccsid(const char* name) _RT(cstoccsid);
char* ccsidtocs(int number) _RT(ccsidtocs);

_RT_END
#endif
