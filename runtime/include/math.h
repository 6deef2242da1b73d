#ifndef ORVIK_MATH_H
#define ORVIK_MATH_H
#include <_bind.h>

#define HUGE_VAL __builtin_huge_val()

/* Kinds of errors that _matherr hears of */
#define DOMAIN 1
#define SING 2
#define OVERFLOW 3
#define UNDERFLOW 4
#define TLOSS 5
#define OTHER 7

_RT_BEGIN

double sin(double x) RT(sin);
double cos(double x) RT(cos);
double tan(double x) RT(tan);
double asin(double x) RT(asin);
double acos(double x) RT(acos);
double atan(double x) RT(atan);
double atan2(double y, double x) RT(atan2);
double sinh(double x) RT(sinh);
double cosh(double x) RT(cosh);
double tanh(double x) RT(tanh);

double exp(double x) RT(exp);
double log(double x) RT(log);
double log10(double x) RT(log10);
double pow(double x, double y) RT(pow);
double sqrt(double x) RT(sqrt);

double ceil(double x) RT(ceil);
double floor(double x) RT(floor);
double fabs(double x) RT(fabs);
double fmod(double x, double y) RT(fmod);
double frexp(double x, int* exponent) RT(frexp);
double ldexp(double x, int exponent) RT(ldexp);
double modf(double x, double* whole) RT(modf);

struct _complex
{
    double x, y;
};
double _hypot(double x, double y) RT(_hypot);
double _cabs(struct _complex z) RT(_cabs);
double _erf(double x) RT(_erf);
double _erfc(double x) RT(_erfc);
/* The natural logarithm of the gamma function */
double _gamma(double x) RT(_gamma);

/* Bessel functions of the first and the second kind */
double _j0(double x) RT(_j0);
double _j1(double x) RT(_j1);
double _jn(int n, double x) RT(_jn);
double _y0(double x) RT(_y0);
double _y1(double x) RT(_y1);
double _yn(int n, double x) RT(_yn);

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
int _matherr(struct _exception* error) RT(_matherr);

_RT_END
#endif
