// Free blocks, ordered by address from left to right and by size from the root down. So the largest
// is at the root, and the lowest that is large enough is found by going left.
//
// Nodes knows where the nodes lie and how they are linked: {start, size, clean} and two links each.
#pragma once
#include "runtime/memory/heapblock.hpp"

struct FreePiece
{
    Block* block;
    size_t size;
    bool clean; // all zero behind the block's header
};

template <class Nodes>
class AddressTree : protected Nodes
{
public:
    size_t largest() const { return root ? Nodes::size(Nodes::target(root)) : 0; }

    // From the lowest block of at least this size: as much as it has, up to the most. Not to be
    // called when there is none.
    FreePiece take(size_t size, size_t most)
    {
        Link* place = &root;
        Node* node = Nodes::target(root);
        for (Node* left; (left = below(node)) && Nodes::size(left) >= size; node = left)
            place = Nodes::links(node);

        FreePiece piece = {Nodes::start(node), Nodes::size(node), Nodes::isClean(node)};
        Node *left = below(node), *right = above(node), *rest = nullptr;
        if (piece.size > most) {
            rest = Nodes::renew(node, {piece.block->after(most), piece.size - most, piece.clean});
            piece.size = most;
        } else {
            Nodes::drop(node);
        }
        join(*place, left, rest, right);
        return piece;
    }

    // Merges the block with free neighbours. False without memory for the node.
    bool add(Block* block, size_t size, bool clean = false)
    {
        FreePiece piece = {block, size, clean};
        Link* place = &root;
        while (Node* other = Nodes::target(*place)) {
            Block* start = Nodes::start(other);
            size_t otherSize = Nodes::size(other);
            if (start->after(otherSize) == piece.block)
                piece.block = start;
            else if (piece.block->after(piece.size) != start) {
                place = &Nodes::links(other)[start < piece.block];
                continue;
            }
            piece.size += otherSize;
            piece.clean = false;
            unlink(*place);
        }
        Node* node = Nodes::make(piece);
        if (node)
            insert(node);
        return node;
    }

    void remove(Block* block)
    {
        Link* place = &root;
        while (Nodes::start(Nodes::target(*place)) != block)
            place = &sideOf(Nodes::target(*place), block);
        unlink(*place);
    }

protected:
    using Node = typename Nodes::Node;
    using Link = typename Nodes::Link;

    static Node* below(Node* node) { return Nodes::target(Nodes::links(node)[0]); }
    static Node* above(Node* node) { return Nodes::target(Nodes::links(node)[1]); }
    // The link behind which the block is.
    static Link& sideOf(Node* node, const Block* block)
    {
        return Nodes::links(node)[Nodes::start(node) < block];
    }

    Link root = {};

private:
    // Among blocks of one size chance decides, or they would make a list instead of a tree.
    static bool outranks(const Node* one, const Node* other)
    {
        if (!one || !other)
            return one;
        size_t size = Nodes::size(one), otherSize = Nodes::size(other);
        if (size != otherSize) [[likely]]
            return size > otherSize;
        constexpr uint64_t SCATTER = 0x9E3779B97F4A7C15;
        return Nodes::start(one)->address() * SCATTER > Nodes::start(other)->address() * SCATTER;
    }

    // Makes one tree of two and a node between them, or none.
    static void join(Link& first, Node* left, Node* middle, Node* right)
    {
        Link* place = &first;
        Node* sides[2] = {left, right};
        while (middle ? sides[0] || sides[1] : sides[0] && sides[1]) {
            bool larger = outranks(sides[1], sides[0]);
            Node* top = sides[larger];
            if (middle && !outranks(top, middle))
                break;
            Nodes::aim(*place, top);
            place = &Nodes::links(top)[!larger];
            sides[larger] = Nodes::target(*place);
        }
        if (!middle) {
            Nodes::aim(*place, sides[0] ? sides[0] : sides[1]);
            return;
        }
        Nodes::aim(*place, middle);
        Nodes::aim(Nodes::links(middle)[0], sides[0]);
        Nodes::aim(Nodes::links(middle)[1], sides[1]);
    }

    void unlink(Link& place)
    {
        Node* node = Nodes::target(place);
        join(place, below(node), nullptr, above(node));
        Nodes::drop(node);
    }

    void insert(Node* node)
    {
        const Block* block = Nodes::start(node);
        Link* place = &root;
        Node* other;
        while (outranks(other = Nodes::target(*place), node))
            place = &sideOf(other, block);
        Nodes::aim(*place, node);

        // What was below the place is parted into lower and higher blocks.
        Link* sides[2] = {&Nodes::links(node)[0], &Nodes::links(node)[1]};
        while (other) {
            bool isLower = Nodes::start(other) < block;
            Nodes::aim(*sides[!isLower], other);
            sides[!isLower] = &Nodes::links(other)[isLower];
            other = Nodes::target(*sides[!isLower]);
        }
        Nodes::aim(*sides[0], nullptr);
        Nodes::aim(*sides[1], nullptr);
    }
};
