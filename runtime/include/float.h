#ifndef ORVIK_FLOAT_H
#define ORVIK_FLOAT_H
#include <_bind.h>

#define FLT_ROUNDS 1
#define FLT_RADIX __FLT_RADIX__

#define FLT_MANT_DIG __FLT_MANT_DIG__
#define FLT_DIG __FLT_DIG__
#define FLT_MIN_EXP __FLT_MIN_EXP__
#define FLT_MIN_10_EXP __FLT_MIN_10_EXP__
#define FLT_MAX_EXP __FLT_MAX_EXP__
#define FLT_MAX_10_EXP __FLT_MAX_10_EXP__
#define FLT_MAX __FLT_MAX__
#define FLT_EPSILON __FLT_EPSILON__
#define FLT_MIN __FLT_MIN__

#define DBL_MANT_DIG __DBL_MANT_DIG__
#define DBL_DIG __DBL_DIG__
#define DBL_MIN_EXP __DBL_MIN_EXP__
#define DBL_MIN_10_EXP __DBL_MIN_10_EXP__
#define DBL_MAX_EXP __DBL_MAX_EXP__
#define DBL_MAX_10_EXP __DBL_MAX_10_EXP__
#define DBL_MAX ((double)__DBL_MAX__)
#define DBL_EPSILON ((double)__DBL_EPSILON__)
#define DBL_MIN ((double)__DBL_MIN__)

#define LDBL_MANT_DIG __LDBL_MANT_DIG__
#define LDBL_DIG __LDBL_DIG__
#define LDBL_MIN_EXP __LDBL_MIN_EXP__
#define LDBL_MIN_10_EXP __LDBL_MIN_10_EXP__
#define LDBL_MAX_EXP __LDBL_MAX_EXP__
#define LDBL_MAX_10_EXP __LDBL_MAX_10_EXP__
#define LDBL_MAX __LDBL_MAX__
#define LDBL_EPSILON __LDBL_EPSILON__
#define LDBL_MIN __LDBL_MIN__

_RT_BEGIN

/* The control word of the calling thread: exception masks in bits 0 to 5, precision in 8 and 9,
   rounding in 10 and 11. Returns the word that was in force. The masks are kept but change nothing:
   errors are reported by errno, and SIGFPE never comes from calculations with floating-point
   numbers. _status87 tells what has happened in them since _clear87: 0x01 an invalid operation,
   0x04 a division by zero, 0x08 an overflow. */
unsigned _control87(unsigned word, unsigned mask) _RT(_control87);
unsigned _clear87(void) _RT(_clear87);
unsigned _status87(void) _RT(_status87);
void _fpreset(void) _RT(_fpreset);
void _fpninit(void) _RT(_fpninit);

/* The place of the highest bit set; 0 for 0 */
int _ilog2(unsigned number) _RT(_ilog2);

/* The texts of values without digits */
extern const char _INFINITY_STR[] _RT(_INFINITY_STR);
extern const char _LC_INFINITY_STR[] _RT(_LC_INFINITY_STR);
extern const char _INF_STR[] _RT(_INF_STR);
extern const char _LC_INF_STR[] _RT(_LC_INF_STR);
extern const char _NAN_STR[] _RT(_NAN_STR);
extern const char _LC_NAN_STR[] _RT(_LC_NAN_STR);
extern const int _INFINITY_LEN _RT(_INFINITY_LEN);
extern const int _INF_LEN _RT(_INF_LEN);
extern const int _NAN_LEN _RT(_NAN_LEN);

extern const double _infinity _RT(_infinity);
extern const double _dposqnan _RT(_dposqnan);
extern const float _fposqnan _RT(_fposqnan);
extern const float _fposinfi _RT(_fposinfi);
extern const long double _LHUGE_VAL _RT(_LHUGE_VAL);
extern const long double _ldposqnan _RT(_ldposqnan);
extern const long double _ldposinfi _RT(_ldposinfi);

/* Masks for the upper 32 bits of a double */
extern const unsigned _IEEE_DBL_SIGN_NEG_MASK _RT(_IEEE_DBL_SIGN_NEG_MASK);
extern const unsigned _MAKE_DBL_POSITIVE _RT(_MAKE_DBL_POSITIVE);
extern const unsigned _IEEE_DBL_ALL_EXP_MASK _RT(_IEEE_DBL_ALL_EXP_MASK);
extern const unsigned _IEEE_DBL_INF_MASK _RT(_IEEE_DBL_INF_MASK);
/* The same for the 16 bits of sign and exponent of a long double, and the 32 below them */
extern const unsigned _IEEE_LDBL_SIGN_NEG_MASK _RT(_IEEE_LDBL_SIGN_NEG_MASK);
extern const unsigned _MAKE_LDBL_POSITIVE _RT(_MAKE_LDBL_POSITIVE);
extern const unsigned _IEEE_LDBL_ALL_EXP_MASK _RT(_IEEE_LDBL_ALL_EXP_MASK);
extern const unsigned _IEEE_LDBL_INF_MASK _RT(_IEEE_LDBL_INF_MASK);

_RT_END
#endif
