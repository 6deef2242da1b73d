/*
 * Walks and relinks a tree through parent pointers alone, without recursion or a stack. Two steps,
 * outward and inward, each in either direction, give next and previous for both orders. allNodesDo
 * builds on them, and the counts and checks build on allNodesDo. Moving a subtree changes only the
 * link to its top and that node's parent.
 */
#include "iimwtree.hpp"
#include <algorithm>

// The first existing child from a place on, in a direction.
IMultiwayTreeImpl::Node* IMultiwayTreeImpl::child(const Node* node, unsigned place,
                                                  int direction) const
{
    // The place is unsigned, so a step down from 0 wraps to a huge number and this one test ends
    // the search in both directions.
    for (; place < places; place += direction)
        if (node->children[place])
            return node->children[place];
    return nullptr;
}

IMultiwayTreeImpl::Node* IMultiwayTreeImpl::sibling(const Node* node, int direction) const
{
    // position counts from 1, children from 0. From position 2, the search starts at index 2 going
    // forward and at index 0 going back.
    return node->parent ? child(node->parent, position(node) - 1 + direction, direction) : nullptr;
}

// To the leaf at one edge of a subtree.
bool IMultiwayTreeImpl::descend(Node*& node, int direction) const
{
    while (Node* below = child(node, direction > 0 ? 0 : places - 1, direction))
        node = below;
    return true;
}

// Node before subtrees: into the children, else to the nearest next sibling above.
bool IMultiwayTreeImpl::outward(Node*& node, int direction) const
{
    if (Node* below = child(node, direction > 0 ? 0 : places - 1, direction)) {
        node = below;
        return true;
    }
    // In a root A with children B and D, where B has the child C, the step forward from C finds no
    // sibling, climbs to B and goes to D. Past the root, node ends as null.
    for (; node; node = node->parent)
        if (Node* next = sibling(node, direction)) {
            node = next;
            return true;
        }
    return false;
}

// Subtrees before their node: to the edge of the next sibling's subtree, else to the parent.
bool IMultiwayTreeImpl::inward(Node*& node, int direction) const
{
    if (Node* next = sibling(node, direction)) {
        node = next;
        return descend(node, direction);
    }
    return setToParent(node);
}

bool IMultiwayTreeImpl::setToFirst(Node*& node, ITreeOrder order) const
{
    node = root;
    return root && (order == ITreeOrder::preorder || descend(node, 1));
}

bool IMultiwayTreeImpl::setToLast(Node*& node, ITreeOrder order) const
{
    node = root;
    return root && (order == ITreeOrder::postorder || descend(node, -1));
}

bool IMultiwayTreeImpl::setToNext(Node*& node, ITreeOrder order) const
{
    return order == ITreeOrder::preorder ? outward(node, 1) : inward(node, 1);
}

bool IMultiwayTreeImpl::setToPrevious(Node*& node, ITreeOrder order) const
{
    // Preorder backwards visits subtrees from the last to the first and then their node, which is
    // postorder mirrored. So the two orders swap their steps here.
    return order == ITreeOrder::preorder ? inward(node, -1) : outward(node, -1);
}

unsigned IMultiwayTreeImpl::position(const Node* node) const
{
    unsigned place = 0;
    // The parent must really hold the node, because the scan has no other end.
    if (node->parent)
        while (node->parent->children[place] != node)
            ++place;
    return place + 1;
}

INumber IMultiwayTreeImpl::numberOfLeaves(const Node* node) const
{
    INumber number = 0;
    allNodesDo(const_cast<Node*>(node), ITreeOrder::preorder,
               [&](Node* node) { return number += isLeaf(node), true; });
    return number;
}

INumber IMultiwayTreeImpl::numberOfSubtreeElements(const Node* node) const
{
    INumber number = 0;
    allNodesDo(const_cast<Node*>(node), ITreeOrder::preorder,
               [&](Node*) { return ++number, true; });
    return number;
}

// The function may delete the node when its subtrees came first. Trees may be deeper than a stack.
bool IMultiwayTreeImpl::allNodesDo(Node* top, ITreeOrder order, NodeFunction function) const
{
    if (!top)
        return true;
    // For A with children B and C, preorder runs from A to C and postorder from B to A. Stopping
    // at last keeps the walk inside the subtree, since a further step could climb above top.
    Node *next = top, *last = top;
    if (order == ITreeOrder::preorder)
        descend(last, -1);
    else
        descend(next, 1);
    for (;;) {
        Node* node = next;
        const bool isLast = node == last;
        // The step is taken before the call, because the function may delete the node.
        if (!isLast)
            setToNext(next, order);
        if (!function(node))
            return false;
        if (isLast)
            return true;
    }
}

bool IMultiwayTreeImpl::checkNode(const Node* sought) const
{
    // Only compares addresses and never reads through the pointer sought. The function answers
    // false at a match, which ends the walk early, hence the negation.
    return sought &&
           !allNodesDo(root, ITreeOrder::preorder, [&](Node* node) { return node != sought; });
}

bool IMultiwayTreeImpl::isConsistent() const
{
    if (root && root->parent)
        return false;
    return allNodesDo(root, ITreeOrder::preorder, [this](Node* node) {
        return std::all_of(node->children, node->children + places,
                           [=](Node* below) { return !below || below->parent == node; });
    });
}

IMultiwayTreeImpl::Node*& IMultiwayTreeImpl::linkTo(Node* node)
{
    // Finds the link through the parent, so it must be called before the parent is changed.
    return node->parent ? node->parent->children[position(node) - 1] : root;
}

void IMultiwayTreeImpl::attachAsChild(Node* parent, unsigned place, IMultiwayTreeImpl& source,
                                      Node* subtree)
{
    if (subtree) {
        // The old link has to be cleared while the subtree still knows its old parent. A null
        // subtree just empties the place.
        source.linkTo(subtree) = nullptr;
        subtree->parent = parent;
    }
    parent->children[place - 1] = subtree;
}

void IMultiwayTreeImpl::attachAsRoot(IMultiwayTreeImpl& source, Node* subtree)
{
    if (subtree) {
        source.linkTo(subtree) = nullptr;
        subtree->parent = nullptr;
    }
    // Set last, since clearing the old link empties root when the subtree is already the root of
    // this tree. A former root is not deleted here.
    root = subtree;
}
