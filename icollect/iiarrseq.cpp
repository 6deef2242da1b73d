/*
 * Removes elements from two sequences that share one ring of slots: one closes up at once, the
 * other marks gaps and trims them only at the ends. The code reckons in offsets from the first
 * occupied place, and placeAt turns these into array places just before slots move. Since first
 * and span define that mapping, the order in which they change relative to each move matters.
 */
#include "iiarrseq.hpp"
#include <algorithm>
#include <vector>

// The lowest slots go first, so none is overwritten before it has moved; begin must be at least
// distance. With size 8 and first 6, offsets 1 to 4 go in three runs: place 7 to 6, 0 to 7, then 1
// and 2 to 0 and 1.
void IArrayRing::moveTowardFirst(unsigned begin, unsigned end, unsigned distance)
{
    while (begin < end) {
        const unsigned from = placeAt(begin), to = placeAt(begin - distance);
        const unsigned count = std::min(end - begin, size - std::max(from, to));
        moveSlots(from, to, count);
        begin += count;
    }
}

void IArrayRing::moveTowardLast(unsigned begin, unsigned end)
{
    while (begin < end) {
        const unsigned from = placeAt(end - 1), to = placeAt(end);
        const unsigned count = std::min(end - begin, std::min(from, to) + 1);
        moveSlots(from + 1 - count, to + 1 - count, count);
        end -= count;
    }
}

void IArrayRing::open(unsigned offset)
{
    if (offset < span - offset) {
        const unsigned before = placeAt(size - 1);
        extendSlot(first, before);
        first = before;
        ++span;
        // The old first slot now has offset 1 and its copy offset 0, so moving starts at 2. For
        // offset 2 only one slot moves, which frees offset 2.
        moveTowardFirst(2, offset + 1);
    } else {
        extendSlot(placeAt(span - 1), placeAt(span));
        ++span;
        moveTowardLast(offset, span - 2);
    }
}

void IArrayRing::remove(unsigned offset)
{
    if (offset < span - offset) {
        moveTowardLast(0, offset);
        destroySlot(first);
        first = placeAt(1);
    } else {
        moveTowardFirst(offset + 1, span);
        destroySlot(placeAt(span - 1));
    }
    --span;
}

IArrayPosition ICircularArraySequenceImpl::removeAt(IArrayPosition position)
{
    const unsigned offset = offsetOf(position.index);
    remove(offset);
    // Whichever side moved, the following element now has the removed one's offset; after the last
    // element the position becomes invalid.
    setToOffset(offset, position);
    return position;
}

// Nothing moves before the predicate has seen all elements, since it may look at others, too.
INumber ICircularArraySequenceImpl::removeAll(IElementFunction predicate)
{
    std::vector<unsigned> going; // offsets
    auto removeThem = [&] {
        while (!going.empty() && going.back() >= span) // the predicate has removed some itself
            going.pop_back();
        // Each stretch between removed elements moves once, by the number gone before it. With 1
        // and 3 going out of 5, offset 2 moves by 1 and offset 4 by 2.
        for (size_t gone = 0; gone < going.size(); ++gone) {
            const unsigned next = gone + 1 < going.size() ? going[gone + 1] : span;
            moveTowardFirst(going[gone] + 1, next, gone + 1);
        }
        for (size_t gone = 0; gone < going.size(); ++gone)
            destroySlot(placeAt(--span));
        return static_cast<INumber>(going.size());
    };
    try {
        for (unsigned offset = 0; offset < span; ++offset)
            if (predicate(addressAt({placeAt(offset), true})))
                going.push_back(offset);
    } catch (...) {
        removeThem();
        throw;
    }
    return removeThem();
}

IArrayPosition IGappedArraySequenceImpl::removeAt(IArrayPosition position)
{
    // Taken before trimming, which may move first past the old position and so spoil its offset.
    IArrayPosition following = position;
    setToNext(following);
    makeGap(position.index);
    --count;
    // Gaps lie only between elements.
    while (span && isGap(placeAt(span - 1)))
        destroySlot(placeAt(--span));
    while (span && isGap(first)) {
        destroySlot(first);
        first = placeAt(1);
        --span;
    }
    return following;
}

void IGappedArraySequenceImpl::removeAll()
{
    count = 0;
    destroySlots();
}

bool IGappedArraySequenceImpl::settle(unsigned offset, int direction,
                                      IArrayPosition& position) const
{
    // Stepping back from offset 0 wraps to the greatest unsigned value, which is not below span
    // and ends the search.
    while (offset < span && isGap(placeAt(offset)))
        offset += direction;
    position = {offset < span ? placeAt(offset) : 0, offset < span};
    return position.valid;
}

INumber IGappedArraySequenceImpl::countElements() const
{
    INumber found = 0;
    for (unsigned offset = 0; offset < span; ++offset)
        found += !isGap(placeAt(offset));
    return found;
}

bool IGappedArraySequenceImpl::isConsistent() const
{
    return span <= size && countElements() == count &&
           (!span || (!isGap(first) && !isGap(placeAt(span - 1))));
}
