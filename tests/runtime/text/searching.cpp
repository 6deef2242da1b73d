/*
 * Sorts and searches byte arrays with qsort, bsearch, _lfind and _lsearch, and draws numbers with
 * rand in two threads. The helpers share elementSize and a count of comparisons, so a test must
 * set elementSize before it fills or checks an array. The first byte of an element is its key, and
 * fill repeats it through the whole element; isWhole can thus tell a torn element from a whole
 * one.
 */
#include "check.h"
#include "platform/kernel/threads.h"
#include <initializer_list>
#include <process.h>
#include <search.h>
#include <stdlib.h>
#include <string.h>

// Elements of any size: a key in front, then bytes that must stay with it.
static size_t elementSize;
static int comparisons;
static int order(const void* one, const void* other)
{
    ++comparisons;
    return *static_cast<const unsigned char*>(one) - *static_cast<const unsigned char*>(other);
}

static void fill(unsigned char* elements, size_t count, int kinds)
{
    for (size_t i = 0; i < count; ++i, elements += elementSize)
        memset(elements, rand() % kinds, elementSize);
}

static bool isWhole(const unsigned char* elements, size_t count, const size_t* kinds)
{
    size_t found[256] = {};
    for (size_t i = 0; i < count; ++i, elements += elementSize) {
        ++found[*elements];
        // The byte before an element is the last of its predecessor, which the loop below has
        // already found equal to that one's key.
        if (i && elements[-1] > *elements)
            return false;
        for (size_t byte = 1; byte < elementSize; ++byte)
            if (elements[byte] != *elements)
                return false;
    }
    // Equal counts of every key mean that nothing was lost or doubled; order alone would pass an
    // array of one repeated element.
    return memcmp(found, kinds, sizeof found) == 0;
}

TEST("arrays of all sizes are sorted, and no element is lost or torn")
{
    static unsigned char elements[2000 * 300];
    for (int size : {1, 2, 3, 4, 8, 12, 16, 40, 64, 300}) {
        elementSize = size;
        check::Case label(size);
        for (int round = 0; round < 60; ++round) {
            size_t count = rand() % (round % 2 ? 20 : 2000);
            fill(elements, count, round % 3 ? 256 : 3);
            size_t kinds[256] = {};
            for (size_t i = 0; i < count; ++i)
                ++kinds[elements[i * size]];
            qsort(elements, count, size, order);
            CHECK(isWhole(elements, count, kinds));
        }
    }
}

TEST("no order makes sorting slow")
{
    static unsigned char elements[100'000];
    elementSize = 1;
    for (int kinds : {1, 2, 256}) {
        fill(elements, sizeof elements, kinds);
        for (int again = 0; again < 2; ++again) {
            comparisons = 0;
            qsort(elements, sizeof elements, 1, order);
            // 100,000 elements need about 1.7 million comparisons at n log n, while a quadratic
            // sort would need billions.
            CHECK(comparisons < 3'000'000);
            // Turns the sorted array round, so that the second pass starts from descending keys.
            for (size_t i = 0; i < sizeof elements / 2; ++i) {
                unsigned char kept = elements[i];
                elements[i] = elements[sizeof elements - 1 - i];
                elements[sizeof elements - 1 - i] = kept;
            }
        }
    }
}

TEST("sorted and unsorted arrays are searched, and grow by what was not found")
{
    unsigned char letters[8] = {'b', 'd', 'f', 'h'};
    for (int count = 0; count <= 4; ++count)
        for (unsigned char key = 'a'; key < 'j'; ++key) {
            auto* found = static_cast<unsigned char*>(bsearch(&key, letters, count, 1, order));
            // Only the first count letters are searched: with count 2 these are b and d, the even
            // codes below 'f'.
            bool isThere = key % 2 == 0 && key < 'b' + 2 * count;
            CHECK(found ? isThere && *found == key : !isThere);
        }

    size_t count = 4;
    CHECK(_lfind("f", letters, &count, 1, order) == letters + 2);
    CHECK(!_lfind("a", letters, &count, 1, order));
    // The missing letter is stored at index 4 and count becomes 5, so the same call then finds it
    // and adds nothing.
    CHECK(_lsearch("a", letters, &count, 1, order) == letters + 4);
    CHECK(_lsearch("a", letters, &count, 1, order) == letters + 4);
    CHECK_EQUAL(count, 5);
}

TEST("each thread has its own random numbers")
{
    srand(7);
    int first = rand();
    int numbers[3];
    unsigned thread = _beginthread(
        [](void* numbers) {
            for (int i = 0; i < 3; ++i)
                static_cast<int*>(numbers)[i] = rand();
        },
        nullptr, 0, numbers);
    // The thread writes into this function's array, so it must have ended before the numbers are
    // read.
    DosWaitThread(&thread, WAIT_UNTIL_ENDED);
    CHECK_EQUAL(numbers[0], 16838);
    CHECK_EQUAL(numbers[1], 5758);
    CHECK_EQUAL(numbers[2], 10113);
    srand(7);
    CHECK_EQUAL(rand(), first);
}
