#include <float.h>

const char _INFINITY_STR[] = "INFINITY";
const char _LC_INFINITY_STR[] = "infinity";
const char _INF_STR[] = "INF";
const char _LC_INF_STR[] = "inf";
const char _NAN_STR[] = "NAN";
const char _LC_NAN_STR[] = "nan";
const int _INFINITY_LEN = 8;
const int _INF_LEN = 3;
const int _NAN_LEN = 3;

const double _infinity = __builtin_inf();
const double _dposqnan = __builtin_nan("");
const float _fposqnan = __builtin_nanf("");
const float _fposinfi = __builtin_inff();
const long double _LHUGE_VAL = __builtin_infl();
const long double _ldposqnan = __builtin_nanl("");
const long double _ldposinfi = __builtin_infl();

const unsigned _IEEE_DBL_SIGN_NEG_MASK = 0x80000000;
const unsigned _MAKE_DBL_POSITIVE = 0x7FFFFFFF;
const unsigned _IEEE_DBL_ALL_EXP_MASK = 0x7FF00000;
const unsigned _IEEE_DBL_INF_MASK = 0x000FFFFF;
const unsigned _IEEE_LDBL_SIGN_NEG_MASK = 0x8000;
const unsigned _MAKE_LDBL_POSITIVE = 0x7FFF;
const unsigned _IEEE_LDBL_ALL_EXP_MASK = 0x7FFF;
const unsigned _IEEE_LDBL_INF_MASK = 0x80000000;
