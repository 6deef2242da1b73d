// Functions that are over in a few nanoseconds, against the host's.
#include "bench/race.h"
#include <cctype>
#include <cmath>
#include <csetjmp>

// Binds a declaration to our function by its symbol, so that OURS(pow) gives "_R_pow" and the
// host's pow stays callable beside it. Each race calls the two versions with the same kind of
// arguments, and the sums are kept so that the calls aren't dropped.
#define OURS(name) __asm__("_R_" #name)
extern "C" {
struct OurPlace
{
    long data[11];
};
// The attribute warns the compiler that the call can return a second time.
int ourSetjmp(OurPlace*) OURS(setjmp) __attribute__((__returns_twice__));
[[noreturn]] void ourLongjmp(OurPlace*, int) OURS(longjmp);
double ourPow(double, double) OURS(pow);
int ourIsalpha(int) OURS(isalpha);
}

int main()
{
    static OurPlace ourPlace;
    static std::jmp_buf hostPlace;
    raceOften(
        "setjmp", [] { ourSetjmp(&ourPlace); }, [] { setjmp(hostPlace); });
    raceOften(
        "setjmp and longjmp",
        [] {
            // The jump returns here with 1, so the branch is taken only once.
            if (ourSetjmp(&ourPlace) == 0)
                ourLongjmp(&ourPlace, 1);
        },
        [] {
            if (setjmp(hostPlace) == 0)
                std::longjmp(hostPlace, 1);
        });

    double base = 1.1, sum = 0;
    raceOften(
        "pow", [&] { sum += ourPow(base += 1e-6, 2.7); },
        [&] { sum += std::pow(base += 1e-6, 2.7); });
    keep(sum);
    int letters = 0, next = 0;
    // The mask keeps the argument within 0 to 127.
    raceOften(
        "isalpha, called", [&] { letters += ourIsalpha(++next & 127); },
        [&] { letters += std::isalpha(++next & 127); });
    keep(letters);
}
