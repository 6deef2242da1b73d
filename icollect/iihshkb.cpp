#include "iihshkb.hpp"
#include <new>
#include <utility>

static IHashKeyBagImplNode** newTable(std::size_t chains)
{
    if (auto table = new (std::nothrow) IHashKeyBagImplNode* [chains] {})
        return table;
    throwOutOfCollectionMemory(outOfCollectionMemoryText, "ihshks", 116);
}

IHashKeyBagImpl::IHashKeyBagImpl(INumber numberOfBuckets)
    : chains(chainsInBucket * (numberOfBuckets ? numberOfBuckets : 1)), heads(newTable(chains))
{}

IHashKeyBagImpl::Node* IHashKeyBagImpl::add(Node* newNode)
{
    if (count >= 2 * std::size_t{numberOfBuckets()}) {
        try {
            grow();
        } catch (...) {
            deleteNode(newNode);
            throw;
        }
    }
    Node*& head = heads[chainFor(newNode->hash)];
    newNode->next = head;
    head = newNode;
    ++count;
    return newNode;
}

IHashKeyBagImpl& IHashKeyBagImpl::operator=(const IHashKeyBagImpl& other)
{
    if (this == &other)
        return *this;
    removeAll();
    try {
        Node* node;
        for (bool more = other.setToFirst(node); more; more = other.setToNext(node)) {
            Node* copy = newNode(addressAt(node));
            copy->hash = node->hash;
            add(copy);
        }
    } catch (...) {
        reportOutOfMemory(
            {"iihshkb", "IHashKeyBagImpl::copyHashtable(const IHashKeyBagImpl&)", 810});
        removeAll();
        throw;
    }
    return *this;
}

void IHashKeyBagImpl::grow()
{
    const std::size_t newChains = 2 * chains + chainsInBucket;
    Node** newHeads = newTable(newChains);
    for (std::size_t chain = 0; chain < chains; ++chain)
        for (Node* node = heads[chain]; node;) {
            Node*& head = newHeads[chainFor(node->hash, newChains)];
            Node* next = std::exchange(node->next, head);
            head = std::exchange(node, next);
        }
    delete[] std::exchange(heads, newHeads);
    chains = newChains;
}

void IHashKeyBagImpl::removeAt(Node* node)
{
    Node** link = &heads[chainFor(node->hash)];
    while (*link != node)
        link = &(*link)->next;
    *link = node->next;
    --count;
    deleteNode(node);
}

void IHashKeyBagImpl::removeAll()
{
    for (std::size_t chain = 0; count; ++chain)
        for (Node* node = std::exchange(heads[chain], nullptr); node; --count)
            deleteNode(std::exchange(node, node->next));
}

IHashKeyBagImpl::Node* IHashKeyBagImpl::firstFrom(std::size_t chain) const
{
    for (; chain < chains; ++chain)
        if (heads[chain])
            return heads[chain];
    return nullptr;
}

bool IHashKeyBagImpl::isConsistent() const
{
    INumber found = 0;
    for (std::size_t chain = 0; chain < chains; ++chain)
        for (const Node* node = heads[chain]; node; node = node->next, ++found)
            if (chainFor(node->hash) != chain)
                return false;
    return found == count;
}
