/*
 * Keeps records as a tree of nodes linked to parent, siblings and children, with a second list
 * through the top level for depth. The nodes live in a map keyed by the record's address; its
 * elements stay where they are, so plain pointers can link them. after and beyond walk in the
 * order of items, and at stores that walk in counted until link or unlink clears it. insert and
 * remove also keep the holders, the selection and the marks for open and closed parents in step.
 */
#include "platform/controls/container/recordtree.h"
#include <algorithm>

namespace container {

RecordTree::~RecordTree()
{
    for (auto& [record, node] : nodes)
        if (!letGo(record))
            freeStorage(node.record);
}

Node* RecordTree::find(const void* record)
{
    const auto found = nodes.find(record);
    return found == nodes.end() ? nullptr : &found->second;
}

Node* RecordTree::after(const Node* node) const
{
    const Node* from = node ? node : &top;
    return from->first ? from->first : beyond(from);
}

Node* RecordTree::beyond(const Node* node) const
{
    // Climbs until an ancestor has a next sibling. The root has neither sibling nor parent, so
    // behind the last item the climb ends with null.
    while (node && !node->next)
        node = node->parent;
    return node ? node->next : nullptr;
}

Node* RecordTree::at(size_t position)
{
    // Walks no further than asked: with 5 nodes counted, position 6 adds two more.
    while (counted.size() <= position) {
        Node* const next = after(counted.empty() ? nullptr : counted.back());
        if (!next)
            return nullptr;
        counted.push_back(next);
    }
    return counted[position];
}

void RecordTree::link(Node& node, Node& parent, Node* sibling)
{
    counted.clear();
    node.parent = &parent;
    node.previous = sibling;
    // Takes the neighbour before the two lines below change it. Without a sibling the node goes in
    // front of the parent's first child.
    node.next = sibling ? sibling->next : parent.first;
    (node.previous ? node.previous->next : parent.first) = &node;
    (node.next ? node.next->previous : parent.last) = &node;
}

void RecordTree::unlink(Node& node)
{
    counted.clear();
    (node.previous ? node.previous->next : node.parent->first) = node.next;
    (node.next ? node.next->previous : node.parent->last) = node.previous;
}

void RecordTree::sink(Node& node)
{
    (node.above ? node.above->below : top.above) = node.below;
    (node.below ? node.below->above : top.below) = node.above;
}

void RecordTree::raise(Node& node)
{
    if (node.parent != &top || top.above == &node)
        return;
    // The topmost node has returned above, so one with nothing above it is not in the list yet.
    // sink would then clear both ends of the list.
    if (node.above)
        sink(node);
    node.above = nullptr;
    node.below = top.above;
    (top.above ? top.above->above : top.below) = &node;
    top.above = &node;
}

void RecordTree::select(Node& node, bool on)
{
    if (node.is(RECORD_SELECTED) == on)
        return;
    node.attributes ^= RECORD_SELECTED;
    // The first selected node is a sure starting point. With others selected it is unknown which
    // comes first, so the search starts again at the top.
    if (on)
        quietBefore = selected ? nullptr : &node;
    // Adding SIZE_MAX wraps round and takes one away: 3 becomes 2.
    selected += on ? 1 : size_t{SIZE_MAX};
}

Node* RecordTree::firstSelected()
{
    if (!selected)
        return nullptr;
    if (!quietBefore)
        quietBefore = top.first;
    // The place reached is kept, so a caller that deselects the first one again and again walks
    // through the items once.
    while (quietBefore && !quietBefore->is(RECORD_SELECTED))
        quietBefore = after(quietBefore);
    return quietBefore;
}

Node& RecordTree::insert(RecordCore& record, Node& parent, Node* sibling)
{
    // The selection is not taken over, so a new node upsets neither selected nor quietBefore.
    constexpr uint32_t kept = RECORD_INUSE | RECORD_FILTERED | RECORD_DROPONABLE | RECORD_READONLY;
    Node& node = nodes[&record];
    node.record = &record;
    node.attributes = record.attributes & kept;
    if (record.position.x || record.position.y) // else nobody has placed it
        node.position = record.position;
    // Has to come before link, which gives the parent its first child.
    if (&parent != &top && !parent.first)
        parent.attributes |= parent.opens ? RECORD_EXPANDED : RECORD_COLLAPSED;
    link(node, parent, sibling);
    raise(node);
    hold(&record);
    return node;
}

void RecordTree::remove(Node& node, bool frees)
{
    while (node.first)
        remove(*node.first, frees);
    Node& parent = *node.parent;
    selected -= node.is(RECORD_SELECTED);
    // The descendants are gone by now, so the search can go on at the next item. This needs the
    // node's links, so it precedes the erase.
    if (quietBefore == &node)
        quietBefore = beyond(&node);
    unlink(node);
    if (&parent == &top)
        sink(node);
    else if (!parent.first) {
        parent.opens = parent.is(RECORD_EXPANDED);
        parent.attributes &= ~(RECORD_EXPANDED | RECORD_COLLAPSED);
    }
    // The erase destroys the node, so the pointer is copied out first.
    RecordCore* const record = node.record;
    nodes.erase(record);
    if (!letGo(record) && frees)
        freeStorage(record);
}

// Reads within its bounds even when the function contradicts itself.
static void mergeSort(std::vector<RecordCore*>& records, RecordComparison compare, void* storage)
{
    const auto isBefore = [=](const RecordCore* one, const RecordCore* other) {
        return compare(one, other, storage) < 0;
    };
    const size_t count = records.size();
    std::vector<RecordCore*> merged(count);
    // Merges runs of 1, 2, 4 and so on. With 5 records the last run is short or has no partner;
    // the limits then make the second half empty and it is just copied. Equal records keep their
    // order.
    for (size_t run = 1; run < count; run *= 2) {
        for (size_t from = 0; from < count; from += 2 * run) {
            RecordCore** const first = records.data();
            RecordCore** const middle = first + std::min(from + run, count);
            std::merge(first + from, middle, middle, first + std::min(from + 2 * run, count),
                       merged.data() + from, isBefore);
        }
        records.swap(merged);
    }
}

void RecordTree::sort(RecordComparison compare, void* storage)
{
    // Holds records, not nodes, because the function may remove some; each is looked up again
    // before use. Null stands for the top level.
    std::vector<const void*> parents{nullptr};
    for (const Node* node = after(nullptr); node; node = after(node))
        if (node->first != node->last)
            parents.push_back(node->record);
    for (const void* record : parents) {
        Node* const parent = record ? find(record) : &top;
        std::vector<RecordCore*> records;
        for (const Node* node = parent ? parent->first : nullptr; node; node = node->next)
            records.push_back(node->record);
        mergeSort(records, compare, storage);
        quietBefore = nullptr; // also when the function has asked for the selection
        for (const RecordCore* sorted : records) {
            Node* const node = find(sorted);
            // Removed by the function, or moved to another parent, in the meantime.
            if (!node || node->parent != parent)
                continue;
            // Each goes to the end in turn: C A B becomes C B A, then C A B, then A B C. Siblings
            // that the function added stay in front.
            unlink(*node);
            link(*node, *parent, parent->last);
        }
    }
}

}
