/*
 * Checks collections with keys, sorted and hashed, against the standard containers and in small
 * cases with known outcomes. Most templates take the collection class, so that the balanced tree,
 * the wide nodes and the hashed kinds meet the same demands. Several of them also run over the
 * sequences, where copying fails or an element removes others. Entry is the usual element: its
 * number is the key, and its value tells apart elements with equal keys.
 */
#include "check.h"
#include "iarrseq.hpp"
#include "idate.hpp"
#include "ihandle.hpp"
#include "ihshkb.hpp"
#include "ikeysset.hpp"
#include "ilnseq.hpp"
#include "ipair.hpp"
#include "itime.hpp"
#include <functional>
#include <map>
#include <random>
#include <set>
#include <stdexcept>
#include <unordered_map>

struct Entry
{
    int number;
    int value;
    bool operator==(const Entry&) const = default;
};

// Ten thousand keys in and out, in waves, so that trees grow high and shrink to nothing.
template <class Set>
static void compareWithMap(const char* name)
{
    check::Case label(name);
    std::mt19937 random(11);
    Set set;
    std::map<int, int> model;
    typename Set::Cursor cursor(set);
    for (int round = 0; round < 400000; ++round) {
        // Eight waves of 50000 rounds each. In the first, third, fifth and seventh, seven of ten
        // rounds add; in the others only two do, and the rest remove.
        const bool growing = round / 50000 % 2 == 0;
        // The round serves as value, so no two entries are alike and a replaced one can be told
        // from the old.
        const Entry entry{static_cast<int>(random() % 10000), round};
        if (random() % 10 < (growing ? 7 : 2)) {
            // emplace leaves an existing entry alone, just as add does. In the branch that
            // replaces, the model has to be overwritten separately.
            bool isNew = model.emplace(entry.number, round).second;
            if (random() % 2) {
                CHECK_EQUAL(set.add(entry, cursor), isNew);
            } else {
                CHECK_EQUAL(set.addOrReplaceElementWithKey(entry, cursor), isNew);
                model[entry.number] = round;
            }
            // The cursor ends on the element with this key, whether it was new, replaced or
            // already there.
            CHECK_EQUAL(cursor.element().number, entry.number);
        } else {
            CHECK_EQUAL(set.removeElementWithKey(entry.number), model.erase(entry.number));
        }
        if (round % 5000 == 0 && !set.isConsistent())
            return check::fail(__FILE__, __LINE__, "consistent");
    }
    CHECK_EQUAL(set.numberOfElements(), model.size());
    auto expected = model.begin();
    // Both run in ascending order of keys, so they can be compared step by step.
    for (const Entry& entry : set) {
        CHECK(entry == (Entry{expected->first, expected->second}));
        ++expected;
    }
    Set copy(set);
    CHECK(copy.containsAllKeysFrom(set));
    CHECK_EQUAL(set.removeAll([](const Entry& entry) { return entry.number % 3 != 0; }),
                std::erase_if(model, [](auto& entry) { return entry.first % 3 != 0; }));
    CHECK(set.isConsistent());
    const INumber middle = set.numberOfElements() / 2;
    // Positions count from 1, so position middle is middle - 1 steps from the beginning of the
    // map.
    CHECK_EQUAL(set.elementAtPosition(middle).number, std::next(model.begin(), middle - 1)->first);
    set.locateElementWithKey(set.elementAtPosition(middle).number, cursor);
    CHECK_EQUAL(set.positionAt(cursor), middle);
    copy = set;
    CHECK_EQUAL(copy.compare(set, [](auto& one, auto& other) { return one.number - other.number; }),
                0);
    CHECK(copy.isConsistent());
    // Keys run from 0 to 9999, so -1 is never there.
    CHECK_THROWS(INotContainsKeyException, set.elementWithKey(-1));
}

TEST("key-sorted sets do what a map does")
{
    compareWithMap<IKeySortedSet<Entry, &Entry::number>>("balanced tree");
    compareWithMap<IBSTKeySortedSet<Entry, &Entry::number>>("wide nodes");
}

TEST("a hashed bag does what a multimap does")
{
    std::mt19937 random(13);
    IHashKeyBag<Entry, &Entry::number> bag;
    std::unordered_multimap<int, int> model;
    for (int round = 0; round < 200000; ++round) {
        const int number = static_cast<int>(random() % 5000);
        // Of eight choices one removes a key with all its elements, one counts them, and six add.
        switch (random() % 8) {
        case 0:
            CHECK_EQUAL(bag.removeAllOccurrencesOfKey(number), model.erase(number));
            break;
        case 1:
            CHECK_EQUAL(bag.numberOfElementsWithKey(number), model.count(number));
            break;
        default:
            bag.add({number, round});
            model.emplace(number, round);
        }
    }
    CHECK(bag.isConsistent());
    CHECK_EQUAL(bag.numberOfElements(), model.size());
    // Elements with equal keys may come in another order in the two containers, so they are
    // crossed off a multiset instead. As each round is used once, erase takes one pair at a time.
    // Together with the equal totals, an empty rest means the same contents.
    std::multiset<std::pair<int, int>> left(model.begin(), model.end());
    for (const Entry& entry : bag)
        left.erase({entry.number, entry.value});
    CHECK(left.empty());
    CHECK(IHashKeyBag(bag).containsAllKeysFrom(bag));
}

TEST("a bag grows past two elements a bucket")
{
    IHashKeyBag<Entry, &Entry::number> bag;
    const struct
    {
        // The third element is more than two for one bucket and leads to 3 buckets. The seventh is
        // more than two for each of three and leads to 7.
        INumber elements, buckets;
    } growth[] = {{2, 1}, {3, 3}, {6, 3}, {7, 7}};
    for (auto [elements, buckets] : growth) {
        while (bag.numberOfElements() < elements)
            bag.add({1, static_cast<int>(bag.numberOfElements())});
        CHECK_EQUAL(bag.numberOfBuckets(), buckets);
    }
    CHECK_THROWS(IIdenticalCollectionException, bag.addAllFrom(bag));
}

TEST("buckets hold what has the same remainder, the newest first")
{
    IHashKeyBag<Entry, &Entry::number> bag(5);
    // The value records the order of adding, from 0 to 4.
    for (int number : {3, 12, 7, 12, 2})
        bag.add({number, static_cast<int>(bag.numberOfElements())});
    // By 5, the numbers 12, 7, 12 and 2 all leave 2, and 3 leaves 3. So bucket 2 comes first, from
    // the newest, 2, back to the first 12, and then bucket 3.
    const std::vector<Entry> order{{2, 4}, {12, 3}, {7, 2}, {12, 1}, {3, 0}};
    CHECK(std::equal(bag.begin(), bag.end(), order.begin(), order.end()));
    CHECK_EQUAL(bag.numberOfDifferentKeys(), 5);
    // Of two elements with the same key the newer is found.
    CHECK_EQUAL(bag.elementWithKey(12).value, 3);
}

TEST("keys are reached through pointers")
{
    Entry one{1, 0}, two{2, 0};
    IHashKeySet<Entry*, &Entry::number> set(300);
    // The key is read from the element behind the pointer. Only the pointers are kept, so the
    // entries must outlive the set.
    CHECK(set.add(&one) && set.add(&two) && !set.add(&one));
    CHECK(set.elementWithKey(2) == &two);

    struct Named
    {
        // The key may also be the result of a method instead of a field.
        IHandle handle() const { return 17; }
    } named;
    IHashKeySet<Named*, &Named::handle> handles{&named};
    CHECK(handles.elementWithKey(17) == &named);
}

template <class Set>
static void keepsForeignCursorsOut(const char* name)
{
    check::Case label(name);
    Set set, other{{1, 10}};
    typename Set::Cursor cursor(other);
    // The cursor belongs to the other collection. It must be refused before anything is added, as
    // the check for an empty set shows.
    CHECK_THROWS(ICursorInvalidException, set.add({1, 20}, cursor));
    CHECK_THROWS(ICursorInvalidException, set.locateElementWithKey(1, cursor));
    CHECK(set.isEmpty() && !cursor.isValid());
    CHECK(other.replaceElementWithKey({1, 30}, cursor) && cursor.element().value == 30);
    CHECK(other.checkCursor(cursor) && !set.checkCursor(cursor));
    other.removeElementWithKey(1);
    // Removing by key does not reach the cursor, which still calls itself valid. Only checkCursor
    // of its collection finds that the element has gone.
    CHECK(cursor.isValid() && !other.checkCursor(cursor));
    // A key that is not found adds nothing and makes the cursor invalid.
    CHECK(!other.replaceElementWithKey({2, 0}, cursor) && !cursor.isValid());
}

TEST("a cursor serves its own collection only")
{
    keepsForeignCursorsOut<IKeySortedSet<Entry, &Entry::number>>("sorted set");
    keepsForeignCursorsOut<IHashKeySet<Entry, &Entry::number>>("hashed set");
    keepsForeignCursorsOut<IHashKeyBag<Entry, &Entry::number>>("hashed bag");
}

template <class Collection>
static void replacesSameKeysOnly(const char* name)
{
    check::Case label(name);
    Collection collection{{1, 10}, {2, 20}, {3, 30}};
    typename Collection::Cursor cursor(collection);
    collection.locateElementWithKey(2, cursor);
    // Another key would belong at another place in the tree or in another bucket, so the element
    // must be refused instead of stored here.
    CHECK_THROWS(IInvalidReplacementException, collection.replaceAt(cursor, {4, 40}));
    collection.replaceAt(cursor, {2, 21});
    CHECK_EQUAL(collection.elementWithKey(2).value, 21);
}

TEST("an element gives its place only to one with the same key")
{
    replacesSameKeysOnly<IKeySortedSet<Entry, &Entry::number>>("balanced tree");
    replacesSameKeysOnly<IBSTKeySortedSet<Entry, &Entry::number>>("wide nodes");
    replacesSameKeysOnly<IHashKeySet<Entry, &Entry::number>>("hashed set");
    replacesSameKeysOnly<IHashKeyBag<Entry, &Entry::number>>("hashed bag");
}

// Can be copied so many times.
struct Rare
{
    Rare(int number) : number(number) { ++alive; }
    Rare(const Rare& other) : number(other.number)
    {
        // Throws before the object is counted, since a failed constructor is not followed by a
        // destructor.
        if (copiesLeft-- == 0)
            throw std::runtime_error("no more copies");
        ++alive;
    }
    // Assignments do not use up the allowance; only new copies do.
    Rare& operator=(const Rare&) = default;
    ~Rare() { --alive; }
    int number;
    static inline int alive = 0, copiesLeft = 0;
};

template <class Collection>
static void failsToCopy(const char* name)
{
    check::Case label(name);
    Collection collection;
    // The allowance must be set before filling: it starts at 0, where the first copy would fail,
    // and the collection tested before has used it up.
    Rare::copiesLeft = 1000;
    for (int number = 0; number < 100; ++number)
        collection.add(number);
    const int before = Rare::alive;
    // Half of the 100 elements can be copied, so the failure comes with the new collection partly
    // built. What it made so far must be destroyed again.
    Rare::copiesLeft = 50;
    CHECK_THROWS(std::runtime_error, Collection(collection));
    CHECK_EQUAL(Rare::alive, before);
    CHECK(collection.isConsistent());
}

TEST("a copy that fails leaves nothing behind")
{
    failsToCopy<IKeySortedSet<Rare, &Rare::number>>("balanced tree");
    failsToCopy<IBSTKeySortedSet<Rare, &Rare::number>>("wide nodes");
    failsToCopy<IHashKeySet<Rare, &Rare::number>>("hashed");
    failsToCopy<ILinkedSequence<Rare>>("linked");
    failsToCopy<ICircularArraySequence<Rare>>("circular");
    failsToCopy<IGappedArraySequence<Rare>>("gapped");
    CHECK_EQUAL(Rare::alive, 0);
}

// Takes others with it when it goes, as an owner does.
struct Owner
{
    int number;
    // Copies share the pointer, so one change to the function holds for all of them, temporaries
    // too.
    std::function<void(int number)>* whenGone;
    Owner(int number, std::function<void(int)>* whenGone) : number(number), whenGone(whenGone) {}
    Owner(const Owner& other) : number(other.number), whenGone(other.whenGone) {}
    Owner& operator=(const Owner&) = default;
    ~Owner()
    {
        if (*whenGone)
            (*whenGone)(number);
    }
};

template <class Collection>
static void removeOwners(const char* name)
{
    check::Case label(name);
    std::function<void(int)> whenGone;
    Collection owners;
    // whenGone is still empty here, so the temporaries that are destroyed while filling remove
    // nothing.
    for (int number = 1; number <= 10; ++number)
        owners.add(Owner(number, &whenGone));
    // Searches with a new cursor each time and returns right after the removal, so it never steps
    // on through a collection that has just changed. A number that is not there is no error.
    auto remove = [&](int number) {
        typename Collection::Cursor cursor(owners);
        for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
            if (cursor.element().number == number)
                return owners.removeAt(cursor);
    };
    // An odd number takes the next one with it. That one is even, so the chain ends there.
    whenGone = [&](int number) {
        if (number % 2)
            remove(number + 1);
    };
    // 4 is removed from within the destructor of 3, while the outer removal is still under way.
    // The collection must therefore be in order before it destroys an element.
    remove(3);
    CHECK(owners.isConsistent());
    int sum = 0;
    for (const Owner& owner : owners)
        sum += owner.number;
    CHECK_EQUAL(sum, 55 - 3 - 4);
    // Here too the destructors call back into the collection that is being emptied.
    owners.removeAll();
    CHECK(owners.isConsistent() && owners.isEmpty());
    // The function refers to remove, which is declared after owners and so goes before it. It is
    // cleared so that no later destructor can call it.
    whenGone = nullptr;
}

TEST("an element may remove others as it goes")
{
    removeOwners<ILinkedSequence<Owner>>("linked");
    removeOwners<ICircularArraySequence<Owner>>("circular");
    removeOwners<IGappedArraySequence<Owner>>("gapped");
    removeOwners<IKeySortedSet<Owner, &Owner::number>>("balanced tree");
    removeOwners<IBSTKeySortedSet<Owner, &Owner::number>>("wide nodes");
    removeOwners<IHashKeyBag<Owner, &Owner::number>>("hashed bag");
}

template <class Set>
static void removeWithChangedKeys(const char* name)
{
    check::Case label(name);
    Set set;
    for (int number = 0; number < 300; ++number)
        set.add({number, 0});
    // Changes the keys in place, behind the back of the set: 3 becomes 1, and so does 23. Only 20
    // different keys remain, no longer in order, so removeAt must work from the cursor's place and
    // not search by key.
    for (Entry& entry : set)
        entry.number = entry.number * 7 % 20;
    typename Set::Cursor cursor(set);
    while (!set.isEmpty()) {
        // Takes the middle: 151 of 300, 2 of 2, and 1 when a single element is left, so the
        // position always exists.
        set.setToPosition(set.numberOfElements() / 2 + 1, cursor);
        set.removeAt(cursor);
        // This has to hold although the keys are out of order by now.
        if (!set.isConsistent())
            return check::fail(__FILE__, __LINE__, "consistent");
    }
}

TEST("an element goes from a sorted set also when its key was changed there")
{
    removeWithChangedKeys<IKeySortedSet<Entry, &Entry::number>>("balanced tree");
    removeWithChangedKeys<IBSTKeySortedSet<Entry, &Entry::number>>("wide nodes");
}

template <class Set>
static void keepsPairsApart(const char* name)
{
    check::Case label(name);
    Set sizes;
    // Each of the hundred pairs must count as new, also those like 1, 2 and 2, 1 that differ only
    // in order.
    for (long width = 0; width < 10; ++width)
        for (long height = 0; height < 10; ++height)
            CHECK(sizes.add({width, height}));
    CHECK_EQUAL(sizes.numberOfElements(), 100);
    // Both pairs add up to 10, but only the first is in the set, so equal sums must not pass for
    // equal keys.
    CHECK(sizes.containsElementWithKey({9, 1}) && !sizes.containsElementWithKey({10, 0}));
}

TEST("points, sizes, dates and times are keys like others")
{
    keepsPairsApart<IKeySortedSet<ISize>>("sorted");
    keepsPairsApart<IBSTKeySortedSet<IPoint>>("wide nodes");
    keepsPairsApart<IHashKeySet<IPoint>>("hashed");
    // The same day given twice is kept once, while the bag below keeps both equal times.
    IHashKeySet<IDate> dates{IDate(2024, 60), IDate(2024, 61), IDate(2024, 60)};
    CHECK_EQUAL(dates.numberOfElements(), 2);
    IHashKeyBag<ITime> times{60, 60, 90};
    CHECK_EQUAL(times.numberOfElementsWithKey(60), 2);
}

TEST("any element is found as a set is emptied and filled again")
{
    IHashKeySet<int> numbers;
    for (int number = 0; number < 1000; ++number)
        numbers.add(number);
    // Stops with one element left, so that the next number is added to a set that is nearly empty
    // but once was large.
    while (numbers.numberOfElements() > 1)
        numbers.removeElementWithKey(numbers.anyElement());
    numbers.add(3);
    CHECK_EQUAL(numbers.anyElement(), 3);
    numbers.removeAll();
    // 500 is now the only element and must be found whatever was there before.
    numbers.add(500);
    CHECK_EQUAL(numbers.anyElement(), 500);
}
