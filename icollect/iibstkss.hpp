// The key-sorted set over wide nodes, without its element type. All elements lie in leaves of one
// depth, which also form a chain in key order. An inner node holds for each child its first leaf,
// whose key guides the search.
#pragma once
#include "icollimp.hpp"
#include <vector>

struct IBSTKeySortedSetImplNode // a leaf
{
    IBSTKeySortedSetImplNode* next = nullptr;
    IBSTKeySortedSetImplNode* previous = nullptr;
};

class IBSTKeySortedSetImpl
    : public IOrderedCollectionImpl<IBSTKeySortedSetImpl, IBSTKeySortedSetImplNode*>
{
public:
    using Node = IBSTKeySortedSetImplNode;

    IBSTKeySortedSetImpl() = default;
    IBSTKeySortedSetImpl(const IBSTKeySortedSetImpl&) {}
    IBSTKeySortedSetImpl& operator=(const IBSTKeySortedSetImpl& other);

    INumber numberOfElements() const { return count; }

    void removeAt(Node* leaf);
    void removeAll();
    using IOrderedCollectionImpl::removeAll;

    bool setToFirst(Node*& leaf) const { return (leaf = first); }
    bool setToLast(Node*& leaf) const { return (leaf = last); }
    bool setToNext(Node*& leaf) const { return (leaf = leaf->next); }
    bool setToPrevious(Node*& leaf) const { return (leaf = leaf->previous); }
    bool isConsistent() const;

    virtual Node* newNode(const void* element) const = 0;
    virtual void deleteNode(Node* leaf) const = 0;
    virtual void* addressAt(Node* leaf) const = 0;
    virtual int compareKeys(const void* element, const void* other) const = 0;

protected:
    ~IBSTKeySortedSetImpl() = default;

    static constexpr unsigned order = 16; // most children of an inner node
    static constexpr unsigned fewest = (order + 1) / 2;
    // Of inner nodes: fewest^12 is more than INumber holds.
    static constexpr unsigned maxHeight = 12;

    struct Inner;
    struct Child
    {
        Node* firstLeaf;
        Inner* inner; // null above the leaves
    };
    struct Inner
    {
        unsigned count = 0;
        Child children[order];
    };
    struct Step
    {
        Inner* inner;
        unsigned index;
    };
    // The way from the root to where a key is, or would be put.
    struct Place
    {
        Node* node = nullptr;   // with the key, or null
        Node* before = nullptr; // the greatest smaller one, or null
        unsigned steps = 0;
        Step path[maxHeight];
    };
    // Compare tells how a leaf's key stands to the sought one: negative, 0 or positive.
    template <class Compare>
    Place find(Compare compare) const
    {
        Place place;
        if (!root)
            return place;
        for (Inner* inner = root; inner;
             inner = inner->children[place.path[place.steps++].index].inner)
            place.path[place.steps] = {inner, childFor(*inner, compare)};
        const Step& end = place.path[place.steps - 1];
        Node* leaf = end.inner->children[end.index].firstLeaf;
        const int result = compare(leaf);
        (result ? place.before : place.node) = result > 0 ? nullptr : leaf;
        return place;
    }
    Node* link(Node* leaf, Place& place);

private:
    // The last child whose first key is not greater than the sought one, else the first child.
    template <class Compare>
    static unsigned childFor(const Inner& inner, Compare compare)
    {
        unsigned low = 0, high = inner.count - 1;
        while (low < high) {
            const unsigned middle = (low + high + 1) / 2;
            if (compare(inner.children[middle].firstLeaf) > 0)
                high = middle - 1;
            else
                low = middle;
        }
        return low;
    }
    static void insert(Inner& inner, unsigned index, const Child& child);
    static void remove(Inner& inner, unsigned index);
    static void moveChildren(Inner& from, unsigned fromIndex, Inner& to, unsigned toIndex,
                             unsigned count);
    static void noteFirstLeaves(Place& place);
    void refill(const Step& parent, Inner& child);
    static void deleteInner(Inner* inner);
    unsigned checkedHeight(const Inner& inner, Node*& expected, bool& sound) const;

    Inner* root = nullptr; // null when empty
    Node* first = nullptr;
    Node* last = nullptr;
    INumber count = 0;
};
