// Sets of elements in the order of their keys, with at most one element for each key.
//
//   IKeySortedSet<int> numbers;                        an element that is its own key
//   IKeySortedSet<Person, &Person::name> people;       a member as the key
//   IKeySortedSet<IWindow*, &IWindow::id> windows;     also through pointers
//
// IKeySortedSet is a balanced tree; IBSTKeySortedSet has the same operations over a tree of wide
// nodes.
#pragma once
#include "icollect.hpp"
#include "iiavlkss.hpp"
#include "iibstkss.hpp"
#include <initializer_list>

// Collection finds a key with its own comparison, compiled in.
template <class Collection, class Impl, class ElementType, auto KeyAccess>
class IKeySortedSetOf
    : public IOrderedCollectionOf<Collection, INodesOf<Collection, Impl, ElementType>, ElementType>
{
    using Base = typename IKeySortedSetOf::IOrderedCollectionOf;

public:
    using Element = ElementType;
    using Key = IKeyOf<Element, KeyAccess>;
    using Cursor = typename Base::Cursor;

    explicit IKeySortedSetOf(INumber /*estimate*/ = 0) {}
    IKeySortedSetOf(std::initializer_list<Element> elements)
    {
        for (const Element& element : elements)
            add(element);
    }
    IKeySortedSetOf(const IKeySortedSetOf& other) : Base() { Impl::operator=(other); }
    IKeySortedSetOf& operator=(const IKeySortedSetOf& other) = default;
    ~IKeySortedSetOf() { Impl::removeAll(); }

    // False when the key is there already; then the set stays as it is.
    bool add(const Element& element) { return !locateOrAdd(element).found; }
    // The cursor ends on the element with the key, new or not.
    bool add(const Element& element, Cursor& cursor)
    {
        auto place = locateOrAdd(element);
        Base::setCursor(cursor, place.node);
        return !place.found;
    }
    bool locateOrAddElementWithKey(const Element& element) { return !add(element); }
    bool locateOrAddElementWithKey(const Element& element, Cursor& cursor)
    {
        return !add(element, cursor);
    }
    // True when the element was added, false when it took the place of another.
    bool addOrReplaceElementWithKey(const Element& element)
    {
        auto place = locateOrAdd(element);
        if (place.found)
            this->elementOf(place.node) = element;
        return !place.found;
    }
    bool replaceElementWithKey(const Element& element)
    {
        auto* node = find(keyOf(element));
        if (node)
            this->elementOf(node) = element;
        return node;
    }
    void addAllFrom(const Collection& other)
    {
        for (const Element& element : other)
            add(element);
    }

    bool containsElementWithKey(const Key& key) const { return find(key); }
    bool containsAllKeysFrom(const Collection& other) const
    {
        return other.allElementsDo(
            [this](Element& element) { return find(keyOf(element)) != nullptr; });
    }
    bool locateElementWithKey(const Key& key, Cursor& cursor) const
    {
        return Base::setCursor(cursor, find(key));
    }
    Element& elementWithKey(const Key& key) const
    {
        auto* node = find(key);
        if (!node)
            throwNotContainsKey(keyNotContainedText, Collection::missingKey.file,
                                Collection::missingKey.line);
        return this->elementOf(node);
    }
    bool removeElementWithKey(const Key& key)
    {
        auto* node = find(key);
        if (node)
            Impl::removeAt(node);
        return node;
    }

protected:
    using Node = typename Impl::Node;
    struct Located
    {
        Node* node;
        bool found;
    };

    static decltype(auto) keyOf(const Element& element) { return std::invoke(KeyAccess, element); }
    // How the key of a node stands to another.
    static auto comparedTo(const Key& key)
    {
        return [&key](Node* node) { return ICompareKeys<Key>(keyOf(Base::elementOf(node)), key); };
    }

    int compareKeys(const void* element, const void* other) const override
    {
        return ICompareKeys<Key>(keyOf(*static_cast<const Element*>(element)),
                                 keyOf(*static_cast<const Element*>(other)));
    }

private:
    Node* find(const Key& key) const { return Impl::find(comparedTo(key)).node; }
    Located locateOrAdd(const Element& element)
    {
        const Key& key = keyOf(element);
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
    static constexpr struct
    {
        const char* file;
        unsigned long line;
    } missingKey{"iiavlkss", 634};
};

template <class Element, auto Key = std::identity{}>
class IBSTKeySortedSet
    : public IKeySortedSetOf<IBSTKeySortedSet<Element, Key>, IBSTKeySortedSetImpl, Element, Key>
{
public:
    using IBSTKeySortedSet::IKeySortedSetOf::IKeySortedSetOf;
    static constexpr ICollectionSource source{"ibstkss", 0, 0, 0, 0};
    static constexpr struct
    {
        const char* file;
        unsigned long line;
    } missingKey{"iibstkss", 385};
};
