// What the collections that find their elements by a key have in common.
#pragma once
#include "icollect.hpp"

// Base is the collection without its keys. Collection has find, which answers the node with a key
// or null, and locateOrAdd, which answers a node and whether it was there before.
template <class Collection, class Base, auto KeyAccess>
class IKeyedCollectionOf : public Base
{
public:
    using Element = typename Base::Element;
    using Key = IKeyOf<Element, KeyAccess>;
    using Cursor = typename Base::Cursor;
    using Base::Base;

    // For an element with the same key; with another it would no longer be found.
    void replaceAt(const Cursor& cursor, const Element& element)
    {
        if (!Collection::isSameKey(keyOf(this->elementAt(cursor)), keyOf(element)))
            throwInvalidReplacement(invalidReplacementText, Collection::source.file, __LINE__);
        Base::replaceAt(cursor, element);
    }

    // True when the key is there already; then nothing is added. Here and below, the cursor ends on
    // the element with the key.
    bool locateOrAddElementWithKey(const Element& element)
    {
        return collection().locateOrAdd(element).found;
    }
    bool locateOrAddElementWithKey(const Element& element, Cursor& cursor)
    {
        this->checkOwner(cursor);
        auto place = collection().locateOrAdd(element);
        this->setCursor(cursor, place.node);
        return place.found;
    }
    // True when the element was added, false when it took the place of another.
    bool addOrReplaceElementWithKey(const Element& element)
    {
        Cursor cursor(this->self());
        return addOrReplaceElementWithKey(element, cursor);
    }
    bool addOrReplaceElementWithKey(const Element& element, Cursor& cursor)
    {
        const bool isFound = locateOrAddElementWithKey(element, cursor);
        if (isFound)
            Base::replaceAt(cursor, element);
        return !isFound;
    }
    bool replaceElementWithKey(const Element& element)
    {
        Cursor cursor(this->self());
        return replaceElementWithKey(element, cursor);
    }
    bool replaceElementWithKey(const Element& element, Cursor& cursor)
    {
        const bool isFound = locateElement(element, cursor);
        if (isFound)
            Base::replaceAt(cursor, element);
        return isFound;
    }

    bool containsElementWithKey(const Key& key) const { return this->self().find(key); }
    bool containsAllKeysFrom(const Collection& other) const
    {
        return other.allElementsDo(
            [this](Element& element) { return containsElementWithKey(keyOf(element)); });
    }
    bool locateElementWithKey(const Key& key, Cursor& cursor) const
    {
        return this->setCursor(cursor, this->self().find(key));
    }
    // The element with the same key.
    bool locateElement(const Element& element, Cursor& cursor) const
    {
        return locateElementWithKey(keyOf(element), cursor);
    }
    Element& elementWithKey(const Key& key)
    {
        return elementWithKey(key, Collection::missingKey.line);
    }
    Element& elementWithKey(const Key& key) const
    {
        return elementWithKey(key, Collection::missingKey.lineWhenConst);
    }
    bool removeElementWithKey(const Key& key)
    {
        auto* node = this->self().find(key);
        if (node)
            Base::Implementation::removeAt(node);
        return node;
    }

protected:
    static decltype(auto) keyOf(const Element& element) { return std::invoke(KeyAccess, element); }

private:
    Element& elementWithKey(const Key& key, unsigned long line) const
    {
        auto* node = this->self().find(key);
        if (!node)
            throwNotContainsKey(keyNotContainedText, Collection::missingKey.file, line);
        return this->elementOf(node);
    }
    Collection& collection() { return static_cast<Collection&>(*this); }
};
