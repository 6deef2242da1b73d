#ifndef ORVIK_MATH_H
#define ORVIK_MATH_H
#include <_bind.h>

#define HUGE_VAL __builtin_huge_val()

/* Kinds of errors that _matherr hears of */
#define _DOMAIN 1
#define _SING 2
#define _OVERFLOW 3
#define _UNDERFLOW 4
#define _TLOSS 5
#define _OTHER 7

_RT_BEGIN

double sin(double x) _RT(sin);
double cos(double x) _RT(cos);
double tan(double x) _RT(tan);
double asin(double x) _RT(asin);
double acos(double x) _RT(acos);
double atan(double x) _RT(atan);
double atan2(double y, double x) _RT(atan2);
double sinh(double x) _RT(sinh);
double cosh(double x) _RT(cosh);
double tanh(double x) _RT(tanh);

double exp(double x) _RT(exp);
double log(double x) _RT(log);
double log10(double x) _RT(log10);
double pow(double x, double y) _RT(pow);
double sqrt(double x) _RT(sqrt);

double ceil(double x) _RT(ceil);
double floor(double x) _RT(floor);
double fabs(double x) _RT(fabs);
double fmod(double x, double y) _RT(fmod);
double frexp(double x, int* exponent) _RT(frexp);
double ldexp(double x, int exponent) _RT(ldexp);
double modf(double x, double* whole) _RT(modf);

struct _complex
{
    double x, y;
};
double _hypot(double x, double y) _RT(_hypot);
double _cabs(struct _complex z) _RT(_cabs);
double _erf(double x) _RT(_erf);
double _erfc(double x) _RT(_erfc);
/* The natural logarithm of the gamma function */
double _gamma(double x) _RT(_gamma);

/* Bessel functions of the first and the second kind */
double _j0(double x) _RT(_j0);
double _j1(double x) _RT(_j1);
double _jn(int n, double x) _RT(_jn);
double _y0(double x) _RT(_y0);
double _y1(double x) _RT(_y1);
double _yn(int n, double x) _RT(_yn);

/* A program's own _matherr is called for every error. When it answers other than 0, retval is the
   result and errno stays as it is. */
struct _exception
{
    int type;
    const char* name;
    double arg1;
    double arg2;
    double retval;
};
int _matherr(struct _exception* error) _RT(_matherr);

_RT_END
#endif
