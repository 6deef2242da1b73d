/*
 * Keeps elements in a binary tree ordered by key, in which the two subtrees of a node differ by at
 * most one level. Adding and locating share one search, whose result also tells where a new node
 * hangs. After a node is linked or unlinked, a walk towards the root corrects balances and rotates
 * where needed, stopping once a subtree has its former height. Parent pointers make that walk and
 * the stepping between neighbours possible, so each relinking must keep both directions in
 * agreement.
 */
#include "iiavlkss.hpp"
#include <algorithm>
#include <utility>

static int weightOf(int side) { return side ? 1 : -1; }

IAvlKeySortedSetImpl& IAvlKeySortedSetImpl::operator=(const IAvlKeySortedSetImpl& other)
{
    // Without this test, removeAll would delete the very nodes to be copied.
    if (this == &other)
        return *this;
    removeAll();
    if (other.root) {
        // The root is set only once the whole copy exists, so a failed copy leaves this set empty.
        root = copySubtree(other.root);
        count = other.count;
    }
    return *this;
}

bool IAvlKeySortedSetImpl::add(const void* element, Node*& node)
{
    // The place stays good for link because creating the node does not touch the tree. If newNode
    // throws, the set is unchanged.
    Place place = find([&](Node* node) { return compareKeys(addressAt(node), element); });
    node = place.node;
    if (node)
        return false;
    link(node = newNode(element), place);
    return true;
}

void IAvlKeySortedSetImpl::addAllFrom(const IAvlKeySortedSetImpl& other)
{
    Node* added;
    other.allElementsDo([&](void* element) { return add(element, added), true; });
}

bool IAvlKeySortedSetImpl::locate(const void* element, Node*& node) const
{
    return (node = find([&](Node* node) { return compareKeys(addressAt(node), element); }).node);
}

bool IAvlKeySortedSetImpl::containsAllKeysFrom(const IAvlKeySortedSetImpl& other) const
{
    Node* found;
    return other.allElementsDo([&](void* element) { return locate(element, found); });
}

IAvlKeySortedSetImpl::Node* IAvlKeySortedSetImpl::outermost(Node* node, int side)
{
    while (node && node->child[side])
        node = node->child[side];
    return node;
}

// The next node in key order for side 1, the previous one for side 0.
IAvlKeySortedSetImpl::Node* IAvlKeySortedSetImpl::neighbour(Node* node, int side)
{
    if (node->child[side])
        return outermost(node->child[side], !side);
    // Climbing passes the ancestors that lie on the wrong side. Above the root the parent is null,
    // which ends an iteration.
    while (node->parent && node == node->parent->child[side])
        node = node->parent;
    return node->parent;
}

// The pointer that holds a node: its parent's or the root.
IAvlKeySortedSetImpl::Node*& IAvlKeySortedSetImpl::linkTo(Node* node)
{
    return node->parent ? node->parent->child[node == node->parent->child[1]] : root;
}

void IAvlKeySortedSetImpl::setChild(Node* parent, int side, Node* child)
{
    parent->child[side] = child;
    if (child)
        child->parent = parent;
}

// The child on a side takes the place of its parent, which becomes its child on the other side.
void IAvlKeySortedSetImpl::rotateUp(Node* top, int side)
{
    Node* child = top->child[side];
    // linkTo reads top's parent, so this and the next line must come before the last setChild
    // makes the child that parent. Likewise, the child's inner subtree must be handed to top
    // before top takes its place.
    linkTo(top) = child;
    child->parent = top->parent;
    setChild(top, side, child->child[!side]);
    setChild(child, !side, top);
}

// Turns a subtree whose heavy side is two levels higher, and answers its new top. That top's
// balance is 0 unless the height stayed the same.
IAvlKeySortedSetImpl::Node* IAvlKeySortedSetImpl::rebalance(Node* top, int heavySide)
{
    const int heavy = weightOf(heavySide);
    Node* child = top->child[heavySide];
    if (child->balance != -heavy) {
        rotateUp(top, heavySide);
        // A child in balance occurs only after a removal. Then both nodes end up leaning, top to
        // the heavy side and the child away from it, and the height is the same as before.
        top->balance = child->balance ? 0 : heavy;
        child->balance -= heavy;
        return child;
    }
    // The child leans inwards, so a single turn would only shift the excess to the other side.
    // Adding 10, 30 and 20 leads here: 20 rises above 30, then above 10, and all three balances
    // become 0.
    Node* inner = child->child[!heavySide];
    rotateUp(child, !heavySide);
    rotateUp(top, heavySide);
    top->balance = inner->balance == heavy ? -heavy : 0;
    child->balance = inner->balance == -heavy ? heavy : 0;
    inner->balance = 0;
    return inner;
}

IAvlKeySortedSetImpl::Node* IAvlKeySortedSetImpl::link(Node* added, const Place& place)
{
    added->parent = place.parent;
    (place.parent ? place.parent->child[place.side] : root) = added;
    ++count;

    Node* node = added;
    for (Node* parent; (parent = node->parent); node = parent) {
        const int side = node == parent->child[1];
        // The added node made the taller side taller still. One rebalancing restores the height
        // from before the insertion, so nothing above changes.
        if (parent->balance == weightOf(side)) {
            rebalance(parent, side);
            break;
        }
        parent->balance += weightOf(side);
        // The shorter side has caught up, so this subtree is no higher than before.
        if (parent->balance == 0)
            break;
    }
    return added;
}

// Goes up from a node whose subtree on a side has lost a level, as long as subtrees shrink.
void IAvlKeySortedSetImpl::shrunk(Node* parent, int side)
{
    while (parent) {
        Node* top = parent;
        if (parent->balance == -weightOf(side))
            top = rebalance(parent, !side);
        else
            parent->balance -= weightOf(side);
        // A leaning top means that the height has stayed; a top in balance means that it has
        // dropped, and the parent must hear of it.
        if (top->balance != 0)
            return;
        parent = top->parent;
        side = parent && top == parent->child[1];
    }
}

void IAvlKeySortedSetImpl::removeAt(Node* node)
{
    Node* shrunkParent = node->parent;
    int shrunkSide = shrunkParent && node == shrunkParent->child[1];
    // With at most one child this picks that child, or null for a leaf.
    Node* heir = node->child[node->child[0] == nullptr];
    if (node->child[0] && node->child[1]) {
        // The node before it takes its place.
        heir = outermost(node->child[0], 1);
        // If the heir is the node's own left child, its left side counts as shrunk, since it takes
        // over the node's balance. Otherwise its former parent loses a level on the right: if 50
        // has 30 on its left and 30 has 40 on its right, 40 is the heir and the walk starts at 30,
        // side 1.
        shrunkSide = heir->parent != node;
        shrunkParent = shrunkSide ? heir->parent : heir;
        if (shrunkSide) {
            setChild(heir->parent, 1, heir->child[0]);
            setChild(heir, 0, node->child[0]);
        }
        setChild(heir, 1, node->child[1]);
        heir->balance = node->balance;
    }
    linkTo(node) = heir;
    if (heir)
        heir->parent = node->parent;
    --count;
    shrunk(shrunkParent, shrunkSide);
    deleteNode(node);
}

void IAvlKeySortedSetImpl::removeAll()
{
    // The set is already empty while its nodes are being deleted.
    count = 0;
    deleteSubtree(std::exchange(root, nullptr));
}

void IAvlKeySortedSetImpl::deleteSubtree(Node* node) const
{
    if (!node)
        return;
    deleteSubtree(node->child[0]);
    deleteSubtree(node->child[1]);
    deleteNode(node);
}

IAvlKeySortedSetImpl::Node* IAvlKeySortedSetImpl::copySubtree(const Node* node) const
{
    // The node must not be null. Copying the balances along with the shape saves all comparisons
    // and rotations.
    Node* copy = newNode(addressAt(const_cast<Node*>(node)));
    copy->balance = node->balance;
    try {
        for (int side = 0; side < 2; ++side)
            if (node->child[side]) {
                // A child is linked only when complete; one that fails has deleted its own part,
                // so the handler below deletes each finished node once.
                Node* child = copySubtree(node->child[side]);
                copy->child[side] = child;
                child->parent = copy;
            }
    } catch (...) {
        reportOutOfMemory(IExceptionLocation::in(
            "iiavlkss", "IAvlKeySortedSetImpl::copySubtree(const IAvlKeySortedSetImplNode*)", 869));
        deleteSubtree(copy);
        throw;
    }
    return copy;
}

// The height of a subtree, or -1 when a link or a balance is wrong in it.
int IAvlKeySortedSetImpl::checkedHeight(const Node* node, const Node* parent, INumber& found) const
{
    if (!node)
        return 0;
    // Nodes are counted even in a faulty subtree. The order of keys is not checked.
    ++found;
    int smaller = checkedHeight(node->child[0], node, found);
    int greater = checkedHeight(node->child[1], node, found);
    bool sound = node->parent == parent && smaller >= 0 && greater >= 0 &&
                 node->balance == greater - smaller && std::abs(node->balance) <= 1;
    return sound ? std::max(smaller, greater) + 1 : -1;
}

bool IAvlKeySortedSetImpl::isConsistent() const
{
    INumber found = 0;
    return checkedHeight(root, nullptr, found) >= 0 && found == count;
}
