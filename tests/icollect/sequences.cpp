/*
 * Runs the same checks over linked, circular and gapped sequences, mostly through templates that
 * take the sequence class and a name for the messages. Long random runs are compared with a
 * vector, and short cases pin down cursors, errors, sorting and removal. Counted provides the
 * shared state: a static number of living elements, which shows lost or doubled ones, and a static
 * allowance of copies, which makes one fail on purpose. Both outlive a test, so the allowance has
 * to go back to a negative number and the elements have to be gone before the next test counts
 * them.
 */
#include "check.h"
#include "iarrseq.hpp"
#include "ilnseq.hpp"
#include <algorithm>
#include <memory>
#include <random>
#include <set>
#include <stdexcept>
#include <vector>

// An element that counts its copies, so that a lost or doubled one shows.
struct Counted
{
    Counted(int value) : value(value) { ++alive; }
    Counted(const Counted& other) : value(other.value)
    {
        // This comes before the increment because it may throw. An object whose constructor fails
        // is never destroyed, so counting it first would leave alive one too high.
        countCopy();
        ++alive;
    }
    Counted& operator=(const Counted& other)
    {
        // When this throws, the old value is still in place.
        countCopy();
        value = other.value;
        return *this;
    }
    ~Counted() { --alive; }
    // Compares value alone, as static members take no part in a defaulted comparison.
    bool operator==(const Counted& other) const = default;
    static void countCopy()
    {
        // With 2, two copies succeed and the third throws. The counter is then -1, so copies made
        // while the sequence recovers do not fail again.
        if (copiesLeft >= 0 && copiesLeft-- == 0)
            throw std::runtime_error("no more copies");
    }
    int value;
    static inline int alive = 0;
    static inline int copiesLeft = -1; // until one fails; none does when this is negative
};

// Sequences may keep one that moves without fail in another way.
struct Movable : Counted
{
    using Counted::Counted;
    // Declaring the move operations would otherwise delete the copying ones.
    Movable(const Movable&) = default;
    // The move copies underneath and would end the program if countCopy threw here, so Movable is
    // used only while copiesLeft is negative.
    Movable(Movable&& other) noexcept : Counted(other) {}
    Movable& operator=(const Movable&) = default;
    // Inside the body other is an lvalue, so this picks the copy assignment and does not call
    // itself.
    Movable& operator=(Movable&& other) noexcept { return *this = other; }
};

static int byValue(const Counted& one, const Counted& other) { return one.value - other.value; }

// Random changes, each followed by a comparison with a vector that went the same way.
template <class Sequence>
static void compareWithVector(const char* name, unsigned rounds)
{
    check::Case label(name);
    // A fixed seed gives the same changes in each run, so a failure can be repeated.
    std::mt19937 random(7);
    {
        Sequence sequence;
        std::vector<Counted> model;
        typename Sequence::Cursor cursor(sequence);
        for (unsigned round = 0; round < rounds; ++round) {
            const int value = static_cast<int>(random() % 1000);
            // The vector counts from 0 and the sequence from 1, hence the at + 1 in the calls
            // below.
            const std::size_t at = model.empty() ? 0 : random() % model.size();
            const bool shrink = model.size() > 60;
            // An empty pair can only be added to. Up to 60 elements, five of seven choices add and
            // one removes a single element. Beyond that two more choices remove many at once,
            // which keeps the size in bounds.
            switch (model.empty() ? 0 : random() % (shrink ? 9 : 7)) {
            case 0:
                sequence.addAsLast(value);
                model.push_back(value);
                break;
            case 1:
                sequence.addAsFirst(value);
                model.insert(model.begin(), value);
                break;
            case 2:
                sequence.addAtPosition(at + 1, value);
                model.insert(model.begin() + at, value);
                break;
            case 3:
                sequence.setToPosition(at + 1, cursor);
                sequence.addAsNext(value, cursor);
                model.insert(model.begin() + at + 1, value);
                // The cursor moves from at + 1 to the new element behind it.
                CHECK_EQUAL(sequence.positionAt(cursor), at + 2);
                break;
            case 4:
                sequence.setToPosition(at + 1, cursor);
                // The argument may refer to an element inside the sequence itself, so its value
                // must survive whatever shifting makes room for the new one.
                sequence.addAsPrevious(sequence.elementAt(cursor), cursor);
                model.insert(model.begin() + at, Counted(model[at]));
                CHECK_EQUAL(cursor.element().value, model[at].value);
                break;
            case 5:
                sequence.removeAtPosition(at + 1);
                model.erase(model.begin() + at);
                break;
            case 6:
                // Values run from 0 to 999, so about one in fifty of these rounds sorts.
                if (value < 20) {
                    sequence.sort(byValue);
                    std::stable_sort(model.begin(), model.end(), [](auto& one, auto& other) {
                        return one.value < other.value;
                    });
                }
                break;
            default: {
                // Picks the elements whose remainder by 4 is that of the round, about a quarter of
                // them. Round 6, for example, removes 2, 6, 10 and so on.
                auto unlucky = [&](const Counted& element) {
                    return element.value % 4 == static_cast<int>(round % 4);
                };
                CHECK_EQUAL(sequence.removeAll(unlucky), std::erase_if(model, unlucky));
            }
            }
            // The structure is checked before the iterators walk over it. The first difference
            // ends the run, as the later ones would only follow from it.
            if (!sequence.isConsistent() ||
                !std::equal(model.begin(), model.end(), sequence.begin(), sequence.end()))
                return check::fail(__FILE__, __LINE__, "the same elements as the vector");
        }
        Sequence copy(sequence);
        CHECK_EQUAL(copy.compare(sequence, byValue), 0);
        // The copy now has the same beginning but is longer, and so counts as greater. This also
        // shows that it does not share its elements with the original.
        copy.add(1);
        CHECK_EQUAL(copy.compare(sequence, byValue), 1);
        // The target already holds elements, which must be destroyed. The count at the end would
        // show those left behind.
        copy = sequence;
        CHECK_EQUAL(copy.numberOfElements(), model.size());
    }
    // The block above has ended, so the sequence, the vector and the copy are gone and no element
    // may be left.
    CHECK_EQUAL(Counted::alive, 0);
}

TEST("sequences do what a vector does")
{
    compareWithVector<ILinkedSequence<Counted>>("linked", 100000);
    compareWithVector<ICircularArraySequence<Counted>>("circular", 100000);
    compareWithVector<IGappedArraySequence<Counted>>("gapped", 100000);
    compareWithVector<ICircularArraySequence<Movable>>("circular, movable", 100000);
    compareWithVector<IGappedArraySequence<Movable>>("gapped, movable", 100000);
}

template <class Sequence>
static void checkErrors(const char* name)
{
    check::Case label(name);
    Sequence empty, one{5}, two{1, 2};
    typename Sequence::Cursor cursor(one);
    CHECK_THROWS(IEmptyException, empty.firstElement());
    CHECK_THROWS(IEmptyException, empty.removeLast());
    CHECK_THROWS(IPositionInvalidException, one.elementAtPosition(2));
    // One element has only position 1, so position 3 would leave a hole.
    CHECK_THROWS(IPositionInvalidException, one.addAtPosition(3, 1));
    // A new cursor points at no element until it is set.
    CHECK_THROWS(ICursorInvalidException, cursor.element());
    CHECK_THROWS(ICursorInvalidException, cursor.setToNext());
    CHECK(cursor.setToFirst() && cursor.element() == 5);
    // The cursor is valid, but in another sequence.
    CHECK_THROWS(ICursorInvalidException, two.elementAt(cursor));
    // Stepping past the end returns false and makes the cursor invalid instead of throwing.
    CHECK(!cursor.setToNext() && !cursor.isValid());
    one.setToPosition(1, cursor);
    one.removeAt(cursor);
    CHECK(!cursor.isValid() && one.isEmpty());
}

TEST("wrong positions and cursors are told apart from the rest")
{
    checkErrors<ILinkedSequence<int>>("linked");
    checkErrors<ICircularArraySequence<int>>("circular");
    checkErrors<IGappedArraySequence<int>>("gapped");
}

template <class Sequence>
static void failsToChange(const char* name)
{
    check::Case label(name);
    const Sequence before{1, 2, 3, 4, 5, 6, 7, 8};
    // The limits run from no copy at all to more than a change of eight elements should need, so
    // the failure strikes at each stage in turn.
    for (int copies = 0; copies < 12; ++copies)
        for (INumber position : {1, 3, 7, 8})
            for (bool adds : {true, false}) {
                Sequence sequence(before);
                // Set only now, so that copying the sequence itself does not use up the allowance.
                Counted::copiesLeft = copies;
                bool failed = false;
                try {
                    if (adds)
                        sequence.addAtPosition(position, 9);
                    else
                        sequence.removeAtPosition(position);
                } catch (const std::runtime_error&) {
                    failed = true;
                }
                // Copying has to work again before the next round makes its sequence.
                Counted::copiesLeft = -1;
                CHECK(sequence.isConsistent());
                // A change that succeeded must differ from before and a failed one must not, so
                // the two sides agree in either case.
                CHECK_EQUAL(sequence.compare(before, byValue) == 0, failed);
            }
    CHECK_EQUAL(Counted::alive, before.numberOfElements());
}

TEST("elements that cannot be copied leave a sequence whole")
{
    failsToChange<ILinkedSequence<Counted>>("linked");
    failsToChange<ICircularArraySequence<Counted>>("circular");
    failsToChange<IGappedArraySequence<Counted>>("gapped");
}

template <class Sequence>
static void removesAsItGoes(const char* name)
{
    check::Case label(name);
    Sequence sequence{1, 2, 3, 4, 5, 6};
    typename Sequence::Cursor cursor(sequence);
    cursor.setToFirst();
    // 1 and 2 go, and each removal puts the cursor on the next element. 3 stays, so the cursor
    // steps over it. 4 and 5 go, 6 stays, and the step past it ends the loop. An extra setToNext
    // after a removal would skip an element.
    while (cursor.isValid())
        if (cursor.element() % 3)
            sequence.removeAt(cursor);
        else
            cursor.setToNext();
    CHECK_EQUAL(sequence.compare({3, 6}, std::minus()), 0);
    cursor.setToLast();
    sequence.removeAt(cursor);
    CHECK(!cursor.isValid());
}

TEST("removing at a cursor moves it on in an array")
{
    removesAsItGoes<ICircularArraySequence<int>>("circular");
    removesAsItGoes<IGappedArraySequence<int>>("gapped");
}

TEST("a comparison that throws leaves a sequence as it was")
{
    ISequence<int> sequence{3, 1, 2};
    int calls = 0;
    // Throws at the second call, when the sort has already begun.
    auto failing = [&](int one, int other) { return ++calls == 2 ? throw calls : one - other; };
    CHECK_THROWS(int, sequence.sort(failing));
    CHECK(sequence.isConsistent());
    CHECK_EQUAL(sequence.compare({3, 1, 2}, [](int one, int other) { return one - other; }), 0);
}

template <class Sequence>
static void sortsAsAsked(const char* name)
{
    check::Case label(name);
    Sequence sequence{3, 1, 4, 1, 5};
    // This answers only 1 or 0, never a negative number, so sort may rely on nothing but
    // "greater".
    sequence.sort([](int one, int other) { return one > other; });
    CHECK_EQUAL(sequence.compare({1, 1, 3, 4, 5}, std::minus()), 0);
    // The exchange stores the current number and gives back the one before, so the result is false
    // as soon as the numbers fall.
    CHECK(sequence.allElementsDo(
        [last = 0](int number) mutable { return std::exchange(last, number) <= number; }));

    Sequence cards;
    for (int number = 1; number <= 1000; ++number)
        cards.add(number);
    std::mt19937 random(3);
    // The answers are -1, 0 or 1 at random and contradict each other. The sort must still come to
    // an end and keep each card once.
    cards.sort([&](int, int) { return static_cast<int>(random() % 3) - 1; });
    CHECK_EQUAL(std::set<int>(cards.begin(), cards.end()).size(), 1000);
}

TEST("a comparison may tell the greater only, or shuffle")
{
    sortsAsAsked<ILinkedSequence<int>>("linked");
    sortsAsAsked<ICircularArraySequence<int>>("circular");
    sortsAsAsked<IGappedArraySequence<int>>("gapped");
}

struct Folder
{
    explicit Folder(int number) : number(number) {}
    int number;
    // Folder is still incomplete here, so a sequence must not need the size of its elements merely
    // to be a member.
    ILinkedSequence<Folder> linked = {};
    ICircularArraySequence<Folder> circular = {};
    IGappedArraySequence<Folder> gapped = {};
};

TEST("an element may hold sequences of its own kind")
{
    Folder folder(7);
    folder.linked.add(folder);
    folder.circular.add(folder);
    // This copies the folder with what circular already holds, which is why the check below can go
    // two levels deep.
    folder.gapped.add(folder);
    CHECK_EQUAL(folder.gapped.firstElement().circular.firstElement().number, 7);
}

TEST("positions behind a gap hold when others are removed")
{
    IGappedArraySequence<int> sequence{1, 2, 3, 4};
    IGappedArraySequence<int>::Cursor cursor(sequence);
    sequence.setToPosition(3, cursor);
    // The cursor stands on 3. Without 2 and then 1, that element moves from position 3 to 1 and
    // the cursor must still find it.
    sequence.removeAtPosition(2);
    sequence.removeFirst();
    CHECK_EQUAL(cursor.element(), 3);
    CHECK_EQUAL(sequence.positionAt(cursor), 1);
}

template <class Sequence>
static void removesDoubles(const char* name)
{
    check::Case label(name);
    Sequence sequence{1, 2, 1, 3, 4, 3};
    // An element is a double if the first equal one has another address. The search reads the
    // sequence while removeAll is running, so the elements must stay readable until they have been
    // judged.
    auto wasThere = [&](const Counted& sought) {
        const Counted& first = *std::find(sequence.begin(), sequence.end(), sought);
        return &first != &sought;
    };
    CHECK_EQUAL(sequence.removeAll(wasThere), 2);
    CHECK_EQUAL(sequence.compare({1, 2, 3, 4}, byValue), 0);
}

TEST("who chooses elements to remove may compare them with the others")
{
    removesDoubles<ILinkedSequence<Counted>>("linked");
    removesDoubles<ICircularArraySequence<Counted>>("circular");
    removesDoubles<IGappedArraySequence<Counted>>("gapped");
}

template <class Sequence>
static void checksCursors(const char* name)
{
    check::Case label(name);
    Sequence sequence{1, 2, 3};
    typename Sequence::Cursor cursor(sequence);
    sequence.setToPosition(3, cursor);
    // The element goes without the cursor being handed in, and yet the cursor must notice.
    sequence.removeLast();
    CHECK(!cursor.isValid());
    CHECK_THROWS(ICursorInvalidException, sequence.removeAt(cursor));
    CHECK_THROWS(ICursorInvalidException, cursor.element());
    CHECK_EQUAL(sequence.compare({1, 2}, std::minus()), 0);

    // An invalid cursor is welcome here, as adding only sets it to the new element.
    sequence.addAsFirst(0, cursor);
    CHECK_EQUAL(cursor.element(), 0);
    sequence.addAsLast(9, cursor);
    CHECK_EQUAL(sequence.positionAt(cursor), 4);
    sequence.addAtPosition(2, 5, cursor);
    CHECK_EQUAL(cursor.element(), 5);
    CHECK_EQUAL(sequence.compare({0, 5, 1, 2, 9}, std::minus()), 0);
}

TEST("a cursor ends on what was added, and is invalid when its element has gone")
{
    checksCursors<ICircularArraySequence<int>>("circular");
    checksCursors<IGappedArraySequence<int>>("gapped");
}

TEST("a comparison may answer any number")
{
    auto compare = [](auto one, auto other) {
        return ISequence<decltype(one)>{one}.compare({other}, std::minus());
    };
    CHECK_EQUAL(compare(7, 4), 3);
    // Cut to 32 bits this difference would be negative, so the sign must be taken from the full
    // number.
    CHECK_EQUAL(compare(3000000000, 0L), 1);
    // The low 32 bits of this difference are all zero and would look like equality.
    CHECK_EQUAL(compare(0L, 1L << 32), -1);
    // The difference of 0.4 would become 0 as an integer.
    CHECK_EQUAL(compare(0.9, 0.5), 1);
}

TEST("elements are handed to a function with the user's pointer, or to an object")
{
    struct Total : IApplicator<int>
    {
        // The sums are 1, 3 and 6. The third is no longer below 6, so the walk stops before the 4.
        bool apply(int& number) override { return (sum += number) < 6; }
        int sum = 0;
    };
    ILinkedSequence<int> numbers{1, 2, 3, 4};
    Total total;
    CHECK(!numbers.allElementsDo(total));
    CHECK_EQUAL(total.sum, 6);
    int sum = 0;
    CHECK(numbers.allElementsDo(
        [](int& number, void* sum) { return *static_cast<int*>(sum) += number; }, &sum));
    CHECK_EQUAL(sum, 10);
    int limit = 2;
    CHECK_EQUAL(
        numbers.removeAll(
            [](int& number, void* limit) { return number > *static_cast<int*>(limit); }, &limit),
        2);
}
