// Our collections against the standard library's.
#include "bench/race.h"
#include "iarrseq.hpp"
#include "ihshkb.hpp"
#include "ikeysset.hpp"
#include "ilnseq.hpp"
#include <list>
#include <map>
#include <random>
#include <unordered_map>
#include <vector>

// Races sets, a bag and sequences against their nearest standard containers, all fed from one
// shuffled list of 50,000 numbers. Each template builds a pair of containers for the races that
// only read, while the build races make and destroy their own in each pass. Entry carries its key
// within itself, as our keyed collections get it through a member pointer, where the standard maps
// keep key and value apart.
struct Entry
{
    long number;
    long value;
};

static constexpr int count = 50000;

// Gives the multiples of 7 from 0 to 349,993, each once. The fixed seed makes the order the same
// in each run, so that results can be compared.
static std::vector<long> shuffledNumbers()
{
    std::vector<long> numbers;
    for (long number = 0; number < count; ++number)
        numbers.push_back(number * 7);
    std::shuffle(numbers.begin(), numbers.end(), std::mt19937(1));
    return numbers;
}

// Static, so that the build lambdas can use it without a capture. It has to stand below count and
// be filled before main starts.
static const std::vector<long> numbers = shuffledNumbers();

// The three texts name the races for building, finding and walking, in this order.
template <class Set>
static void raceSet(const char* build, const char* find, const char* walk)
{
    Set ours;
    std::map<long, long> theirs;
    for (long number : numbers) {
        ours.add({number, 1});
        theirs.emplace(number, 1);
    }
    race(
        build, count,
        [] {
            // The set also goes away within the pass, so the time includes freeing its elements,
            // as it does for the map.
            Set set;
            for (long number : numbers)
                set.add({number, 1});
        },
        [] {
            std::map<long, long> map;
            for (long number : numbers)
                map.emplace(number, 1);
        });
    race(
        find, count,
        [&] {
            for (long number : numbers)
                keep(ours.elementWithKey(number));
        },
        [&] {
            // Each number was put in above, so find never gives end() and its result can be
            // followed without a test.
            for (long number : numbers)
                keep(theirs.find(number)->second);
        });
    race(
        walk, count,
        [&] {
            for (Entry& entry : ours)
                keep(entry);
        },
        [&] {
            for (auto& entry : theirs)
                keep(entry);
        });
}

// The keys are all different here, although both containers would take equal ones; so this
// measures hashing and lookup, not long groups of equal keys. There is no race for walking.
static void raceBag()
{
    IHashKeyBag<Entry, &Entry::number> ours;
    std::unordered_multimap<long, long> theirs;
    for (long number : numbers) {
        ours.add({number, 1});
        theirs.emplace(number, 1);
    }
    race(
        "hash bag: build / multimap", count,
        [] {
            IHashKeyBag<Entry, &Entry::number> bag;
            for (long number : numbers)
                bag.add({number, 1});
        },
        [] {
            std::unordered_multimap<long, long> map;
            for (long number : numbers)
                map.emplace(number, 1);
        });
    race(
        "hash bag: find / multimap", count,
        [&] {
            for (long number : numbers)
                keep(ours.elementWithKey(number));
        },
        [&] {
            for (long number : numbers)
                keep(theirs.find(number)->second);
        });
}

// Ours has to offer add, a walk by reference and a sort with a comparison function; Theirs needs
// push_back and either a sort of its own or random access.
template <class Ours, class Theirs>
static void raceSequence(const char* build, const char* walk, const char* sort)
{
    Ours ours;
    Theirs theirs;
    for (long number : numbers) {
        ours.add(number);
        theirs.push_back(number);
    }
    race(
        build, count,
        [] {
            Ours sequence;
            for (long number : numbers)
                sequence.add(number);
        },
        [] {
            Theirs sequence;
            for (long number : numbers)
                sequence.push_back(number);
        });
    race(
        walk, count,
        [&] {
            for (long& number : ours)
                keep(number);
        },
        [&] {
            for (long& number : theirs)
                keep(number);
        });
    race(
        sort, count,
        [&] {
            // Sorts a copy, as the original would be in order after the first pass. Both sides pay
            // for the copy.
            Ours copy(ours);
            // Gives -1, 0 or 1: for 7 and 14 it is 0 - 1 = -1. Unlike a difference of the two
            // numbers, this can't overflow.
            copy.sort([](long one, long other) { return (one > other) - (one < other); });
        },
        [&] {
            Theirs copy(theirs);
            // std::list sorts by its own member, as its iterators don't allow random access. A
            // vector has none and gets stable_sort, which keeps equal elements in order just as
            // list::sort does.
            if constexpr (requires { copy.sort(); })
                copy.sort();
            else
                std::stable_sort(copy.begin(), copy.end());
        });
}

int main()
{
    raceSet<IKeySortedSet<Entry, &Entry::number>>(
        "key-sorted set: build / map", "key-sorted set: find / map", "key-sorted set: walk / map");
    raceSet<IBSTKeySortedSet<Entry, &Entry::number>>(
        "wide-node set: build / map", "wide-node set: find / map", "wide-node set: walk / map");
    raceBag();
    // Each of our sequences meets the standard one with the nearest layout: nodes against a list,
    // arrays against a vector.
    raceSequence<ILinkedSequence<long>, std::list<long>>(
        "linked: build / list", "linked: walk / list", "linked: copy, sort / list");
    raceSequence<ICircularArraySequence<long>, std::vector<long>>(
        "circular: build / vector", "circular: walk / vector", "circular: copy, sort / vector");
    raceSequence<IGappedArraySequence<long>, std::vector<long>>(
        "gapped: build / vector", "gapped: walk / vector", "gapped: copy, sort / vector");
}
