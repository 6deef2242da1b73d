// A tree whose nodes have places 1 to Places for children.
//
//   IMultiwayTree<IString, 2> family("Ada");
//   family.addAsChild(family.root(), 1, "Byron");
#pragma once
#include "icollect.hpp"
#include "iimwtree.hpp"
#include <utility>

// Adds the element type to IMultiwayTreeImpl, which links and walks plain nodes. Every node here
// comes from makeNode as a TypedNode, and the casts from Node back to TypedNode rely on that. A
// tree owns the nodes below its root and deletes them in its destructor. The attach methods hand
// nodes over as pointers, so no element is copied and both trees must have the same type.
template <class ElementType, unsigned Places>
class IMultiwayTree : protected IMultiwayTreeImpl
{
    struct TypedNode;

public:
    using Element = ElementType;

    // Stands on a node, or on none. Moves as ICollectionCursor does, in the order it was made for.
    class Cursor : public IOrderedElementCursor<Element>
    {
    public:
        // The cursor keeps only the tree's address, so the tree must outlive it. It stands on no
        // node until it is set, for instance by setToFirst(), setToLast() or setToRoot().
        explicit Cursor(const IMultiwayTree& tree, ITreeOrder order = ITreeOrder::preorder)
            : tree(&tree), order(order)
        {}
        bool setToFirst() override { return tree->setToFirst(node, order); }
        bool setToLast() override { return tree->setToLast(node, order); }
        // checked() throws when the cursor stands on no node. Otherwise it lends out the node
        // field by reference, so that the base class can move the cursor in place.
        bool setToNext() override { return tree->setToNext(checked(), order); }
        bool setToPrevious() override { return tree->setToPrevious(checked(), order); }
        // Works from an invalid cursor, too. In an empty tree the root is null, which leaves the
        // cursor on no node and answers false. The qualified name is needed because root() of the
        // tree hides the field of its base.
        bool setToRoot() { return (node = tree->IMultiwayTreeImpl::root); }
        bool setToParent() { return IMultiwayTreeImpl::setToParent(checked()); }
        bool setToChild(unsigned place)
        {
            // With Places 2, place 2 reads children[1] and place 3 throws. Where there is no
            // child, the answer is false and the cursor has left its node: it must be set anew
            // before the next relative move.
            return (node = checked()->children[checkedPlace(place) - 1]);
        }
        bool setToFirstExistingChild() { return tree->setToFirstExistingChild(checked()); }
        bool setToLastExistingChild() { return tree->setToLastExistingChild(checked()); }
        bool setToNextExistingChild() { return tree->setToNextExistingChild(checked()); }
        bool setToPreviousExistingChild() { return tree->setToPreviousExistingChild(checked()); }
        bool isValid() const override { return node; }
        void invalidate() override { node = nullptr; }
        // The cast is unchecked: the other cursor must be one of this same tree type. Its tree and
        // order are taken over along with its node.
        void copy(const ICollectionCursor& other) override
        {
            *this = static_cast<const Cursor&>(other);
        }
        bool operator==(const ICollectionCursor& other) const override
        {
            // The order does not count, so a preorder and a postorder cursor on one node are
            // equal, as are two invalid cursors of one tree.
            auto& same = static_cast<const Cursor&>(other);
            return tree == same.tree && node == same.node;
        }
        Element& element() const override
        {
            return elementOf(const_cast<Cursor*>(this)->checked());
        }

    private:
        friend IMultiwayTree;
        Node*& checked()
        {
            if (!node)
                throwCursorInvalid(invalidCursorText, "imwtree", __LINE__);
            return node;
        }

        const IMultiwayTree* tree;
        Node* node = nullptr;
        ITreeOrder order;
    };

    IMultiwayTree() : IMultiwayTreeImpl(Places) {}
    explicit IMultiwayTree(const Element& root) : IMultiwayTree() { addAsRoot(root); }
    // Once the delegated constructor is done, the object counts as built. If copying an element
    // throws, the destructor therefore runs and frees the nodes copied so far.
    IMultiwayTree(const IMultiwayTree& other) : IMultiwayTree() { copyFrom(other); }
    IMultiwayTree& operator=(const IMultiwayTree& other)
    {
        // Copies first and swaps afterwards, so a copy that throws leaves this tree as it was. The
        // local tree then holds the old nodes and deletes them on return. Assigning a tree to
        // itself works, too.
        IMultiwayTree copy(other);
        std::swap(IMultiwayTreeImpl::root, copy.IMultiwayTreeImpl::root);
        return *this;
    }
    ~IMultiwayTree() { removeAll(); }

    using IMultiwayTreeImpl::isConsistent;
    using IMultiwayTreeImpl::isEmpty;
    INumber numberOfElements() const { return numberOfSubtreeElements(IMultiwayTreeImpl::root); }
    INumber numberOfLeaves() const
    {
        return IMultiwayTreeImpl::numberOfLeaves(IMultiwayTreeImpl::root);
    }
    INumber numberOfSubtreeElements(const Cursor& cursor) const
    {
        return numberOfSubtreeElements(checked(cursor));
    }
    INumber numberOfSubtreeLeaves(const Cursor& cursor) const
    {
        return IMultiwayTreeImpl::numberOfLeaves(checked(cursor));
    }
    unsigned position(const Cursor& cursor) const
    {
        return IMultiwayTreeImpl::position(checked(cursor));
    }
    bool isLeaf(const Cursor& cursor) const { return IMultiwayTreeImpl::isLeaf(checked(cursor)); }
    Element& elementAt(const Cursor& cursor) const { return elementOf(checked(cursor)); }

    Cursor root() const
    {
        Cursor cursor(*this);
        cursor.setToRoot();
        return cursor;
    }
    void addAsRoot(const Element& element)
    {
        checkNoRoot();
        IMultiwayTreeImpl::root = makeNode(element, nullptr);
    }
    // Answers the new node.
    Cursor addAsChild(const Cursor& parent, unsigned place, const Element& element)
    {
        // Starting from the parent's cursor gives the answer the same tree and order. The place is
        // checked before a node is made, and linked only after makeNode succeeds, so a throw
        // leaves the tree unchanged.
        Cursor added = parent;
        Node*& free = freePlace(checked(parent), place);
        free = added.node = makeNode(element, parent.node);
        return added;
    }

    // Moves all of another tree, which may be empty, or the subtree at a cursor of any tree of this
    // type.
    void attachAsRoot(IMultiwayTree& tree) { attachAsRoot(tree, tree.IMultiwayTreeImpl::root); }
    void attachAsChild(const Cursor& parent, unsigned place, IMultiwayTree& tree)
    {
        attachAsChild(parent, place, tree, tree.IMultiwayTreeImpl::root);
    }
    void attachSubtreeAsRoot(IMultiwayTree& source, const Cursor& subtree)
    {
        attachAsRoot(source, source.checked(subtree));
    }
    void attachSubtreeAsChild(const Cursor& parent, unsigned place, IMultiwayTree& source,
                              const Cursor& subtree)
    {
        attachAsChild(parent, place, source, source.checked(subtree));
    }

    // Answers how many elements went.
    INumber removeSubtree(Cursor& cursor)
    {
        // The node is kept in a local because invalidate() clears it in the cursor. Counting has
        // to come before the deletion, and the link to the node is cut first so that the tree
        // never leads to freed nodes. Other cursors inside the subtree are not invalidated.
        Node* node = checked(cursor);
        cursor.invalidate();
        const INumber number = numberOfSubtreeElements(node);
        this->linkTo(node) = nullptr;
        deleteSubtree(node);
        return number;
    }
    // The root is null before the first element is destroyed, so the tree is already empty while
    // the destructors run.
    void removeAll() { deleteSubtree(std::exchange(IMultiwayTreeImpl::root, nullptr)); }

    // The walk ends at the first false.
    template <std::predicate<Element&> Function>
    bool allElementsDo(Function&& function, ITreeOrder order = ITreeOrder::preorder) const
    {
        return allNodesDo(IMultiwayTreeImpl::root, order,
                          [&](Node* node) { return function(elementOf(node)); });
    }

private:
    using IMultiwayTreeImpl::numberOfSubtreeElements;

    struct TypedNode : Node
    {
        // The base reaches the places through the children pointer, whatever Places is. It points
        // into this same object, so a node must stay where it was made and can't be copied member
        // by member.
        explicit TypedNode(const Element& element) : element(element) { this->children = room; }
        Element element;
        Node* room[Places] = {};
    };

    static Element& elementOf(Node* node) { return static_cast<TypedNode*>(node)->element; }

    Node* checked(const Cursor& cursor) const
    {
        if (cursor.tree != this)
            throwCursorInvalid(cursorNotForThisText, "imwtree", __LINE__);
        // The cast only gives access to the check. The node pointer is copied out, and the
        // caller's cursor stays unchanged.
        return const_cast<Cursor&>(cursor).checked();
    }
    void attachAsRoot(IMultiwayTree& source, Node* subtree)
    {
        // Attaching a tree's own root to itself changes nothing and must not fail. A lower subtree
        // of the same tree still meets checkNoRoot() and throws, as that tree has a root.
        if (this == &source && subtree == IMultiwayTreeImpl::root)
            return;
        checkNoRoot();
        IMultiwayTreeImpl::attachAsRoot(source, subtree);
    }
    void attachAsChild(const Cursor& parent, unsigned place, IMultiwayTree& source, Node* subtree)
    {
        // Called for its checks alone: the place must be in range and empty.
        freePlace(checked(parent), place);
        // Walks from the parent up to the root. Meeting the subtree on the way means that the
        // parent lies in it or is its top, and linking would close a ring that no walk leaves. An
        // empty source gives a null subtree, which never matches.
        for (const Node* above = parent.node; above; above = above->parent)
            if (above == subtree)
                throwCyclicAttach(cyclicAttachText, "imwtree", __LINE__);
        IMultiwayTreeImpl::attachAsChild(parent.node, place, source, subtree);
    }
    void checkNoRoot() const
    {
        if (!isEmpty())
            throwRootAlreadyExists(rootAlreadyExistsText, "imwtree", __LINE__);
    }
    static unsigned checkedPlace(unsigned place)
    {
        if (place < 1 || place > Places)
            throwPositionInvalid(invalidPositionText, "imwtree", __LINE__);
        return place;
    }
    static Node*& freePlace(Node* parent, unsigned place)
    {
        Node*& free = parent->children[checkedPlace(place) - 1];
        if (free)
            throwChildAlreadyExists(childAlreadyExistsText, "imwtree", __LINE__);
        return free;
    }
    // Down wherever a child has no copy yet, else up.
    void copyFrom(const IMultiwayTree& other)
    {
        if (other.isEmpty())
            return;
        const Node* node = other.IMultiwayTreeImpl::root;
        Node* copy = IMultiwayTreeImpl::root = copyOf(node, nullptr);
        while (node) {
            unsigned place = 0;
            // Skips places already copied and places empty in the source. With Places 2 and a root
            // that has a child at place 1 only, the first pass stops at index 0 and goes down. The
            // leaf reaches 2 and goes up; then the root reaches 2, too, and its null parent ends
            // the loop. The links themselves record the progress, so no stack or recursion is
            // needed.
            while (place < Places && (copy->children[place] || !node->children[place]))
                ++place;
            if (place < Places) {
                node = node->children[place];
                copy = copy->children[place] = copyOf(node, copy);
            } else {
                node = node->parent;
                copy = copy->parent;
            }
        }
    }
    static Node* copyOf(const Node* node, Node* parent)
    {
        return makeNode(elementOf(const_cast<Node*>(node)), parent);
    }
    static Node* makeNode(const Element& element, Node* parent)
    {
        // The nothrow form answers null when memory is short, which becomes the collection's own
        // exception. The new node knows its parent, but the caller has to link it from above.
        Node* node = new (std::nothrow) TypedNode(element);
        if (!node)
            throwOutOfCollectionMemory(outOfCollectionMemoryText, "imwtree", __LINE__);
        node->parent = parent;
        return node;
    }
    void deleteSubtree(Node* node)
    {
        // Postorder deletes children before their parent. The cast back to TypedNode is what makes
        // delete destroy the element as well, and the true keeps the walk going.
        allNodesDo(node, ITreeOrder::postorder,
                   [](Node* node) { return delete static_cast<TypedNode*>(node), true; });
    }
};
