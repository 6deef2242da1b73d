// The linked sequence without its element type. Nodes are only ever relinked, so a position holds
// until its node is removed.
#pragma once
#include "icollimp.hpp"
#include <vector>

struct ILinkedSequenceImplNode
{
    ILinkedSequenceImplNode* next = nullptr;
    ILinkedSequenceImplNode* previous = nullptr;
};

class ILinkedSequenceImpl
    : public IOrderedCollectionImpl<ILinkedSequenceImpl, ILinkedSequenceImplNode*>
{
public:
    using Node = ILinkedSequenceImplNode;

    ILinkedSequenceImpl() = default;
    ILinkedSequenceImpl(const ILinkedSequenceImpl&) {}
    ILinkedSequenceImpl& operator=(const ILinkedSequenceImpl& other);

    INumber numberOfElements() const { return count; }

    // Behind a node, or at the front for null.
    Node* addAsNext(Node* node, Node* newNode);
    Node* addAsPrevious(Node* node, Node* newNode) { return addAsNext(node->previous, newNode); }
    Node* addAsFirst(Node* newNode) { return addAsNext(nullptr, newNode); }
    Node* addAsLast(Node* newNode) { return addAsNext(tail, newNode); }
    Node* addAtPosition(INumber position, Node* newNode);
    void addAllFrom(const ILinkedSequenceImpl& other);

    void removeAt(Node* node);
    void removeAll();
    using IOrderedCollectionImpl::removeAll;

    bool setToFirst(Node*& node) const { return (node = head); }
    bool setToLast(Node*& node) const { return (node = tail); }
    bool setToNext(Node*& node) const { return (node = node->next); }
    bool setToPrevious(Node*& node) const { return (node = node->previous); }

    // All nodes in their order, and back in a new one.
    std::vector<Node*> nodes() const;
    void relink(const std::vector<Node*>& nodes);
    static int compareNumbers(INumber mine, INumber its) { return (mine > its) - (mine < its); }
    bool isConsistent() const;

    virtual Node* newNode(const void* element) const = 0;
    virtual void deleteNode(Node* node) const = 0;
    virtual void* addressAt(Node* node) const = 0;

protected:
    ~ILinkedSequenceImpl() = default;

private:
    Node* head = nullptr;
    Node* tail = nullptr;
    INumber count = 0;
};
