// Sets of elements in the order of their keys, with at most one element for each key.
//
//   struct Person { int age; };
//   IKeySortedSet<int> numbers;                    // an element that is its own key
//   IKeySortedSet<Person, &Person::age> people;    // a member as the key
//   IKeySortedSet<IWindow*, &IWindow::id> windows; // also through pointers
//
// IKeySortedSet is a balanced tree; IBSTKeySortedSet has the same operations over a tree of wide
// nodes.
#pragma once
#include "iiavlkss.hpp"
#include "iibstkss.hpp"
#include "ikeycoll.hpp"
#include <initializer_list>

// Collection finds a key with its own comparison, compiled in.
template <class Collection, class Impl, class ElementType, auto KeyAccess>
class IKeySortedSetOf
    : public IKeyedCollectionOf<
          Collection,
          IOrderedCollectionOf<Collection, INodesOf<Collection, Impl, ElementType>, ElementType>,
          KeyAccess>
{
    using Base = typename IKeySortedSetOf::IKeyedCollectionOf;
    friend Base;

public:
    using Element = ElementType;
    using typename Base::Cursor;
    using typename Base::Key;

    IKeySortedSetOf() = default;
    explicit IKeySortedSetOf(INumber /*estimate*/) {}
    IKeySortedSetOf(std::initializer_list<Element> elements)
    {
        for (const Element& element : elements)
            add(element);
    }
    IKeySortedSetOf(const IKeySortedSetOf& other) : Base() { Impl::operator=(other); }
    IKeySortedSetOf& operator=(const IKeySortedSetOf& other) = default;

    // False when the key is there already; then the set stays as it is.
    bool add(const Element& element) { return !Base::locateOrAddElementWithKey(element); }
    bool add(const Element& element, Cursor& cursor)
    {
        return !Base::locateOrAddElementWithKey(element, cursor);
    }
    void addAllFrom(const Collection& other)
    {
        for (const Element& element : other)
            add(element);
    }

private:
    using Node = typename Impl::Node;
    struct Located
    {
        Node* node;
        bool found;
    };

    static bool isSameKey(const Key& one, const Key& other)
    {
        return ICompareKeys<Key>(one, other) == 0;
    }
    // How the key of a node stands to another.
    static auto comparedTo(const Key& key)
    {
        return [&key](Node* node) {
            return ICompareKeys<Key>(Base::keyOf(Base::elementOf(node)), key);
        };
    }
    int compareKeys(const void* element, const void* other) const override
    {
        return ICompareKeys<Key>(Base::keyOf(*static_cast<const Element*>(element)),
                                 Base::keyOf(*static_cast<const Element*>(other)));
    }
    Node* find(const Key& key) const { return Impl::find(comparedTo(key)).node; }
    Located locateOrAdd(const Element& element)
    {
        const Key& key = Base::keyOf(element);
        auto place = Impl::find(comparedTo(key));
        if (place.node)
            return {place.node, true};
        return {Impl::link(Base::makeNode(element), place), false};
    }
};

template <class Element, auto Key = std::identity{}>
class IKeySortedSet
    : public IKeySortedSetOf<IKeySortedSet<Element, Key>, IAvlKeySortedSetImpl, Element, Key>
{
public:
    using IKeySortedSet::IKeySortedSetOf::IKeySortedSetOf;
    static constexpr ICollectionSource source{"iavlkss", 92, 75, 224, 463};
    static constexpr IMissingKeySource missingKey{"iiavlkss", 634, 643};
};

template <class Element, auto Key = std::identity{}>
class IBSTKeySortedSet
    : public IKeySortedSetOf<IBSTKeySortedSet<Element, Key>, IBSTKeySortedSetImpl, Element, Key>
{
public:
    using IBSTKeySortedSet::IKeySortedSetOf::IKeySortedSetOf;
    static constexpr ICollectionSource source{"ibstkss"};
    static constexpr IMissingKeySource missingKey{"iibstkss", 385, 375};
};
