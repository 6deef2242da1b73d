// Collections that find their elements by the hash of a key. A bag holds any number of elements for
// a key, a set at most one. Keys are given as for IKeySortedSet.
//
//   struct Call { int number; };
//   IHashKeyBag<Call, &Call::number> calls;
//   IHashKeySet<IWindow*, &IWindow::handle> windows(300);
#pragma once
#include "iihshkb.hpp"
#include "ikeycoll.hpp"
#include <initializer_list>

// What bag and set share. Keys that are equal must have equal hashes. The key of an element must
// not change while it is in here: its node keeps the hash it was added with, so a search for the
// new key would go by a different one.
template <class Collection, class ElementType, auto KeyAccess>
class IHashCollectionOf
    : public IKeyedCollectionOf<
          Collection,
          ICollectionOf<Collection, INodesOf<Collection, IHashKeyBagImpl, ElementType>,
                        ElementType>,
          KeyAccess>
{
    using Base = typename IHashCollectionOf::IKeyedCollectionOf;
    using Impl = IHashKeyBagImpl;
    // Opens the protected search and insertion functions below to the keyed base.
    friend Base;

public:
    using Element = ElementType;
    using typename Base::Cursor;
    using typename Base::Key;
    // The numbers are for allocation, element and next, in this order; the other lines keep their
    // defaults. They are what the exceptions report as their location.
    static constexpr ICollectionSource source{"ihshks", 78, 75, 225};
    static constexpr IMissingKeySource missingKey{"iihshkb", 636, 645};

    IHashCollectionOf() : Base(1) {}
    explicit IHashCollectionOf(INumber numberOfBuckets) : Base(numberOfBuckets) {}
    // Assigned in the body because nodes come from the virtual newNode: while Impl is still being
    // constructed, a call would not yet reach the override in INodesOf.
    IHashCollectionOf(const IHashCollectionOf& other) : Base(other) { Impl::operator=(other); }
    IHashCollectionOf& operator=(const IHashCollectionOf& other) = default;

    using Impl::numberOfBuckets;

    Element& anyElement() const
    {
        // Without this check, begin() would stand on no node and there would be nothing to refer
        // to.
        if (this->isEmpty())
            throwCollectionEmpty(collectionEmptyText, "ihshks", __LINE__);
        return *this->begin();
    }

protected:
    using Node = Impl::Node;
    struct Located
    {
        Node* node;
        // Whether the node was there before, not whether there is one now.
        bool found;
    };

    static bool isSameKey(const Key& one, const Key& other) { return one == other; }
    static std::uint32_t hashOf(const Key& key)
    {
        // Keeps the low 32 bits: where size_t has 64, a hash of 0x100000005 becomes 5. Keys that
        // meet this way are told apart by isSameKey.
        return static_cast<std::uint32_t>(std::hash<Key>()(key));
    }

    Node* find(const Key& key) const { return find(key, hashOf(key)); }
    // The next one with the same key, behind a node.
    Node* findNext(const Node* node, const Key& key) const
    {
        // Goes on with the hash stored in the node and doesn't compute that of the key, so the key
        // is expected to be the node's own.
        return findFrom(node->nextInChain, node->hash, key);
    }
    Node* addNew(const Element& element) { return addNew(element, hashOf(Base::keyOf(element))); }
    Located locateOrAdd(const Element& element)
    {
        const Key& key = Base::keyOf(element);
        // Computed once, for the search and for the insertion.
        const std::uint32_t hash = hashOf(key);
        Node* node = find(key, hash);
        return {node ? node : addNew(element, hash), node != nullptr};
    }

private:
    Node* find(const Key& key, std::uint32_t hash) const
    {
        return findFrom(Impl::chainOf(hash), hash, key);
    }
    static Node* findFrom(Node* node, std::uint32_t hash, const Key& key)
    {
        // Impl doesn't know the element type, so the comparison of keys is handed to it as a
        // function.
        return Impl::find(node, hash, [&](Node* node) {
            return isSameKey(Base::keyOf(Base::elementOf(node)), key);
        });
    }
    Node* addNew(const Element& element, std::uint32_t hash)
    {
        // Made before anything is linked: when memory runs out or the copy throws, the collection
        // stays as it was.
        Node* node = Base::makeNode(element);
        // Must be set before the node is added, as Impl::add is given nothing but the node.
        node->hash = hash;
        return Impl::add(node);
    }
};

// With the default KeyAccess the whole element is its own key.
template <class ElementType, auto KeyAccess = std::identity{}>
class IHashKeyBag
    : public IHashCollectionOf<IHashKeyBag<ElementType, KeyAccess>, ElementType, KeyAccess>
{
    using Base = typename IHashKeyBag::IHashCollectionOf;

public:
    using Element = ElementType;
    using typename Base::Cursor;
    using typename Base::Key;

    using Base::Base;
    // Braces prefer this constructor: for int elements, {300} is a bag with the element 300, while
    // (300) asks for 300 buckets.
    IHashKeyBag(std::initializer_list<Element> elements)
    {
        for (const Element& element : elements)
            add(element);
    }

    // Always true, as a bag takes any element.
    bool add(const Element& element) { return Base::addNew(element); }
    bool add(const Element& element, Cursor& cursor)
    {
        // Checked before adding, so that a cursor of another collection throws while the bag is
        // still unchanged.
        this->checkOwner(cursor);
        return this->setCursor(cursor, Base::addNew(element));
    }
    void addAllFrom(const IHashKeyBag& other)
    {
        // The loop below would otherwise add to the very chains it is walking.
        if (this == &other)
            throwIdenticalCollection(identicalCollectionText, "ihshks", 220);
        for (const Element& element : other)
            add(element);
    }
    INumber numberOfElementsWithKey(const Key& key) const
    {
        INumber number = 0;
        // For the keys 7, 7 and 9, asking for 7 gives 2 and asking for 8 gives 0.
        for (auto* node = Base::find(key); node; node = Base::findNext(node, key))
            ++number;
        return number;
    }
    bool locateNextElementWithKey(const Key& key, Cursor& cursor) const
    {
        // Throws when the cursor is invalid or not of this bag. When no further element has the
        // key, the cursor becomes invalid and the answer is false.
        return Base::setCursor(cursor, Base::findNext(this->checked(cursor), key));
    }
    INumber removeAllOccurrencesOfKey(const Key& key)
    {
        const Key sought = key; // it may lie in an element that goes
        INumber number = 0;
        // Each round searches anew and removes one element, so no node is held across a removal.
        while (Base::removeElementWithKey(sought))
            ++number;
        return number;
    }
    // On to the next element in iteration order whose key is another.
    bool setToNextWithDifferentKey(Cursor& cursor) const
    {
        // A reference is enough, as the walk removes nothing. Throws when the cursor is invalid.
        const Element& start = cursor.element();
        while (cursor.setToNext())
            if (!(Base::keyOf(cursor.element()) == Base::keyOf(start)))
                return true;
        // The walk has run past the last element, so the cursor is invalid now.
        return false;
    }
    // Runs of equal keys in iteration order.
    INumber numberOfDifferentKeys() const
    {
        INumber number = 0;
        Cursor cursor(*this);
        // With the keys 4, 4, 9 in iteration order, the first element counts 1, the step to 9
        // makes it 2, and the next step finds the end.
        for (bool more = cursor.setToFirst(); more; more = setToNextWithDifferentKey(cursor))
            ++number;
        return number;
    }
};

template <class ElementType, auto KeyAccess = std::identity{}>
class IHashKeySet
    : public IHashCollectionOf<IHashKeySet<ElementType, KeyAccess>, ElementType, KeyAccess>
{
    using Base = typename IHashKeySet::IHashCollectionOf;

public:
    using Element = ElementType;

    using Base::Base;
    // Of several elements with the same key, the first in the list stays and the later ones are
    // dropped.
    IHashKeySet(std::initializer_list<Element> elements)
    {
        for (const Element& element : elements)
            add(element);
    }

    // False when the key is there already; then the set stays as it is.
    bool add(const Element& element) { return !Base::locateOrAddElementWithKey(element); }
    bool add(const Element& element, typename Base::Cursor& cursor)
    {
        return !Base::locateOrAddElementWithKey(element, cursor);
    }
    void addAllFrom(const IHashKeySet& other)
    {
        // Adding a set to itself would change nothing, but it is refused just as for a bag.
        if (this == &other)
            throwIdenticalCollection(identicalCollectionText, "ihshks", 220);
        // Where both sets have a key, the element already here stays.
        for (const Element& element : other)
            add(element);
    }
};
