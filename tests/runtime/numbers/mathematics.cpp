/*
 * Checks the results and error numbers of the mathematical functions, then the state of the
 * floating-point unit. Errors pass through the _matherr defined here: while answer is 0 it
 * declines, and the table sees the run time's own results; any other answer replaces them. The
 * last test changes rounding, flags and masks, and puts the control word back before it ends.
 */
#include "check.h"
#include "platform/kernel/threads.h"
#include <errno.h>
#include <float.h>
#include <math.h>
#include <process.h>

static constexpr double INFINITE = __builtin_inf();
static constexpr double NOT_A_NUMBER = __builtin_nan("");

// Compares the bytes, because NaN differs from itself and -0 equals 0, while the table tells both
// signs apart.
static bool isSame(double one, double other)
{
    return __builtin_memcmp(&one, &other, sizeof one) == 0;
}

// These wrappers fix one argument, so that functions of two fit the table's column of functions of
// one.
static double secondBessel(double x) { return _yn(2, x); }
static double zeroPower(double x) { return pow(0, x); }
static double powerOfMinusEight(double x) { return pow(-8, x); }
static double powerOfTen(double x) { return pow(10, x); }
static double angleOfZero(double x) { return atan2(x, 0); }
static double restByZero(double x) { return fmod(x, 0); }
static double scaled(double x) { return ldexp(x, 2000); }
// The result is x times the root of 2: 1.5e308 gives about 2.1e308, above the largest double,
// although x itself is in range.
static double distance(double x) { return _hypot(x, x); }

TEST("errors have their results and numbers")
{
    struct
    {
        const char* name;
        double (*function)(double);
        double argument;
        double result;
        // An overflow from a finite argument is ERANGE, but the exp of infinity is infinite
        // without an error, and exp -800 sinks to 0 without one.
        int error;
    } static const cases[] = {
        {"log 0", log, 0, -INFINITE, ERANGE},
        {"log -1", log, -1, -NOT_A_NUMBER, EDOM},
        {"log10 -0", log10, -0.0, -INFINITE, ERANGE},
        {"sqrt -4", sqrt, -4, 0, EDOM},
        {"sqrt -0", sqrt, -0.0, -0.0, 0},
        {"asin 2", asin, 2, 0, EDOM},
        {"acos -2", acos, -2, 0, EDOM},
        {"sin 1e300", sin, 1e300, NOT_A_NUMBER, ERANGE},
        {"cos infinite", cos, INFINITE, NOT_A_NUMBER, ERANGE},
        {"exp 800", exp, 800, INFINITE, ERANGE},
        {"exp infinite", exp, INFINITE, INFINITE, 0},
        {"exp -800", exp, -800, 0, 0},
        {"sinh -800", sinh, -800, -INFINITE, ERANGE},
        {"cosh -800", cosh, -800, INFINITE, ERANGE},
        {"tanh 20", tanh, 20, 1, 0},
        {"pow 0 0", zeroPower, 0, 0, EDOM},
        {"pow 0 -1", zeroPower, -1, 0, EDOM},
        {"pow -8 3", powerOfMinusEight, 3, -512, 0},
        {"pow -8 1/3", powerOfMinusEight, 1.0 / 3, 0, EDOM},
        {"pow 10 400", powerOfTen, 400, INFINITE, ERANGE},
        {"atan2 0 0", angleOfZero, 0, 0, EDOM},
        {"fmod 1 0", restByZero, 1, 0, EDOM},
        {"fmod NaN 0", restByZero, NOT_A_NUMBER, NOT_A_NUMBER, EDOM},
        {"ldexp -1 2000", scaled, -1, -INFINITE, ERANGE},
        {"hypot", distance, 1.5e308, INFINITE, ERANGE},
        {"gamma 0", _gamma, 0, INFINITE, ERANGE},
        {"gamma -2.5", _gamma, -2.5, -NOT_A_NUMBER, EDOM},
        {"gamma 1", _gamma, 1, 0, 0},
        {"j0 0", _j0, 0, 1, 0},
        {"j0 1e16", _j0, 1e16, 0, ERANGE},
        {"y0 0", _y0, 0, -INFINITE, EDOM},
        {"y1 1e-310", _y1, 1e-310, -INFINITE, ERANGE},
        {"y2 1e-200", secondBessel, 1e-200, -INFINITE, ERANGE},
    };
    for (const auto& row : cases) {
        check::Case label(row.name);
        errno = 0;
        double result = row.function(row.argument);
        CHECK(isSame(result, row.result));
        CHECK_EQUAL(errno, row.error);
    }
}

static _exception lastError;
static double answer = 0;

// Takes the place of the run time's own.
int _matherr(_exception* error)
{
    // Copied before retval is overwritten, so the copy keeps what the run time had put there.
    lastError = *error;
    error->retval = answer;
    // Zero declines, and then the 0 in retval is not used: log 0 still gives -INFINITE in the
    // table. Otherwise retval becomes the result and errno stays as it was.
    return answer != 0;
}

TEST("a program can answer errors itself")
{
    answer = 42;
    errno = 0;
    CHECK_EQUAL(log(-1), 42);
    CHECK_EQUAL(errno, 0);
    CHECK_EQUAL(lastError.type, _DOMAIN);
    CHECK_EQUAL(lastError.name, "log");
    CHECK_EQUAL(lastError.arg1, -1);
    // Left at 42, it would go on replacing the result of later errors.
    answer = 0;
}

// Volatile, so that the division happens at run time, under the control word of that moment, and
// is not worked out by the compiler.
static volatile double one = 1, three = 3;

static void divide(void* result)
{
    CHECK_EQUAL(_control87(0, 0), 0x0322);
    *static_cast<double*>(result) = one / three;
}

TEST("the control word")
{
    CHECK_EQUAL(_control87(0, 0), 0x0322);
    constexpr unsigned ROUNDING = 0x0C00, UPWARDS = 0x0800;
    // Answers the word from before the change. Only the bits of the mask are replaced, so 0x0322
    // becomes 0x0B22.
    CHECK_EQUAL(_control87(UPWARDS, ROUNDING), 0x0322);
    CHECK_EQUAL(_control87(0, 0), 0x0B22);

    double above = one / three;
    double nearest; // a new thread starts afresh
    unsigned thread = static_cast<unsigned>(_beginthread(divide, nullptr, 65536, &nearest));
    // The thread writes into nearest on this stack, so it has to end before the value is read.
    DosWaitThread(&thread, WAIT_UNTIL_ENDED);
    // The double nearest to 1/3 lies beneath it, so rounding upwards gives the next larger one.
    CHECK(nearest < above);
    // Answers the flags as they were before it cleared them, hence the 0 from _status87
    // afterwards.
    CHECK_EQUAL(_clear87() & 0x20, 0x20); // inexact
    CHECK_EQUAL(_status87() & 0x3F, 0);
    _fpreset();
    CHECK_EQUAL(_control87(0, 0), 0x0322);
    CHECK_EQUAL(one / three, nearest);

    CHECK_EQUAL(_control87(0x033F, 0xFFFF), 0x0322);
    _fpninit();
    CHECK_EQUAL(_control87(0, 0), 0x037F);
    // _fpninit leaves 0x037F, not the run time's 0x0322, which later code on this thread starts
    // from.
    _fpreset();
    CHECK_EQUAL(_ilog2(1024), 10);
}
