/*
 * Keeps nodes in a hash table where each one hangs in two lists: its bucket, which gives the order
 * of walks, and one of four times as many chains, which serve searches. add links a node into both
 * and lets the table grow; removeAt takes it out of both before deleting it. A node's hash must be
 * set before it is linked, because both places are worked out from it.
 */
#include "iihshkb.hpp"
#include <algorithm>
#include <limits>
#include <new>
#include <utility>

void IHashKeyBagImpl::createTable(INumber numberOfBuckets)
{
    if (numberOfBuckets == 0)
        numberOfBuckets = 1;
    // One zeroed array holds both tables: for 3 buckets, 3 heads and then 12 chains. No member has
    // changed yet, so a failure leaves the old table in use.
    Node** const table = new (std::nothrow) Node* [(1 + chainsPerBucket) * numberOfBuckets] {};
    if (!table)
        throwOutOfCollectionMemory(outOfCollectionMemoryText, "ihshks", 116);
    heads = table;
    chains = table + numberOfBuckets;
    buckets = firstUsed = numberOfBuckets;
    // This is 2^64 / buckets rounded up. For one bucket the sum wraps to 0, and bucketOf then
    // still answers 0, as it must.
    reciprocal = std::numeric_limits<std::uint64_t>::max() / buckets + 1;
}

// In front of its bucket and its chain.
void IHashKeyBagImpl::link(Node* node)
{
    const INumber bucket = bucketOf(node->hash);
    if (bucket < firstUsed.load(std::memory_order_relaxed))
        firstUsed.store(bucket, std::memory_order_relaxed);
    node->next = std::exchange(heads[bucket], node);
    node->nextInChain = std::exchange(chainOf(node->hash), node);
}

IHashKeyBagImpl::Node* IHashKeyBagImpl::add(Node* newNode)
{
    link(newNode);
    ++count;
    // With 3 buckets the seventh element makes the table grow to 7.
    if (count > 2 * std::size_t{buckets}) {
        try {
            grow();
        } catch (...) {
            // grow can only throw before it moves a node, so the new node is still linked in the
            // old table. removeAt takes it out and deletes it, so the caller must not use it after
            // an exception.
            removeAt(newNode);
            throw;
        }
    }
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
            // The hash is taken over, not worked out again, and must be there before add links the
            // copy.
            copy->hash = node->hash;
            add(copy);
        }
    } catch (...) {
        reportOutOfMemory(IExceptionLocation::in(
            "iihshkb", "IHashKeyBagImpl::copyHashtable(const IHashKeyBagImpl&)", 810));
        // A failed copy leaves the bag empty, not half filled.
        removeAll();
        throw;
    }
    return *this;
}

// The nodes of a bucket come out in the opposite order.
void IHashKeyBagImpl::grow()
{
    const INumber oldBuckets = buckets;
    Node** const oldHeads = heads;
    createTable(2 * buckets + 1);
    // Walking the buckets reaches every node once, and link sets both of its lists anew. The old
    // chains need no walk, and go with the old heads in one array.
    for (INumber bucket = 0; bucket < oldBuckets; ++bucket)
        for (Node* node = oldHeads[bucket]; node;)
            link(std::exchange(node, node->next));
    delete[] oldHeads;
}

static void unlink(IHashKeyBagImplNode*& head, IHashKeyBagImplNode* node,
                   IHashKeyBagImplNode* IHashKeyBagImplNode::*next)
{
    // This points at the link that leads to the node, so the head needs no case of its own. A node
    // that is not in the list changes nothing.
    IHashKeyBagImplNode** link = &head;
    while (*link && *link != node)
        link = &((*link)->*next);
    if (*link)
        *link = node->*next;
}

void IHashKeyBagImpl::removeAt(Node* node)
{
    unlink(heads[bucketOf(node->hash)], node, &Node::next);
    unlink(chainOf(node->hash), node, &Node::nextInChain);
    --count;
    deleteNode(node);
}

// Elements that use the bag as they go find none by its key, and may remove others or add new ones.
void IHashKeyBagImpl::removeAll()
{
    // Clearing the chains first keeps searches from reaching nodes that are about to be deleted.
    if (count)
        std::fill_n(chains, chainCount(), nullptr);
    for (INumber bucket = 0; count && bucket < buckets; ++bucket)
        for (Node* node = std::exchange(heads[bucket], nullptr); node; --count)
            deleteNode(std::exchange(node, node->next));
}

bool IHashKeyBagImpl::setToFirst(Node*& node) const
{
    node = firstFrom(firstUsed.load(std::memory_order_relaxed));
    // removeAt does not move firstUsed, so it may lie before the first element. The walk stores
    // what it found, and the next one skips the empty buckets.
    firstUsed.store(node ? bucketOf(node->hash) : buckets, std::memory_order_relaxed);
    return node;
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
            if (bucketOf(node->hash) != bucket ||
                !find(chainOf(node->hash), node->hash, [=](Node* other) { return other == node; }))
                return false;
    return found == count;
}
