// Strings and exceptions in programs that use the standard library's containers and threads. Run
// with the thread sanitizer, this also shows that nobody reads what another thread writes.
#include "check.h"
#include "iexcept.hpp"
#include "istring.hpp"
#include "itrace.hpp"
#include <algorithm>
#include <map>
#include <numeric>
#include <stdexcept>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

// Each thread gets its own copy of work, but the tests' lambdas capture by reference, so the
// copies share the test's variables. All eight threads are joined before the return, so the caller
// may read the results without a lock.
template <class Work>
static void onEightThreads(Work work)
{
    std::vector<std::thread> threads;
    for (int number = 0; number < 8; ++number)
        threads.emplace_back(work, number);
    for (std::thread& thread : threads)
        thread.join();
}

TEST("threads copy, change and let go of the same texts")
{
    const std::vector<IString> shared = {"", "alpha", "beta gamma", IString(nullptr, 100, 'x')};
    // The eight elements exist before the threads start and each thread assigns just its own, so
    // the vector never grows and needs no lock.
    std::vector<IString> results(8);
    onEightThreads([&](int number) {
        for (int round = 0; round < 2000; ++round) {
            std::vector<IString> mine = shared;
            // Changing the copies must leave the shared texts alone, or numbers would pile up from
            // round to round.
            for (IString& text : mine)
                text += IString(number);
            mine[1].upperCase();
            IString joined = std::accumulate(mine.begin(), mine.end(), IString());
            // For thread 3 the joined text begins "3ALPHA3beta gamma3", and its first ten
            // characters are "3ALPHA3bet".
            results[number] = joined.subString(1, 10);
        }
    });
    for (int number = 0; number < 8; ++number)
        CHECK_EQUAL(results[number], IString(number) + "ALPHA" + IString(number) + "bet");
    // With the threads gone, every copy has let go of its share and just the vector's own use is
    // left.
    CHECK_EQUAL(shared[3].buffer()->useCount(), 1);
}

TEST("threads throw and catch beside the standard library's exceptions")
{
    std::vector<int> caught(8);
    onEightThreads([&](int number) {
        for (int round = 0; round < 300; ++round)
            try {
                // Odd rounds throw the standard exception and even ones the library's, 150 of each
                // in a thread.
                if (round % 2)
                    throw std::out_of_range("standard");
                IException::throwLibraryError(154, IEXCEPTION_LOCATION(),
                                              IException::invalidParameter, IException::recoverable,
                                              IString(number));
            } catch (const IInvalidParameter& exception) {
                // A library exception counts only if its text names the thread's number.
                caught[number] += IString(exception.text()).includes(IString(number));
            } catch (const std::exception&) {
                ++caught[number];
            }
    });
    CHECK_EQUAL(std::count(caught.begin(), caught.end(), 300), 8);
}

TEST("strings work in the standard containers and algorithms")
{
    std::vector<IString> words = {"pear", "apple", "fig"};
    std::sort(words.begin(), words.end());
    CHECK_EQUAL(words[0] + words[1] + words[2], "applefigpear");

    std::map<IString, std::string> colours = {{"pear", "green"}, {"fig", "blue"}};
    CHECK_EQUAL(colours["fig"], "blue");
    CHECK_EQUAL(IString(colours["pear"].c_str()).upperCase(), "GREEN");

    std::unordered_map<IString, int> lengths = {{"pear", 4}, {"fig", 3}};
    // The key is cut out of another text, so the lookup must hash and compare characters, not
    // addresses.
    CHECK_EQUAL(lengths[IString("a pear").word(2)], 4);
}
