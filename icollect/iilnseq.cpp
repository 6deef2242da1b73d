/*
 * Keeps nodes in a doubly linked list with null at both ends. Every insertion ends in addAsNext,
 * which alone sets the links of a new node and counts it. Nodes are made and deleted through the
 * virtual functions of the derived class, and sorting takes them out with nodes and puts them back
 * with relink.
 */
#include "iilnseq.hpp"
#include <utility>

ILinkedSequenceImpl& ILinkedSequenceImpl::operator=(const ILinkedSequenceImpl& other)
{
    if (this != &other) {
        removeAll();
        addAllFrom(other);
    }
    return *this;
}

ILinkedSequenceImpl::Node* ILinkedSequenceImpl::addAsNext(Node* node, Node* newNode)
{
    // The link that will lead to the new node: that of its predecessor, or head. In an empty list
    // tail is null, so addAsLast also comes here with null and sets both ends.
    Node*& forward = node ? node->next : head;
    newNode->previous = node;
    // Must read the old successor before forward is overwritten below.
    newNode->next = forward;
    (forward ? forward->previous : tail) = newNode;
    forward = newNode;
    ++count;
    return newNode;
}

ILinkedSequenceImpl::Node* ILinkedSequenceImpl::addAtPosition(INumber position, Node* newNode)
{
    // With 3 elements, position 4 appends, while position 3 puts the node before the third.
    if (position > count)
        return addAsLast(newNode);
    Node* node;
    setToPosition(position, node);
    return addAsPrevious(node, newNode);
}

void ILinkedSequenceImpl::addAllFrom(const ILinkedSequenceImpl& other)
{
    // The number is taken first, so that a sequence can be added to itself.
    Node* node = other.head;
    // Adding A B to itself gives A B A B. Waiting for null instead would never end, as each step
    // appends another node.
    for (INumber left = other.count; left; --left, node = node->next)
        addAsLast(newNode(addressAt(node)));
}

void ILinkedSequenceImpl::removeAt(Node* node)
{
    (node->previous ? node->previous->next : head) = node->next;
    (node->next ? node->next->previous : tail) = node->previous;
    --count;
    deleteNode(node);
}

void ILinkedSequenceImpl::removeAll()
{
    // The sequence is already empty when the first node is deleted, so code that runs from
    // deleteNode meets no node that is going away.
    Node* node = head;
    head = tail = nullptr;
    count = 0;
    while (node)
        deleteNode(std::exchange(node, node->next));
}

std::vector<ILinkedSequenceImpl::Node*> ILinkedSequenceImpl::nodes() const
{
    std::vector<Node*> nodes;
    nodes.reserve(count);
    for (Node* node = head; node; node = node->next)
        nodes.push_back(node);
    return nodes;
}

void ILinkedSequenceImpl::relink(const std::vector<Node*>& nodes)
{
    // The vector must hold each node of the sequence exactly once: one left out would be lost
    // without being deleted. Old links need no clearing, as addAsLast sets both.
    head = tail = nullptr;
    count = 0;
    for (Node* node : nodes)
        addAsLast(node);
}

bool ILinkedSequenceImpl::isConsistent() const
{
    INumber found = 0;
    const Node* previous = nullptr;
    for (const Node* node = head; node; previous = node, node = node->next, ++found)
        if (node->previous != previous)
            return false;
    // Also holds for an empty sequence, where both pointers are null.
    return previous == tail && found == count;
}
