// The mathematical functions: arguments are tested here, the host computes.
#include <errno.h>
#include <math.h>

namespace host {

// The assembler names bind these to the C library's functions; the namespace lets the functions
// below bear the same names in the source.
double sin(double) __asm__("sin");
double cos(double) __asm__("cos");
double tan(double) __asm__("tan");
double asin(double) __asm__("asin");
double acos(double) __asm__("acos");
double atan(double) __asm__("atan");
double atan2(double, double) __asm__("atan2");
double sinh(double) __asm__("sinh");
double cosh(double) __asm__("cosh");
double tanh(double) __asm__("tanh");
double exp(double) __asm__("exp");
double log(double) __asm__("log");
double log10(double) __asm__("log10");
double pow(double, double) __asm__("pow");
double sqrt(double) __asm__("sqrt");
double ceil(double) __asm__("ceil");
double floor(double) __asm__("floor");
double fmod(double, double) __asm__("fmod");
double frexp(double, int*) __asm__("frexp");
double ldexp(double, int) __asm__("ldexp");
double modf(double, double*) __asm__("modf");
double hypot(double, double) __asm__("hypot");
double erf(double) __asm__("erf");
double erfc(double) __asm__("erfc");
double lgamma(double, int* sign) __asm__("lgamma_r");
double j0(double) __asm__("j0");
double j1(double) __asm__("j1");
double jn(int, double) __asm__("jn");
double y0(double) __asm__("y0");
double y1(double) __asm__("y1");
double yn(int, double) __asm__("yn");

}

static constexpr double INFINITE = __builtin_inf();
static constexpr double NOT_A_NUMBER = __builtin_nan("");

// Comparisons with NaN fail, so NaN does not count as finite either.
static bool isFinite(double x) { return __builtin_fabs(x) < INFINITE; }
static bool isWhole(double x) { return x == host::floor(x); }

// Offers the error to the program; its answer, or else the given result and error number, hold.
static double fail(int type, const char* name, double x, double y, double result, int error)
{
    // A handler that returns nonzero decides alone: the result is retval, which it may have
    // changed, and errno is not set here.
    struct _exception record = {type, name, x, y, result};
    if (_matherr(&record) != 0)
        return record.retval;
    errno = error;
    return result;
}

// Unless a result is given, the answer is 0 and not NaN: asin(2) returns 0 with EDOM.
static double domainError(const char* name, double x, double y = 0, double result = 0)
{
    return fail(_DOMAIN, name, x, y, result, EDOM);
}

// A result beyond the largest number where the arguments were not.
static double checked(double result, const char* name, double x, double y = 0)
{
    // An argument that is infinite or NaN may rightly give such a result: exp of infinity passes,
    // while exp(1000) is reported as an overflow.
    if (isFinite(result) || !isFinite(x) || !isFinite(y))
        return result;
    return fail(_OVERFLOW, name, x, y, result, ERANGE);
}

// Beyond this, an angle says nothing about its place in the circle.
static bool isAngle(double x) { return !(__builtin_fabs(x) >= 0x1p63); }

// Infinity ends up here too. NaN does not: isAngle negates a comparison that NaN fails, so the
// host gets it and passes it on.
static double angleError(const char* name, double x)
{
    return fail(_TLOSS, name, x, 0, NOT_A_NUMBER, ERANGE);
}

double sin(double x) { return isAngle(x) ? host::sin(x) : angleError("sin", x); }
double cos(double x) { return isAngle(x) ? host::cos(x) : angleError("cos", x); }
double tan(double x) { return isAngle(x) ? host::tan(x) : angleError("tan", x); }

double asin(double x) { return __builtin_fabs(x) > 1 ? domainError("asin", x) : host::asin(x); }
double acos(double x) { return __builtin_fabs(x) > 1 ? domainError("acos", x) : host::acos(x); }
double atan(double x) { return host::atan(x); }
double atan2(double y, double x)
{
    return y == 0 && x == 0 ? domainError("atan2", y, x) : host::atan2(y, x);
}

double sinh(double x) { return checked(host::sinh(x), "sinh", x); }
double cosh(double x) { return checked(host::cosh(x), "cosh", x); }
double tanh(double x) { return host::tanh(x); }
double exp(double x) { return checked(host::exp(x), "exp", x); }

static double logarithmError(const char* name, double x)
{
    // 0 is a pole and gives minus infinity with ERANGE; below 0 there is no value, hence NaN with
    // EDOM.
    return x == 0 ? fail(_SING, name, x, 0, -INFINITE, ERANGE)
                  : domainError(name, x, 0, -NOT_A_NUMBER);
}

double log(double x) { return x <= 0 ? logarithmError("log", x) : host::log(x); }
double log10(double x) { return x <= 0 ? logarithmError("log10", x) : host::log10(x); }

double pow(double x, double y)
{
    // Catches 0 to the power of 0 as well, for which the C library would give 1.
    if (x == 0 && y <= 0)
        return domainError("pow", x, y);
    // A negative base has a real power only for whole exponents. Those of 2^53 and beyond are
    // refused, although such doubles are whole. Infinite and NaN arguments are left to the host.
    if (x < 0 && isFinite(x) && isFinite(y) && !(__builtin_fabs(y) < 0x1p53 && isWhole(y)))
        return fail(_OTHER, "pow", x, y, 0, EDOM);
    return checked(host::pow(x, y), "pow", x, y);
}

double sqrt(double x) { return x < 0 ? domainError("sqrt", x) : host::sqrt(x); }

double ceil(double x) { return host::ceil(x); }
double floor(double x) { return host::floor(x); }
double fabs(double x) { return __builtin_fabs(x); }
double fmod(double x, double y)
{
    // With a divisor of 0, a NaN dividend is handed back; the other cases give 0.
    if (y == 0 || __builtin_fabs(x) == INFINITE)
        return domainError("fmod", x, y, __builtin_isnan(x) ? x : 0);
    return host::fmod(x, y);
}
double frexp(double x, int* exponent) { return host::frexp(x, exponent); }
// The exponent is not in the record: a handler sees 0 as the second argument.
double ldexp(double x, int exponent) { return checked(host::ldexp(x, exponent), "ldexp", x); }
double modf(double x, double* whole) { return host::modf(x, whole); }

double _hypot(double x, double y) { return checked(host::hypot(x, y), "hypot", x, y); }
double _cabs(struct _complex z) { return _hypot(z.x, z.y); }
double _erf(double x) { return host::erf(x); }
double _erfc(double x) { return host::erfc(x); }

// Gives the logarithm of the gamma function, not its value: 5 yields ln 24, about 3.18. At 0 the
// type is _DOMAIN, yet the result is infinity and the error number ERANGE. The sign is dropped, as
// gamma is positive for the positive arguments that get that far.
double _gamma(double x)
{
    if (x == 0)
        return fail(_DOMAIN, "gamma", x, 0, INFINITE, ERANGE);
    if (x < 0)
        return domainError("gamma", x, 0, -NOT_A_NUMBER);
    int sign;
    return checked(host::lgamma(x, &sign), "gamma", x);
}

// ---- Bessel functions

// Where the waves can no longer be told apart.
static bool isLost(double x) { return __builtin_fabs(x) >= 0x1p52; }

static double lossError(const char* name, double x) { return fail(_TLOSS, name, x, 0, 0, ERANGE); }

double _j0(double x) { return isLost(x) ? lossError("_j0", x) : host::j0(x); }
double _j1(double x) { return isLost(x) ? lossError("_j1", x) : host::j1(x); }
double _jn(int n, double x)
{
    if (isLost(x))
        return lossError("_jn", x);
    double result = host::jn(n, x);
    // A 0 away from the origin is taken for a value too small to represent; at x = 0 it is exact
    // for orders other than 0.
    return result == 0 && x != 0 ? fail(_UNDERFLOW, "_jn", x, 0, result, ERANGE) : result;
}

// The functions of the second kind have no value at 0 and below, and fall without limit towards it.
static double secondKind(const char* name, double x, double result, int limitType)
{
    // Tested before the loss, so that large negative arguments are domain errors. The callers have
    // computed the host's result by now; it is dropped when one of these tests applies.
    if (x <= 0)
        return domainError(name, x, 0, -INFINITE);
    if (isLost(x))
        return lossError(name, x);
    // `x != x` lets a NaN argument through. Any other result that is not finite is reported with
    // the caller's type, which is _UNDERFLOW for _y1 and _OVERFLOW for _y0 and _yn.
    return isFinite(result) || x != x ? result : fail(limitType, name, x, 0, -INFINITE, ERANGE);
}

double _y0(double x) { return secondKind("_y0", x, host::y0(x), _OVERFLOW); }
double _y1(double x) { return secondKind("_y1", x, host::y1(x), _UNDERFLOW); }
double _yn(int n, double x) { return secondKind("_yn", x, host::yn(n, x), _OVERFLOW); }
