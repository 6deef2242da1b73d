// The key-sorted set without its element type: a balanced tree with at most one element for each
// key. Nodes are only ever relinked, so a position holds until its node is removed.
#pragma once
#include "icollimp.hpp"

struct IAvlKeySortedSetImplNode
{
    IAvlKeySortedSetImplNode* child[2] = {}; // smaller keys, greater keys
    IAvlKeySortedSetImplNode* parent = nullptr;
    std::int16_t balance = 0; // height of child[1] minus height of child[0]
};

class IAvlKeySortedSetImpl
    : public IOrderedCollectionImpl<IAvlKeySortedSetImpl, IAvlKeySortedSetImplNode*>
{
public:
    using Node = IAvlKeySortedSetImplNode;

    IAvlKeySortedSetImpl() = default;
    IAvlKeySortedSetImpl(const IAvlKeySortedSetImpl&) {}
    IAvlKeySortedSetImpl& operator=(const IAvlKeySortedSetImpl& other);

    INumber numberOfElements() const { return count; }

    // Answers false with the node that has the key already.
    bool add(const void* element, Node*& node);
    void addAllFrom(const IAvlKeySortedSetImpl& other);
    // The node with the same key as the element.
    bool locate(const void* element, Node*& node) const;
    bool containsAllKeysFrom(const IAvlKeySortedSetImpl& other) const;

    void removeAt(Node* node);
    void removeAll();
    using IOrderedCollectionImpl::removeAll;

    bool setToFirst(Node*& node) const { return (node = outermost(root, 0)); }
    bool setToLast(Node*& node) const { return (node = outermost(root, 1)); }
    bool setToNext(Node*& node) const { return (node = neighbour(node, 1)); }
    bool setToPrevious(Node*& node) const { return (node = neighbour(node, 0)); }
    bool isConsistent() const;

    virtual Node* newNode(const void* element) const = 0;
    virtual void deleteNode(Node* node) const = 0;
    virtual void* addressAt(Node* node) const = 0;
    virtual int compareKeys(const void* element, const void* other) const = 0;

protected:
    ~IAvlKeySortedSetImpl() = default;

    // Where a key is, or would hang.
    struct Place
    {
        Node* node;   // with the key, or null
        Node* parent; // of the node or of the free place
        int side;
    };
    // Compare tells how a node's key stands to the sought one: negative, 0 or positive. A set that
    // knows its element type searches with its own comparison, compiled in.
    template <class Compare>
    Place find(Compare compare) const
    {
        Place place{root, nullptr, 0};
        while (place.node) {
            int order = compare(place.node);
            if (order == 0)
                break;
            place.parent = place.node;
            place.side = order < 0;
            place.node = place.node->child[place.side];
        }
        return place;
    }
    Node* link(Node* node, const Place& place);

private:
    static Node* outermost(Node* node, int side);
    static Node* neighbour(Node* node, int side);
    Node*& linkTo(Node* node);
    void setChild(Node* parent, int side, Node* child);
    void rotateUp(Node* top, int side);
    Node* rebalance(Node* top, int heavySide);
    void shrunk(Node* parent, int side);
    Node* copySubtree(const Node* node) const;
    void deleteSubtree(Node* node) const;
    int checkedHeight(const Node* node, const Node* parent, INumber& found) const;

    Node* root = nullptr;
    INumber count = 0;
};
