#ifndef ORVIK_MONETARY_H
#define ORVIK_MONETARY_H
#include <_bind.h>
#define __need_size_t
#include <stddef.h>
_RT_BEGIN

/* Amounts of money, each a double: "%n" with the currency's own symbol, "%i" with the international
   one, as in "%#6.2n". Answers the text's length, or -1 when it does not fit. */
long strfmon(char* text, size_t size, const char* format, ...) _RT(strfmon);

_RT_END
#endif
