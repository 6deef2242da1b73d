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
    IHashKeyBagImpl(const IHashKeyBagImpl& other) : IHashKeyBagImpl(other.numberOfBuckets()) {}

    INumber numberOfElements() const { return count; }
    INumber numberOfBuckets() const { return static_cast<INumber>(chains / chainsInBucket); }

    // At the head of its chain. The table grows when there are more than two elements a bucket.
    Node* add(Node* newNode);
    IHashKeyBagImpl& operator=(const IHashKeyBagImpl& other);
    void removeAt(Node* node);
    void removeAll();
    using ICollectionImpl::removeAll;

    // Chain by chain, the newest element of each first.
    bool setToFirst(Node*& node) const { return (node = firstFrom(0)); }
    bool setToNext(Node*& node) const
    {
        return (node = node->next ? node->next : firstFrom(chainFor(node->hash) + 1));
    }
    bool isConsistent() const;

    virtual Node* newNode(const void* element) const = 0;
    virtual void deleteNode(Node* node) const = 0;
    virtual void* addressAt(Node* node) const = 0;

protected:
    ~IHashKeyBagImpl() { delete[] heads; }

    // The first node of a chain, or behind a node of it, that matches.
    template <class Matches>
    static Node* find(Node* node, std::size_t hash, Matches matches)
    {
        while (node && !(node->hash == hash && matches(node)))
            node = node->next;
        return node;
    }
    Node* chainOf(std::size_t hash) const { return heads[chainFor(hash)]; }

private:
    // Buckets fill up to two elements. With several chains in each, most elements are found at
    // once.
    static constexpr std::size_t chainsInBucket = 4;

    // Spreads hashes that have a common factor, without a division.
    static std::size_t chainFor(std::size_t hash, std::size_t chains)
    {
        const std::size_t spread = hash * 0x9E3779B97F4A7C15u;
        return static_cast<std::size_t>(static_cast<unsigned __int128>(spread) * chains >> 64);
    }
    std::size_t chainFor(std::size_t hash) const { return chainFor(hash, chains); }
    Node* firstFrom(std::size_t chain) const;
    void grow();

    std::size_t chains;
    INumber count = 0;
    Node** heads;
};
