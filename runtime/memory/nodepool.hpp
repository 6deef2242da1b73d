// Nodes for an address tree in memory of their own. They lie close together, where a search finds
// them in the processor's cache, whatever the size of the heap.
#pragma once
#include "runtime/memory/addresstree.hpp"

struct PooledNode
{
    PooledNode* links[2];
    FreePiece piece;
};

class NodePool
{
protected:
    using Node = PooledNode;
    using Link = PooledNode*;

    static Node* target(Link link) { return link; }
    static void aim(Link& link, Node* node) { link = node; }
    static Link* links(Node* node) { return node->links; }

    static Block* start(const Node* node) { return node->piece.block; }
    static size_t size(const Node* node) { return node->piece.size; }
    static bool isClean(const Node* node) { return node->piece.clean; }

    Node* make(const FreePiece& piece)
    {
        Node* node = spare;
        if (node)
            spare = node->links[0];
        else if (unused < end || grow())
            node = unused++;
        else
            return nullptr;
        node->piece = piece;
        return node;
    }
    static Node* renew(Node* node, const FreePiece& piece)
    {
        node->piece = piece;
        return node;
    }
    void drop(Node* node)
    {
        node->links[0] = spare;
        spare = node;
    }

private:
    bool grow();

    Node* spare = nullptr;
    Node* unused = nullptr; // memory that was never touched, up to the end
    Node* end = nullptr;
};
