// The templates that give the compiled collections their element type. Elements are copied, also by
// add(std::move(element)): an IReference can be one, a std::unique_ptr can't.
//
//   #include <ikeysset.hpp>
//   #include <istring.hpp>
//   struct Person { IString name; };
//   IKeySortedSet<Person, &Person::name> people;
//   people.add({"Ada"});
//   for (Person& person : people)
//       std::puts(person.name);
#pragma once
#include "icollimp.hpp"
#include "icursor.hpp"
#include <algorithm>
#include <compare>
#include <functional>
#include <iterator>
#include <new>

// Where the checks of a kind of collection stand; without other lines, these.
struct ICollectionSource
{
    const char* file;
    unsigned long allocation = __LINE__;
    unsigned long element = __LINE__;
    unsigned long next = __LINE__;
    unsigned long previous = __LINE__;
    unsigned long elementAt = 83, removeAt = 101;
};

// An object that a collection hands its elements to, one after the other, until it answers false.
template <class Element>
class IApplicator
{
public:
    virtual ~IApplicator() = default;
    virtual bool apply(Element& element) = 0;
};

// What every collection of an element type offers. Collection says how an element is found at a
// position.
template <class Collection, class Impl, class ElementType,
          class CursorInterface = IElementCursor<ElementType>>
class ICollectionOf : protected Impl
{
public:
    using Element = ElementType;
    using Position = typename Impl::Position;
    using Impl::Impl;

    class Cursor : public CursorInterface
    {
    public:
        explicit Cursor(const Collection& collection) : collection(&collection) {}

        bool setToFirst() override { return collection->setToFirst(position); }
        bool setToNext() override
        {
            check(Collection::source.next);
            return collection->setToNext(position);
        }
        bool isValid() const override { return collection->isValidPosition(position); }
        void invalidate() override { position = {}; }
        void copy(const ICollectionCursor& other) override
        {
            *this = static_cast<const Cursor&>(other);
        }
        bool operator==(const ICollectionCursor& other) const override
        {
            auto& same = static_cast<const Cursor&>(other);
            return collection == same.collection && position == same.position;
        }
        Element& element() const override
        {
            check(Collection::source.element);
            return collection->elementOf(position);
        }

    protected:
        friend ICollectionOf;

        void check(unsigned long line) const
        {
            if (!collection->isValidPosition(position))
                throwCursorInvalid(invalidCursorText, Collection::source.file, line);
        }

        const Collection* collection;
        Position position{};
    };

    class Iterator
    {
    public:
        using difference_type = std::ptrdiff_t;
        using value_type = Element;
        using reference = Element&;
        using pointer = Element*;
        using iterator_category = std::forward_iterator_tag;

        Iterator() = default;
        Element& operator*() const { return collection->elementOf(position); }
        Element* operator->() const { return &**this; }
        Iterator& operator++()
        {
            collection->setToNext(position);
            return *this;
        }
        Iterator operator++(int)
        {
            Iterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const Iterator& other) const { return position == other.position; }

    private:
        friend ICollectionOf;
        explicit Iterator(const Collection& collection) : collection(&collection)
        {
            collection.setToFirst(position);
        }
        const Collection* collection = nullptr;
        Position position{};
    };
    Iterator begin() const { return Iterator(self()); }
    Iterator end() const { return {}; }

    using Impl::isBounded;
    using Impl::isConsistent;
    using Impl::isEmpty;
    using Impl::isFull;
    using Impl::numberOfElements;

    Element& elementAt(const Cursor& cursor) const
    {
        return self().elementOf(checked(cursor, Collection::source.elementAt));
    }
    // Whether the cursor stands on an element that is still here. Asks all of them.
    bool checkCursor(const Cursor& cursor) const
    {
        return cursor.collection == &self() && Impl::isPosition(cursor.position);
    }
    void replaceAt(const Cursor& cursor, const Element& element) { elementAt(cursor) = element; }
    // Leaves the cursor invalid.
    void removeAt(Cursor& cursor)
    {
        Impl::removeAt(checked(cursor, Collection::source.removeAt));
        cursor.invalidate();
    }
    void removeAll() { Impl::removeAll(); }

    // Function and predicate take an element, and the user's pointer where there is one. The walk
    // ends at the first false.
    template <std::predicate<Element&> Function>
    bool allElementsDo(Function&& function) const
    {
        return Impl::allElementsDo(
            [&](void* element) { return function(*static_cast<Element*>(element)); });
    }
    template <std::predicate<Element&, void*> Function>
    bool allElementsDo(Function&& function, void* user) const
    {
        return allElementsDo([&](Element& element) { return function(element, user); });
    }
    bool allElementsDo(IApplicator<Element>& applicator) const
    {
        return allElementsDo([&](Element& element) { return applicator.apply(element); });
    }
    template <std::predicate<Element&> Predicate>
    INumber removeAll(Predicate&& predicate)
    {
        return Impl::removeAll(
            [&](void* element) { return predicate(*static_cast<Element*>(element)); });
    }
    template <std::predicate<Element&, void*> Predicate>
    INumber removeAll(Predicate&& predicate, void* user)
    {
        return removeAll([&](Element& element) { return predicate(element, user); });
    }

protected:
    using Implementation = Impl;

    const Collection& self() const { return static_cast<const Collection&>(*this); }

    void checkOwner(const Cursor& cursor, unsigned long line = __LINE__) const
    {
        if (cursor.collection != &self())
            throwCursorInvalid(cursorNotForThisText, Collection::source.file, line);
    }
    // The position of a valid cursor of this collection.
    Position checked(const Cursor& cursor, unsigned long line = __LINE__) const
    {
        checkOwner(cursor, line);
        cursor.check(line + 2);
        return cursor.position;
    }
    bool setCursor(Cursor& cursor, Position position) const
    {
        checkOwner(cursor);
        cursor.position = position;
        return cursor.isValid();
    }
};

// What a comparison answers, as an int: other numbers keep their sign, which an int may not hold.
template <class Answer>
int ICompareAnswer(const Answer& answer)
{
    if constexpr (std::is_same_v<Answer, int> || std::is_same_v<Answer, bool>)
        return answer;
    else
        return (answer > 0) - (answer < 0);
}

// Adds what an order gives. Positions are numbered from 1.
template <class Collection, class Impl, class ElementType>
class IOrderedCollectionOf
    : public ICollectionOf<Collection, Impl, ElementType, IOrderedElementCursor<ElementType>>
{
    using Base = typename IOrderedCollectionOf::ICollectionOf;

public:
    using Element = ElementType;
    using Position = typename Impl::Position;

    class Cursor : public Base::Cursor
    {
    public:
        using Base::Cursor::Cursor;
        bool setToLast() override { return this->collection->setToLast(this->position); }
        bool setToPrevious() override
        {
            this->check(Collection::source.previous);
            return this->collection->setToPrevious(this->position);
        }
    };

    Element& firstElement() const { return this->self().elementOf(endPosition(&Impl::setToFirst)); }
    Element& lastElement() const { return this->self().elementOf(endPosition(&Impl::setToLast)); }
    Element& elementAtPosition(INumber number) const
    {
        return this->self().elementOf(positionOf(number));
    }
    void setToPosition(INumber number, Cursor& cursor) const
    {
        Base::setCursor(cursor, positionOf(number));
    }
    INumber positionAt(const Cursor& cursor) const { return Impl::position(this->checked(cursor)); }
    bool isFirstAt(const Cursor& cursor) const { return Impl::isFirstAt(this->checked(cursor)); }
    bool isLastAt(const Cursor& cursor) const { return Impl::isLastAt(this->checked(cursor)); }

    void removeFirst() { Impl::removeAt(endPosition(&Impl::setToFirst)); }
    void removeLast() { Impl::removeAt(endPosition(&Impl::setToLast)); }
    void removeAtPosition(INumber number) { Impl::removeAt(positionOf(number)); }

    // Compare answers a negative number, 0 or a positive number for two elements.
    template <class Compare>
    int compare(const Collection& other, Compare&& compareElements) const
    {
        return Impl::compare(other, [&](const void* one, const void* another) {
            return ICompareAnswer(compareElements(*static_cast<const Element*>(one),
                                                  *static_cast<const Element*>(another)));
        });
    }

protected:
    Position positionOf(INumber number) const
    {
        if (number < 1 || number > this->numberOfElements())
            throwPositionInvalid(invalidPositionText, "icollect", __LINE__);
        Position position{};
        Impl::setToPosition(number, position);
        return position;
    }

private:
    Position endPosition(bool (Impl::*move)(Position&) const) const
    {
        Position position{};
        if (!(this->*move)(position))
            throwCollectionEmpty(collectionEmptyText, "icollect", __LINE__);
        return position;
    }
};

// Stable. One item comes behind another when the comparison answers more than 0 for them in their
// old order. A comparison that contradicts itself gives any order, but no other items. The spare
// ones are as many, and may have any value afterwards.
template <class Item, class Compare>
void IMergeSort(Item* items, Item* spare, std::size_t count, const Compare& compare)
{
    constexpr std::size_t shortRun = 16; // is quicker sorted by insertion
    for (std::size_t next = 1; next < count; ++next) {
        Item item = std::move(items[next]);
        std::size_t place = next;
        for (; place % shortRun && compare(items[place - 1], item) > 0; --place)
            items[place] = std::move(items[place - 1]);
        items[place] = std::move(item);
    }
    Item *from = items, *to = spare;
    for (std::size_t run = shortRun; run < count; run *= 2, std::swap(from, to))
        for (std::size_t first = 0; first < count; first += 2 * run) {
            const auto middle = std::move_iterator(from + std::min(first + run, count));
            const auto last = std::move_iterator(from + std::min(first + 2 * run, count));
            std::merge(std::move_iterator(from + first), middle, middle, last, to + first,
                       [&](const Item& behind, const Item& before) {
                           return compare(before, behind) > 0;
                       });
        }
    if (from != items)
        std::move(from, from + count, items);
}

// The nodes of a linked collection, each with its element behind the links.
template <class Collection, class Impl, class Element>
class INodesOf : public Impl
{
public:
    using Impl::Impl;
    INodesOf(const INodesOf&) = default;
    INodesOf& operator=(const INodesOf&) = default;
    // Also when the construction of the rest fails.
    ~INodesOf() { Impl::removeAll(); }

    using Links = typename Impl::Node;
    struct Node : Links
    {
        explicit Node(const Element& element) : element(element) {}
        Element element;
    };

    static Element& elementOf(Links* node) { return static_cast<Node*>(node)->element; }

    Links* newNode(const void* element) const override
    {
        return makeNode(*static_cast<const Element*>(element));
    }
    void deleteNode(Links* node) const override { delete static_cast<Node*>(node); }
    void* addressAt(Links* node) const override { return std::addressof(elementOf(node)); }

protected:
    static Links* makeNode(const Element& element)
    {
        if (Links* node = new (std::nothrow) Node(element))
            return node;
        throwOutOfCollectionMemory(outOfCollectionMemoryText, Collection::source.file,
                                   Collection::source.allocation);
    }
};

// Where a key that is missing is reported from.
struct IMissingKeySource
{
    const char* file;
    unsigned long line, lineWhenConst;
};

// The key of an element: what Key gives for it, a member or a function.
template <class Element, auto Key>
using IKeyOf = std::remove_cvref_t<std::invoke_result_t<decltype(Key), const Element&>>;

// Negative, 0 or positive. A key whose "<" is no order says by keyOrder how it is sorted.
template <class Key>
int ICompareKeys(const Key& one, const Key& other)
{
    if constexpr (requires { one.keyOrder(other); }) {
        return ICompareAnswer(one.keyOrder(other));
    } else if constexpr (std::three_way_comparable<Key>) {
        return ICompareAnswer(one <=> other);
    } else {
        return one < other ? -1 : other < one;
    }
}
