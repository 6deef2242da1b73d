/*
 * Builds small trees with up to three children per node and checks how they are walked, copied and
 * moved. Orders are compared as strings, one letter per node, which walk collects with a cursor. A
 * type whose copying can throw shows that a failed assignment changes nothing.
 */
#include "check.h"
#include "imwtree.hpp"
#include <string>

using Tree = IMultiwayTree<char, 3>;

static std::string walk(const Tree& tree, ITreeOrder order, bool backward = false)
{
    std::string visited;
    Tree::Cursor cursor(tree, order);
    for (bool more = backward ? cursor.setToLast() : cursor.setToFirst(); more;
         more = backward ? cursor.setToPrevious() : cursor.setToNext())
        visited += cursor.element();
    return visited;
}

TEST("a tree is walked in both orders and both directions")
{
    Tree tree('r');
    auto a = tree.addAsChild(tree.root(), 1, 'a');
    auto b = tree.addAsChild(tree.root(), 3, 'b');
    tree.addAsChild(a, 2, 'c');
    CHECK_EQUAL(walk(tree, ITreeOrder::preorder), "racb");
    CHECK_EQUAL(walk(tree, ITreeOrder::preorder, true), "bcar");
    CHECK_EQUAL(walk(tree, ITreeOrder::postorder), "cabr");
    CHECK_EQUAL(walk(tree, ITreeOrder::postorder, true), "rbac");
    CHECK_EQUAL(tree.position(b), 3);
    CHECK_EQUAL(tree.numberOfLeaves(), 2);
    // The cursor a itself moves on, from position 1 past the empty 2 to b at position 3, so it no
    // longer stands for its old node.
    CHECK(a.setToNextExistingChild() && a.element() == 'b' && !a.setToNextExistingChild());
}

TEST("a tree may be deep")
{
    Tree tree('r');
    auto node = tree.root();
    // Positions run 1, 2, 3 and round again, one child for each node. The tree is a single chain,
    // so a copy made by plain recursion would nest 300000 calls.
    for (int depth = 0; depth < 300000; ++depth)
        node = tree.addAsChild(node, 1 + depth % 3, 'n');
    Tree copy = tree;
    CHECK(copy.isConsistent());
    CHECK_EQUAL(copy.numberOfElements(), 300001);
}

TEST("subtrees move between trees, but never into themselves")
{
    Tree tree('r'), other('x');
    auto a = tree.addAsChild(tree.root(), 1, 'a');
    auto c = tree.addAsChild(a, 1, 'c');
    CHECK_THROWS(IChildAlreadyExistsException, tree.attachAsChild(tree.root(), 1, other));
    CHECK_THROWS(ICyclicAttachException, tree.attachSubtreeAsChild(c, 2, tree, a));
    CHECK_THROWS(IRootAlreadyExistsException, tree.attachAsRoot(other));
    CHECK_THROWS(ICursorInvalidException, other.elementAt(a));
    tree.attachAsChild(c, 2, other);
    CHECK(other.isEmpty() && tree.isConsistent());
    tree.attachAsChild(c, 3, other);
    // other has been empty since x went to c. Attaching an empty tree, even to itself, changes
    // nothing, so x appears once below.
    other.attachAsRoot(other);
    CHECK_EQUAL(walk(tree, ITreeOrder::preorder), "racx");
    other.attachSubtreeAsRoot(tree, a);
    CHECK_EQUAL(walk(tree, ITreeOrder::preorder) + walk(other, ITreeOrder::postorder), "rxca");
}

struct Fragile
{
    Fragile(char name) : name(name) {}
    Fragile(const Fragile& other) : name(other.name)
    {
        if (name == '!')
            throw name;
    }
    char name;
};

TEST("a tree stays as it was when another cannot be copied to it")
{
    using Tree = IMultiwayTree<Fragile, 2>;
    Tree tree('r'), other('x');
    other.addAsChild(other.root(), 1, 'y');
    // The mark is set when the node is in place, since copying a '!' into the tree would throw
    // here already.
    other.addAsChild(other.root(), 2, 'z').element().name = '!';
    CHECK_THROWS(char, tree = other);
    CHECK(tree.numberOfElements() == 1 && tree.root().element().name == 'r');
}
