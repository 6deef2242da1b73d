/*
 * Defines the words for infinity and NaN with their lengths, the special values of the floating
 * types, and masks for the bits of their upper parts; `extern` gives each constant external
 * linkage even where no earlier declaration does.
 */
#include <float.h>

extern const char _INFINITY_STR[] = "INFINITY";
extern const char _LC_INFINITY_STR[] = "infinity";
extern const char _INF_STR[] = "INF";
extern const char _LC_INF_STR[] = "inf";
extern const char _NAN_STR[] = "NAN";
extern const char _LC_NAN_STR[] = "nan";
// The lengths leave out the terminator. keepWord copies by them, so they must change together with
// the words.
extern const int _INFINITY_LEN = 8;
extern const int _INF_LEN = 3;
extern const int _NAN_LEN = 3;

extern const double _infinity = __builtin_inf();
extern const double _dposqnan = __builtin_nan("");
extern const float _fposqnan = __builtin_nanf("");
extern const float _fposinfi = __builtin_inff();
extern const long double _LHUGE_VAL = __builtin_infl();
extern const long double _ldposqnan = __builtin_nanl("");
extern const long double _ldposinfi = __builtin_infl();

extern const unsigned _IEEE_DBL_SIGN_NEG_MASK = 0x80000000;
extern const unsigned _MAKE_DBL_POSITIVE = 0x7FFFFFFF;
extern const unsigned _IEEE_DBL_ALL_EXP_MASK = 0x7FF00000;
extern const unsigned _IEEE_DBL_INF_MASK = 0x000FFFFF;
extern const unsigned _IEEE_LDBL_SIGN_NEG_MASK = 0x8000;
extern const unsigned _MAKE_LDBL_POSITIVE = 0x7FFF;
extern const unsigned _IEEE_LDBL_ALL_EXP_MASK = 0x7FFF;
extern const unsigned _IEEE_LDBL_INF_MASK = 0x80000000;
