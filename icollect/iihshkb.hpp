// The hashed bag without its element type: a table of buckets that grows with the elements. Several
// elements may have one key. The buckets give the order of the elements. Searches follow shorter
// chains, since hashes with a common factor can crowd into few buckets.
#pragma once
#include "icollimp.hpp"
#include <atomic>

struct IHashKeyBagImplNode
{
    IHashKeyBagImplNode* next = nullptr; // in its bucket
    IHashKeyBagImplNode* nextInChain = nullptr;
    std::uint32_t hash = 0;
};

class IHashKeyBagImpl : public ICollectionImpl<IHashKeyBagImpl, IHashKeyBagImplNode*>
{
public:
    using Node = IHashKeyBagImplNode;

    explicit IHashKeyBagImpl(INumber numberOfBuckets) { createTable(numberOfBuckets); }
    IHashKeyBagImpl(const IHashKeyBagImpl& other) : IHashKeyBagImpl(other.buckets) {}

    INumber numberOfElements() const { return count; }
    INumber numberOfBuckets() const { return buckets; }

    // At the head of its bucket. The table grows when there are more than two elements a bucket.
    Node* add(Node* newNode);
    IHashKeyBagImpl& operator=(const IHashKeyBagImpl& other);
    void removeAt(Node* node);
    void removeAll();
    using ICollectionImpl::removeAll;

    // Bucket by bucket, from its head.
    bool setToFirst(Node*& node) const;
    bool setToNext(Node*& node) const
    {
        return (node = node->next ? node->next : firstFrom(bucketOf(node->hash) + 1));
    }
    bool isConsistent() const;

    virtual Node* newNode(const void* element) const = 0;
    virtual void deleteNode(Node* node) const = 0;
    virtual void* addressAt(Node* node) const = 0;

protected:
    ~IHashKeyBagImpl() { delete[] heads; }

    // The first node of a chain, or behind a node of it, that matches.
    template <class Matches>
    static Node* find(Node* node, std::uint32_t hash, Matches matches)
    {
        while (node && !(node->hash == hash && matches(node)))
            node = node->nextInChain;
        return node;
    }
    Node*& chainOf(std::uint32_t hash) const
    {
        const std::uint64_t spread = hash * 0x9E3779B97F4A7C15u;
        return chains[static_cast<unsigned __int128>(spread) * chainCount() >> 64];
    }

private:
    static constexpr std::size_t chainsPerBucket = 4;
    std::size_t chainCount() const { return chainsPerBucket * buckets; }
    // The hash modulo the number of buckets, without a division.
    INumber bucketOf(std::uint32_t hash) const
    {
        return static_cast<unsigned __int128>(reciprocal * hash) * buckets >> 64;
    }
    Node* firstFrom(INumber bucket) const;
    void createTable(INumber numberOfBuckets);
    void link(Node* node);
    void grow();

    INumber buckets;
    INumber count = 0;
    // The buckets before it are empty. Walks move it on, also two at the same time.
    mutable std::atomic<INumber> firstUsed;
    std::uint64_t reciprocal; // 2^64 / buckets, rounded up
    Node** heads;             // of the buckets
    Node** chains;            // behind them
};
