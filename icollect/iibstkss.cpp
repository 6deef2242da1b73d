/*
 * Keeps leaves in a sorted chain and, above them, a tree of inner nodes with up to 16 children
 * that leads a search to the right leaf. A search records its path, and insertion and removal work
 * back along it from the lowest level, splitting full nodes or refilling those that have become
 * too small. The path describes the tree only until its nodes change, so every change begins with
 * a fresh search. Leaves are freed through the chain, inner nodes through the tree.
 */
#include "iibstkss.hpp"
#include <algorithm>
#include <utility>

IBSTKeySortedSetImpl& IBSTKeySortedSetImpl::operator=(const IBSTKeySortedSetImpl& other)
{
    if (this == &other)
        return *this;
    removeAll();
    try {
        for (Node* leaf = other.first; leaf; leaf = leaf->next) {
            const void* element = addressAt(leaf);
            // Each element needs its own search, since the previous link may have split nodes on
            // the path.
            Place place = find([&](Node* leaf) { return compareKeys(addressAt(leaf), element); });
            link(newNode(element), place);
        }
    } catch (...) {
        reportOutOfMemory(IExceptionLocation::in(
            "iibstkss", "IBSTKeySortedSetImpl::copySubtree(const IBSTKeySortedSetImplNode*)",
            1333));
        removeAll();
        throw;
    }
    return *this;
}

void IBSTKeySortedSetImpl::insert(Inner& inner, unsigned index, const Child& child)
{
    // The ranges overlap, hence the move from the back. The node must have room for one more
    // child.
    std::move_backward(inner.children + index, inner.children + inner.count,
                       inner.children + inner.count + 1);
    inner.children[index] = child;
    ++inner.count;
}

void IBSTKeySortedSetImpl::remove(Inner& inner, unsigned index)
{
    std::move(inner.children + index + 1, inner.children + inner.count, inner.children + index);
    --inner.count;
}

void IBSTKeySortedSetImpl::moveChildren(Inner& from, unsigned fromIndex, Inner& to,
                                        unsigned toIndex, unsigned count)
{
    // The first move opens room in the target, the last closes the hole in the source. The nodes
    // must differ, and the target must have room for count more.
    std::move_backward(to.children + toIndex, to.children + to.count,
                       to.children + to.count + count);
    std::copy_n(from.children + fromIndex, count, to.children + toIndex);
    std::move(from.children + fromIndex + count, from.children + from.count,
              from.children + fromIndex);
    to.count += count;
    from.count -= count;
}

// Brings the first leaves along a path up to date, from below.
void IBSTKeySortedSetImpl::noteFirstLeaves(Place& place)
{
    // Going upwards, each level reads the entry that the step before has just corrected.
    for (unsigned level = place.steps - 1; level > 0; --level) {
        Step& above = place.path[level - 1];
        above.inner->children[above.index].firstLeaf =
            place.path[level].inner->children[0].firstLeaf;
    }
}

static constexpr IExceptionLocation
    failedRoot("iibstkss", "IBSTKeySortedSetImpl::add(const void*,IBSTKeySortedSetImplLnode*&)",
               89);
static constexpr IExceptionLocation
    failedSplit("iibstkss",
                "IBSTKeySortedSetImpl::addAid(IBSTKeySortedSetImplNode*,IBSTKeySortedSetImplLnode*,"
                "IBSTKeySortedSetImplNode*&,void*,IBSTKeySortedSetImplLnode*&)",
                925);

IBSTKeySortedSetImpl::Node* IBSTKeySortedSetImpl::link(Node* leaf, Place& place)
{
    // All new inner nodes are there before anything changes: one for each full node at the end of
    // the path, and a root above them when all are full.
    unsigned full = 0;
    while (full < place.steps && place.path[place.steps - 1 - full].inner->count == order)
        ++full;
    // An empty set has no steps, so this is true for it as well, and its first leaf gets a root. A
    // path of two full nodes needs three new ones.
    const bool newRoot = full == place.steps;
    Inner* spare[maxHeight + 1];
    unsigned spares = 0;
    try {
        while (spares < full + newRoot) {
            spare[spares] = new Inner;
            ++spares;
        }
    } catch (...) {
        reportOutOfMemory(spares == full ? failedRoot : failedSplit);
        while (spares)
            delete spare[--spares];
        // The leaf belongs to this function from the call on, so it is deleted when it cannot be
        // linked.
        deleteNode(leaf);
        throw;
    }

    leaf->previous = place.before;
    leaf->next = place.before ? place.before->next : first;
    (leaf->previous ? leaf->previous->next : first) = leaf;
    (leaf->next ? leaf->next->previous : last) = leaf;
    ++count;

    Child added{leaf, nullptr};
    unsigned level = place.steps;
    bool toFront = !place.before;
    for (; level > 0; --level) {
        auto& [inner, index] = place.path[level - 1];
        // Only a new smallest leaf goes in front. On higher levels the new child is the right half
        // of a split node, so it belongs just behind that node.
        const unsigned at = toFront ? 0 : index + 1;
        toFront = false;
        if (inner->count < order) {
            insert(*inner, at, added);
            break;
        }
        // The node keeps the first half of its children and the new one.
        Inner* right = spare[--spares];
        // Either way the left node ends with 8 children and the right one with 9. For place 3 the
        // left keeps 7 and gets the new one; for place 12 it keeps 8, and the new one goes to
        // place 4 on the right.
        const bool toLeft = at < fewest;
        moveChildren(*inner, toLeft ? fewest - 1 : fewest, *right, 0,
                     order - (toLeft ? fewest - 1 : fewest));
        insert(toLeft ? *inner : *right, toLeft ? at : at - fewest, added);
        added = {right->children[0].firstLeaf, right};
    }
    // A new smallest leaf changes the first leaf of every node on the path. This comes before a
    // new root copies that entry from the old one. Without steps the level count would wrap below
    // 0.
    if (!place.before && place.steps)
        noteFirstLeaves(place);
    if (level == 0) {
        Inner* top = spare[--spares];
        if (root)
            insert(*top, 0, {root->children[0].firstLeaf, root});
        insert(*top, top->count, added);
        root = top;
    }
    return leaf;
}

// Takes children from a neighbour, or joins it, when a child has too few.
void IBSTKeySortedSetImpl::refill(const Step& parent, Inner& child)
{
    Child* children = parent.inner->children;
    const bool fromLeft = parent.index > 0;
    // A child without a left neighbour has a right one: other nodes than the root have more than
    // two children, and a root left with a single inner child is replaced by it.
    Inner& sibling = *children[fromLeft ? parent.index - 1 : parent.index + 1].inner;
    Inner& left = fromLeft ? sibling : child;
    Inner& right = fromLeft ? child : sibling;
    const unsigned rightIndex = fromLeft ? parent.index : parent.index + 1;

    if (sibling.count == fewest) {
        // Joining 7 and 8 children gives 15, which fits. The right node always empties into the
        // left, so the left one's first leaf stays as it is.
        moveChildren(right, 0, left, left.count, right.count);
        delete &right;
        remove(*parent.inner, rightIndex);
        return;
    }
    // Evens out the two nodes: 7 beside 16 takes 4, giving 11 and 12, and 7 beside 9 takes 1,
    // giving 8 each.
    const unsigned moved = (child.count + sibling.count) / 2 - child.count;
    if (fromLeft)
        moveChildren(left, left.count - moved, right, 0, moved);
    else
        moveChildren(right, 0, left, left.count, moved);
    // Whichever way children moved, the right node now begins with another leaf.
    children[rightIndex].firstLeaf = right.children[0].firstLeaf;
}

void IBSTKeySortedSetImpl::removeAt(Node* leaf)
{
    const void* element = addressAt(leaf);
    Place place = find([&](Node* leaf) { return compareKeys(addressAt(leaf), element); });
    if (place.node != leaf) { // the program has changed keys
        const INumber number = position(leaf);
        // Keys no longer lead to the leaf, so the second search compares places in the sequence
        // instead. It runs while the leaf is still in the chain.
        place = find([&](Node* leaf) { return compareNumbers(position(leaf), number); });
    }
    remove(*place.path[place.steps - 1].inner, place.path[place.steps - 1].index);
    // Must precede refilling, which can move or delete nodes that the path refers to.
    if (count > 1)
        noteFirstLeaves(place);
    // From below, because joining two nodes takes a child from their parent, which may then have
    // too few itself. The root is exempt.
    for (unsigned level = place.steps - 1; level > 0; --level)
        if (place.path[level].inner->count < fewest)
            refill(place.path[level - 1], *place.path[level].inner);
    // A root with one inner child gives way to it, which lowers the tree; one with a single leaf
    // stays. When the last leaf goes, the root becomes null.
    while (root && (root->count == 0 || (root->count == 1 && root->children[0].inner)))
        delete std::exchange(root, root->count ? root->children[0].inner : nullptr);

    (leaf->previous ? leaf->previous->next : first) = leaf->next;
    (leaf->next ? leaf->next->previous : last) = leaf->previous;
    --count;
    deleteNode(leaf);
}

void IBSTKeySortedSetImpl::removeAll()
{
    deleteInner(std::exchange(root, nullptr));
    Node* leaf = first;
    first = last = nullptr;
    count = 0;
    // The next leaf is read before the current one is deleted.
    while (leaf)
        deleteNode(std::exchange(leaf, leaf->next));
}

void IBSTKeySortedSetImpl::deleteInner(Inner* inner)
{
    if (!inner)
        return;
    // Entries for leaves have a null inner pointer, so the recursion ends there and no leaf is
    // deleted.
    for (unsigned index = 0; index < inner->count; ++index)
        deleteInner(inner->children[index].inner);
    delete inner;
}

// The height of a subtree whose leaves must be the expected ones in the chain.
unsigned IBSTKeySortedSetImpl::checkedHeight(const Inner& inner, Node*& expected, bool& sound) const
{
    sound = sound && inner.count <= order && (&inner == root || inner.count >= fewest);
    unsigned height = 0;
    for (unsigned index = 0; index < inner.count; ++index) {
        const Child& child = inner.children[index];
        // The walk moves expected along the chain leaf by leaf, so on reaching a child it must
        // stand at that child's first leaf.
        sound = sound && child.firstLeaf == expected;
        unsigned below = 0;
        if (child.inner)
            below = checkedHeight(*child.inner, expected, sound);
        else if (expected)
            expected = expected->next;
        sound = sound && (index == 0 || below == height);
        height = below;
    }
    return height + 1;
}

bool IBSTKeySortedSetImpl::isConsistent() const
{
    Node* expected = first;
    bool sound = true;
    if (root)
        checkedHeight(*root, expected, sound);
    INumber found = 0;
    // A leaf counts only if its successor points back to it, or if it is the recorded last one.
    // One wrong link thus makes the total differ from count.
    for (Node* leaf = first; leaf; leaf = leaf->next)
        found += !leaf->next ? leaf == last : leaf->next->previous == leaf;
    return sound && !expected && found == count;
}
