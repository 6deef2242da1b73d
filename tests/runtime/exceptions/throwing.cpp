/*
 * Checks that the runtime's functions for throwing and catching deal with the same exceptions as
 * the language's throw and catch. A type is given as text: R for a reference, P for a pointer, C
 * for const, then the length of the name and the name.
 */
#include "check.h"
#include <string.h>
#include <throw.h>

struct Root
{
    virtual ~Root() = default;
    int value = 1;
};
struct Other
{
    virtual ~Other() = default;
    int value = 2;
};
// Root is the second base, so its address differs from the whole object's and a match has to
// adjust it.
struct Problem : Other, Root
{};
struct Shortage : virtual Root
{};
struct Stranger
{};

template <class T>
static void* match(const T& thrown, const char* type)
{
    try {
        throw thrown;
    } catch (...) {
        // Good for a null test only: the thrown copy is gone once the catch clause is left.
        return __CatchMatch(type);
    }
}

TEST("a thrown object is matched by the text of a type, as a catch clause would")
{
    Problem problem;
    const Problem* constant = &problem;
    CHECK(match(problem, "R7Problem"));
    CHECK(match(problem, "RC4Root"));
    CHECK(match(problem, "5Other"));
    CHECK(match(Shortage(), "R4Root"));
    CHECK(!match(problem, "R8Stranger"));
    CHECK(match(1, "i"));
    CHECK(!match(1, "l"));

    CHECK(match(&problem, "P4Root"));
    CHECK(match(&problem, "Pv"));
    CHECK(match(constant, "PC4Root"));
    // A match may add const but not drop it.
    CHECK(!match(constant, "P4Root"));
    CHECK(!match(constant, "Pv"));
    CHECK(match("text", "PCc"));
}

TEST("the match is the address of the part that was asked for")
{
    Problem problem;
    try {
        throw &problem;
    } catch (...) {
        // For a thrown pointer the match is the address of a pointer, hence the two stars.
        CHECK_EQUAL((*static_cast<Root**>(__CatchMatch("P4Root")))->value, 1);
        CHECK_EQUAL((*static_cast<Other**>(__CatchMatch("P5Other")))->value, 2);
        __CleanupCatch();
    }
    try {
        throw problem;
    } catch (...) {
        CHECK_EQUAL(static_cast<Root*>(__CatchMatch("R4Root"))->value, 1);
    }
}

TEST("calls and catch clauses carry the same exceptions")
{
    CHECK(!*__CurrentException());
    Problem problem;
    // Differs from the default 1, so the catch clause shows that this very state was carried over.
    problem.Root::value = 42;
    const void* first = nullptr;
    try {
        try {
            __Throw(&__throwInfo<Problem>, &problem);
        } catch (const Root& caught) {
            CHECK_EQUAL(caught.value, 42);
            first = *__CurrentException();
            __ReThrow(1);
        }
    } catch (...) {
        // The same address means that the exception itself was passed on, not a copy.
        CHECK(*__CurrentException() == first);
    }
    CHECK(!*__CurrentException());
}

CHILD(rethrowsNothing) { __ReThrow(0); }
TEST("passing on without an exception ends the program")
{
    CHECK_EQUAL(check::run(rethrowsNothing).exitCode, 3);
}
