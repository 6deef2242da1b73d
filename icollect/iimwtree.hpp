// A rooted tree without its element type. Every node has the same number of numbered places for
// children, each empty or holding a subtree.
#pragma once
#include "icollimp.hpp"

struct IMultiwayTreeImplNode
{
    IMultiwayTreeImplNode* parent = nullptr;
    IMultiwayTreeImplNode** children = nullptr; // as many as the tree has places
};

enum class ITreeOrder : unsigned char {
    preorder, // a node before its subtrees
    postorder // the subtrees before their node
};

class IMultiwayTreeImpl
{
public:
    using Node = IMultiwayTreeImplNode;
    using NodeFunction = IFunctionRef<bool(Node* node)>;

    bool isEmpty() const { return !root; }

    // Each answers false, and leaves no node, where there is none to go to.
    static bool setToParent(Node*& node) { return (node = node->parent); }
    bool setToFirstExistingChild(Node*& node) const { return (node = child(node, 0, 1)); }
    bool setToLastExistingChild(Node*& node) const { return (node = child(node, places - 1, -1)); }
    bool setToNextExistingChild(Node*& node) const { return (node = sibling(node, 1)); }
    bool setToPreviousExistingChild(Node*& node) const { return (node = sibling(node, -1)); }
    bool setToFirst(Node*& node, ITreeOrder order) const;
    bool setToLast(Node*& node, ITreeOrder order) const;
    bool setToNext(Node*& node, ITreeOrder order) const;
    bool setToPrevious(Node*& node, ITreeOrder order) const;

    // The place in the parent, from 1; 1 for a root.
    unsigned position(const Node* node) const;
    bool isLeaf(const Node* node) const { return !child(node, 0, 1); }
    INumber numberOfLeaves(const Node* node) const;
    INumber numberOfSubtreeElements(const Node* node) const;
    // Ends at the first false and answers it.
    bool allNodesDo(Node* top, ITreeOrder order, NodeFunction function) const;
    bool checkNode(const Node* node) const;
    bool isConsistent() const;

    // Takes a subtree out of the tree that holds it, and hangs it in here. The caller has seen that
    // the place is free and does not lie inside the subtree.
    void attachAsChild(Node* parent, unsigned place, IMultiwayTreeImpl& source, Node* subtree);
    void attachAsRoot(IMultiwayTreeImpl& source, Node* subtree);

protected:
    explicit IMultiwayTreeImpl(unsigned places) : places(places) {}
    ~IMultiwayTreeImpl() = default;

    Node*& linkTo(Node* node);

    const unsigned places;
    Node* root = nullptr;

private:
    Node* child(const Node* node, unsigned place, int direction) const;
    Node* sibling(const Node* node, int direction) const;
    bool descend(Node*& node, int direction) const;
    bool outward(Node*& node, int direction) const;
    bool inward(Node*& node, int direction) const;
};
