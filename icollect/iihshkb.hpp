// The hashed bag without its element type: chains in a table that grows with the elements. Several
// elements may have one key.
#pragma once
#include "icollimp.hpp"

struct IHashKeyBagImplNode
{
    IHashKeyBagImplNode* next = nullptr;
    std::size_t hash = 0;
};

class IHashKeyBagImpl : public ICollectionImpl<IHashKeyBagImpl, IHashKeyBagImplNode*>
{
public:
    using Node = IHashKeyBagImplNode;

    explicit IHashKeyBagImpl(INumber numberOfBuckets);
    IHashKeyBagImpl(const IHashKeyBagImpl& other) : IHashKeyBagImpl(other.buckets) {}

    INumber numberOfElements() const { return count; }
    INumber numberOfBuckets() const { return buckets; }

    // At the head of its bucket. The table grows when there are more than two elements a bucket.
    Node* add(Node* newNode);
    void addAllFrom(const IHashKeyBagImpl& other);
    void removeAt(Node* node);
    void removeAll();
    using ICollectionImpl::removeAll;

    // Bucket by bucket, the newest element of each first.
    bool setToFirst(Node*& node) const { return (node = firstFrom(0)); }
    bool setToNext(Node*& node) const
    {
        return (node = node->next ? node->next : firstFrom(bucketFor(node->hash) + 1));
    }
    bool isConsistent() const;

    virtual Node* newNode(const void* element) const = 0;
    virtual void deleteNode(Node* node) const = 0;
    virtual void* addressAt(Node* node) const = 0;

protected:
    ~IHashKeyBagImpl() { delete[] heads; }

    // The first node of a bucket, or behind a node of it, that matches.
    template <class Matches>
    static Node* find(Node* node, std::size_t hash, Matches matches)
    {
        while (node && !(node->hash == hash && matches(node)))
            node = node->next;
        return node;
    }
    Node* bucketOf(std::size_t hash) const { return heads[bucketFor(hash)]; }

private:
    // Spreads hashes that have a common factor, without a division.
    static INumber bucketFor(std::size_t hash, INumber buckets)
    {
        const std::uint64_t spread = hash * 0x9E3779B97F4A7C15u >> 32;
        return static_cast<INumber>(spread * buckets >> 32);
    }
    INumber bucketFor(std::size_t hash) const { return bucketFor(hash, buckets); }
    Node* firstFrom(INumber bucket) const;
    void grow();

    INumber buckets;
    INumber count = 0;
    Node** heads;
};
