#include "iihshkb.hpp"
#include <new>
#include <utility>

static IHashKeyBagImplNode** newTable(INumber buckets)
{
    if (auto table = new (std::nothrow) IHashKeyBagImplNode* [buckets] {})
        return table;
    throwOutOfCollectionMemory(outOfCollectionMemoryText, "ihshks", 116);
}

IHashKeyBagImpl::IHashKeyBagImpl(INumber numberOfBuckets)
    : buckets(numberOfBuckets ? numberOfBuckets : 1), heads(newTable(buckets))
{}

IHashKeyBagImpl::Node* IHashKeyBagImpl::add(Node* newNode)
{
    if (count >= 2 * std::uint64_t{buckets}) {
        try {
            grow();
        } catch (...) {
            deleteNode(newNode);
            throw;
        }
    }
    Node*& head = heads[bucketFor(newNode->hash)];
    newNode->next = head;
    head = newNode;
    ++count;
    return newNode;
}

void IHashKeyBagImpl::addAllFrom(const IHashKeyBagImpl& other)
{
    Node* node;
    for (bool more = other.setToFirst(node); more; more = other.setToNext(node)) {
        Node* copy = newNode(addressAt(node));
        copy->hash = node->hash;
        add(copy);
    }
}

void IHashKeyBagImpl::grow()
{
    const INumber newBuckets = 2 * buckets + 1;
    Node** newHeads = newTable(newBuckets);
    for (INumber bucket = 0; bucket < buckets; ++bucket)
        for (Node* node = heads[bucket]; node;) {
            Node*& head = newHeads[bucketFor(node->hash, newBuckets)];
            Node* next = std::exchange(node->next, head);
            head = std::exchange(node, next);
        }
    delete[] std::exchange(heads, newHeads);
    buckets = newBuckets;
}

void IHashKeyBagImpl::removeAt(Node* node)
{
    Node** link = &heads[bucketFor(node->hash)];
    while (*link != node)
        link = &(*link)->next;
    *link = node->next;
    --count;
    deleteNode(node);
}

void IHashKeyBagImpl::removeAll()
{
    for (INumber bucket = 0; count; ++bucket)
        while (Node* node = heads[bucket])
            removeAt(node);
}

IHashKeyBagImpl::Node* IHashKeyBagImpl::firstFrom(INumber bucket) const
{
    for (; bucket < buckets; ++bucket)
        if (heads[bucket])
            return heads[bucket];
    return nullptr;
}

bool IHashKeyBagImpl::isConsistent() const
{
    INumber found = 0;
    for (INumber bucket = 0; bucket < buckets; ++bucket)
        for (const Node* node = heads[bucket]; node; node = node->next, ++found)
            if (bucketFor(node->hash) != bucket)
                return false;
    return found == count;
}
