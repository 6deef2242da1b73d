// The records of one container: their order, the tree, and what the container alone knows of each.
#pragma once
#include "platform/controls/container/recordstorage.h"
#include <unordered_map>
#include <vector>

namespace container {

// How wide a text was when it was last measured. By now it may be another one.
struct TextWidth
{
    size_t hash = 0;
    int32_t width = -1;
};

struct Node
{
    RecordCore* record = nullptr;
    uint32_t attributes = 0; // RecordAttribute bits
    PelPoint position{NOT_PLACED, NOT_PLACED};
    int32_t index = -1;      // among the items that the view shows
    int32_t textWidth = -1;  // when the layout last asked; -1: it shall read the text again
    bool isMeasured = false; // the same for its cells in all columns
    TextWidth label;
    std::vector<TextWidth> cells; // by the order of columns
    bool opens = false; // with its next first child: it was open before it lost the last one
    Node *parent = nullptr, *previous = nullptr, *next = nullptr;
    Node *first = nullptr, *last = nullptr;  // children
    Node *above = nullptr, *below = nullptr; // of all at the top level

    bool is(uint32_t bits) const { return (attributes & bits) == bits; }
};

class RecordTree
{
public:
    RecordTree() = default;
    // Frees the records that no other container holds.
    ~RecordTree();
    RecordTree(const RecordTree&) = delete;
    RecordTree& operator=(const RecordTree&) = delete;

    size_t count() const { return nodes.size(); }
    Node* find(const void* record);
    // Null for a record at the top level.
    Node* parentOf(const Node& node) const { return node.parent == &top ? nullptr : node.parent; }
    Node& root() { return top; }
    Node* topmost() const { return top.above; }
    Node* lowest() const { return top.below; }

    // In the order of items, parents first. Without a node: the first of all.
    Node* after(const Node* node) const;
    // The same without the node's descendants.
    Node* beyond(const Node* node) const;
    // Counted from 0 in this order; null beyond the last.
    Node* at(size_t position);

    void select(Node& node, bool on);
    size_t selectedCount() const { return selected; }
    // In the order of items.
    Node* firstSelected();

    // Behind a sibling; without one it becomes the first.
    Node& insert(RecordCore& record, Node& parent, Node* sibling);
    // With its descendants. Those that nobody holds any more are freed if that is wanted.
    void remove(Node& node, bool frees);
    void raise(Node& node);
    // Each list of siblings. The function may change the records.
    void sort(RecordComparison compare, void* storage);

private:
    void link(Node& node, Node& parent, Node* sibling);
    void unlink(Node& node);
    void sink(Node& node); // out of the order of depth

    Node top; // the parent of the top level; its above and below are the ends of the order of depth
    std::unordered_map<const void*, Node> nodes;
    std::vector<Node*> counted; // by at(), since the order last changed
    size_t selected = 0;
    Node* quietBefore = nullptr; // nothing before it is selected; null: nobody knows
};

}
